#pragma once

#include <Vyk/PixelProcessing/Operations/BordersManagementMode.h>

#include <vector>

namespace Vyk
{

class PixelData;

/// Coefficients row after row. An anchor outside the kernel means its centre.
struct FloatKernel
{
    const float* values;
    int width;
    int height;
    int anchorX;
    int anchorY;
};

/// Convolves all planes of an image of type 8u, 16s or 32f into another one of the same kind. False without a
/// kernel or when they share planes.
bool ConvolvePlanes(const PixelData& input, const FloatKernel& kernel, PixelData& output,
                    BordersManagementMode mode);

/// The same as to convolve with the values as a row, then with the values as a column. Their count is odd.
bool ConvolveRowsAndColumns(const PixelData& input, const std::vector<float>& values, PixelData& output,
                            BordersManagementMode mode);

}  // namespace Vyk
