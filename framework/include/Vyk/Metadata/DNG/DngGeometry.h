#pragma once

#include <Vyk/Foundation/Export.h>
#include <Vyk/Foundation/Geometry/Point.h>

#include <optional>

namespace Vyk
{

class DngPropertyID;
class Rect;
class Size;

/// Of the main image. False, with a logged error, for a file that does not tell.
VYK_API bool GetDNGImageSize(const DngPropertyID& dng, Size& size);

/// The part of the main image that holds pixels. Not found for a file that does not limit it. False, with a
/// logged error, for a damaged tag.
VYK_API bool GetDNGActiveArea(const DngPropertyID& dng, Rect& area, bool& found);

/// The corner of the active area, which patterns of colours and black levels count from.
VYK_API std::optional<Point2D_T<int>> GetDNGPatternOrigin(const DngPropertyID& dng);

/// The part of the main image that makes the photograph. False for a file that does not tell.
VYK_API bool GetDNGCrop(const DngPropertyID& dng, Rect& crop);

}  // namespace Vyk
