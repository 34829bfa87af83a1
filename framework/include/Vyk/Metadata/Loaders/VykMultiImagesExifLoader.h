#pragma once

#include <Vyk/Metadata/Loaders/ExifLoader.h>

#include <string>
#include <vector>

/// Reads lists of image files: images = { "first.jpg", "second.jpg" }. The metadata is that of the first
/// image.
class VYK_API VYKExifLoader_VykMultiImages : public VYKExifLoader
{
public:
    bool IsRawFormat() const override { return false; }
    bool LoadExif(VYKExif& exif, VYKStream& stream, LoadMakernote loadMakernote,
                  const std::vector<VYKPropertyID>* filters, const Testable* cancel) override;
    bool LoadBasicExif(VYKExif& exif, VYKStream& stream, LoadMakernote loadMakernote, BodyType& body,
                       const std::vector<VYKPropertyID>* filters, const Testable* cancel,
                       bool& hasMakerNote) override;

    /// Empty, with a logged error, for a file that names no image.
    static std::vector<std::string> GetImagesFullPath(VYKStream& stream);
};
