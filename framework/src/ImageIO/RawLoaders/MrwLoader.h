/*
 * Declares the loader that overrides the hooks of VYKImageLoader for one raw format: native
 * channels, image infos and thumbnail have their own versions, and a request for a screennail is
 * always refused. The using declarations keep the base's other overloads visible beside the
 * overrides of the same name.
 */
#pragma once

#include <Vyk/ImageIO/ImageLoader.h>

/// Reads Minolta's files.
class VYKImageLoader_MRW : public VYKImageLoader
{
public:
    bool OnLoadNativeChannels(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                              ConvertTo16s convertTo16s, const Testable* cancel) override;
    using VYKImageLoader::LoadImageInfos;
    bool LoadImageInfos(VYKExifLoader& exifLoader, VYKImageInfo& info, VYKStream& stream) override;

    /// The files carry no preview in screen size.
    using VYKImageLoader::LoadScreennail;
    bool LoadScreennail(VYKExifLoader&, VYKImage&, VYKStream&, const Testable*) override { return false; }
    bool IsRawFormat() const override { return true; }

protected:
    bool OnLoadThumbnail(VYKExifLoader& exifLoader, VYKImage& image, VYKStream& stream, const VYKExif& exif,
                         const Testable* cancel, AdditionalImages* additionalImages) override;
    LoadMakernote LoadMakernoteForThumbnail() const override;
};
