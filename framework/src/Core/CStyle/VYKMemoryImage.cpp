/*
 * Allocates an image's planes, in one block or one block per plane, and tells whether its
 * description still fits them. For a part, memory is made for the rectangle alone, yet each plane
 * address is moved back to where pixel (0, 0) of the full image would lie, so address arithmetic
 * is the same for whole and virtual images. Size and addresses can change without the blocks, so
 * HoldsDescribedPixels and ExceedsMemory compare them with memoryBlocks_ at each call.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Foundation/Profiling/Profiling.h>
#include <Vyk/PixelProcessing/Operations/PixelCopy.h>

#include "Foundation/Errors/Checks.h"
#include "Foundation/Errors/ExceptionBarrier.h"
#include "Foundation/Math/DivideUp.h"
#include "PixelProcessing/Buffers/Operands.h"

#include <algorithm>
#include <limits>

namespace
{

VYKImageInfo WithoutRect(const VYKImageInfo& info)
{
    return {info.GetSize(), info.GetSampleType(), info.GetSampleLayout(), info.GetRowAlignment()};
}

struct ByteRange
{
    std::uintptr_t first;
    std::uintptr_t end;
};

/// From the first to the last pixel of the rectangle, in memory.
ByteRange GetBytes(const VYKBuffer& image, int plane, const Vyk::Rect& rect)
{
    const std::int64_t pixelSize = image.GetChannelSampleByteSize(), rowStep = Vyk::GetRowStep(image);
    const std::int64_t toLastRow = rowStep * (rect.GetHeight() - 1);
    const std::uintptr_t first = reinterpret_cast<std::uintptr_t>(image.GetChannelBufferAddress(plane)) +
                                 rowStep * rect.GetY() + pixelSize * rect.GetX();
    // With a negative step the last row comes first in memory. For 4 rows of 10 pixels of 2 bytes,
    // a step of 32 gives first to first + 116, a step of -32 gives first - 96 to first + 20.
    return {first + std::min<std::int64_t>(toLastRow, 0),
            first + std::max<std::int64_t>(toLastRow, 0) + pixelSize * rect.GetWidth()};
}

/// Finds the memory block that has all of the bytes.
auto Holds(const ByteRange& bytes)
{
    return [bytes](const auto& block) {
        const auto first = reinterpret_cast<std::uintptr_t>(block.buffer.GetBuffer());
        return first <= bytes.first && bytes.end <= first + block.size;
    };
}

}  // namespace

VYKMemoryImage::~VYKMemoryImage() = default;

bool VYKMemoryImage::AllocatePixelBuffer(const std::string& allocationLabel)
{
    return AllocatePixelBuffer(nullptr, allocationLabel);
}

bool VYKMemoryImage::AllocatePixelBuffer(const Vyk::Rect* validRect, const std::string& allocationLabel)
{
    const Vyk::Rect fullRect = Vyk::Rect::FromSize(GetSize());
    // No rectangle, or an invalid one, means the whole image.
    const Vyk::Rect rect = validRect && validRect->IsValid() ? *validRect : fullRect;
    const bool isPart = rect != fullRect;
    if (!isPart) VYK_REQUIRE(false, GetWidth() > 0 && GetHeight() > 0 && "cannot allocate null size");
    VYK_REQUIRE(false, GetNbChannels() > 0 && "cannot allocate image with no channel");
    if (GetRowAlignment() == 0) SetRowAlignment(kDefaultRowAlignment);
    VYK_REQUIRE(false, Vyk::IsPowerOf2(GetRowAlignment()) && "row alignment must be a power of 2");
    if (rect.GetX() < 0 || rect.GetY() < 0) return false;

    ReleasePixelBuffer();
    // Forgets the rectangle of an earlier partial allocation, or GetValidRect would go on
    // returning it.
    if (!isPart) VYKImageInfo::operator=(WithoutRect(*this));
    // The old memory is already gone, so an exception here leaves an image without pixels.
    if (!Vyk::CallAndLogExceptions("VYKMemoryImage::AllocatePixelBuffer", [&] { AllocatePlanes(rect); }))
        return false;

    std::uint64_t size = 0;
    for (const MemoryBlock& block : memoryBlocks_)
        size += block.size;
    std::vector<std::string> labels;
    if (!isPart || !allocationLabel.empty()) labels.push_back(allocationLabel);
    if (isPart)
    {
        SetVirtualFullResRect(rect);
        labels.push_back(fmt::format("VFR({},{})", GetWidth(), GetHeight()));
    }
    const int id =
        Vyk::RecordImageAllocation(rect.GetSize(), GetSampleType(), GetSampleLayout(), size, labels);
    // A shared_ptr runs its deleter for a null pointer too, so the deallocation is recorded once,
    // when the last image that shares the record lets go of it.
    if (id != 0) allocationRecord_ = {nullptr, [id](const void*) { Vyk::RecordImageDeallocation(id); }};
    return true;
}

void VYKMemoryImage::AllocatePlanes(const Vyk::Rect& rect)
{
    const std::uint64_t alignment = GetRowAlignment();
    const std::int64_t pixelSize = GetChannelSampleByteSize();
    // Rounds up to whole alignments: 101 pixels of 2 bytes are 202 bytes, which makes 256 at an
    // alignment of 64.
    const std::uint64_t rowSize = Vyk::DivideUp(pixelSize * rect.GetWidth(), alignment) * alignment;
    if (rowSize > std::numeric_limits<int>::max()) throw std::length_error("the rows are too long");

    const std::uint64_t planeSize = rowSize * rect.GetHeight();
    const std::uint64_t planeCount = GetNbChannels();
    const std::int64_t offsetOfRect =
        rect.GetX() * pixelSize + rect.GetY() * static_cast<std::int64_t>(rowSize);
    // Collected apart from the image, so that an allocation that throws leaves no plane address
    // set.
    std::vector<MemoryBlock> blocks;
    for (std::uint64_t i = 0; i < (multiBufferAllocation_ ? planeCount : 1); ++i)
    {
        const std::uint64_t size =
            multiBufferAllocation_ ? planeSize : Vyk::DivideUp(planeCount * planeSize, alignment) * alignment;
        blocks.push_back({Vyk::MemoryBuffer::AllocAligned_throws(size, alignment), size, offsetOfRect});
    }

    for (std::uint64_t i = 0; i < planeCount; ++i)
    {
        unsigned char* plane = multiBufferAllocation_ ? blocks[i].buffer.GetBuffer()
                                                      : blocks[0].buffer.GetBuffer() + i * planeSize;
        // The address may lie before the block; only pixels inside the rectangle may be reached
        // through it. A rectangle at (16, 2) with 4-byte pixels and rows of 512 bytes moves it
        // back by 64 + 1024 = 1088.
        SetChannelBufferAddress(plane - offsetOfRect, i);
    }
    SetRowByteSize(static_cast<int>(rowSize));
    memoryBlocks_ = std::move(blocks);
}

void VYKMemoryImage::ReleasePixelBuffer()
{
    // Passing the info alone keeps size, format and virtual rectangle while the addresses start
    // anew; a copy of the whole buffer would keep the addresses.
    const VYKImageInfo& info = *this;
    VYKBuffer::operator=(VYKBuffer(info));
    memoryBlocks_.clear();
    allocationRecord_.reset();
}

bool VYKMemoryImage::HoldsDescribedPixels() const
{
    const Vyk::Rect rect = GetValidRect();
    const std::int64_t pixelSize = GetChannelSampleByteSize();
    if (GetNbChannels() < 1 || rect.IsEmpty() || pixelSize * rect.GetWidth() > GetRowByteSize()) return false;
    // Own memory must contain the plane's whole valid rectangle. Without blocks the memory is
    // borrowed and of unknown size, so an address has to do.
    for (int plane = 0; plane < GetNbChannels(); ++plane)
        if (!GetChannelBufferAddress(plane) ||
            (HasMemoryBuffers() && std::ranges::none_of(memoryBlocks_, Holds(GetBytes(*this, plane, rect)))))
            return false;
    return true;
}

bool VYKMemoryImage::ExceedsMemory(const Vyk::Rect& rect) const
{
    if (!HasMemoryBuffers() || rect.IsEmpty()) return false;
    for (int plane = 0; plane < GetNbChannels(); ++plane)
    {
        // A plane is borrowed unless it has pixels in a block, or had them before it was described anew.
        const auto isOwn = [&, all = GetBytes(*this, plane, GetValidRect())](const MemoryBlock& block) {
            const auto first = reinterpret_cast<std::uintptr_t>(block.buffer.GetBuffer());
            // Adding the offset undoes the shift from AllocatePlanes and finds where the plane's
            // memory once began.
            const auto former =
                reinterpret_cast<std::uintptr_t>(GetChannelBufferAddress(plane)) + block.offset;
            // The subtraction is unsigned: a former address before the block wraps to a huge
            // number and fails, so one comparison covers both ends.
            return (first < all.end && all.first < first + block.size) || former - first < block.size;
        };
        if (std::ranges::any_of(memoryBlocks_, isOwn) &&
            std::ranges::none_of(memoryBlocks_, Holds(GetBytes(*this, plane, rect))))
            return true;
    }
    return false;
}

void VYKMemoryImage::SetMultiBufferAllocation(bool multiBufferAllocation)
{
    if (multiBufferAllocation == multiBufferAllocation_) return;
    // Memory of an image that was described anew holds nothing to move.
    if (!HasMemoryBuffers() || !HoldsDescribedPixels())
    {
        multiBufferAllocation_ = multiBufferAllocation;
        return;
    }
    // The new arrangement is built in a copy, so that a failed allocation or pixel copy leaves
    // this image with its pixels and its former setting.
    VYKMemoryImage moved(*this);
    moved.ReleasePixelBuffer();
    moved.multiBufferAllocation_ = multiBufferAllocation;
    if (!moved.AllocatePixelBuffer(IsVirtualFullRes() ? &GetVirtualFullResRect() : nullptr, "")) return;
    const auto from = GetPixelData();
    const auto to = moved.GetPixelData();
    if (from && to && Vyk::ip_ipp::CopyPixelData(*from, *to)) *this = moved;
}

std::uint64_t VYKMemoryImage::GetAllocatedBufferSize(std::size_t block) const
{
    if (block >= memoryBlocks_.size()) throw std::out_of_range("invalid vector subscript");
    return memoryBlocks_[block].size;
}
