/*
 * Answers whether a size that was read from a file can be worked with, before memory is spent on
 * it. The image check first bounds the sides, then turns them into bytes and holds these against
 * half of the computer's memory. A refusal is logged and comes back as false.
 */
#include "ImageIO/SizeGuard.h"

#include <Vyk/Core/CStyle/VYKImageInfo.h>
#include <Vyk/Core/CStyle/VYKSimpleTileImage.h>
#include <Vyk/Foundation/System/SystemInfo.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Math/DivideUp.h"

#include <algorithm>
#include <limits>

namespace Vyk
{

bool IsAcceptableImageSize(std::uint64_t width, std::uint64_t height, SampleType type, SampleLayout layout)
{
    constexpr std::uint64_t kLargest = std::numeric_limits<int>::max();
    constexpr std::uint64_t kLongestSide = VYKSimpleTileImage::kLongestSide;
    const auto channels = static_cast<std::uint64_t>(GetNumChannelsOfSampleLayout(layout));
    const std::uint64_t pixelBytes = channels * static_cast<std::uint64_t>(GetNumBitsOfSampleType(type) / 8);
    // The tests for zero come first because the later ones divide by these values. Dividing the
    // limit instead of multiplying the sides keeps huge numbers from wrapping: at 6 bytes per
    // pixel, a width up to 357913941 passes the row test.
    const bool isPossible = width > 0 && height > 0 && pixelBytes > 0 &&
                            std::max(width, height) <= kLongestSide && width <= kLargest / pixelBytes &&
                            width <= kLargest / height;
    if (isPossible) return IsAcceptableMemorySize(GetImageMemorySize(width, height, type, layout));
    return FailFmt("{}: An image of {}x{} pixels cannot be loaded.", __func__, width, height);
}

std::uint64_t GetImageMemorySize(std::uint64_t width, std::uint64_t height, SampleType type,
                                 SampleLayout layout)
{
    constexpr std::uint64_t kAlignment = VYKImageInfo::kDefaultRowAlignment;
    const VYKImageInfo pixel(1, 1, type, layout);
    const std::uint64_t rowBytes = width * static_cast<std::uint64_t>(pixel.GetChannelSampleByteSize());
    // Rows are padded one by one, so with an alignment of 64 a row of 10 bytes counts as 64.
    return DivideUp(rowBytes, kAlignment) * kAlignment * height *
           static_cast<std::uint64_t>(pixel.GetNbChannels());
}

bool IsAcceptableMemorySize(std::uint64_t byteCount)
{
    if (byteCount <= LargestAcceptableMemorySize()) return true;
    return FailFmt("{}: {} bytes are too much for the memory of this computer.", __func__, byteCount);
}

std::uint64_t LargestAcceptableMemorySize() { return GetSystemMemoryBytes_throws() / 2; }

bool IsInsideStream(VYKStream& stream, std::uint64_t offset, std::uint64_t byteCount)
{
    std::uint64_t size = 0;
    // The subtraction cannot wrap once the offset is known to lie within the size. Of 1000 bytes,
    // 100 at 900 pass and 101 do not.
    if (stream.Size(size) && offset <= size && byteCount <= size - offset) return true;
    return FailFmt("{}: {} bytes at {} lie outside of the file.", __func__, byteCount, offset);
}

}  // namespace Vyk
