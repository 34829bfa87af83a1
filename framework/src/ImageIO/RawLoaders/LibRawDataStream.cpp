#include "ImageIO/RawLoaders/LibRawDataStream.h"

#include <Vyk/Foundation/Threads/Cancellation.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

namespace Vyk
{

int LibRawDataStreamWrapper::valid() { return size() != 0; }

int LibRawDataStreamWrapper::read(void* buffer, std::size_t size, std::size_t count)
{
    const std::scoped_lock lock(mutex_);
    std::uint64_t byteCount = 0;
    if (cancel_ && cancel_->Test()) return 0;
    if (!buffer || size == 0 || count > SIZE_MAX / size || !stream_.Read(buffer, size * count, byteCount))
        return 0;
    return static_cast<int>(byteCount / size);
}

int LibRawDataStreamWrapper::seek(INT64 offset, int whence)
{
    const std::scoped_lock lock(mutex_);
    const bool isKnown = whence >= VYKStream::kFromStart && whence <= VYKStream::kFromEnd;
    return isKnown && stream_.Seek(offset, static_cast<VYKStream::Whence>(whence)) ? 0 : 1;
}

INT64 LibRawDataStreamWrapper::tell()
{
    const std::scoped_lock lock(mutex_);
    std::uint64_t position = 0;
    return stream_.Tell(position) ? static_cast<INT64>(position) : -1;
}

INT64 LibRawDataStreamWrapper::size()
{
    const std::scoped_lock lock(mutex_);
    std::uint64_t size = 0;
    return stream_.Size(size) ? static_cast<INT64>(size) : -1;
}

int LibRawDataStreamWrapper::get_char()
{
    unsigned char byte = 0;
    return read(&byte, 1, 1) == 1 ? byte : -1;
}

char* LibRawDataStreamWrapper::gets(char* buffer, int size)
{
    const std::scoped_lock lock(mutex_);
    if (!buffer || size < 1) return nullptr;
    char* end = buffer;
    while (end < buffer + size - 1)
    {
        if (read(end, 1, 1) != 1) return nullptr;
        if (*end++ == '\n') break;
    }
    *end = '\0';
    return buffer;
}

int LibRawDataStreamWrapper::scanf_one(const char*, void*) { return -1; }

int LibRawDataStreamWrapper::eof()
{
    const std::scoped_lock lock(mutex_);
    return tell() >= size();
}

}  // namespace Vyk
