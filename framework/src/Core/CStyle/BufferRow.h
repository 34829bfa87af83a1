#pragma once

#include <Vyk/Core/CStyle/VYKBuffer.h>

#include <cstddef>

namespace Vyk
{

/// The start of a row of a plane, counted from the first row that the buffer holds.
template <class Sample>
const Sample* GetBufferRow(const VYKBuffer& buffer, int y, int plane = 0)
{
    const auto* const start = static_cast<const std::byte*>(buffer.GetChannelBufferAddress(plane));
    return reinterpret_cast<const Sample*>(start + std::ptrdiff_t{y} * buffer.GetRowByteSize());
}

template <class Sample>
Sample* GetBufferRow(VYKBuffer& buffer, int y, int plane = 0)
{
    return const_cast<Sample*>(GetBufferRow<Sample>(static_cast<const VYKBuffer&>(buffer), y, plane));
}

}  // namespace Vyk
