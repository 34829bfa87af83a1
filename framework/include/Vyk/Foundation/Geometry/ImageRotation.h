#pragma once

#include <Vyk/Foundation/Geometry/Orientation.h>
#include <Vyk/Foundation/Geometry/RectFloat.h>

namespace Vyk
{

// Where things lie after their image, of the given size before, was turned. Unknown rotations count as none.

VYK_API Point2D_T<int> ComputePointAfterImageRotation(const Point2D_T<int>& point,
                                                      RotationCounterClockWise rotation, const Size& size);
VYK_API RotationCounterClockWise GetInverseRotation(RotationCounterClockWise rotation);
VYK_API Rect RotateRect(const Rect& rect, RotationCounterClockWise rotation, const Size& size);

/// The rectangle holds fractions of width and height. It is rounded to whole pixels.
VYK_API RectFloat RotateRectFloat(const RectFloat& rect, RotationCounterClockWise rotation, const Size& size);
VYK_API Size RotateSize(const Size& size, RotationCounterClockWise rotation);

}  // namespace Vyk
