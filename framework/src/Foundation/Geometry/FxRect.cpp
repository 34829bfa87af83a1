#include <Vyk/Foundation/Geometry/FxRect.h>

#include "Foundation/Geometry/Edges.h"

#include <algorithm>

namespace Vyk
{

namespace
{

constexpr std::int64_t unitsPerPixel = 256;

std::int64_t ToUnits(float pixels)
{
    // Far beyond what can be held, and such that the longest extent leads back from the farthest start.
    constexpr float lowest = -0x1p40f, highest = 0x1p50f;
    return static_cast<std::int64_t>(std::max(lowest, std::min(pixels * unitsPerPixel, highest)));
}

Rect Shifted(const Rect& units, std::int64_t dx, std::int64_t dy)
{
    return RectBetween(units.GetX() + dx, units.GetY() + dy, GetEndX(units) + dx, GetEndY(units) + dy);
}

}  // namespace

FxRect::FxRect(const Rect& pixels)
    : units_(RectBetween(pixels.GetX() * unitsPerPixel, pixels.GetY() * unitsPerPixel,
                         GetEndX(pixels) * unitsPerPixel, GetEndY(pixels) * unitsPerPixel))
{
}

FxRect::FxRect(float x, float y, float width, float height)
    : units_(RectBetween(ToUnits(x), ToUnits(y), ToUnits(x) + ToUnits(width), ToUnits(y) + ToUnits(height)))
{
}

void FxRect::Offset(int dx, int dy) { units_ = Shifted(units_, dx * unitsPerPixel, dy * unitsPerPixel); }

void FxRect::Offset(float dx, float dy) { units_ = Shifted(units_, ToUnits(dx), ToUnits(dy)); }

void FxRect::Inflate(int dx, int dy)
{
    const std::int64_t columns = dx * unitsPerPixel;
    const std::int64_t rows = dy * unitsPerPixel;
    units_ = RectBetween(GetX() - columns, GetY() - rows, GetEndX(units_) + columns, GetEndY(units_) + rows);
    if (IsEmpty()) Reset();
}

void FxRect::Round(std::uint32_t stepX, std::uint32_t stepY)
{
    // Larger steps than that reach beyond every edge, too.
    constexpr std::uint32_t largest = UINT32_MAX / unitsPerPixel;
    units_.Round(std::min(stepX, largest) * unitsPerPixel, std::min(stepY, largest) * unitsPerPixel);
}

bool FxRect::Inside(float x, float y) const
{
    return x >= GetRealX() && y >= GetRealY() && x - GetRealX() < GetRealWidth() &&
           y - GetRealY() < GetRealHeight();
}

FxRect FxRect::operator+(const FxRect& other) const { return FxRect(*this) += other; }

FxRect& FxRect::operator+=(const FxRect& other)
{
    units_ = units_.GetBoundingRectWith(other.units_);
    return *this;
}

FxRect FxRect::operator>>(std::uint32_t bits) const { return FxRect(*this) >>= bits; }

FxRect FxRect::operator<<(std::uint32_t bits) const { return FxRect(*this) <<= bits; }

FxRect& FxRect::operator>>=(std::uint32_t bits)
{
    bits %= 32;
    units_ = {GetX() >> bits, GetY() >> bits, GetWidth() >> bits, GetHeight() >> bits};
    return *this;
}

FxRect& FxRect::operator<<=(std::uint32_t bits)
{
    bits %= 32;
    units_ = RectBetween(std::int64_t{GetX()} << bits, std::int64_t{GetY()} << bits, GetEndX(units_) << bits,
                         GetEndY(units_) << bits);
    return *this;
}

Rect FxRect::ToRect() const
{
    return RectBetween(GetX() >> 8, GetY() >> 8, (GetEndX(units_) + unitsPerPixel - 1) >> 8,
                       (GetEndY(units_) + unitsPerPixel - 1) >> 8);
}

}  // namespace Vyk
