#pragma once

#include <Vyk/Foundation/Export.h>

class ImageTools;
class VYKImage;

// Mix three planes of 8 or 16 bits into those of an image of that depth, which may be larger. Each row of the
// matrix makes one plane; the sums are divided by 2 to the power of scaleShift. 16u and 16x samples are read
// as 16s, so they must stay below 32768.

VYK_API bool ApplyMatrixImage(const ImageTools* tools, const VYKImage* in, VYKImage* out,
                              const int matrix[3][3], unsigned int scaleShift);

/// Results between low and high are replaced by the samples of the table, of which the first stands for low.
VYK_API bool ApplyMatrixLUTImage(const ImageTools* tools, const VYKImage* in, VYKImage* out,
                                 const int matrix[3][3], unsigned int scaleShift, const void* lut, int low,
                                 int high);
