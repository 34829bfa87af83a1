#pragma once

#include <Vyk/Metadata/Model/TagTable.h>
#include <Vyk/Metadata/Xmp/XmpTag.h>

#include <memory>
#include <span>
#include <string>
#include <unordered_map>
#include <unordered_set>

namespace Vyk::Metadata
{

class Metadata;

using TagValues = std::unordered_map<TagId, TagValue>;
using TagIds = std::unordered_set<TagId>;

// XMP properties that are no tags of the table.

using XmpTagValues = std::unordered_map<XmpTag, std::string>;
using XmpTags = std::unordered_set<XmpTag>;

/// The tags to remove, with those that get an empty list.
TagIds ListRemovedTags(const TagValues& values, TagIds tagsToRemove);

/// An empty list removes only what the host has seen: the copies of other programs stay. A new rating also
/// removes the percentage, which tells the old one, unless that is new too.
TagIds ListRemovedTags(const TagValues& values, TagIds tagsToRemove, const Metadata& seenByHost);

/// Whether the value is new. Hosts also write back what they have read, and empty texts for absent tags.
bool IsChanged(TagId tag, const TagValue& value, const Metadata& seenByHost);

/// A copy with the values at every place of their tags but binary IPTC, also of tags that hosts may not
/// write. Null when a value does not fit its tag.
VYK_API std::shared_ptr<const Metadata> WriteAutoUpdateTags(const Metadata& metadata,
                                                            const TagValues& values);

/// For the writers of files.
class VYK_API MetadataInternalAccess
{
public:
    /// A copy with the values written, and the tags removed, at these places only. Null on failure.
    static std::shared_ptr<const Metadata> UpdateExifUsingTagValues(std::shared_ptr<const Metadata> metadata,
                                                                    const TagValues& values,
                                                                    const TagIds& tagsToRemove,
                                                                    std::span<const Location> locations);

    /// The host may have seen more than the metadata, whose image then has a sidecar.
    static std::shared_ptr<const Metadata> UpdateExifUsingTagValues(const Metadata& metadata,
                                                                    const TagValues& values,
                                                                    const TagIds& tagsToRemove,
                                                                    std::span<const Location> locations,
                                                                    const Metadata& seenByHost);
};

}  // namespace Vyk::Metadata
