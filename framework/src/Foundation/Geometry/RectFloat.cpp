#include <Vyk/Foundation/Geometry/RectFloat.h>

#include <algorithm>
#include <cmath>
#include <ostream>

namespace Vyk
{

namespace
{

bool IsNear(float a, float b) { return std::abs(a - b) <= 1e-6f; }

bool ClipAxis(float& start, float& extent, float otherStart, float otherExtent)
{
    const float otherEnd = otherStart + otherExtent;
    if (extent < 0 || start > otherEnd || otherStart > start + extent) return false;
    if (otherStart > start)
    {
        extent -= otherStart - start;
        start = otherStart;
    }
    if (start + extent > otherEnd) extent = otherEnd - start;
    return true;
}

}  // namespace

RectFloat RectFloat::FromSize(const Size& size)
{
    return {0, 0, static_cast<float>(size.GetWidth()), static_cast<float>(size.GetHeight())};
}

RectFloat RectFloat::From(Point2D_T<float> a, Point2D_T<float> b)
{
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::abs(a.x - b.x), std::abs(a.y - b.y)};
}

bool RectFloat::Clip(const RectFloat& other)
{
    if (ClipAxis(x_, width_, other.x_, other.width_) && ClipAxis(y_, height_, other.y_, other.height_))
        return true;
    *this = {};
    return false;
}

void RectFloat::Rotate(float imageWidth, float imageHeight, QuarterTurnClockWise turns)
{
    const float fromRight = imageWidth - (x_ + width_);
    const float fromBottom = imageHeight - (y_ + height_);
    switch (turns.count % 4)
    {
        case 1: *this = {fromBottom, x_, height_, width_}; break;
        case 2: *this = {fromRight, fromBottom, width_, height_}; break;
        case 3: *this = {y_, fromRight, height_, width_}; break;
    }
}

bool RectFloat::operator==(const RectFloat& other) const
{
    return IsNear(x_, other.x_) && IsNear(y_, other.y_) && IsNear(width_, other.width_) &&
           IsNear(height_, other.height_);
}

std::ostream& operator<<(std::ostream& stream, const RectFloat& rect)
{
    return stream << "(x=" << rect.GetX() << ", y=" << rect.GetY() << ", width=" << rect.GetWidth()
                  << ", height=" << rect.GetHeight() << ')';
}

}  // namespace Vyk
