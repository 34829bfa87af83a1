#pragma once

#include <Vyk/Foundation/Export.h>

#include <iosfwd>

namespace Vyk
{

namespace Details
{

/// Keep positions, displacements and pairs of factors apart at compile time.
struct PointTag
{
};
struct VectorTag
{
};
struct ScalarTag
{
};

}  // namespace Details

/// Two values: a position, a displacement or one scalar for each axis. T is int, unsigned, float or double.
template <class T, class Tag>
struct VecBase2D_T
{
    T x{};
    T y{};

    friend constexpr bool operator==(const VecBase2D_T&, const VecBase2D_T&) = default;
};

template <class T>
using Point2D_T = VecBase2D_T<T, Details::PointTag>;
template <class T>
using Vector2D_T = VecBase2D_T<T, Details::VectorTag>;

/// T is int, float or double.
template <class T, class Tag>
struct VecBase3D_T
{
    T x{};
    T y{};
    T z{};

    friend constexpr bool operator==(const VecBase3D_T&, const VecBase3D_T&) = default;
};

template <class T>
using Point3D_T = VecBase3D_T<T, Details::PointTag>;
template <class T>
using Vector3D_T = VecBase3D_T<T, Details::VectorTag>;

template <class T, class Tag>
VYK_API std::ostream& operator<<(std::ostream& stream, const VecBase2D_T<T, Tag>& value);
template <class T, class Tag>
VYK_API std::ostream& operator<<(std::ostream& stream, const VecBase3D_T<T, Tag>& value);

}  // namespace Vyk
