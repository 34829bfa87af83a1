#include <Vyk/Metadata/DNG/DngOpcodes.h>

#include "Foundation/FrameworkLog.h"
#include "Foundation/FunctionName.h"

#include <iterator>
#include <ostream>

namespace Vyk::DngOpcodes
{

namespace
{

struct Description
{
    const char* name;
    const char* text;
};

/// From number 1 on.
constexpr Description kDescriptions[] = {
    {"WarpRectilinear",
     "This opcode applies a warp to an image and can be used to correct geometric distortion and "
     "lateral(transverse) chromatic aberration for rectilinear lenses.The warp function supports both radial "
     "and tangential distortion correction."},
    {"WarpFisheye",
     "This opcode applies a warp to an image and can be used to \"unwrap\" an image captured with a fisheye "
     "lens and map it instead to a perspective projection.It can also be used to correct geometric "
     "distortion "
     "and lateral(transverse) chromatic aberration for both fisheye and rectilinear lenses."},
    {"FixVignetteRadial",
     "This opcode applies a gain function to an image and can be used to correct vignetting."},
    {"FixBadPixelsConstant",
     "This opcode patches (interpolates over) bad pixels in a Bayer pattern CFA image. The bad pixels are "
     "marked in the image by setting the bad pixels to a value of Constant."},
    {"FixBadPixelsList",
     "This opcode patches (interpolates over) bad pixels and rectangles in a Bayer pattern CFA image. The "
     "bad "
     "pixels and rectangles are specified as parameters for this opcode."},
    {"TrimBounds", "This opcode trims the image to the rectangle specified by Top, Left, Bottom, and Right."},
    {"MapTable", "This opcode maps a specified area and plane range of an image through a 16-bit LUT."},
    {"MapPolynomial",
     "This opcode maps a specified area and plane range of an image through a polynomial function."},
    {"GainMap", "This opcode multiplies a specified area and plane range of an image by a gain map."},
    {"DeltaPerRow",
     "This opcode applies a per-row delta (constant offset) to a specified area and plane range of an "
     "image."},
    {"DeltaPerColumn",
     "This opcode applies a per-column delta (constant offset) to a specified area and plane "
     "range of an image."},
    {"ScalePerRow", "This opcode applies a per-row scale to a specified area and plane range of an image."},
    {"ScalePerColumn",
     "This opcode applies a per-column scale to a specified area and plane range of an image."},
};

}  // namespace

std::ostream& operator<<(std::ostream& stream, const Id& id)
{
    const auto number = static_cast<std::uint32_t>(id);
    if (number < 1 || number > std::size(kDescriptions))
    {
        LogErrorFmt("{}:{}: Unknown opcodeId: {}", VYK_FUNCTION, __LINE__, number);
        return stream;
    }
    const Description& description = kDescriptions[number - 1];
    return stream << description.name << ":" << std::endl << description.text;
}

Rect GainMap::GetImageROI() const
{
    const auto extent = [](std::int32_t first, std::int32_t last) { return last - first + 1; };
    return {left, top, extent(left, right), extent(top, bottom)};
}

std::uint64_t GainMap::GetDataSize() const { return mapPlanes * mapPointsH * mapPointsV; }

float GainMap::GetGain(int row, int column, int gridPlane) const
{
    const auto isInside = [](int position, int count) { return position >= 0 && position < count; };
    if (!isInside(row, mapPointsV) || !isInside(column, mapPointsH) || !isInside(gridPlane, mapPlanes))
        return 0;
    const std::uint64_t point = std::uint64_t{static_cast<std::uint32_t>(mapPointsH)} * row + column;
    const std::uint64_t index = point * mapPlanes + gridPlane;
    return index < gains.size() ? gains[index] : 0;
}

}  // namespace Vyk::DngOpcodes
