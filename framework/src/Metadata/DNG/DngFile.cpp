/*
 * Connects framework streams to the DNG reader and opens DNG files through that link. Stream
 * failures are thrown as dng_exception, the kind that the wrapper and other callers of the DNG
 * layer catch.
 */
#include "Metadata/DNG/DngFile.h"

#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Foundation/Errors/Checks.h"

// Leaves the stream at its end, which does no harm because DoRead seeks to its own offset each
// time.
std::uint64_t dng_vyk_stream::DoGetLength()
{
    std::uint64_t length = 0;
    if (!stream_.Seek(0, VYKStream::kFromEnd) || !stream_.Tell(length))
        throw dng_exception(dng_error_read_file, "The size of the DNG file cannot be told.");
    return length;
}

void dng_vyk_stream::DoRead(void* data, std::uint32_t count, std::uint64_t offset)
{
    if (!stream_.Seek(static_cast<std::int64_t>(offset), VYKStream::kFromStart) ||
        !stream_.ReadExactly(data, count))
        throw dng_exception(dng_error_read_file, "The DNG file cannot be read.");
}

namespace Vyk
{

DNGHighLevelWrapper::DNGHighLevelWrapper(VYKStream& stream) : stream_(stream)
{
    try
    {
        dng_info dngInfo(stream_);
        VYK_CONDITION(dngInfo.IsValidDNG());
        VYK_CONDITION(dngInfo.fMainIndex >= 0);
        // Moved in only after both conditions hold, so IsOpen implies a valid DNG with a main
        // image.
        info_ = std::move(dngInfo);
    }
    catch (const dng_exception& error)
    {
        LogErrorFmt("Error when parsing DNG {} at {}:{}", int{error.ErrorCode()}, __FILE__, __LINE__);
    }
    catch (const std::exception& error)
    {
        LogErrorFmt("Exception thrown {} at {}:{}", error.what(), __FILE__, __LINE__);
    }
}

void DNGHighLevelWrapper::ThrowError(const dng_exception& error)
{
    // Execute's exception barrier then has a message with the DNG error code to log.
    throw std::runtime_error(
        fmt::format("dng error code {} at {}:{}", int{error.ErrorCode()}, __FILE__, __LINE__));
}

}  // namespace Vyk
