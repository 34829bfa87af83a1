/*
 * Declares a raw loader on top of TiffRawLoader that replaces only the loading of the native
 * channels.
 */
#pragma once

#include "ImageIO/RawLoaders/TiffRawLoader.h"

/// Reads Pentax' files.
class VYKImageLoader_PEF : public Vyk::TiffRawLoader
{
public:
    VYKImageLoader_PEF() : TiffRawLoader({1}, {2}, Vyk::kMainDirectory) {}

    bool OnLoadNativeChannels(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                              ConvertTo16s convertTo16s, const Testable* cancel) override;
};
