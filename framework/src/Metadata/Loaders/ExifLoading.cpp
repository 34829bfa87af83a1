/*
 * Entry points for loading metadata from a path or an open stream. VYKExif_Load opens the file,
 * detects its format and hands over to VYKExif_PartialLoad, which picks the loader and runs it.
 */
#include <Vyk/Foundation/Geometry/Size.h>
#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/ImageIO/FormatDetection.h>
#include <Vyk/Metadata/Loaders/ExifLoader.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Foundation/Errors/ExceptionBarrier.h"
#include "Foundation/Log/FileLog.h"
#include "Metadata/Exif/TagPaths.h"

bool VYKExif_PartialLoad(VYKExif* exif, VYKStream* stream, VYKExifFormats format, LoadMakernote loadMakernote,
                         const std::vector<VYKPropertyID>* filters)
{
    // The store is created before the format is looked up, so it exists even when there is no
    // loader for the format.
    if (!exif || !stream || !VYKExif_Create(exif)) return false;
    const auto loader = GetVYKExifLoaderInstance(format);
    if (!loader) return false;
    // An exception from the loader is logged and leaves no value, which becomes false here.
    return Vyk::CallAndLogExceptions(
               "VYKExif_PartialLoad",
               [&] { return loader->LoadExif(*exif, *stream, loadMakernote, filters, nullptr); })
        .value_or(false);
}

bool VYKExif_Load(VYKExif* exif, const char* path)
{
    if (!exif || !path) return false;
    const Vyk::FileLogScope log(path);
    VYKStreamFile stream(Vyk::FromFileSystem(path), VYKStreamFile::kRead);
    if (!stream.IsReady()) return Vyk::FailFmt("{}: Cannot open file for reading", __func__);
    const auto format = VYKImageFormatsToVYKExifFormats(VYKImage_GetFileFormat(path));
    // A format without a metadata counterpart fails here, before the store is touched.
    return format && VYKExif_PartialLoad(exif, &stream, *format, LoadMakernote::Yes, nullptr);
}

bool VYKExif_SetImageDimensions(const Vyk::Size& size, VYKExif& exif)
{
    // If the width can't be set, the height isn't tried.
    return exif.SetTagValue(Tags::kVykImageWidth, static_cast<unsigned int>(size.GetWidth())) &&
           exif.SetTagValue(Tags::kVykImageHeight, static_cast<unsigned int>(size.GetHeight()));
}
