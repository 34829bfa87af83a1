#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>
#include <optional>

class VYKExif;

namespace Vyk
{
class XmpMeta;
}

/// The white balance that a camera was set to.
enum class WBMode : std::int32_t
{
    Auto = 0,
    Daylight = 1,
    Cloudy = 2,
    Tungsten = 3,
    Fluo = 4,
    Flash = 5,
    Shade = 6,
    ManualTemp = 7,
    Custom = 8,
    Special = 9,
    DaylightFluo = 10,
    DayWhiteFluo = 11,
    WhiteFluo = 12,
    CoolWhiteFluo = 13,
    MercuryLampFluo = 14,
    SodiumLampFluo = 15,
    WarmWhiteFluo = 16,
    Underwater = 17,
    ISOStudioTungsten = 18,
    FineWeather = 19,
    ColorTemperatureEnhancement = 20,
    AutoCool = 21,
    Auto_WhitePriority = 22,
    Auto_AmbiancePriority = 23,
    MultiAuto = 24,
    Unknown = 100,
};

// Empty for codes that say nothing about the light.
VYK_API std::optional<WBMode> ConvertFromExifLightSourceToWBMode(unsigned int lightSource);
VYK_API std::optional<WBMode> ConvertFromExifWhiteBalanceToWBMode(unsigned int whiteBalance);

/// The mode that the standard EXIF tags tell.
VYK_API std::optional<WBMode> GetWBModeFromExifWBOrLightSource(const VYKExif& exif);

/// The mode that the maker note, EXIF or XMP tell, in this order. A raw image always has one.
VYK_API std::optional<WBMode> GetWbModeFromExifXmpOrDefault(const Vyk::XmpMeta& xmp, const VYKExif& exif);
