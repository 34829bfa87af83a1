#pragma once

#include "Foundation/System/Vectorized.h"

#include <cstddef>

namespace Vyk
{

/// Copies a row into another one, beginning with its last pixel.
template <class T>
VYK_VECTORIZED void CopyBackwards(const T* last, T* __restrict to, std::ptrdiff_t count)
{
    for (std::ptrdiff_t x = 0; x < count; ++x)
        to[x] = last[-x];
}

}  // namespace Vyk
