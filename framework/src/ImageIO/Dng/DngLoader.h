#pragma once

#include <Vyk/ImageIO/ImageLoader.h>

class VYKPropertyID;

/// The raw image of a DNG file: a mosaic, or planes of RGB that are proportional to light.
class VYKImageLoader_DNG : public VYKImageLoader
{
public:
    bool OnLoadWithAdditionalImages(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                                    ConvertTo16s convertTo16s, const Testable* cancel,
                                    AdditionalImages* additionalImages) override;
    using VYKImageLoader::LoadImageInfos;
    bool LoadImageInfos(VYKExifLoader& exifLoader, VYKImageInfo& info, VYKStream& stream) override;
    using VYKImageLoader::LoadScreennail;
    bool LoadScreennail(VYKExifLoader& exifLoader, VYKImage& image, VYKStream& stream,
                        const Testable* cancel) override;
    bool IsRawFormat() const override { return true; }

protected:
    bool OnLoadThumbnail(VYKExifLoader& exifLoader, VYKImage& image, VYKStream& stream, const VYKExif& exif,
                         const Testable* cancel, AdditionalImages* additionalImages) override;

private:
    /// Loads the preview that a directory describes.
    static bool CustomLoadNailImage(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                                    const VYKPropertyID& directory, const Testable* cancel);
};

/// Reads the DNG files of the Ravlen camera, which hold all frames of a capture. The frames after the main
/// one become additional images.
class VYKImageLoader_VykDNG : public VYKImageLoader_DNG
{
public:
    /// The frames of a capture, when there are several.
    static constexpr int kFewestFrames = 4;
    static constexpr int kMostFrames = 5;

    bool OnLoadWithAdditionalImages(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                                    ConvertTo16s convertTo16s, const Testable* cancel,
                                    AdditionalImages* additionalImages) override;
};
