/*
 * Turns the white balance name of a maker note into a mode by comparing its beginning with a
 * table, after blanks in front are dropped and letters are made upper case.
 */
#include "Metadata/MakerNotes/WhiteBalanceNames.h"

#include "Foundation/Text/AsciiCase.h"

#include <algorithm>
#include <string_view>
#include <utility>

std::optional<WBMode> FindWhiteBalanceModeByName(std::string name)
{
    // Cameras shorten the names and append the number of a variant. The first row that fits counts.
    static constexpr std::pair<std::string_view, WBMode> kBeginnings[] = {
        {"AUTO", WBMode::Auto},
        {"NATURAL", WBMode::Auto},
        {"SODIUM", WBMode::SodiumLampFluo},
        {"WARM W", WBMode::WarmWhiteFluo},
        {"WHITE F", WBMode::WhiteFluo},
        {"COOL W", WBMode::CoolWhiteFluo},
        {"DAY W", WBMode::DayWhiteFluo},
        {"DAYLIGHT F", WBMode::DaylightFluo},
        {"MERCURY", WBMode::MercuryLampFluo},
        {"HIGH TEMP", WBMode::MercuryLampFluo},
        {"FLUORESCENT", WBMode::Fluo},
        {"DAYLIGHT", WBMode::Daylight},
        {"DIRECT", WBMode::Daylight},
        {"SUN", WBMode::Daylight},
        {"CLOUDY", WBMode::Cloudy},
        {"OVERCAST", WBMode::Cloudy},
        {"SHADE", WBMode::Shade},
        {"INCANDESCENT", WBMode::Tungsten},
        {"FLASH", WBMode::Flash},
        {"SPEEDLIGHT", WBMode::Flash},
        {"UNDERWATER", WBMode::Underwater},
        {"PRESET", WBMode::Custom},
        {"CUSTOM", WBMode::Custom},
        {"COLOR", WBMode::ManualTemp},
    };
    // A name of nothing but blanks becomes empty here, fits no row and gives no mode.
    name.erase(0, name.find_first_not_of(' '));
    if (!name.empty() && name[0] >= '1' && name[0] <= '9') return WBMode::ManualTemp;  // "5000K"
    name = Vyk::ToUpperAscii(name);
    // The order of the rows matters: "Daylight Fluorescent" fits "DAYLIGHT F" before it could
    // reach the shorter "DAYLIGHT". A longer beginning must stay above a shorter one that it
    // contains.
    const auto* row =
        std::ranges::find_if(kBeginnings, [&](const auto& entry) { return name.starts_with(entry.first); });
    return row == std::end(kBeginnings) ? std::nullopt : std::optional(row->second);
}
