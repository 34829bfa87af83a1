/*
 * Declares a loader that hands its directory paths to TiffRawLoader and overrides nothing but the
 * decoding of native channels.
 */
#pragma once

#include "ImageIO/RawLoaders/TiffRawLoader.h"

/// Reads Nikon's files.
class VYKImageLoader_NEF : public Vyk::TiffRawLoader
{
public:
    VYKImageLoader_NEF() : TiffRawLoader({0}, {0, 330, 0}) {}

    bool OnLoadNativeChannels(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                              ConvertTo16s convertTo16s, const Testable* cancel) override;
};
