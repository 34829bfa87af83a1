#pragma once

#include <Vyk/Foundation/Export.h>

#include <vector>

class ImageTools;
class VYKBuffer;
class VYKImage;

// Mix two images of 8 or 16 bits into a third of that depth, which may be one of them.

// (in1 * factor1 + in2 * factor2) >> shift, rounded and kept between low and high, for images of one size.
// The sum must fit an int.

/// An input of one plane serves all planes of the output. The bounds must fit the samples.
VYK_API bool BlendConstantFactorBuffer(const ImageTools* tools, const VYKImage* in1, const VYKImage* in2,
                                       VYKImage* out, int factor1, int factor2, unsigned int shift, int low,
                                       int high);

/// With factors for each plane. One that is taken from a single input is copied without regard to the bounds.
VYK_API bool BlendConstantFactorImage(const ImageTools* tools, const VYKImage& in1, const VYKImage& in2,
                                      const std::vector<int>& factors1, const std::vector<int>& factors2,
                                      unsigned int shift, int low, int high, VYKImage& out);

// The first plane of in2 shows through where alpha, of 8 bits, is low; without alpha in2 is copied. Alpha and
// the output may be larger than the inputs. 16u and 16x samples are read as 16s, so they must stay below
// 32768.

VYK_API bool BlendFilterBuffer8u(const ImageTools* tools, const VYKBuffer* in1, const VYKBuffer* in2,
                                 const VYKBuffer* alpha, VYKBuffer* out);
VYK_API bool BlendFilterBuffer16s(const ImageTools* tools, const VYKBuffer* in1, const VYKBuffer* in2,
                                  const VYKBuffer* alpha, VYKBuffer* out);
