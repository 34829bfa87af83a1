#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>

class ImageTools;
class VYKBuffer;
class VYKImage;

// For samples of 8 or 16 bits, into a buffer of that depth, which may be the source. Numbers outside the
// range of the samples count as its ends, and low must not exceed high.

// Keep the samples of all planes between the bounds. The images have one size.

VYK_API bool SaturateBuffer(const ImageTools* tools, const VYKBuffer* src, VYKBuffer* dst, int low, int high);
VYK_API bool SaturateBufferInPlace(const ImageTools* tools, VYKBuffer* buffer, int low, int high);
VYK_API bool SaturateImage(const ImageTools* tools, const VYKImage* src, VYKImage* dst, int low, int high);
VYK_API bool SaturateImageInPlace(const ImageTools* tools, VYKImage* image, int low, int high);

// Tell the samples from low to high from the others. Of a buffer the first plane counts. The destination may
// be larger.

VYK_API bool ThresholdBuffer8u(const ImageTools* tools, const VYKBuffer* src, VYKBuffer* dst,
                               std::uint8_t low, std::uint8_t high, std::uint8_t outsideValue,
                               std::uint8_t insideValue);
VYK_API bool ThresholdBuffer(const ImageTools* tools, const VYKBuffer* src, VYKBuffer* dst, int low, int high,
                             int outsideValue, int insideValue);
VYK_API bool ThresholdImage(const ImageTools* tools, const VYKImage* src, VYKImage* dst, int low, int high,
                            int outsideValue, int insideValue);
