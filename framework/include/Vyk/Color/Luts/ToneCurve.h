#pragma once

#include <Vyk/Foundation/Export.h>

#include <functional>
#include <vector>

namespace Vyk
{

class Lut;

// Functions that return bool log why they fail. Curves of 8u and 16s tables saturate.

/// Reads an 8u, 16s or 32f table between its entries; positions outside take the nearest entry.
VYK_API float ApplyToneCurveToFloat(const Lut& lut, float x);

/// Maps three levels so that the middle one keeps its place between the others.
VYK_API bool ApplyToneCurvePreserveHue(const Lut& lut, const float* input, float* output);

/// weight 1 gives the first table, 0 the second. The output may be one of them.
VYK_API bool BlendLUTs(const Lut& inLut1, const Lut& inLut2, float weight, Lut& outLut);

/// Whether there are tables, all of one type and size.
VYK_API bool CheckLutVector(const std::vector<std::reference_wrapper<const Lut>>& luts);

/// output[i] = outer[inner[i]]
VYK_API bool Compose2LUT(const Lut& outer, const Lut& inner, Lut& output);

VYK_API bool ComputeLUTGamma(Lut& lut, float gamma);

/// A smooth curve through control points, in levels of the table; normalize scales the result to 0 to 1.
VYK_API bool ComputeLUTSpline(Lut& lut, const int* x, const int* y, unsigned count, float gamma,
                              bool normalize);

/// Leaves levels below startPoint as they are and reaches white at endPoint; both are parts of the range.
VYK_API bool ComputePiecewiseLinearLUT(Lut& lut, float startPoint, float endPoint);

/// Changes the contrast around the middle level. The intensity goes from -200 to 200.
VYK_API bool FillSigmaShapeLut(Lut& lut, int intensity);

/// Turns a 32f curve into 32s gains in units of 1/1024.
VYK_API bool ConvertLUT_FloatToInt(const Lut& input, Lut& output);

/// A 16s table as 32f, with its last entry twice.
VYK_API Lut ConvertLutToFloatAndExtend_throws(const Lut& lut);

/// Averages neighbouring entries of a 32f table, whose size must be a multiple of the new one.
VYK_API bool ReduceLUT(const Lut& input, unsigned long long outputSize, Lut& output);

}  // namespace Vyk
