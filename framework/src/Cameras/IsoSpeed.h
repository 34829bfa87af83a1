#pragma once

#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Exif/TagValues.h"

#include <cstdint>
#include <optional>

/// The ISO speed of the image.
inline std::optional<std::uint32_t> ReadIsoSpeed(const VYKExif& exif)
{
    for (const VYKPropertyID& tag : {Tags::kVykIso, Tags::kIsoSpeedRatings})
        if (const auto speeds = Vyk::ReadTagValues<std::uint32_t>(exif, tag); !speeds.empty())
            return speeds[0];
    return std::nullopt;
}
