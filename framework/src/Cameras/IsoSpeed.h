#pragma once

#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/Query/ExifQueries.h>

#include "Metadata/DNG/DngXmpSettings.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Exif/TagValues.h"

#include <cstdint>
#include <optional>

/// The ISO speed that the file tells.
inline std::optional<std::uint32_t> ReadRecordedIsoSpeed(const VYKExif& exif)
{
    for (const VYKPropertyID& tag : {Tags::kVykIso, Tags::kIsoSpeedRatings})
        if (const auto speeds = Vyk::ReadTagValues<std::uint32_t>(exif, tag); !speeds.empty())
            return speeds[0];
    return std::nullopt;
}

/// The ISO speed of the image. DNG files from programs and video cameras often tell none: they are developed
/// like those of the base speed, also after they were saved here as linear images.
inline std::optional<std::uint32_t> ReadIsoSpeed(const VYKExif& exif)
{
    if (const auto recorded = ReadRecordedIsoSpeed(exif)) return recorded;
    constexpr std::uint32_t kBaseSpeed = 100;
    const bool hasCameraLevels =
        VYKExif_IsLinearDNG(exif) ? Vyk::ReadAdobeWhiteLevel(exif).has_value() : VYKExif_IsRaw(exif);
    // Stripped metadata no longer tells the format.
    const bool isDng = exif.HasTag(Vyk::DngPropertyID::FromIFD0(Vyk::DngTag::DNGVersion)) ||
                       exif.HasTag(Tags::kVykWhiteForDng);
    return isDng && hasCameraLevels ? std::optional(kBaseSpeed) : std::nullopt;
}
