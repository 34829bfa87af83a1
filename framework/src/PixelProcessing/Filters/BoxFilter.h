#pragma once

#include <Vyk/PixelProcessing/Operations/BordersManagementMode.h>

namespace Vyk
{

class PixelData;
class Size;

/// Writes the rounded mean of each window, which is centred or reaches one pixel further to the right and
/// down, into another image. For mirrorBorder and replicateEdgesBorder.
bool FilterBox(const PixelData& input, const Size& maskSize, PixelData& output, BordersManagementMode mode);

/// The same for the borders of ConvolvePlanes. The windows of even size reach further to the left and up.
bool FilterBoxLikeConvolution(const PixelData& input, const Size& maskSize, PixelData& output,
                              BordersManagementMode mode);

}  // namespace Vyk
