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
    missedReads_ = 0;
    readBytes_ = 0;
    isAfterError_ = hasMadeUpData_ = false;
}

void LibRawDataStreamWrapper::OnDataError()
{
    // Sound RAF files have some in their compressed data, which LibRaw decodes in a parallel region.
    if (!IsInParallelRegion()) isAfterError_ = true;
}

bool LibRawDataStreamWrapper::HasMadeUpData() const
{
    // Of some sound files LibRaw also reads once behind the end, but not before it has read any samples.
    constexpr std::uint64_t kOffsetSize = 4;
    return hasMadeUpData_ || missedReads_ > 1 || readBytes_ <= kOffsetSize;
}

bool LibRawDataStreamWrapper::IsInParallelRegion() const { return omp_get_level() > outerLevel_; }

void LibRawDataStreamWrapper::EndLoops()
{
    // LibRaw reads the metadata of a file in some thousand pieces, and goes round in damaged ones for ever.
    constexpr int kMostReads = 2'000'000;
    if (IsOpening() && ++openingReads_ > kMostReads) throw LIBRAW_EXCEPTION_IO_CORRUPT;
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
    // For single bytes LibRaw itself sees to it that no more than the last row lacks any.
    if (byteCount == 0 && size * count > 1) ++missedReads_;
    // Some decoders read all samples at once. A file may lack some of the last row.
    constexpr std::uint64_t kFewestRows = 1000;
    if (size * count - byteCount <= size * count / kFewestRows) readBytes_ += byteCount;
    // An error after the last read is only a sample above the level that LibRaw expects.
    hasMadeUpData_ |= isAfterError_;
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
