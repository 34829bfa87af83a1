#pragma once

#include <Vyk/PixelProcessing/Guided/MGFFilterBase.h>

class VYKImage;

namespace Vyk
{

// The multi-scale guided filters filter the coarsest scale of a gray image, then add the detail of each finer
// scale and filter again. They work in 16s and convert from and to other types.
//
// The size is that of the whole image, and input, guide and output have it. For a tile, pass the rectangles
// of ComputeInputROIs and ComputeOutROIs, and an output with pixels in just that tile.

class VYK_API MGFFilter : public MGFFilterBase
{
public:
    MGFFilter(const Parameters& parameters, const Size& size);
    MGFFilter(const MGFFilter&) = default;
    ~MGFFilter() override;

    bool Apply(const VYKImage& input, const VYKImage& guide, const std::vector<Rect>& inRois,
               const std::vector<Rect>& outRois, VYKImage& output) const;
};

/// Leaves the filter of the full resolution to the caller. The output is what that would read: the tile and
/// twice the radius around it, or with a single scale all pixels of the input.
class VYK_API PartialMGFFilter : public MGFFilterBase
{
public:
    PartialMGFFilter(const Parameters& parameters, const Size& size);
    PartialMGFFilter(const PartialMGFFilter&) = default;
    ~PartialMGFFilter() override;

    bool Apply(const VYKImage& input, const VYKImage& guide, const std::vector<Rect>& inRois,
               const std::vector<Rect>& outRois, VYKImage& output) const;
};

/// For the coarsest scale all tiles share means of the lowest size, as GuidedFilterExecuteOnlyMeans makes
/// them.
class VYK_API ApproxMGFFilter : public MGFFilterBase
{
public:
    ApproxMGFFilter(const Parameters& parameters, const Size& size, const Size& lowestSize);
    ApproxMGFFilter(const ApproxMGFFilter&) = default;
    ~ApproxMGFFilter() override;

    bool Apply(const VYKImage& input, const VYKImage& guide, const VYKImage& meanAFullscale,
               const VYKImage& meanBFullscale, const std::vector<Rect>& inRois,
               const std::vector<Rect>& outRois, VYKImage& output) const;
};

}  // namespace Vyk
