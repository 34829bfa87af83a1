#pragma once

#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Pixels/PixelData.h>

namespace Vyk
{

// The results show the planes of the pixel data, which must outlive them.

VYK_API VYKImage WrapPixelDataInVYKImage(PixelData& pixelData);
VYK_API const VYKImage WrapPixelDataInVYKImage(const PixelData& pixelData);
VYK_API VYKMemoryImage WrapPixelDataInVYKMemoryImage(PixelData& pixelData);
VYK_API const VYKMemoryImage WrapPixelDataInVYKMemoryImage(const PixelData& pixelData);

/// The pixel data as the rectangle of a larger image.
VYK_API const VYKImage WrapPixelDataInVirtualFullResVYKImage(const PixelData& pixelData,
                                                             const Rect& fullResolutionRect);

}  // namespace Vyk
