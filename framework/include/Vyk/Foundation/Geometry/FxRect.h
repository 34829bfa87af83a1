#pragma once

#include <Vyk/Foundation/Geometry/Rect.h>

namespace Vyk
{

/// A rectangle in units of 1/256 pixel, which survives changes of scale by powers of two.
class VYK_API FxRect
{
public:
    constexpr FxRect() = default;
    FxRect(const Rect& pixels);

    /// In units of 1/256 pixel.
    constexpr FxRect(int x, int y, int width, int height) : units_(x, y, width, height) {}

    /// In pixels.
    FxRect(float x, float y, float width, float height);

    constexpr int GetX() const { return units_.GetX(); }
    constexpr int GetY() const { return units_.GetY(); }
    constexpr int GetWidth() const { return units_.GetWidth(); }
    constexpr int GetHeight() const { return units_.GetHeight(); }

    /// In pixels.
    constexpr float GetRealX() const { return ToPixels(units_.GetX()); }
    constexpr float GetRealY() const { return ToPixels(units_.GetY()); }
    constexpr float GetRealWidth() const { return ToPixels(units_.GetWidth()); }
    constexpr float GetRealHeight() const { return ToPixels(units_.GetHeight()); }

    constexpr bool IsEmpty() const { return units_.IsEmpty(); }
    void Reset() { units_ = {}; }

    /// Offsets, margins, steps and positions are in pixels.
    void Offset(int dx, int dy);
    void Offset(float dx, float dy);
    void Inflate(int dx, int dy);
    void Round(std::uint32_t stepX, std::uint32_t stepY);
    bool Inside(float x, float y) const;

    /// As the functions of Rect do.
    bool Clip(const FxRect& other) { return units_.Clip(other.units_); }
    void Intersect(const FxRect& other) { units_.Intersect(other.units_); }
    bool Intersects(const FxRect& other) const { return units_.TestIntersection(other.units_); }

    /// The smallest rectangle around both.
    FxRect operator+(const FxRect& other) const;
    FxRect& operator+=(const FxRect& other);

    /// Shift each of the four values.
    FxRect operator>>(std::uint32_t bits) const;
    FxRect operator<<(std::uint32_t bits) const;
    FxRect& operator>>=(std::uint32_t bits);
    FxRect& operator<<=(std::uint32_t bits);

    /// The smallest rectangle of whole pixels around this one.
    Rect ToRect() const;

    friend constexpr bool operator==(const FxRect&, const FxRect&) = default;

private:
    static constexpr float ToPixels(int units) { return static_cast<float>(units) / 256; }

    Rect units_;
};

}  // namespace Vyk
