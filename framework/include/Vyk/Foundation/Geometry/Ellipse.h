#pragma once

#include <Vyk/Foundation/Geometry/Size.h>

#include <memory>
#include <vector>

namespace Vyk
{

/// An ellipse that refuses, with a logged error, every change that would make it invalid.
class VYK_API EllipseBase
{
public:
    virtual ~EllipseBase() = default;

    Point2D_T<float> GetCenter() const { return {centerX_, centerY_}; }
    float GetCenterX() const { return centerX_; }
    float GetCenterY() const { return centerY_; }

    /// The direction of radius A, from the x axis towards the y axis.
    float GetAngleRadians() const { return angleRadians_; }
    float GetRadiusA() const { return radiusA_; }
    float GetRadiusB() const { return radiusB_; }

    bool SetCenterX(float centerX);
    bool SetCenterY(float centerY);
    bool SetAngleRadians(float angleRadians);
    bool SetRadiusA(float radiusA);
    bool SetRadiusB(float radiusB);

    bool IsEmpty() const { return radiusA_ == 0 || radiusB_ == 0; }

    /// The centre and the ends of both radii.
    void GetThreePoints(Point2D_T<float>& center, Point2D_T<float>& endA, Point2D_T<float>& endB) const;

    /// The same for the description of this ellipse whose radius A points closest to the given angle, which
    /// becomes that description's.
    void GetThreePoints(float& referenceAngle, Point2D_T<float>& center, Point2D_T<float>& endA,
                        Point2D_T<float>& endB) const;

    bool operator==(const EllipseBase& other) const;

protected:
    EllipseBase() = default;
    EllipseBase(const EllipseBase&) = default;
    EllipseBase& operator=(const EllipseBase&) = default;

    /// Takes over the values unless they break the invariant.
    bool Assign(float centerX, float centerY, float angleRadians, float radiusA, float radiusB);

    /// Logs what is wrong. The body holds the rules for every ellipse.
    virtual bool AssertInvariant(float centerX, float centerY, float angleRadians, float radiusA,
                                 float radiusB) const = 0;

private:
    float centerX_ = 0;
    float centerY_ = 0;
    float angleRadians_ = 0;
    float radiusA_ = 0;
    float radiusB_ = 0;
};

/// Points along the ellipse, at equal steps of its parameter.
VYK_API std::vector<Point2D_T<float>> SampleEllipse(const EllipseBase& ellipse, int count);

class NormalizedEllipse;

/// An ellipse in pixels.
class VYK_API AbsoluteEllipse final : public EllipseBase
{
public:
    /// Null, with a logged error, for invalid values.
    static std::unique_ptr<AbsoluteEllipse> Create(float centerX, float centerY, float angleRadians,
                                                   float radiusA, float radiusB);
    static std::unique_ptr<AbsoluteEllipse> Create(Point2D_T<float> center, float angleRadians, float radiusA,
                                                   float radiusB);
    static std::unique_ptr<AbsoluteEllipse> Create(const Point2D_T<float>& center,
                                                   const Point2D_T<float>& endA,
                                                   const Point2D_T<float>& endB);

    /// For an image of the given size. An empty ellipse, with a logged error, where that is not possible.
    NormalizedEllipse Normalize(int width, int height) const;

private:
    bool AssertInvariant(float centerX, float centerY, float angleRadians, float radiusA,
                         float radiusB) const override;
};

/// An ellipse relative to an image: the centre to its width and height, the radii to the larger of them.
class VYK_API NormalizedEllipse final : public EllipseBase
{
public:
    /// Null, with a logged error, for invalid values.
    static std::unique_ptr<NormalizedEllipse> Create(float centerX, float centerY, float angleRadians,
                                                     float radiusA, float radiusB);

    AbsoluteEllipse Denormalize(const Size& size) const;
    AbsoluteEllipse Denormalize(int width, int height) const { return Denormalize(Size(width, height)); }

private:
    bool AssertInvariant(float centerX, float centerY, float angleRadians, float radiusA,
                         float radiusB) const override;
};

}  // namespace Vyk
