#pragma once

#include <Vyk/Foundation/Export.h>

namespace Vyk
{

class PixelData;

namespace ip_cpp
{

/// Hue, lightness and saturation, each over the whole range of the type: 8u or 16s planes.
VYK_API bool RGB2HLS(const PixelData& input, PixelData& output);

/// Hue, saturation and value: 8u planes.
VYK_API bool RGB2HSV(const PixelData& input, PixelData& output);

// Into 8u planes or pixels from 8u, 16s or 32f ones.

/// Video range: Y from 16 to 235, Cb and Cr around 128.
VYK_API bool RGB2YCbCr(const PixelData& input, PixelData& output);
VYK_API bool RGB2YUV(const PixelData& input, PixelData& output);

}  // namespace ip_cpp

namespace ip_ipp
{

VYK_API bool RGB2HLS(const PixelData& input, PixelData& output);
VYK_API bool RGB2HSV(const PixelData& input, PixelData& output);
VYK_API bool RGB2YCbCr(const PixelData& input, PixelData& output);
VYK_API bool RGB2YUV(const PixelData& input, PixelData& output);

}  // namespace ip_ipp

/// The mean of the three channels, and how far blue and red lie from green: 8u or 16s.
VYK_API bool RGB2IQbQr(const PixelData& input, PixelData& output);

}  // namespace Vyk
