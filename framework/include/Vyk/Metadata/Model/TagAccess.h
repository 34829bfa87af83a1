#pragma once

#include <Vyk/Metadata/Model/TagTable.h>

#include <optional>
#include <set>

namespace Vyk
{
class Value;
}

namespace Vyk::Metadata
{

// Values

/// The value as the tag's type wants it; empty, with a logged error, for a value that does not fit. Types
/// above ArrayOfStrings have readers of their own.
VYK_API std::optional<TagValue> MakeTagValue(TagId tag, const InternalTagInfo& info, const Value& value);

/// False for the same types, which leaves the output as it is.
VYK_API bool ConvertTagValueToValue(const TagValue& value, Value& out);

// Reading a tag at one place

VYK_API std::optional<TagValue> ReadTagFromExif(const VYKExif& exif, const InternalTagInfo& info, TagId tag);
VYK_API std::optional<TagValue> ReadTagFromIptc(const VYKExif& exif, const InternalTagInfo& info, TagId tag);
VYK_API std::optional<TagValue> ReadTagFromXmp(const XMP::FullSchema& schema, const InternalTagInfo& info,
                                               Location location);

/// Whether the value is text without letters: cameras keep room for texts by filling them with blanks.
bool IsBlank(const TagValue& value);

/// Whichever of these fits. The schema may be null.
std::optional<TagValue> ReadTagFromLocation(const VYKExif& exif, const XMP::FullSchema* schema, TagId tag,
                                            const InternalTagInfo& info, Location location);

// Writing and removing a tag at one place. Nothing here asks whether the tag may be written, or checks the
// value beyond its type. An absent tag is removed successfully.

VYK_API bool WriteExifTag(TagId tag, const TagValue& value, const InternalTagInfo& info, VYKExif& exif);
VYK_API bool RemoveExifTag(TagId tag, const InternalTagInfo& info, VYKExif& exif);

/// Writes into the IPTC blocks that there are.
VYK_API bool WriteIptcTag(TagId tag, const TagValue& value, const InternalTagInfo& info, VYKExif& exif);
VYK_API bool RemoveIptcTag(TagId tag, const InternalTagInfo& info, VYKExif& exif);

/// Where Windows writes copies of tags, which hosts do not see.
inline constexpr std::pair<TagId, VYKPropertyID> kWindowsCopies[] = {
    {TagId::StatusTitle, {0, 40091}},
    {TagId::UserComment, {0, 40092}},
    {TagId::ContactCreator, {0, 40093}},
    {TagId::Keywords, {0, 40094}},
};
void RemoveWindowsCopy(TagId tag, VYKExif& exif);

/// Whichever of these fits. The copy for Windows goes with it.
bool RemoveImageTag(Location location, TagId tag, const InternalTagInfo& info, VYKExif& exif);

/// Makes an empty IPTC block at each of the paths where there is none.
VYK_API bool CreateBinaryIptcBlocksIfMissing(const std::set<VYKPropertyID>& locations, VYKExif& exif);

/// No value removes the tag.
VYK_API bool WriteXmpTag(const std::optional<TagValue>& value, const InternalTagInfo& info, Location location,
                         XMP::FullSchema& schema);

// Plain EXIF properties

VYK_API std::optional<TagValue> DefaultExifGetter(const VYKExif& exif, const InternalTagInfo& info,
                                                  TagId tag);
VYK_API bool DefaultExifSetter(const TagValue& value, const InternalTagInfo& info, VYKExif& exif);

}  // namespace Vyk::Metadata
