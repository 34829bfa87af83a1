/*
 * Approximates a Gaussian blur with a kernel made from box filters, applied to rows and columns of
 * each plane. Small radii are filtered at full size. Larger ones are filtered on a reduced image,
 * which is then enlarged into the output; that image is either made here or handed in by the
 * caller. PlanBlur picks the reduction for both the filter and the extent function, so the two
 * agree on factor and kernel.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Buffers/BoxcarGaussian.h>
#include <Vyk/PixelProcessing/Resize/ResizeImage.h>
#include <Vyk/PixelProcessing/Resize/SubSampling.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Math/FloatToInt.h"
#include "PixelProcessing/Buffers/BoxcarKernel.h"
#include "PixelProcessing/Buffers/Operands.h"
#include "PixelProcessing/Filters/PlaneConvolution.h"

namespace Vyk
{

namespace
{

constexpr const char* kName = "Vyk::GaussianFilterBoxcarApprox";

// The line is passed in because __LINE__ in here would name this function. The result is false, so
// callers can return it or put it after an ||.
bool Fail(int line, const char* reason) { return FailFmt("{}::{} : {}", kName, line, reason); }

// Has no work to do per type: the answer is whether the type switch finds an integer type to call
// the function for.
bool IsBlurredType(const VYKBuffer& image)
{
    return SwitchOnIntegerType(image, []<class>() { return true; });
}

/// As many planes as the output has, which may be those of the input.
bool Blur(const VYKImage& input, const std::vector<float>& kernel, VYKImage& output)
{
    // An empty kernel counts as a failure here, not as a plain copy. The output may have fewer
    // channels than the input, but not more.
    if (kernel.empty() || !Matches(&output, &input) || IsInterlaced(input) || !IsBlurredType(input) ||
        GetToolsType(output) != GetToolsType(input) || output.GetNbChannels() > input.GetNbChannels())
        return false;
    const WorkArea area(input);
    const SampleType type = input.GetSampleType() == kSampleType16x ? kSampleType16u : input.GetSampleType();
    // Only the local view gets the new sample type; the caller's buffer keeps its own. 16x samples
    // are filtered as 16u.
    const auto getPlane = [&](const VYKBuffer& plane) {
        VYKBuffer view = area.GetView(plane);
        view.SetSampleType(type);
        return view.GetPixelData();
    };
    const auto blur = [&](int, const VYKBuffer* to, const VYKBuffer* from) {
        return ConvolveRowsAndColumns(*getPlane(*from), kernel, *getPlane(*to),
                                      BordersManagementMode::replicateEdgesBorder, false);
    };
    // The output comes first, so its planes are the ones that are walked. Input and output may be
    // the same image, which the reducing overload relies on.
    return ForEachChannelBuffer(blur, &output, &input);
}

bool Enlarge(const ImageTools* tools, const VYKImage& blurred, VYKImage& output)
{
    // Also runs when the factor is 1, and then serves to bring the blurred image into the output.
    return HasPixels(&output) && ResizeImage(tools, &blurred, &output, ImageTools::InterpolationType::Linear,
                                             ImageTools::AntialiasingType::None);
}

/// By how much the image is reduced, and the kernel for that size.
struct ReducedBlur
{
    int factor;
    std::vector<float> kernel;
};

std::optional<ReducedBlur> PlanBlur(float radius, float radiusStep, BoxcarRadiusMapping mapping)
{
    // Written as a negation so that NaN is refused along with zero and negative steps.
    if (!(radiusStep > 0)) return std::nullopt;
    // Rounds to the nearest whole factor. A radius of 12 with a step of 5 gives 2.4, hence 2, and
    // leaves 6 pixels of the reduced image. That is capped at 5, since the kernel maker refuses
    // anything larger. A radius of 13 gives a factor of 3 and about 4.33.
    const int factor = std::max(TruncateToInt(radius / radiusStep + 0.5f), 1);
    auto kernel =
        MakeBoxcarKernel(std::min(radius / static_cast<float>(factor), kLargestBoxcarRadius), mapping);
    if (!kernel) return std::nullopt;
    return ReducedBlur{factor, std::move(*kernel)};
}

}  // namespace

bool GaussianFilterBoxcarApprox(const VYKImage& input, float radius, VYKImage& output)
{
    if (radius > kLargestBoxcarRadius)
        return FailFmt("{}::{} : maximum supported radius is 5.0 px, provided radius is {}", kName, __LINE__,
                       radius);
    // The tabulated mapping gives a slight blur even for radius 0, so the kernel is not empty
    // here.
    const auto kernel = MakeBoxcarKernel(radius, BoxcarRadiusMapping::Tabulated);
    if (!kernel) return Fail(__LINE__, "ComputeGaussianBlurParams failed");
    if (!IsBlurredType(input)) return Fail(__LINE__, "unsupported type");
    return Blur(input, *kernel, output) || Fail(__LINE__, "filtering failed");
}

bool GaussianFilterBoxcarApprox(const ImageTools* tools, const VYKImage& input, float radius,
                                float radiusStep, BoxcarRadiusMapping mapping, VYKImage& output)
{
    if (!tools) return Fail(__LINE__, "invalid ImageTools pointer");
    const std::optional<ReducedBlur> blur = PlanBlur(radius, radiusStep, mapping);
    if (!blur) return Fail(__LINE__, "ComputeGaussianBlurParams failed");
    VYKImageLocal reduced;
    // Whole division drops the pixels left over at the right and bottom. The reduced image already
    // has the output's type and layout, so the later steps stay in that format.
    if (!VYKImage_Create(&reduced, input.GetWidth() / blur->factor, input.GetHeight() / blur->factor,
                         output.GetSampleType(), output.GetSampleLayout(), nullptr, ""))
        return Fail(__LINE__, "VYKImage_Create failed");
    if (!HasPixels(&input) || !SubSampling_Mean(&input, &reduced, false))
        return Fail(__LINE__, "SubSampling failed");
    if (!IsBlurredType(input)) return Fail(__LINE__, "Unsupported type");
    // Filters in place; the reduced image is ours and is not needed unblurred.
    if (!Blur(reduced, blur->kernel, reduced)) return Fail(__LINE__, "Filtering failed");
    return Enlarge(tools, reduced, output) || Fail(__LINE__, "Resize failed");
}

bool GaussianFilterBoxcarApprox(const ImageTools* tools, const VYKImage& input, float radius,
                                const VYKImage* reduced, VYKImage& output)
{
    if (!tools) return Fail(__LINE__, "invalid ImageTools pointer");
    std::optional<std::vector<float>> kernel;
    // The radius is scaled by the ratio of the widths: 12 pixels on an input of 4000 become 3 on a
    // reduced image of 1000. The casts keep fractions of that ratio.
    if (HasPixels(reduced))
        kernel = MakeBoxcarKernel(
            radius / (static_cast<float>(input.GetWidth()) / static_cast<float>(reduced->GetWidth())),
            BoxcarRadiusMapping::Tabulated);
    // Reached without a usable reduced image, or when the scaled radius is still above 5. The
    // other overload then makes its own reduction.
    if (!kernel)
        return GaussianFilterBoxcarApprox(tools, input, radius, kLargestBoxcarRadius,
                                          BoxcarRadiusMapping::Tabulated, output);

    // The caller's reduced image is const, so the blur goes to a separate image of the same
    // format.
    VYKImageLocal blurred;
    if (!VYKImage_Create(&blurred, reduced->GetSize(), reduced->GetSampleType(), reduced->GetSampleLayout(),
                         reduced->IsVirtualFullRes() ? &reduced->GetVirtualFullResRect() : nullptr, ""))
        return Fail(__LINE__, "VYKImage_Create failed");
    if (!IsBlurredType(input)) return Fail(__LINE__, "unsupported type");
    if (!HaveDepth(input.GetChannelBitCount(), reduced) || !Blur(*reduced, *kernel, blurred))
        return Fail(__LINE__, "Filtering failed");
    return Enlarge(tools, blurred, output) || Fail(__LINE__, "resize Image Failed");
}

int GaussianFilterBoxcarApproxExtent(float radius, float radiusStep, BoxcarRadiusMapping mapping)
{
    if (const std::optional<ReducedBlur> blur = PlanBlur(radius, radiusStep, mapping))
    {
        // Radius 12 with step 5, tabulated, gives factor 2 and 37 weights, so 3 * 37 / 2 = 55
        // pixels. The product is formed in 64 bits and checked before it is narrowed; a failure
        // returns -1.
        const std::int64_t extent = (std::int64_t{blur->factor} + 1) * std::ssize(blur->kernel) / 2;
        if (extent <= std::numeric_limits<int>::max()) return static_cast<int>(extent);
    }
    return FailFmt<-1>("{}::{} : ComputeGaussianBlurParams failed", "Vyk::GaussianFilterBoxcarApproxExtent",
                       __LINE__);
}

}  // namespace Vyk
