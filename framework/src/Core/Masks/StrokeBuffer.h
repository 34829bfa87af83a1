#pragma once

#include <Vyk/Core/Pixels/PixelData.h>

namespace Vyk
{

/// Collects the stamps of one stroke before they go into the mask.
class StrokeBuffer
{
public:
    /// The rectangle is the part of the image that has pixels.
    explicit StrokeBuffer(const Rect& rect);

    bool IsValid() const { return !pixels_.IsInvalid(); }

    /// The centre is a position in the image.
    void Stamp(const PixelData& stamp, const Point2D_T<float>& center);

    /// Adds the stroke to the mask and starts anew.
    void MoveTo(PixelData& mask, float opacity);

private:
    Point2D_T<int> origin_;
    PixelData pixels_;
    Rect painted_;  ///< everything else is 0
};

}  // namespace Vyk
