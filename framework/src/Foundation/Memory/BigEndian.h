#pragma once

#include <cstdint>
#include <vector>

namespace Vyk
{

/// The number that all of the bytes make up.
template <class Bytes>
std::uint64_t ReadBigEndian(const Bytes& bytes)
{
    std::uint64_t number = 0;
    for (const auto byte : bytes)
        number = number << 8 | static_cast<std::uint8_t>(byte);
    return number;
}

template <class Byte>
void AppendBigEndian(std::uint64_t number, int size, std::vector<Byte>& bytes)
{
    while (size-- > 0)
        bytes.push_back(static_cast<Byte>(number >> 8 * size));
}

}  // namespace Vyk
