#pragma once

#include <Vyk/Foundation/Export.h>

#include <vector>

namespace Vyk
{

class Lut;

/// Fills an 8u or 16s table with the straight lines between the points of a curve, given in entries and
/// levels of the table. The result never decreases.
VYK_API bool ConvertCurveIntoTonecurve(const std::vector<float>& x, const std::vector<float>& y, Lut& lut);

}  // namespace Vyk
