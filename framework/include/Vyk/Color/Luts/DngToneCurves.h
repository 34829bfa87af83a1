#pragma once

#include <Vyk/Color/Luts/Lut.h>
#include <Vyk/Foundation/Geometry/Point.h>
#include <Vyk/Platform/DngFwd.h>

namespace Vyk
{

class DngPropertyID;

// Tables of 16s with 32768 entries. The exposure is in stops.

/// The curve of a camera profile; a negative exposure darkens the image before it. Points that make no curve
/// count as none.
VYK_API Lut ComputeToneCurve(const dng_tone_curve& curve, float exposure);

/// The same for the curve of a DNG file. False, with a logged error, for a damaged one.
VYK_API bool ComputeDNGToneCurveFromExif(const DngPropertyID& dng, float exposure, Lut& lut);

/// Brightens by a positive exposure with a soft transition to white. The black mode 0 also deepens the
/// shadows.
VYK_API Lut ComputeExposureRamp(int blackMode, float exposure);

/// That ramp at a level: a line from the third to the fourth point, and curves beyond.
VYK_API float EvaluateExposureCurveAt(float x, const Point2D_T<float>& p0, const Point2D_T<float>& p1,
                                      const Point2D_T<float>& p2, const Point2D_T<float>& p3,
                                      const Point2D_T<float>& p4, const Point2D_T<float>& p5);

/// A curve from a to c that bends towards b.
VYK_API float EvaluateQuasiBezierCurveAt(float x, const Point2D_T<float>& a, const Point2D_T<float>& b,
                                         const Point2D_T<float>& c);

}  // namespace Vyk
