#pragma once

#include <Vyk/Foundation/Export.h>
#include <Vyk/Foundation/Geometry/Rect.h>

#include <initializer_list>
#include <vector>

namespace Vyk
{

class PixelData;

// The ends may lie anywhere; what leaves the image is cut off. Colours as in RectangleDrawing.h.

// Paint a line that is one pixel wide, with both of its ends.

VYK_API bool DrawLine(PixelData& pixels, const Point2D_T<int>& start, const Point2D_T<int>& end,
                      const std::vector<int>& color);
VYK_API bool DrawLine(PixelData& pixels, const Point2D_T<int>& start, const Point2D_T<int>& end,
                      const std::vector<float>& color);
VYK_API bool DrawLine(PixelData& pixels, const Point2D_T<int>& start, const Point2D_T<int>& end,
                      const std::initializer_list<int>& color);
VYK_API bool DrawLine(PixelData& pixels, const Point2D_T<int>& start, const Point2D_T<int>& end,
                      const std::initializer_list<float>& color);

// Paint the pixels that are no farther than the radius from the line, in a Y or RGB_Planar image. The radius
// 0 paints nothing.

VYK_API bool DrawSegment(PixelData& pixels, const Point2D_T<int>& start, const Point2D_T<int>& end,
                         float radius, const std::vector<int>& color);
VYK_API bool DrawSegment(PixelData& pixels, const Point2D_T<int>& start, const Point2D_T<int>& end,
                         float radius, const std::vector<float>& color);
VYK_API bool DrawSegment(PixelData& pixels, const Point2D_T<int>& start, const Point2D_T<int>& end,
                         float radius, const std::initializer_list<int>& color);
VYK_API bool DrawSegment(PixelData& pixels, const Point2D_T<int>& start, const Point2D_T<int>& end,
                         float radius, const std::initializer_list<float>& color);

}  // namespace Vyk
