#pragma once

#include <Vyk/Foundation/Geometry/Size.h>

#include <cstdint>
#include <optional>
#include <string>

namespace Vyk::Radius
{

/// How the radius of a mask or brush is given.
enum class RadiusUnit : std::int32_t
{
    pixelsAtScale0 = 0,
    normalizedByDiagonal = 1,
};

/// Throws std::out_of_range for an unknown unit.
VYK_API const std::string& ToString(RadiusUnit unit);
VYK_API std::optional<RadiusUnit> StringToRadiusUnit(const std::string& name);

/// The size is that of the image at full resolution. Throws std::out_of_range for an unknown unit.
VYK_API float ConvertRadius(float radius, Size size, RadiusUnit from, RadiusUnit to);
VYK_API float NormalizeWithDiagonalToScale0(float radius, Size size);
VYK_API float Scale0ToNormalizedWithDiagonal(float radius, Size size);

}  // namespace Vyk::Radius
