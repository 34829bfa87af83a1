#include <Vyk/PixelProcessing/Drawing/LineDrawing.h>
#include <Vyk/PixelProcessing/Drawing/RectangleDrawing.h>

#include "Foundation/Samples/SampleDispatch.h"
#include "PixelProcessing/Drawing/Painter.h"

#include <algorithm>
#include <cstdlib>

namespace Vyk
{

namespace
{

using Point = Point2D_T<int>;

/// The edges of the image that a point lies beyond.
enum Beyond
{
    kBottom = 1,
    kTop = 2,
    kLeft = 4,
    kRight = 8,
};

int FindEdges(const Point& point, const Point& last)
{
    return (point.y > last.y ? kBottom : 0) | (point.y < 0 ? kTop : 0) | (point.x > last.x ? kRight : 0) |
           (point.x < 0 ? kLeft : 0);
}

/// Where the line from (a0, b0) to (a1, b1) reaches a. The product of two differences can have 65 bits.
int FindCrossing(__int128 a0, __int128 b0, int a1, int b1, int a)
{
    return static_cast<int>(b0 + (b1 - b0) * (a - a0) / (a1 - a0));
}

/// Moves the ends along the line into the image. False when it misses the image.
bool ClipLineToImage(const Size& size, Point& start, Point& end)
{
    const Point last{size.GetWidth() - 1, size.GetHeight() - 1};
    while (true)
    {
        const int startEdges = FindEdges(start, last), endEdges = FindEdges(end, last);
        if (startEdges & endEdges) return false;
        const int edges = startEdges ? startEdges : endEdges;
        if (!edges) return true;
        Point& moved = startEdges ? start : end;
        if (edges & (kBottom | kTop))
        {
            const int y = edges & kBottom ? last.y : 0;
            moved = {FindCrossing(start.y, start.x, end.y, end.x, y), y};
        }
        else
        {
            const int x = edges & kRight ? last.x : 0;
            moved = {x, FindCrossing(start.x, start.y, end.x, end.y, x)};
        }
    }
}

/// Takes a step in the longer direction for each pixel, and one in the other when it is overdue.
void StepAlongLine(const Painter& painter, const Point& start, const Point& end)
{
    const int dx = std::abs(end.x - start.x), dy = std::abs(end.y - start.y);
    const int stepX = start.x <= end.x ? 1 : -1, stepY = start.y <= end.y ? 1 : -1;
    const std::int64_t longer = std::max(dx, dy), shorter = std::min(dx, dy);
    std::int64_t overdue = 2 * shorter - longer;
    Point point = start;
    for (std::int64_t i = 0; i <= longer; ++i)
    {
        painter.Fill({point, {1, 1}});
        const bool diagonal = overdue > 0;
        if (diagonal || dx >= dy) point.x += stepX;
        if (diagonal || dx < dy) point.y += stepY;
        overdue += 2 * (diagonal ? shorter - longer : shorter);
    }
}

template <class Number>
bool PaintLine(PixelData& pixels, Point start, Point end, const std::vector<Number>& color)
{
    if (start.x == end.x || start.y == end.y)
    {
        // The whole length need not fit into a rectangle.
        const bool visible = ClipLineToImage(pixels.Size(), start, end);
        return DrawFilledRect(pixels, visible ? Rect::FromPoints(start, end) : Rect(), color);
    }
    if (!IsKnownType(pixels.SampleType())) return false;
    if (!HasAllChannels(color, pixels))
        return FailFmt("{}: not enough colors", "`anonymous-namespace'::DrawClippedLine_T");
    if (ClipLineToImage(pixels.Size(), start, end)) StepAlongLine(Painter(pixels, color), start, end);
    return true;
}

}  // namespace

bool DrawLine(PixelData& pixels, const Point2D_T<int>& start, const Point2D_T<int>& end,
              const std::vector<int>& color)
{
    return PaintLine(pixels, start, end, color);
}

bool DrawLine(PixelData& pixels, const Point2D_T<int>& start, const Point2D_T<int>& end,
              const std::vector<float>& color)
{
    return PaintLine(pixels, start, end, color);
}

bool DrawLine(PixelData& pixels, const Point2D_T<int>& start, const Point2D_T<int>& end,
              const std::initializer_list<int>& color)
{
    return PaintLine(pixels, start, end, std::vector(color));
}

bool DrawLine(PixelData& pixels, const Point2D_T<int>& start, const Point2D_T<int>& end,
              const std::initializer_list<float>& color)
{
    return PaintLine(pixels, start, end, std::vector(color));
}

}  // namespace Vyk
