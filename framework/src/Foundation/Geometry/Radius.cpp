#include <Vyk/Foundation/Geometry/Radius.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <stdexcept>

namespace Vyk::Radius
{

namespace
{

const std::array<std::string, 2>& UnitNames()
{
    static const auto& names = *new std::array<std::string, 2>{"pixelsAtScale0", "normalizedByDiagonal"};
    return names;
}

float Diagonal(Size size)
{
    return std::hypot(static_cast<float>(size.GetWidth()), static_cast<float>(size.GetHeight()));
}

}  // namespace

const std::string& ToString(RadiusUnit unit)
{
    const auto index = static_cast<std::size_t>(unit);
    if (index >= UnitNames().size()) throw std::out_of_range("invalid unordered_map<K, T> key");
    return UnitNames()[index];
}

std::optional<RadiusUnit> StringToRadiusUnit(const std::string& name)
{
    const auto found = std::ranges::find(UnitNames(), name);
    if (found == UnitNames().end()) return {};
    return static_cast<RadiusUnit>(found - UnitNames().begin());
}

float ConvertRadius(float radius, Size size, RadiusUnit from, RadiusUnit to)
{
    using enum RadiusUnit;
    if (from == to) return radius;
    if (from == normalizedByDiagonal && to == pixelsAtScale0)
        return NormalizeWithDiagonalToScale0(radius, size);
    if (from == pixelsAtScale0 && to == normalizedByDiagonal)
        return Scale0ToNormalizedWithDiagonal(radius, size);
    throw std::out_of_range("invalid map<K, T> key");
}

float NormalizeWithDiagonalToScale0(float radius, Size size) { return radius * Diagonal(size); }

float Scale0ToNormalizedWithDiagonal(float radius, Size size) { return radius / Diagonal(size); }

}  // namespace Vyk::Radius
