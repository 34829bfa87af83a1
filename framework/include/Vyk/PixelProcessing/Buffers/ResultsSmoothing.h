#pragma once

#include <Vyk/Foundation/Export.h>

class ImageTools;
class VYKImage;

// Smooth what a step of processing has changed, and not the image itself. The images have one size, equally
// many planes, and 8 or 16 bits. 16u and 16x samples are read as 16s, so they must stay below 32768.

/// reference + median(result - reference)
VYK_API bool ResultsSmoothing(const ImageTools* tools, const VYKImage* reference, const VYKImage* result,
                              VYKImage* output, int medianSize);

/// The same with the median of the reference.
VYK_API bool ResultsSmoothing(const ImageTools* tools, const VYKImage* reference, const VYKImage* result,
                              VYKImage* output, int referenceMedianSize, int medianSize);
