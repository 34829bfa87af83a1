#pragma once

#include <Vyk/Foundation/Export.h>
#include <Vyk/PixelProcessing/ImageTools/ImageTools.h>

class VYKBuffer;
class VYKImage;

// The filters of the image tools over windows of size x size pixels, for planes that are not interlaced. The
// output is another buffer of the same depth and may be larger. 16u and 16x samples are read as 16s, so they
// must stay below 32768; 16f and 32s are refused, and 32f has no gradient and no median.

// The first plane.

VYK_API bool ApplyFilterBuffer(const ImageTools* tools, const VYKBuffer* input, VYKBuffer* output,
                               ImageTools::FilterType type, int size);
VYK_API bool MinFilterBuffer(const ImageTools* tools, const VYKBuffer* input, VYKBuffer* output, int size);
VYK_API bool MaxFilterBuffer(const ImageTools* tools, const VYKBuffer* input, VYKBuffer* output, int size);
VYK_API bool MeanFilterBuffer(const ImageTools* tools, const VYKBuffer* input, VYKBuffer* output, int size);
VYK_API bool GradientFilterBuffer(const ImageTools* tools, const VYKBuffer* input, VYKBuffer* output,
                                  int size);
VYK_API bool MedianFilterBuffer(const ImageTools* tools, const VYKBuffer* input, VYKBuffer* output, int size);

// All planes.

VYK_API bool MinFilterImage(const ImageTools* tools, const VYKImage* input, VYKImage* output, int size);
VYK_API bool MaxFilterImage(const ImageTools* tools, const VYKImage* input, VYKImage* output, int size);
VYK_API bool MeanFilterImage(const ImageTools* tools, const VYKImage* input, VYKImage* output, int size);
VYK_API bool GradientFilterImage(const ImageTools* tools, const VYKImage* input, VYKImage* output, int size);
VYK_API bool MedianFilterImage(const ImageTools* tools, const VYKImage* input, VYKImage* output, int size);
