/*
 * Loads images, or just their description, from a stream or a path. The overloads lead into each
 * other: pointers and wide strings are turned into a reference and a plain path, the path into an
 * open stream and a detected format, and the version for streams does the loading. There the
 * format selects two helpers, an image loader for the pixels and an Exif loader for the metadata,
 * which read the same stream one after the other. The stream's position therefore has to be put
 * back between them.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Foundation/Profiling/Profiling.h>
#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/ImageIO/FormatDetection.h>
#include <Vyk/ImageIO/ImageLoader.h>
#include <Vyk/ImageIO/LoadFunctions.h>
#include <Vyk/ImageIO/LoaderRegistry.h>
#include <Vyk/Metadata/Loaders/ExifLoader.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Foundation/Errors/ExceptionBarrier.h"
#include "Foundation/Log/FileLog.h"
#include "ImageIO/FaultyProfile.h"
#include "ImageIO/GrayToRgb.h"

namespace
{

// Reads the metadata first, since the image loader needs it to decode, and attaches it to the
// image once the pixels are there.
bool LoadImageDependingOnFormat(VYKImageLoader& loader, VYKImage& image, VYKStream& stream,
                                VYKImageFormats format, SeparateChannels separateChannels,
                                ConvertTo16s convertTo16s, const Testable* cancel,
                                VYKAdditionalImages* additionalImages)
{
    const auto exifLoader = GetVYKExifLoaderInstance_Legacy(format);
    if (!exifLoader) return Vyk::FailFmt("{}: invalid format", __func__);
    VYKExifLocal exif;
    // The lambda bounds the life of returnHere: the stream is back at its earlier position before
    // LoadFromStreamPosition starts to read from there.
    const auto loadExif = [&] {
        const StreamOffsetAutoPopper returnHere(stream);
        return exifLoader->LoadExif(exif, stream, LoadMakernote::Yes, nullptr, cancel);
    };
    if (!loadExif()) return false;

    // The decoder of these formats writes all planes into one block.
    if (format == VYK_FORMAT_DNG || format == VYK_FORMAT_OTHER_DNG || format == VYK_FORMAT_VYKDNG)
        image.SetMultiBufferAllocation(false);
    // The order counts. The profile is checked against the layout of the loaded pixels, so it has
    // to wait for them, and it is corrected before the Exif is handed to the image.
    return loader.LoadFromStreamPosition(*exifLoader, image, stream, exif, separateChannels, convertTo16s,
                                         cancel, additionalImages) &&
           ReplaceFaultyProfile(exif, image.GetSampleLayout()) && image.SetExifPointer(&exif, true);
}

}  // namespace

bool VYKImage_Load_FullOptions(VYKImage* image, VYKStream* stream, VYKImageFormats format,
                               ConvertYToRGB convertYToRGB, SeparateChannels separateChannels,
                               ConvertTo16s convertTo16s, const Testable* cancel,
                               VYKAdditionalImages* additionalImages)
{
    const Vyk::ProfilingScope scope({"VYKImage", "Load"});
    const Vyk::FileLogScope log({}, Vyk::FileLogScope::Errors::Causes, cancel);
    const auto loader = GetVYKImageLoaderInstance(format);
    if (!loader) return Vyk::FailFmt("{}: invalid format", __func__);
    if (!image || !stream) return false;
    // The dimensions are written last, into the Exif that the image has by then, so that they tell
    // the size of the pixels really loaded.
    const auto load = [&] {
        return LoadImageDependingOnFormat(*loader, *image, *stream, format, separateChannels, convertTo16s,
                                          cancel, additionalImages) &&
               VYKExif_SetImageDimensions(image->GetSize(), image->GetExif());
    };
    // An exception leaves no value, which counts as a failed load just like false.
    if (!Vyk::CallAndLogExceptions("LoadImage", load).value_or(false))
        return Vyk::FailFmt("{}: failed loading image", __func__);
    // Y images of raw formats are never converted here, whatever the caller asks for. Other gray
    // images become RGB unless the caller declines.
    const bool isGray = image->GetSampleLayout() == Vyk::kSampleLayoutY && !loader->IsRawFormat();
    return !isGray || convertYToRGB == ConvertYToRGB::No || ConvertFromYToRGB(*image);
}

bool VYKImage_Load_FullOptions(VYKImage& image, const std::string& path, ConvertYToRGB convertYToRGB,
                               SeparateChannels separateChannels, ConvertTo16s convertTo16s,
                               const Testable* cancel, VYKAdditionalImages* additionalImages)
{
    const Vyk::FileLogScope log(path, Vyk::FileLogScope::Errors::Causes, cancel);
    const std::wstring widePath = Vyk::FromFileSystem(path);
    VYKStreamFile stream(widePath, VYKStreamFile::kRead);
    if (!stream.IsReady()) return Vyk::FailFmt("{}: Cannot open file for reading", __func__);
    // The format is detected from the path, while the pixels come from the stream opened on it.
    return VYKImage_Load_FullOptions(&image, &stream, VYKImage_GetFileFormat(widePath), convertYToRGB,
                                     separateChannels, convertTo16s, cancel, additionalImages);
}

bool VYKImage_Load(VYKImage& image, const std::string& path, const Testable* cancel,
                   VYKAdditionalImages* additionalImages)
{
    // The short form fixes the conversions: gray stays gray, channels are not separated, and
    // samples are converted to 16s.
    return VYKImage_Load_FullOptions(image, path, ConvertYToRGB::No, SeparateChannels::No, ConvertTo16s::Yes,
                                     cancel, additionalImages);
}

bool VYKImage_Load(VYKImage* image, const char* path, const Testable* cancel,
                   VYKAdditionalImages* additionalImages)
{
    // The tests must come first, because a std::string cannot be made from a null pointer.
    return image && path && VYKImage_Load(*image, std::string(path), cancel, additionalImages);
}

bool VYKImage_Load(VYKImage* image, const std::wstring& path, const Testable* cancel,
                   VYKAdditionalImages* additionalImages)
{
    // The path is converted to the file system's encoding here, and the overload with all options
    // converts it back to a wide one.
    return image && VYKImage_Load(*image, Vyk::ToFileSystem(path), cancel, additionalImages);
}

bool VYKImageInfo_Load(VYKImageInfo* info, VYKStream* stream, VYKImageFormats format)
{
    if (!info || !stream) return false;
    const auto loader = GetVYKImageLoaderInstance(format);
    // Without an image loader there is no Exif loader either, so the one test below covers both.
    const auto exifLoader = loader ? GetVYKExifLoaderInstance_Legacy(format) : nullptr;
    if (!exifLoader) return false;
    // Unlike a load of pixels, this reads from the start of the stream wherever it stands, and
    // then restores the position. VYKFormatSupportInfo_Load relies on that when it reads the Exif
    // from the same stream.
    const StreamOffsetAutoPopper returnHere(*stream, 0, VYKStream::kFromStart);
    return loader->LoadImageInfos(*exifLoader, *info, *stream);
}

bool VYKImageInfo_Load(VYKImageInfo& info, const std::string& path)
{
    const Vyk::FileLogScope log(path);
    const std::wstring widePath = Vyk::FromFileSystem(path);
    VYKStreamFile stream(widePath, VYKStreamFile::kRead);
    if (!stream.IsReady()) return Vyk::FailFmt("{}: Cannot open file for reading", __func__);
    return VYKImageInfo_Load(&info, &stream, VYKImage_GetFileFormat(widePath));
}

bool VYKImageInfo_Load(VYKImageInfo* info, const char* path)
{
    return info && path && VYKImageInfo_Load(*info, std::string(path));
}

// Fills info step by step and stops at the first step that fails. What was found before stays in
// it: with NoExif, the format and the image info are already set.
FormatSupportLoadStatus VYKFormatSupportInfo_Load(const std::string& path, VYKFormatSupportInfo& info,
                                                  const Vyk::Dictionary& options)
{
    const Vyk::FileLogScope log(path);
    const std::wstring widePath = Vyk::FromFileSystem(path);
    info.format = VYKImage_GetFileFormat(widePath);
    if (info.format == VYK_FORMAT_UNKNOWN)
    {
        Vyk::LogErrorFmt("Unknown image format for {}", path);
        return FormatSupportLoadStatus::UnknownFormat;
    }
    VYKStreamFile stream(widePath, VYKStreamFile::kRead);
    if (!VYKImageInfo_Load(&info.imageInfo, &stream, info.format))
    {
        Vyk::LogErrorFmt("Cannot load image data for {}", path);
        return FormatSupportLoadStatus::UnknownFormat;
    }
    // A description may be read and still hold no type or layout, shown by a zero. It gets a
    // status of its own, so that callers can tell such a file from one that cannot be read.
    if (!info.imageInfo.GetSampleType() || !info.imageInfo.GetSampleLayout())
    {
        Vyk::LogErrorFmt("Image has unsupported type and/or layout for {}", path);
        return FormatSupportLoadStatus::UnsupportedPixels;
    }
    const auto exifFormat = VYKImageFormatsToVYKExifFormats(info.format);
    if (!exifFormat || !VYKExif_PartialLoad(&info.exif, &stream, *exifFormat, LoadMakernote::Yes, nullptr))
    {
        Vyk::LogErrorFmt("{}:: Cannot load exif data for {} for image info", __func__, path);
        return FormatSupportLoadStatus::NoExif;
    }
    // The layout comes from the image info, as no pixels are loaded here. The result does not
    // affect the status.
    ReplaceFaultyProfile(info.exif, info.imageInfo.GetSampleLayout());
    // The sidecar is read after the file's own Exif because it goes into the same object. It is
    // optional: without the option, or when nothing is loaded, the status is still Loaded.
    if (options[Vyk::kImageLoadOptionXMPSidecar].AsBool() && VYKExif_LoadXmpSidecarData(info.exif, path))
        Vyk::LogDebugFmt("Loaded XMP data for file {}", path);
    return FormatSupportLoadStatus::Loaded;
}
