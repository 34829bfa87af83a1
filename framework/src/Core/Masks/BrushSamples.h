#pragma once

#include <Vyk/Foundation/Geometry/Point.h>

#include <vector>

namespace Vyk
{

/// The surroundings of a mask.
struct Circle
{
    Point2D_T<double> center;
    double radius;
};

/// Finds where the stamps of a stroke lie, as GetBrushSamplingPoints, but only those inside the circle: each
/// run holds stamps that follow each other.
bool FindBrushSamples(const std::vector<Point2D_T<float>>& path, float radius, float feather,
                      const Circle& circle, float& residual,
                      std::vector<std::vector<Point2D_T<float>>>& runs);

}  // namespace Vyk
