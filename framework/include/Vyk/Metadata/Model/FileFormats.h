#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>
#include <optional>
#include <string>
#include <unordered_set>

/// File formats, for the loaders and savers.
enum VYKImageFormats : std::int32_t
{
    VYK_FORMAT_UNKNOWN = 0,
    VYK_FORMAT_JPEG = 1,
    VYK_FORMAT_THM = 2,
    VYK_FORMAT_TIFF = 3,
    VYK_FORMAT_DNG = 4,
    VYK_FORMAT_OTHER_DNG = 5,
    VYK_FORMAT_CR2 = 6,
    VYK_FORMAT_NEF = 7,
    VYK_FORMAT_TIFF_RAW = 8,
    VYK_FORMAT_CRW = 9,
    VYK_FORMAT_MRW = 10,
    VYK_FORMAT_ARW = 11,
    VYK_FORMAT_RAF = 12,
    VYK_FORMAT_CFA = 13,
    VYK_FORMAT_PNG = 14,
    VYK_FORMAT_BMP = 15,
    VYK_FORMAT_PEF = 16,
    VYK_FORMAT_ORF = 17,
    VYK_FORMAT_RW2 = 18,
    VYK_FORMAT_NRW = 19,
    VYK_FORMAT_SRW = 20,
    VYK_FORMAT_VYKBAYER = 21,
    VYK_FORMAT_VYKDNG = 22,
    VYK_FORMAT_RWL = 23,
    VYK_FORMAT_3FR = 24,
    VYK_FORMAT_CR3 = 25,
    VYK_FORMAT_VYKMULTIIMAGES = 26,
    VYK_FORMAT_END = 27,
};

/// File formats, for the loaders of metadata.
enum VYKExifFormats : std::int32_t
{
    VYK_EXIF_FORMAT_JPEG = 0,
    VYK_EXIF_FORMAT_TIFF = 1,
    VYK_EXIF_FORMAT_DNG = 2,
    VYK_EXIF_FORMAT_OTHER_DNG = 3,
    VYK_EXIF_FORMAT_CR2 = 4,
    VYK_EXIF_FORMAT_NEF = 5,
    VYK_EXIF_FORMAT_TIFF_RAW = 6,
    VYK_EXIF_FORMAT_CRW = 7,
    VYK_EXIF_FORMAT_MRW = 8,
    VYK_EXIF_FORMAT_ARW = 9,
    VYK_EXIF_FORMAT_RAF = 10,
    VYK_EXIF_FORMAT_CFA = 11,
    VYK_EXIF_FORMAT_PNG = 12,
    VYK_EXIF_FORMAT_BMP = 13,
    VYK_EXIF_FORMAT_PEF = 14,
    VYK_EXIF_FORMAT_ORF = 15,
    VYK_EXIF_FORMAT_RW2 = 16,
    VYK_EXIF_FORMAT_NRW = 17,
    VYK_EXIF_FORMAT_SRW = 18,
    VYK_EXIF_FORMAT_VYKBAYER = 19,
    VYK_EXIF_FORMAT_VYKDNG = 20,
    VYK_EXIF_FORMAT_RWL = 21,
    VYK_EXIF_FORMAT_3FR = 22,
    VYK_EXIF_FORMAT_CR3 = 23,
    VYK_EXIF_FORMAT_VYKMULTIIMAGES = 24,
};

namespace Vyk
{

/// File formats, for hosts.
enum class FileFormat : std::int32_t
{
    Unknown = -1,
    Jpeg = 0,
    Tiff = 1,
    TiffRaw = 2,   ///< a camera's raw file in TIFF structure
    OtherDng = 3,  ///< a DNG file whose image is neither a mosaic nor linear raw data
    Dng = 4,
    Cr2 = 5,
    Cr3 = 6,
    Crw = 7,
    Nef = 8,
    Mrw = 9,
    Arw = 10,
    Raf = 11,
    Pef = 12,
    Orf = 13,
    Rw2 = 14,
    Nrw = 15,
    Srw = 16,
    VykBayer = 17,
    Bmp = 18,
    Cfa = 19,
    Png = 20,
    Thm = 21,
    VykDng = 22,
    Rwl = 23,
    ThreeFr = 24,
    VykMultiImages = 25,
};

// Numbers without a partner give the unknown format, with a warning.
VYK_API FileFormat FileFormatFromVYKImageFormat(VYKImageFormats format);
VYK_API VYKImageFormats FileFormatToVYKImageFormat(FileFormat format);

}  // namespace Vyk

/// Empty, with a logged error, for formats without metadata.
VYK_API std::optional<VYKExifFormats> VYKImageFormatsToVYKExifFormats(VYKImageFormats format);
VYK_API VYKImageFormats VYKExifFormatsToVYKImageFormats(VYKExifFormats format);

/// The format that an extension without its dot stands for, in any letter case.
VYK_API VYKImageFormats VYKImage_GetFileFormatFromExtensionOnly(const std::wstring& extension);

/// In lower case, without the dot.
VYK_API std::unordered_set<std::string> ListExtensionsForFileFormat(Vyk::FileFormat format);

/// Empty for the framework's own formats.
VYK_API std::string GetFormatMimeType(Vyk::FileFormat format);
