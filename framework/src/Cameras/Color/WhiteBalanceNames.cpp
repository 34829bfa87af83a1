/*
 * Converts between white-balance modes, presets and their names by linear search in two tables.
 * kModes ties modes to names, and kPresets ties presets to modes, so the name of a preset is found
 * by way of its mode. AsShot has no mode and is handled before the tables. The conversions differ
 * in what they return for input they do not find.
 */
#include <Vyk/Cameras/ICameraBody.h>

#include <algorithm>
#include <iterator>

namespace
{

struct ModeName
{
    WBMode mode;
    const char* name;
};

// Each mode and each name occurs once, which lets the table be read in both directions. Unknown is
// an ordinary row: its name converts to that mode and not to an empty result.
constexpr ModeName kModes[] = {
    {WBMode::Auto, "Auto"},
    {WBMode::Daylight, "Daylight"},
    {WBMode::Cloudy, "Cloudy"},
    {WBMode::Tungsten, "Tungsten"},
    {WBMode::Fluo, "Fluo"},
    {WBMode::Flash, "Flash"},
    {WBMode::Shade, "Shade"},
    {WBMode::ManualTemp, "ManualTemp"},
    {WBMode::Custom, "Custom"},
    {WBMode::Special, "Special"},
    {WBMode::DaylightFluo, "DaylightFluo"},
    {WBMode::DayWhiteFluo, "DayWhiteFluo"},
    {WBMode::WhiteFluo, "WhiteFluo"},
    {WBMode::CoolWhiteFluo, "CoolWhiteFluo"},
    {WBMode::MercuryLampFluo, "MercuryLampFluo"},
    {WBMode::SodiumLampFluo, "SodiumLampFluo"},
    {WBMode::WarmWhiteFluo, "WarmWhiteFluo"},
    {WBMode::Underwater, "Underwater"},
    {WBMode::ISOStudioTungsten, "ISOStudioTungsten"},
    {WBMode::FineWeather, "FineWeather"},
    {WBMode::ColorTemperatureEnhancement, "ColorTemperatureEnhancement"},
    {WBMode::AutoCool, "AutoCool"},
    {WBMode::Auto_WhitePriority, "Auto_WhitePriority"},
    {WBMode::Auto_AmbiancePriority, "Auto_AmbiancePriority"},
    {WBMode::MultiAuto, "MultiAuto"},
    {WBMode::Unknown, "Unknown"},
};

// Modes such as Auto and Custom have no row, so conversions to a preset need a fallback for them.
struct PresetMode
{
    StringPresetID preset;
    WBMode mode;
};

/// A preset has the name of its mode.
constexpr PresetMode kPresets[] = {
    {StringPresetID::Daylight, WBMode::Daylight},
    {StringPresetID::Cloudy, WBMode::Cloudy},
    {StringPresetID::Tungsten, WBMode::Tungsten},
    {StringPresetID::Fluo, WBMode::Fluo},
    {StringPresetID::Flash, WBMode::Flash},
    {StringPresetID::Shade, WBMode::Shade},
    {StringPresetID::ManualTemp, WBMode::ManualTemp},
    {StringPresetID::DaylightFluo, WBMode::DaylightFluo},
    {StringPresetID::DayWhiteFluo, WBMode::DayWhiteFluo},
    {StringPresetID::WhiteFluo, WBMode::WhiteFluo},
    {StringPresetID::CoolWhiteFluo, WBMode::CoolWhiteFluo},
    {StringPresetID::MercuryLampFluo, WBMode::MercuryLampFluo},
    {StringPresetID::SodiumLampFluo, WBMode::SodiumLampFluo},
    {StringPresetID::WarmWhiteFluo, WBMode::WarmWhiteFluo},
    {StringPresetID::Underwater, WBMode::Underwater},
    {StringPresetID::ColorTemperatureEnhancement, WBMode::ColorTemperatureEnhancement},
};

/// The only preset that is no mode.
constexpr const char* kAsShot = "AsShot";

}  // namespace

std::string ICameraBody::StringPresetIDToString(StringPresetID preset)
{
    if (preset == StringPresetID::AsShot) return kAsShot;
    const auto found = std::ranges::find(kPresets, preset, &PresetMode::preset);
    // A preset in neither place, such as None, gives an empty string.
    return found == std::end(kPresets) ? std::string() : WBModeToString(found->mode);
}

StringPresetID ICameraBody::StringToStringPresetID(const std::string& name)
{
    if (name == kAsShot) return StringPresetID::AsShot;
    const std::optional<WBMode> mode = StringToWBMode(name);
    // An empty optional equals no mode, so an unknown name ends up at None without a check of its
    // own. So does a known mode without a preset, such as "Auto".
    const auto found = std::ranges::find(kPresets, mode, &PresetMode::mode);
    return found == std::end(kPresets) ? StringPresetID::None : found->preset;
}

std::string ICameraBody::WBModeToString(WBMode mode)
{
    const auto found = std::ranges::find(kModes, mode, &ModeName::mode);
    return found == std::end(kModes) ? "" : found->name;
}

std::optional<WBMode> ICameraBody::StringToWBMode(const std::string& name)
{
    // Compares the text, not the pointers, because one side is a std::string. Upper and lower case
    // must match.
    const auto found = std::ranges::find(kModes, name, &ModeName::name);
    if (found == std::end(kModes)) return std::nullopt;
    return found->mode;
}

StringPresetID ICameraBody::WBMode_to_StringPresetID(const WBMode& mode)
{
    const auto found = std::ranges::find(kPresets, mode, &PresetMode::mode);
    // The fallback differs from that of StringToStringPresetID: the mode Auto gives ManualTemp
    // here, whereas the string "Auto" gives None there.
    return found == std::end(kPresets) ? StringPresetID::ManualTemp : found->preset;
}

std::set<std::string> ICameraBody::GetWhiteBalancePresetIdentifiers()
{
    // Takes the names of all modes, also of those without a preset, so StringToStringPresetID
    // returns None for some of these names. The set sorts them, and the order of the table is
    // lost.
    std::set<std::string> names{kAsShot};
    for (const ModeName& row : kModes)
        names.insert(row.name);
    return names;
}
