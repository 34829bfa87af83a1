/*
 * Checks images and kernels and passes them to the plane filters, under two namespaces with nearly
 * the same functions. ConvolveWhole turns a kernel with a divisor into floats and calls the
 * overload with an anchor, where the images are checked. The MeanFilter of ip_ipp uses a box
 * filter; that of ip_cpp does so for large masks and otherwise builds a kernel of equal values for
 * ApplyConvolution.
 */
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Core/Pixels/PixelDataChecks.h>
#include <Vyk/PixelProcessing/Filters/Convolution.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Samples/SampleDispatch.h"
#include "PixelProcessing/Filters/BoxFilter.h"
#include "PixelProcessing/Filters/PlaneConvolution.h"

#include <vector>

namespace Vyk
{

namespace
{

bool CheckImages(const PixelData& input, const PixelData& output, const char* function)
{
    if (!CheckPixelDataValidAndSameSpecs(input, output, true))
        return FailFmt("{}: incompatible pixel data", function);
    if (!input.IsPlanar()) return FailFmt("{}: convolution is supported only for planar images", function);
    return true;
}

bool IsFilteredType(SampleType type)
{
    return type == kSampleType8u || type == kSampleType16s || type == kSampleType32f;
}

using FloatConvolution = bool (*)(const PixelData&, const float*, int, int, int, int, PixelData&,
                                  BordersManagementMode);

// The divisor is tested before the division. If there are no coefficients, null is passed on. The
// values live until this function returns, so convolve must not keep the pointer.
bool ConvolveWhole(const PixelData& input, const ConvolutionKernel& kernel, PixelData& output,
                   BordersManagementMode mode, FloatConvolution convolve, const char* function)
{
    if (kernel.divisor == 0) return FailFmt("{}: kernel divisor is 0", function);
    const std::vector<float> values = DivideCoefficients(kernel);
    return convolve(input, values.empty() ? nullptr : values.data(), kernel.width, kernel.height,
                    kernel.anchorX, kernel.anchorY, output, mode);
}

}  // namespace

namespace ip_ipp
{

bool ApplyConvolution(const PixelData& input, const ConvolutionKernel& kernel, PixelData& output,
                      BordersManagementMode mode)
{
    // The parameter type FloatConvolution picks the overload with anchors among those of this
    // name.
    return ConvolveWhole(input, kernel, output, mode, ApplyConvolution, "Vyk::ip_ipp::ApplyConvolution");
}

bool ApplyConvolution(const PixelData& input, const float* kernel, int width, int height, PixelData& output,
                      BordersManagementMode mode)
{
    // Both anchors are passed on as -1, while ip_cpp works out the middle itself.
    return ApplyConvolution(input, kernel, width, height, -1, -1, output, mode);
}

bool ApplyConvolution(const PixelData& input, const float* kernel, int width, int height, int anchorX,
                      int anchorY, PixelData& output, BordersManagementMode mode)
{
    if (!CheckImages(input, output, "Vyk::ip_ipp::ApplyConvolution")) return false;
    return SwitchOnExplicitType<kSampleType8u, kSampleType16s, kSampleType32f>(
        input.SampleType(), [&]<class>() {
            // A kernel that is wider or higher than the image fails before ConvolvePlanes is
            // called: 5 x 3 is refused for an image of 4 x 4. The overload in ip_cpp has no such
            // test.
            const bool isCovered = width <= input.Width() && height <= input.Height();
            return (isCovered &&
                    ConvolvePlanes(input, {kernel, width, height, anchorX, anchorY}, output, mode)) ||
                   FailFmt("{}: failed applying convolution",
                           "Vyk::ip_ipp::ApplyConvolution::<lambda_1>::operator ()");
        });
}

bool MeanFilter(const PixelData& input, int maskWidth, int maskHeight, PixelData& output,
                BordersManagementMode mode)
{
    if (!CheckImages(input, output, "Vyk::ip_ipp::MeanFilter")) return false;
    return SwitchOnExplicitType<kSampleType8u, kSampleType16s, kSampleType32f>(
        input.SampleType(), [&]<class>() {
            return FilterBox(input, Size(maskWidth, maskHeight), output, mode) ||
                   FailFmt("{}: failed applying mean filter",
                           "Vyk::ip_ipp::MeanFilter::<lambda_1>::operator ()");
        });
}

}  // namespace ip_ipp

namespace ip_cpp
{

bool ApplyConvolution(const PixelData& input, const ConvolutionKernel& kernel, PixelData& output,
                      BordersManagementMode mode)
{
    return ConvolveWhole(input, kernel, output, mode, ApplyConvolution, "Vyk::ip_cpp::ApplyConvolution");
}

bool ApplyConvolution(const PixelData& input, const float* kernel, int width, int height, PixelData& output,
                      BordersManagementMode mode)
{
    // A width of 5 has its anchor at 2. So does a width of 4, where that is the right one of the
    // two middle places.
    return ApplyConvolution(input, kernel, width, height, width / 2, height / 2, output, mode);
}

bool ApplyConvolution(const PixelData& input, const float* kernel, int width, int height, int anchorX,
                      int anchorY, PixelData& output, BordersManagementMode mode)
{
    constexpr const char* name = "Vyk::ip_cpp::ApplyConvolution";
    if (!CheckImages(input, output, name)) return false;
    if (!IsFilteredType(input.SampleType())) return FailFmt("{}: unsupported pixel type", name);
    return ConvolvePlanes(input, {kernel, width, height, anchorX, anchorY}, output, mode) ||
           FailFmt("{}: failed applying convolution", name);
}

bool MeanFilter(const PixelData& input, int maskWidth, int maskHeight, PixelData& output,
                BordersManagementMode mode)
{
    // The convolution adds up floats. With more of them, it loses whole levels, and takes seconds.
    constexpr std::int64_t largestExactCount = 1 << 12;
    constexpr std::int64_t largestCount = 1 << 24;  // a larger mask would take minutes for each row
    // Widened first, as the product may not fit in an int: 65536 * 65536 is 2^32.
    const std::int64_t count = std::int64_t{maskWidth} * maskHeight;
    if (!CheckImages(input, output, "Vyk::ip_cpp::ApplyConvolution")) return false;
    // A mask of 64 x 64 has 4096 places and still goes to the convolution, while 65 x 64 tries the
    // box filter. If that returns false, the convolution has its turn. Other sample types skip
    // this step and get their message from ApplyConvolution.
    if (count > largestExactCount && IsFilteredType(input.SampleType()) &&
        FilterBoxLikeConvolution(input, Size(maskWidth, maskHeight), output, mode))
        return true;
    std::vector<float> kernel;
    // Both sides are tested, since -3 * -3 is a positive count as well. For a mask that is empty,
    // negative or too large, the kernel stays empty and null is passed on. A 3 x 3 mask gives nine
    // values of 1/9.
    if (maskWidth > 0 && maskHeight > 0 && count <= largestCount)
        kernel.assign(count, 1.0f / static_cast<float>(count));
    return ApplyConvolution(input, kernel.empty() ? nullptr : kernel.data(), maskWidth, maskHeight,
                            maskWidth / 2, maskHeight / 2, output, mode);
}

}  // namespace ip_cpp
}  // namespace Vyk
