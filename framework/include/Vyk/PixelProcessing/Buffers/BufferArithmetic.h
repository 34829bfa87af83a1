#pragma once

#include <Vyk/Foundation/Export.h>

class ImageTools;
class VYKBuffer;
class VYKImage;
class VYKMemoryImage;

// Arithmetic on samples of 8 or 16 bits, which keeps to their range. The operands have one size and depth,
// and the output may be an input. Of a buffer the first plane counts; images have equally many planes. 16u
// and 16x samples are read as 16s, so they must stay below 32768. Wrong operands give false without a
// message.

VYK_API bool AbsoluteDifferenceBuffer(const ImageTools* tools, const VYKBuffer* in1, const VYKBuffer* in2,
                                      VYKBuffer* out);
VYK_API bool AbsoluteDifferenceImage(const ImageTools* tools, const VYKImage* in1, const VYKImage* in2,
                                     VYKImage* out);
VYK_API bool AddBuffer(const ImageTools* tools, const VYKBuffer* in1, const VYKBuffer* in2, VYKBuffer* out);
VYK_API bool AddImage(const ImageTools* tools, const VYKImage* in1, const VYKImage* in2, VYKImage* out);
VYK_API bool SubstractBuffer(const ImageTools* tools, const VYKBuffer* in1, const VYKBuffer* in2,
                             VYKBuffer* out);
VYK_API bool SubstractImage(const ImageTools* tools, const VYKImage* in1, const VYKImage* in2, VYKImage* out);

/// The output has 16 bits, also for inputs of 8.
VYK_API bool SubstractImage_To16s(const ImageTools* tools, const VYKImage* in1, const VYKImage* in2,
                                  VYKImage* out);

// The result is divided by 2 to the power of scaleShift, as the tools do it; it is rounded where the constant
// is too large for them. Arrays have a number for each plane.

VYK_API bool OffsetBuffer(const ImageTools* tools, const VYKBuffer* in, VYKBuffer* out, int offset,
                          unsigned int scaleShift);
VYK_API bool OffsetBufferInPlace(const ImageTools* tools, VYKBuffer* buffer, int offset,
                                 unsigned int scaleShift);
VYK_API bool OffsetImage(const ImageTools* tools, const VYKMemoryImage* in, VYKMemoryImage* out, int offset,
                         unsigned int scaleShift);
VYK_API bool OffsetImage(const ImageTools* tools, const VYKMemoryImage* in, VYKMemoryImage* out,
                         const int* offsets, unsigned int scaleShift);
VYK_API bool OffsetImageInPlace(const ImageTools* tools, VYKImage* image, int offset,
                                unsigned int scaleShift);
VYK_API bool OffsetImageInPlace(const ImageTools* tools, VYKImage* image, const int* offsets,
                                unsigned int scaleShift);

// A factor for 8 bits must not be negative.

VYK_API bool ScaleBuffer(const ImageTools* tools, const VYKBuffer* in, VYKBuffer* out, int factor,
                         unsigned int scaleShift);
VYK_API bool ScaleImage(const ImageTools* tools, const VYKImage* in, VYKImage* out, const int* factors,
                        unsigned int scaleShift);
