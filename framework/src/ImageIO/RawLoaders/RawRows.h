#pragma once

#include <Vyk/Core/CStyle/VYKBuffer.h>

#include "Core/CStyle/BufferRow.h"

#include <cstddef>
#include <cstdint>
#include <span>

class Testable;
class VYKStream;

namespace Vyk
{

/// A row of an image of 16-bit samples, as sensors deliver them.
inline std::span<std::uint16_t> GetRawRow(VYKBuffer& image, int y, int plane = 0)
{
    return {GetBufferRow<std::uint16_t>(image, y, plane), static_cast<std::size_t>(image.GetWidth())};
}

/// Fills the image with the samples of 16 bits that lie in the stream from the position on. False when bytes
/// are missing or the read is cancelled.
bool ReadRawRows(VYKStream& stream, std::uint64_t position, VYKBuffer& image, const Testable* cancel);

}  // namespace Vyk
