#pragma once

#include <Vyk/PixelProcessing/Operations/BordersManagementMode.h>

#include <vector>

namespace Vyk
{

class PixelData;

/// How many values a kernel for sigma has on each side of its centre.
VYK_API int GetGaussianBorderSize(float sigma);

/// Replaces the kernel by one whose values add up to 1. The size must be odd.
VYK_API bool Compute1DGaussianKernel(float sigma, std::vector<float>& kernel);
VYK_API bool Compute1DGaussianKernel(float sigma, int size, std::vector<float>& kernel);

/// Smooths each plane of a planar image of type 8u, 16s or 32f, which must not be smaller than the kernel.
/// Borders as in ip_ipp::ApplyConvolution. Integers may be off by one. The output may be the input.
VYK_API bool GaussianFilter(const PixelData& input, float sigma, PixelData& output,
                            BordersManagementMode mode);
VYK_API bool GaussianFilter(const PixelData& input, float sigma, int size, PixelData& output,
                            BordersManagementMode mode);

}  // namespace Vyk
