#pragma once

#include <Vyk/Foundation/Geometry/Rect.h>
#include <Vyk/Foundation/Geometry/Size.h>
#include <Vyk/Foundation/Memory/SelfMovable.h>

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

/// What the raw files of Panasonic and Leica record outside their maker note.
struct PanasonicRawTags
{
    std::optional<std::array<std::uint32_t, 2>> sensorSize;  ///< width, height
    std::optional<Vyk::Rect> sensorBorders;
    std::optional<std::uint16_t> iso;
    std::optional<std::array<std::uint16_t, 4>> blackLevels;         ///< red, green, blue, green
    std::optional<std::array<std::uint16_t, 3>> whiteBalanceLevels;  ///< red, green, blue
    std::optional<std::uint16_t> rawFormat;
    Vyk::SelfMovable<std::vector<std::uint8_t>> embeddedJpeg;
};
