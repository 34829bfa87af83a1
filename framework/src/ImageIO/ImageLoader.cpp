/*
 * Loads images from paths or streams through the hooks that each format overrides. Work on a path
 * goes through WithFile, which opens the stream and picks the metadata loader.
 * LoadFromStreamPosition first creates the target image for raw formats, then tries the hooks
 * until one succeeds. When separate channels are wanted but the format cannot deliver them, it
 * loads the whole mosaic and splits it afterwards, the additional images included.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/ImageIO/FormatDetection.h>
#include <Vyk/ImageIO/ImageLoader.h>
#include <Vyk/ImageIO/LoadFunctions.h>
#include <Vyk/ImageIO/LoaderRegistry.h>
#include <Vyk/ImageIO/RawLoaders/CanonDeinterlace.h>
#include <Vyk/Metadata/Loaders/ExifLoader.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Foundation/Log/FileLog.h"
#include "Foundation/Threads/CallerDuty.h"
#include "ImageIO/SizeGuard.h"
#include "Metadata/Exif/TagPaths.h"

#include <algorithm>

namespace
{

/// Opens the file and hands it over with the metadata loader of its format.
template <class Function>
bool WithFile(const std::string& path, const Testable* cancel, Function function)
{
    const Vyk::FileLogScope log(path, Vyk::FileLogScope::Errors::Causes, cancel);
    const std::wstring widePath = Vyk::FromFileSystem(path);
    VYKStreamFile stream(widePath, VYKStreamFile::kRead);
    if (path.empty() || !stream.IsReady())
        return Vyk::FailFmt("{}: Cannot open file for reading", "VYKImageLoader");
    const auto exifLoader = GetVYKExifLoaderInstance_Legacy(VYKImage_GetFileFormatFast(widePath));
    // Without a metadata loader for the format the result is false, and the function is not
    // called.
    return exifLoader && function(*exifLoader, stream);
}

/// Half the size, with a plane for each site of the mosaic.
VYKImageInfo DescribeSeparateChannels(const VYKImageInfo& mosaic)
{
    // A mosaic of 6000 x 4000 becomes four planes of 3000 x 2000. The division rounds down, so an
    // odd last column or row gets no place.
    return {mosaic.GetWidth() / 2, mosaic.GetHeight() / 2, Vyk::kSampleType16s,
            Vyk::kSampleLayoutRGBG_Planar};
}

/// Splits a mosaic that was loaded whole. The image keeps its properties.
bool SplitMosaic(const VYKExif& exif, VYKImage& image)
{
    // A loader may have delivered separate planes already, then there is nothing left to do.
    if (image.GetSampleLayout() == Vyk::kSampleLayoutRGBG_Planar) return true;
    VYKImage mosaic = image;
    VYKImage split;
    // The metadata is attached to the copy, and the result goes to an image of its own. The
    // caller's image stays as it was when the split fails.
    if (!mosaic.SetExifPointer(&exif, false) || !Canon::RawDesinterlace(&mosaic, &split, false))
        return Vyk::FailFmt("VYKImageLoader::{}: The image has no 2x2 mosaic to split.", __func__);
    // The qualified call assigns the base class part alone, so what VYKImage adds to it is not
    // overwritten.
    image.VYKMemoryImage::operator=(split);
    return true;
}

}  // namespace

bool VYKImageLoader::LoadFromStreamPosition(VYKExifLoader& exifLoader, VYKImage& image, VYKStream& stream,
                                            const VYKExif& exif, SeparateChannels separateChannels,
                                            ConvertTo16s convertTo16s, const Testable* hostTest,
                                            AdditionalImages* additionalImages)
{
    // Lives until the function returns, so the pointer to it stays valid for all the hooks below.
    const Vyk::CallerTest test(hostTest);
    const Testable* const cancel = &test;
    const auto create = [&](SeparateChannels separate) {
        // For formats that are not raw this succeeds without touching the image.
        return !IsRawFormat() ||
               CreateImageForRawFormatLoading(exifLoader, stream, separate, cancel, image) ||
               Vyk::FailFmt(
                   "VYKImageLoader::LoadFromStreamPosition: Cannot create image for format loading.");
    };
    if (!create(separateChannels)) return false;
    // The first choice gets the image in the layout that the caller asked for. When it succeeds,
    // the load is finished and no split follows.
    if (OnLoadCouldSeparateChannels(image, stream, separateChannels, convertTo16s, cancel)) return true;
    // The other loaders fill whole mosaics only.
    const bool isSplit = separateChannels == SeparateChannels::Yes && IsRawFormat();
    // The image was created with planes of half the size, which cannot take a whole mosaic, so it
    // is created again at full size.
    if (isSplit && !create(SeparateChannels::No)) return false;
    // The order matters, since the first hook that succeeds ends the chain. Only the last one can
    // fill the additional images.
    if (!OnLoadNativeChannels(image, stream, exif, convertTo16s, cancel) &&
        !OnLoadRGB(image, stream, exif, cancel) &&
        !OnLoadWithAdditionalImages(image, stream, exif, convertTo16s, cancel, additionalImages))
        return Vyk::FailFmt("VYKImageLoader::{}: Failed to load image.", __func__);
    if (!isSplit) return true;
    if (!SplitMosaic(exif, image)) return false;
    // Stops at the first image that cannot be split, and the load fails with it. An additional
    // image with a mosaic description of its own is split by that one, the others by the metadata
    // of the main image.
    return !additionalImages || std::ranges::all_of(*additionalImages, [&](const auto& additional) {
        return SplitMosaic(additional->GetExif().HasTag(Tags::kVykBayerGrid) ? additional->GetExif() : exif,
                           *additional);
    });
}

bool VYKImageLoader::CreateImageForRawFormatLoading(VYKExifLoader& exifLoader, VYKStream& stream,
                                                    SeparateChannels separateChannels, const Testable*,
                                                    VYKImage& image)
{
    // Reading the image info moves the stream. The position is put back on return, so that the
    // hooks, and a second call for the whole mosaic, begin at the same place.
    const StreamOffsetAutoPopper returnHere(stream);
    if (!returnHere) return Vyk::FailFmt("VYKImageLoader::{}: Failed to store current offset.", __func__);
    VYKImageInfo info;
    if (!LoadImageInfos(exifLoader, info, stream))
        return Vyk::FailFmt("VYKImageLoader::{}: Failed to load image info.", __func__);
    // Done before the size check, so that the check and the creation see the same final size and
    // layout.
    if (separateChannels == SeparateChannels::Yes) info = DescribeSeparateChannels(info);
    if (!Vyk::IsAcceptableImageSize(info.GetWidth(), info.GetHeight(), info.GetSampleType(),
                                    info.GetSampleLayout()))
        return Vyk::FailFmt("VYKImageLoader::{}: Failed to create image.", __func__);
    return VYKImage_Create(&image, &info, nullptr, "") ||
           Vyk::FailFmt("VYKImageLoader::{}: Failed to create image.", __func__);
}

bool VYKImageLoader::LoadImageInfos(VYKImageInfo& info, const std::string& path)
{
    return WithFile(path, nullptr, [&](VYKExifLoader& exifLoader, VYKStream& stream) {
        return LoadImageInfos(exifLoader, info, stream);
    });
}

bool VYKImageLoader::LoadScreennail(VYKImage& image, const std::string& path, const Testable* cancel)
{
    // Wrapped here, so that the log scope and the loader ask the same test.
    const Vyk::CallerTest test(cancel);
    return WithFile(path, &test, [&](VYKExifLoader& exifLoader, VYKStream& stream) {
        return LoadScreennail(exifLoader, image, stream, &test);
    });
}

bool VYKImageLoader::Load(VYKImage& image, const std::string& path, SeparateChannels separateChannels,
                          LoadMakernote, const Testable* cancel, AdditionalImages* additionalImages)
{
    // Callers of this overload get gray images as RGB and samples converted to 16 bits. Other
    // choices need VYKImage_Load_FullOptions itself.
    return VYKImage_Load_FullOptions(image, path, ConvertYToRGB::Yes, separateChannels, ConvertTo16s::Yes,
                                     cancel, additionalImages);
}
