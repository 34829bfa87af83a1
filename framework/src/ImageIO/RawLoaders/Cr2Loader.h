/*
 * Declares the loader for CR2 files, which can deliver a second mosaic next to the main image.
 */
#pragma once

#include <Vyk/ImageIO/ImageLoader.h>

/// Reads the files of Canon's cameras that are built like TIFF. Some hold a second mosaic.
class VYKImageLoader_CR2 : public VYKImageLoader
{
public:
    // A null additionalImages leaves the second mosaic unread. Otherwise a failure to load it
    // makes the result false.
    bool OnLoadWithAdditionalImages(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                                    ConvertTo16s convertTo16s, const Testable* cancel,
                                    AdditionalImages* additionalImages) override;
    using VYKImageLoader::LoadImageInfos;
    // The using declaration keeps the base class's other overloads visible, which this override
    // would hide.
    bool LoadImageInfos(VYKExifLoader& exifLoader, VYKImageInfo& info, VYKStream& stream) override;
    using VYKImageLoader::LoadScreennail;
    bool LoadScreennail(VYKExifLoader& exifLoader, VYKImage& image, VYKStream& stream,
                        const Testable* cancel) override;
    bool IsRawFormat() const override { return true; }

protected:
    bool OnLoadThumbnail(VYKExifLoader& exifLoader, VYKImage& image, VYKStream& stream, const VYKExif& exif,
                         const Testable* cancel, AdditionalImages* additionalImages) override;
};
