#pragma once

#include <Vyk/Foundation/Export.h>

#include <utility>
#include <vector>

namespace Vyk
{

// LAC coordinates are the unit square; normalised coordinates lie between the corners lo and hi. Between the
// two the x axis is bent: k is 0 for none, its sign gives the direction.

VYK_API std::pair<float, float> LACCoordinatesToNormCoordinates(float k, std::pair<float, float> point,
                                                                std::pair<float, float> lo,
                                                                std::pair<float, float> hi);
VYK_API std::pair<float, float> NormCoordinatesToLACCoordinates(float k, std::pair<float, float> point,
                                                                std::pair<float, float> lo,
                                                                std::pair<float, float> hi);

/// Sets the y of each point, sorted by x, to the smooth curve through (0, 0), the control points and (1, 1).
/// Control points are in LAC coordinates, the others in normalised ones.
VYK_API void ComputeLAC(float k, std::pair<float, float> lo, std::pair<float, float> hi,
                        const std::vector<std::pair<float, float>>& controlPoints,
                        std::vector<std::pair<float, float>>& points);

}  // namespace Vyk
