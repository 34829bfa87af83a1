#pragma once

#include <Vyk/Core/CStyle/VYKBuffer.h>

#include "PixelProcessing/Buffers/Operands.h"

#include <cstddef>
#include <cstdint>
#include <span>

class Testable;
class VYKStream;

namespace Vyk
{

/// Whether each pixel has a sample of 16 bits, as sensors deliver them.
inline bool IsRawImage(const VYKBuffer& image)
{
    return HasAllPixels(&image) && image.GetPixelByteSize() == sizeof(std::uint16_t);
}

/// A row of such an image.
inline std::span<std::uint16_t> GetRawRow(VYKBuffer& image, int y, int plane = 0)
{
    return {GetPlane(image, plane).GetPixel<std::uint16_t>(0, y), static_cast<std::size_t>(image.GetWidth())};
}

/// Fills the image with the samples of 16 bits that lie in the stream from the position on. False when bytes
/// are missing or the read is cancelled.
bool ReadRawRows(VYKStream& stream, std::uint64_t position, VYKBuffer& image, const Testable* cancel);

}  // namespace Vyk
