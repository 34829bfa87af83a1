#pragma once

#include "ImageIO/RawLoaders/TiffRawLoader.h"

/// Reads the files of the first professional Canon cameras, which look like TIFF images.
class VYKImageLoader_TifRaw : public Vyk::TiffRawLoader
{
public:
    VYKImageLoader_TifRaw() : TiffRawLoader({0}, {0}) {}

    bool OnLoadNativeChannels(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                              ConvertTo16s convertTo16s, const Testable* cancel) override;
    using VYKImageLoader::LoadImageInfos;
    bool LoadImageInfos(VYKExifLoader& exifLoader, VYKImageInfo& info, VYKStream& stream) override;

    /// The files carry no preview in screen size.
    using VYKImageLoader::LoadScreennail;
    bool LoadScreennail(VYKExifLoader&, VYKImage&, VYKStream&, const Testable*) override { return false; }
};
