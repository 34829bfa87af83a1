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
    missingBytes_ = 0;
    isAfterSeek_ = isAfterError_ = hasMadeUpData_ = false;
}

void LibRawDataStreamWrapper::OnDataError()
{
    // In parallel regions these are single codes of compressed data; made-up data tells where it ends.
    if (!IsInParallelRegion()) isAfterError_ = true;
}

bool LibRawDataStreamWrapper::IsInParallelRegion() const { return omp_get_level() > outerLevel_; }

void LibRawDataStreamWrapper::EndLoops()
{
    // LibRaw reads the metadata of a file in some thousand pieces, and goes round in damaged ones for ever.
    constexpr int kMostReads = 2'000'000;
    if (IsOpening() && ++openingReads_ > kMostReads) throw LIBRAW_EXCEPTION_IO_CORRUPT;
}

void LibRawDataStreamWrapper::NoteMissing(std::uint64_t size, std::uint64_t byteCount)
{
    // At the end of a sound file decoders look ahead by the length of a code, and fill part of a buffer.
    constexpr std::uint64_t kLookAhead = 16, kLongestNumber = 4, kBufferSize = 16384;
    if (size == kBufferSize && byteCount > 0) return;
    missingBytes_ += size - byteCount;
    hasMadeUpData_ |= isAfterSeek_ || size > kLongestNumber || missingBytes_ > kLookAhead;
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
    if (byteCount < size && IsInParallelRegion()) return MakeUpData(buffer, size, count);
    if (byteCount < size * count && !IsInParallelRegion()) NoteMissing(size * count, byteCount);
    // LibRaw goes on after an error. Once it has read all, that is only a level that it does not expect.
    hasMadeUpData_ |= isAfterError_;
    isAfterSeek_ = false;
    return static_cast<int>(byteCount / size);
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
    isAfterSeek_ = true;
    if (isKnown && stream_.Seek(offset, static_cast<VYKStream::Whence>(whence))) return 0;
    // LibRaw reads on regardless, and must not take what follows the last place for samples.
    if (!IsOpening()) stream_.Seek(0, VYKStream::kFromEnd);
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
