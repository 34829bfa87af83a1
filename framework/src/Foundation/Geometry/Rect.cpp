#include <Vyk/Foundation/Geometry/Rect.h>

#include "Foundation/Geometry/Edges.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Foundation/Math/DivideUp.h"
#include "Foundation/Math/FloatToInt.h"

#include <algorithm>
#include <cmath>
#include <ostream>

namespace Vyk
{

namespace
{

std::int64_t RoundedDown(std::int64_t value, std::int64_t step)
{
    const std::int64_t remainder = value % step;
    return value - (remainder < 0 ? remainder + step : remainder);
}

struct Span
{
    int start;
    int length;
};

Span SpanBetween(std::int64_t start, std::int64_t end)
{
    if (start > INT32_MAX) return {INT32_MAX, 0};
    start = std::max<std::int64_t>(start, INT32_MIN);
    // Of what is too long, the part around the origin remains, where the images lie.
    if (end - start > INT32_MAX) start = std::max<std::int64_t>(start, INT32_MIN / 2);
    return {static_cast<int>(start), Details::LimitToInt(end - start)};
}

int Scaled(int value, float factor) { return TruncateToInt(static_cast<float>(value) * factor); }

int ScaledAndRounded(int value, float factor)
{
    return TruncateToInt(static_cast<float>(value) * factor + 0.5f);
}

/// The first pixel of the scaled image whose centre lies beyond the edge.
int ScaledEdge(std::int64_t edge, float factor)
{
    return TruncateToInt(std::floor(static_cast<float>(edge) * factor + 0.5f));
}

/// Position and length along one axis.
std::pair<int, int> ScaledSpan(int position, int length, float factor)
{
    if (!(factor < 1)) return {Scaled(position, factor), Scaled(length, factor)};
    // Neighbours share an edge, so each pixel of the smaller image belongs to one of them.
    const int begin = ScaledEdge(position, factor);
    const int end = ScaledEdge(std::int64_t{position} + length, factor);
    return {begin, end > begin ? end - begin : 0};
}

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

Rect RectBetween(std::int64_t left, std::int64_t top, std::int64_t endX, std::int64_t endY)
{
    const auto [x, width] = SpanBetween(left, endX);
    const auto [y, height] = SpanBetween(top, endY);
    return {x, y, width, height};
}

Rect Rect::FromPoints(const Point2D_T<int>& a, const Point2D_T<int>& b)
{
    const auto [left, right] = std::minmax(a.x, b.x);
    const auto [top, bottom] = std::minmax(a.y, b.y);
    return RectBetween(left, top, std::int64_t{right} + 1, std::int64_t{bottom} + 1);
}

void Rect::SetLeft(int left) { *this = RectBetween(left, GetY(), GetEndX(*this), GetEndY(*this)); }

void Rect::SetTop(int top) { *this = RectBetween(GetX(), top, GetEndX(*this), GetEndY(*this)); }

void Rect::SetRight(int right)
{
    *this = RectBetween(GetX(), GetY(), std::int64_t{right} + 1, GetEndY(*this));
}

void Rect::SetBottom(int bottom)
{
    *this = RectBetween(GetX(), GetY(), GetEndX(*this), std::int64_t{bottom} + 1);
}

void Rect::Translate(int dx, int dy)
{
    *this = RectBetween(std::int64_t{GetX()} + dx, std::int64_t{GetY()} + dy, GetEndX(*this) + dx,
                        GetEndY(*this) + dy);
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
    const Rect common = RectBetween(left, top, std::min(GetEndX(*this), GetEndX(other)),
                                    std::min(GetEndY(*this), GetEndY(other)));
    return common.IsValid() ? common : Rect(left, top, 0, 0);
}

Rect Rect::GetBoundingRectWith(const Rect& other) const
{
    return RectBetween(std::min(GetX(), other.GetX()), std::min(GetY(), other.GetY()),
                       std::max(GetEndX(*this), GetEndX(other)), std::max(GetEndY(*this), GetEndY(other)));
}

bool Rect::Includes(const Rect& other) const
{
    return other.GetX() >= GetX() && GetEndX(other) <= GetEndX(*this) && other.GetY() >= GetY() &&
           GetEndY(other) <= GetEndY(*this);
}

bool Rect::HitTestX(int position, std::uint32_t length) const
{
    return position < GetEndX(*this) && GetX() < std::int64_t{position} + length;
}

bool Rect::HitTestY(int position, std::uint32_t length) const
{
    return position < GetEndY(*this) && GetY() < std::int64_t{position} + length;
}

void Rect::ProjectOutsidePointToBorder(Point2D_T<int>& point) const
{
    if (Contains(point)) return;
    point.x = std::max(std::min(point.x, GetRight()), GetX());
    point.y = std::max(std::min(point.y, GetBottom()), GetY());
}

void Rect::Inflate(int left, int top, int right, int bottom)
{
    const Rect inflated = RectBetween(std::int64_t{GetX()} - left, std::int64_t{GetY()} - top,
                                      GetEndX(*this) + right, GetEndY(*this) + bottom);
    *this = inflated.IsValid() ? inflated : Rect();
}

void Rect::Deflate(int left, int top, int right, int bottom)
{
    const Rect deflated = RectBetween(std::int64_t{GetX()} + left, std::int64_t{GetY()} + top,
                                      GetEndX(*this) - right, GetEndY(*this) - bottom);
    *this = deflated.IsValid() ? deflated : Rect();
}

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
    const auto [x, width] = ScaledSpan(GetX(), GetWidth(), factorX);
    const auto [y, height] = ScaledSpan(GetY(), GetHeight(), factorY);
    const bool isReducedAway = (factorX < 1 && width == 0) || (factorY < 1 && height == 0);
    *this = isReducedAway ? Rect() : Rect(x, y, width, height);
}

void Rect::Round(std::uint32_t stepX, std::uint32_t stepY)
{
    const std::int64_t columns = std::max(stepX, 1u);
    const std::int64_t rows = std::max(stepY, 1u);
    *this = RectBetween(RoundedDown(GetX(), columns), RoundedDown(GetY(), rows),
                        RoundedDown(GetEndX(*this) - 1 + columns, columns),
                        RoundedDown(GetEndY(*this) - 1 + rows, rows));
}

bool Rect::RoundDeflate(int stepX, int stepY)
{
    if (stepX < 1 || stepY < 1)
        return FailFmt("{}: step width = {} and step height = {} not be positive", VYK_FUNCTION, stepX,
                       stepY);
    const std::int64_t left = std::int64_t{DivideUp(GetX(), stepX)} * stepX;
    const std::int64_t top = std::int64_t{DivideUp(GetY(), stepY)} * stepY;
    const std::int64_t endX = RoundedDown(GetEndX(*this) - 1, stepX) + 1;
    const std::int64_t endY = RoundedDown(GetEndY(*this) - 1, stepY) + 1;
    if (endX <= left || endY <= top)
        return FailFmt(
            "{}: Cannot RoundDeflate because output width = {}; output height = {} not strictly positive",
            VYK_FUNCTION, endX - left, endY - top);
    *this = RectBetween(left, top, endX, endY);
    return true;
}

void Rect::Rotate(int imageWidth, int imageHeight, QuarterTurnClockWise turns)
{
    const std::int64_t fromRight = imageWidth - GetEndX(*this);
    const std::int64_t fromBottom = imageHeight - GetEndY(*this);
    switch (turns.count % 4)
    {
        case 1: *this = RectBetween(fromBottom, GetX(), fromBottom + GetHeight(), GetEndX(*this)); break;
        case 2:
            *this = RectBetween(fromRight, fromBottom, fromRight + GetWidth(), fromBottom + GetHeight());
            break;
        case 3: *this = RectBetween(GetY(), fromRight, GetEndY(*this), fromRight + GetWidth()); break;
    }
}

}  // namespace Vyk
