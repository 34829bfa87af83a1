#pragma once

#include <Vyk/ImageIO/ImageLoader.h>

/// Reads lists of image files. The images after the first one become additional images.
class VYK_API VYKImageLoader_VykMultiImages : public VYKImageLoader
{
public:
    bool OnLoadWithAdditionalImages(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                                    ConvertTo16s convertTo16s, const Testable* cancel,
                                    AdditionalImages* additionalImages) override;
    using VYKImageLoader::LoadImageInfos;
    bool LoadImageInfos(VYKExifLoader& exifLoader, VYKImageInfo& info, VYKStream& stream) override;

    /// There is no preview in screen size.
    using VYKImageLoader::LoadScreennail;
    bool LoadScreennail(VYKExifLoader&, VYKImage&, VYKStream&, const Testable*) override { return false; }
    bool IsRawFormat() const override { return false; }

protected:
    /// That of the first image, which may be raw.
    Vyk::OrientationType GetThumbnailRotation(const VYKExif& exif, BodyType body, VYKStream& stream) override;

    /// Those of all images, when there is a list for them.
    bool OnLoadThumbnail(VYKExifLoader& exifLoader, VYKImage& image, VYKStream& stream, const VYKExif& exif,
                         const Testable* cancel, AdditionalImages* additionalImages) override;
};
