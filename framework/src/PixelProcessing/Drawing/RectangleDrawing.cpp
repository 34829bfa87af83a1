/*
 * Fills rectangles and draws their outlines in one colour, given as ints or floats. The overloads
 * forward to two templates: FillRect checks the sample type and the length of the colour before a
 * Painter writes the pixels, and OutlineRect turns an outline into four such fills. Lists are
 * copied into vectors first, so that the templates see one kind of container. A rectangle may
 * reach beyond the image, as Painter cuts it to the part inside.
 */
#include <Vyk/Core/CStyle/VYKImageInfo.h>
#include <Vyk/PixelProcessing/Drawing/RectangleDrawing.h>

#include "Foundation/Geometry/Edges.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Samples/SampleDispatch.h"
#include "PixelProcessing/Drawing/Painter.h"

#include <algorithm>

namespace Vyk
{

namespace
{

template <class Number>
bool FillRect(PixelData& pixels, const Rect& rect, const std::vector<Number>& color)
{
    // An unknown type is refused without a message of its own, unlike a colour that is too short.
    // A colour with more numbers than channels passes.
    if (!IsKnownType(pixels.SampleType())) return false;
    if (!HasAllChannels(color, pixels))
        return FailFmt("{}: not enough colors", "`anonymous-namespace'::DrawFilledRect_T");
    Painter(pixels, color).Fill(rect);
    return true;
}

template <class Number>
bool OutlineRect(PixelData& pixels, const Rect& rect, const std::vector<Number>& color, int thickness)
{
    constexpr const char* name = "`anonymous-namespace'::DrawOutlinedRect_T";
    if (thickness < 0) return FailFmt("{}: negative thickness", name);
    // Comes before any look at the image or the colour, so no thickness succeeds even where a fill
    // would be refused.
    if (thickness == 0) return true;
    const auto [x, y] = rect.GetTopLeftPoint();
    const int width = rect.GetWidth(), height = rect.GetHeight();
    // In 64 bits, so that the ends of a rectangle near the largest integer do not overflow. With y
    // = 20, height 50 and thickness 3, the bottom border covers rows 67 to 69. The borders share
    // their corners, which are painted twice in the same colour.
    const std::int64_t endX = GetEndX(rect), endY = GetEndY(rect);
    const std::pair<Rect, const char*> borders[] = {
        {{x, y, width, thickness}, "{}: failed painting top border"},
        {RectBetween(x, endY - thickness, endX, endY), "{}: failed painting bottom border"},
        {{x, y, thickness, height}, "{}: failed painting left border"},
        {RectBetween(endX - thickness, y, endX, endY), "{}: failed painting right border"},
    };
    // Stops at the first border that fails, so those before it stay painted.
    return std::ranges::all_of(borders, [&](const auto& border) {
        return FillRect(pixels, border.first, color) || FailFmt(border.second, name);
    });
}

}  // namespace

bool DrawFilledRect(PixelData& pixels, const Rect& rect, const std::vector<int>& color)
{
    return FillRect(pixels, rect, color);
}

bool DrawFilledRect(PixelData& pixels, const Rect& rect, const std::vector<float>& color)
{
    return FillRect(pixels, rect, color);
}

bool DrawFilledRect(PixelData& pixels, const Rect& rect, const std::initializer_list<int>& color)
{
    return FillRect(pixels, rect, std::vector(color));
}

bool DrawFilledRect(PixelData& pixels, const Rect& rect, const std::initializer_list<float>& color)
{
    return FillRect(pixels, rect, std::vector(color));
}

bool DrawOutlinedRect(PixelData& pixels, const Rect& rect, const std::vector<int>& color, int thickness)
{
    return OutlineRect(pixels, rect, color, thickness);
}

bool DrawOutlinedRect(PixelData& pixels, const Rect& rect, const std::vector<float>& color, int thickness)
{
    return OutlineRect(pixels, rect, color, thickness);
}

bool DrawOutlinedRect(PixelData& pixels, const Rect& rect, const std::initializer_list<int>& color,
                      int thickness)
{
    return OutlineRect(pixels, rect, std::vector(color), thickness);
}

bool DrawOutlinedRect(PixelData& pixels, const Rect& rect, const std::initializer_list<float>& color,
                      int thickness)
{
    return OutlineRect(pixels, rect, std::vector(color), thickness);
}

std::vector<float> Draw::Red(SampleType type)
{
    // The info has no size, as it serves just to ask for the largest value of the type. The result
    // has three numbers, too few for an image of four channels.
    const VYKImageInfo info(Size(), type, kSampleLayoutRGB_Planar);
    return {static_cast<float>(info.MaxValue()), 0, 0};
}

}  // namespace Vyk
