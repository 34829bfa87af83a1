#pragma once

#include <cstdint>
#include <iosfwd>

/// Values of the EXIF tag ResolutionUnit.
enum class ExifResolutionUnit : std::uint16_t
{
    None = 1,
    Inches = 2,
    Centimeters = 3,
};

/// Values of the EXIF tag Orientation.
enum class Orientation : std::uint16_t
{
    Horizontal = 1,
    MirrorHorizontal = 2,
    Rotate180 = 3,
    MirrorVertical = 4,
    MirrorHorizontalRotate270CW = 5,
    Rotate90CW = 6,
    MirrorHorizontalRotate90CW = 7,
    Rotate270CW = 8,
};

// They write the names above, and nothing for other values.
std::ostream& operator<<(std::ostream& stream, const ExifResolutionUnit& unit);
std::ostream& operator<<(std::ostream& stream, const Orientation& orientation);
