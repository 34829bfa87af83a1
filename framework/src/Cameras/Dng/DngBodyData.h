#pragma once

#include <Vyk/Cameras/Dng/DngParameters.h>
#include <Vyk/Metadata/Query/BodyTypes.h>

#include <initializer_list>
#include <span>

/// The diagonal of a calibration matrix, times 10,000.
struct CalibrationGains
{
    std::int32_t red;
    std::int32_t green;
    std::int32_t blue;
};

/// What DNG files say of some bodies besides their names and colours; the units are those of TagDNGParams.
/// The defaults are those of most bodies.
struct DngBodyData
{
    std::initializer_list<BodyType> bodies;
    std::uint32_t baselineNoise = 100;
    std::uint32_t baselineSharpness = 100;
    std::uint32_t antiAliasStrength = 100;
    const char* serialNumber = "";
    const char* localizedName = "";
    BodyType firstColorMatrixOf = UnknownOrUndefined;  ///< when DNG files hold that of another body
    bool hasSecondColorMatrix = true;
    std::initializer_list<CalibrationGains> calibrations = {};  ///< a single one serves both lights
    Vyk::Rational_T<unsigned int> chromaBlurRadius = {};        ///< zero for none
    BaseExpCalcType levelsFrom = BaseExpCalcType::kUsingISO;

    // An entry serves the ISO speeds up to its own, so of equal neighbours only the last one is listed.
    std::initializer_list<BaselineExposureEntry> exposures = {};
    std::initializer_list<WhiteLevelEntry> whiteLevels = {};
};

// Paths of tags.
inline constexpr const char* kModelTag = "0:272";
inline constexpr const char* kExifSerialNumber = "E:42033";

std::span<const DngBodyData> GetAppleDngData();
std::span<const DngBodyData> GetCanonDngData();
std::span<const DngBodyData> GetDJIDngData();
std::span<const DngBodyData> GetFujiDngData();
std::span<const DngBodyData> GetHasselbladDngData();
std::span<const DngBodyData> GetLeicaDngData();
std::span<const DngBodyData> GetMinoltaDngData();
std::span<const DngBodyData> GetNikonDngData();
std::span<const DngBodyData> GetNokiaDngData();
std::span<const DngBodyData> GetOlympusDngData();
std::span<const DngBodyData> GetPanasonicDngData();
std::span<const DngBodyData> GetParrotDngData();
std::span<const DngBodyData> GetPentaxDngData();
std::span<const DngBodyData> GetRavlenDngData();
std::span<const DngBodyData> GetSamsungDngData();
std::span<const DngBodyData> GetSigmaDngData();
std::span<const DngBodyData> GetSonyDngData();
