/*
 * Loads, saves and wraps API images by file path. The three loaders differ only in the function
 * they pass to Load, which fills an empty image, records the file's properties in it and hands it
 * over on success. Loading and saving turn exceptions into a logged failure, so callers just see
 * false. Recorded properties are the file size and, if there is one, the JPEG comment.
 */
#include <Vyk/Correction/Properties/ApiImageFiles.h>
#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/ImageIO/FormatDetection.h>
#include <Vyk/ImageIO/LoadFunctions.h>
#include <Vyk/ImageIO/SaveFunctions.h>
#include <Vyk/Metadata/Exif/ExifXml.h>
#include <Vyk/Metadata/Loaders/ExifLoader.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Foundation/Errors/ExceptionBarrier.h"
#include "Foundation/Files/FileKind.h"
#include "Foundation/Files/SystemPath.h"
#include "Foundation/Log/FileLog.h"
#include "ImageIO/SaveFlags.h"
#include "Metadata/Exif/TagPaths.h"

#include <algorithm>

namespace
{

// Lets a unique_ptr close the file on every way out of a function.
struct FileCloser
{
    void operator()(std::FILE* file) const { std::fclose(file); }
};

bool LoadWithPixels(VYKImage& image, const char* path)
{
    return VYKImage_Load(&image, Vyk::FromFileSystem(path), nullptr, nullptr);
}

bool LoadWithoutPixels(VYKImage& image, const char* path)
{
    const std::wstring widePath = Vyk::FromFileSystem(path);
    VYKStreamFile stream(widePath, VYKStreamFile::kRead);
    if (!stream.IsReady())
        return Vyk::FailFmt("{}: Cannot open file for reading", "LoadAPIImageWithoutPixel");
    const VYKImageFormats format = VYKImage_GetFileFormatFromExtension(widePath);
    const auto exifFormat = VYKImageFormatsToVYKExifFormats(format);
    // exifFormat is empty when the image format has no Exif counterpart, and the load then fails
    // before anything is read.
    return exifFormat && VYKImageInfo_Load(&image, &stream, format) &&
           stream.Seek(0, VYKStream::kFromStart) &&
           VYKExif_PartialLoad(&image.GetExif(), &stream, *exifFormat, LoadMakernote::Yes, nullptr);
}

bool LoadFromXml(VYKImage& image, const char* path)
{
    // The one XML file is read twice, for the image info and for the Exif data.
    return VYKImageInfo_LoadXML(&image, path) && VYKExif_LoadXML(&image.GetExif(), path);
}

// Writes *output only after a full success; on failure it keeps its old value and the half-loaded
// image is freed.
bool Load(const char* name, bool (*load)(VYKImage&, const char*), VYKImageBase** output, const char* path)
{
    const auto loadAndRecord = [&] {
        const Vyk::FileLogScope log(path);
        APIImagePtr image(CreateAPIImage(VYKImage()));
        if (!load(*image->GetVYKImagePointer(), path)) return false;
        // Adds to the Exif store that the load has just filled, so it has to come after it.
        RecordFileProperties(image.get(), path);
        *output = image.release();
        return true;
    };
    if (!output || !path) return false;
    // The scope inside the lambda has ended by the time an exception gets out of it, so this one
    // keeps the path in force while the exception is logged.
    const Vyk::FileLogScope log(path);
    // An exception leaves the optional empty, which becomes false.
    return Vyk::CallAndLogExceptions(name, loadAndRecord).value_or(false);
}

}  // namespace

bool LoadAPIImage(VYKImageBase** image, const char* path)
{
    // __func__ makes the log name the public function rather than Load.
    return Load(__func__, LoadWithPixels, image, path);
}

bool LoadAPIImageWithoutPixel(VYKImageBase** image, const char* path)
{
    return Load(__func__, LoadWithoutPixels, image, path);
}

bool LoadAPIImageFromXML(VYKImageBase** image, const char* path)
{
    return Load(__func__, LoadFromXml, image, path);
}

bool SaveAPIImage(const VYKImageBase* image, const char* path)
{
    const auto save = [&] {
        return VYKImage_Save(image->GetVYKImagePointer(), Vyk::FromFileSystem(path),
                             kSaveExif | kSaveColorProfile);
    };
    // The lambda uses image and path unchecked, so both tests must stand before the call.
    return image && path && Vyk::CallAndLogExceptions(__func__, save).value_or(false);
}

VYKImageBase* CreateAPIImage(const VYKImage& image, const char* path)
{
    APIImagePtr created(new VYKImageBaseImpl(image, true));
    RecordFileProperties(created.get(), path);
    return created.release();
}

void RecordFileProperties(VYKImageBase* image, const char* path)
{
    // Only a regular file has an end to seek to; for other kinds, a null image or a null path
    // nothing is recorded.
    if (!image || !path || Vyk::GetFileKind(path) != Vyk::FileKind::Regular) return;
    const std::unique_ptr<std::FILE, FileCloser> file(std::fopen(Vyk::SystemPath(path).c_str(), "rbe"));
    if (!file) return;
    const long end = std::fseek(file.get(), 0, SEEK_END) == 0 ? std::ftell(file.get()) : 0;
    // A failed ftell gives -1, which becomes 0. Where long has 64 bits, a file of 5,000,000,000
    // bytes is recorded as 4,294,967,295, the largest value the tag can hold.
    const auto size = static_cast<std::uint32_t>(std::clamp<long>(end, 0, UINT32_MAX));
    image->SetProperty({Tags::kVykFileSize, kPropertyTypeLong, sizeof(size), &size, true});
    AddJpegCommentProperty(image, file.get());
}

void AddJpegCommentProperty(VYKImageBase* image, std::FILE* file)
{
    const std::optional<std::string> comment = image ? ReadJpegComment(file) : std::nullopt;
    if (!comment) return;
    // Counts the terminating zero too: "abc" is stored with size 4.
    const auto size = static_cast<unsigned int>(comment->size() + 1);
    image->SetProperty({Tags::kVykComment, kPropertyTypeAscii, size, comment->c_str(), true});
}
