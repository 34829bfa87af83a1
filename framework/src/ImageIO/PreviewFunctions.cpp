/*
 * Loads a small version of an image, its screennail or thumbnail, from a stream or a file path.
 * The stream functions make both loaders of the given format, let the image loader decode, and put
 * the stream back where it was when they return. The simple path overloads open the file, detect
 * its format and pass on to the stream functions; the one with rotation gets its format from the
 * caller and does its own work. They give false on failure.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/ImageIO/FormatDetection.h>
#include <Vyk/ImageIO/ImageLoader.h>
#include <Vyk/ImageIO/LoadFunctions.h>
#include <Vyk/ImageIO/LoaderRegistry.h>
#include <Vyk/Metadata/Loaders/ExifLoader.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Foundation/Log/FileLog.h"
#include "Foundation/Threads/CallerDuty.h"
#include "ImageIO/PreviewColors.h"

namespace
{

/// Both loaders of a format. False unless there are both.
struct Loaders
{
    // The order of the members matters: image is initialized before exif, whose initializer tests
    // it. So a non-null exif also means a non-null image, and operator bool need test just that
    // one.
    explicit Loaders(VYKImageFormats format)
        : image(GetVYKImageLoaderInstance(format)),
          exif(image ? GetVYKExifLoaderInstance_Legacy(format) : nullptr)
    {
    }
    explicit operator bool() const { return exif != nullptr; }

    std::unique_ptr<VYKImageLoader> image;
    std::unique_ptr<VYKExifLoader> exif;
};

/// Opens the file and loads from it with the function for streams.
bool LoadFromFile(const std::string& path, VYKImage* image,
                  bool (*load)(VYKImage*, VYKStream*, VYKImageFormats, const Testable*))
{
    const Vyk::FileLogScope log(path);
    const std::wstring widePath = Vyk::FromFileSystem(path);
    VYKStreamFile stream(widePath, VYKStreamFile::kRead);
    if (!stream.IsReady()) return Vyk::FailFmt("{}: Cannot open file for reading", "VYKImage_LoadPreview");
    // No cancel object is passed, so a load through the simple path overloads cannot be cancelled.
    return load(image, &stream, VYKImage_GetFileFormat(widePath), nullptr);
}

// Gives a preview without colours of its own those of the file. If the EXIF of the file cannot be
// read, the result is still true and the preview stays as it is; only a failure of SetColorsOfFile
// counts.
bool AddMissingColors(VYKExifLoader& exifLoader, VYKStream& stream, VYKImage& preview)
{
    if (Vyk::TellsItsColors(preview.GetExif())) return true;
    VYKExifLocal exif;
    BodyType body = UnknownOrUndefined;
    bool hasMakerNote = false;
    return !exifLoader.LoadBasicExif(exif, stream, LoadMakernote::No, body, nullptr, nullptr, hasMakerNote) ||
           Vyk::SetColorsOfFile(exif, preview);
}

}  // namespace

bool VYKImage_LoadScreennail(VYKImage* image, VYKStream* stream, VYKImageFormats format,
                             const Testable* cancel)
{
    if (!image) return Vyk::FailFmt("Invalid image in {}", __func__);
    if (!stream) return Vyk::FailFmt("Invalid stream in {}", __func__);
    const Loaders loaders(format);
    if (!loaders) return false;
    const Vyk::FileLogScope log({}, Vyk::FileLogScope::Errors::Causes, cancel);
    const Vyk::CallerTest test(cancel);
    // Both loads have to start at the same stream position, so it is restored after each one, on
    // failure too.
    const auto returnAfter = [stream](const auto& load) {
        const StreamOffsetAutoPopper returnHere(*stream);
        return load();
    };
    if (!returnAfter([&] { return loaders.image->LoadScreennail(*loaders.exif, *image, *stream, &test); }))
        return Vyk::MissFmt("{}:: Could not load screennail", __func__);
    // The dimensions come from the decoded screennail and not from the EXIF of the file, and are
    // set last, after the colours.
    return returnAfter([&] { return AddMissingColors(*loaders.exif, *stream, *image); }) &&
           VYKExif_SetImageDimensions(image->GetSize(), image->GetExif());
}

bool VYKImage_LoadScreennail(VYKImage& image, const std::string& path)
{
    return LoadFromFile(path, &image, VYKImage_LoadScreennail);
}

bool VYKImage_LoadThumbnail(VYKImage* image, VYKStream* stream, VYKImageFormats format,
                            const Testable* cancel)
{
    if (!image) return Vyk::FailFmt("Invalid image in {}", __func__);
    if (!stream) return Vyk::FailFmt("Invalid stream in {}", __func__);
    const Loaders loaders(format);
    if (!loaders) return false;
    const Vyk::FileLogScope log({}, Vyk::FileLogScope::Errors::Causes, cancel);
    const StreamOffsetAutoPopper returnHere(*stream);
    if (!loaders.image->LoadThumbnail(*loaders.exif, *image, *stream, cancel, nullptr))
        return Vyk::FailFmt("{}: Failed to load thumbnail and exif.", __func__);
    return loaders.image->ResizeThumbnail(*image) || Vyk::FailFmt("{}: Resize thumbnail failed.", __func__);
}

bool VYKImage_LoadThumbnail(VYKImage* image, const std::string& path)
{
    return LoadFromFile(path, image, VYKImage_LoadThumbnail);
}

bool VYKImage_LoadThumbnailWithOptionalRotation(const std::string& path, VYKImageFormats format,
                                                Vyk::RotateThumbnail rotate, const Testable* cancel,
                                                VYKImage& image)
{
    const Vyk::FileLogScope log(path, Vyk::FileLogScope::Errors::Causes, cancel);
    const Loaders loaders(format);
    if (!loaders) return false;
    VYKStreamFile stream(Vyk::FromFileSystem(path), VYKStreamFile::kRead);
    VYKExifLocal exif;
    // The stream is tested first, so the loader is not called on a file that did not open. The
    // EXIF filled here is what the rotation below works from.
    if (!stream.IsReady() ||
        !loaders.image->LoadThumbnailAndExif(*loaders.exif, image, stream, exif, cancel, nullptr))
        return Vyk::FailFmt("{}: failed to load thumbnail and exif.", __func__);
    if (rotate == Vyk::RotateThumbnail::Yes)
    {
        // The sidecar may turn the image too.
        VYKExif_LoadXmpSidecarData(exif, path);
        // Needs the EXIF after the sidecar step, so that step has to stay before it.
        if (!loaders.image->RotateThumbnail(image, stream, exif, cancel))
            return Vyk::FailFmt("{}: Thumbnail rotation failed.", __func__);
    }
    // Comes last, so that it works on the thumbnail in its final orientation.
    return loaders.image->ResizeThumbnail(image) || Vyk::FailFmt("{}: Resize thumbnail failed.", __func__);
}
