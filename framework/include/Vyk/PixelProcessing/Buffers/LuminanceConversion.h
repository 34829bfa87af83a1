#pragma once

#include <Vyk/Foundation/Export.h>

class ImageTools;
class VYKBuffer;
class VYKImage;

// One plane from red, green and blue, which have one size. The output has their depth and may be larger. No
// argument may be null. An image with fewer than three planes has its first plane copied into an output of
// the same type and size.

// (76 red + 150 green + 29 blue) >> 8. The three planes have the same row step.

VYK_API bool RGB2YConversionBuffer8u(const ImageTools* tools, const VYKBuffer* red, const VYKBuffer* green,
                                     const VYKBuffer* blue, VYKBuffer* output);
VYK_API bool RGB2YConversionImage8u(const ImageTools* tools, const VYKImage* input, VYKBuffer* output);

// The weighted sum, shifted right and kept to the range of the output. The 8-bit planes have the same row
// step; the 16-bit planes are all 16s, or all unsigned.

VYK_API bool RGB2YConversionBufferEx8u(const ImageTools* tools, const VYKBuffer* red, const VYKBuffer* green,
                                       const VYKBuffer* blue, VYKBuffer* output, int redWeight,
                                       int greenWeight, int blueWeight, int shift);
VYK_API bool RGB2YConversionBufferEx16s(const ImageTools* tools, const VYKBuffer* red, const VYKBuffer* green,
                                        const VYKBuffer* blue, VYKBuffer* output, int redWeight,
                                        int greenWeight, int blueWeight, int shift);
VYK_API bool RGB2YConversionImageEx8u(const ImageTools* tools, const VYKImage* input, VYKBuffer* output,
                                      int redWeight, int greenWeight, int blueWeight, int shift);
VYK_API bool RGB2YConversionImageEx16s(const ImageTools* tools, const VYKImage* input, VYKBuffer* output,
                                       int redWeight, int greenWeight, int blueWeight, int shift);

// For 8 and 16 bits.

VYK_API bool RGB2YConversionImage(const ImageTools* tools, const VYKImage* input, VYKBuffer* output);
VYK_API bool RGB2AverageConversionImage(const ImageTools* tools, const VYKImage* input, VYKBuffer* output);
