#pragma once

#include <Vyk/Foundation/Export.h>

class VYKImage;

namespace Vyk
{
class Rect;
class Size;
}  // namespace Vyk

// Reduce images by the means of blocks of pixels. The output has its size and format already; its samples may
// have 8 instead of 16 bits or the reverse. A centre-weighted mean counts the pixel in the centre of the
// block as much as all others together.

/// For an input that is larger by a power of two, but for pixels that are left over at its end.
VYK_API bool HalfSubSampling_Mean(const VYKImage* input, VYKImage* output);
VYK_API bool HalfSubSampling_Mean_Interlace(const VYKImage* input, VYKImage* output);

VYK_API bool SubSampling_Mean(const VYKImage* input, VYKImage* output, bool centreWeighted);

/// Writes a part of the output. The input needs pixels in the rectangle that the next function tells.
VYK_API bool SubSampling_Mean(const VYKImage* input, VYKImage* output, const Vyk::Rect& outputROI,
                              bool centreWeighted);
VYK_API bool ComputeSubSamplingMeanInputROI(const Vyk::Size& inputSize, const Vyk::Size& outputSize,
                                            const Vyk::Rect& outputROI, Vyk::Rect& inputROI);

/// For the mosaic of a sensor: averages pixels of the same colour.
VYK_API bool SubSampling_Mean_Interlace(const VYKImage* input, VYKImage* output, bool centreWeighted);
