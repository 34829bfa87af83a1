#pragma once

#include <Vyk/Cameras/Dng/DngParameters.h>
#include <Vyk/Metadata/Query/BodyTypes.h>

#include <array>
#include <initializer_list>
#include <span>

/// What DNG files say of a body besides its name and colours; the units are those of TagDNGParams. The
/// defaults are those of most bodies.
struct DngBodyData
{
    BodyType body = UnknownOrUndefined;
    std::uint32_t baselineNoise = 100;
    std::uint32_t baselineSharpness = 100;
    std::uint32_t antiAliasStrength = 100;
    const char* serialNumber = "";
    const char* localizedName = "";
    std::array<std::int32_t, 3> calibration{};  ///< diagonal of the matrix; zeros for none
    std::initializer_list<BaselineExposureEntry> exposures = {};
    std::initializer_list<WhiteLevelEntry> whiteLevels = {};
};

// Paths of tags.
inline constexpr const char* kModelTag = "0:272";
inline constexpr const char* kExifSerialNumber = "E:42033";

std::span<const DngBodyData> GetCanonDngData();
