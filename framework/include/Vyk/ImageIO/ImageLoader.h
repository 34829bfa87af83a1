#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

class Testable;
class VYKExif;
class VYKExifLoader;
class VYKImage;
class VYKImageInfo;
class VYKImageLocal;
class VYKStream;
enum BodyType : std::int32_t;
enum class ConvertTo16s : std::int32_t;
enum class LoadMakernote : std::int32_t;
enum class SeparateChannels : std::int32_t;

namespace Vyk
{
class Size;
enum class OrientationType : std::int32_t;
}  // namespace Vyk

/// Loads the pixels of one file format. A format overrides one of the four ways to load them; the others
/// answer false.
///
/// The cancellation test may be null, and so may the list that takes the further images of a file.
class VYK_API VYKImageLoader
{
public:
    using AdditionalImages = std::vector<std::shared_ptr<VYKImageLocal>>;

protected:
    virtual bool OnLoadThumbnail(VYKExifLoader& exifLoader, VYKImage& image, VYKStream& stream,
                                 const VYKExif& exif, const Testable* cancel,
                                 AdditionalImages* additionalImages) = 0;

public:
    virtual bool OnLoadCouldSeparateChannels(VYKImage&, VYKStream&, SeparateChannels, ConvertTo16s,
                                             const Testable*)
    {
        return false;
    }
    virtual bool OnLoadRGB(VYKImage&, VYKStream&, const VYKExif&, const Testable*) { return false; }
    virtual bool OnLoadNativeChannels(VYKImage&, VYKStream&, const VYKExif&, ConvertTo16s, const Testable*)
    {
        return false;
    }
    virtual bool OnLoadWithAdditionalImages(VYKImage&, VYKStream&, const VYKExif&, ConvertTo16s,
                                            const Testable*, AdditionalImages*)
    {
        return false;
    }

    /// Describes the main image without decoding it.
    virtual bool LoadImageInfos(VYKExifLoader& exifLoader, VYKImageInfo& info, VYKStream& stream) = 0;
    virtual ~VYKImageLoader() = default;

    // The preview that a file carries in screen size.
    virtual bool LoadScreennail(VYKImage& image, const std::string& path, const Testable* cancel);
    virtual bool LoadScreennail(VYKExifLoader& exifLoader, VYKImage& image, VYKStream& stream,
                                const Testable* cancel) = 0;

    /// Whether the pixels are the mosaic of a sensor.
    virtual bool IsRawFormat() const = 0;

protected:
    virtual Vyk::OrientationType GetThumbnailRotation(const VYKExif& exif, BodyType body, VYKStream& stream);

    /// Whether the thumbnail is found only through the maker note.
    virtual LoadMakernote LoadMakernoteForThumbnail() const;

public:
    /// Loads the image whose metadata is known.
    bool LoadFromStreamPosition(VYKExifLoader& exifLoader, VYKImage& image, VYKStream& stream,
                                const VYKExif& exif, SeparateChannels separateChannels,
                                ConvertTo16s convertTo16s, const Testable* cancel,
                                AdditionalImages* additionalImages);

    /// Gives the image the size and the format that its pixels will have.
    bool CreateImageForRawFormatLoading(VYKExifLoader& exifLoader, VYKStream& stream,
                                        SeparateChannels separateChannels, const Testable* cancel,
                                        VYKImage& image);
    bool LoadImageInfos(VYKImageInfo& info, const std::string& path);

    bool LoadThumbnail(VYKExifLoader& exifLoader, VYKImage& image, VYKStream& stream, const Testable* cancel,
                       AdditionalImages* additionalImages);
    bool LoadThumbnailAndExif(VYKExifLoader& exifLoader, VYKImage& image, VYKStream& stream, VYKExif& exif,
                              const Testable* cancel, AdditionalImages* additionalImages);

    /// Reduces a thumbnail that is too big.
    bool ResizeThumbnail(VYKImage& image);
    bool RotateThumbnail(VYKImage& image, VYKStream& stream, const VYKExif& exif, const Testable* cancel);
    static bool IsThumbnailSizeTooBig(const Vyk::Size& size);

    /// Loads a file of any format.
    bool Load(VYKImage& image, const std::string& path, SeparateChannels separateChannels,
              LoadMakernote loadMakernote, const Testable* cancel, AdditionalImages* additionalImages);
};
