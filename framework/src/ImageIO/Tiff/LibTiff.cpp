/*
 * Lets libtiff read and write a VYKStream through callbacks that share one TiffIOData. The
 * position that libtiff sees is kept there and not in the stream, so a transfer seeks anew under
 * the lock, and several handles can take turns on one stream. Messages of libtiff go to the
 * framework's logs, and exceptions of the stream end as failed transfers.
 */
#include "ImageIO/Tiff/LibTiff.h"

#include <Vyk/Foundation/Log/LegacyLog.h>
#include <Vyk/Foundation/Text/TextFormat.h>
#include <Vyk/Foundation/Threads/Cancellation.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Foundation/Errors/ExceptionBarrier.h"
#include "Foundation/Log/FileLog.h"
#include "ImageIO/SizeGuard.h"

#include <algorithm>
#include <cstring>

namespace
{

constexpr const char* kName = "VYKImageLoader_LibTiff_Helpers::GetTiffInstance()";

TiffIOData& DataOf(thandle_t handle) { return *static_cast<TiffIOData*>(handle); }

/// Also when the stream throws.
template <class Function>
bool TryStream(TiffIOData& data, Function&& function)
{
    // The lock has to span the seek and the transfer together, or another handle could move the
    // stream in between. Exceptions stop here because they must not pass through the C code of
    // libtiff.
    const std::scoped_lock lock(*data.streamLock);
    return Vyk::CallAndLogExceptions(kName, function).value_or(false);
}

bool SeekStream(TiffIOData& data)
{
    // With an origin of 100 and a head of 50 bytes, position 60 is offset 110 of the stream.
    return data.stream.Seek(static_cast<std::int64_t>(data.origin + data.position - data.head.size()),
                            VYKStream::kFromStart);
}

bool IsCancelled(const TiffIOData& data) { return data.cancel && data.cancel->Test(); }

tmsize_t Read(thandle_t handle, void* buffer, tmsize_t size)
{
    // libtiff asks for a whole strip, which may be the whole image.
    constexpr std::uint64_t kLargestRead = 1024 * 1024;
    TiffIOData& data = DataOf(handle);
    auto* const bytes = static_cast<std::byte*>(buffer);
    const auto wanted = static_cast<std::uint64_t>(size);
    std::uint64_t count = 0;
    // A read may cross the seam: with a head of 200 bytes, 300 wanted at position 0 take 200 from
    // memory and 100 from the stream.
    if (data.position < data.head.size())
    {
        count = std::min<std::uint64_t>(wanted, data.head.size() - data.position);
        std::memcpy(bytes, data.head.data() + data.position, count);
        data.position += count;
    }
    while (count < wanted)
    {
        const std::uint64_t part = std::min(wanted - count, kLargestRead);
        std::uint64_t readCount = 0;
        const auto read = [&] {
            return SeekStream(data) && data.stream.Read(bytes + count, part, readCount);
        };
        if (!TryStream(data, read)) break;
        data.position += readCount;
        count += readCount;
        // A short part means the end of the stream. After a cancellation libtiff gets fewer bytes
        // than it wanted and fails, which OnError keeps quiet.
        if (readCount < kLargestRead || IsCancelled(data)) break;
    }
    return static_cast<tmsize_t>(count);
}

tmsize_t Write(thandle_t handle, void* buffer, tmsize_t size)
{
    TiffIOData& data = DataOf(handle);
    const auto count = static_cast<std::uint64_t>(size);
    const auto write = [&] { return SeekStream(data) && data.stream.WriteExactly(buffer, count); };
    // Discarded bytes count as written, so that libtiff goes on without an error.
    if (!data.discardsWrites && !TryStream(data, write)) return 0;
    data.position += count;
    return size;
}

toff_t Size(thandle_t handle)
{
    TiffIOData& data = DataOf(handle);
    std::uint64_t size = 0;
    const bool isKnown = TryStream(data, [&] { return data.stream.Size(size); });
    return isKnown && size >= data.origin ? data.head.size() + size - data.origin : 0;
}

toff_t Seek(thandle_t handle, toff_t offset, int whence)
{
    TiffIOData& data = DataOf(handle);
    // The offset is unsigned, so a step back arrives as a huge number that the addition wraps to
    // the right place. Size takes the lock itself, which is why none is held here.
    if (whence == SEEK_CUR) offset += data.position;
    if (whence == SEEK_END) offset += Size(handle);
    return data.position = offset;
}

void LogToLegacy(Vyk::LogLevel level, const char* format, ...)
{
    va_list arguments;
    va_start(arguments, format);
    const int legacyLevel = static_cast<int>(level) - 1;  // the older levels begin at 0
    VYKLog::LogEntryV("VYKImage-TIFF", static_cast<VYKLog::vykLogLevel>(legacyLevel), format, arguments);
    va_end(arguments);
}

int LogMessage(Vyk::LogLevel level, const char* module, const char* format, va_list arguments)
{
    std::string text = Vyk::Format(format, arguments);
    const std::size_t length = text.size();
    level = Vyk::PrepareForFile(level, text);
    Vyk::LogToFramework(level, "%s (TIFF)%s", module ? module : "<unknown>", text.c_str() + length);
    // Passed as an argument because a percent sign in the text would be taken for a format.
    LogToLegacy(level, "%s", text.c_str());
    return 1;  // the handlers of the host's process stay out of it
}

int OnError(TIFF*, void* data, const char* module, const char* format, va_list arguments)
{
    if (IsCancelled(DataOf(data))) return 1;
    return LogMessage(Vyk::LogLevel::Error, module, format, arguments);
}

int OnWarning(TIFF*, void* data, const char* module, const char* format, va_list arguments)
{
    if (!DataOf(data).logsWarnings) return 1;
    return LogMessage(Vyk::LogLevel::Warning, module, format, arguments);
}

}  // namespace

void TiffDeleter::operator()(TIFF* handle) const
{
    // TIFFClose flushes what is pending, and these writes now lead nowhere. Whatever the file
    // shall keep has to be written before the handle goes.
    DataOf(TIFFClientdata(handle)).discardsWrites = true;
    TIFFClose(handle);
}

TiffHandle GetTiffInstance(const char* mode, TiffIOData& data)
{
    const std::unique_ptr<TIFFOpenOptions, void (*)(TIFFOpenOptions*)> options(TIFFOpenOptionsAlloc(),
                                                                               TIFFOpenOptionsFree);
    if (!options) return nullptr;
    // A damaged file can ask for a huge block, which libtiff then refuses instead of allocating.
    TIFFOpenOptionsSetMaxSingleMemAlloc(options.get(),
                                        static_cast<tmsize_t>(Vyk::LargestAcceptableMemorySize()));
    TIFFOpenOptionsSetErrorHandlerExtR(options.get(), OnError, &data);
    TIFFOpenOptionsSetWarningHandlerExtR(options.get(), OnWarning, &data);
    // Returning 0 for the mapping makes libtiff use Read, and the empty close leaves the stream
    // open for its owner. The options may be freed once the file is open.
    return TiffHandle(TIFFClientOpenExt(
        kName, mode, &data, Read, Write, Seek, [](thandle_t) { return 0; }, Size,
        [](thandle_t, void**, toff_t*) { return 0; }, [](thandle_t, void*, toff_t) {}, options.get()));
}
