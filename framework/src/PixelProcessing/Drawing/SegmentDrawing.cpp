/*
 * Draws a line with round ends as a stack of horizontal runs of pixels. PaintSegment checks its
 * arguments, limits the rows to those the line can reach, and for each row lets FindColumns
 * estimate the columns, NarrowToNearPixels trim them to the radius and a Painter fill what is
 * left. The integer ends become doubles first and stay so until the ranges and distances are
 * turned into floats.
 */
#include <Vyk/PixelProcessing/Drawing/LineDrawing.h>

#include "Foundation/Log/FrameworkLog.h"
#include "PixelProcessing/Drawing/Painter.h"
#include "PixelProcessing/Drawing/SegmentRow.h"

namespace Vyk
{

namespace
{

/// Floats cannot tell where a line between far ends crosses the image.
using Point = Point2D_T<double>;

Point ToDouble(const Point2D_T<int>& point)
{
    return {static_cast<double>(point.x), static_cast<double>(point.y)};
}

PixelRange FindRange(double a, double b, float radius, int length)
{
    // Both ends of the range are held between 0 and length, so a line beside the image gives an
    // empty range instead of one outside it.
    return {static_cast<float>(a), static_cast<float>(b), radius, 0, length};
}

/// Only the part of the line that passes within the radius of a row counts for it, which spares a long sloped
/// line most of its bounding box.
PixelRange FindColumns(const Point& start, const Point& end, float radius, int y, int width)
{
    // A level line has no slope to divide by, and each of its rows can need its whole length.
    if (start.y == end.y) return FindRange(start.x, end.x, radius, width);
    const auto getX = [&](double row) {
        // The clamp keeps rows above or below the line at its nearer end, whichever way it runs.
        // For a line from (0, 0) to (100, 50) with radius 2, row 10 looks at rows 8 to 12, where x
        // is 16 to 24. FindRange widens this by the radius to columns 14 up to, but without, 27.
        return start.x + std::clamp((row - start.y) / (end.y - start.y), 0.0, 1.0) * (end.x - start.x);
    };
    return FindRange(getX(y - double{radius}), getX(y + double{radius}), radius, width);
}

template <class Number>
bool RefuseColor(const PixelData& pixels)
{
    // In the order of the sample types.
    constexpr const char* elements[] = {"unsigned char",    "short", "unsigned short", "struct VYKPixel16x",
                                        "class VYKFloat16", "int",   "float"};
    // The type is an index into elements, so a new sample type needs its entry at the same place
    // there.
    return FailFmt(
        "`anonymous-namespace'::DrawSegmentStructAux_T<{},{},{}>::Call: not enough color components",
        elements[pixels.SampleType() - kSampleType8u], std::is_integral_v<Number> ? "int" : "float",
        pixels.NumChannels());
}

template <class Number>
bool PaintSegment(PixelData& pixels, const Point& start, const Point& end, float radius,
                  const std::vector<Number>& color)
{
    constexpr const char* name = "`anonymous-namespace'::DrawSegment_T";
    if (pixels.IsInvalid()) return FailFmt("{}: invalid PixelData", name);
    if (!pixels.IsPlanar()) return FailFmt("{}: interlaced unsupported", name);
    if (radius < 0) return FailFmt("{}: invalid radius", name);
    // Also catches a radius that is not a number, which passes the check before. Both it and 0
    // count as success with nothing painted.
    if (!(radius > 0)) return true;

    const PixelRange columns = FindRange(start.x, end.x, radius, pixels.Width());
    const PixelRange rows = FindRange(start.y, end.y, radius, pixels.Height());
    // A line that misses the image succeeds here, before its channels and colour are looked at.
    if (columns.from >= columns.to || rows.from >= rows.to) return true;
    if (pixels.NumChannels() != 1 && pixels.NumChannels() != 3)
        return FailFmt("{}: unsupported channel numbers", name);
    if (!HasAllChannels(color, pixels)) return RefuseColor<Number>(pixels);

    // Must follow the check of the colour, since Painter expects a number for each channel.
    const Painter painter(pixels, color);
    for (int y = rows.from; y < rows.to; ++y)
    {
        auto [from, to] = FindColumns(start, end, radius, y, pixels.Width());
        // Tests the distance of pixels from both ends inwards. If none is near enough, from meets
        // to and the run has width 0.
        NarrowToNearPixels(SegmentRow_T(start, end, y), radius * radius, from, to);
        painter.Fill({from, y, to - from, 1});
    }
    return true;
}

}  // namespace

bool DrawSegment(PixelData& pixels, const Point2D_T<int>& start, const Point2D_T<int>& end, float radius,
                 const std::vector<int>& color)
{
    return PaintSegment(pixels, ToDouble(start), ToDouble(end), radius, color);
}

bool DrawSegment(PixelData& pixels, const Point2D_T<int>& start, const Point2D_T<int>& end, float radius,
                 const std::vector<float>& color)
{
    return PaintSegment(pixels, ToDouble(start), ToDouble(end), radius, color);
}

bool DrawSegment(PixelData& pixels, const Point2D_T<int>& start, const Point2D_T<int>& end, float radius,
                 const std::initializer_list<int>& color)
{
    return PaintSegment(pixels, ToDouble(start), ToDouble(end), radius, std::vector(color));
}

bool DrawSegment(PixelData& pixels, const Point2D_T<int>& start, const Point2D_T<int>& end, float radius,
                 const std::initializer_list<float>& color)
{
    return PaintSegment(pixels, ToDouble(start), ToDouble(end), radius, std::vector(color));
}

}  // namespace Vyk
