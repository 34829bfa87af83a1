/*
 * Blurs planar images with a Gaussian kernel whose values add up to 1. Its size follows from sigma
 * unless the caller gives one. GaussianFilter checks the images, sigma and the size before it
 * builds the kernel, and then hands this single row of values to ConvolveRowsAndColumns for both
 * directions.
 */
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Core/Pixels/PixelDataChecks.h>
#include <Vyk/PixelProcessing/Filters/GaussianFilter.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Math/FloatToInt.h"
#include "Foundation/Samples/SampleDispatch.h"
#include "PixelProcessing/Filters/PlaneConvolution.h"

#include <cmath>

namespace Vyk
{

namespace
{

int GetKernelSize(float sigma)
{
    // A border on both sides and the centre make the size odd. In 64 bits, twice the border does
    // not overflow before the limit applies.
    return Details::LimitToInt(2 * std::int64_t{GetGaussianBorderSize(sigma)} + 1);
}

bool CheckKernel(float sigma, int size)
{
    constexpr const char* name = "Vyk::Compute1DGaussianKernel";
    // Written this way, the test fails for NaN too.
    if (!(sigma > 0)) return FailFmt("{}: invalid sigma {}", name, sigma);
    return (size > 0 && size % 2 != 0) || FailFmt("{}: invalid kernel size ({})", name, size);
}

}  // namespace

int GetGaussianBorderSize(float sigma)
{
    // Three sigmas are rounded to whole pixels: 1.5 gives 5, and so a kernel of 11 values. A
    // positive sigma below 1/6 gives 0, and the kernel is a single 1.
    const std::int64_t reach = TruncateToInt(3 * sigma + 0.5f);
    return static_cast<int>((2 * reach + 1) / 2);
}

bool Compute1DGaussianKernel(float sigma, std::vector<float>& kernel)
{
    return Compute1DGaussianKernel(sigma, GetKernelSize(sigma), kernel);
}

bool Compute1DGaussianKernel(float sigma, int size, std::vector<float>& kernel)
{
    if (!CheckKernel(sigma, size)) return false;
    kernel.resize(size);
    const float factor = 1 / ((sigma + sigma) * sigma);
    float sum = 0;
    for (int i = 0; i < size; ++i)
    {
        // An odd size has one value at distance 0. It is set to 1 directly, because 0 times an
        // infinite factor would be NaN; the others then become 0. The square of a large distance
        // needs the 64 bits.
        const std::int64_t distance = i - size / 2;
        // The factor of a tiny sigma is infinite.
        kernel[i] = distance == 0 ? 1 : std::exp(static_cast<float>(-distance * distance) * factor);
        sum += kernel[i];
    }
    // The centre adds 1, so the sum is not 0. For a sigma of 1, seven values add up to about
    // 2.506, and the centre becomes 0.399.
    for (float& value : kernel)
        value /= sum;
    return true;
}

bool GaussianFilter(const PixelData& input, float sigma, PixelData& output, BordersManagementMode mode)
{
    return GaussianFilter(input, sigma, GetKernelSize(sigma), output, mode);
}

bool GaussianFilter(const PixelData& input, float sigma, int size, PixelData& output,
                    BordersManagementMode mode)
{
    constexpr const char* name = "Vyk::GaussianFilter";
    if (!input.IsPlanar() || !output.IsPlanar()) return FailFmt("{} pixel data must be planar", name);
    if (!CheckPixelDataValidAndSameSpecs(input, output, true))
        return FailFmt("{} incompatible pixel data", name);
    if (!CheckKernel(sigma, size)) return FailFmt("{} failed computing Gaussian kernel", name);

    return SwitchOnExplicitType<kSampleType8u, kSampleType16s, kSampleType32f>(
        input.SampleType(), [&]<class>() {
            const bool isCovered = size <= input.Width() && size <= input.Height();
            std::vector<float> kernel;  // a larger one need not even find room
            return (isCovered && Compute1DGaussianKernel(sigma, size, kernel) &&
                    ConvolveRowsAndColumns(input, kernel, output, mode)) ||
                   FailFmt("{}: failed applying convolution",
                           "Vyk::ip_ipp::ApplyConvolution::<lambda_1>::operator ()");
        });
}

}  // namespace Vyk
