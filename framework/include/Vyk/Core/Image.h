#pragma once

#include <Vyk/Core/CStyle/VYKImageInfo.h>
#include <Vyk/Foundation/Object.h>
#include <Vyk/Metadata/Model/MetadataUpdate.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

class VYKExif;

namespace Vyk
{

class Color;
class ColorCMYK;
class ColorSpace;
class Exif;
class Dictionary;
class Progress;
enum class FileFormat : std::int32_t;
enum class ImageStatusCode : std::int32_t;
template <class Code>
struct StatusTemplate;

namespace Metadata
{
enum class MetadataUpdateStatus : std::int32_t;
struct MetadataUpdateOptions;
}  // namespace Metadata

/// An image with its metadata and colour space. Any number of threads may read it.
class VYK_API Image : public Object
{
public:
    virtual std::uint32_t Width() const = 0;
    virtual std::uint32_t Height() const = 0;
    virtual Vyk::SampleType GetSampleType() const = 0;
    virtual Vyk::SampleLayout GetSampleLayout() const = 0;

    /// The size that the camera gives its JPEG files, which for raw images is smaller than the image. False
    /// for a raw image of an unknown camera.
    virtual bool GetActualImageSize(std::uint32_t& width, std::uint32_t& height) const;
    virtual VYKImageInfo GetVYKImageInfo() const = 0;

    Vyk::Size Size() const;

    /// Null for an image without metadata.
    std::shared_ptr<const Exif> GetExif() const;
    std::shared_ptr<const Metadata::Metadata> GetMetadata() const { return metadata_; }
    const ColorSpace& GetColorSpace() const { return *colorSpace_; }

    // Replace all metadata by what the EXIF tells. Nobody else may use the image meanwhile.

    void SetExif(const std::shared_ptr<const Exif>& exif);
    void SetExif(const Exif& exif);
    void SetColorSpace(const ColorSpace& colorSpace);

    // Average the square around a point. The colours answer how many pixels it covers, 0 when there are none.

    std::uint32_t GetColorAtPoint(float x, float y, float radius, Color& color) const;
    std::uint32_t GetColorAtPoint(float x, float y, float radius, ColorCMYK& color) const;
    std::optional<float> GetGrayLevelAtPoint(float x, float y, float radius) const;
    bool GetHueAtPoint(float x, float y, float radius, float& hue) const;

    // Find the position nearest to the point whose value lies within the tolerance.

    std::optional<Point2D_T<float>> GetPointFromGrayLevel(float grayLevel, const Point2D_T<float>& point,
                                                          float tolerance) const;
    std::optional<Point2D_T<float>> GetPointFromHueValue(float hue, const Point2D_T<float>& point,
                                                         float tolerance) const;

    struct JPEGSaveOptions
    {
        unsigned int quality = 90;  ///< up to 100; above 50 the colours keep their full resolution
        ColorProfileSave colorProfileSave = ColorProfileSave::Yes;
        JpegAutoRotation autoRotation = JpegAutoRotation::No;
        bool fullDcKeywords = false;  ///< whether dc:subject lists all levels of the keywords
    };

    struct TIFFSaveOptions
    {
        ColorProfileSave colorProfileSave = ColorProfileSave::Yes;
        ThumbnailSave thumbnailSave = ThumbnailSave::Yes;
        TiffCompression compression = TiffCompression::Lzw;
        TiffBits bits = TiffBits::Keep;
        bool fullDcKeywords = false;  ///< whether dc:subject lists all levels of the keywords
    };

    struct DNGSaveOptions
    {
        bool fullDcKeywords = false;       ///< whether dc:subject lists all levels of the keywords
        std::uint16_t whiteLevel = 32767;  ///< recorded in the XMP packet; it does not change the samples
    };

    // Save the image with the given metadata. A failure, or a cancelled progress, leaves the old file as it
    // was. Status and progress may be null. The path is UTF-8.

    /// Leaves out the settings that the image was processed with.
    bool SaveAsJPEG(const std::string& path, const Metadata::Metadata& metadata,
                    const JPEGSaveOptions& options, StatusTemplate<ImageStatusCode>* status,
                    Progress* progress) const;
    bool SaveAsTIFF(const std::string& path, const Metadata::Metadata& metadata,
                    const TIFFSaveOptions& options, StatusTemplate<ImageStatusCode>* status,
                    Progress* progress) const;

    // The same for JPEG and TIFF, with the options that SaveOptionsDocumentation describes. Without metadata
    // the image's own is saved; without a format the extension of the path tells it.

    bool SaveWithoutFormatDeduction(const std::string& path, FileFormat format, const Dictionary& options,
                                    const Exif& exif, StatusTemplate<ImageStatusCode>* status,
                                    Progress* progress) const;
    bool SaveDeduceFormat(const std::string& path, const Dictionary& options, const Exif& exif,
                          StatusTemplate<ImageStatusCode>* status, Progress* progress) const;
    bool SaveDeduceFormat(const std::string& path, const Dictionary& options,
                          StatusTemplate<ImageStatusCode>* status, Progress* progress) const;

    // Save linear RGB samples of a known camera as a DNG file, with two small images for browsing. A failure,
    // or a cancelled progress, leaves the old file as it was. Status and progress may be null. The path is
    // UTF-8. The DNG options have the one key "WhiteLevel".

    /// Gives the image the metadata that is saved, which is without the settings that it was processed with.
    bool SaveAsDNG(const std::string& path, const Metadata::Metadata& metadata, const Image& preview,
                   const Image& thumbnail, const DNGSaveOptions& options,
                   StatusTemplate<ImageStatusCode>* status, Progress* progress);
    bool SaveAsDNG(const std::string& path, const Metadata::Metadata& metadata, const Dictionary& dngOptions,
                   const Image& preview, const Image& thumbnail, StatusTemplate<ImageStatusCode>* status,
                   Progress* progress);

    /// With the image's own metadata. Of the save options, those for EXIF data and the software tag count.
    bool SaveAsDNG(const Image& preview, const Image& thumbnail, const std::string& path,
                   const Dictionary& dngOptions, const Dictionary& saveOptions,
                   StatusTemplate<ImageStatusCode>* status, Progress* progress) const;

    // Save this image, its original and the settings that lead from one to the other as one TIFF file. The
    // metadata must name the software and hold the settings. A failure leaves the old file as it was. Status
    // and progress may be null. The path is UTF-8.

    bool SaveAsTiffNondestructive(const Image& original, const Metadata::Metadata& metadata,
                                  const TIFFSaveOptions& options, const std::string& path,
                                  StatusTemplate<ImageStatusCode>* status, Progress* progress) const;
    bool SaveAsTiffNondestructive(const Image& original, const Metadata::Metadata& metadata,
                                  const std::string& path, const Dictionary& options,
                                  StatusTemplate<ImageStatusCode>* status, Progress* progress) const;

    // Change the metadata of a file, or of the sidecar of a raw file, at the given places. A failure leaves
    // the file as it was. The path is UTF-8.

    static Metadata::MetadataUpdateStatus UpdateMetadata(const std::string& path,
                                                         const Metadata::TagValues& values,
                                                         const Metadata::TagIds& tagsToRemove,
                                                         const std::vector<Metadata::Location>& locations);
    static Metadata::MetadataUpdateStatus UpdateMetadata(const std::string& path,
                                                         const Metadata::TagValues& values,
                                                         const Metadata::TagIds& tagsToRemove,
                                                         const std::vector<Metadata::Location>& locations,
                                                         const Metadata::MetadataUpdateOptions& options);
    static Metadata::MetadataUpdateStatus UpdateMetadata(
        const std::string& path, const Metadata::TagValues& values, const Metadata::TagIds& tagsToRemove,
        const std::vector<Metadata::Location>& locations, const Metadata::XmpTagValues& xmpTagsToUpdate,
        const Metadata::XmpTags& xmpTagsToRemove, const Metadata::MetadataUpdateOptions& options);

protected:
    /// Without metadata, in sRGB.
    Image();
    Image(const std::shared_ptr<const Exif>& exif, const ColorSpace& colorSpace);
    Image(const std::shared_ptr<const Metadata::Metadata>& metadata, const ColorSpace& colorSpace);
    ~Image() override;

private:
    virtual std::uint32_t GetAverageColorInRect(const Rect& rect, ColorCMYK& color) const = 0;
    virtual std::uint32_t GetAverageColorInRect(const Rect& rect, Color& color) const = 0;
    virtual bool GetAverageHueInRect(const Rect& rect, float& hue) const = 0;
    virtual std::optional<float> GetAverageGrayLevelInRect(const Rect& rect) const = 0;
    virtual std::optional<Point2D_T<float>> GetPositionFromGrayLevel(float grayLevel, Point2D_T<float> point,
                                                                     float tolerance) const = 0;
    virtual std::optional<Point2D_T<float>> GetPositionFromHueValue(float hue, Point2D_T<float> point,
                                                                    float tolerance) const = 0;

    std::shared_ptr<const Metadata::Metadata> metadata_;
    Ref<const ColorSpace> colorSpace_;
};

/// The size of an image after the camera's JPEG crop when it is raw, else the size given. False, with the
/// size given, for a raw image of an unknown camera.
VYK_API bool GetJpegImageSize(const VYKExif& exif, std::uint32_t width, std::uint32_t height,
                              std::uint32_t* jpegWidth, std::uint32_t* jpegHeight);
VYK_API bool GetJpegImageSize(const Exif& exif, std::uint32_t width, std::uint32_t height,
                              std::uint32_t* jpegWidth, std::uint32_t* jpegHeight);

/// The same for an image whose metadata lies elsewhere.
VYK_API bool GetActualImageSize(const Image& image, const Exif& exif, std::uint32_t& width,
                                std::uint32_t& height);

// Reductions to work with; s makes each side 2^s times smaller.

/// The first whose shorter side is at most 900 pixels.
VYK_API std::uint32_t FullScaleForImage(const Image& image);
VYK_API std::uint32_t FullScaleForImageSize(const Size& size);

/// The first whose shorter side is at most 400 pixels.
VYK_API std::uint32_t LowScaleForImage(const Image& image);
VYK_API std::uint32_t LowScaleForImageSize(const Size& size);

/// The first whose shorter side is at most the dimension.
VYK_API std::uint32_t RequiredScaleForTargetDimension(const Size& size, std::uint32_t dimension);

/// The first whose longer side is below the dimension.
VYK_API std::uint32_t RequiredScaleForSmallerThanTargetDimension(const Size& size, std::uint32_t dimension);

/// The last whose longer side reaches the dimension.
VYK_API std::uint32_t RequiredScaleForTargetMaxDimension(const Size& size, std::uint32_t dimension);

/// The last with more pixels than asked for.
VYK_API std::uint32_t RequiredScaleForTargetImageSize(const Size& size, std::uint32_t pixelCount);

}  // namespace Vyk
