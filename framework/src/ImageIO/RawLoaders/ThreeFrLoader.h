#pragma once

#include "ImageIO/RawLoaders/TiffRawLoader.h"

/// Reads the files of three cameras of Hasselblad.
class VYKImageLoader_3FR : public Vyk::TiffRawLoader
{
public:
    VYKImageLoader_3FR() : TiffRawLoader({0}, {0}) {}

    bool OnLoadNativeChannels(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                              ConvertTo16s convertTo16s, const Testable* cancel) override;

protected:
    /// The screennail for files without a thumbnail.
    bool OnLoadThumbnail(VYKExifLoader& exifLoader, VYKImage& image, VYKStream& stream, const VYKExif& exif,
                         const Testable* cancel, AdditionalImages* additionalImages) override;
};
