#pragma once

#include <Vyk/Metadata/Exif/PhotoValues.h>

#include <array>
#include <cstdint>
#include <optional>

enum BodyType : std::int32_t;

/// What the files of a drone don't tell, and how they differ from those of other drones.
struct DJIParserParameters
{
    enum Switch : std::uint32_t
    {
        HasDJIByteOrder = 1,  ///< the maker note is little-endian
        HasDJIHeader = 2,     ///< the maker note is no directory
        HasExtraDJILensInfo = 4,
        HasDJILensId = 8,  ///< a wide and a zoom camera
        ShouldFixExposure = 16,
        HasCommonTagsFocus = 32,
        SetFNumberMax = 64,
        SetAperture = 128,  ///< with HasExtraDJILensInfo
        HasNoCrop = 256,
    };

    bool Has(Switch what) const { return (switches & what) != 0; }

    LensInfo lens{};
    std::uint32_t focalLengthIn35mm = 0;
    std::uint32_t focusDistance = 0;  ///< in centimetres; 0 for none
    std::uint32_t switches = 0;
    std::optional<Vyk::Rational_T<unsigned int>> focalLength{};  ///< for the framework
    std::optional<std::array<int, 4>> dngCrop{};                 ///< top, left, bottom, right
};

/// Null for other bodies.
const DJIParserParameters* FindDjiParameters(BodyType body);
