#pragma once

#include <Vyk/ImageIO/ImageLoader.h>

/// Reads Fujifilm's files, whose mosaics LibRaw decodes.
class VYKImageLoader_RAF : public VYKImageLoader
{
public:
    bool OnLoadNativeChannels(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                              ConvertTo16s convertTo16s, const Testable* cancel) override;
    using VYKImageLoader::LoadImageInfos;
    bool LoadImageInfos(VYKExifLoader& exifLoader, VYKImageInfo& info, VYKStream& stream) override;

    /// The JPEG image of the file.
    using VYKImageLoader::LoadScreennail;
    bool LoadScreennail(VYKExifLoader& exifLoader, VYKImage& image, VYKStream& stream,
                        const Testable* cancel) override;
    bool IsRawFormat() const override { return true; }

protected:
    /// The thumbnail of that image.
    bool OnLoadThumbnail(VYKExifLoader& exifLoader, VYKImage& image, VYKStream& stream, const VYKExif& exif,
                         const Testable* cancel, AdditionalImages* additionalImages) override;
};
