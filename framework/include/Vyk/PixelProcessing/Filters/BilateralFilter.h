#pragma once

#include <Vyk/PixelProcessing/Operations/BordersManagementMode.h>

namespace Vyk
{

class PixelData;

/// Smooths an image of type 32f and layout Y but keeps its edges: a neighbour counts less the further away it
/// is and the more its value differs. The kernel size is odd and at most 11; the border mirrorBorder,
/// replicateEdgesBorder or zeroPadding.
VYK_API bool ApplyBilateralFilter(const PixelData& input, PixelData& output, int kernelSize,
                                  float spatialSigma, float rangeSigma, BordersManagementMode mode);

}  // namespace Vyk
