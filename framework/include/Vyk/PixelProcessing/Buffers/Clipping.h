#pragma once

#include <Vyk/Foundation/Export.h>

class VYKBuffer;
class VYKImage;

// Show where an image of 8 or 16 bits is clipped. The images of a call have one size. Thresholds that are
// floats are fractions of full scale, which is 255 or 32767.

// Samples of all planes become full scale above the threshold, or from it on, and else 0.

VYK_API bool ClippingBuffer8u(const VYKBuffer* in, VYKBuffer* out, unsigned char threshold, bool inclusive);
VYK_API bool ClippingBuffer16s(const VYKBuffer* in, VYKBuffer* out, short threshold, bool inclusive);

/// A negative threshold stands for full scale when inclusive, and else for 0.
VYK_API bool ClippingBuffer(const VYKBuffer* in, VYKBuffer* out, bool inclusive, float threshold);

// The colour images below are RGB_Planar, BGRA_Interlaced or ARGB_Interlaced. Clipped are the samples up to
// low and from high on.

/// Copies the colours of an 8u or 16s image and inverts the clipped ones. Either threshold may be null.
VYK_API bool ClippingBuffer(const VYKImage* in, VYKImage* out, const float* low, const float* high);

/// Notes the clipped samples in the alpha of an 8u image. In BGRA, bits 1 to 3 stand for shadows of red,
/// green and blue; in ARGB, bits 2 to 0. The highlights lie four bits higher.
VYK_API bool ClippingBuffer_AlphaPack(const VYKImage* in, VYKImage* out, float low, float high);

/// Inverts the samples that are noted in the alpha of the mask.
VYK_API bool ClippingBuffer_AlphaMask(VYKImage* image, const VYKImage* mask, bool shadows, bool highlights);
