/*
 * Loads the Exif data of an image file into an Exif object. Load opens the file, detects its
 * format and passes both on to ExifLoadFromStreamWithChecks, which translates the format for the
 * parser and runs it. Progress blocks nest along the same path, and each is completed only on
 * success.
 */
#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/Foundation/Threads/ProgressBlock.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/ImageIO/FormatDetection.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Loaders/ExifLoader.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Foundation/Log/FileLog.h"
#include "Foundation/Log/FunctionName.h"
#include "ImageIO/Tiff/TiffFormatDetection.h"

namespace Vyk
{

namespace
{

using ExifStatus = StatusTemplate<ExifStatusCode>;

// Always answers false, so a caller can report and leave in one return statement. A null status is
// allowed and gets no report.
bool Fail(const ProgressBlock& block, ExifStatus* status, ExifStatusCode code, const char* text)
{
    if (status) *status = block.NewStatusAndLog(code, text);
    return false;
}

bool ExifLoadFromStreamWithChecks(VYKExif& exif, VYKStream& stream, VYKImageFormats format,
                                  const std::string& sourceName, ExifStatus* status, Progress& progress)
{
    ProgressBlock block(&progress, VYK_FUNCTION, 1.0);
    const DebugVarBlock_T variables(block, "sourceName", sourceName);
    const auto exifFormat = VYKImageFormatsToVYKExifFormats(format);
    if (!exifFormat) return false;
    if (!VYKExif_PartialLoad(&exif, &stream, *exifFormat, LoadMakernote::Yes, nullptr))
        return Fail(block, status, ExifStatusCode::CannotLoadExif, "Cannot load exif data");
    block.Complete();
    return true;
}

}  // namespace

bool Exif::Load(const std::string& path, const Dictionary& options, ExifStatus* status, Progress* progress)
{
    ProgressBlock block(progress, VYK_FUNCTION, 1.0);
    const FileLogScope log(path, FileLogScope::Errors::Causes, block.GetCancellationTest());
    const DebugVarBlock_T variables(block, "path", path);
    const std::wstring widePath = FromFileSystem(path);
    VYKStreamFile stream(widePath, VYKStreamFile::kRead);
    if (!stream.IsReady())
        return Fail(block, status, ExifStatusCode::CannotOpenFile, "Cannot open file for reading");
    // Detection works on the path, not on the stream opened above. The stream check comes first,
    // so a file that cannot be opened is reported as CannotOpenFile rather than UnknownFormat.
    const VYKImageFormats format = VYKImage_GetFileFormat(widePath);
    if (format == VYK_FORMAT_UNKNOWN)
        return Fail(block, status, ExifStatusCode::UnknownFormat,
                    DescribeUnknownFormat(widePath, "Unknown exif format"));
    // Passing block makes the parse a nested step of this load. A status that holds an error
    // counts as failure even when the call itself answered true.
    if (!ExifLoadFromStreamWithChecks(exif_, stream, format, path, status, block) ||
        (status && status->code != ExifStatusCode::NoError))
        return false;

    // The sidecar is an extra read after the Exif data: if it cannot be loaded, Load still
    // succeeds.
    if (options[kImageLoadOptionXMPSidecar].AsBool() && VYKExif_LoadXmpSidecarData(exif_, path))
        LogDebugFmt("Loaded XMP data for file {}", path);
    block.Complete();
    return true;
}

}  // namespace Vyk
