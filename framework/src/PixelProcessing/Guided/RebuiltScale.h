#pragma once

#include <Vyk/Core/CStyle/VYKImage.h>

#include "PixelProcessing/PlaneAddress.h"

struct RescaleImagePreparedData;

namespace Vyk
{

class Resampler;

/// A scale in 16s after the next coarser one was filtered: that result, with the detail that only this scale
/// has. Its rows are made in bands that stay in the cache, so it needs no memory of its size.
class RebuiltScale
{
public:
    /// The coarser scale is given as it was and as it is now. The step leads up from it.
    RebuiltScale(const VYKImage& original, const VYKImage& coarser, const VYKImage& filtered,
                 const RescaleImagePreparedData& step, const Rect& rect);

    /// Tells its type, size and rectangle, but has no pixels.
    const VYKImage& GetInfo() const { return info_; }

    /// Whether the others have all pixels that it is made of, and no memory was missing so far.
    bool IsValid() const { return isValid_; }

    /// Makes the pixels of a row in the rectangle. They stay until the next one is asked for.
    const std::int16_t* GetRow(int y);

    /// Writes the rectangle of an image that has these pixels only. It may lie in the memory of the original.
    void CopyTo(VYKImage& image);

private:
    void MakeBand(int top);
    bool MakeBandInSteps(const Rect& rect);

    const VYKImage& original_;
    const VYKImage& coarser_;
    const VYKImage& filtered_;
    const RescaleImagePreparedData& step_;
    const Resampler* mixer_;  ///< which does the step and the rest at once, or null
    VYKImage info_;
    std::unique_ptr<VYKImage> band_;
    TargetPlane made_{};  ///< that of the band
    bool isValid_;
};

}  // namespace Vyk
