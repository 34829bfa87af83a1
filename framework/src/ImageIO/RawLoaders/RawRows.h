#pragma once

#include <Vyk/Core/VYKBuffer.h>

#include <cstddef>
#include <cstdint>
#include <span>

namespace Vyk
{

/// A row of an image of 16-bit samples, as sensors deliver them.
inline std::span<std::uint16_t> GetRawRow(VYKBuffer& image, int y, int plane = 0)
{
    auto* const row = static_cast<std::byte*>(image.GetChannelBufferAddress(plane)) +
                      std::ptrdiff_t{y} * image.GetRowByteSize();
    return {reinterpret_cast<std::uint16_t*>(row), static_cast<std::size_t>(image.GetWidth())};
}

}  // namespace Vyk
