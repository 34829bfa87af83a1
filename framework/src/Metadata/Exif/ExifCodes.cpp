/*
 * Writes the names of EXIF codes for resolution units and orientations to a stream.
 */
#include "Metadata/Exif/ExifCodes.h"

#include <array>
#include <cstddef>
#include <ostream>

namespace
{

// Codes start at 1 and the array at 0, so orientation 6 takes names[5], "Rotate90CW". Each table
// must therefore list its names in the order of the codes, without gaps.
template <std::size_t N>
std::ostream& WriteName(std::ostream& stream, const std::array<const char*, N>& names, std::uint16_t code)
{
    return code >= 1 && code <= N ? stream << names[code - 1] : stream;
}

}  // namespace

std::ostream& operator<<(std::ostream& stream, const ExifResolutionUnit& unit)
{
    static constexpr std::array names{"None", "Inches", "Centimeters"};
    return WriteName(stream, names, static_cast<std::uint16_t>(unit));
}

std::ostream& operator<<(std::ostream& stream, const Orientation& orientation)
{
    static constexpr std::array names{
        "Horizontal",
        "MirrorHorizontal",
        "Rotate180",
        "MirrorVertical",
        "MirrorHorizontalRotate270CW",
        "Rotate90CW",
        "MirrorHorizontalRotate90CW",
        "Rotate270CW",
    };
    return WriteName(stream, names, static_cast<std::uint16_t>(orientation));
}
