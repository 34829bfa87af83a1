/*
 * Plans the scales of a multi-scale filter: their sizes, the resize steps between neighbours, and
 * the rectangles that each scale has to read and write for a wanted output. MultiScaleData
 * prepares sizes and steps once on construction. ComputeOutROIs then walks from fine to coarse to
 * find what must be produced, and ComputeInputROIs starts from that list and walks back to find
 * what must be read. Index 0 is the full size throughout, and step i joins sizes i and i + 1.
 */
#include <Vyk/Core/CStyle/VYKImageInfo.h>
#include <Vyk/PixelProcessing/Guided/MGFFilterBase.h>
#include <Vyk/PixelProcessing/Resize/ResizeImage.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "PixelProcessing/Guided/FilterMargin.h"

#include <cmath>

namespace Vyk
{

namespace
{

using PrepareData = MGFFilterBase::MultiScaleData::PrepareData;

// Rounds up, so 5 becomes 3 and a side of 1 stays 1. A side that has pixels never shrinks to 0.
Size Halve(const Size& size)
{
    return {size.GetWidth() - size.GetWidth() / 2, size.GetHeight() - size.GetHeight() / 2};
}

// The list has at least the full size, even if nScales is 0 or negative. 101x50 with 3 scales
// gives 101x50, 51x25 and 26x13. A lowest size replaces the last entry, which is the full size
// itself if there is only one.
std::vector<Size> ComputeSizesMultiScale(const Size& size, const std::optional<Size>& lowestSize, int nScales)
{
    std::vector<Size> sizes{size};
    while (std::ssize(sizes) < nScales)
        sizes.push_back(Halve(sizes.back()));
    if (lowestSize) sizes.back() = *lowestSize;
    return sizes;
}

std::optional<PrepareData> ComputeRescalePrepareData(const std::vector<Size>& sizes, bool upwards)
{
    // One step fewer than sizes. The list is never empty, so the subtraction cannot wrap.
    PrepareData steps(sizes.size() - 1);
    for (std::size_t i = 0; i < steps.size(); ++i)
    {
        const VYKImageInfo fine(sizes[i], kSampleType16s, kSampleLayoutY);
        const VYKImageInfo coarse(sizes[i + 1], kSampleType16s, kSampleLayoutY);
        if (!PrepareRescaleImageROI(*GetImageToolsInstance(), upwards ? coarse : fine,
                                    upwards ? fine : coarse, ImageTools::InterpolationType::Linear, steps[i]))
            return FailFmt<std::nullopt>("{}: Failed to prepare rescale data", VYK_FUNCTION);
    }
    return steps;
}

/// What a step reads of its source to make the rectangle.
Rect FindSource(const Rect& rect, const RescaleImagePreparedData& step, const Size& sourceSize)
{
    Rect source;
    ComputeRescaleImageInputROI(rect, step, source);
    // The reach of the interpolation is cut off at the border of the source, where there are no
    // pixels to ask for.
    return source.GetIntersection(Rect::FromSize(sourceSize));
}

}  // namespace

bool MGFFilterBase::Parameters::operator==(const Parameters& other) const
{
    // Besides tiny differences, this means that a NaN epsilon equals nothing, not even itself.
    return std::abs(epsilon - other.epsilon) <= 0x1p-52f && nScales == other.nScales &&
           radius == other.radius;
}

MGFFilterBase::MultiScaleData::MultiScaleData(const Size& size, const Parameters& parameters)
    : MultiScaleData(size, std::nullopt, parameters)
{
}

MGFFilterBase::MultiScaleData::MultiScaleData(const Size& size, const Size& lowestSize,
                                              const Parameters& parameters)
    : MultiScaleData(size, std::optional(lowestSize), parameters)
{
}

MGFFilterBase::MultiScaleData::MultiScaleData(const Size& size, const std::optional<Size>& lowestSize,
                                              const Parameters& parameters)
    : sizes(ComputeSizesMultiScale(size, lowestSize, parameters.nScales))
{
    // A negative count gets no steps. A count of 0 gets empty lists, like a count of 1.
    if (parameters.nScales >= 0)
    {
        downscalePrepareData = ComputeRescalePrepareData(sizes, false);
        upscalePrepareData = ComputeRescalePrepareData(sizes, true);
    }
    // A constructor cannot return a failure, so it is logged, and ComputeOutROIs and ApplyIn16s
    // ask IsValid() before they use the data.
    if (!IsValid()) LogErrorFmt("{}: Invalid construction of MultiScaleData", VYK_FUNCTION);
}

MGFFilterBase::MGFFilterBase(const Parameters& parameters, InflatedGuidedFilterAtLowResolution inflated,
                             const MultiScaleData& multiScaleData)
    : parameters_(parameters), inflatedGuidedFilterAtLowResolution_(inflated), multiScaleData_(multiScaleData)
{
}

MGFFilterBase::~MGFFilterBase() = default;

// Entry i + 1 is what the upward step reads to make entry i with its filter margin, hence what the
// filter on the coarser scale must deliver. The list is empty if the data is invalid or there is
// no scale.
std::vector<Rect> MGFFilterBase::ComputeOutROIs(const Rect& outRoi) const
{
    if (!IsValid() || parameters_.nScales < 1) return {};
    const std::vector<Size>& sizes = multiScaleData_.GetSizes();
    std::vector<Rect> rois{outRoi};
    for (std::size_t i = 0; i + 1 < sizes.size(); ++i)
    {
        const Rect read = AddFilterMargin(rois[i], parameters_.radius, Rect::FromSize(sizes[i]));
        rois.push_back(FindSource(read, *multiScaleData_.GetUpscalePrepareData()[i], sizes[i + 1]));
    }
    return rois;
}

std::vector<Rect> MGFFilterBase::ComputeInputROIs(const Rect& outRoi) const
{
    std::vector<Rect> rois = ComputeOutROIs(outRoi);
    if (rois.empty()) return rois;
    const std::vector<Size>& sizes = multiScaleData_.GetSizes();
    const bool isFiltered =
        inflatedGuidedFilterAtLowResolution_ == InflatedGuidedFilterAtLowResolution::Inflated;
    // Only a real filter on the coarsest scale reads a margin there; applied means pass radius 0.
    rois.back() =
        AddFilterMargin(rois.back(), isFiltered ? parameters_.radius : 0, Rect::FromSize(sizes.back()));
    // Counts down without going below 0 in an unsigned type: 3 entries visit 1 and 0, a single
    // entry visits none.
    for (std::size_t i = rois.size() - 1; i-- > 0;)
    {
        // Must come before the next assignment, as rois[i] still holds the output rectangle here
        // and is then replaced by the input rectangle.
        const Rect filtered = AddFilterMargin(rois[i], parameters_.radius, Rect::FromSize(sizes[i]));
        rois[i] = FindSource(rois[i + 1], *multiScaleData_.GetDownscalePrepareData()[i], sizes[i]);
        // The way down covers what is filtered when sides are halved, but not for every lowest size.
        if (!filtered.IsEmpty()) rois[i] = rois[i].GetBoundingRectWith(filtered);
    }
    return rois;
}

Rect MGFFilterBase::ComputeInputROI(const Rect& outRoi) const
{
    const std::vector<Rect> rois = ComputeInputROIs(outRoi);
    return rois.empty() ? Rect() : rois.front();
}

// Counts the scales whose shorter side is at least the filter margin. For 100x60 and a margin of 8
// the shorter sides are 60, 30, 15, 8 and 4, which gives 4, or less if nScalesMax is lower. An
// image that is too small from the start gives 0.
int MGFFilterBase::ComputeNbScaleMax(const Size& size, int radius, int nScalesMax)
{
    int count = 0;
    for (Size scale = size; count < nScalesMax && scale.Min() >= GetFilterMargin(radius);
         scale = Halve(scale))
        ++count;
    return count;
}

}  // namespace Vyk
