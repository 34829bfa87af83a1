#pragma once

#include <Vyk/Foundation/Geometry/Rect.h>

#include <array>

namespace Vyk
{

class Dictionary;

/// Four corners. From a rectangle: top left, bottom left, top right, bottom right.
template <class T>
class QuadranglePoints
{
public:
    using Point = Point2D_T<T>;

    constexpr QuadranglePoints() = default;
    constexpr QuadranglePoints(const Point& p1, const Point& p2, const Point& p3, const Point& p4)
        : points_{p1, p2, p3, p4}
    {
    }
    constexpr QuadranglePoints(T x1, T y1, T x2, T y2, T x3, T y3, T x4, T y4)
        : points_{Point{x1, y1}, Point{x2, y2}, Point{x3, y3}, Point{x4, y4}}
    {
    }

    Point& operator[](int index) { return points_[index]; }
    const Point& operator[](int index) const { return points_[index]; }
    Point& P1() { return points_[0]; }
    Point& P2() { return points_[1]; }
    Point& P3() { return points_[2]; }
    Point& P4() { return points_[3]; }
    const Point& P1() const { return points_[0]; }
    const Point& P2() const { return points_[1]; }
    const Point& P3() const { return points_[2]; }
    const Point& P4() const { return points_[3]; }
    std::array<Point, 4>& Points() { return points_; }
    const std::array<Point, 4>& Points() const { return points_; }

    friend constexpr bool operator==(const QuadranglePoints&, const QuadranglePoints&) = default;

private:
    std::array<Point, 4> points_{};
};

/// Four corners in pixels.
class VYK_API Quadrangle : public QuadranglePoints<int>
{
public:
    using QuadranglePoints::QuadranglePoints;
    explicit Quadrangle(const Rect& rect);

    Rect GetBoundingRect() const;
};

/// Four corners as fractions of the image's width and height.
class VYK_API NormalizedQuadrangle : public QuadranglePoints<float>
{
public:
    using QuadranglePoints::QuadranglePoints;

    /// All corners are (0, 0) when a side of the image is below 2 pixels.
    NormalizedQuadrangle(const Quadrangle& quadrangle, Size imageSize);

    void GetBoundingBox(float& minX, float& minY, float& maxX, float& maxY) const;

    /// {"P1": {"x": ..., "y": ...}, ... "P4"}. A dictionary that lacks something leaves the corners before it
    /// read, with a logged error.
    bool FromDictionary(const Dictionary& dictionary);
    Dictionary ToDictionary() const;
};

}  // namespace Vyk
