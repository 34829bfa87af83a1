#include <Vyk/Foundation/Geometry/ImageRotation.h>

#include "Foundation/Math/FloatToInt.h"

namespace Vyk
{

namespace
{

int RoundToInt(float value) { return TruncateToInt(value + 0.5f); }

}  // namespace

Point2D_T<int> ComputePointAfterImageRotation(const Point2D_T<int>& point, RotationCounterClockWise rotation,
                                              const Size& size)
{
    return RotateRect({point, {1, 1}}, rotation, size).GetTopLeftPoint();
}

RotationCounterClockWise GetInverseRotation(RotationCounterClockWise rotation)
{
    return GetInvertedRotation(rotation);
}

Rect RotateRect(const Rect& rect, RotationCounterClockWise rotation, const Size& size)
{
    Rect rotated = rect;
    rotated.Rotate(size.GetWidth(), size.GetHeight(), RotationTypeToNumberOfClockwiseTurns(rotation));
    return rotated;
}

RectFloat RotateRectFloat(const RectFloat& rect, RotationCounterClockWise rotation, const Size& size)
{
    const float width = static_cast<float>(size.GetWidth());
    const float height = static_cast<float>(size.GetHeight());
    const Rect pixels(RoundToInt(rect.GetX() * width), RoundToInt(rect.GetY() * height),
                      RoundToInt(rect.GetWidth() * width), RoundToInt(rect.GetHeight() * height));

    const Rect rotated = RotateRect(pixels, rotation, size);
    const Size rotatedSize = RotateSize(size, rotation);
    const float rotatedWidth = static_cast<float>(rotatedSize.GetWidth());
    const float rotatedHeight = static_cast<float>(rotatedSize.GetHeight());
    return {static_cast<float>(rotated.GetX()) / rotatedWidth,
            static_cast<float>(rotated.GetY()) / rotatedHeight,
            static_cast<float>(rotated.GetWidth()) / rotatedWidth,
            static_cast<float>(rotated.GetHeight()) / rotatedHeight};
}

Size RotateSize(const Size& size, RotationCounterClockWise rotation)
{
    return RotationTypeToNumberOfClockwiseTurns(rotation) % 2 != 0 ? size.Rotated() : size;
}

}  // namespace Vyk
