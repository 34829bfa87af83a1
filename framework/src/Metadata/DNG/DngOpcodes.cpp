/*
 * Splits the opcode lists of a DNG into opcodes with their raw parameter bytes, names and
 * describes opcodes, and works with gain maps. The parser is the base: the functions that return
 * or append ids call it and drop the parameters. A gain map keeps its gains in one flat array with
 * the planes interleaved, and both the lookup and the split by planes depend on that layout.
 */
#include <Vyk/Metadata/DNG/DngOpcodes.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/Exif/TypedValues.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"

#include <iterator>
#include <ostream>
#include <span>

namespace Vyk::DngOpcodes
{

namespace
{

// Entries are found by position, so the table must follow the opcode numbers without gaps.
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
    // Zero must be refused too, since the index below is the number minus 1: opcode 9 reads entry
    // 8, GainMap. An unknown number leaves the stream as it was.
    if (number < 1 || number > std::size(kDescriptions))
    {
        LogErrorFmt("{}:{}: Unknown opcodeId: {}", VYK_FUNCTION, __LINE__, number);
        return stream;
    }
    const Description& description = kDescriptions[number - 1];
    return stream << description.name << ":" << std::endl << description.text;
}

// A list is a count of 4 bytes, then for each opcode a header of 16 bytes and its parameters; one
// opcode with 8 bytes of parameters takes 28 bytes. A list that ends too early gives an empty
// result, not the opcodes read so far, so callers cannot tell it from a missing tag.
std::vector<std::pair<Id, std::vector<signed char>>> ParseOpcodesData(const DngPropertyID& dng,
                                                                      OpcodeTagId list)
{
    const std::vector<signed char> bytes = dng.GetRawTagValue(static_cast<DngTag>(list));
    if (bytes.empty()) return {};
    if (bytes.size() < sizeof(std::uint32_t))
    {
        LogErrorFmt("{}: Failed to get the number of opcodes.", VYK_FUNCTION);
        return {};
    }
    constexpr std::size_t kHeaderSize = 16;  // number, DNG version, flags, size of the parameters
    std::span<const signed char> rest(bytes);
    // Offsets count from the start of what is left, because the span is captured by reference. DNG
    // fixes the byte order of opcode lists, so the file's own order plays no part.
    const auto read = [&](std::size_t offset) { return ReadUInt32WithByteOrder(&rest[offset], false); };
    const std::uint32_t count = read(0);
    rest = rest.subspan(sizeof(count));
    std::vector<std::pair<Id, std::vector<signed char>>> opcodes;
    // The count comes from the file and is not used to reserve memory. If it is too large, the
    // loop ends at the first incomplete header.
    while (opcodes.size() < count)
    {
        if (rest.size() < kHeaderSize) return {};
        const auto id = static_cast<Id>(read(0));
        const std::uint32_t size = read(12);
        rest = rest.subspan(kHeaderSize);
        if (rest.size() < size) return {};
        opcodes.emplace_back(id, std::vector(rest.begin(), rest.begin() + size));
        rest = rest.subspan(size);
    }
    return opcodes;
}

std::vector<Id> GetIdsFromOpcodeTag(const DngPropertyID& dng, OpcodeTagId list)
{
    std::vector<Id> ids;
    for (const auto& opcode : ParseOpcodesData(dng, list))
        ids.push_back(opcode.first);
    return ids;
}

// Adds one record per list: its tag, the number of opcodes, then the ids. Opcodes 3 and 9 append
// the tag, 2, 3, 9. An empty list adds nothing, not even a zero count.
void AppendOpcodeIds(const DngPropertyID& dng, OpcodeTagId list, std::vector<std::uint32_t>& ids)
{
    const std::vector<Id> opcodes = GetIdsFromOpcodeTag(dng, list);
    if (opcodes.empty()) return;
    ids.push_back(static_cast<std::uint32_t>(list));
    ids.push_back(static_cast<std::uint32_t>(opcodes.size()));
    for (const Id id : opcodes)
        ids.push_back(static_cast<std::uint32_t>(id));
}

Rect GainMap::GetImageROI() const
{
    // Both edges belong to the area, so 0 to 5999 is 6000 wide.
    const auto extent = [](std::int32_t first, std::int32_t last) { return last - first + 1; };
    return {left, top, extent(left, right), extent(top, bottom)};
}

std::uint64_t GainMap::GetDataSize() const { return mapPlanes * mapPointsH * mapPointsV; }

float GainMap::GetGain(int row, int column, int gridPlane) const
{
    const auto isInside = [](int position, int count) { return position >= 0 && position < count; };
    if (!isInside(row, mapPointsV) || !isInside(column, mapPointsH) || !isInside(gridPlane, mapPlanes))
        return 0;
    // Widened to 64 bits before multiplying. With 4 points per row and 2 planes, row 1, column 2,
    // plane 1 is point 6 and gain 13.
    const std::uint64_t point = std::uint64_t{static_cast<std::uint32_t>(mapPointsH)} * row + column;
    const std::uint64_t index = point * mapPlanes + gridPlane;
    // The gains may be fewer than the grid promises; such points yield 0, as do positions outside
    // the grid.
    return index < gains.size() ? gains[index] : 0;
}

std::vector<GainMap> GainMap::SplitByPlanes() const
{
    if (mapPlanes < 1) return {};
    const std::size_t planeCount = mapPlanes;
    const Size size = GetMapSize();
    const std::size_t pointCount = std::size_t{1} * size.GetWidth() * size.GetHeight();
    // The gains must fill the grid exactly, because the copy below takes its target index from
    // their number without another check.
    if (gains.empty() || gains.size() % planeCount != 0 || gains.size() / planeCount != pointCount)
    {
        LogErrorFmt("{}: Unexpected data size", VYK_FUNCTION);
        return {};
    }
    // The results share this header and differ only in their gains, so their order alone tells
    // which plane each came from. Doubling the pitches makes each map apply to every second row
    // and column of what the whole map covered.
    GainMap single = *this;
    single.plane = 0;
    single.planes = 1;
    single.rowPitch *= 2;
    single.colPitch *= 2;
    single.mapPlanes = 1;
    single.gains.resize(pointCount);
    std::vector<GainMap> maps(planeCount, single);
    // The remainder picks the plane and the quotient the point: with 4 planes, gain 13 goes to map
    // 1, point 3.
    for (std::size_t i = 0; i < gains.size(); ++i)
        maps[i % planeCount].gains[i / planeCount] = gains[i];
    return maps;
}

}  // namespace Vyk::DngOpcodes
