#pragma once

#include <Vyk/Foundation/Export.h>

namespace Vyk
{

class PixelData;

// Images are of type 32f and layout Y.

/// Sharpens edges: each pass moves every pixel away from its neighbours' mean, by the step times the slope.
/// The last argument has no effect.
VYK_API bool ApplyShockFilter(const PixelData& input, PixelData& output, int passes, float step,
                              float unused);

/// Writes 1 where a pixel is below the mean of its neighbours, -1 where it is above, and 0 on the outermost
/// pixels.
VYK_API bool ComputeLaplacianSign(const PixelData& input, PixelData& output);

/// Writes the slope at each pixel, taking the flatter side in each direction.
VYK_API bool ComputeNormXY(const PixelData& input, PixelData& output);

}  // namespace Vyk
