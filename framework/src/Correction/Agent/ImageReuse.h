#pragma once

#include <Vyk/Core/CStyle/VYKImage.h>

/// Whether the memory of the image serves for the description too.
inline bool CanReuse(const VYKImage& image, const VYKImageInfo& info)
{
    return image.HasMemoryBuffers() && image.GetSize() == info.GetSize() &&
           image.GetSampleLayout() == info.GetSampleLayout() &&
           image.GetChannelBitCount() == info.GetChannelBitCount();
}
