#pragma once

#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/PixelProcessing/Resize/ResizeImage.h>

namespace Vyk
{

/// An image of a scale's size with pixels in a rectangle only, or null.
inline std::unique_ptr<VYKImageLocal> CreateLevel(const Size& size, const Rect& rect)
{
    auto level = std::make_unique<VYKImageLocal>();
    if (!VYKImage_Create(level.get(), size, kSampleType16s, kSampleLayoutY, &rect, "")) return nullptr;
    return level;
}

inline bool RescaleLevel(const VYKImage& from, VYKImage& to)
{
    return RescaleImage(*GetImageToolsInstance(), from, to, ImageTools::InterpolationType::Linear);
}

}  // namespace Vyk
