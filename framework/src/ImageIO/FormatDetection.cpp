/*
 * Finds the format of an image file from its extension, its first bytes or both. The fast way goes
 * by the extension and opens the file only when that leaves the format open. The way by content
 * compares the first 32 bytes with a table of signatures and hands plain TIFF and RW2 matches to
 * detectors that read further in the stream. The overloads for narrow paths convert them and
 * forward to the wide ones.
 */
#include <Vyk/Foundation/Files/FileSystem.h>
#include <Vyk/Foundation/Files/PathStrings.h>
#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/ImageIO/FormatDetection.h>
#include <Vyk/ImageIO/LoaderRegistry.h>
#include <Vyk/Metadata/Loaders/ExifLoader.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Foundation/Log/FileLog.h"
#include "ImageIO/Tiff/TiffFormatDetection.h"

#include <array>
#include <string_view>

using namespace std::string_view_literals;

namespace
{

struct Signature
{
    // Must not exceed the 32 bytes that are read, or substr throws.
    std::size_t offset;
    // Written with the sv suffix, so the length includes zero bytes, at which a plain C string
    // would end.
    std::string_view bytes;
    VYKImageFormats format;
};

/// The first one that fits counts.
constexpr Signature kSignatures[] = {
    {0, "\xFF\xD8"sv, VYK_FORMAT_JPEG},
    {8, "IIIICwaR"sv, VYK_FORMAT_TIFF_RAW},
    {0, "II*\0"sv, VYK_FORMAT_TIFF},
    {0, "MM\0*"sv, VYK_FORMAT_TIFF},
    {6, "HEAPCCDR"sv, VYK_FORMAT_CRW},
    {0, "BM"sv, VYK_FORMAT_BMP},
    {0, "\x89PNG\r\n\x1A\n"sv, VYK_FORMAT_PNG},
    {0, "IIRO"sv, VYK_FORMAT_ORF},
    {0, "IIU\0"sv, VYK_FORMAT_RW2},
    {0, "\0MRM"sv, VYK_FORMAT_MRW},
    {0, "FUJIFILMCCD-RAW "sv, VYK_FORMAT_RAF},
    {0, "CFA "sv, VYK_FORMAT_CFA},
    {0, " AFC"sv, VYK_FORMAT_CFA},
    {4, "ftypcrx "sv, VYK_FORMAT_CR3},
};

VYKImageFormats DetectFormat(VYKStream& stream)
{
    std::array<char, 32> start;
    std::uint64_t count = 0;
    // A file of fewer than 32 bytes is unknown whatever it begins with.
    if (!stream.Seek(0, VYKStream::kFromStart) || !stream.Read(start.data(), start.size(), count) ||
        count < start.size())
        return VYK_FORMAT_UNKNOWN;
    const std::string_view text(start.data(), start.size());
    for (const auto& [offset, bytes, format] : kSignatures)
    {
        // The signature is compared at its own offset: "ftypcrx " has to fill the bytes 4 to 11.
        if (!text.substr(offset).starts_with(bytes)) continue;
        // CR2 files begin like any TIFF file and are told apart by "CR" in the bytes 8 and 9.
        if (format == VYK_FORMAT_TIFF)
            return text.substr(8, 2) == "CR" ? VYK_FORMAT_CR2 : DetectTiffFormat(stream);
        return format == VYK_FORMAT_RW2 ? DetectRw2Format(stream) : format;
    }
    return VYK_FORMAT_UNKNOWN;
}

}  // namespace

VYKImageFormats VYKImage_GetFileFormat(const std::wstring& path)
{
    // A missing file gets its own log message here. The other functions do not make this test.
    if (Vyk::IsExistingFile(path)) return VYKImage_GetFileFormatFast(path);
    Vyk::LogErrorFmt("{}:: file {} does not exist - cannot get format", __func__, Vyk::ToFileSystem(path));
    return VYK_FORMAT_UNKNOWN;
}

VYKImageFormats VYKImage_GetFileFormat(const char* path)
{
    return path ? VYKImage_GetFileFormat(Vyk::FromFileSystem(path)) : VYK_FORMAT_UNKNOWN;
}

VYKImageFormats VYKImage_GetFileFormatFast(const std::wstring& path)
{
    switch (const VYKImageFormats format = VYKImage_GetFileFormatFromExtension(path))
    {
        case VYK_FORMAT_UNKNOWN:
        case VYK_FORMAT_TIFF:
        case VYK_FORMAT_DNG:
        case VYK_FORMAT_OTHER_DNG:
        // These extensions do not settle the format, so the content decides, even if it then gives
        // unknown. The others are answered without opening the file.
        case VYK_FORMAT_VYKDNG: return VYKImage_GetFileFormatFromContent(path);
        default: return format;
    }
}

VYKImageFormats VYKImage_GetFileFormatFromContent(VYKStream* stream)
{
    if (!stream) return VYK_FORMAT_UNKNOWN;
    // DetectFormat moves the stream to its start and reads on from there. This puts the position
    // of the caller back on return.
    const StreamOffsetAutoPopper returnHere(*stream);
    return DetectFormat(*stream);
}

VYKImageFormats VYKImage_GetFileFormatFromContent(const std::wstring& path)
{
    if (path.empty()) return VYK_FORMAT_UNKNOWN;
    // Created before the stream, so it covers the opening of the file as well.
    const Vyk::FileLogScope log(Vyk::ToFileSystem(path));
    VYKStreamFile stream(path, VYKStreamFile::kRead);
    return stream.IsReady() ? VYKImage_GetFileFormatFromContent(&stream) : VYK_FORMAT_UNKNOWN;
}

VYKImageFormats VYKImage_GetFileFormatFromContent(const char* path)
{
    return path ? VYKImage_GetFileFormatFromContent(Vyk::FromFileSystem(path)) : VYK_FORMAT_UNKNOWN;
}

VYKImageFormats VYKImage_GetFileFormatFromExtension(const std::wstring& path)
{
    return VYKImage_GetFileFormatFromExtensionOnly(Vyk::GetFileExtension(path));
}

VYKImageFormats VYKImage_GetFileFormatFromExtension(const char* path)
{
    if (path) return VYKImage_GetFileFormatFromExtension(Vyk::FromFileSystem(path));
    Vyk::LogErrorFmt("Invalid file name in {}", __func__);
    return VYK_FORMAT_UNKNOWN;
}

bool VYKImage_IsRawFormat(VYKImageFormats format)
{
    // A format without a loader counts as not raw.
    const auto loader = GetVYKExifLoaderInstance_Legacy(format);
    return loader && loader->IsRawFormat();
}
