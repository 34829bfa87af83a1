/*
 * Backs the stream archives with error handling: failed seeks, reads and writes on a VYKStream
 * become a StreamFailure, whose base lets callers catch std::ios_base::failure. The constructors
 * that take a position seek before the first field is handled, and the byte-block methods treat a
 * short transfer as a failure. LogArchiveFailure turns a caught exception back into a logged error
 * and a bool.
 */
#include "Metadata/Streams/Archives.h"

#include "Foundation/Log/FrameworkLog.h"

#include <string>
#include <vector>

namespace
{

/// Its text is the one that the logs know, not the standard library's own.
class StreamFailure : public std::ios_base::failure
{
public:
    explicit StreamFailure(const char* text)
        : failure(text, std::io_errc::stream), text_(std::string(text) + ": iostream stream error")
    {
    }
    const char* what() const noexcept override { return text_.c_str(); }

private:
    std::string text_;
};

void SeekOrThrow(VYKStream& stream, std::uint64_t position)
{
    if (!stream.Seek(static_cast<std::int64_t>(position), VYKStream::kFromStart))
        throw StreamFailure("Failed to seek the stream.");
}

}  // namespace

ReadVYKStreamArchive::ReadVYKStreamArchive(VYKStream& stream, bool machineByteOrder, std::uint64_t position)
    : ReadVYKStreamArchive(stream, machineByteOrder)
{
    // The delegated constructor has bound the stream by now. A failed seek throws, so no archive
    // exists at a wrong position.
    SeekOrThrow(stream, position);
}

void ReadVYKStreamArchive::ReadBytes(void* bytes, std::uint64_t size)
{
    std::uint64_t available = 0;
    // A short read throws too, but the bytes that did arrive are already in the caller's buffer
    // and the stream has moved past them.
    if (!stream_.Read(bytes, size, available) || available < size) ThrowReadFailure();
}

std::vector<signed char> ReadVYKStreamArchive::ReadBytes(std::uint64_t size)
{
    std::uint64_t end = 0;
    std::uint64_t position = 0;
    // The test position > end must come before the subtraction, which would otherwise wrap. With
    // end 100 and position 90, a size of 20 exceeds the 10 bytes left and throws before the vector
    // is allocated.
    if (!stream_.Size(end) || !stream_.Tell(position) || position > end || size > end - position)
        ThrowReadFailure();
    std::vector<signed char> bytes(size);
    // An empty vector may have a null data(), which VYKStreamBuffer::Read refuses, so a size of 0
    // skips the read.
    if (size > 0) ReadBytes(bytes.data(), size);
    return bytes;
}

void ReadVYKStreamArchive::ThrowReadFailure() { throw StreamFailure("Failed to read value from stream"); }

WriteVYKStreamArchive::WriteVYKStreamArchive(VYKStream& stream, bool machineByteOrder, std::uint64_t position)
    : WriteVYKStreamArchive(stream, machineByteOrder)
{
    SeekOrThrow(stream, position);
}

void WriteVYKStreamArchive::WriteBytes(const void* bytes, std::uint64_t size)
{
    std::uint64_t written = 0;
    if (!stream_.Write(bytes, size, written) || written < size) ThrowWriteFailure();
}

void WriteVYKStreamArchive::ThrowWriteFailure() { throw StreamFailure("Failed to write value to stream."); }

bool LogArchiveFailure(const std::exception& error)
{
    return Vyk::FailFmt("Error while serializing: {}", error.what());
}
