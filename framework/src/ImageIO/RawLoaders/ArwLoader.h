/*
 * Declares the loader for ARW files, which adds no data members, so what a call needs comes in
 * through its arguments.
 */
#pragma once

#include <Vyk/ImageIO/ImageLoader.h>

/// Reads Sony's files.
class VYKImageLoader_ARW : public VYKImageLoader
{
public:
    bool OnLoadNativeChannels(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                              ConvertTo16s convertTo16s, const Testable* cancel) override;
    using VYKImageLoader::LoadImageInfos;
    // An override hides the base class's overloads of the same name; the using declaration before
    // it keeps them callable on this class.
    bool LoadImageInfos(VYKExifLoader& exifLoader, VYKImageInfo& info, VYKStream& stream) override;
    using VYKImageLoader::LoadScreennail;
    bool LoadScreennail(VYKExifLoader& exifLoader, VYKImage& image, VYKStream& stream,
                        const Testable* cancel) override;
    bool IsRawFormat() const override { return true; }

protected:
    bool OnLoadThumbnail(VYKExifLoader& exifLoader, VYKImage& image, VYKStream& stream, const VYKExif& exif,
                         const Testable* cancel, AdditionalImages* additionalImages) override;
};
