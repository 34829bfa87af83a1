#pragma once

#include <Vyk/Foundation/Export.h>

class ImageTools;
class VYKBuffer;
class VYKImage;

// Between samples of 8 bits and integers of 16 bits: full scale, which is 15 bits for 16s, stays full scale.
// The output has pixels wherever the input has, and may be larger. The tools must not be null. False for
// images that do not fit.

VYK_API bool ConvertBuffer16sTo8u(const ImageTools* tools, const VYKBuffer* input, VYKBuffer* output);
VYK_API bool ConvertBuffer8uTo16s(const ImageTools* tools, const VYKBuffer* input, VYKBuffer* output);
VYK_API bool ConvertImage16sTo8u(const ImageTools* tools, const VYKImage* input, VYKImage* output);
VYK_API bool ConvertImage8uTo16s(const ImageTools* tools, const VYKImage* input, VYKImage* output);

/// Converts to the depth that the input does not have.
VYK_API bool ConvertImage(const ImageTools* tools, const VYKImage* input, VYKImage* output);

// Change the samples of a 16-bit image in place: between the given number of bits, as sensors deliver them,
// and the 15 bits of 16s.

VYK_API bool ConvertBufferFromAnyTo16s(VYKBuffer& buffer, unsigned int bitCount);
VYK_API bool ConvertBufferFrom16sToAny(VYKBuffer& buffer, unsigned int bitCount);
