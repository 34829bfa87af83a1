#pragma once

#include <Vyk/Foundation/Export.h>
#include <Vyk/Foundation/Math/Rational.h>

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

class VYKExif;

/// Row by row, each element times 10,000.
using IntMatrix3x3 = std::array<std::int32_t, 9>;

/// Where the baseline exposure and the white level of an image come from.
enum class BaseExpCalcType : std::int32_t
{
    kUsingISO = 0,   ///< the tables of the body
    kUsingExif = 1,  ///< the DNG tags of the image
};

struct BaselineExposureEntry
{
    std::int32_t iso = 0;
    double be = 0;  ///< in hundredths of an EV

    bool operator==(const BaselineExposureEntry&) const = default;
};

struct WhiteLevelEntry
{
    std::int32_t iso = 0;
    std::uint32_t wl = 0;

    bool operator==(const WhiteLevelEntry&) const = default;
};

/// What a DNG file says of the camera body, and the files that describe camera bodies under the same names.
/// Noise, sharpness and strength are in hundredths. The matrices are for standard light A, then for D65. An
/// entry of a table also serves the ISO speeds between the one before and its own, the last one all higher
/// speeds.
struct VYK_API TagDNGParams
{
    std::string UniqueCameraModel;
    std::string LocalizedName;  ///< a model name, or the path of the tag that holds it
    std::optional<std::vector<IntMatrix3x3>> ColorMatrices;
    ::BaseExpCalcType BaseExpCalcType = ::BaseExpCalcType::kUsingISO;
    std::uint32_t BaselineNoise = 0;
    std::uint32_t BaselineSharpness = 0;
    std::uint32_t AntiAliasStrength = 0;
    std::string SerialNumberID;  ///< path of the tag that holds the serial number
    std::optional<std::vector<IntMatrix3x3>> CameraCalibration;
    std::optional<Vyk::Rational_T<unsigned int>> ChromaBlurRadius;
    std::vector<BaselineExposureEntry> BaselineExposureTable;
    std::vector<WhiteLevelEntry> WhiteLevelTable;

    /// In stops; 0 when it is unknown.
    double GetBaselineExposure(const VYKExif& exif) const;

    /// The same, with what the camera held back in this image to save the highlights.
    double GetAdjustedBaselineExposure(const VYKExif& exif) const;

    /// The raw value at which the sensor saturated.
    std::optional<unsigned int> GetWhiteLevel(const VYKExif& exif) const;

    bool operator==(const TagDNGParams&) const = default;
};
