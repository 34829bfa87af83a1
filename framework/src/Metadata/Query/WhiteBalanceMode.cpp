/*
 * Finds the white balance mode of an image from several sources, which may be missing or
 * contradict each other. GetWbModeFromExifXmpOrDefault asks the private tag first, then the Exif
 * light source and white balance, then the XMP data. A definite mode from an earlier source wins,
 * while Auto is only remembered until the later ones have been asked. The converters from Exif
 * codes serve both the Exif and the XMP path, and no value from them means that the next source
 * gets its turn.
 */
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Query/ExifQueries.h>
#include <Vyk/Metadata/Query/WhiteBalanceMode.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>

#include "Foundation/Log/FileLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/Exif/TagPaths.h"

#include <cstdlib>
#include <string>
#include <string_view>

namespace
{

std::optional<std::string> ReadText(const Vyk::XmpMeta& xmp, const Vyk::URI& ns, const char* property)
{
    Vyk::Value value;
    if (!xmp.GetProperty(ns, property, Vyk::ValueType::String, value)) return std::nullopt;
    return value.AsString();
}

/// What follows the digits does not count; a text without digits is 0.
std::optional<unsigned int> ReadCode(const Vyk::XmpMeta& xmp, const char* property)
{
    const auto text = ReadText(xmp, Vyk::XmpNamespace::kExif, property);
    if (!text) return std::nullopt;
    // A negative text wraps round: "-1" becomes 4294967295, which neither converter accepts.
    return static_cast<unsigned int>(std::strtol(text->c_str(), nullptr, 10));
}

// Names must match exactly, including case. "As Shot" counts as a manual temperature, and an
// unlisted name gives no mode.
std::optional<WBMode> FromCameraRawName(std::string_view name)
{
    if (name == "As Shot") return WBMode::ManualTemp;
    if (name == "Auto") return WBMode::Auto;
    if (name == "Daylight") return WBMode::Daylight;
    if (name == "Cloudy") return WBMode::Cloudy;
    if (name == "Shade") return WBMode::Shade;
    if (name == "Tungsten") return WBMode::Tungsten;
    if (name == "Fluorescent") return WBMode::Fluo;
    if (name == "Flash") return WBMode::Flash;
    if (name == "Custom") return WBMode::Custom;
    return std::nullopt;
}

std::optional<WBMode> GetWbModeFromXmp(const Vyk::XmpMeta& xmp)
{
    // A light source that converts to no mode does not end the search. With LightSource 0 and
    // WhiteBalance 1 the result is ManualTemp. The Camera Raw name is the last resort.
    if (const auto lightSource = ReadCode(xmp, "LightSource"))
        if (const auto mode = ConvertFromExifLightSourceToWBMode(*lightSource)) return mode;
    if (const auto whiteBalance = ReadCode(xmp, "WhiteBalance"))
        if (const auto mode = ConvertFromExifWhiteBalanceToWBMode(*whiteBalance)) return mode;
    return FromCameraRawName(ReadText(xmp, Vyk::XmpNamespace::kCrs, "WhiteBalance").value_or(""));
}

}  // namespace

std::optional<WBMode> ConvertFromExifLightSourceToWBMode(unsigned int lightSource)
{
    switch (lightSource)
    {
        // Zero is a legal code that says nothing, so it gets a message of its own, apart from the
        // invalid values at the end.
        case 0:
            return Vyk::NoteFmt<std::nullopt>("{}: Ignoring exif::LightSource value Unknown {}", VYK_FUNCTION,
                                              lightSource);
        case 1: return WBMode::Daylight;
        case 2: return WBMode::Fluo;
        case 3: return WBMode::Tungsten;
        case 4: return WBMode::Flash;
        case 9: return WBMode::FineWeather;
        case 10: return WBMode::Cloudy;
        case 11: return WBMode::Shade;
        case 12: return WBMode::DaylightFluo;
        case 13: return WBMode::DayWhiteFluo;
        case 14: return WBMode::CoolWhiteFluo;
        case 15: return WBMode::WhiteFluo;
        case 16: return WBMode::WarmWhiteFluo;
        // The standard illuminants A, B, C, D55, D65, D75 and D50.
        case 17:
        case 18:
        case 19:
        case 20:
        case 21:
        case 22:
        // These codes name no mode of their own and become Auto, which lets
        // GetWbModeFromExifXmpOrDefault go on to ask the XMP data.
        case 23: return WBMode::Auto;
        case 24: return WBMode::ISOStudioTungsten;
        case 255:
        case 65535: return WBMode::Custom;
        default:
            return Vyk::NoteFmt<std::nullopt>("{}: Invalid exif::LightSource value {}", VYK_FUNCTION,
                                              lightSource);
    }
}

std::optional<WBMode> ConvertFromExifWhiteBalanceToWBMode(unsigned int whiteBalance)
{
    if (whiteBalance == 0) return WBMode::Auto;
    if (whiteBalance == 1) return WBMode::ManualTemp;
    return Vyk::NoteFmt<std::nullopt>("{}: Unknown exif::WhiteBalance value {}", VYK_FUNCTION, whiteBalance);
}

std::optional<WBMode> GetWBModeFromExifWBOrLightSource(const VYKExif& exif)
{
    const auto lightSource = exif.GetTagValueIfPresent<unsigned int>(Tags::kLightSource);
    // WhiteBalance is consulted only if LightSource is present but yields no mode.
    if (!lightSource) return std::nullopt;
    if (const auto mode = ConvertFromExifLightSourceToWBMode(*lightSource)) return mode;
    const auto whiteBalance = exif.GetTagValueIfPresent<unsigned int>(Tags::kWhiteBalance);
    return whiteBalance ? ConvertFromExifWhiteBalanceToWBMode(*whiteBalance) : std::nullopt;
}

std::optional<WBMode> GetWbModeFromExifXmpOrDefault(const Vyk::XmpMeta& xmp, const VYKExif& exif)
{
    // Auto says little, so a later source may still know better.
    const auto recorded =
        static_cast<WBMode>(exif.GetTagValueIfPresent<unsigned int>(Tags::kVykWhiteBalanceMode)
                                .value_or(static_cast<unsigned int>(WBMode::Unknown)));
    // An absent tag has become Unknown, so both weak answers go on to the next source. With Auto
    // recorded and LightSource 3 in the Exif data, the result is Tungsten.
    if (recorded != WBMode::Unknown && recorded != WBMode::Auto) return recorded;
    const std::optional<WBMode> fromExif = GetWBModeFromExifWBOrLightSource(exif);
    if (fromExif && fromExif != WBMode::Auto) return fromExif;
    const std::optional<WBMode> fromXmp = GetWbModeFromXmp(xmp);
    // XMP is the last source, so even its Auto is final.
    if (fromXmp) return fromXmp;
    // A mode still held in fromExif can only be Auto here, since others were returned above.
    if (recorded == WBMode::Auto || fromExif) return WBMode::Auto;

    // No source gave a mode. Linear images get Custom, and the caller has to cope with an empty
    // result for the rest.
    if (VYKExif_IsLinear(exif))
        return Vyk::NoteFmt<WBMode::Custom>(
            "{}::{}: WhiteBalanceMode not found in Exif/Xmp for a raw, defaulting to Custom", VYK_FUNCTION,
            __LINE__);
    Vyk::LogDebugFmt("{}::{} : WhiteBalanceMode not found in Exif/Xmp for a rgb", VYK_FUNCTION, __LINE__);
    return std::nullopt;
}
