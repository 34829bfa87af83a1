#pragma once

#include <Vyk/Foundation/Geometry/Rect.h>
#include <Vyk/Foundation/Samples/SampleFormat.h>

#include "PixelProcessing/PlaneAddress.h"
#include "PixelProcessing/Resize/ResamplingWeights.h"

namespace Vyk
{

/// Resizes planes, in parts if need be: a pixel depends on its place in the whole image, not on the part.
class Resampler
{
public:
    /// Neither size may be empty.
    Resampler(const Size& input, const Size& output, ResamplingKernel kernel, bool antialiasing);

    /// The part of the input that a part of the output is made from.
    Rect GetInputRegion(const Rect& outputRegion) const;

    /// Writes a part of the output. Of the input only the region above is read.
    void Resize(SampleType type, const SourcePlane& input, const TargetPlane& output,
                const Rect& outputRegion) const;

    /// Whether pixels are sums of their neighbours in the input.
    bool MixesPixels() const { return !columns_.weights.empty() && !isHalving_; }

    /// Resizes two planes that differ, in 16s, and adds to the first what the original has more than the
    /// second one. For those that mix pixels.
    void ResizeWithDetail(const SourcePlane& input, const SourcePlane& coarser, const SourcePlane& original,
                          const TargetPlane& output, const Rect& outputRegion) const;

private:
    ResamplingWeights columns_;
    ResamplingWeights rows_;
    bool isHalving_;   ///< each pixel is the mean of four
    bool isDoubling_;  ///< in width
};

}  // namespace Vyk
