#pragma once

#include <Vyk/ImageIO/ImageLoader.h>
#include <Vyk/ImageIO/ImageSaver.h>

/// Gives planes of Y or RGB, with alpha where the file has transparency.
class VYKImageLoader_LibPNG : public VYKImageLoader
{
public:
    bool OnLoadRGB(VYKImage& image, VYKStream& stream, const VYKExif& exif, const Testable* cancel) override;
    using VYKImageLoader::LoadImageInfos;
    bool LoadImageInfos(VYKExifLoader& exifLoader, VYKImageInfo& info, VYKStream& stream) override;

    /// PNG files carry no previews.
    using VYKImageLoader::LoadScreennail;
    bool LoadScreennail(VYKExifLoader&, VYKImage&, VYKStream&, const Testable*) override { return false; }
    bool IsRawFormat() const override { return false; }

protected:
    bool OnLoadThumbnail(VYKExifLoader&, VYKImage&, VYKStream&, const VYKExif&, const Testable*,
                         AdditionalImages*) override
    {
        return false;
    }
};

/// Writes 8u images with their colour profile, without other metadata.
class VYKImageSaver_LibPNG : public VYKImageSaver
{
public:
    using VYKImageSaver::Save;
    bool Save(const VYKImage& image, VYKStream& stream, const unsigned int& flags) override;
};
