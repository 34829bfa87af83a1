/*
 * Treats a file that lists several image files as one image with additional images. Each entry
 * point reads the list again from the stream; the first path stands for the whole file and
 * supplies its size, main pixels, thumbnail and orientation. The remaining paths fill the caller's
 * list in order. Work on the listed files is delegated to the loaders for their own formats.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/ImageIO/FormatDetection.h>
#include <Vyk/ImageIO/LoaderRegistry.h>
#include <Vyk/ImageIO/RawLoaders/VykMultiImagesLoader.h>
#include <Vyk/Metadata/Loaders/VykMultiImagesExifLoader.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Foundation/Log/FileLog.h"
#include "ImageIO/RawLoaders/ListedImages.h"
#include "Metadata/Exif/UprightTags.h"

namespace
{

// Opens one listed file with the loaders registered for its format.
bool LoadListedThumbnail(VYKImage& image, const std::string& path, const Testable* cancel)
{
    const Vyk::FileLogScope log(path);
    const auto format = Vyk::FindListedFormat(path);
    const auto exifLoader = format ? GetVYKExifLoaderInstance_Legacy(*format) : nullptr;
    const auto loader = exifLoader ? GetVYKImageLoaderInstance(*format) : nullptr;
    // One test covers three cases: an unknown format leaves exifLoader null, and a null exifLoader
    // leaves loader null.
    if (!loader) return Vyk::FailFmt("{}: invalid format", __func__);
    VYKStreamFile stream(Vyk::FromFileSystem(path), VYKStreamFile::kRead);
    return (stream.IsReady() && loader->LoadThumbnail(*exifLoader, image, stream, cancel, nullptr)) ||
           Vyk::FailFmt("{} failed to load image {} thumbnail", __func__, path);
}

}  // namespace

bool VYKImageLoader_VykMultiImages::LoadImageInfos(VYKExifLoader&, VYKImageInfo& info, VYKStream& stream)
{
    const auto paths = VYKExifLoader_VykMultiImages::GetImagesFullPath(stream);
    return !paths.empty() && Vyk::LoadListedImageInfo(info, paths.front());
}

bool VYKImageLoader_VykMultiImages::OnLoadWithAdditionalImages(VYKImage& image, VYKStream& stream,
                                                               const VYKExif&, ConvertTo16s convertTo16s,
                                                               const Testable* cancel,
                                                               AdditionalImages* additionalImages)
{
    const auto paths = VYKExifLoader_VykMultiImages::GetImagesFullPath(stream);
    // The whole list has to be acceptable before the first file is loaded.
    if (paths.empty() || !Vyk::AreAcceptableListedImages(paths) ||
        !Vyk::LoadListedImage(image, paths.front(), convertTo16s, cancel))
        return false;
    // A list with a single path needs no place for further images, so null is fine there and the
    // loop below doesn't run.
    if (paths.size() > 1 && !additionalImages)
        return Vyk::FailFmt("{}: The file lists several images, but only one is asked for.", __func__);
    // Index 0 is already in image. With three paths, the second and third are appended here, each
    // only after it has loaded.
    for (std::size_t i = 1; i < paths.size(); ++i)
    {
        const auto additional = std::make_shared<VYKImageLocal>();
        if (!Vyk::LoadListedImage(*additional, paths[i], convertTo16s, cancel)) return false;
        additionalImages->push_back(additional);
    }
    return true;
}

Vyk::OrientationType VYKImageLoader_VykMultiImages::GetThumbnailRotation(const VYKExif& exif, BodyType,
                                                                         VYKStream& stream)
{
    const auto paths = VYKExifLoader_VykMultiImages::GetImagesFullPath(stream);
    const auto format = paths.empty() ? std::nullopt : Vyk::FindListedFormat(paths.front());
    // The orientation comes from the metadata passed in, while the first listed file only tells
    // whether the format is raw. An empty list or an unknown format counts as not raw.
    return Vyk::GetShownOrientation(exif, format && VYKImage_IsRawFormat(*format));
}

bool VYKImageLoader_VykMultiImages::OnLoadThumbnail(VYKExifLoader&, VYKImage& image, VYKStream& stream,
                                                    const VYKExif&, const Testable* cancel,
                                                    AdditionalImages* additionalImages)
{
    const auto paths = VYKExifLoader_VykMultiImages::GetImagesFullPath(stream);
    if (paths.empty() || !LoadListedThumbnail(image, paths.front(), cancel)) return false;
    // A caller that passes no list gets just the first thumbnail, and the other files are not
    // opened.
    if (!additionalImages) return true;
    // An image without a thumbnail is loaded whole.
    if (!Vyk::AreAcceptableListedImages(paths)) return false;
    // Existing entries are reused and only the missing ones added: with four paths and one entry,
    // two more are created. Entries already present must not be null, because the loop below
    // writes into them.
    while (additionalImages->size() + 1 < paths.size())
        additionalImages->push_back(std::make_shared<VYKImageLocal>());
    // The thumbnail of path i goes into entry i - 1. The first failure ends the loop, leaving the
    // entries after it as they were.
    for (std::size_t i = 1; i < paths.size(); ++i)
        if (!LoadListedThumbnail(*(*additionalImages)[i - 1], paths[i], cancel)) return false;
    return true;
}
