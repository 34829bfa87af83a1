/*
 * Applies removals and new values to copies of EXIF, IPTC and XMP and builds a new Metadata,
 * leaving the source as it is. CreateUpdatedMetadata strips data, fills a Draft and hands it to
 * UpdateWithTagsList, which removes tags, writes values and only then brings the packet and the
 * IPTC buffer up to date. The Draft collects on the way what has to be done at the end. Old values
 * are judged by the metadata that the host saw, which may differ from the image. Any failure ends
 * the update with null, and the half-changed Draft is dropped. WriteAutoUpdateTags is a shorter
 * way without a Draft.
 */
#include <Vyk/Foundation/Text/TextTools.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Iptc/IptcRecords.h>
#include <Vyk/Metadata/Model/Metadata.h>
#include <Vyk/Metadata/Model/MetadataUpdate.h>
#include <Vyk/Metadata/Model/Strip.h>
#include <Vyk/Metadata/Model/TagAccess.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>
#include <Vyk/Metadata/Xmp/XmpSchema.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/Iptc/UnreadIptc.h"
#include "Metadata/Model/DamagedXmp.h"
#include "Metadata/Model/StripInternals.h"
#include "Metadata/Model/XmpDates.h"

#include <algorithm>
#include <tuple>

namespace Vyk::Metadata
{

namespace
{

/// A property in which other programs repeat a tag.
struct XmpCopy
{
    TagId tag;
    // Compared with case by ends_with. "Latitude" takes any property whose name ends so, while the
    // colon in ":author" asks for the whole name after the prefix.
    std::string_view name;  ///< how its path ends
    URI ns = "";            ///< any when empty
};

/// They go with a tag that is removed.
constexpr XmpCopy kXmpCopies[] = {
    {TagId::GPSDegrees, "Latitude"},  // of drones, and of what the image shows
    {TagId::GPSDegrees, "Longitude"},
    {TagId::GPSDegrees, "Longtitude"},
    {TagId::GPSDegrees, ":GPSAreaInformation"},
    {TagId::ImageCountryCode, ":CountryCode"},
    {TagId::ImageLocation, ":Sublocation"},
};

constexpr URI kAcdSee = "http://ns.acdsee.com/iptc/1.0/";
constexpr URI kMediaPro = "http://ns.iview-multimedia.com/mediapro/1.0/";

/// They would also show the old value of a tag that is changed.
constexpr XmpCopy kOutdatedXmpCopies[] = {
    {TagId::ContactCreator, ":author", kAcdSee},
    {TagId::ContentDescription, ":caption", kAcdSee},
    {TagId::ImageCountryCode, ":LocationShown[1]/Iptc4xmpExt:CountryCode"},
    {TagId::ImageLocation, ":LocationShown[1]/Iptc4xmpExt:Sublocation"},
    {TagId::Keywords, ":LastKeywordIPTC"},
    {TagId::Keywords, ":TagsList"},
    {TagId::Keywords, "pdf:Keywords"},
    {TagId::Keywords, ":weightedFlatSubject", XmpNamespace::kLr},
    {TagId::Rating, ":rating", kAcdSee},
};

/// People also keep texts of their own there, so these go only when the tag loses its text.
constexpr XmpCopy kSharedXmpCopies[] = {
    {TagId::ContentDescription, ":notes", kAcdSee},
    {TagId::Keywords, ":CatalogSets", kMediaPro},
    {TagId::Keywords, ":categories", kAcdSee},
    {TagId::Keywords, ":keywords", kAcdSee},
};

/// The copies of EXIF and XMP that an update works on.
struct Draft
{
    std::shared_ptr<Exif> exif;
    std::shared_ptr<XmpMeta> xmp;
    std::unique_ptr<XMP::FullSchema> schema;  ///< null for a packet that cannot be read
    std::set<VYKPropertyID> iptcLocations;    ///< where the image has binary IPTC
    // Set as soon as a change of XMP is tried, even if the value stays the same. It decides
    // whether the schema goes back into the packet, whether dates are adjusted and whether a
    // damaged packet is kept.
    bool xmpChanged = false;
    // Lets the IPTC buffer be rebuilt once, after all tags, instead of at each write.
    bool iptcChanged = false;
    std::vector<XmpCopy> xmpCopies;  ///< to be removed
    // Neither this pointer nor the next one owns its target; both have to outlive the draft.
    const Metadata* image = nullptr;
    const Metadata* seenByHost = nullptr;  ///< differs where the image has a sidecar
};

// Values without what a form changes by itself: line ends, blanks at the end, empty elements.

std::string Simplify(const std::string& text)
{
    // The pair has to go first, or "\r\n" would end up as two line ends.
    const std::string simple = Replace(Replace(text, "\r\n", "\n"), "\r", "\n");
    // The length of 4 keeps the zero byte in the set of blanks. "Bob \n" has its last other
    // character at 2, so 3 characters stay. A text of blanks only gives npos, which wraps to 0 and
    // leaves an empty text. Blanks at the start are kept.
    return simple.substr(0, simple.find_last_not_of(std::string(" \t\n\0", 4)) + 1);
}

// Simplifies each element, nested lists included, and drops those that end up empty: {"a ", " "}
// becomes {"a"}. Inserting at end() keeps the order in a sequence.
template <class List>
List Simplify(const List& list)
{
    List simple;
    for (const auto& element : list)
        if (auto part = Simplify(element); !part.empty()) simple.insert(simple.end(), std::move(part));
    return simple;
}

TagValue Simplify(const TagValue& value)
{
    return std::visit(
        [](const auto& content) -> TagValue {
            // Texts and lists are told by their empty(); content of other types is returned
            // unchanged.
            if constexpr (requires { content.empty(); })
                return Simplify(content);
            else
                return content;
        },
        value);
}

// Writes a value to one XMP location or, without a value, removes it there. Copies in other
// properties are only noted, since the schema must reach the packet before they can be deleted
// from it. A removal notes all three groups, a blank text the outdated and the shared ones, any
// other new text just the outdated ones, and an unchanged value none. Fails when the packet gave
// no schema.
bool ChangeXmpTag(TagId tag, const std::optional<TagValue>& value, const InternalTagInfo& info,
                  Location location, Draft& draft)
{
    draft.xmpChanged = true;
    const auto removeCopies = [&](std::span<const XmpCopy> copies) {
        std::ranges::copy_if(copies, std::back_inserter(draft.xmpCopies),
                             [tag](const XmpCopy& copy) { return copy.tag == tag; });
    };
    // A removal always counts as a change; the test of the value comes first because IsChanged
    // needs one.
    const bool isChanged = !value || IsChanged(tag, *value, *draft.seenByHost);
    if (isChanged) removeCopies(kOutdatedXmpCopies);
    if (isChanged && (!value || IsBlank(*value))) removeCopies(kSharedXmpCopies);
    if (!value) removeCopies(kXmpCopies);
    return draft.schema && WriteXmpTag(value, info, location, *draft.schema);
}

bool RemoveTagAt(Location location, TagId tag, const InternalTagInfo& info, Draft& draft)
{
    VYKExif& exif = *draft.exif->GetInternalExif();
    if (!IsXmpLocation(location))
    {
        draft.iptcChanged |= location == Location::BinaryIPTC;
        return RemoveImageTag(location, tag, info, exif);
    }
    if (tag == TagId::RightsWebStatement && exif.HasTag(VYKExifTag_Photoshop + kCopyrightUrl))
        draft.iptcChanged |= RemoveResource(kCopyrightUrl, exif);
    return ChangeXmpTag(tag, std::nullopt, info, location, draft);
}

/// The extension of IPTC knows more of a creator than hosts see, and the first place that the image shows may
/// be another one than theirs. Each stays until a host changes one of its tags.
bool StaysInExtension(TagId tag, const TagValues& values, const Draft& draft)
{
    using enum TagId;
    // The creator is judged alone, the four parts of a place together: a new ImageCity lets the
    // other given parts be written to the extension as well. Any tag but ContactCreator is treated
    // as a part of the place.
    static constexpr TagId kCreator[] = {ContactCreator};
    static constexpr TagId kPlace[] = {ImageLocation, ImageCity, ImageState, ImageCountry};
    const std::span<const TagId> parts = tag == ContactCreator ? std::span<const TagId>(kCreator) : kPlace;
    const auto isThere = [&draft](TagId part) {
        return draft.seenByHost->GetTagItemFromLocation(Location::XMPIPTCExt, part).has_value();
    };
    const auto isChanged = [&](TagId part) {
        const auto item = values.find(part);
        return item != values.end() && IsChanged(part, item->second, *draft.seenByHost);
    };
    // Both are needed: the extension has one of the parts already, and no part given in the update
    // differs from what the host saw. An extension without these parts is written as usual.
    return std::ranges::any_of(parts, isThere) && std::ranges::none_of(parts, isChanged);
}

bool WriteTagAt(Location location, TagId tag, const TagValue& value, const InternalTagInfo& info,
                Draft& draft)
{
    // XMP leaves here, so the Windows copies below are touched only for a write to Exif or IPTC.
    if (IsXmpLocation(location)) return ChangeXmpTag(tag, value, info, location, draft);
    VYKExif& exif = *draft.exif->GetInternalExif();
    // Windows copies the text of the image, not that of its sidecar. Keywords that nobody saw are no copy.
    const Metadata& copied = draft.image->GetTagItem(tag) ? *draft.image : *draft.seenByHost;
    // An unchanged value leaves the Windows copy alone, so saving a form without edits does not
    // remove it.
    if (IsChanged(tag, value, copied) && (tag != TagId::Keywords || draft.seenByHost->GetTagItem(tag)))
        RemoveWindowsCopy(tag, exif);
    if (location == Location::Exif) return WriteExifTag(tag, value, info, exif);
    draft.iptcChanged = true;
    // The blocks have to exist before a record can be written, and if they cannot be made, nothing
    // is written.
    return CreateBinaryIptcBlocksIfMissing(draft.iptcLocations, exif) && WriteIptcTag(tag, value, info, exif);
}

/// Cameras and their programs write the name of the creator as that of the owner too.
bool RemoveOwnerFromXmp(const InternalTagInfo& creator, Draft& draft)
{
    // Runs while the creator is still in the draft, because the owner is compared with it. A
    // missing property is skipped, not an error.
    for (const auto& [ns, name] :
         {std::pair(XmpNamespace::kAux, "OwnerName"), std::pair(XmpNamespace::kExifEX, "CameraOwnerName")})
    {
        Value owner;
        if (!draft.xmp->GetProperty(ns, name, ValueType::String, owner)) continue;
        const TagValue names = std::vector{owner.AsString()};
        // The owner has to equal the whole list of creators at some location: "Ann" matches
        // {"Ann"}, but not {"Ann", "Bob"}.
        const bool isCreator = std::ranges::any_of(creator.locations, [&](Location location) {
            return ReadTagFromLocation(*draft.exif->GetInternalExif(), draft.schema.get(),
                                       TagId::ContactCreator, creator, location) == names;
        });
        if (!isCreator) continue;
        draft.xmpChanged = true;
        if (!draft.xmp->DeleteProperty(ns, name)) return false;
    }
    return true;
}

/// The places of the tag where the change fails first; empty when it is done at all that are asked for.
template <class Change>
std::optional<Location> FindFailure(const InternalTagInfo& info, std::span<const Location> locations,
                                    Change&& change)
{
    // Goes through the locations of the tag, so one that is asked for but unknown to the tag is
    // passed over. Stops at the first failure, when earlier locations are already changed; the
    // callers therefore give up the whole draft.
    for (const Location location : info.locations)
        if (std::ranges::find(locations, location) != locations.end() && !change(location)) return location;
    return {};
}

bool RemoveTags(const TagIds& tags, std::span<const Location> locations, Draft& draft)
{
    for (const TagId tag : tags)
    {
        const InternalTagInfo& info = FindInternalTagInfo(tag);
        // One tag that is not writable fails the whole removal, though tags before it may already
        // be gone from the draft.
        if (info.accessType != AccessType::Writable)
            return FailFmt("{}: failed to remove. Tag {} is not writable.", VYK_FUNCTION, tag);
        // Has to come before the creator is removed, or there would be no name left to compare the
        // owner with.
        if (tag == TagId::ContactCreator && std::ranges::any_of(locations, IsXmpLocation) &&
            !RemoveOwnerFromXmp(info, draft))
            return false;
        const auto failure = FindFailure(
            info, locations, [&](Location location) { return RemoveTagAt(location, tag, info, draft); });
        if (!failure) continue;
        return FailFmt("{}:: error removing tag {} at {}", VYK_FUNCTION, tag, *failure);
    }
    return true;
}

bool UpdateTags(const TagValues& values, std::span<const Location> locations, Draft& draft)
{
    for (const auto& [tag, value] : values)
    {
        const InternalTagInfo& info = FindInternalTagInfo(tag);
        if (info.accessType != AccessType::Writable)
            return FailFmt("{}: failed to update. Tag {} is not writable.", VYK_FUNCTION, tag);
        // Checked before the first location is touched, so an invalid value is never written in
        // part.
        if (!info.IsValueValid(value, LoadingType::Checked))
            return FailFmt("{}: Tag {} invalid value obtained {}, expecting {}.", VYK_FUNCTION, tag, value,
                           info.GetValidValues());
        const auto failure = FindFailure(info, locations, [&, tag = tag, &value = value](Location location) {
            // Leaving the extension as it is counts as success, and the loop goes on to the next
            // location.
            return (location == Location::XMPIPTCExt && StaysInExtension(tag, values, draft)) ||
                   WriteTagAt(location, tag, value, info, draft);
        });
        if (!failure) continue;
        return FailFmt("{}: error writing tag {} to {}", VYK_FUNCTION, tag, *failure);
    }
    return true;
}

bool IsEmptyList(TagId tag, const TagValue& value)
{
    // An empty list of the wrong type is no request to remove. It stays among the values, where
    // UpdateTags can refuse it.
    if (!FindInternalTagInfo(tag).IsTypeValid(value)) return false;
    const auto* texts = std::get_if<std::vector<std::string>>(&value);
    const auto* keywords = std::get_if<HierarchicalKeywords>(&value);
    // Keywords count as empty when all are blank, and all_of also holds for no keywords at all. A
    // plain list has to have no elements: {""} does not count.
    return (texts && texts->empty()) || (keywords && std::ranges::all_of(*keywords, IsBlank));
}

/// What is removed stays removed.
TagValues WithoutRemovedTags(TagValues values, const TagIds& tagsToRemove, const TagIds& removedTags)
{
    // Without this, UpdateTags would write back what RemoveTags has just taken out. An empty list
    // is dropped even if its tag is not among the removed ones, as when the host never saw the
    // tag.
    std::erase_if(values, [&](const auto& item) {
        const bool isEmpty = IsEmptyList(item.first, item.second);
        // Only a real value contradicts a removal; an empty list asks for the same and gives no
        // warning.
        if (!isEmpty && tagsToRemove.contains(item.first))
            LogWarningFmt("{}: attempt to remove and to update tag {} at the same time.",
                          "Vyk::Metadata::UpdateWithTagsList", item.first);
        return isEmpty || removedTags.contains(item.first);
    });
    return values;
}

// The order matters: removals, then writes, then the schema into the packet, then the deletion of
// copies, and the IPTC buffer last. Removals and writes work on the schema, so the packet does not
// show them before SetXMPSchema.
bool UpdateWithTagsList(const TagValues& values, const TagIds& tagsToRemove,
                        std::span<const Location> locations, Draft& draft)
{
    // The name is taken outside the body of the lambda, so messages name this function and not the
    // lambda.
    const auto fail = [function = VYK_FUNCTION](const char* text) { return FailFmt("{}{}", function, text); };
    // May be null, which fails only the tags that have to go to XMP; an update of Exif or IPTC
    // alone still works.
    draft.schema = draft.xmp->GetXMPSchema();
    const TagIds removedTags = ListRemovedTags(values, tagsToRemove, *draft.seenByHost);
    if (!RemoveTags(removedTags, locations, draft)) return fail(": failed to remove tags.");
    if (!UpdateTags(WithoutRemovedTags(values, tagsToRemove, removedTags), locations, draft))
        return fail(": failed to update tags.");
    const auto isCopy = [&draft](const URI& ns, const std::string& path) {
        return std::ranges::any_of(draft.xmpCopies, [&](const XmpCopy& copy) {
            return path.ends_with(copy.name) && (copy.ns == URI("") || copy.ns == ns);
        });
    };
    if (draft.xmpChanged && !draft.xmp->SetXMPSchema(*draft.schema))
        return fail(": failed to set xmp schema.");
    // Works on the packet itself, so it has to follow SetXMPSchema, which could otherwise bring
    // the copies back from the schema.
    if (!draft.xmpCopies.empty() && !RemoveTagsFromXmp(isCopy, *draft.xmp)) return false;
    if (draft.iptcChanged && !DumpIPTCNAA(*draft.exif->GetInternalExif()))
        return fail(":: error updating IPTC NAA buffer in exif");
    return true;
}

}  // namespace

bool IsChanged(TagId tag, const TagValue& value, const Metadata& seenByHost)
{
    const std::optional<TagValue> old = seenByHost.GetTagItem(tag);
    // A form that turns "Sea\r\n" into "Sea" changes nothing. Where the host saw no value, only a
    // text or list that is not blank counts as a change.
    return old ? Simplify(*old) != Simplify(value) : !IsBlank(Simplify(value));
}

// Treats an empty list as a wish to remove the tag, whether the tag is there or not.
TagIds ListRemovedTags(const TagValues& values, TagIds tagsToRemove)
{
    for (const auto& [tag, value] : values)
        if (IsEmptyList(tag, value)) tagsToRemove.insert(tag);
    return tagsToRemove;
}

TagIds ListRemovedTags(const TagValues& values, TagIds tagsToRemove, const Metadata& seenByHost)
{
    // An empty list for a tag that the host did not see removes nothing, so a value hidden from
    // the host, as in an image with a sidecar, survives. Tags named in tagsToRemove go in any
    // case.
    for (const TagId tag : ListRemovedTags(values, {}))
        if (seenByHost.GetTagItem(tag)) tagsToRemove.insert(tag);
    const auto isNew = [&](TagId tag) {
        const auto item = values.find(tag);
        return item != values.end() && IsChanged(tag, item->second, seenByHost);
    };
    // The percentage repeats the rating and would contradict a new one. When Rating goes from 3 to
    // 5 and RatingPercent is absent or still the old one, the percentage is removed, and
    // WithoutRemovedTags then drops the old value from the update.
    if ((isNew(TagId::Rating) || tagsToRemove.contains(TagId::Rating)) && !isNew(TagId::RatingPercent))
        tagsToRemove.insert(TagId::RatingPercent);
    return tagsToRemove;
}

std::shared_ptr<const Metadata> Metadata::CreateUpdatedMetadata(
    const Metadata& source, const std::unordered_set<DataToStrip>& dataToStrip,
    const std::unordered_set<TagId>& tagsToRemove, const std::unordered_map<TagId, TagValue>& tagsToUpdate)
{
    return CreateUpdatedMetadata(source, dataToStrip, tagsToRemove, tagsToUpdate, kAllLocations);
}

std::shared_ptr<const Metadata> Metadata::CreateUpdatedMetadata(
    const Metadata& source, const std::unordered_set<DataToStrip>& dataToStrip,
    const std::unordered_set<TagId>& tagsToRemove, const std::unordered_map<TagId, TagValue>& tagsToUpdate,
    std::span<const Location> locations)
{
    // The source stands for both the image and what the host saw, as for an image without a
    // sidecar.
    return CreateUpdatedMetadata(source, dataToStrip, tagsToRemove, tagsToUpdate, locations, source);
}

std::shared_ptr<const Metadata> Metadata::CreateUpdatedMetadata(
    const Metadata& source, const std::unordered_set<DataToStrip>& dataToStrip,
    const std::unordered_set<TagId>& tagsToRemove, const std::unordered_map<TagId, TagValue>& tagsToUpdate,
    std::span<const Location> locations, const Metadata& seenByHost)
{
    const auto fail = [function = VYK_FUNCTION](const char* text) {
        return FailFmt<nullptr>("{}{}", function, text);
    };
    // Looks at the arguments only, so an empty list in tagsToUpdate does not make an update
    // destructive. Such an update may be done once in a chain; changes of values may still follow
    // it.
    const bool isDestructive = !dataToStrip.empty() || !tagsToRemove.empty();
    const bool wasDestructive = source.creationWay_ == CreationWay::DestructiveUpdate;
    if (isDestructive && wasDestructive)
        return fail(
            ": in the chain of transformations, some data was created destructively. Doing this "
            "again is forbidden.");

    auto stripped = StripMultioptionMetadata(*source.exif_, *source.xmp_, dataToStrip);
    if (!stripped) return fail(": Failed to strip Exif.");
    Draft draft;
    std::tie(draft.exif, draft.xmp) = *std::move(stripped);
    draft.image = &source;
    draft.seenByHost = &seenByHost;
    // Read from the source and not from the stripped copy, so that places are known even if
    // stripping removed their IPTC.
    draft.iptcLocations = GetExistingIptcLocations(*source.exif_->GetInternalExif());
    if (!UpdateWithTagsList(tagsToUpdate, tagsToRemove, locations, draft))
        return fail(": Failed to update Exif.");
    // Needs the new dates in the packet, so it follows the update, and it has to precede
    // SaveToExif to be stored.
    if (draft.xmpChanged && !KeepPrecision(tagsToUpdate, source, *draft.exif->GetInternalExif(), *draft.xmp))
        return fail(": Failed to update the dates.");
    const bool isXmpDamaged = HasDamagedXmp(source);
    const bool keepsPacket = isXmpDamaged && !draft.xmpChanged && dataToStrip.empty();
    if (isXmpDamaged && !keepsPacket) LogWarningFmt("{}: The damaged XMP packet is replaced.", VYK_FUNCTION);
    // Skipping the save leaves the damaged packet in Exif as it was. That holds only while XMP is
    // neither changed nor stripped; otherwise the packet made from the draft takes its place.
    if (!keepsPacket && !draft.xmp->SaveToExif(*draft.exif)) return fail(":: error writing xmp to exif");

    // The mark is passed on: after a strip, an update of values alone stays DestructiveUpdate, so
    // a later removal is still refused.
    const CreationWay way =
        isDestructive || wasDestructive ? CreationWay::DestructiveUpdate : CreationWay::NonDestructiveUpdate;
    return std::shared_ptr<const Metadata>(new Metadata(*draft.exif, *draft.xmp, way));
}

// Writes the values to every Exif and XMP location of their tags, on copies and without asking if
// a tag is writable. IPTC, copies in other properties and the creation way of the source are left
// out of account, and the result counts as Legacy.
std::shared_ptr<const Metadata> WriteAutoUpdateTags(const Metadata& metadata, const TagValues& values)
{
    Vyk::Exif exif = *metadata.GetExifRepresentation();
    const std::unique_ptr<XMP::FullSchema> schema = metadata.GetXmpRepresentation()->GetXMPSchema();
    if (!schema) return FailFmt<nullptr>("{}: failed to get XMP schema.", VYK_FUNCTION);
    for (const auto& [tag, value] : values)
    {
        const InternalTagInfo& info = FindInternalTagInfo(tag);
        // A tag without an Exif address is not an error; it goes to its XMP locations only.
        if (info.GetExifAddress() && !WriteExifTag(tag, value, info, *exif.GetInternalExif()))
            return FailFmt<nullptr>("{}: failed to set tag {} at Exif.", VYK_FUNCTION, tag);
        for (const Location location : info.locations)
        {
            if (!IsXmpLocation(location) || WriteXmpTag(value, info, location, *schema)) continue;
            return FailFmt<nullptr>("{}: failed to set tag {} at XMP.", VYK_FUNCTION, tag);
        }
    }
    const std::shared_ptr<XmpMeta> xmp = metadata.GetXmpRepresentation()->Clone();
    // With a damaged packet, or with no tag that lives in XMP, the changed schema is dropped and
    // only Exif gets the values.
    const bool writesXmp = HasXmpLocation(values) && !HasDamagedXmp(metadata);
    if (writesXmp && !xmp->SetXMPSchema(*schema))
        return FailFmt<nullptr>("{}: failed to save XMP schema.", VYK_FUNCTION);
    if (writesXmp && !xmp->SaveToExif(exif))
        return FailFmt<nullptr>("{}: failed to save XMP to Exif.", VYK_FUNCTION);
    return Metadata::CreateMetadata_Legacy(exif, *xmp);
}

std::shared_ptr<const Metadata> MetadataInternalAccess::UpdateExifUsingTagValues(
    std::shared_ptr<const Metadata> metadata, const TagValues& values, const TagIds& tagsToRemove,
    std::span<const Location> locations)
{
    // One object serves as the source and as what the host saw. The check comes first because both
    // are passed on as references.
    if (metadata) return UpdateExifUsingTagValues(*metadata, values, tagsToRemove, locations, *metadata);
    return FailFmt<nullptr>("{}: Input metadata in NULL.", VYK_FUNCTION);
}

std::shared_ptr<const Metadata> MetadataInternalAccess::UpdateExifUsingTagValues(
    const Metadata& metadata, const TagValues& values, const TagIds& tagsToRemove,
    std::span<const Location> locations, const Metadata& seenByHost)
{
    // Strips nothing, so only tagsToRemove can make this update destructive.
    return Metadata::CreateUpdatedMetadata(metadata, {}, tagsToRemove, values, locations, seenByHost);
}

}  // namespace Vyk::Metadata
