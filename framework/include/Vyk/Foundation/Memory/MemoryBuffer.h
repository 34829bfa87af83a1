#pragma once

#include <Vyk/Foundation/Export.h>

#include <bit>
#include <cstdint>
#include <memory>
#include <utility>

namespace Vyk
{

constexpr bool IsPowerOf2(std::uint64_t value) { return std::has_single_bit(value); }

/// An aligned block of bytes. Copies share it; it is freed with the last one.
class VYK_API MemoryBuffer
{
public:
    /// At least count bytes that start at a multiple of the alignment, a power of two. They are not cleared.
    static MemoryBuffer AllocAligned_throws(std::uint64_t count, std::uint64_t bufferAlignment);

    unsigned char* GetBuffer() const { return buffer_; }

    /// Includes what was spent on the alignment.
    std::uint64_t GetAllocatedSize() const { return allocatedSize_; }

private:
    MemoryBuffer(std::shared_ptr<unsigned char> owner, unsigned char* buffer, std::uint64_t allocatedSize)
        : owner_(std::move(owner)), buffer_(buffer), allocatedSize_(allocatedSize)
    {
    }

    std::shared_ptr<unsigned char> owner_;
    unsigned char* buffer_;
    std::uint64_t allocatedSize_;
};

}  // namespace Vyk
