/*
 * Reads the image size, the active area, the default crop and the pattern origin from the tags of
 * a DNG. The crop and the pattern origin both start from the active area, whose absence is not an
 * error: it is reported through a separate flag. A tag that is present but cannot be read makes
 * the call fail.
 */
#include <Vyk/Foundation/Geometry/Rect.h>
#include <Vyk/Metadata/DNG/DngGeometry.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/Exif/ExifStore.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"

#include <array>

namespace Vyk
{

bool GetDNGImageSize(const DngPropertyID& dng, Size& size)
{
    int width = 0;
    int height = 0;
    if (dng.GetExif().GetTagValueAs(dng.Get(DngTag::ImageWidth), &width) &&
        dng.GetExif().GetTagValueAs(dng.Get(DngTag::ImageLength), &height))
    {
        size = Size(width, height);
        return true;
    }
    return FailFmt("{} failed to get image size.", VYK_FUNCTION);
}

bool GetDNGActiveArea(const DngPropertyID& dng, Rect& area, bool& found)
{
    found = dng.HasTag(DngTag::ActiveArea);
    // No tag means success without an area, so callers must look at found and not only at the
    // result.
    if (!found) return true;
    std::array<unsigned int, 4> edges{};  // top, left, bottom, right
    if (!dng.GetExif().GetTagValueAs(dng.Get(DngTag::ActiveArea), edges))
        return FailFmt("{}: Failed to read ActiveArea tag.", VYK_FUNCTION);
    const auto [top, left, bottom, right] = edges;
    // The tag holds edges, the rectangle a corner and a size: edges 16, 32, 4016, 6032 become left
    // 32, top 16, width 6000, height 4000.
    area = Rect(static_cast<int>(left), static_cast<int>(top), static_cast<int>(right - left),
                static_cast<int>(bottom - top));
    if (area.IsEmpty())
    {
        LogDebugFmt("{}: Active area is empty. The code will use full image by default.", VYK_FUNCTION);
        found = false;
    }
    return true;
}

bool GetDNGCrop(const DngPropertyID& dng, Rect& crop)
{
    Rect area;
    bool hasArea = false;
    if (!GetDNGActiveArea(dng, area, hasArea))
    {
        LogDebugFmt("{}::{} : Failed to read ActiveArea tag.", VYK_FUNCTION, __LINE__);
        return false;
    }
    std::array<unsigned int, 2> origin{};
    std::array<unsigned int, 2> size{};
    if (!dng.GetExif().GetTagValueAs(dng.Get(DngTag::DefaultCropOrigin), origin) ||
        !dng.GetExif().GetTagValueAs(dng.Get(DngTag::DefaultCropSize), size))
    {
        LogDebugFmt("{}::{} : Failed to read DNGCrop tag.", VYK_FUNCTION, __LINE__);
        return false;
    }
    // With the active area at (32, 16) and 6000 x 4000 large, a crop at (8, 8) of 5984 x 3984 ends
    // up at (40, 24).
    crop = Rect(static_cast<int>(origin[0]), static_cast<int>(origin[1]), static_cast<int>(size[0]),
                static_cast<int>(size[1]));
    // The crop counts from the active area, unless it is larger than that.
    if (area.GetHeight() >= crop.GetHeight() && area.GetWidth() >= crop.GetWidth())
        crop.Translate(area.GetTopLeftPoint());
    return true;
}

std::optional<Point2D_T<int>> GetDNGPatternOrigin(const DngPropertyID& dng)
{
    Rect area;
    bool hasArea = false;
    if (!GetDNGActiveArea(dng, area, hasArea)) return std::nullopt;
    // The flag must be asked because an empty area has still written its corner into the
    // rectangle.
    return hasArea ? area.GetTopLeftPoint() : Point2D_T<int>{};
}

}  // namespace Vyk
