#pragma once

#include <Vyk/ImageIO/ImageLoader.h>

/// Gray JPEG files give a Y image, others planes of RGB or CMYK.
class VYKImageLoader_LibJpeg : public VYKImageLoader
{
public:
    bool OnLoadRGB(VYKImage& image, VYKStream& stream, const VYKExif& exif, const Testable* cancel) override;
    using VYKImageLoader::LoadImageInfos;
    bool LoadImageInfos(VYKExifLoader& exifLoader, VYKImageInfo& info, VYKStream& stream) override;

    /// JPEG files carry no preview in screen size.
    using VYKImageLoader::LoadScreennail;
    bool LoadScreennail(VYKExifLoader&, VYKImage&, VYKStream&, const Testable*) override { return false; }
    bool IsRawFormat() const override { return false; }

    /// Loads the JPEG at the stream's position, which is the preview of another file, with its own metadata.
    static bool LoadNailImage(VYKImage& image, VYKStream& stream, const Testable* cancel);

protected:
    /// The thumbnail in the metadata, or else a smaller form of the image.
    bool OnLoadThumbnail(VYKExifLoader& exifLoader, VYKImage& image, VYKStream& stream, const VYKExif& exif,
                         const Testable* cancel, AdditionalImages* additionalImages) override;
    Vyk::OrientationType GetThumbnailRotation(const VYKExif& exif, BodyType body, VYKStream& stream) override;
};
