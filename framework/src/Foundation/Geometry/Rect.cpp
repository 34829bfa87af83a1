#include <Vyk/Foundation/Geometry/Rect.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Foundation/Math/FloatToInt.h"

#include <algorithm>
#include <cmath>
#include <ostream>

namespace Vyk
{

namespace
{

int RoundedDown(std::int64_t value, std::int64_t step)
{
    const std::int64_t remainder = value % step;
    return static_cast<int>(value - (remainder < 0 ? remainder + step : remainder));
}

int RoundedUp(std::int64_t value, std::int64_t step) { return -RoundedDown(-value, step); }

int Scaled(int value, float factor) { return TruncateToInt(static_cast<float>(value) * factor); }

int ScaledAndRounded(int value, float factor)
{
    return TruncateToInt(static_cast<float>(value) * factor + 0.5f);
}

/// Where the centre of a pixel comes to lie, in pixels of the scaled image.
float ScaledCenter(int pixel, float factor) { return (static_cast<float>(pixel) + 0.5f) * factor - 0.5f; }

}  // namespace

std::ostream& operator<<(std::ostream& stream, QuarterTurnClockWise turns)
{
    static constexpr const char* names[] = {"no rotation", "90CW rotation", "180CW rotation",
                                            "270CW rotation"};
    return stream << turns.count << " quarter turns is equivalent to " << names[turns.count % 4];
}

std::ostream& operator<<(std::ostream& stream, const Rect& rect)
{
    return stream << "(x=" << rect.GetX() << ", y=" << rect.GetY() << ", w=" << rect.GetWidth()
                  << ", h=" << rect.GetHeight() << ')';
}

Rect Rect::FromPoints(const Point2D_T<int>& a, const Point2D_T<int>& b)
{
    const auto [left, right] = std::minmax(a.x, b.x);
    const auto [top, bottom] = std::minmax(a.y, b.y);
    return {left, top, right - left + 1, bottom - top + 1};
}

void Rect::SetLeft(int left)
{
    SetWidth(GetX() - left + GetWidth());
    SetX(left);
}

void Rect::SetTop(int top)
{
    SetHeight(GetY() - top + GetHeight());
    SetY(top);
}

void Rect::SetRight(int right) { SetWidth(right - GetX() + 1); }

void Rect::SetBottom(int bottom) { SetHeight(bottom - GetY() + 1); }

void Rect::Translate(int dx, int dy)
{
    origin_.x += dx;
    origin_.y += dy;
}

Rect Rect::GetTranslatedRect(const Point2D_T<int>& offset) const
{
    Rect moved = *this;
    moved.Translate(offset);
    return moved;
}

bool Rect::Clip(const Rect& other)
{
    Intersect(other);
    if (IsValid()) return true;
    *this = {};
    return false;
}

void Rect::Intersect(const Rect& other) { *this = GetIntersection(other); }

Rect Rect::GetIntersection(const Rect& other) const
{
    const int left = std::max(GetX(), other.GetX());
    const int top = std::max(GetY(), other.GetY());
    // An edge beyond the integers must not wrap: callers write into what they get.
    using Wide = std::int64_t;
    const Wide width = std::min(Wide{GetX()} + GetWidth(), Wide{other.GetX()} + other.GetWidth()) - left;
    const Wide height = std::min(Wide{GetY()} + GetHeight(), Wide{other.GetY()} + other.GetHeight()) - top;
    if (width > 0 && height > 0) return {left, top, static_cast<int>(width), static_cast<int>(height)};
    return {left, top, 0, 0};
}

Rect Rect::GetBoundingRectWith(const Rect& other) const
{
    const int left = std::min(GetX(), other.GetX());
    const int top = std::min(GetY(), other.GetY());
    return {left, top, std::max(GetX() + GetWidth(), other.GetX() + other.GetWidth()) - left,
            std::max(GetY() + GetHeight(), other.GetY() + other.GetHeight()) - top};
}

bool Rect::Includes(const Rect& other) const
{
    return other.GetLeft() >= GetLeft() && other.GetRight() <= GetRight() && other.GetTop() >= GetTop() &&
           other.GetBottom() <= GetBottom();
}

bool Rect::HitTestX(int position, std::uint32_t length) const
{
    return position <= GetRight() && GetX() < position + static_cast<int>(length);
}

bool Rect::HitTestY(int position, std::uint32_t length) const
{
    return position <= GetBottom() && GetY() < position + static_cast<int>(length);
}

void Rect::ProjectOutsidePointToBorder(Point2D_T<int>& point) const
{
    if (Contains(point)) return;
    point.x = std::max(std::min(point.x, GetRight()), GetX());
    point.y = std::max(std::min(point.y, GetBottom()), GetY());
}

void Rect::Inflate(int left, int top, int right, int bottom)
{
    const int width = GetWidth() + left + right;
    const int height = GetHeight() + top + bottom;
    *this = width < 1 || height < 1 ? Rect() : Rect(GetX() - left, GetY() - top, width, height);
}

void Rect::Deflate(int left, int top, int right, int bottom) { Inflate(-left, -top, -right, -bottom); }

Rect Rect::GetInflatedRect(int margin) const { return GetInflatedRect({margin, margin}); }

Rect Rect::GetInflatedRect(const Point2D_T<int>& margins) const
{
    Rect inflated = *this;
    inflated.Inflate(margins.x, margins.y);
    return inflated;
}

void Rect::Rescale(float factorX, float factorY)
{
    if (factorX == 1 && factorY == 1) return;
    *this = {ScaledAndRounded(GetX(), factorX), ScaledAndRounded(GetY(), factorY),
             ScaledAndRounded(GetWidth(), factorX), ScaledAndRounded(GetHeight(), factorY)};
}

void Rect::RescaleStableRounding(float factorX, float factorY)
{
    if (factorX == 1 && factorY == 1) return;
    if (!(factorX < 1 && factorY < 1))
    {
        *this = {Scaled(GetX(), factorX), Scaled(GetY(), factorY), Scaled(GetWidth(), factorX),
                 Scaled(GetHeight(), factorY)};
        return;
    }

    // A pixel of the smaller image belongs to the result when its centre lies between the outer pixels'
    // centres.
    const int left = TruncateToInt(std::ceil(ScaledCenter(GetLeft(), factorX)));
    const int right = TruncateToInt(std::floor(ScaledCenter(GetRight(), factorX)));
    const int top = TruncateToInt(std::ceil(ScaledCenter(GetTop(), factorY)));
    const int bottom = TruncateToInt(std::floor(ScaledCenter(GetBottom(), factorY)));
    *this = right < left || bottom < top ? Rect() : FromPoints({left, top}, {right, bottom});
}

void Rect::Round(std::uint32_t stepX, std::uint32_t stepY)
{
    if (stepX > 1)
    {
        const int end = RoundedDown(std::int64_t{GetRight()} + stepX, stepX);
        SetX(RoundedDown(GetX(), stepX));
        SetWidth(end - GetX());
    }
    if (stepY > 1)
    {
        const int end = RoundedDown(std::int64_t{GetBottom()} + stepY, stepY);
        SetY(RoundedDown(GetY(), stepY));
        SetHeight(end - GetY());
    }
}

bool Rect::RoundDeflate(int stepX, int stepY)
{
    if (stepX < 1 || stepY < 1)
        return FailFmt("{}: step width = {} and step height = {} not be positive", VYK_FUNCTION, stepX,
                       stepY);
    const int left = RoundedUp(GetLeft(), stepX);
    const int top = RoundedUp(GetTop(), stepY);
    const int width = RoundedDown(GetRight(), stepX) - left + 1;
    const int height = RoundedDown(GetBottom(), stepY) - top + 1;
    if (width < 1 || height < 1)
        return FailFmt(
            "{}: Cannot RoundDeflate because output width = {}; output height = {} not strictly positive",
            VYK_FUNCTION, width, height);
    *this = {left, top, width, height};
    return true;
}

void Rect::Rotate(int imageWidth, int imageHeight, QuarterTurnClockWise turns)
{
    const int fromRight = imageWidth - GetX() - GetWidth();
    const int fromBottom = imageHeight - GetY() - GetHeight();
    switch (turns.count % 4)
    {
        case 1: *this = {fromBottom, GetX(), GetHeight(), GetWidth()}; break;
        case 2: *this = {fromRight, fromBottom, GetWidth(), GetHeight()}; break;
        case 3: *this = {GetY(), fromRight, GetHeight(), GetWidth()}; break;
    }
}

}  // namespace Vyk
