#pragma once

#include <Vyk/PixelProcessing/Operations/BordersManagementMode.h>

namespace Vyk
{

class PixelData;

/// Writes the next pixel in a direction minus the pixel itself. At the edge the difference is 0 with
/// replicateEdgesBorder, and the next pixel that on the opposite side with loopImage. Planar images, from 8u
/// or 16s to 16s or 32f, or from 32f to 32f.
VYK_API bool ComputeGradient(SpatialDirection direction, BordersManagementMode behavior,
                             const PixelData& input, PixelData& diff);

}  // namespace Vyk
