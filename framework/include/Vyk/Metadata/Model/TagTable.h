#pragma once

#include <Vyk/Metadata/Model/TagId.h>
#include <Vyk/Metadata/Model/TagValue.h>

#include <cstdint>
#include <iosfwd>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <unordered_map>
#include <variant>
#include <vector>

class VYKExif;

namespace XMP
{
struct FullSchema;
}

namespace Vyk::Metadata
{

enum class TagType : std::int32_t
{
    String,
    Int,
    Key,  ///< a number in the file, one of a few names for the host
    Double,
    ArrayOfStrings,
    GPSLatitudeAndLongitude,
    GPSAltitudeItem,
    HierarchicalKeywords,
    DateTime,
    ExposureProgram,
};

enum class AccessType : std::int32_t
{
    ReadOnly,
    Writable,
    AutoUpdated,  ///< written by the framework when it saves an image
};

/// The places where a file keeps a tag.
enum class Location : std::int32_t
{
    Exif,
    BinaryIPTC,
    XMP,
    XMPIPTC,
    XMPIPTCExt,
    XMPExif,  ///< the XMP mirror of an EXIF tag
};

constexpr bool IsXmpLocation(Location location)
{
    return location >= Location::XMP && location <= Location::XMPExif;
}

/// Which place is believed when several hold a tag. Binary IPTC always comes last.
enum class LocationOrder : std::int32_t
{
    XmpFirst,
    XmpExifFirst,
    ExifFirst,
    XmpIptcFirst,
};

enum class LoadingType : std::int32_t
{
    Checked,
    Unchecked,
};

VYK_API std::ostream& operator<<(std::ostream& stream, TagType type);
VYK_API std::ostream& operator<<(std::ostream& stream, Location location);

struct InternalTagInfo;

/// Reads and writes a tag whose EXIF form is more than one plain property.
struct ExifComplexPropertyAccessor
{
    std::optional<TagValue> (*get)(const VYKExif&, const InternalTagInfo&, TagId);
    bool (*set)(TagId, const TagValue&, const InternalTagInfo&, VYKExif&);
};

/// Reads and writes a tag in the schema image of an XMP packet. No value removes the tag.
struct XMPComplexPropertyAccessor
{
    std::optional<TagValue> (*get)(const XMP::FullSchema&);
    bool (*set)(XMP::FullSchema&, const std::optional<TagValue>&);
};

/// One place of a tag.
struct VYK_API LocationInfo
{
    explicit LocationInfo(const VYKPropertyID& path);
    LocationInfo(const ExifComplexPropertyAccessor& accessor, const VYKPropertyID& path);
    explicit LocationInfo(IPTCTag tag);
    LocationInfo(Location location, const XMPComplexPropertyAccessor& accessor);

    Location location;
    std::variant<VYKPropertyID, IPTCTag> address;  ///< an empty path for XMP
    std::optional<XMPComplexPropertyAccessor> xmpAccessor;
    std::optional<ExifComplexPropertyAccessor> exifAccessor;
};

/// All that is known of a tag.
struct VYK_API InternalTagInfo
{
    InternalTagInfo(std::string name, AccessType accessType, TagType tagType, LocationOrder locationOrder,
                    std::vector<LocationInfo> locationInfos, std::vector<TagValue> allowedValues = {});

    bool HasLocation(Location location) const;

    // Of the first place of its kind.

    std::optional<VYKPropertyID> GetExifAddress() const;
    std::optional<IPTCTag> GetIptcAddress() const;
    std::optional<ExifComplexPropertyAccessor> GetExifComplexPropertyAccessor() const;
    std::optional<XMPComplexPropertyAccessor> GetXMPComplexPropertyAccessor(Location location) const;

    /// Empty when any value of the type is allowed.
    const std::vector<TagValue>& GetValidValues() const { return allowedValues; }

    bool IsTypeValid(const TagValue& value) const;

    /// Whether the value may be written to the tag.
    bool IsValueValid(const TagValue& value, LoadingType loadingType) const;

    AccessType accessType;
    std::vector<Location> locations;  ///< the kinds of the places below, each once
    TagType tagType;
    std::string name;
    std::vector<LocationInfo> locationInfos;
    std::vector<TagValue> allowedValues;
    LocationOrder locationOrder;
};

/// What a host may know of a tag.
struct TagInfo
{
    AccessType accessType;
    std::vector<Location> locations;
};

/// The table of all tags.
VYK_API const std::map<TagId, InternalTagInfo>& GetInternalTagInfos();

// Both throw std::out_of_range for a number that is no tag.

VYK_API const InternalTagInfo& FindInternalTagInfo(TagId tag);
VYK_API TagInfo FindTagInfo(TagId tag);

VYK_API std::vector<Location> GetLocations(const std::vector<LocationInfo>& locationInfos);

/// Whether any of the tags can be stored in XMP.
VYK_API bool HasXmpLocation(const std::unordered_map<TagId, TagValue>& values);

/// All places, the most trusted first.
VYK_API std::vector<Location> MakeLocationOrder(bool reversed, LocationOrder order);

/// The given places in that order, each once.
VYK_API std::vector<Location> SortLocationsByOrder(std::span<const Location> locations, bool reversed,
                                                   LocationOrder order);

}  // namespace Vyk::Metadata
