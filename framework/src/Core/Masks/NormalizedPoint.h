#pragma once

#include <Vyk/Foundation/Geometry/Size.h>

namespace Vyk
{

/// Turns fractions of width and height into pixels.
inline Point2D_T<float> InPixels(const Point2D_T<float>& point, const Size& size)
{
    return {point.x * static_cast<float>(size.GetWidth()), point.y * static_cast<float>(size.GetHeight())};
}

}  // namespace Vyk
