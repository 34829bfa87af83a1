/*
 * Applies tag changes to the XMP of an image and saves the result as a sidecar, or returns a
 * changed packet or metadata object in memory. UpdateXmpSidecar loads the image without its
 * sidecar, merges the sidecar in, and lets UpdatePacket apply the changes; it then completes the
 * packet and saves it as the last step, so an earlier failure writes no sidecar. For camera raw
 * formats it also lists in the sidecar which EXIF, IPTC and XMP properties count as removed.
 * UpdateXmpMeta is the common step for changes given as plain XMP tags.
 */
#include <Vyk/Foundation/Errors/StatusTemplate.h>
#include <Vyk/Foundation/Files/PathStrings.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Loaders/ExifLoader.h>
#include <Vyk/Metadata/Model/Metadata.h>
#include <Vyk/Metadata/Model/SidecarUpdate.h>
#include <Vyk/Metadata/Model/TagAccess.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>

#include "Foundation/Files/FileLocks.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/Model/CameraRawFormats.h"
#include "Metadata/Model/DamagedXmp.h"
#include "Metadata/Model/FileUpdate.h"
#include "Metadata/Model/XmpDates.h"
#include "Metadata/Xmp/SidecarMerge.h"
#include "Metadata/Xmp/VisitProperties.h"

#include <algorithm>
#include <vector>

namespace Vyk::Metadata
{

namespace
{

// An empty list of locations gives false for every tag.
bool HasAnyLocation(TagId tag, std::span<const Location> locations)
{
    const InternalTagInfo& info = FindInternalTagInfo(tag);
    return std::ranges::any_of(locations, [&info](Location location) { return info.HasLocation(location); });
}

/// Removes the tags from EXIF and IPTC, and lists those that were there. The image itself stays as it is.
void HideTags(const TagIds& tags, std::span<const Location> locations, VYKExif& exif,
              RemovedProperties& removed)
{
    for (const TagId tag : tags)
        for (const Location location : locations)
        {
            const InternalTagInfo& info = FindInternalTagInfo(tag);
            // XMP locations are left out here, as UpdatePacket makes the changes to the packet.
            if (IsXmpLocation(location) || !info.HasLocation(location)) continue;
            const std::uint32_t count = exif.GetPropertyItemsCount();
            RemoveImageTag(location, tag, info, exif);
            // A drop in the item count proves that the tag was there: from 40 to 39 it is listed,
            // while a count that stays at 40 adds nothing.
            if (exif.GetPropertyItemsCount() < count) removed.insert(GetRemovedName(info, location));
        }
}

/// The host may have seen more than the packet.
std::shared_ptr<const XmpMeta> UpdatePacket(const TagValues& values, const TagIds& tagsToRemove,
                                            std::span<const Location> locations,
                                            const XmpTagValues& xmpTagsToUpdate,
                                            const XmpTags& xmpTagsToRemove, const XmpMeta& xmp,
                                            const Metadata& seenByHost)
{
    // Both MakeUpdatedXMP and UpdateXmpSidecar come through here, so messages carry this fixed
    // name whichever of them made the call.
    constexpr const char* kFunction = "Vyk::Metadata::MakeUpdatedXMP";
    // The changes are applied to a metadata object with an empty Exif, so its content comes from
    // the packet alone; seenByHost is passed separately.
    const auto metadata = MetadataInternalAccess::UpdateExifUsingTagValues(
        *Metadata::CreateMetadata_Legacy(Exif(), xmp), values, tagsToRemove, locations, seenByHost);
    if (!metadata) return FailFmt<nullptr>("{}: failed to update XMP values", kFunction);
    if (xmpTagsToUpdate.empty() && xmpTagsToRemove.empty()) return metadata->GetXmpRepresentation();

    // The plain XMP tags go into a clone, after the tag values, so they win where both set the
    // same property.
    const std::shared_ptr<XmpMeta> updated = metadata->GetXmpRepresentation()->Clone();
    if (UpdateXmpMeta(*updated, xmpTagsToUpdate, xmpTagsToRemove)) return updated;
    return FailFmt<nullptr>("{}: failed to update XMP meta", kFunction);
}

}  // namespace

// Works in place and stops at the first failure, with the changes made until then still in the
// packet; the callers here therefore pass a clone. Removals follow updates, so a tag in both lists
// ends up removed.
bool UpdateXmpMeta(XmpMeta& xmp, const XmpTagValues& xmpTagsToUpdate, const XmpTags& xmpTagsToRemove)
{
    for (const auto& [tag, value] : xmpTagsToUpdate)
    {
        if (!IsValidXmpTagName(tag.name))
            return FailFmt("{}: tag {} updating is not allowed", VYK_FUNCTION, tag.name);
        if (xmp.SetProperty(tag.ns, tag.name, value)) continue;
        return FailFmt("{}: failed to set XMP tag {}", VYK_FUNCTION, tag.name);
    }
    for (const XmpTag& tag : xmpTagsToRemove)
    {
        if (!IsValidXmpTagName(tag.name))
            return FailFmt("{}: tag {} removing is not allowed", VYK_FUNCTION, tag.name);
        if (xmp.DeleteProperty(tag.ns, tag.name)) continue;
        return FailFmt("{}: failed to set XMP tag {}", VYK_FUNCTION, tag.name);
    }
    return true;
}

// Looks at where the changes go, not at whether they alter anything: setting a tag to the value it
// already has still gives Yes. With no XMP location in the list, values and tagsToRemove count for
// nothing, and only the plain XMP tags can make an update necessary.
IsUpdateRequired IsXmpUpdateNeeded(const TagValues& values, const TagIds& tagsToRemove,
                                   std::span<const Location> locations, const XmpTagValues& xmpTagsToUpdate,
                                   const XmpTags& xmpTagsToRemove)
{
    std::vector<Location> xmpLocations;
    std::ranges::copy_if(locations, std::back_inserter(xmpLocations), IsXmpLocation);
    const auto reachesXmp = [&](TagId tag) { return HasAnyLocation(tag, xmpLocations); };
    const bool isNeeded = !xmpTagsToUpdate.empty() || !xmpTagsToRemove.empty() ||
                          std::ranges::any_of(values, reachesXmp, &TagValues::value_type::first) ||
                          std::ranges::any_of(tagsToRemove, reachesXmp);
    return isNeeded ? IsUpdateRequired::Yes : IsUpdateRequired::No;
}

std::shared_ptr<const XmpMeta> MakeUpdatedXMP(const TagValues& values, const TagIds& tagsToRemove,
                                              std::span<const Location> locations,
                                              const XmpTagValues& xmpTagsToUpdate,
                                              const XmpTags& xmpTagsToRemove, const XmpMeta& xmp)
{
    // With no image at hand, the packet itself stands for what the host has seen.
    return UpdatePacket(values, tagsToRemove, locations, xmpTagsToUpdate, xmpTagsToRemove, xmp,
                        *Metadata::CreateMetadata_Legacy(Exif(), xmp));
}

MetadataUpdateStatus UpdateXmpFileFormatInfo(const std::string& imagePath, FileFormat format, XmpMeta& xmp)
{
    if (!xmp.SetProperty(XmpNamespace::kPhotoshop, "SidecarForExtension", GetFileExtension(imagePath)))
        return FailFmt<MetadataUpdateStatus::Error>("{}: failed to update photoshop:SidecarForExtension",
                                                    VYK_FUNCTION);
    const std::string mimeType = GetFormatMimeType(format);
    // A format without a MIME type is no failure; dc:format then keeps whatever the packet had.
    if (mimeType.empty() || xmp.SetProperty(XmpNamespace::kDc, "format", mimeType))
        return MetadataUpdateStatus::Success;
    return FailFmt<MetadataUpdateStatus::Error>("{}: failed to update dc:format", VYK_FUNCTION);
}

MetadataUpdateStatus UpdateXmpSidecar(const TagValues& values, const TagIds& tagsToRemove,
                                      std::span<const Location> locations,
                                      const XmpTagValues& xmpTagsToUpdate, const XmpTags& xmpTagsToRemove,
                                      const std::string& imagePath, FileFormat format,
                                      DcSubjectType subjectType)
{
    // The lock is a temporary that lives until the end of this full expression, so it is held for
    // the whole update, from loading to saving.
    return UpdateXmpSidecar(imagePath, format,
                            {values, tagsToRemove, locations, xmpTagsToUpdate, xmpTagsToRemove, subjectType},
                            FileUpdateLock::ForFolderOf(imagePath));
}

// The caller must hold the lock for the image's folder. The parameter has no name because the body
// doesn't use it; it makes callers show that they have one.
MetadataUpdateStatus UpdateXmpSidecar(const std::string& imagePath, FileFormat format,
                                      const MetadataChanges& changes, const FileUpdateLock&)
{
    // Bound by position: the names must stay in the order of the members of MetadataChanges.
    const auto& [values, tagsToRemove, locations, xmpTagsToUpdate, xmpTagsToRemove, subjectType, seenByHost] =
        changes;
    const auto fail = [function = VYK_FUNCTION](const std::string& text) {
        return FailFmt<MetadataUpdateStatus::Error>("{}: {}", function, text);
    };
    StatusTemplate<ExifStatusCode> status;
    Exif exif;
    if (!exif.Load(imagePath, ExifLoadingOptionsNoXmpSidecar(), &status, nullptr))
        return fail(fmt::format("failed to load metadata for format {} with status: {}",
                                static_cast<int>(format), static_cast<int>(status.code)));
    // Must come before MergeSidecar, which works on the same Exif. ListRemovedXmp later needs the
    // packet as the image alone has it.
    const std::unique_ptr<const XmpMeta> embedded = XmpMeta::CreateFromExifOrEmpty(*exif.GetInternalExif());
    const bool hasSidecar = MergeSidecar(*exif.GetInternalExif(), imagePath);
    const std::shared_ptr<const Metadata> metadata = Metadata::CreateMetadata_Legacy(exif);
    // A damaged packet stops the update only when there is a sidecar to join it with.
    if (hasSidecar && HasDamagedXmp(*metadata))
        return fail("the XMP of the image and its sidecar cannot be joined");
    XmpMeta oldSidecar;
    const std::optional<std::string> oldPath =
        LoadSidecarOfImage(imagePath, VYK_FUNCTION + ": cannot update the XMP sidecar", oldSidecar);
    const RemovedProperties oldRemoved = oldPath ? GetRemovedProperties(oldSidecar) : RemovedProperties();
    // Starts from the old list, so that earlier removals stay listed and a difference between the
    // two shows that this update hid something new.
    RemovedProperties removed = oldRemoved;
    if (IsCameraRaw(format))
    {
        // A new rating goes to XMP alone.
        TagValues written = values;
        // Unless XMP is among the locations, the rating is left out of the values from which the
        // hidden tags are worked out. The original values, passed to UpdatePacket below, still
        // have it.
        if (std::ranges::find(locations, Location::XMP) == locations.end()) written.erase(TagId::Rating);
        HideTags(ListRemovedTags(written, tagsToRemove, *metadata), locations, *exif.GetInternalExif(),
                 removed);
    }
    // Both conditions are needed. Removing a tag from an EXIF location of a raw file changes
    // nothing in XMP by itself, yet the list of removed properties has grown and must be saved.
    if (removed == oldRemoved && IsXmpUpdateNeeded(values, tagsToRemove, locations, xmpTagsToUpdate,
                                                   xmpTagsToRemove) == IsUpdateRequired::No)
        return MetadataUpdateStatus::Skipped;

    const auto updated = UpdatePacket(values, tagsToRemove, locations, xmpTagsToUpdate, xmpTagsToRemove,
                                      *metadata->GetXmpRepresentation(), *metadata);
    if (!updated) return fail("failed to make updated XMP");
    const std::shared_ptr<XmpMeta> xmp = updated->Clone();
    if (!KeepPrecision(values, *metadata, *exif.GetInternalExif(), *xmp))
        return fail("failed to write the dates");
    const MetadataUpdateStatus infoStatus = UpdateXmpFileFormatInfo(imagePath, format, *xmp);
    if (infoStatus != MetadataUpdateStatus::Success) return infoStatus;
    // The lookup and std::get throw when the keywords are absent or of another type, so
    // NeedsFullDcKeywords may be true only if values holds HierarchicalKeywords for that tag.
    if (NeedsFullDcKeywords(subjectType, values, locations) &&
        !WriteFullDcSubject(*xmp, std::get<HierarchicalKeywords>(values.at(TagId::Keywords))))
        return fail("failed to write full dc subject.");
    if (IsCameraRaw(format))
    {
        // Compares the embedded packet with the new one, so it has to follow the steps that set
        // properties in it. The list is then stored in that same packet.
        ListRemovedXmp(*embedded, *xmp, removed);
        if (!SetRemovedProperties(removed, *xmp)) return fail("failed to list the removed properties");
    }
    // An existing sidecar is saved under its own path; a new path is chosen only if there was
    // none, and failing to find one fails the update.
    const std::optional<std::string> sidecarPath = oldPath ? oldPath : ChooseNewSidecarPath(imagePath);
    if (sidecarPath && xmp->SaveToXMPFile(*sidecarPath)) return MetadataUpdateStatus::Success;
    return fail("failed to save XMP for image: " + imagePath);
}

// True just when a sidecar of the image can be loaded.
bool IsXmpSidecarUpdateNeededForEditableImage(const std::string& imagePath)
{
    XmpMeta sidecar;
    return LoadSidecarOfImage(imagePath, VYK_FUNCTION + ": failed to load XMP sidecar file", sidecar)
        .has_value();
}

std::shared_ptr<const Metadata> UpdateXmpTagsInMetadata(const Metadata& metadata,
                                                        const XmpTagValues& xmpTagsToUpdate,
                                                        const XmpTags& xmpTagsToRemove)
{
    const std::shared_ptr<XmpMeta> xmp = metadata.GetXmpRepresentation()->Clone();
    if (!UpdateXmpMeta(*xmp, xmpTagsToUpdate, xmpTagsToRemove))
        return FailFmt<nullptr>("{}: failed to update XMP meta", VYK_FUNCTION);
    // Unlike UpdateXmpSidecar, which refuses to join a damaged packet with a sidecar, this goes on
    // with a warning.
    if (HasDamagedXmp(metadata)) LogWarningFmt("{}: The damaged XMP packet is replaced.", VYK_FUNCTION);
    Exif exif = *metadata.GetExifRepresentation();
    // The new packet is saved into the Exif and also passed on its own, so both sides of the new
    // object carry the change.
    if (xmp->SaveToExif(exif)) return Metadata::CreateMetadata_Legacy(exif, *xmp);
    return FailFmt<nullptr>("{}: failed to save XMP.", VYK_FUNCTION);
}

// One visited property is enough to make the packet count as not empty.
bool IsXmpMetaEmpty(const XmpMeta& xmp)
{
    bool isEmpty = true;
    // A visit may change the packet.
    VisitProperties(*xmp.Clone(), [&isEmpty](const URI&, const std::string&, bool) { isEmpty = false; });
    return isEmpty;
}

}  // namespace Vyk::Metadata
