/*
 * Loads image files through a stream that reports the bytes it reads as progress. LoadVYKImage
 * detects the format and wraps the matching load call in a function, which LoadVYKImageFromFile
 * runs on the opened file before it adds the sidecar and completes the progress. Both work on the
 * same ProgressBlock, which also supplies the cancellation test and the status.
 */
#include "ImageIO/FileLoading.h"

#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/Foundation/Threads/ProgressBlock.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/ImageIO/FormatDetection.h>
#include <Vyk/Metadata/Loaders/ExifLoader.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Foundation/Log/FileLog.h"
#include "ImageIO/ByteProgress.h"
#include "ImageIO/Tiff/TiffFormatDetection.h"

namespace Vyk
{

namespace
{

class ReportingFile : public VYKStreamFile
{
public:
    // The base class is constructed first, so GetSize already asks an opened file when read_ is
    // set up.
    ReportingFile(const std::wstring& path, Progress& progress)
        : VYKStreamFile(path, kRead), read_(&progress, GetSize())
    {
    }

    bool Read(void* buffer, std::uint64_t size, std::uint64_t& readCount) override
    {
        const bool isRead = VYKStreamFile::Read(buffer, size, readCount);
        read_.Add(readCount);
        return isRead;
    }

    bool ReadExactlyAt(std::uint64_t position, void* buffer, std::uint64_t size) override
    {
        const bool isRead = VYKStreamFile::ReadExactlyAt(position, buffer, size);
        // Unlike Read, this call tells no count of bytes, so a failed one adds nothing.
        if (isRead) read_.Add(size);
        return isRead;
    }

private:
    std::uint64_t GetSize()
    {
        std::uint64_t size = 0;
        // A size that cannot be found becomes 0 and does not keep the file from being read.
        return Size(size) ? size : 0;
    }

    ByteProgress read_;
};

}  // namespace

std::shared_ptr<VYKImageLocal> LoadVYKImageFromFile(const std::string& path, const Dictionary& options,
                                                    ImageStatus* status, ProgressBlock& block,
                                                    const std::function<bool(VYKImage*, VYKStream*)>& load)
{
    const auto fail = [&](ImageStatusCode code, const char* text) {
        // Without a status the message is not logged here either, since one call does both.
        if (status) *status = block.NewStatusAndLog(code, text);
        return nullptr;
    };
    ReportingFile stream(FromFileSystem(path), block);
    if (!stream.IsReady()) return fail(ImageStatusCode::LoadImageError, "Cannot open file for reading");
    auto image = std::make_shared<VYKImageLocal>();
    if (!load(image.get(), &stream))
    {
        // The load function only returns false, so the cause is looked for afterwards. Cancelling
        // and missing memory are asked for first, and a damaged file is what remains.
        if (block.TestCancel()) return fail(ImageStatusCode::LoadCancelled, "Image load cancelled");
        if (FileLogScope::IsMemoryMissing())
            return fail(ImageStatusCode::InternalError, "Memory allocation error");
        return fail(ImageStatusCode::LoadImageError,
                    "Cannot load image data. File is damaged or not supported");
    }
    // Needs the Exif that the load has filled, so it cannot come earlier.
    if (options[kImageLoadOptionXMPSidecar].AsBool()) VYKExif_LoadXmpSidecarData(image->GetExif(), path);
    block.Complete();
    return image;
}

std::shared_ptr<VYKImageLocal> LoadVYKImage(const std::string& path, const Dictionary& options,
                                            ImageStatus* status, Progress* progress,
                                            VYKAdditionalImages& additionalImages)
{
    ProgressBlock block(progress, "Vyk::`anonymous-namespace'::LoadVYKImage", 1.0);
    const DebugVarBlock_T pathVariable(block, "path", path);
    // Works on the path and closes the file again if it had to open it. The stream for the pixels
    // is opened later.
    const VYKImageFormats format = VYKImage_GetFileFormat(FromFileSystem(path));
    const DebugVarBlock_T formatVariable(block, "fmt", format);
    if (format == VYK_FORMAT_UNKNOWN)
    {
        if (status)
            *status =
                block.NewStatusAndLog(ImageStatusCode::LoadImageError,
                                      DescribeUnknownFormat(FromFileSystem(path), "Unknown image format"));
        return nullptr;
    }
    // Captures local variables by reference, which works because the function is called before
    // LoadVYKImageFromFile returns.
    const auto load = [&](VYKImage* image, VYKStream* stream) {
        return VYKImage_Load_FullOptions(image, stream, format, ConvertYToRGB::Yes, SeparateChannels::No,
                                         ConvertTo16s::Yes, block.GetCancellationTest(), &additionalImages);
    };
    return LoadVYKImageFromFile(path, options, status, block, load);
}

}  // namespace Vyk
