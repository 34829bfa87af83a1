#pragma once

#include <Vyk/Foundation/Export.h>
#include <Vyk/Metadata/Model/DateTime.h>
#include <Vyk/Metadata/Model/Gps.h>
#include <Vyk/Metadata/Xmp/Keywords.h>

#include <cstdint>
#include <iosfwd>
#include <string>
#include <variant>
#include <vector>

namespace Vyk::Metadata
{

/// How the camera chose the exposure. The first values, up to Bulb, are the codes of EXIF and XMP.
enum class ExposureProgram : std::int32_t
{
    NotDefined,
    Manual,
    NormalProgram,
    AperturePriority,
    ShutterPriority,
    CreativeProgram,
    ActionProgram,
    PortraitMode,
    LandscapeMode,
    Bulb,
    FlexiblePriorityAE,
    NightScene,
};

/// The value of a logical tag. The type of the tag decides which alternative it holds.
using TagValue = std::variant<int, double, std::string, std::vector<std::string>, GPSLatitudeAndLongitude,
                              GPSAltitudeItem, HierarchicalKeywords, DateTime, ExposureProgram>;

/// Writes the name.
VYK_API std::ostream& operator<<(std::ostream& stream, ExposureProgram program);

VYK_API std::ostream& operator<<(std::ostream& stream, const TagValue& value);

/// A comma follows each value.
VYK_API std::ostream& operator<<(std::ostream& stream, const std::vector<TagValue>& values);

}  // namespace Vyk::Metadata
