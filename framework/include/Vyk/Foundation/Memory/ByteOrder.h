#pragma once

#include <Vyk/Foundation/Export.h>

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <cstring>

enum class ByteOrder : int
{
    BigEndian = 0,
    LittleEndian = 1,
};

VYK_API bool IsMachineByteOrder(ByteOrder order);
VYK_API ByteOrder ToByteOrder(bool littleEndian);

/// Reads a number that is little-endian when the flag is set, and big-endian otherwise.
template <class Number>
Number ReadWithByteOrder(const void* bytes, bool littleEndian)
{
    std::byte ordered[sizeof(Number)];
    std::memcpy(ordered, bytes, sizeof(Number));
    if (!littleEndian) std::reverse(ordered, ordered + sizeof(Number));
    Number number;
    std::memcpy(&number, ordered, sizeof(Number));
    return number;
}

/// The same for a sequence. Source and destination may be one.
template <class Number>
void CopyWithByteOrder(void* destination, std::uint64_t count, const void* source, bool littleEndian)
{
    const auto* from = static_cast<const std::byte*>(source);
    auto* to = static_cast<std::byte*>(destination);
    for (std::uint64_t i = 0; i < count * sizeof(Number); i += sizeof(Number))
    {
        const Number number = ReadWithByteOrder<Number>(from + i, littleEndian);
        std::memcpy(to + i, &number, sizeof(Number));
    }
}
