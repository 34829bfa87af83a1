#pragma once

#include <Vyk/PixelProcessing/Operations/BordersManagementMode.h>

#include <vector>

namespace Vyk
{

class PixelData;
struct ConvolutionKernel;

/// Coefficients row after row. An anchor outside the kernel means its centre.
struct FloatKernel
{
    const float* values;
    int width;
    int height;
    int anchorX;
    int anchorY;
};

inline int ResolveAnchor(int anchor, int size)
{
    return anchor >= 0 && anchor < size ? anchor : (size - 1) / 2;
}

/// None for an empty kernel. A divisor of 0 counts as 1.
std::vector<float> DivideCoefficients(const ConvolutionKernel& kernel);

/// How sums become integer samples.
enum class Fractions
{
    Round,
    Truncate,
};

/// Convolves all planes of an image of type 8u, 16s, 16u or 32f into another one of the same kind. False
/// without a kernel or when they share planes.
bool ConvolvePlanes(const PixelData& input, const FloatKernel& kernel, PixelData& output,
                    BordersManagementMode mode, Fractions fractions = Fractions::Round);

/// The same as to convolve with the values as a row, then with the values as a column. Their count is odd.
/// Unless the rows are rounded to samples, the result is more exact than that. If they are, bytes may be off
/// by one with a kernel that is the same from both ends. The output may be the input.
bool ConvolveRowsAndColumns(const PixelData& input, const std::vector<float>& values, PixelData& output,
                            BordersManagementMode mode, bool roundsRows = true);

}  // namespace Vyk
