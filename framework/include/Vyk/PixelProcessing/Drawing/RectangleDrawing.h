#pragma once

#include <Vyk/Foundation/Export.h>
#include <Vyk/Foundation/Samples/SampleFormat.h>

#include <initializer_list>
#include <vector>

namespace Vyk
{

class PixelData;
class Rect;

// Paint the part of a rectangle that lies in the image. The colour has a number for each channel, in the
// order in which the layout stores them. Numbers are those of the samples, except that 1.0 is the full scale
// of 16x.

VYK_API bool DrawFilledRect(PixelData& pixels, const Rect& rect, const std::vector<int>& color);
VYK_API bool DrawFilledRect(PixelData& pixels, const Rect& rect, const std::vector<float>& color);
VYK_API bool DrawFilledRect(PixelData& pixels, const Rect& rect, const std::initializer_list<int>& color);
VYK_API bool DrawFilledRect(PixelData& pixels, const Rect& rect, const std::initializer_list<float>& color);

// Paint the border only, on the inside of the rectangle.

VYK_API bool DrawOutlinedRect(PixelData& pixels, const Rect& rect, const std::vector<int>& color,
                              int thickness);
VYK_API bool DrawOutlinedRect(PixelData& pixels, const Rect& rect, const std::vector<float>& color,
                              int thickness);
VYK_API bool DrawOutlinedRect(PixelData& pixels, const Rect& rect, const std::initializer_list<int>& color,
                              int thickness);
VYK_API bool DrawOutlinedRect(PixelData& pixels, const Rect& rect, const std::initializer_list<float>& color,
                              int thickness);

namespace Draw
{

/// For images of three channels; float types get the numbers of the integer type of their size.
VYK_API std::vector<float> Red(SampleType type);

}  // namespace Draw

}  // namespace Vyk
