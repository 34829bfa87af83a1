#pragma once

#include <Vyk/Foundation/Geometry/Rect.h>

#include <algorithm>

namespace Vyk
{

/// The means of the coefficients are means of means.
inline std::int64_t GetFilterMargin(int radius) { return 2 * std::int64_t{radius}; }

/// What the guided filter reads of an image to make the rectangle.
inline Rect AddFilterMargin(const Rect& roi, int radius, const Rect& image)
{
    const int longest = std::max(image.GetWidth(), image.GetHeight());
    const auto margin = static_cast<int>(std::clamp<std::int64_t>(GetFilterMargin(radius), 0, longest));
    return roi.GetInflatedRect(margin).GetIntersection(image);
}

}  // namespace Vyk
