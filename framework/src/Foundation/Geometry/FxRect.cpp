#include <Vyk/Foundation/Geometry/FxRect.h>

#include "Foundation/Math/FloatToInt.h"

namespace Vyk
{

namespace
{

constexpr int unitsPerPixel = 256;

int ToUnits(float pixels) { return TruncateToInt(pixels * unitsPerPixel); }

int RoundedUpToPixel(int units) { return (units + unitsPerPixel - 1) >> 8; }

}  // namespace

FxRect::FxRect(const Rect& pixels)
    : units_(pixels.GetX() * unitsPerPixel, pixels.GetY() * unitsPerPixel, pixels.GetWidth() * unitsPerPixel,
             pixels.GetHeight() * unitsPerPixel)
{
}

FxRect::FxRect(float x, float y, float width, float height)
    : units_(ToUnits(x), ToUnits(y), ToUnits(width), ToUnits(height))
{
}

void FxRect::Offset(int dx, int dy) { units_.Translate(dx * unitsPerPixel, dy * unitsPerPixel); }

void FxRect::Offset(float dx, float dy) { units_.Translate(ToUnits(dx), ToUnits(dy)); }

void FxRect::Inflate(int dx, int dy) { units_.Inflate(dx * unitsPerPixel, dy * unitsPerPixel); }

void FxRect::Round(std::uint32_t stepX, std::uint32_t stepY)
{
    units_.Round(stepX * unitsPerPixel, stepY * unitsPerPixel);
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
    units_ = {GetX() << bits, GetY() << bits, GetWidth() << bits, GetHeight() << bits};
    return *this;
}

Rect FxRect::ToRect() const
{
    const int left = GetX() >> 8;
    const int top = GetY() >> 8;
    return {left, top, RoundedUpToPixel(GetX() + GetWidth()) - left,
            RoundedUpToPixel(GetY() + GetHeight()) - top};
}

}  // namespace Vyk
