/*
 * Convolves planes of bytes or 16-bit samples with a kernel of integers or floats. ImageTools adds
 * up integer kernels exactly in 64 bits, while ImageToolsIPP divides the coefficients first and
 * takes the same float path as the float kernels. A kernel that does not fit into the plane, or
 * has no size, leads to a copy rather than an error. PlanePair carries both planes through all the
 * templates.
 */
#include <Vyk/PixelProcessing/Filters/Convolution.h>

#include "PixelProcessing/Filters/PlaneConvolution.h"
#include "PixelProcessing/ImageTools/ImageToolsIPP.h"
#include "PixelProcessing/ImageTools/PlanePair.h"

using namespace Vyk;

namespace
{

template <class T>
bool IsConvolved(const PlanePair<T>& planes, int kernelWidth, int kernelHeight)
{
    return kernelWidth > 0 && kernelHeight > 0 && planes.HasRoomFor(kernelWidth, kernelHeight);
}

// Planes are checked before the kernel size, so a missing kernel fails even where a copy would
// have been enough.
template <class T>
bool Convolve(const PlanePair<T>& planes, const FloatKernel& kernel, bool rounding)
{
    if (!planes.IsValid() || !kernel.values) return false;
    if (!IsConvolved(planes, kernel.width, kernel.height)) return planes.Copy();
    PixelData target = planes.WrapTarget();
    return ConvolvePlanes(planes.WrapSource(), kernel, target, BordersManagementMode::isolatedBorder,
                          rounding ? Fractions::Round : Fractions::Truncate);
}

template <class T>
bool ConvolveInFloats(const PlanePair<T>& planes, const ConvolutionKernel& kernel)
{
    const std::vector<float> values = DivideCoefficients(kernel);
    // No coefficients back from DivideCoefficients means failure, and the target is then left
    // untouched.
    return !values.empty() &&
           Convolve(planes, {values.data(), kernel.width, kernel.height, kernel.anchorX, kernel.anchorY},
                    true);
}

/// Only sums that are positive integers of 32 bits are rounded.
template <class T>
T Divide(std::int64_t sum, int divisor)
{
    // Half the divisor rounds to the nearest integer: 7 / 4 becomes 9 / 4 = 2. Negative sums skip
    // this and are cut towards zero, so -7 / 4 gives -1.
    if (sum >= 0 && sum <= std::numeric_limits<int>::max()) sum += divisor / 2;
    return static_cast<T>(std::clamp<std::int64_t>(sum / divisor, std::numeric_limits<T>::min(),
                                                   std::numeric_limits<T>::max()));
}

/// Floats could not hold the sums.
template <class T>
bool ConvolveExactly(const PlanePair<T>& planes, const ConvolutionKernel& kernel)
{
    // A negative divisor is refused; zero passes and counts as 1 below.
    if (!planes.IsValid() || !kernel.values || kernel.divisor < 0) return false;
    // Copied first, so the edges that the kernel cannot cover keep their source samples; the loop
    // then overwrites the rest.
    planes.Copy();
    if (!IsConvolved(planes, kernel.width, kernel.height)) return true;
    const int left = ResolveAnchor(kernel.anchorX, kernel.width),
              top = ResolveAnchor(kernel.anchorY, kernel.height);
    // The number of positions at which the kernel fits into a row: 8 for a width of 10 and a
    // kernel width of 3.
    const int count = planes.width - kernel.width + 1, divisor = std::max(kernel.divisor, 1);
    std::vector<std::int64_t> sums;
    for (int y = 0; y <= planes.height - kernel.height; ++y)
    {
        // Clears the sums of the previous row; the vector keeps its memory.
        sums.assign(count, 0);
        const int* coefficient = kernel.values;
        // The coefficients are read forwards and the samples backwards, as a convolution demands:
        // in a 3 x 3 kernel the first coefficient weights the bottom right sample. Each pass
        // applies one coefficient to all positions of the row, and the pointer moves on once per
        // pass, when the lambda is created.
        for (int row = kernel.height - 1; row >= 0; --row)
            for (int column = kernel.width - 1; column >= 0; --column)
                ApplyToRow(
                    count,
                    [weight = *coefficient++](T sample, std::int64_t& sum) {
                        sum += std::int64_t{weight} * sample;
                    },
                    planes.GetSourceRow(y + row) + column, sums.data());
        // The anchor decides where a result lands: with a 3 x 3 kernel anchored at 1, 1 the first
        // sum goes to column 1 of row 1.
        std::ranges::transform(sums, planes.GetTargetRow(y + top) + left,
                               [=](std::int64_t sum) { return Divide<T>(sum, divisor); });
    }
    return true;
}

}  // namespace

bool ImageTools::ConvolutionFilter8u(const std::uint8_t* src, std::uint8_t* dst, int width, int height,
                                     const int* kernel, int kernelWidth, int kernelHeight, int divisor,
                                     int anchorX, int anchorY, int srcStep, int dstStep) const
{
    return ConvolveExactly(PlanePair{src, dst, width, height, srcStep, dstStep},
                           {kernelWidth, kernelHeight, anchorX, anchorY, divisor, kernel});
}

// Here the caller chooses between rounding and truncating; ImageToolsIPP ignores the choice.
bool ImageTools::ConvolutionFilter8u(const std::uint8_t* src, std::uint8_t* dst, int width, int height,
                                     const float* kernel, int kernelWidth, int kernelHeight, int anchorX,
                                     int anchorY, int srcStep, int dstStep, bool rounding) const
{
    return Convolve(PlanePair{src, dst, width, height, srcStep, dstStep},
                    {kernel, kernelWidth, kernelHeight, anchorX, anchorY}, rounding);
}

bool ImageTools::ConvolutionFilter16s(const std::int16_t* src, std::int16_t* dst, int width, int height,
                                      const int* kernel, int kernelWidth, int kernelHeight, int divisor,
                                      int anchorX, int anchorY, int srcStep, int dstStep) const
{
    return ConvolveExactly(PlanePair{src, dst, width, height, srcStep, dstStep},
                           {kernelWidth, kernelHeight, anchorX, anchorY, divisor, kernel});
}

bool ImageTools::ConvolutionFilter16s(const std::int16_t* src, std::int16_t* dst, int width, int height,
                                      const float* kernel, int kernelWidth, int kernelHeight, int anchorX,
                                      int anchorY, int srcStep, int dstStep, bool rounding) const
{
    return Convolve(PlanePair{src, dst, width, height, srcStep, dstStep},
                    {kernel, kernelWidth, kernelHeight, anchorX, anchorY}, rounding);
}

// Goes through floats, so results may differ from the exact sums of the base class.
bool ImageToolsIPP::ConvolutionFilter8u(const std::uint8_t* src, std::uint8_t* dst, int width, int height,
                                        const int* kernel, int kernelWidth, int kernelHeight, int divisor,
                                        int anchorX, int anchorY, int srcStep, int dstStep) const
{
    return ConvolveInFloats(PlanePair{src, dst, width, height, srcStep, dstStep},
                            {kernelWidth, kernelHeight, anchorX, anchorY, divisor, kernel});
}

// The last parameter has no name because it is not used: the results are always rounded.
bool ImageToolsIPP::ConvolutionFilter8u(const std::uint8_t* src, std::uint8_t* dst, int width, int height,
                                        const float* kernel, int kernelWidth, int kernelHeight, int anchorX,
                                        int anchorY, int srcStep, int dstStep, bool) const
{
    return Convolve(PlanePair{src, dst, width, height, srcStep, dstStep},
                    {kernel, kernelWidth, kernelHeight, anchorX, anchorY}, true);
}

bool ImageToolsIPP::ConvolutionFilter16s(const std::int16_t* src, std::int16_t* dst, int width, int height,
                                         const int* kernel, int kernelWidth, int kernelHeight, int divisor,
                                         int anchorX, int anchorY, int srcStep, int dstStep) const
{
    return ConvolveInFloats(PlanePair{src, dst, width, height, srcStep, dstStep},
                            {kernelWidth, kernelHeight, anchorX, anchorY, divisor, kernel});
}

bool ImageToolsIPP::ConvolutionFilter16s(const std::int16_t* src, std::int16_t* dst, int width, int height,
                                         const float* kernel, int kernelWidth, int kernelHeight, int anchorX,
                                         int anchorY, int srcStep, int dstStep, bool) const
{
    return Convolve(PlanePair{src, dst, width, height, srcStep, dstStep},
                    {kernel, kernelWidth, kernelHeight, anchorX, anchorY}, true);
}
