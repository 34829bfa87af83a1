#pragma once

#include <Vyk/Foundation/Geometry/Point.h>
#include <Vyk/Foundation/Math/Matrix33.h>

namespace Vyk
{

/// The colour of a light as DNG files mean it: a temperature in kelvin, and a tint that goes from green to
/// magenta.
class VYK_API DNGTemperature
{
public:
    DNGTemperature(float temperature, float tint) : temperature_(temperature), tint_(tint) {}

    /// From CIE xy.
    explicit DNGTemperature(const Vector2D_T<float>& xy);

    float Temperature() const { return temperature_; }
    float Tint() const { return tint_; }
    Vector2D_T<float> ComputeXYCoord() const;

private:
    float temperature_ = 0;
    float tint_ = 0;
};

namespace DngXY
{

inline constexpr Vector2D_T<float> kD50{0.3457F, 0.3585F};
inline constexpr Vector2D_T<float> kD65{0.3127F, 0.329F};

/// D50 for black.
VYK_API Vector2D_T<float> XYZtoXY(const Vector3<float>& xyz);

/// With Y = 1.
VYK_API Vector3<float> XYtoXYZ(const Vector2D_T<float>& xy);

}  // namespace DngXY

/// The share of the first of two matrices that were made for lights of these temperatures.
VYK_API float ComputeBlendFactor(float temperature1, float temperature2, float temperature);

/// Turns the XYZ of a colour under one white into that under another.
VYK_API Matrix33<float> ComputeAdaptationChromaticMatrix(const Vector2D_T<float>& source,
                                                         const Vector2D_T<float>& destination);

/// What a camera makes of the white; the largest component is 1.
VYK_API Vector3<float> ComputeInverseWhiteBalance(const Matrix33<float>& xyzToCamera,
                                                  const Vector2D_T<float>& white);

}  // namespace Vyk
