#include <Vyk/Metadata/Model/TagTable.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Foundation/Text/EnumName.h"
#include "Metadata/Model/TagTableRows.h"

#include <algorithm>
#include <array>
#include <cstddef>
#include <iterator>
#include <ostream>

namespace Vyk::Metadata
{

namespace
{

/// The alternative of TagValue that each type needs.
constexpr std::size_t kAlternatives[] = {2, 0, 2, 1, 3, 4, 5, 6, 7, 8};

constexpr std::array<Location, 6> kOrders[] = {
    {Location::XMPIPTCExt, Location::XMPIPTC, Location::XMPExif, Location::XMP, Location::Exif,
     Location::BinaryIPTC},
    {Location::XMPExif, Location::XMP, Location::XMPIPTCExt, Location::XMPIPTC, Location::Exif,
     Location::BinaryIPTC},
    {Location::Exif, Location::XMPIPTCExt, Location::XMPIPTC, Location::XMPExif, Location::XMP,
     Location::BinaryIPTC},
    {Location::XMPIPTC, Location::XMPIPTCExt, Location::XMPExif, Location::XMP, Location::Exif,
     Location::BinaryIPTC},
};

const LocationInfo* FindLocation(const std::vector<LocationInfo>& places, Location location)
{
    const auto found = std::ranges::find(places, location, &LocationInfo::location);
    return found == places.end() ? nullptr : &*found;
}

template <class Address>
std::optional<Address> FindAddress(const std::vector<LocationInfo>& places, Location location)
{
    for (const LocationInfo& place : places)
        if (const auto* address = std::get_if<Address>(&place.address); address && place.location == location)
            return *address;
    return {};
}

bool IsGPSValid(const GPSLatitudeAndLongitude& position, const std::string& function)
{
    if (IsGPSDegreeInfoValid(position)) return true;
    LogDebugFmt("{}: invalid GPS data. Check latitude, longitude and altitude referencials.", function);
    return false;
}

bool IsGPSValid(const GPSAltitudeItem& altitude, const std::string& function)
{
    if (IsGPSAltitudeInfoValid(altitude)) return true;
    LogDebugFmt("{}: invalid GPS data. Check the altitude referencial.", function);
    return false;
}

}  // namespace

std::ostream& operator<<(std::ostream& stream, TagType type)
{
    static constexpr const char* kNames[] = {
        "String",
        "Int",
        "Key",
        "Double",
        "ArrayOfStrings",
        "GPSLatitudeAndLongitude",
        "GPSAltitudeItem",
        "HierarchicalKeywords",
        "DateTime",
        "ExposureProgram",
    };
    return stream << EnumName(type, kNames);
}

std::ostream& operator<<(std::ostream& stream, Location location)
{
    static constexpr const char* kNames[] = {
        "Exif", "BinaryIPTC", "XMP", "XMPIPTC", "XMPIPTCExt", "XMPExif",
    };
    return stream << EnumName(location, kNames, "Unexpected");
}

LocationInfo::LocationInfo(const VYKPropertyID& path) : location(Location::Exif), address(path) {}

LocationInfo::LocationInfo(const ExifComplexPropertyAccessor& accessor, const VYKPropertyID& path)
    : location(Location::Exif), address(path), exifAccessor(accessor)
{
}

LocationInfo::LocationInfo(IPTCTag tag) : location(Location::BinaryIPTC), address(tag) {}

LocationInfo::LocationInfo(Location location, const XMPComplexPropertyAccessor& accessor)
    : location(location), xmpAccessor(accessor)
{
}

InternalTagInfo::InternalTagInfo(std::string name, AccessType accessType, TagType tagType,
                                 LocationOrder locationOrder, std::vector<LocationInfo> locationInfos,
                                 std::vector<TagValue> allowedValues)
    : accessType(accessType),
      locations(SortLocationsByOrder(GetLocations(locationInfos), false, LocationOrder::XmpFirst)),
      tagType(tagType),
      name(std::move(name)),
      locationInfos(std::move(locationInfos)),
      allowedValues(std::move(allowedValues)),
      locationOrder(locationOrder)
{
}

bool InternalTagInfo::HasLocation(Location location) const { return FindLocation(locationInfos, location); }

std::optional<VYKPropertyID> InternalTagInfo::GetExifAddress() const
{
    return FindAddress<VYKPropertyID>(locationInfos, Location::Exif);
}

std::optional<IPTCTag> InternalTagInfo::GetIptcAddress() const
{
    return FindAddress<IPTCTag>(locationInfos, Location::BinaryIPTC);
}

std::optional<ExifComplexPropertyAccessor> InternalTagInfo::GetExifComplexPropertyAccessor() const
{
    const LocationInfo* place = FindLocation(locationInfos, Location::Exif);
    return place ? place->exifAccessor : std::nullopt;
}

std::optional<XMPComplexPropertyAccessor> InternalTagInfo::GetXMPComplexPropertyAccessor(
    Location location) const
{
    const LocationInfo* place = FindLocation(locationInfos, location);
    return place ? place->xmpAccessor : std::nullopt;
}

bool InternalTagInfo::IsTypeValid(const TagValue& value) const
{
    const auto index = static_cast<std::size_t>(tagType);
    return index < std::size(kAlternatives) && value.index() == kAlternatives[index];
}

bool InternalTagInfo::IsValueValid(const TagValue& value, LoadingType loadingType) const
{
    if (loadingType == LoadingType::Unchecked) return true;
    if (!IsTypeValid(value))
        return FailFmt("{}: tag {} type wrong, expecting {} : {}", VYK_FUNCTION, name, tagType, value);
    if (const auto* position = std::get_if<GPSLatitudeAndLongitude>(&value))
        return IsGPSValid(*position, VYK_FUNCTION);
    if (const auto* altitude = std::get_if<GPSAltitudeItem>(&value))
        return IsGPSValid(*altitude, VYK_FUNCTION);
    return allowedValues.empty() || std::ranges::find(allowedValues, value) != allowedValues.end();
}

const std::map<TagId, InternalTagInfo>& GetInternalTagInfos()
{
    static const auto& table = *new auto(MakeTagTable());
    return table;
}

const InternalTagInfo& FindInternalTagInfo(TagId tag) { return GetInternalTagInfos().at(tag); }

TagInfo FindTagInfo(TagId tag)
{
    const InternalTagInfo& info = FindInternalTagInfo(tag);
    return {info.accessType, info.locations};
}

std::vector<Location> GetLocations(const std::vector<LocationInfo>& locationInfos)
{
    std::vector<Location> locations;
    for (const LocationInfo& place : locationInfos)
        locations.push_back(place.location);
    return locations;
}

bool HasXmpLocation(const std::unordered_map<TagId, TagValue>& values)
{
    return std::ranges::any_of(values, [](const auto& entry) {
        return std::ranges::any_of(FindInternalTagInfo(entry.first).locations, IsXmpLocation);
    });
}

std::vector<Location> MakeLocationOrder(bool reversed, LocationOrder order)
{
    const auto index = static_cast<std::size_t>(order);
    if (index >= std::size(kOrders)) return {};
    std::vector<Location> locations(kOrders[index].begin(), kOrders[index].end());
    if (reversed) std::ranges::reverse(locations);
    return locations;
}

std::vector<Location> SortLocationsByOrder(std::span<const Location> locations, bool reversed,
                                           LocationOrder order)
{
    std::vector<Location> sorted = MakeLocationOrder(reversed, order);
    std::erase_if(sorted, [locations](Location location) {
        return std::ranges::find(locations, location) == locations.end();
    });
    return sorted;
}

}  // namespace Vyk::Metadata
