#pragma once

#include <Vyk/Foundation/Export.h>

#include <complex>
#include <vector>

namespace Vyk
{

class PixelData;

namespace ip_ipp
{

/// Replaces the spectrum by that of an image of layout Y and type 32f or 16s: as many values as pixels, row
/// after row, the sum of all pixels first.
VYK_API bool ForwardFourierTransform(const PixelData& input, std::vector<std::complex<float>>& spectrum);

/// Restores the image, times its number of pixels unless normalised.
VYK_API bool BackwardFourierTransform(const std::vector<std::complex<float>>& spectrum, PixelData& output,
                                      bool normalize);

/// Whether it pays to enlarge images before they are transformed, and to which width or height.
VYK_API bool FourierTransformNeedsSizeOptimization();
VYK_API int GetFourierTransformOptimalProcessingSize(int size);

}  // namespace ip_ipp

/// These need a library that only exists on Apple machines: the transforms log so and return false.
namespace ip_cpp
{

VYK_API bool ForwardFourierTransform(const PixelData& input, std::vector<std::complex<float>>& spectrum);
VYK_API bool BackwardFourierTransform(const std::vector<std::complex<float>>& spectrum, PixelData& output,
                                      bool normalize);
VYK_API bool FourierTransformNeedsSizeOptimization();
VYK_API int GetFourierTransformOptimalProcessingSize(int size);

}  // namespace ip_cpp

/// The spectrum by which that of an image of the given size is multiplied to convolve the image, without
/// shifting it. The kernel must not be larger than the image.
VYK_API bool KernelFourierTransform(const float* kernel, int kernelWidth, int kernelHeight, int width,
                                    int height, std::vector<std::complex<float>>& spectrum);

}  // namespace Vyk
