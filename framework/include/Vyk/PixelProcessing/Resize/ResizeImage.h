#pragma once

#include <Vyk/PixelProcessing/ImageTools/ImageTools.h>

class VYKBuffer;
class VYKImage;
class VYKImageInfo;

namespace Vyk
{
class PixelData;
}

struct ResizeImagePreparedData;
struct RescaleImagePreparedData;

// Resize whole images, or parts of them: prepare once, ask which part of the input a part of the output
// needs, then make that part. Input and output have the same layout and samples of the same size.

VYK_API bool ResizeImage(const ImageTools* tools, const VYKImage* input, VYKImage* output,
                         ImageTools::InterpolationType interpolation,
                         ImageTools::AntialiasingType antialiasing);

VYK_API bool PrepareResizeImageROI(const ImageTools* tools, const VYKImageInfo& input,
                                   const VYKImageInfo& output, ImageTools::InterpolationType interpolation,
                                   ImageTools::AntialiasingType antialiasing,
                                   std::shared_ptr<const ResizeImagePreparedData>& prepared);
VYK_API bool ComputeResizeImageInputROI(const Vyk::Rect& outputROI, const ResizeImagePreparedData& prepared,
                                        Vyk::Rect& inputROI);
VYK_API bool ResizeImageROI(const VYKImage* input, VYKImage* output, const Vyk::Rect& outputROI,
                            const ResizeImagePreparedData& prepared);

// The same, but a strong reduction first averages blocks of pixels.

VYK_API bool RescaleImage(const ImageTools& tools, const VYKImage& input, VYKImage& output,
                          ImageTools::InterpolationType interpolation);
VYK_API bool RescaleImage(const ImageTools& tools, const Vyk::PixelData& input, Vyk::PixelData& output,
                          ImageTools::InterpolationType interpolation);

VYK_API bool PrepareRescaleImageROI(const ImageTools& tools, const VYKImageInfo& input,
                                    const VYKImageInfo& output, ImageTools::InterpolationType interpolation,
                                    std::shared_ptr<const RescaleImagePreparedData>& prepared);
VYK_API bool ComputeRescaleImageInputROI(const Vyk::Rect& outputROI, const RescaleImagePreparedData& prepared,
                                         Vyk::Rect& inputROI);
VYK_API bool RescaleImageROI(const VYKImage& input, VYKImage& output, const Vyk::Rect& outputROI,
                             const RescaleImagePreparedData& prepared);

// Halve the mosaic of a sensor, with 16-bit samples. Its new size is even.

VYK_API bool ResizeBayerBuffer(const ImageTools* tools, const VYKBuffer* input, VYKBuffer* output);
VYK_API bool ResizeBayerImage(const ImageTools* tools, const VYKImage* input, VYKImage* output);
