#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Core/Pixels/PixelDataChecks.h>
#include <Vyk/PixelProcessing/Conversion/PixelConversion.h>
#include <Vyk/PixelProcessing/Guided/GaussianLaplacianPyramid.h>
#include <Vyk/PixelProcessing/Guided/GuidedFilter.h>
#include <Vyk/PixelProcessing/Guided/MGFFilter.h>
#include <Vyk/PixelProcessing/Operations/PixelArithmetic.h>

#include "Foundation/Errors/Checks.h"
#include "PixelProcessing/Guided/PyramidLevel.h"
#include "PixelProcessing/Preconditions.h"

#include <functional>

namespace Vyk
{

namespace
{

using enum MGFFilterBase::InflatedGuidedFilterAtLowResolution;
using Parameters = MGFFilterBase::Parameters;
using Levels = std::vector<std::unique_ptr<VYKImage>>;
using CoarsestFilter = std::function<bool(const VYKImage& input, const VYKImage& guide, const Rect& roi,
                                          const Parameters& params, VYKImage& output)>;

constexpr const char* kRun = "Vyk::`anonymous-namespace'::RunMGFFilter_T";

/// What is to be done for one tile.
struct Job
{
    const Parameters& params;
    const MGFFilterBase::MultiScaleData& scales;
    const std::vector<Rect>& inRois;
    const std::vector<Rect>& outRois;
    CoarsestFilter filterCoarsest;
    bool isPartial = false;
};

bool FilterExactly(const VYKImage& input, const VYKImage& guide, const Rect& roi, const Parameters& params,
                   VYKImage& output)
{
    return GuidedFilter(input, guide, output, roi, params.radius, params.epsilon, nullptr) ||
           FailFmt("{}: Cannot apply guided filter on the lowest resolution",
                   "Vyk::`anonymous-namespace'::RunExactMGFFilter::<lambda_1>::operator ()");
}

CoarsestFilter FilterWithMeans(const VYKImage& meanA, const VYKImage& meanB)
{
    return [&](const VYKImage&, const VYKImage& guide, const Rect& roi, const Parameters&, VYKImage& output) {
        static constexpr const char* name =
            "Vyk::`anonymous-namespace'::RunApproxMGFFilter::<lambda_1>::operator ()";
        const auto isMean = [](const VYKImage& mean, const std::string& called) {
            return Require(
                CheckPixelDataTypesLayouts(mean, {kSampleType32f}, {kSampleLayoutY}), name, __LINE__,
                "CheckPixelDataTypesLayouts(" + called + ", { kSampleType32f }, { kSampleLayoutY })");
        };
        if (!isMean(meanA, "meanAFullscale") || !isMean(meanB, "meanBFullscale")) return false;
        return GuidedFilterApplyMeansAndGuide(meanA, meanB, guide, roi, output, nullptr) ||
               FailFmt("{} - failed to apply meanA and meanB", name);
    };
}

bool Deliver(const VYKImage& result, const Rect& roi, VYKImage& output)
{
    const auto from = result.GetSubPixelData(roi);
    const auto to = output.GetPixelData();
    // The conversion would put a tile into the corner of a larger output.
    return (from && to && from->Size() == to->Size() && ConvertPixelData(*from, *to)) ||
           FailFmt("{}: Cannot copy filtered image", kRun);
}

/// Makes the detail the input of its scale, in bands that stay in the cache.
bool AddCoarser(const VYKImage& coarser, const RescaleImagePreparedData& step, int scale, VYKImage& detail)
{
    constexpr int kBandHeight = 64;
    const Rect all = detail.GetValidRect();
    for (int y = all.GetTop(); y <= all.GetBottom(); y += kBandHeight)
    {
        const Rect rect = Rect(all.GetX(), y, all.GetWidth(), kBandHeight).GetIntersection(all);
        const auto band = CreateLevel(detail.GetSize(), rect);
        if (!band) return FailFmt("{}: Cannot create inputCurrentScale", kRun);
        if (!RescaleImageROI(coarser, *band, rect, step))
            return FailFmt("{}: Cannot upsample the filtered image at scale {}", kRun, scale);
        if (!ip_ipp::AddPixelData(*band->GetPixelData(), *detail.GetSubPixelData(rect)))
            return FailFmt("{}: AddPixelData fails at scale {}", kRun, scale);
    }
    return true;
}

bool FilterPyramid(const VYKImage& input, const VYKImage& guide, const Job& job, VYKImage& output)
{
    Levels inputLevels, guideLevels;
    std::vector<std::unique_ptr<VYKImageLocal>> details;
    const auto split = [&](const VYKImage& image, LaplacianPyramid mode, Levels& levels, const char* called) {
        return ComputeGaussianLaplacianPyramid(image, job.scales.GetSizes(), mode, job.inRois, job.outRois,
                                               job.params, levels, details) ||
               FailFmt("{}: Cannot compute gaussian and laplacian pyramid for {}", kRun, called);
    };
    if (!split(input, LaplacianPyramid::WithLaplacian, inputLevels, "input")) return false;
    const int coarsest = job.params.nScales - 1;
    auto image = CreateLevel(inputLevels[coarsest]->GetSize(), job.outRois[coarsest]);
    if (!image) return FailFmt("{}: Cannot create filteredImage", kRun);
    const bool isSelfGuided = ShareSameBuffers(input, guide);
    if (!isSelfGuided)
    {
        // Of the input's levels only the coarsest is filtered, the others would just take memory.
        inputLevels.erase(inputLevels.begin(), inputLevels.end() - 1);
        if (!split(guide, LaplacianPyramid::GaussianOnly, guideLevels, "guide")) return false;
    }
    const Levels& guides = isSelfGuided ? inputLevels : guideLevels;

    if (!job.filterCoarsest(*inputLevels.back(), *guides[coarsest], job.outRois[coarsest], job.params,
                            *image))
        return FailFmt("{}: Cannot do GuidedFilter on the lowest resolution", kRun);
    for (int scale = coarsest - 1; scale >= 0; --scale)
    {
        std::unique_ptr<VYKImageLocal> detail = std::move(details[scale]);
        if (!Require(job.inRois[scale].Includes(detail->GetValidRect()), kRun, __LINE__,
                     "inRois[scale].Includes(validROI)") ||
            !AddCoarser(*image, *job.scales.GetUpscalePrepareData()[scale], scale, *detail))
            return false;
        image = std::move(detail);
        if (job.isPartial && scale == 0) return Deliver(*image, image->GetValidRect(), output);
        if (!GuidedFilter(*image, *guides[scale], *image, job.outRois[scale], job.params.radius,
                          job.params.epsilon, nullptr))
            return FailFmt("{}: Cannot apply guided filter at scale {}", kRun, scale);
    }
    return Deliver(*image, job.outRois.front(), output);
}

bool RunMGFFilter_T(const VYKImage& input, const VYKImage& guide, const Job& job, VYKImage& output)
{
    const Parameters& params = job.params;
    const int nScales = params.nScales;
    VYK_REQUIRE(false, input.GetSize() == guide.GetSize() && "input and guide must have the same size");
    VYK_REQUIRE(false, input.GetSize() == output.GetSize() && "input and output must have the same size");
    // clang-format off
    VYK_REQUIRE(false, CheckPixelDataTypesLayouts(input, { kSampleType16s }, { kSampleLayoutY }));
    VYK_REQUIRE(false, CheckPixelDataTypesLayouts(guide, { kSampleType16s }, { kSampleLayoutY }));
    // clang-format on
    VYK_REQUIRE(false, params.GetEpsilon() > 0.f && "epsilon must be positive");
    VYK_REQUIRE(false, params.GetRadius() > 0 && "radius must be positive");
    VYK_REQUIRE(false, nScales > 0 && "Must have at least 1 scale in the pyramid");
    return job.isPartial && nScales == 1 ? Deliver(input, input.GetValidRect(), output)
                                         : FilterPyramid(input, guide, job, output);
}

bool ApplyIn16s(const std::string& function, const VYKImage& input, const VYKImage& guide, const Job& job,
                VYKImage& output)
{
    if (!Require(job.scales.IsValid(), function, __LINE__, "IsValid() && \"Invalid MultiScaleData\""))
        return false;
    // Two conversions would hide that the input guides itself.
    const std::shared_ptr<const VYKImage> input16s = VYKImageViewAs(input, kSampleType16s);
    const bool isSelfGuided = input.GetSize() == guide.GetSize() && ShareSameBuffers(input, guide);
    const auto guide16s = isSelfGuided ? input16s : VYKImageViewAs(guide, kSampleType16s);
    if (!input16s || !guide16s)
        return FailFmt("{}: PrepareDataIn16sFormat for guide or input fails", function);
    return RunMGFFilter_T(*input16s, *guide16s, job, output) ||
           FailFmt("{}: Cannot run MGF filter", function);
}

}  // namespace

MGFFilter::MGFFilter(const Parameters& parameters, const Size& size)
    : MGFFilterBase(parameters, Inflated, MultiScaleData(size, parameters))
{
}

MGFFilter::~MGFFilter() = default;

bool MGFFilter::Apply(const VYKImage& input, const VYKImage& guide, const std::vector<Rect>& inRois,
                      const std::vector<Rect>& outRois, VYKImage& output) const
{
    const Job job{parameters_, multiScaleData_, inRois, outRois, FilterExactly};
    return ApplyIn16s(VYK_FUNCTION, input, guide, job, output);
}

PartialMGFFilter::PartialMGFFilter(const Parameters& parameters, const Size& size)
    : MGFFilterBase(parameters, Inflated, MultiScaleData(size, parameters))
{
}

PartialMGFFilter::~PartialMGFFilter() = default;

bool PartialMGFFilter::Apply(const VYKImage& input, const VYKImage& guide, const std::vector<Rect>& inRois,
                             const std::vector<Rect>& outRois, VYKImage& output) const
{
    const Job job{parameters_, multiScaleData_, inRois, outRois, FilterExactly, true};
    return ApplyIn16s(VYK_FUNCTION, input, guide, job, output);
}

ApproxMGFFilter::ApproxMGFFilter(const Parameters& parameters, const Size& size, const Size& lowestSize)
    : MGFFilterBase(parameters, NotInflated, MultiScaleData(size, lowestSize, parameters))
{
}

ApproxMGFFilter::~ApproxMGFFilter() = default;

bool ApproxMGFFilter::Apply(const VYKImage& input, const VYKImage& guide, const VYKImage& meanAFullscale,
                            const VYKImage& meanBFullscale, const std::vector<Rect>& inRois,
                            const std::vector<Rect>& outRois, VYKImage& output) const
{
    const Job job{parameters_, multiScaleData_, inRois, outRois,
                  FilterWithMeans(meanAFullscale, meanBFullscale)};
    return ApplyIn16s(VYK_FUNCTION, input, guide, job, output);
}

}  // namespace Vyk
