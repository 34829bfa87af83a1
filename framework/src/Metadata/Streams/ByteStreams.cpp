/*
 * Implements what the streams share, the streams over memory, and a reader of single bits.
 * VYKStream builds its helpers on the virtual Read, Write, Seek and Tell, and keeps a stack of
 * positions that StreamOffsetAutoPopper pushes and pops by scope. VYKStreamBuffer reads from a
 * block with a position, a data size and a capacity; VYKMutableStreamBuffer adds writing and, if
 * it is reallocatable, growth. A short read at the end of the data counts as success, so callers
 * must check the count or use ReadExactly.
 */
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Foundation/Memory/LargeMemory.h"

#include <algorithm>
#include <cstring>
#include <limits>
#include <new>
#include <utility>

#include <tl/expected.hpp>

bool VYKStream::PushOffset()
{
    std::uint64_t position = 0;
    if (!Tell(position)) return false;
    savedPositions_.push_back(position);
    return true;
}

bool VYKStream::PushOffset(std::int64_t offset, Whence origin)
{
    return PushOffset() && Seek(offset, origin);
}

bool VYKStream::PopOffset()
{
    if (savedPositions_.empty()) return false;
    const std::uint64_t position = savedPositions_.back();
    // Removed before the seek, so a failed seek uses up the entry as well.
    savedPositions_.pop_back();
    return Seek(static_cast<std::int64_t>(position), kFromStart);
}

bool VYKStream::ReadExactly(void* buffer, std::uint64_t size)
{
    std::uint64_t readCount = 0;
    if (!Read(buffer, size, readCount)) return false;
    // Read has succeeded here, so a lower count means that the data ended early; that is an error
    // only for callers who need it all.
    if (readCount == size) return true;
    return Vyk::FailFmt("Read {} bytes while asked for {}", readCount, size);
}

bool VYKStream::WriteExactly(const void* buffer, std::uint64_t size)
{
    std::uint64_t writtenCount = 0;
    if (!Write(buffer, size, writtenCount)) return false;
    if (writtenCount == size) return true;
    return Vyk::FailFmt("Wrote {} bytes while asked for {}", writtenCount, size);
}

tl::expected<void, VYKStream::IOException> VYKStream::WriteExactly(VYKStream& stream, const void* buffer,
                                                                   std::uint64_t size)
{
    if (stream.WriteExactly(buffer, size)) return {};
    Vyk::LogErrorFmt("{}: Failed to write data to file {}.", VYK_FUNCTION, "filename");
    return tl::make_unexpected(IOException());
}

// Measures by going to the end and back. If a step fails after the first seek, the position may
// stay at the end.
bool VYKStream::Size(std::uint64_t& size)
{
    std::uint64_t position = 0;
    return Tell(position) && Seek(0, kFromEnd) && Tell(size) &&
           Seek(static_cast<std::int64_t>(position), kFromStart);
}

// Expects the stream at its start, since it asks for the size of the whole stream: at position 4
// of 10 bytes only 6 can arrive, and the result is empty. An empty result stands for failure as
// well as for an empty stream.
std::string VYKStream::ReadString(VYKStream& stream)
{
    std::uint64_t size = 0;
    if (!stream.Size(size))
    {
        Vyk::LogErrorFmt("{}::{} : Failed to get input stream size", VYK_FUNCTION, __LINE__);
        return {};
    }
    std::string text(size, '\0');
    if (!stream.ReadExactly(text.data(), size))
    {
        Vyk::LogErrorFmt("{}::{} : Failed to read input stream", VYK_FUNCTION, __LINE__);
        return {};
    }
    return text;
}

VYKStreamBuffer& VYKStreamBuffer::operator=(VYKStreamBuffer&& other) noexcept
{
    if (this != &other) TakeFields(other);
    return *this;
}

// Leaves the other stream with null data and zero sizes, so its reads fail instead of using a
// block that now belongs here.
void VYKStreamBuffer::TakeFields(VYKStreamBuffer& other) noexcept
{
    capacity_ = std::exchange(other.capacity_, 0);
    size_ = std::exchange(other.size_, 0);
    position_ = std::exchange(other.position_, 0);
    data_ = std::exchange(other.data_, nullptr);
}

bool VYKStreamBuffer::Read(void* buffer, std::uint64_t size, std::uint64_t& readCount)
{
    readCount = 0;
    if (!buffer)
        return Vyk::FailFmt("{}:{} : Cannot copy data to nullptr output buffer", VYK_FUNCTION, __LINE__);
    if (!data_)
        return Vyk::FailFmt("{}:{} : Cannot read data from nullptr stream buffer", VYK_FUNCTION, __LINE__);
    // At the end of the data this is 0, and the call still returns true.
    readCount = std::min(size, NumberOfBytesBeforeEndOfData());
    std::memcpy(buffer, static_cast<const std::byte*>(data_) + position_, readCount);
    position_ += readCount;
    return true;
}

bool VYKStreamBuffer::Write(const void*, std::uint64_t, std::uint64_t& writtenCount)
{
    writtenCount = 0;
    return Vyk::FailFmt("{}:{} : Cannot write to constant stream buffer", VYK_FUNCTION, __LINE__);
}

bool VYKStreamBuffer::Seek(std::int64_t offset, Whence origin)
{
    if (origin == kFromEnd)
    {
        // Negating after the cast is defined even for the lowest offset, whose signed negation
        // would overflow.
        if (offset > 0 || -static_cast<std::uint64_t>(offset) > size_)
            return Vyk::FailFmt("{}:{} : Stream buffer offset is out of data", VYK_FUNCTION, __LINE__);
        // The unsigned sum wraps to the right place: with size 100 and offset -30 it gives 70.
        position_ = size_ + static_cast<std::uint64_t>(offset);
        return true;
    }
    const std::int64_t target = TargetOf(offset, origin);
    if (target < 0)
        return Vyk::FailFmt("{}:{} : Stream buffer offset cannot be negative", VYK_FUNCTION, __LINE__);
    if (static_cast<std::uint64_t>(target) > capacity_)
        return Vyk::FailFmt("{}:{} : Cannot seek outside non-mutable stream buffer", VYK_FUNCTION, __LINE__);
    position_ = static_cast<std::uint64_t>(target);
    // A seek beyond the data but within the capacity extends the data. With 100 bytes of data in a
    // capacity of 4096, a seek to 200 makes the size 200.
    size_ = std::max(size_, position_);
    return true;
}

bool VYKStreamBuffer::Tell(std::uint64_t& position) const
{
    position = position_;
    return true;
}

// Only for kFromStart and kFromCurrent; the result means nothing for kFromEnd.
std::int64_t VYKStreamBuffer::TargetOf(std::int64_t offset, Whence origin) const
{
    if (origin == kFromStart) return offset;
    std::int64_t target = 0;
    const bool tooFar = __builtin_add_overflow(static_cast<std::int64_t>(position_), offset, &target);
    // The position isn't negative, so the sum can only overflow upwards. The largest value then
    // fails the capacity check in VYKStreamBuffer::Seek.
    return tooFar ? std::numeric_limits<std::int64_t>::max() : target;
}

// The block stays the caller's: it is never replaced, and writes must fit into its size.
VYKMutableStreamBuffer::VYKMutableStreamBuffer(void* data, std::uint64_t size)
    : VYKStreamBuffer(data, size), block_(static_cast<std::byte*>(data)), reallocatable_(false)
{
}

// The base constructor takes only the base's fields, so the members read from other afterwards are
// still intact.
VYKMutableStreamBuffer::VYKMutableStreamBuffer(VYKMutableStreamBuffer&& other) noexcept
    : VYKStreamBuffer(std::move(other)),
      block_(std::exchange(other.block_, nullptr)),
      ownedBlock_(std::move(other.ownedBlock_)),
      reallocatable_(other.reallocatable_)
{
}

VYKMutableStreamBuffer& VYKMutableStreamBuffer::operator=(VYKMutableStreamBuffer&& other) noexcept
{
    if (this == &other) return *this;
    VYKStreamBuffer::operator=(std::move(other));
    block_ = std::exchange(other.block_, nullptr);
    ownedBlock_ = std::move(other.ownedBlock_);
    reallocatable_ = other.reallocatable_;
    return *this;
}

bool VYKMutableStreamBuffer::Write(const void* buffer, std::uint64_t size, std::uint64_t& writtenCount)
{
    writtenCount = 0;
    if (!buffer)
        return Vyk::FailFmt("{}:{} : Cannot copy data from nullptr input buffer", VYK_FUNCTION, __LINE__);
    // If the sum wraps, GrowTo sees an end below the offset and throws.
    if (size > NumberofBytesBeforeEndOfBuffer() && !GrowTo(GetOffset() + size))
        return Vyk::FailFmt("{}:{} : Cannot write data outside of non-reallocable stream buffer",
                            VYK_FUNCTION, __LINE__);
    if (!block_)
        return Vyk::FailFmt("{}:{} : Cannot copy data to nullptr output buffer", VYK_FUNCTION, __LINE__);
    std::memcpy(block_ + GetOffset(), buffer, size);
    SetOffset(GetOffset() + size);
    // Overwriting in the middle keeps the size: 30 bytes written at 20 of 100 move the offset to
    // 50, and the size stays 100.
    SetDataSize(std::max(GetDataSize(), GetOffset()));
    writtenCount = size;
    return true;
}

bool VYKMutableStreamBuffer::Seek(std::int64_t offset, Whence origin)
{
    const std::int64_t target = TargetOf(offset, origin);
    // For kFromEnd the target is meaningless, so that test comes first. The base handles whatever
    // needs no larger block.
    if (origin == kFromEnd || target < 0 || static_cast<std::uint64_t>(target) <= GetBufferSize())
        return VYKStreamBuffer::Seek(offset, origin);

    if (!GrowTo(static_cast<std::uint64_t>(target)))
        return Vyk::FailFmt("{}:{} : Stream buffer offset is out of its data that cannot be reallocated",
                            VYK_FUNCTION, __LINE__);
    SetOffset(static_cast<std::uint64_t>(target));
    // The target lies beyond the old capacity, hence beyond the old data. The gap reads as zeros
    // because GrowTo clears the new block.
    SetDataSize(GetOffset());
    return true;
}

// Makes room up to the end offset. It returns false if the block may not be replaced, but throws
// std::bad_alloc if memory is lacking or the end is out of range.
bool VYKMutableStreamBuffer::GrowTo(std::uint64_t end)
{
    constexpr std::uint64_t kReserve = 4096;
    if (!reallocatable_)
        return Vyk::FailFmt("{}:{} : Cannot reallocate non-reallocable stream buffer", VYK_FUNCTION,
                            __LINE__);
    // The upper limit keeps positions valid as std::int64_t, which Seek takes, and the sums below
    // from wrapping. For a capacity of 100000 and an end of 100010, the new capacity is the larger
    // of 104106 and 150000.
    if (end < GetOffset() || end > std::numeric_limits<std::int64_t>::max()) throw std::bad_alloc();
    // In proportion to what is there, so that many small writes don't copy everything each time.
    const std::uint64_t capacity = std::max(end + kReserve, GetBufferSize() + GetBufferSize() / 2);
    std::shared_ptr<unsigned char> block = Vyk::TakeSharedMemory(capacity);
    if (!block) throw std::bad_alloc();
    Vyk::ClearMemory(block.get(), capacity);
    // Must precede the assignment to ownedBlock_, which may free the block that block_ still
    // points into.
    if (GetDataSize() > 0) std::memcpy(block.get(), block_, GetDataSize());
    ownedBlock_ = std::move(block);
    block_ = reinterpret_cast<std::byte*>(ownedBlock_.get());
    // Reads go through the base's own pointer, so the base must learn of the new block.
    SetConstantBuffer(block_, capacity);
    return true;
}

StreamOffsetAutoPopper::StreamOffsetAutoPopper(VYKStream& stream)
{
    // stream_ is set only after a push, so the destructor pops nothing that wasn't pushed here.
    // Positions form a stack, so poppers on one stream have to end in reverse order.
    if (stream.PushOffset()) stream_ = &stream;
}

StreamOffsetAutoPopper::StreamOffsetAutoPopper(VYKStream& stream, std::int64_t offset,
                                               VYKStream::Whence origin)
{
    if (stream.PushOffset(offset, origin))
        stream_ = &stream;
    else
        Vyk::LogErrorFmt("{}: failed to push offset to stream.", VYK_FUNCTION);
}

StreamOffsetAutoPopper::~StreamOffsetAutoPopper()
{
    if (stream_ && !stream_->PopOffset())
        Vyk::LogErrorFmt("{}: failed to pop offset from stream.", VYK_FUNCTION);
}

// Takes bits from the lowest of each byte upwards, and the first one taken becomes the highest of
// the result. A full 32 bits can give a negative number, so failure is told by nullopt, not by the
// sign.
std::optional<int> VYKBitStream::ReadBits(unsigned int count)
{
    constexpr unsigned int kMaximum = 32;
    if (count < 1 || count > kMaximum)
        return Vyk::FailFmt<std::nullopt>("{}: The amount of bits read ({}) is out of range[1;{}].",
                                          VYK_FUNCTION, count, kMaximum);
    // With at most 32 bits held, another 32 fit into the 64 of bits_. One fetch is enough for the
    // largest count unless the stream ends.
    if (bitCount_ <= kMaximum) FetchBits();
    if (count > bitCount_)
        return Vyk::FailFmt<std::nullopt>("{}: Failed to read {} bits as only {} ones left.", VYK_FUNCTION,
                                          count, bitCount_);
    // If the low three bits are 110, a count of 3 takes 0, 1, 1 and returns 3.
    std::uint32_t result = 0;
    for (unsigned int i = 0; i < count; ++i)
        result = result << 1 | (bits_ >> i & 1);
    bits_ >>= count;
    bitCount_ -= count;
    return static_cast<int>(result);
}

// This is the position of the stream below, which runs ahead of the bits handed out by those still
// held in bits_. It is 0 if the position is unknown.
std::uint64_t VYKBitStream::GetCurrentOffset() const
{
    std::uint64_t position = 0;
    return stream_.Tell(position) ? position : 0;
}

void VYKBitStream::FetchBits()
{
    std::uint32_t word = 0;
    std::uint64_t readCount = 0;
    stream_.Read(&word, sizeof(word), readCount);
    bits_ |= static_cast<std::uint64_t>(word) << bitCount_;
    // Near the end fewer bytes count: 3 bytes add 24 bits, and the rest of word is zero. A failed
    // read adds none, which ReadBits then reports as too few bits.
    bitCount_ += static_cast<unsigned int>(8 * readCount);
}
