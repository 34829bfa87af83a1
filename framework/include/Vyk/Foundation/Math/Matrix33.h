#pragma once

#include <array>

/// Three values.
template <class T>
struct Vector3
{
    constexpr Vector3() = default;
    constexpr Vector3(T x, T y, T z) : values{x, y, z} {}

    constexpr T& operator[](int index) { return values[index]; }
    constexpr const T& operator[](int index) const { return values[index]; }

    friend constexpr bool operator==(const Vector3&, const Vector3&) = default;

    std::array<T, 3> values{};
};

/// Nine values, row by row; the identity unless given.
template <class T>
struct Matrix33
{
    constexpr Matrix33() = default;
    constexpr Matrix33(T m00, T m01, T m02, T m10, T m11, T m12, T m20, T m21, T m22)
        : values{m00, m01, m02, m10, m11, m12, m20, m21, m22}
    {
    }

    constexpr T& operator()(int row, int column) { return values[3 * row + column]; }
    constexpr const T& operator()(int row, int column) const { return values[3 * row + column]; }
    constexpr Vector3<T> Row(int row) const { return {(*this)(row, 0), (*this)(row, 1), (*this)(row, 2)}; }
    constexpr Vector3<T> Column(int column) const
    {
        return {(*this)(0, column), (*this)(1, column), (*this)(2, column)};
    }

    friend constexpr bool operator==(const Matrix33&, const Matrix33&) = default;

    std::array<T, 9> values{1, 0, 0, 0, 1, 0, 0, 0, 1};
};

/// The dot product. The sum starts from zero, so that no result is -0.
template <class T>
constexpr T operator*(const Vector3<T>& a, const Vector3<T>& b)
{
    return T{} + a[0] * b[0] + a[1] * b[1] + a[2] * b[2];
}

template <class T>
constexpr Vector3<T> operator*(const Matrix33<T>& matrix, const Vector3<T>& vector)
{
    return {matrix.Row(0) * vector, matrix.Row(1) * vector, matrix.Row(2) * vector};
}

template <class T>
constexpr Matrix33<T> operator*(const Matrix33<T>& a, const Matrix33<T>& b)
{
    Matrix33<T> product;
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column)
            product(row, column) = a.Row(row) * b.Column(column);
    return product;
}
