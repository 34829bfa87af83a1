#include "ImageIO/RawLoaders/LibRawDataStream.h"

#include <Vyk/Foundation/Threads/Cancellation.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include <algorithm>
#include <cstring>

#include <omp.h>

namespace Vyk
{

void LibRawDataStreamWrapper::StartDecoding(const Testable* cancel)
{
    cancel_ = cancel;
    outerLevel_ = omp_get_level();
    stripEnds_.clear();
    hasMadeUpData_ = false;
}

bool LibRawDataStreamWrapper::IsInParallelRegion() const { return omp_get_level() > outerLevel_; }

void LibRawDataStreamWrapper::EndLoops()
{
    // LibRaw reads the metadata of a file in some thousand pieces, and goes round in damaged ones for ever.
    constexpr int kMostReads = 2'000'000;
    const bool isOpening = outerLevel_ == INT_MAX;
    if (isOpening && ++openingReads_ > kMostReads) throw LIBRAW_EXCEPTION_IO_CORRUPT;
}

int LibRawDataStreamWrapper::valid() { return size() != 0; }

int LibRawDataStreamWrapper::read(void* buffer, std::size_t size, std::size_t count)
{
    const std::scoped_lock lock(mutex_);
    EndLoops();
    if (!buffer || size == 0 || count > SIZE_MAX / size) return 0;
    std::uint64_t byteCount = 0;
    const bool isCancelled = cancel_ && cancel_->Test();
    if (isCancelled || !stream_.Read(buffer, size * count, byteCount)) byteCount = 0;
    return byteCount < size && IsInParallelRegion() ? MakeUpData(buffer, size, count)
                                                    : static_cast<int>(byteCount / size);
}

int LibRawDataStreamWrapper::MakeUpData(void* buffer, std::size_t size, std::size_t count)
{
    // At the end of a strip LibRaw asks for nothing, and can do with that once.
    if (count == 0 && stripEnds_.insert(tell()).second) return 0;
    hasMadeUpData_ = true;
    count = std::max<std::size_t>(count, 1);
    std::memset(buffer, 0xFF, size * count);  // ones end every code
    return static_cast<int>(count);
}

int LibRawDataStreamWrapper::seek(INT64 offset, int whence)
{
    const std::scoped_lock lock(mutex_);
    const bool isKnown = whence >= VYKStream::kFromStart && whence <= VYKStream::kFromEnd;
    if (isKnown && stream_.Seek(offset, static_cast<VYKStream::Whence>(whence))) return 0;
    // LibRaw reads on regardless, from where the stream still stands.
    hasMadeUpData_ |= IsInParallelRegion();
    return 1;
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
    return !IsInParallelRegion() && tell() >= size();
}

}  // namespace Vyk
