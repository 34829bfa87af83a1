/*
 * Gathers changes to an image's tags and XMP tags and writes them where its format keeps them: in
 * the file for JPEG, TIFF and DNG, in a sidecar for camera raw. The methods that update, remove or
 * set merely collect; a repeated update is logged and remembered in configurationValid_, and Apply
 * refuses the whole update later. Apply validates, picks the target from the file format and
 * writes under a lock. An image that holds its XMP itself may have a sidecar as well, and then
 * both are written, with the old sidecar kept at hand in case the image fails.
 */
#include <Vyk/Foundation/Files/FileSystem.h>
#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/ImageIO/LoadImage.h>
#include <Vyk/Metadata/Model/Metadata.h>
#include <Vyk/Metadata/Model/UpdateBuilder.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>

#include "Foundation/Errors/ExceptionBarrier.h"
#include "Foundation/Files/FileLocks.h"
#include "Foundation/Files/SafeFileWriter.h"
#include "Foundation/Log/FileLog.h"
#include "Foundation/Log/FunctionName.h"
#include "ImageIO/Tiff/TiffFormatDetection.h"
#include "Metadata/Jpeg/JpegFileUpdate.h"
#include "Metadata/Model/CameraRawFormats.h"
#include "Metadata/Tiff/TiffFileUpdate.h"
#include "Metadata/Xmp/SidecarMerge.h"

#include <algorithm>
#include <vector>

namespace Vyk::Metadata
{

namespace
{

enum class UpdateTarget
{
    None,
    JpegFile,
    TiffFile,
    Sidecar,
};

// The question about camera raw comes first, so a format that IsCameraRaw accepts goes to the
// sidecar even if the switch lists it too.
UpdateTarget FindTarget(FileFormat format)
{
    if (IsCameraRaw(format)) return UpdateTarget::Sidecar;
    switch (format)
    {
        case FileFormat::Jpeg: return UpdateTarget::JpegFile;
        case FileFormat::Tiff:
        case FileFormat::TiffRaw:
        case FileFormat::OtherDng:
        case FileFormat::Dng:
        case FileFormat::VykDng: return UpdateTarget::TiffFile;
        default: return UpdateTarget::None;
    }
}

/// The sidecar of an image that holds its XMP itself, when it has one and the changes concern it.
std::optional<std::string> FindSidecarToUpdate(const std::string& path, const MetadataChanges& changes)
{
    // Asked before the sidecar is loaded: changes that don't concern XMP leave it alone, and the
    // image is written by itself.
    if (IsXmpUpdateNeeded(changes.values, changes.tagsToRemove, changes.locations, changes.xmpTagsToUpdate,
                          changes.xmpTagsToRemove) == IsUpdateRequired::No)
        return {};
    XmpMeta sidecar;
    return LoadSidecarOfImage(
        path, "Vyk::Metadata::IsXmpSidecarUpdateNeededForEditableImage: failed to load XMP sidecar file",
        sidecar);
}

// Writes the sidecar first and the image second. If the sidecar fails, the image is still
// untouched; if the image fails, the old sidecar is put back, so the two don't end up with
// different values.
MetadataUpdateStatus UpdateImageAndSidecar(const std::string& path, FileFormat format,
                                           const MetadataChanges& changes, const FileUpdateLock& lock)
{
    MetadataChanges imageChanges = changes;
    // Captures imageChanges by reference, since seenByHost is filled in after this line and has to
    // reach the image's update.
    const auto updateImage = [&] {
        return FindTarget(format) == UpdateTarget::JpegFile
                   ? UpdateJpegMetadata(path, path, imageChanges)
                   : UpdateDngOrTiffMetadata(path, path, imageChanges, lock);
    };
    // Held for as long as the old sidecar may come back, but not while an image without one is written.
    if (const auto folderLock = FileUpdateLock::ForFolderOf(path);
        const std::optional<std::string> sidecarPath = FindSidecarToUpdate(path, changes))
    {
        // Written beforehand: the disk may be full by the time that it is needed.
        SafeFileWriter oldSidecar(*sidecarPath);
        // A failure to read or copy the old text returns here, before either update has started.
        std::string text;
        if (!ReadFileIntoString(*sidecarPath, text) || !oldSidecar.Write(text.data(), text.size()))
            return MetadataUpdateStatus::Error;
        // Has to be loaded before the sidecar changes, or it would show the new values instead of
        // those that the host saw. imageChanges holds a bare pointer to it, so this shared_ptr
        // must live until updateImage is done.
        const std::shared_ptr<const Metadata> seenByHost = Metadata::LoadMetadata(path, nullptr);
        imageChanges.seenByHost = seenByHost.get();
        MetadataUpdateStatus status = UpdateXmpSidecar(path, format, changes, folderLock);
        if (status != MetadataUpdateStatus::Success) return status;
        status = updateImage();
        // The copy replaces the sidecar just in this case; after a success it is left uncommitted.
        if (status != MetadataUpdateStatus::Success) oldSidecar.Commit();
        return status;
    }
    return updateImage();
}

}  // namespace

VYKMetadataUpdate& VYKMetadataUpdate::UpdateTag(TagId tag, const TagValue& value)
{
    return UpdateTags({{tag, value}});
}

VYKMetadataUpdate& VYKMetadataUpdate::UpdateTags(const TagValues& values)
{
    for (const auto& [tag, value] : values)
    {
        // emplace keeps the first value and reports the second. Updating a tag twice makes the
        // configuration invalid even if both values are equal.
        if (tagValues_.emplace(tag, value).second) continue;
        LogErrorFmt("{}: Tag {} was updated already.", VYK_FUNCTION, static_cast<int>(tag));
        configurationValid_ = false;
    }
    return *this;
}

VYKMetadataUpdate& VYKMetadataUpdate::RemoveTag(TagId tag) { return RemoveTags({tag}); }

VYKMetadataUpdate& VYKMetadataUpdate::RemoveTags(const TagIds& tags)
{
    // Removing a tag twice is harmless, unlike updating it twice.
    tagsToRemove_.insert(tags.begin(), tags.end());
    return *this;
}

VYKMetadataUpdate& VYKMetadataUpdate::UpdateXmpTag(const XmpTag& tag, const std::string& value)
{
    return UpdateXmpTags({{tag, value}});
}

VYKMetadataUpdate& VYKMetadataUpdate::UpdateXmpTags(const XmpTagValues& values)
{
    for (const auto& [tag, value] : values)
    {
        if (xmpTagsToUpdate_.emplace(tag, value).second) continue;
        LogErrorFmt("{}: Xmp tag {} was updated already.", VYK_FUNCTION, tag.name);
        configurationValid_ = false;
    }
    return *this;
}

VYKMetadataUpdate& VYKMetadataUpdate::RemoveXmpTag(const XmpTag& tag) { return RemoveXmpTags({tag}); }

VYKMetadataUpdate& VYKMetadataUpdate::RemoveXmpTags(const XmpTags& tags)
{
    xmpTagsToRemove_.insert(tags.begin(), tags.end());
    return *this;
}

// The first call wins, and a second one makes the configuration invalid. An empty set counts as a
// choice: it means no location, whereas without a call Apply takes all of them.
VYKMetadataUpdate& VYKMetadataUpdate::SetLocations(const std::unordered_set<Location>& locations)
{
    if (locations_)
    {
        LogErrorFmt("{}: Locations were set already.", VYK_FUNCTION);
        configurationValid_ = false;
    }
    else
        locations_ = locations;
    return *this;
}

VYKMetadataUpdate& VYKMetadataUpdate::SetSubjectType(DcSubjectType type)
{
    // Unlike the locations, a later type simply replaces the earlier one.
    subjectType_ = type;
    return *this;
}

bool VYKMetadataUpdate::Validate() const
{
    const auto fail = [function = VYK_FUNCTION](const char* text) {
        return FailFmt("{}: {}", function, text);
    };
    // The order of the calls doesn't tell whether an update or a removal should win, so a tag that
    // is in both sets is refused.
    const auto isUpdated = [this](TagId tag) { return tagValues_.contains(tag); };
    const auto isXmpUpdated = [this](const XmpTag& tag) { return xmpTagsToUpdate_.contains(tag); };
    if (!configurationValid_) return fail("Metadata update configuration is incorrect.");
    if (std::ranges::any_of(tagsToRemove_, isUpdated)) return fail("The same tag is updated and removed.");
    if (std::ranges::any_of(xmpTagsToRemove_, isXmpUpdated))
        return fail("The same xmp tag is updated and removed.");
    return true;
}

MetadataUpdateStatus VYKMetadataUpdate::Apply(const std::string& path) const
{
    const FileLogScope log(path, FileLogScope::Errors::All);
    if (!Validate())
        return FailFmt<MetadataUpdateStatus::DuplicatedItemsError>(
            "{}: Metadata update configuration is incorrect.", VYK_FUNCTION);
    std::vector<Location> locations(Metadata::kAllLocations.begin(), Metadata::kAllLocations.end());
    if (locations_) locations.assign(locations_->begin(), locations_->end());
    // Tags are written per location, XMP tags are not. With SetLocations({}) and one UpdateTag the
    // result is Skipped; one UpdateXmpTag more and the update goes ahead. A subject type alone
    // doesn't count as a change.
    const bool changesTags = !locations.empty() && !(tagValues_.empty() && tagsToRemove_.empty());
    if (!changesTags && xmpTagsToUpdate_.empty() && xmpTagsToRemove_.empty())
        return MetadataUpdateStatus::Skipped;

    const FileFormat format = GetFileFormat(path);
    const UpdateTarget target = FindTarget(format);
    // The branches merely choose the message; the return for both follows them.
    if (format == FileFormat::Unknown)
        LogErrorFmt("{}: {}.", VYK_FUNCTION,
                    DescribeUnknownFormat(FromFileSystem(path), "Unknown image format"));
    else if (target == UpdateTarget::None)
        LogErrorFmt("{}: Metadata update is not supported for format {}. Its files end in .{}.", VYK_FUNCTION,
                    static_cast<int>(format), *ListExtensionsForFileFormat(format).begin());
    if (target == UpdateTarget::None) return MetadataUpdateStatus::Error;

    const MetadataChanges changes{tagValues_,       tagsToRemove_,    locations,
                                  xmpTagsToUpdate_, xmpTagsToRemove_, subjectType_};
    // The lock is taken inside the lambda, so that an exception from taking it is logged like
    // those from the update. The image is locked before its folder for either target; keep that
    // order, as two updates that lock in opposite orders could wait for each other.
    const auto update = [&] {
        const FileUpdateLock lock(path);
        return target == UpdateTarget::Sidecar
                   ? UpdateXmpSidecar(path, format, changes, FileUpdateLock::ForFolderOf(path))
                   : UpdateImageAndSidecar(path, format, changes, lock);
    };
    // An exception leaves no value, which becomes Error.
    return CallAndLogExceptions(VYK_FUNCTION, update).value_or(MetadataUpdateStatus::Error);
}

}  // namespace Vyk::Metadata
