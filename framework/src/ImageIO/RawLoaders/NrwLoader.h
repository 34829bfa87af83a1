/*
 * Declares a loader that hands its directory paths to TiffRawLoader and overrides just the step
 * that fills the native channels.
 */
#pragma once

#include "ImageIO/RawLoaders/TiffRawLoader.h"

/// Reads the files of Nikon's compact cameras.
class VYKImageLoader_NRW : public Vyk::TiffRawLoader
{
public:
    VYKImageLoader_NRW() : TiffRawLoader({0}, {0, 330, 0}) {}

    bool OnLoadNativeChannels(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                              ConvertTo16s convertTo16s, const Testable* cancel) override;
};
