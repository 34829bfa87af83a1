#pragma once

#include <Vyk/Foundation/Geometry/Rect.h>

namespace Vyk
{

// Hosts write "from here to the end" with the largest integer, so edges are joined and compared in 64 bits.

/// The first column, or row, behind a Rect or an FxRect.
template <class Rectangle>
std::int64_t GetEndX(const Rectangle& rect)
{
    return std::int64_t{rect.GetX()} + rect.GetWidth();
}

template <class Rectangle>
std::int64_t GetEndY(const Rectangle& rect)
{
    return std::int64_t{rect.GetY()} + rect.GetHeight();
}

/// The rectangle between the edges, without the parts that it cannot hold.
Rect RectBetween(std::int64_t left, std::int64_t top, std::int64_t endX, std::int64_t endY);

}  // namespace Vyk
