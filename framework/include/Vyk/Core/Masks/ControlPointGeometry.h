#pragma once

#include <Vyk/Foundation/Geometry/Point.h>
#include <Vyk/Foundation/Geometry/Radius.h>

#include <array>
#include <vector>

namespace Vyk
{

class Dictionary;

/// An ellipse that selects the colours found in its centre, less and less towards its border.
struct VYK_API ControlPointBase
{
    Point2D_T<float> center;  ///< in fractions of width and height
    float radius = 0;
    float radiusOfSecondAxis = 0;
    float angleOfSecondAxis = 0;  ///< degrees, clockwise from the horizontal
    Radius::RadiusUnit radiusUnit = Radius::RadiusUnit::pixelsAtScale0;
    float opacity = 1;  ///< the weight that the control pulls towards
    float luminanceFactor = 0;
    float chrominanceQbFactor = 0;
    float chrominanceQrFactor = 0;
    float luminanceSelectivity = 0;
    float chrominanceSelectivity = 0;
    float featheringFactor = 1;
    bool isCircle = true;
    bool hasFeathering = false;
    std::array<float, 4> ellipseMatrix{};  ///< of ellipses only
};

/// A gradient that selects the colours found in a point.
struct VYK_API ControlLineBase
{
    // In fractions of width and height.
    Point2D_T<float> referenceColorPoint;
    Point2D_T<float> fullCorrectionPoint;
    Point2D_T<float> noCorrectionPoint;
    float opacity = 1;  ///< the weight that the control pulls towards
    float luminanceFactor = 0;
    float chrominanceQbFactor = 0;
    float chrominanceQrFactor = 0;
    float luminanceSelectivity = 0;
    float chrominanceSelectivity = 0;
    float peakStrength = 0;
};

/// On failure the vectors keep the controls before the faulty one.
VYK_API bool ExtractControlGeometriesFromDictionnary(const Dictionary& dictionary,
                                                     std::vector<ControlPointBase>& points,
                                                     std::vector<ControlLineBase>& lines,
                                                     float& backgroundOpacity);
VYK_API void FormatControlGeometriesToDictionnary(const std::vector<ControlPointBase>& points,
                                                  const std::vector<ControlLineBase>& lines,
                                                  float backgroundOpacity, Dictionary& dictionary);

// Between the positions of sliders, from 0 to 100, and the values that they stand for.

VYK_API float GetValueFromSelectivitySlider(int position);
VYK_API int SetSelectivitySliderFromValue(float value);
VYK_API float GetFeatheringFactorFromIntensityValue(int intensity);
VYK_API int ConvertFeatheringFactorToFeatheringIntensity(float factor);

}  // namespace Vyk
