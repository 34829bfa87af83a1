/*
 * Checks and loads the image files that another file refers to. Infos and pixels are both loaded
 * through WithListedFile, which finds the format, opens the file and logs a failure with its path.
 * A file that is a list itself is refused when its format is looked up, before anything is loaded
 * from it. The memory check reads only infos, so it can come before any pixels are loaded.
 */
#include "ImageIO/RawLoaders/ListedImages.h"

#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/ImageIO/FormatDetection.h>
#include <Vyk/ImageIO/LoadFunctions.h>
#include <Vyk/Metadata/Model/FileFormats.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Foundation/Log/FileLog.h"
#include "ImageIO/SizeGuard.h"

#include <algorithm>

namespace Vyk
{

namespace
{

/// Runs load(stream, format).
template <class Load>
bool WithListedFile(const std::string& path, const char* failure, const Load& load)
{
    const FileLogScope log(path);
    const auto format = FindListedFormat(path);
    VYKStreamFile stream(FromFileSystem(path), VYKStreamFile::kRead);
    // A refused format, an unreadable file and a failed load all end in the same logged failure;
    // load runs only when the first two are ruled out.
    return (format && stream.IsReady() && load(stream, *format)) || FailFmt("{} {}", failure, path);
}

}  // namespace

std::optional<VYKImageFormats> FindListedFormat(const std::string& path)
{
    const VYKImageFormats format = VYKImage_GetFileFormat(path.c_str());
    if (format != VYK_FORMAT_VYKBAYER && format != VYK_FORMAT_VYKMULTIIMAGES) return format;
    return FailFmt<std::nullopt>("{}: {} is a list itself.", __func__, path);
}

bool LoadListedImageInfo(VYKImageInfo& info, const std::string& path)
{
    return WithListedFile(
        path, "failed to load image infos from",
        [&](VYKStream& stream, VYKImageFormats format) { return VYKImageInfo_Load(&info, &stream, format); });
}

bool AreAcceptableListedImages(const std::vector<std::string>& paths)
{
    // Its metadata and its tiles, however small an image is.
    constexpr std::uint64_t kLeastImageSize = 1024 * 1024;
    // Fewer than two images pass without being opened.
    if (paths.size() < 2) return true;
    // Three paths start at 3 MiB. Testing this sum first refuses an overlong list before a file is
    // opened.
    std::uint64_t size = paths.size() * kLeastImageSize;
    return IsAcceptableMemorySize(size) && std::ranges::all_of(paths, [&size](const std::string& path) {
               VYKImageInfo info;
               if (!LoadListedImageInfo(info, path)) return false;
               size += GetImageMemorySize(info.GetWidth(), info.GetHeight(), info.GetSampleType(),
                                          info.GetSampleLayout());
               // The sum covers the images so far, and the first one that exceeds the limit ends
               // the search.
               return IsAcceptableMemorySize(size);
           });
}

bool LoadListedImage(VYKImage& image, const std::string& path, ConvertTo16s convertTo16s,
                     const Testable* cancel)
{
    return WithListedFile(path, "failed to load image file", [&](VYKStream& stream, VYKImageFormats format) {
        return VYKImage_Load_FullOptions(&image, &stream, format, ConvertYToRGB::No, SeparateChannels::No,
                                         convertTo16s, cancel, nullptr);
    });
}

}  // namespace Vyk
