#pragma once

#include <vector>

namespace Vyk
{

/// A curve through control points, whose positions never decrease, over all levels of a table of that size.
/// A gamma other than 1 bends the curve between its first and last point.
std::vector<float> ComputeSpline(const int* x, const int* y, unsigned count, float gamma, unsigned size);

}  // namespace Vyk
