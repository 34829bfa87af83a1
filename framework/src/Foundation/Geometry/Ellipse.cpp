#include <Vyk/Foundation/Geometry/Ellipse.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <stdexcept>

namespace Vyk
{

namespace
{

using Point = Point2D_T<float>;

constexpr float pi = std::numbers::pi_v<float>;

/// An ellipse looks the same after half a turn.
float WithinHalfTurn(float angleRadians) { return std::fmod(angleRadians, pi); }

void GetRadiusEnds(Point center, float angleRadians, float radiusA, float radiusB, Point& endA, Point& endB)
{
    const float cosine = std::cos(angleRadians);
    const float sine = std::sin(angleRadians);
    endA = {center.x + radiusA * cosine, center.y + radiusA * sine};
    endB = {center.x - radiusB * sine, center.y + radiusB * cosine};
}

}  // namespace

bool EllipseBase::AssertInvariant(float, float, float angleRadians, float radiusA, float radiusB) const
{
    if (radiusA < 0) return FailFmt("{} - invalid radius A, got {}, expect >= 0", VYK_FUNCTION, radiusA);
    if (radiusB < 0) return FailFmt("{} - invalid radius B, got {}, expect >= 0", VYK_FUNCTION, radiusB);
    if (angleRadians <= -pi || angleRadians > pi)
        return FailFmt("{} - invalid angle {} outside of range ]-pi ; pi]", VYK_FUNCTION, angleRadians);
    return true;
}

bool EllipseBase::Assign(float centerX, float centerY, float angleRadians, float radiusA, float radiusB)
{
    if (!AssertInvariant(centerX, centerY, angleRadians, radiusA, radiusB)) return false;
    centerX_ = centerX;
    centerY_ = centerY;
    angleRadians_ = angleRadians;
    radiusA_ = radiusA;
    radiusB_ = radiusB;
    return true;
}

bool EllipseBase::SetCenterX(float centerX)
{
    return Assign(centerX, centerY_, angleRadians_, radiusA_, radiusB_);
}

bool EllipseBase::SetCenterY(float centerY)
{
    return Assign(centerX_, centerY, angleRadians_, radiusA_, radiusB_);
}

bool EllipseBase::SetAngleRadians(float angleRadians)
{
    return Assign(centerX_, centerY_, WithinHalfTurn(angleRadians), radiusA_, radiusB_);
}

bool EllipseBase::SetRadiusA(float radiusA)
{
    return Assign(centerX_, centerY_, angleRadians_, radiusA, radiusB_);
}

bool EllipseBase::SetRadiusB(float radiusB)
{
    return Assign(centerX_, centerY_, angleRadians_, radiusA_, radiusB);
}

void EllipseBase::GetThreePoints(Point& center, Point& endA, Point& endB) const
{
    center = GetCenter();
    GetRadiusEnds(center, angleRadians_, radiusA_, radiusB_, endA, endB);
}

void EllipseBase::GetThreePoints(float& referenceAngle, Point& center, Point& endA, Point& endB) const
{
    constexpr float quarterTurn = pi / 2;
    float radiusA = radiusA_;
    float radiusB = radiusB_;
    const bool isNearlyACircle = std::min(radiusA, radiusB) / std::max(radiusA, radiusB) > 0.99f;
    if (!isNearlyACircle)
    {
        const float reference = std::fmod(referenceAngle, 2 * pi);
        float angle = angleRadians_;
        const auto exchangeRadii = [&] {
            angle += quarterTurn;
            std::swap(radiusA, radiusB);
        };
        while (reference > angle)
            angle += pi;
        while (angle > reference)
            angle -= pi;
        if (reference >= angle + quarterTurn) exchangeRadii();
        if (reference - angle > angle + quarterTurn - reference) exchangeRadii();
        referenceAngle = angle;
    }
    center = GetCenter();
    GetRadiusEnds(center, referenceAngle, radiusA, radiusB, endA, endB);
}

bool EllipseBase::operator==(const EllipseBase& other) const
{
    return centerX_ == other.centerX_ && centerY_ == other.centerY_ && angleRadians_ == other.angleRadians_ &&
           radiusA_ == other.radiusA_ && radiusB_ == other.radiusB_;
}

std::vector<Point> SampleEllipse(const EllipseBase& ellipse, int count)
{
    if (count < 0) throw std::length_error("vector too long");
    const float cosine = std::cos(ellipse.GetAngleRadians());
    const float sine = std::sin(ellipse.GetAngleRadians());
    const float step = 2 * pi / static_cast<float>(count);
    std::vector<Point> points(count);
    float position = 0;
    for (Point& point : points)
    {
        const float a = ellipse.GetRadiusA() * std::cos(position);
        const float b = ellipse.GetRadiusB() * std::sin(position);
        point = {(a * cosine + ellipse.GetCenterX()) - b * sine,
                 (a * sine + ellipse.GetCenterY()) + b * cosine};
        position += step;
    }
    return points;
}

bool AbsoluteEllipse::AssertInvariant(float centerX, float centerY, float angleRadians, float radiusA,
                                      float radiusB) const
{
    return EllipseBase::AssertInvariant(centerX, centerY, angleRadians, radiusA, radiusB);
}

std::unique_ptr<AbsoluteEllipse> AbsoluteEllipse::Create(float centerX, float centerY, float angleRadians,
                                                         float radiusA, float radiusB)
{
    auto ellipse = std::make_unique<AbsoluteEllipse>();
    if (!ellipse->Assign(centerX, centerY, WithinHalfTurn(angleRadians), radiusA, radiusB)) return nullptr;
    return ellipse;
}

std::unique_ptr<AbsoluteEllipse> AbsoluteEllipse::Create(Point center, float angleRadians, float radiusA,
                                                         float radiusB)
{
    return Create(center.x, center.y, angleRadians, radiusA, radiusB);
}

std::unique_ptr<AbsoluteEllipse> AbsoluteEllipse::Create(const Point& center, const Point& endA,
                                                         const Point& endB)
{
    const float radiusA = std::hypot(endA.x - center.x, endA.y - center.y);
    const float radiusB = std::hypot(endB.x - center.x, endB.y - center.y);
    if (radiusA < 1 || radiusB < 1) return FailFmt<nullptr>("{} - invalid non positive radius", VYK_FUNCTION);
    return Create(center, std::atan2(endA.y - center.y, endA.x - center.x), radiusA, radiusB);
}

NormalizedEllipse AbsoluteEllipse::Normalize(int width, int height) const
{
    const Size size(width, height);
    if (size.Min() == 0)
    {
        LogErrorFmt("{} - invalid null width or height", VYK_FUNCTION);
        return {};
    }
    const auto scale = static_cast<float>(size.Max());
    const auto ellipse =
        NormalizedEllipse::Create(GetCenterX() / static_cast<float>(size.GetWidth()),
                                  GetCenterY() / static_cast<float>(size.GetHeight()), GetAngleRadians(),
                                  GetRadiusA() / scale, GetRadiusB() / scale);
    if (ellipse) return *ellipse;
    LogErrorFmt("{} - internal inconcistency: invalid width or height results in non-normalized ellipse",
                VYK_FUNCTION);
    return {};
}

bool NormalizedEllipse::AssertInvariant(float centerX, float centerY, float angleRadians, float radiusA,
                                        float radiusB) const
{
    if (!EllipseBase::AssertInvariant(centerX, centerY, WithinHalfTurn(angleRadians), radiusA, radiusB))
        return false;
    if (radiusA > 1) return FailFmt("{} - invalid radius A", VYK_FUNCTION);
    if (radiusB > 1) return FailFmt("{} - invalid radius B", VYK_FUNCTION);
    return true;
}

std::unique_ptr<NormalizedEllipse> NormalizedEllipse::Create(float centerX, float centerY, float angleRadians,
                                                             float radiusA, float radiusB)
{
    auto ellipse = std::make_unique<NormalizedEllipse>();
    if (!ellipse->Assign(centerX, centerY, WithinHalfTurn(angleRadians), radiusA, radiusB)) return nullptr;
    return ellipse;
}

AbsoluteEllipse NormalizedEllipse::Denormalize(const Size& size) const
{
    const auto scale = static_cast<float>(size.Max());
    const auto ellipse =
        AbsoluteEllipse::Create(GetCenterX() * static_cast<float>(size.GetWidth()),
                                GetCenterY() * static_cast<float>(size.GetHeight()), GetAngleRadians(),
                                GetRadiusA() * scale, GetRadiusB() * scale);
    if (ellipse) return *ellipse;
    LogErrorFmt("{} - internal inconcistency: invalid width or height results in non-normalized ellipse",
                VYK_FUNCTION);
    return {};
}

}  // namespace Vyk
