#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>
#include <iosfwd>
#include <string>
#include <unordered_set>
#include <vector>

class VYKExif;
class VYKImageInfo;
enum VYKImageFormats : std::int32_t;

namespace Vyk
{

enum class FileFormat : std::int32_t;

/// Why an image cannot be processed.
enum class ImageFormatStatus : std::int32_t
{
    SupportedImage = 0,
    UnsupportedDimensions = 1,   ///< too small
    UnsupportedPhotometric = 2,  ///< colour model or number of channels
    UnsupportedYA = 3,           ///< gray with alpha
    UnsupportedPixelSize = 4,
    UnsupportedInfoFormat = 5,  ///< not recognised or not readable
    UnsupportedExifFormat = 6,  ///< metadata not readable
    UnsupportedDNG = 7,
    UnsupportedException = 8,
    UnsupportedBlackListed = 9,  ///< the host does not want images of this camera
    UnsupportedSRaw = 10,        ///< raw data of reduced size
    UnsupportedRaw = 11,         ///< the camera is not known
    UnsupportedExtension = 12,   ///< the format does not serve what the image is wanted for
    InvalidSampleLayout = 13,
};

/// What a host wants to load an image for.
enum class LoadingType : std::int32_t
{
    Raw = 0,
    Rgb = 1,
    LinearDng = 2,
    Watermark = 3,
    HDR32float = 4,
};

enum class ExportType : std::int32_t
{
    Jpeg = 0,
    Tiff = 1,
    Dng = 2,
};

VYK_API std::ostream& operator<<(std::ostream& stream, ImageFormatStatus status);
VYK_API std::ostream& operator<<(std::ostream& stream, LoadingType type);
VYK_API std::ostream& operator<<(std::ostream& stream, ExportType type);
VYK_API std::ostream& operator<<(std::ostream& stream, const std::unordered_set<LoadingType>& types);
VYK_API std::ostream& operator<<(std::ostream& stream, const std::unordered_set<ExportType>& types);

/// Whether the framework can process the image for these purposes. Reads its description and metadata, and
/// answers the first objection of the checks below. Paths are UTF-8.
VYK_API ImageFormatStatus IsImageSupported(const std::string& path,
                                           const std::unordered_set<LoadingType>& loadingTypes);

// The single checks, for an image that is described already. Their messages name the path.

VYK_API ImageFormatStatus IsImageExtensionSupported(const std::string& path,
                                                    const std::unordered_set<LoadingType>& loadingTypes,
                                                    VYKImageFormats format, const VYKExif& exif);
VYK_API ImageFormatStatus IsImageDimensionSupported(const std::string& path, const VYKImageInfo& info);
VYK_API ImageFormatStatus IsPixelFormatSupported(const std::string& path, const VYKExif& exif,
                                                 const VYKImageInfo& info,
                                                 const std::unordered_set<LoadingType>& loadingTypes);
VYK_API ImageFormatStatus IsPixelSizeSupported(const std::string& path, const VYKExif& exif,
                                               const VYKImageInfo& info,
                                               const std::unordered_set<LoadingType>& loadingTypes);
VYK_API ImageFormatStatus IsRawFormatSupported(const std::string& path, const VYKExif& exif,
                                               VYKImageFormats format, const VYKImageInfo& info);
VYK_API ImageFormatStatus IsSampleLayoutSupported(const std::string& path, const VYKImageInfo& info);

/// Without a framework object no camera is listed.
VYK_API ImageFormatStatus IsCameraBodyBlacklisted(const std::string& path, const VYKExif& exif,
                                                  VYKImageFormats format, const VYKImageInfo& info);

VYK_API std::unordered_set<FileFormat> ListFileFormatForLoading(
    const std::unordered_set<LoadingType>& loadingTypes);
VYK_API std::unordered_set<FileFormat> ListFileFormatForExport(
    const std::unordered_set<ExportType>& exportTypes);

// In lower case, without the dot.

VYK_API std::unordered_set<std::string> ListExtensionsForLoading(
    const std::unordered_set<LoadingType>& loadingTypes);
VYK_API std::unordered_set<std::string> ListExtensionsForExport(
    const std::unordered_set<ExportType>& exportTypes);

/// By the extension alone.
VYK_API FileFormat GetFileFormatFromPath(const std::string& path);

/// The images that a list of images names; the path itself for any other file.
VYK_API std::vector<std::string> GetImageNamesForMultiimage(const std::string& path);

}  // namespace Vyk
