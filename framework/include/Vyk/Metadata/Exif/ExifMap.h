#pragma once

#include <Vyk/Metadata/Exif/PropertyId.h>
#include <Vyk/Metadata/Xmp/XmpTag.h>

#include <cstdint>
#include <map>
#include <optional>
#include <set>
#include <string>

namespace Vyk
{

/// A property of an XMP packet.
struct VYK_API XmpMatch
{
    URI namespaceUri = "";
    std::string property;
};

/// Namespace and property, joined by ":".
VYK_API std::string ToString(const XmpMatch& match);

/// How each tag that the framework handles is written, and which XMP property says the same.
class VYK_API ExifMap
{
public:
    struct VYK_API ExifAssociations
    {
        std::string key;  ///< text form of the path
        std::uint16_t type = 0;
        std::uint32_t count = 0;  ///< 0 for any number of values
        std::optional<XmpMatch> xmpMatch;

        bool operator<(const ExifAssociations& other) const { return key < other.key; }
    };

    ExifMap();

    static const ExifMap& GetTheMap();

    /// Null for a tag that is not in the map.
    const ExifAssociations* FindEntry(const VYKPropertyID& path) const;

    std::set<std::string> GetAllSupportedKeys() const;
    std::set<ExifAssociations> GetAllSupportedXmpMatches() const;

    /// False when no XMP property says the same; this is logged for tags of the map.
    bool GetXmpMatch(const std::string& key, XmpMatch& match) const;

private:
    std::map<VYKPropertyID, ExifAssociations> entries_;
};

/// The key of a tag of the map, valid as long as the library is; empty for others.
VYK_API const char* GetExifKeyName(const VYKPropertyID& path);

}  // namespace Vyk
