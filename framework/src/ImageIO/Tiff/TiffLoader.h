#pragma once

#include <Vyk/ImageIO/ImageLoader.h>

#include <string>

class VYKPropertyID;
enum class TiffSampleFormatPolicy : std::int32_t;

/// Any image that the metadata of a TIFF file describes, at any depth, becomes planes of Y, RGB or CMYK.
class VYKImageLoader_LibTiff : public VYKImageLoader
{
public:
    bool OnLoadRGB(VYKImage& image, VYKStream& stream, const VYKExif& exif, const Testable* cancel) override;
    using VYKImageLoader::LoadImageInfos;
    bool LoadImageInfos(VYKExifLoader& exifLoader, VYKImageInfo& info, VYKStream& stream) override;

    /// TIFF files carry no preview in screen size.
    using VYKImageLoader::LoadScreennail;
    bool LoadScreennail(VYKExifLoader&, VYKImage&, VYKStream&, const Testable*) override { return false; }
    bool IsRawFormat() const override { return false; }

    // Load the main image, whose metadata is given or read without being kept.

    static bool LoadFrom_OrdinaryTiff(VYKStream& stream, const VYKExif& exif, TiffSampleFormatPolicy policy,
                                      const Testable* cancel, VYKImage& image);
    static bool LoadFrom_OrdinaryTiff(VYKStream& stream, TiffSampleFormatPolicy policy,
                                      LoadMakernote loadMakernote, const Testable* cancel, VYKImage& image);

    /// Loads the original of an edited image, and the settings that lead to the edited one.
    static bool LoadFrom_NondestructiveTiff(VYKImage& image, VYKStream& stream, const VYKExif& exif,
                                            const std::string& expectedSoftware, std::string& settings,
                                            const Testable* cancel);

    /// Loads the image of a directory, which is the preview of another file, with the metadata of the file.
    static bool LoadNailImage(VYKImage& image, VYKStream& stream, const VYKPropertyID& directory,
                              const Testable* cancel);

protected:
    /// The thumbnail, or else the main image.
    bool OnLoadThumbnail(VYKExifLoader& exifLoader, VYKImage& image, VYKStream& stream, const VYKExif& exif,
                         const Testable* cancel, AdditionalImages* additionalImages) override;
};
