#pragma once

#include "PixelProcessing/ImageTools/PlanePair.h"

namespace Vyk
{

/// Writes the median of each square window that lies in the plane to its centre, or to the left and above of
/// it. Of an even number of samples, that is the greater one in the middle.
void WriteWindowMedians(const PlanePair<std::uint8_t>& planes, int size);
void WriteWindowMedians(const PlanePair<std::int16_t>& planes, int size);

}  // namespace Vyk
