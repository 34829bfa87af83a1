/*
 * Declares the loader that gives the size, mosaic samples and two embedded previews of CRW files.
 */
#pragma once

#include <Vyk/ImageIO/ImageLoader.h>

/// Reads the older files of Canon's cameras.
class VYKImageLoader_CRW : public VYKImageLoader
{
public:
    // Fails when the Exif data has no precision, which decides whether low bits are read.
    bool OnLoadNativeChannels(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                              ConvertTo16s convertTo16s, const Testable* cancel) override;
    using VYKImageLoader::LoadImageInfos;
    // The using declaration keeps the other overloads of the base class visible, which this
    // override would hide.
    bool LoadImageInfos(VYKExifLoader& exifLoader, VYKImageInfo& info, VYKStream& stream) override;
    using VYKImageLoader::LoadScreennail;
    bool LoadScreennail(VYKExifLoader& exifLoader, VYKImage& image, VYKStream& stream,
                        const Testable* cancel) override;
    bool IsRawFormat() const override { return true; }

protected:
    /// The larger preview when the small one is damaged.
    bool OnLoadThumbnail(VYKExifLoader& exifLoader, VYKImage& image, VYKStream& stream, const VYKExif& exif,
                         const Testable* cancel, AdditionalImages* additionalImages) override;
};
