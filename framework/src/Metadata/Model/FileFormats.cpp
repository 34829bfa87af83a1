/*
 * Translates between the image format enumerations, file extensions and MIME types. One constant
 * table has a row per format, and the lookups search it from the top for the first row that
 * matches, so the order of rows decides where several share an extension. A table lookup without a
 * match gives an unknown format, an empty result or false. The two conversions to and from the
 * EXIF enumeration leave the table aside and shift the number by the distance between the TIFF
 * entries of both enumerations.
 */
#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/Metadata/Model/FileFormats.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Foundation/Text/AsciiCase.h"
#include "Metadata/Model/CameraRawFormats.h"

#include <algorithm>
#include <array>

namespace
{

using Vyk::FileFormat;

// A new format needs one row, and its place matters if it shares an extension with another. Rows
// that leave out the last member are not camera raw, which includes TIFF_RAW and the DNG formats.
struct Row
{
    VYKImageFormats imageFormat;
    FileFormat fileFormat;
    const char* mimeType;
    // Unused places are null, so a loop must test each pointer before it compares or copies the
    // text.
    std::array<const char*, 3> extensions;
    bool isCameraRaw = false;
};

/// An extension stands for the first format that has it.
constexpr Row kFormats[] = {
    {VYK_FORMAT_UNKNOWN, FileFormat::Unknown, nullptr, {}},
    {VYK_FORMAT_JPEG, FileFormat::Jpeg, "image/jpeg", {"jpg", "jpeg", "jpe"}},
    {VYK_FORMAT_TIFF, FileFormat::Tiff, "image/tiff", {"tif", "tiff"}},
    {VYK_FORMAT_TIFF_RAW, FileFormat::TiffRaw, "image/tiff", {"tif", "tiff"}},
    {VYK_FORMAT_DNG, FileFormat::Dng, "image/x-adobe-dng", {"dng"}},
    {VYK_FORMAT_OTHER_DNG, FileFormat::OtherDng, "image/x-adobe-dng", {"dng"}},
    {VYK_FORMAT_CR2, FileFormat::Cr2, "image/x-canon-cr2", {"cr2"}, true},
    {VYK_FORMAT_CR3, FileFormat::Cr3, "image/x-canon-cr3", {"cr3"}, true},
    {VYK_FORMAT_CRW, FileFormat::Crw, "image/x-canon-crw", {"crw"}, true},
    {VYK_FORMAT_NEF, FileFormat::Nef, "image/x-nikon-nef", {"nef"}, true},
    {VYK_FORMAT_MRW, FileFormat::Mrw, "image/x-minolta-mrw", {"mrw"}, true},
    {VYK_FORMAT_ARW, FileFormat::Arw, "image/x-sony-arw", {"arw"}, true},
    {VYK_FORMAT_RAF, FileFormat::Raf, "image/x-fuji-raf", {"raf"}, true},
    {VYK_FORMAT_PEF, FileFormat::Pef, "image/x-pentax-pef", {"pef"}, true},
    {VYK_FORMAT_ORF, FileFormat::Orf, "image/x-olympus-orf", {"orf", "ori"}, true},
    {VYK_FORMAT_RW2, FileFormat::Rw2, "image/x-panasonic-rw2", {"rw2"}, true},
    {VYK_FORMAT_NRW, FileFormat::Nrw, "image/x-nikon-nrw", {"nrw"}, true},
    {VYK_FORMAT_SRW, FileFormat::Srw, "image/x-samsung-srw", {"srw"}, true},
    {VYK_FORMAT_VYKBAYER, FileFormat::VykBayer, "", {"vykbayer"}},
    {VYK_FORMAT_BMP, FileFormat::Bmp, "image/bmp", {"bmp"}},
    {VYK_FORMAT_CFA, FileFormat::Cfa, "", {"cfa"}},
    {VYK_FORMAT_PNG, FileFormat::Png, "image/png", {"png"}},
    {VYK_FORMAT_THM, FileFormat::Thm, "image/x-canon-thm", {"thm"}},
    {VYK_FORMAT_VYKDNG, FileFormat::VykDng, "image/x-adobe-dng", {"vyk", "4rw"}},
    {VYK_FORMAT_RWL, FileFormat::Rwl, "image/x-leica-rwl", {"rwl"}, true},
    {VYK_FORMAT_3FR, FileFormat::ThreeFr, "image/x-hasselblad-3fr", {"3fr"}, true},
    {VYK_FORMAT_VYKMULTIIMAGES, FileFormat::VykMultiImages, "", {"vykmultiimages"}},
};

/// Null when no row has the value.
template <class T>
const Row* FindRow(T Row::*member, T value)
{
    // The member pointer serves as the projection, so the same search works for either
    // enumeration.
    const auto found = std::ranges::find(kFormats, value, member);
    return found == std::end(kFormats) ? nullptr : found;
}

// Compares exactly: the caller has to pass lower case without a leading dot.
bool HasExtension(const Row& row, const std::string& extension)
{
    return std::ranges::any_of(row.extensions,
                               [&](const char* candidate) { return candidate && extension == candidate; });
}

}  // namespace

namespace Vyk
{

FileFormat FileFormatFromVYKImageFormat(VYKImageFormats format)
{
    // VYK_FORMAT_UNKNOWN has a row of its own and gives no warning; a value without a row, such as
    // VYK_FORMAT_END, does.
    if (const Row* row = FindRow(&Row::imageFormat, format)) return row->fileFormat;
    LogWarningFmt("{}:{} Unknown VYKImageFormats! ({})", VYK_FUNCTION, __LINE__, int{format});
    return FileFormat::Unknown;
}

VYKImageFormats FileFormatToVYKImageFormat(FileFormat format)
{
    if (const Row* row = FindRow(&Row::fileFormat, format)) return row->imageFormat;
    LogWarningFmt("{}:{} Unknown File Format! ({})", VYK_FUNCTION, __LINE__, static_cast<int>(format));
    return VYK_FORMAT_UNKNOWN;
}

bool IsCameraRaw(FileFormat format)
{
    const Row* row = FindRow(&Row::fileFormat, format);
    return row && row->isCameraRaw;
}

std::unordered_set<FileFormat> ListCameraRawFormats()
{
    std::unordered_set<FileFormat> formats;
    for (const Row& row : kFormats)
        if (row.isCameraRaw) formats.insert(row.fileFormat);
    return formats;
}

}  // namespace Vyk

// Apart from JPEG, both enumerations list the same formats from TIFF on.
static_assert(VYK_FORMAT_END - 1 - VYK_FORMAT_TIFF == VYK_EXIF_FORMAT_VYKMULTIIMAGES - VYK_EXIF_FORMAT_TIFF);

// The shift relies on both enumerations keeping the same order from TIFF on. The assertion
// compares only the distance between their ends, so two swapped entries would still compile and
// convert wrongly.
std::optional<VYKExifFormats> VYKImageFormatsToVYKExifFormats(VYKImageFormats format)
{
    if (format == VYK_FORMAT_UNKNOWN || format == VYK_FORMAT_THM || format == VYK_FORMAT_END)
        return Vyk::FailFmt<std::nullopt>("{}: Unexpected image format {}", VYK_FUNCTION, int{format});
    // With the three formats above refused, a value outside the listed range becomes JPEG. One two
    // places after VYK_FORMAT_TIFF becomes the one two places after VYK_EXIF_FORMAT_TIFF.
    const bool isListed = format >= VYK_FORMAT_TIFF && format < VYK_FORMAT_END;
    return isListed ? VYKExifFormats{format - VYK_FORMAT_TIFF + VYK_EXIF_FORMAT_TIFF} : VYK_EXIF_FORMAT_JPEG;
}

VYKImageFormats VYKExifFormatsToVYKImageFormats(VYKExifFormats format)
{
    if (format == VYK_EXIF_FORMAT_JPEG) return VYK_FORMAT_JPEG;
    // Here the last format is itself the upper bound, hence <= where the other direction has <
    // with an end marker.
    const bool isListed = format >= VYK_EXIF_FORMAT_TIFF && format <= VYK_EXIF_FORMAT_VYKMULTIIMAGES;
    return isListed ? VYKImageFormats{format - VYK_EXIF_FORMAT_TIFF + VYK_FORMAT_TIFF} : VYK_FORMAT_UNKNOWN;
}

VYKImageFormats VYKImage_GetFileFormatFromExtensionOnly(const std::wstring& extension)
{
    const std::string text = Vyk::ToLowerAscii(Vyk::ToUTF8(extension));
    // The first row wins: "tif" gives VYK_FORMAT_TIFF and not VYK_FORMAT_TIFF_RAW, "dng" gives
    // VYK_FORMAT_DNG and not VYK_FORMAT_OTHER_DNG.
    const auto row = std::ranges::find_if(kFormats, [&](const Row& row) { return HasExtension(row, text); });
    return row == std::end(kFormats) ? VYK_FORMAT_UNKNOWN : row->imageFormat;
}

std::unordered_set<std::string> ListExtensionsForFileFormat(FileFormat format)
{
    std::unordered_set<std::string> extensions;
    if (const Row* row = FindRow(&Row::fileFormat, format))
        for (const char* extension : row->extensions)
            if (extension) extensions.insert(extension);
    return extensions;
}

std::string GetFormatMimeType(FileFormat format)
{
    const Row* row = FindRow(&Row::fileFormat, format);
    // Several formats share a type, for instance Dng, OtherDng and VykDng, so it cannot be turned
    // back into a format.
    if (row && row->mimeType) return row->mimeType;
    Vyk::LogErrorFmt("{}: No MIME type for format {}.", VYK_FUNCTION, static_cast<int>(format));
    return {};
}
