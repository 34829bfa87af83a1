/*
 * Offers the loads of a path that return an Image: in full, as a description without pixels, as a
 * preview, or as a thumbnail. Each hands a lambda to RunLoad, which supplies the block for
 * progress and cancellation. Preview and thumbnail share LoadSmaller and differ only in a small
 * table of texts and limits and in the function that decodes. A failure gives null and, where the
 * caller passed a status, a code with a text. Results are detached from their smart pointers, so
 * the caller takes over the reference.
 */
#include <Vyk/Color/Profiles/ColorSpace.h>
#include <Vyk/Core/AbstractImage.h>
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Foundation/Files/FileSystem.h>
#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/ImageIO/FormatDetection.h>
#include <Vyk/ImageIO/LoadImage.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Foundation/Log/FrameworkLog.h"
#include "ImageIO/FileLoading.h"
#include "ImageIO/ImageTiling.h"
#include "ImageIO/RunLoad.h"
#include "ImageIO/Tiff/TiffFormatDetection.h"

namespace Vyk
{

namespace
{

using Code = ImageStatusCode;

// Returning nullptr_t lets a caller report and leave in one statement, whatever pointer type it
// returns. The status is optional.
std::nullptr_t Fail(ImageStatus* status, const ProgressBlock& block, Code code, const char* text)
{
    if (status) *status = block.NewStatusAndLog(code, text);
    return nullptr;
}

/// What a load of a smaller image tells when it fails, and the tiles that it uses.
struct SmallerLoad
{
    // Used for a file that cannot be opened, an unknown format and a failed load; cancelling and
    // lack of memory have codes of their own.
    Code code;
    const char* cancelled;
    const char* failed;
    int largestTile;
};

constexpr int kSmallestTile = 128;

/// The tiles are smaller than the image, down to the smallest ones.
int ChooseTileSize(int largest, const Size& size)
{
    // Halves until the tile is smaller than both sides. From 1024, an image of 1600 x 300 gets
    // 256, since 512 still exceeds the height. One of 100 x 80 stops at 128, although that is
    // larger than the image.
    while (largest > kSmallestTile && (largest >= size.GetWidth() || largest >= size.GetHeight()))
        largest /= 2;
    return largest;
}

// Does all that preview and thumbnail have in common: opening, detecting the format, sorting the
// failures and tiling. The load argument only fills the image and tells whether it succeeded.
template <class Load>
Image* LoadSmaller(const SmallerLoad& kind, const std::string& path, ImageStatus* status,
                   const ProgressBlock& block, const Load& load)
{
    const std::wstring widePath = FromFileSystem(path);
    VYKStreamFile stream(widePath, VYKStreamFile::kRead);
    if (!stream.IsReady()) return Fail(status, block, kind.code, "Cannot open file for reading");
    const VYKImageFormats format = VYKImage_GetFileFormat(widePath);
    if (format == VYK_FORMAT_UNKNOWN)
        return Fail(status, block, kind.code, DescribeUnknownFormat(widePath, "Unknown image format"));
    VYKImageLocal image;
    const bool isLoaded = load(image, stream, format);
    // Cancelling is tested before the result, because a cancelled load also returns false and
    // would be reported as a failure. An image completed in spite of it is dropped.
    if (block.TestCancel()) return Fail(status, block, Code::LoadCancelled, kind.cancelled);
    if (!isLoaded)
        return FileLogScope::IsMemoryMissing()
                   ? Fail(status, block, Code::InternalError, "Memory allocation error")
                   : Fail(status, block, kind.code, kind.failed);
    // The tile size depends on the image that was really loaded, so it can be chosen only now.
    return CreateTileImage(image, ChooseTileSize(kind.largestTile, image.GetSize()), status, block).Detach();
}

Image* LoadInfo(const std::string& path, const Dictionary& options, ImageStatus* status,
                const ProgressBlock& block)
{
    // None of the statuses below stands for a file that cannot be opened, so that is tested first.
    // The stream is a temporary and is closed again before the file is read.
    if (!VYKStreamFile(FromFileSystem(path), VYKStreamFile::kRead).IsReady())
        return Fail(status, block, Code::LoadInfoError, "Cannot open file for reading");
    VYKFormatSupportInfo info;
    switch (VYKFormatSupportInfo_Load(path, info, options))
    {
        case FormatSupportLoadStatus::UnknownFormat:
            return Fail(status, block, Code::LoadInfoError,
                        DescribeUnknownFormat(FromFileSystem(path), "Cannot load image data"));
        case FormatSupportLoadStatus::UnsupportedPixels:
            return Fail(status, block, Code::PixelFormatError, "Image has unsupported type and/or layout.");
        case FormatSupportLoadStatus::NoExif:
            return Fail(status, block, Code::LoadExifError, "Error in Load exif");
        case FormatSupportLoadStatus::Loaded: break;
    }
    // The image shares this Exif instead of holding another copy, and it is const because both
    // sides use it.
    const auto exif = std::make_shared<const Exif>(info.exif);
    SharedPtr<Image> image(new AbstractImage(info.imageInfo, exif));
    // The profile comes as a copy that the SharedPtr takes over. Without a profile no colour space
    // is set.
    if (const SharedPtr colorSpace(exif->GetICCProfileCopy()); colorSpace) image->SetColorSpace(*colorSpace);
    return image.Detach();
}

}  // namespace

Image* LoadFullImage(const std::string& path, const Dictionary& options, ImageStatus* status,
                     Progress* progress)
{
    return RunLoad(__func__, path, status, progress, [&](ProgressBlock& block) {
        constexpr double kLoadingShare = 0.9;
        // The main image takes nine tenths of the progress. The rest is left to the outer block,
        // which the tiling below uses.
        ProgressBlock mainImage(&block, "MainImage", kLoadingShare);
        VYKAdditionalImages additionalImages;
        // The load also fills additionalImages, so it must be finished before the tiles of both
        // are made.
        const auto image = LoadVYKImage(path, options, status, &mainImage, additionalImages);
        return CreateTilesForMainAndAdditionalImages(image, path, additionalImages, status, block);
    });
}

Image* LoadInfoImage(const std::string& path, const Dictionary& options, ImageStatus* status,
                     Progress* progress)
{
    return RunLoad(__func__, path, status, progress,
                   [&](const ProgressBlock& block) { return LoadInfo(path, options, status, block); });
}

Image* LoadPreviewImage(const std::string& path, ImageStatus* status, Progress* progress)
{
    // Tiles start at the default size here and shrink for small previews.
    constexpr SmallerLoad kPreview{Code::LoadPreviewError, "Preview load cancelled",
                                   "Cannot load image preview", kDefaultTileSize};
    return RunLoad(__func__, path, status, progress, [&](const ProgressBlock& block) {
        return LoadSmaller(
            kPreview, path, status, block, [&](VYKImage& image, VYKStream& stream, VYKImageFormats format) {
                return VYKImage_LoadScreennail(&image, &stream, format, block.GetCancellationTest());
            });
    });
}

Image* LoadSmallImage(const std::string& path, ImageStatus* status, Progress* progress)
{
    // Without a choice by the caller, thumbnails are loaded with their rotation applied.
    return LoadSmallImage(path, RotateThumbnail::Yes, status, progress);
}

Image* LoadSmallImage(const std::string& path, RotateThumbnail rotate, ImageStatus* status,
                      Progress* progress)
{
    // The largest tile equals the smallest, so thumbnails get tiles of 128 whatever their size.
    constexpr SmallerLoad kThumbnail{Code::LoadThumbnailError, "Thumbnail load cancelled",
                                     "Cannot load thumbnail", kSmallestTile};
    return RunLoad(__func__, path, status, progress, [&](const ProgressBlock& block) {
        return LoadSmaller(kThumbnail, path, status, block,
                           [&](VYKImage& image, VYKStream&, VYKImageFormats format) {
                               return VYKImage_LoadThumbnailWithOptionalRotation(
                                   path, format, rotate, block.GetCancellationTest(), image);
                           });
    });
}

FileFormat GetFileFormat(const std::string& path)
{
    // An empty path gives Unknown silently, while a path to a missing file is also logged.
    if (path.empty()) return FileFormat::Unknown;
    const std::wstring widePath = FromFileSystem(path);
    // Existence is tested first, so that detection runs only on files that are there.
    if (IsExistingFile(widePath)) return FileFormatFromVYKImageFormat(VYKImage_GetFileFormat(widePath));
    LogWarningFmt("{}:: file {} does not exist - cannot get format", "Vyk::GetFileFormat", path);
    return FileFormat::Unknown;
}

}  // namespace Vyk
