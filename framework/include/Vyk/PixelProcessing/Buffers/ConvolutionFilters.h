#pragma once

#include <Vyk/PixelProcessing/Buffers/VYKConvolutionKernel.h>

class ImageTools;
class VYKBuffer;
class VYKImage;

namespace Vyk
{
struct ConvolutionKernel;
}

// The convolutions of the image tools, for planes of 8 or 16 bits that are not interlaced. All operands have
// one depth and memory of their own. 16u and 16x samples are read as 16s, so they must stay below 32768. Of a
// buffer, the first plane is filtered.

// The output and the temporary buffer may be larger than the input. Without a kernel, the input is copied
// into an output of its own type and size.

VYK_API bool ConvolutionFilterBuffer(const ImageTools* tools, const VYKBuffer* input, VYKBuffer* output,
                                     const Vyk::ConvolutionKernel& kernel);
VYK_API bool ConvolutionFilterBuffer(const ImageTools* tools, const VYKBuffer* input, VYKBuffer* output,
                                     const VYKConvolutionKernel* kernel);

/// One kernel after the other. The output may be the input; that, or a second kernel, needs the temporary
/// buffer.
VYK_API bool ConvolutionFilterExBuffer(const ImageTools* tools, const VYKBuffer* input, VYKBuffer* output,
                                       VYKBuffer* temp, const VYKConvolutionKernel* kernels,
                                       unsigned int count);

// Bit i of the mask selects plane i; the other planes are copied.

VYK_API bool ConvolutionFilterImage(const ImageTools* tools, const VYKImage* input, VYKImage* output,
                                    const VYKConvolutionKernel* kernel, int planeMask);
VYK_API bool ConvolutionFilterExImage(const ImageTools* tools, const VYKImage* input, VYKImage* output,
                                      VYKBuffer* temp, const VYKConvolutionKernel* kernels,
                                      unsigned int count, int planeMask);

// Convolve again and again, and mirror the inside into the bands along the edges each time. All operands have
// one size. A pass of the conditional forms only raises (Max) or only lowers (Min) samples.

VYK_API bool ConvolutionIterBuffer(const ImageTools* tools, const VYKBuffer* input, VYKBuffer* temp,
                                   VYKBuffer* output, const VYKConvolutionKernel* kernel, int iterations);
VYK_API bool ConvolutionCondMaxBuffer(const ImageTools* tools, const VYKBuffer* input, VYKBuffer* temp,
                                      VYKBuffer* output, const VYKConvolutionKernel* kernel, int iterations);
VYK_API bool ConvolutionCondMinBuffer(const ImageTools* tools, const VYKBuffer* input, VYKBuffer* temp,
                                      VYKBuffer* output, const VYKConvolutionKernel* kernel, int iterations);
VYK_API bool ConvolutionIterImage(const ImageTools* tools, const VYKImage* input, VYKBuffer* temp,
                                  VYKImage* output, const VYKConvolutionKernel* kernel, int iterations);
VYK_API bool ConvolutionCondMaxImage(const ImageTools* tools, const VYKImage* input, VYKBuffer* temp,
                                     VYKImage* output, const VYKConvolutionKernel* kernel, int iterations);
VYK_API bool ConvolutionCondMinImage(const ImageTools* tools, const VYKImage* input, VYKBuffer* temp,
                                     VYKImage* output, const VYKConvolutionKernel* kernel, int iterations);
