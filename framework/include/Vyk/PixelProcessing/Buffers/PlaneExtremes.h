#pragma once

#include <Vyk/Foundation/Export.h>
#include <Vyk/PixelProcessing/Buffers/VYKPixelGeneric.h>

#include <cstdint>

class ImageTools;
class VYKBuffer;
class VYKImage;

// No pointer may be null. An output has the depth of the input and may be larger.

// The first plane of the output gets the largest or the smallest sample of each pixel's planes. Only the
// minimum takes 32-bit samples.

VYK_API bool MaxAllBuffersImage(const ImageTools* tools, const VYKImage* input, VYKImage* output);
VYK_API bool MinAllBuffersImage(const ImageTools* tools, const VYKImage* input, VYKImage* output);

/// The largest sample of all planes, which hold integers of 8 or 16 bits. The result keeps to the levels from
/// 0 to 32767.
VYK_API bool MaxPixelsImage(const ImageTools* tools, const VYKImage* input, VYKPixelGeneric* max);

/// The same for 16 bits, as a plain number.
VYK_API bool MaxPixelsImage16s(const ImageTools* tools, const VYKImage* input, std::int16_t* max);

/// The smaller sample of two planes of one size.
VYK_API bool MinBuffer8u(const ImageTools* tools, const VYKBuffer* a, const VYKBuffer* b, VYKBuffer* output);
