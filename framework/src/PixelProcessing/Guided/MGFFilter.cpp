/*
 * Smooths an image under the control of a guide, working on several scales. Each Apply packs its
 * settings into a Job, ApplyIn16s brings input and guide to 16s, RunMGFFilter_T checks them, and
 * FilterPyramid does the work. It splits the images into ever coarser levels, filters the coarsest
 * and climbs back: a finer level is rebuilt from the filtered coarser one plus its own detail,
 * then filtered in turn. The filters differ in how they treat the coarsest level and in whether
 * they filter the finest. The caller supplies the rectangles for the scales, full size first.
 */
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Core/Pixels/PixelDataChecks.h>
#include <Vyk/PixelProcessing/Conversion/PixelConversion.h>
#include <Vyk/PixelProcessing/Guided/GaussianLaplacianPyramid.h>
#include <Vyk/PixelProcessing/Guided/GuidedFilter.h>
#include <Vyk/PixelProcessing/Guided/MGFFilter.h>

#include "Foundation/Errors/Checks.h"
#include "PixelProcessing/Buffers/Operands.h"
#include "PixelProcessing/Guided/FilterMargin.h"
#include "PixelProcessing/Guided/GuidedImageRows.h"
#include "PixelProcessing/Guided/PyramidLevel.h"
#include "PixelProcessing/Guided/RebuiltScale.h"
#include "PixelProcessing/Overlap.h"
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
    // The references point to members of the filter and to arguments of Apply, so a job must not
    // be kept after that call.
    const Parameters& params;
    const MGFFilterBase::MultiScaleData& scales;
    const std::vector<Rect>& inRois;
    const std::vector<Rect>& outRois;
    CoarsestFilter filterCoarsest;
    // The finest scale is then rebuilt but not filtered, and the result also covers the margin
    // that the filter would have read.
    bool isPartial = false;
    bool isInputCopied = false;  ///< so that it may be overwritten
};

bool FilterExactly(const VYKImage& input, const VYKImage& guide, const Rect& roi, const Parameters& params,
                   VYKImage& output)
{
    return GuidedFilter(input, guide, output, roi, params.radius, params.epsilon, nullptr) ||
           FailFmt("{}: Cannot apply guided filter on the lowest resolution",
                   "Vyk::`anonymous-namespace'::RunExactMGFFilter::<lambda_1>::operator ()");
}

// Input and parameters are ignored here because the means already stand for the filter's
// statistics. The returned function refers to both means, so they must outlive it.
CoarsestFilter FilterWithMeans(const VYKImage& meanA, const VYKImage& meanB)
{
    return [&](const VYKImage&, const VYKImage& guide, const Rect& roi, const Parameters&, VYKImage& output) {
        static constexpr const char* name =
            "Vyk::`anonymous-namespace'::RunApproxMGFFilter::<lambda_1>::operator ()";
        // The means do not pass through the conversion to 16s in ApplyIn16s, so their type is
        // checked on their own.
        const auto isMean = [](const VYKImage& mean, const std::string& called) {
            return Holds(
                CheckPixelDataTypesLayouts(mean, {kSampleType32f}, {kSampleLayoutY}), name, __LINE__,
                "CheckPixelDataTypesLayouts(" + called + ", { kSampleType32f }, { kSampleLayoutY })");
        };
        if (!isMean(meanA, "meanAFullscale") || !isMean(meanB, "meanBFullscale")) return false;
        return GuidedFilterApplyMeansAndGuide(meanA, meanB, guide, roi, output, nullptr) ||
               FailFmt("{} - failed to apply meanA and meanB", name);
    };
}

// Copies the rectangle, given in coordinates of the whole image, to the first pixel of the output.
// Only the sizes have to agree: a result of 64x60 is refused by an output with 100x60 pixels.
bool Deliver(const VYKImage& result, const Rect& roi, VYKImage& output)
{
    const auto from = result.GetSubPixelData(roi);
    const auto to = output.GetPixelData();
    // The conversion would put a tile into the corner of a larger output.
    return (from && to && from->Size() == to->Size() && ConvertPixelData(*from, *to)) ||
           FailFmt("{}: Cannot copy filtered image", kRun);
}

/// Whether the image has just the pixels of a result, and can get them while the input is still read.
bool FitsResult(const VYKImage& image, const Rect& rect, const VYKImage& input)
{
    // The rectangle must be equal, not just included, since the filter fills exactly this one and
    // FilterPyramid then skips the copy.
    return image.GetSampleType() == kSampleType16s && image.GetSampleLayout() == kSampleLayoutY &&
           image.GetValidRect() == rect && HasPixels(&image) &&
           GetPlacement(image, input) <= Placement::Exchanged;
}

// Filters a rebuilt scale row by row if possible, and otherwise from a complete image of it.
bool FilterScale(RebuiltScale& scale, const VYKImage& guide, const Rect& roi, const Parameters& params,
                 VYKImage& target)
{
    // Unfit parameters end the call here, so that the second route is not tried with them.
    if (!GuidedFilterCheckParameters(scale.GetInfo(), guide, roi, params.radius, params.epsilon, target))
        return false;
    const auto getRow = [&](int y) { return scale.GetRow(y); };
    // GetRow returns a pointer and cannot report that a band failed. The scale therefore has to be
    // asked once more after its rows were used, here and after CopyTo.
    if (GuidedFilterByRows(scale.GetInfo(), getRow, guide, roi, params.radius, params.epsilon, target))
        return scale.IsValid();
    const auto image = CreateLevel(scale.GetInfo().GetSize(), scale.GetInfo().GetValidRect());
    if (!image) return false;
    scale.CopyTo(*image);
    return scale.IsValid() &&
           GuidedFilter(*image, guide, target, roi, params.radius, params.epsilon, nullptr);
}

bool FilterPyramid(const VYKImage& input, const VYKImage& guide, const Job& job, VYKImage& output)
{
    Levels inputLevels, guideLevels;
    // The details are dropped, as RebuiltScale derives the detail of a scale from two neighbouring
    // Gaussian levels.
    const auto split = [&](const VYKImage& image, Levels& levels, const char* called) {
        std::vector<std::unique_ptr<VYKImageLocal>> details;
        return ComputeGaussianLaplacianPyramid(image, job.scales.GetSizes(), LaplacianPyramid::GaussianOnly,
                                               job.inRois, job.outRois, job.params, levels, details) ||
               FailFmt("{}: Cannot compute gaussian and laplacian pyramid for {}", kRun, called);
    };
    if (!split(input, inputLevels, "input")) return false;
    // With a shared buffer the input's levels serve as guide too, which saves the second pyramid.
    const bool isSelfGuided = ShareSameBuffers(input, guide);
    if (!isSelfGuided && !split(guide, guideLevels, "guide")) return false;
    const Levels& guides = isSelfGuided ? inputLevels : guideLevels;

    // With 3 scales this is 2: level 2 is filtered first, and the loop below then handles 1 and 0.
    const int coarsest = job.params.nScales - 1;
    // Copies of an image share its pixels.
    const auto createTarget = [&](int scale, const Rect& rect) -> std::unique_ptr<VYKImage> {
        // Scale 0 goes straight into the output if it fits, else into the input if that is a
        // private copy, else into new memory. Coarser scales always get new memory.
        if (scale == 0 && FitsResult(output, rect, input)) return std::make_unique<VYKImage>(output);
        if (scale == 0 && job.isInputCopied && FitsResult(input, rect, input))
            return std::make_unique<VYKImage>(input);
        return CreateLevel(inputLevels[scale]->GetSize(), rect);
    };
    std::unique_ptr<VYKImage> image = createTarget(coarsest, job.outRois[coarsest]);
    if (!image) return FailFmt("{}: Cannot create filteredImage", kRun);
    if (!job.filterCoarsest(*inputLevels.back(), *guides[coarsest], job.outRois[coarsest], job.params,
                            *image))
        return FailFmt("{}: Cannot do GuidedFilter on the lowest resolution", kRun);
    for (int scale = coarsest - 1; scale >= 0; --scale)
    {
        // The filter reads a margin around what it writes, so more has to be rebuilt than
        // outRois[scale], clipped at the image border.
        const Rect read = AddFilterMargin(job.outRois[scale], job.params.radius,
                                          Rect::FromSize(inputLevels[scale]->GetSize()));
        // ComputeInputROIs joins this same rectangle into its result for each scale above the
        // coarsest, so lists made there for the same parameters pass. Other lists could leave out
        // pixels that the detail is taken from.
        if (!Holds(job.inRois[scale].Includes(read), kRun, __LINE__, "inRois[scale].Includes(validROI)"))
            return false;
        // Step number scale leads from level scale + 1 up to level scale. The image still holds
        // the filtered result of the coarser level, whose rectangle must cover what this step
        // reads.
        RebuiltScale rebuilt(*inputLevels[scale], *inputLevels[scale + 1], *image,
                             *job.scales.GetUpscalePrepareData()[scale], read);
        if (!rebuilt.IsValid())
            return FailFmt("{}: Cannot upsample the filtered image at scale {}", kRun, scale);
        // The unfiltered result keeps the margin in its rectangle, so the output of a partial run
        // must have the size of read, not of outRois[0].
        const bool isDone = job.isPartial && scale == 0;
        std::unique_ptr<VYKImage> target = createTarget(scale, isDone ? read : job.outRois[scale]);
        if (!target) return FailFmt("{}: Cannot create filteredImage at scale {}", kRun, scale);
        if (isDone)
            rebuilt.CopyTo(*target);
        else if (!FilterScale(rebuilt, *guides[scale], job.outRois[scale], job.params, *target))
            return FailFmt("{}: Cannot apply guided filter at scale {}", kRun, scale);
        // The rebuilt scale refers to the former image and makes its rows on demand, so that image
        // may be replaced only after the target is full.
        image = std::move(target);
    }
    // If the target was made from the output, the pixels are already in place.
    return ShareSameBuffers(*image, output) || Deliver(*image, image->GetValidRect(), output);
}

bool RunMGFFilter_T(const VYKImage& input, const VYKImage& guide, const Job& job, VYKImage& output)
{
    const Parameters& params = job.params;
    const int nScales = params.nScales;
    // The text after && is a literal and never null, so it does not change a condition.
    VYK_REQUIRE(false, input.GetSize() == guide.GetSize() && "input and guide must have the same size");
    VYK_REQUIRE(false, input.GetSize() == output.GetSize() && "input and output must have the same size");
    // clang-format off
    VYK_REQUIRE(false, CheckPixelDataTypesLayouts(input, { kSampleType16s }, { kSampleLayoutY }));
    VYK_REQUIRE(false, CheckPixelDataTypesLayouts(guide, { kSampleType16s }, { kSampleLayoutY }));
    // clang-format on
    VYK_REQUIRE(false, params.GetEpsilon() > 0.f && "epsilon must be positive");
    VYK_REQUIRE(false, params.GetRadius() > 0 && "radius must be positive");
    // FilterPyramid takes nScales - 1 as an index, which would be negative without a scale.
    VYK_REQUIRE(false, nScales > 0 && "Must have at least 1 scale in the pyramid");
    // With one scale the finest is also the coarsest, and a partial run leaves it unfiltered. All
    // valid pixels of the input are then handed over, whatever outRois says, and the output must
    // match their size.
    return job.isPartial && nScales == 1 ? Deliver(input, input.GetValidRect(), output)
                                         : FilterPyramid(input, guide, job, output);
}

// The job is taken by value, because isInputCopied is only known once the input has been
// converted.
bool ApplyIn16s(const std::string& function, const VYKImage& input, const VYKImage& guide, Job job,
                VYKImage& output)
{
    if (!Holds(job.scales.IsValid(), function, __LINE__, "IsValid() && \"Invalid MultiScaleData\""))
        return false;
    // Two conversions would hide that the input guides itself.
    const std::shared_ptr<const VYKImage> input16s = VYKImageViewAs(input, kSampleType16s);
    // The sizes are compared as well: once the guide is replaced by the input's view,
    // RunMGFFilter_T could no longer notice that they differ.
    const bool isSelfGuided = input.GetSize() == guide.GetSize() && ShareSameBuffers(input, guide);
    const auto guide16s = isSelfGuided ? input16s : VYKImageViewAs(guide, kSampleType16s);
    if (!input16s || !guide16s)
        return FailFmt("{}: PrepareDataIn16sFormat for guide or input fails", function);
    // An input of another type was converted into pixels of its own, so overwriting them leaves
    // the caller's image alone. A 16s input may be the caller's memory and is not used as a target
    // by this flag.
    job.isInputCopied = input.GetSampleType() != kSampleType16s;
    return RunMGFFilter_T(*input16s, *guide16s, job, output) ||
           FailFmt("{}: Cannot run MGF filter", function);
}

}  // namespace

// Inflated makes ComputeInputROIs add the filter margin on the coarsest scale too, which
// FilterExactly needs there.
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
    // The last value sets isPartial.
    const Job job{parameters_, multiScaleData_, inRois, outRois, FilterExactly, true};
    return ApplyIn16s(VYK_FUNCTION, input, guide, job, output);
}

// The coarsest size is given instead of halved. NotInflated fits the means, which are applied
// without a further filter margin on that scale.
ApproxMGFFilter::ApproxMGFFilter(const Parameters& parameters, const Size& size, const Size& lowestSize)
    : MGFFilterBase(parameters, NotInflated, MultiScaleData(size, lowestSize, parameters))
{
}

ApproxMGFFilter::~ApproxMGFFilter() = default;

bool ApproxMGFFilter::Apply(const VYKImage& input, const VYKImage& guide, const VYKImage& meanAFullscale,
                            const VYKImage& meanBFullscale, const std::vector<Rect>& inRois,
                            const std::vector<Rect>& outRois, VYKImage& output) const
{
    // The function holds references to the two means, which live as long as this call.
    const Job job{parameters_, multiScaleData_, inRois, outRois,
                  FilterWithMeans(meanAFullscale, meanBFullscale)};
    return ApplyIn16s(VYK_FUNCTION, input, guide, job, output);
}

}  // namespace Vyk
