#pragma once

#include <Vyk/PixelProcessing/ImageTools/ImageTools.h>

#include "PixelProcessing/ImageTools/PlanePair.h"

namespace Vyk
{

/// What the ReMap functions of the image tools do, for 8u, 16s, 16u and 32f samples. An unknown interpolation
/// takes the nearest sample.
template <class T>
bool RemapPlane(const PlanePair<T>& planes, const SamplePlane<const float>& xMap,
                const SamplePlane<const float>& yMap, ImageTools::InterpolationType interpolation);

}  // namespace Vyk
