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

struct DngCamera
{
    BodyType body;
    const char* model;  ///< as its DNG files name it; of cameras with one name, it stands for the first
};

/// What DNG files say of some cameras besides their colours; the units are those of TagDNGParams. The
/// defaults are those of most cameras.
struct DngBodyData
{
    std::initializer_list<DngCamera> cameras;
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

/// The brands. Each has a file, which defines its function.
// clang-format off
#define VYK_DNG_BRANDS(BRAND) \
    BRAND(Apple) BRAND(Canon) BRAND(DJI) BRAND(Fuji) BRAND(Hasselblad) BRAND(Leica) BRAND(Minolta) \
    BRAND(Nikon) BRAND(Nokia) BRAND(Olympus) BRAND(Panasonic) BRAND(Parrot) BRAND(Pentax) BRAND(Ravlen) \
    BRAND(Samsung) BRAND(Sigma) BRAND(Sony)
// clang-format on

#define VYK_DNG_BRAND(brand) std::span<const DngBodyData> Get##brand##DngData();
VYK_DNG_BRANDS(VYK_DNG_BRAND)
#undef VYK_DNG_BRAND
