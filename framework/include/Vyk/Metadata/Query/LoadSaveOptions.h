#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>

// The older functions take their options as numbers, where 0 stands for yes.

/// Whether the maker note is decoded.
enum class LoadMakernote : std::int32_t
{
    Yes = 0,
    No = 1,
};

/// Whether a gray image becomes RGB.
enum class ConvertYToRGB : std::int32_t
{
    Yes = 0,
    No = 1,
};

/// Whether the mosaic of a raw image is split into four planes of half its size. A raw image without a mosaic
/// of 2x2 colours cannot be loaded so.
enum class SeparateChannels : std::int32_t
{
    Yes = 0,
    No = 1,
};

/// Whether raw samples are scaled to the 16s range.
enum class ConvertTo16s : std::int32_t
{
    Yes = 0,
    No = 1,
};

/// Whether EXIF, XMP and the Photoshop block are written.
enum class ExifSave : std::int32_t
{
    Yes = 0,
    No = 1,
};

enum class ColorProfileSave : std::int32_t
{
    Yes = 0,
    No = 1,
};

enum class ThumbnailSave : std::int32_t
{
    Yes = 0,
    No = 1,
};

/// Whether the pixels are turned upright before they are written. Mirrored images stay as they are.
enum class JpegAutoRotation : std::int32_t
{
    Yes = 0,
    No = 1,
};

enum class TiffCompression : std::int32_t
{
    Lzw = 0,
    None = 1,
};

/// Whether samples keep the type that they have, in the file or in the image.
enum class TiffSampleFormatPolicy : std::int32_t
{
    Keep = 0,
    Convert = 1,  ///< to a type that the framework works with, or that other programs read
};

/// The depth that converted samples are written with.
enum class TiffBits : std::int32_t
{
    Force8 = 0,
    Force16 = 1,
    Keep = 2,
};

namespace Vyk
{

class Dictionary;

enum class RotateThumbnail : std::int32_t
{
    Yes = 0,
    No = 1,
};

// Keys of the option dictionaries.

inline constexpr const char* kImageLoadOptionXMPSidecar = "kImageLoadOptionXMPSidecar";

inline constexpr const char* kImageSaveOptionTIFFForce8bits = "kImageSaveOptionTIFFForce8bits";
inline constexpr const char* kImageSaveOptionTIFFForce16bits = "kImageSaveOptionTIFFForce16bits";
inline constexpr const char* kImageSaveOptionTIFFCompression = "kImageSaveOptionTIFFCompression";
inline constexpr const char* kImageSaveOptionJPEGQuality = "kImageSaveOptionJPEGQuality";
inline constexpr const char* kImageSaveOptionEXIFData = "kImageSaveOptionEXIFData";
inline constexpr const char* kImageSaveOptionOutputColorProfile = "kImageSaveOptionOutputColorProfile";
inline constexpr const char* kImageSaveOptionNoThumbnail = "kImageSaveOptionNoThumbnail";
inline constexpr const char* kImageSaveOptionSoftwareTagOverwrite = "kImageSaveOptionSoftwareTagOverwrite";
inline constexpr const char* kImageSaveOptionCustomSoftwareTag = "kImageSaveOptionCustomSoftwareTag";
inline constexpr const char* kImageSaveOptionAutoRotation = "kImageSaveOptionAutoRotation";

/// Includes the XMP sidecar.
VYK_API Dictionary ExifLoadingOptionsFull();
VYK_API Dictionary ExifLoadingOptionsNoXmpSidecar();

/// Each save option on a line, its description on the next one.
VYK_API const char* SaveOptionsDocumentation();

}  // namespace Vyk
