#pragma once

#include <Vyk/Foundation/Geometry/Point.h>

#include <cstdint>

namespace Vyk
{

namespace Details
{

/// The nearest integer of 32 bits.
constexpr int LimitToInt(std::int64_t value)
{
    return value > INT32_MAX ? INT32_MAX : value < INT32_MIN ? INT32_MIN : static_cast<int>(value);
}

}  // namespace Details

/// Width and height, never negative: whatever would fall below 0 is stored as 0, and what grows beyond the
/// integers as the largest one.
class VYK_API Size
{
public:
    constexpr Size() = default;
    constexpr Size(int width, int height) : width_(NotNegative(width)), height_(NotNegative(height)) {}

    constexpr int GetWidth() const { return width_; }
    constexpr int GetHeight() const { return height_; }
    constexpr void SetWidth(int width) { width_ = NotNegative(width); }
    constexpr void SetHeight(int height) { height_ = NotNegative(height); }

    /// Width times height, at most 2^32 - 1.
    constexpr std::uint32_t GetSurface() const
    {
        const std::int64_t surface = std::int64_t{width_} * height_;
        return surface > UINT32_MAX ? UINT32_MAX : static_cast<std::uint32_t>(surface);
    }
    constexpr int Min() const { return width_ < height_ ? width_ : height_; }
    constexpr int Max() const { return width_ < height_ ? height_ : width_; }

    /// Width and height exchanged.
    constexpr Size Rotated() const { return {height_, width_}; }

    /// Half the diagonal.
    float GetRadius() const;

    /// False when a step is 0.
    bool IsMultipleOf(int step) const;
    bool IsMultipleOf(int stepX, int stepY) const;

    Size operator+(int value) const;
    Size operator-(int value) const;
    Size operator+(const Point2D_T<int>& point) const;
    Size operator-(const Point2D_T<int>& point) const;
    Size operator*(int factor) const;
    Size operator/(int divisor) const;
    Size operator<<(int bits) const;
    Size operator>>(int bits) const;

    friend constexpr bool operator==(const Size&, const Size&) = default;

private:
    static constexpr int NotNegative(int value) { return value < 0 ? 0 : value; }

    int width_ = 0;
    int height_ = 0;
};

struct FloatingSize
{
    float width = 0;
    float height = 0;

    friend constexpr bool operator==(const FloatingSize&, const FloatingSize&) = default;
};

VYK_API std::ostream& operator<<(std::ostream& stream, const Size& size);
VYK_API std::ostream& operator<<(std::ostream& stream, const FloatingSize& size);

}  // namespace Vyk
