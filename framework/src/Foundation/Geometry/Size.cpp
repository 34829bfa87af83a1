#include <Vyk/Foundation/Geometry/Size.h>

#include <cmath>
#include <ostream>

namespace Vyk
{

namespace
{

Size Limited(std::int64_t width, std::int64_t height)
{
    return {Details::LimitToInt(width), Details::LimitToInt(height)};
}

}  // namespace

float Size::GetRadius() const
{
    const std::int64_t squares = std::int64_t{width_} * width_ + std::int64_t{height_} * height_;
    return std::sqrt(static_cast<float>(squares)) * 0.5f;
}

bool Size::IsMultipleOf(int step) const { return IsMultipleOf(step, step); }

bool Size::IsMultipleOf(int stepX, int stepY) const
{
    return stepX != 0 && stepY != 0 && width_ % stepX == 0 && height_ % stepY == 0;
}

Size Size::operator+(int value) const { return *this + Point2D_T<int>{value, value}; }

Size Size::operator-(int value) const { return *this - Point2D_T<int>{value, value}; }

Size Size::operator+(const Point2D_T<int>& point) const
{
    return Limited(std::int64_t{width_} + point.x, std::int64_t{height_} + point.y);
}

Size Size::operator-(const Point2D_T<int>& point) const
{
    return Limited(std::int64_t{width_} - point.x, std::int64_t{height_} - point.y);
}

Size Size::operator*(int factor) const
{
    return Limited(std::int64_t{width_} * factor, std::int64_t{height_} * factor);
}

Size Size::operator/(int divisor) const { return {width_ / divisor, height_ / divisor}; }

Size Size::operator<<(int bits) const
{
    return Limited(std::int64_t{width_} << bits, std::int64_t{height_} << bits);
}

Size Size::operator>>(int bits) const { return {width_ >> bits, height_ >> bits}; }

std::ostream& operator<<(std::ostream& stream, const Size& size)
{
    return stream << "(width=" << size.GetWidth() << ", height=" << size.GetHeight() << ')';
}

std::ostream& operator<<(std::ostream& stream, const FloatingSize& size)
{
    return stream << "(width=" << size.width << ", height=" << size.height << ')';
}

}  // namespace Vyk
