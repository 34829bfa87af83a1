/*
 * Works out the complete metadata of a file after a set of changes, without writing the file
 * itself. The changes go through a Metadata object made from the file's store, first the tag
 * values, then single XMP tags, then the keywords, and the resulting store is taken out of it.
 * Afterwards the XMP packet is either put back as it was or, if it had to change, the removals are
 * repeated in the packets of the sub-images. A failed step ends the work with an empty result.
 */
#include "Metadata/Model/FileUpdate.h"

#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Model/Metadata.h>
#include <Vyk/Metadata/Tiff/TiffUpdate.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/Exif/RequiredTags.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Model/DamagedXmp.h"
#include "Metadata/Xmp/CheckedPacket.h"
#include "Metadata/Xmp/XmpInternals.h"

#include <algorithm>
#include <vector>

namespace Vyk::Metadata
{

namespace
{

// Each step takes the result of the one before, and null from one skips the rest and reaches the
// caller.
std::shared_ptr<const Metadata> Update(const MetadataChanges& changes, const VYKExif& exif)
{
    std::shared_ptr<const Metadata> metadata = Metadata::CreateMetadata_Legacy(Exif(exif));
    // Without a host's view to go by, the file's own metadata takes its place.
    metadata = MetadataInternalAccess::UpdateExifUsingTagValues(
        *metadata, changes.values, changes.tagsToRemove, changes.locations,
        changes.seenByHost ? *changes.seenByHost : *metadata);
    if (metadata && !(changes.xmpTagsToUpdate.empty() && changes.xmpTagsToRemove.empty()))
        metadata = UpdateXmpTagsInMetadata(*metadata, changes.xmpTagsToUpdate, changes.xmpTagsToRemove);
    if (metadata && NeedsFullDcKeywords(changes.subjectType, changes.values, changes.locations))
        metadata = MakeFullDcKeywords(metadata);
    return metadata;
}

/// The same packet with all left out that readers do not need.
std::vector<signed char> MakeCompact(const std::vector<signed char>& packet)
{
    constexpr XMP_OptionBits kOptions =
        kXMP_OmitPacketWrapper | kXMP_OmitXMPMetaElement | kXMP_UseCompactFormat | kXMP_OmitAllFormatting;
    // Declared before the toolkit object, so that it is released only after that object is
    // destroyed.
    const XmpLock lock;
    SXMPMeta xmp;
    xmp.Parse(CheckedPacket({reinterpret_cast<const char*>(packet.data()), packet.size()},
                            CheckedPacket::Origin::Toolkit));
    const std::string text = xmp.SerializeToBuffer(kOptions, 1);
    return {text.begin(), text.end()};
}

/// Some programs write the same XMP into each image of a DNG file. Only what is removed matters there, and a
/// packet keeps its size, as nothing may move.
bool RemoveFromSubImages(const MetadataChanges& changes, VYKExif& exif)
{
    // Changes that only set values leave the sub-images alone.
    const TagIds tagsToRemove = ListRemovedTags(changes.values, changes.tagsToRemove);
    if (tagsToRemove.empty()) return true;
    // Paths are collected first and the packets written later, so the store does not change while
    // it is being enumerated.
    std::vector<VYKPropertyID> packets;
    exif.EnumerateTags(VYKExif::kWithoutMakerNoteTags, [&packets](const VYKPropertyID& path, const VYKExif&) {
        if (path.GetTag() == Tags::kXmpPacket.GetTag() && path.isChildOf(Tags::kSubIfds))
            packets.push_back(path);
        return true;
    });
    for (const VYKPropertyID& path : packets)
    {
        std::vector<signed char> bytes = exif.GetRawTagValue(path);
        XmpMeta old;
        const auto* text = reinterpret_cast<const char*>(bytes.data());
        // A packet that cannot be read is left as it is and does not fail the update.
        if (old.LoadFromBuffer(text, static_cast<unsigned int>(bytes.size()), nullptr).code !=
            XmpMeta::LoadStatusCode::Success)
            continue;
        // An empty Exif and no new values: only the removal acts on this packet.
        const auto updated = MetadataInternalAccess::UpdateExifUsingTagValues(
            Metadata::CreateMetadata_Legacy(Exif(), old), {}, tagsToRemove, changes.locations);
        // Comparing the serialized texts keeps a packet byte for byte if the removal found nothing
        // in it.
        if (!updated || updated->GetXmpRepresentation()->SaveToString() == old.SaveToString()) continue;
        VYKExifLocal store;
        updated->GetXmpRepresentation()->SaveToExifWithOptionalPadding(XmpMeta::NeedXmpPadding::No, store);
        std::vector<signed char> packet = store.GetRawTagValue(Tags::kXmpPacket);
        // The compact form is a second try, used only when the normal one is too long for the old
        // space.
        if (packet.size() > bytes.size()) packet = MakeCompact(packet);
        if (packet.size() > bytes.size())
            return FailFmt("{}: The XMP packet {} has no room for the change.", VYK_FUNCTION,
                           path.ToString());
        // Spaces fill the rest: a new packet of 2800 bytes in place of 3000 gets 200 of them, and
        // the tag keeps its size.
        std::fill(std::ranges::copy(packet, bytes.begin()).out, bytes.end(), ' ');
        exif.SetRawTagValue(path, exif.GetTagType(path), bytes);
    }
    return true;
}

}  // namespace

// A directory without tags counts as missing, so one that was there but empty is new once it gets
// a tag.
bool IsNewDirectory(const VYKPropertyID& directory, const VYKExif& exif, const VYKExif& updated)
{
    return GetIfdTags(exif, directory).empty() && !GetIfdTags(updated, directory).empty();
}

std::optional<VYKExif> ApplyChanges(const MetadataChanges& changes, VYKExif& exif)
{
    const bool changesXmp =
        IsXmpUpdateNeeded(changes.values, changes.tagsToRemove, changes.locations, changes.xmpTagsToUpdate,
                          changes.xmpTagsToRemove) == IsUpdateRequired::Yes;
    // A damaged packet stops only those updates that would rewrite it; others carry it over
    // unchanged.
    if (changesXmp && HasDamagedXmp(exif))
        return FailFmt<std::nullopt>("{}: The XMP packet is damaged. It would be lost.", VYK_FUNCTION);
    // Has to come before Update, which builds the metadata from this store.
    ParseIRBAndIPTCTags(exif);
    const std::shared_ptr<const Metadata> metadata = Update(changes, exif);
    if (!metadata) return {};
    Exif result = *metadata->GetExifRepresentation();
    VYKExif updated = result.GetInternalExif()->ReleaseExifData();
    if (!changesXmp)
    {
        // The packet is removed first, so that a file without one does not gain one from the
        // update.
        updated.RemoveTag(Tags::kXmpPacket);
        if (exif.HasTag(Tags::kXmpPacket)) VYKExif_CopyPropertyItem(exif, updated, Tags::kXmpPacket);
    }
    else if (!RemoveFromSubImages(changes, updated))
        return {};
    // What readers take an image for that names no other.
    constexpr int kSrgb = 1;
    const int colorSpace = updated.HasTag(Tags::kIccProfile) ? kUncalibratedColorSpace : kSrgb;
    // An Exif directory that already had tags is not completed or given a colour space here.
    if (IsNewDirectory(kExifDirectory, exif, updated) &&
        !(AddRequiredExifTags(updated) && updated.SetTagValue(Tags::kColorSpace, colorSpace)))
        return {};
    return updated;
}

}  // namespace Vyk::Metadata
