#pragma once

#include <cstddef>
#include <type_traits>

namespace Vyk
{

/// Where the samples of one plane lie: Void is void or const void.
template <class Void>
struct PlaneAddress
{
    Void* first;               ///< pixel (0, 0) of the whole image, even if there is no memory for it
    std::ptrdiff_t rowStride;  ///< bytes

    template <class T>
    auto* GetPixel(std::ptrdiff_t x, std::ptrdiff_t y) const
    {
        using Byte = std::conditional_t<std::is_const_v<Void>, const std::byte, std::byte>;
        using Sample = std::conditional_t<std::is_const_v<Void>, const T, T>;
        return reinterpret_cast<Sample*>(static_cast<Byte*>(first) + y * rowStride) + x;
    }
};

using SourcePlane = PlaneAddress<const void>;
using TargetPlane = PlaneAddress<void>;

}  // namespace Vyk
