#pragma once

#include <Vyk/PixelProcessing/Operations/BordersManagementMode.h>

namespace Vyk
{

class PixelData;

/// Whole coefficients that are divided by the divisor, row after row.
struct ConvolutionKernel
{
    std::int32_t width;
    std::int32_t height;
    std::int32_t anchorX;
    std::int32_t anchorY;
    std::int32_t divisor;
    const std::int32_t* values;
};

// These filter each plane of a planar image of type 8u, 16s or 32f into another image of the same kind.
//
// The window of width x height pixels around an output pixel begins anchorX columns to its left and anchorY
// rows above it; an anchor outside the window means its centre. The kernel is applied turned by a half turn,
// as a convolution is defined. Where the window leaves the image, mirrorBorder, replicateEdgesBorder and
// zeroPadding say what it finds there; with any other mode those pixels of the input stay as they are.

/// The image must not be smaller than the kernel.
namespace ip_ipp
{

VYK_API bool ApplyConvolution(const PixelData& input, const ConvolutionKernel& kernel, PixelData& output,
                              BordersManagementMode mode);
VYK_API bool ApplyConvolution(const PixelData& input, const float* kernel, int width, int height,
                              PixelData& output, BordersManagementMode mode);
VYK_API bool ApplyConvolution(const PixelData& input, const float* kernel, int width, int height, int anchorX,
                              int anchorY, PixelData& output, BordersManagementMode mode);

/// Writes the mean of each window. Takes only replicateEdgesBorder and mirrorBorder, which here does not
/// repeat the pixel at the edge.
VYK_API bool MeanFilter(const PixelData& input, int maskWidth, int maskHeight, PixelData& output,
                        BordersManagementMode mode);

}  // namespace ip_ipp

namespace ip_cpp
{

VYK_API bool ApplyConvolution(const PixelData& input, const ConvolutionKernel& kernel, PixelData& output,
                              BordersManagementMode mode);

/// The window of an even size reaches further to the left and up than to the right and down.
VYK_API bool ApplyConvolution(const PixelData& input, const float* kernel, int width, int height,
                              PixelData& output, BordersManagementMode mode);
VYK_API bool ApplyConvolution(const PixelData& input, const float* kernel, int width, int height, int anchorX,
                              int anchorY, PixelData& output, BordersManagementMode mode);

/// Convolves with equal weights.
VYK_API bool MeanFilter(const PixelData& input, int maskWidth, int maskHeight, PixelData& output,
                        BordersManagementMode mode);

}  // namespace ip_cpp
}  // namespace Vyk
