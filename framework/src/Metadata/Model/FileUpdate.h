#pragma once

#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Model/SidecarUpdate.h>

#include <optional>
#include <span>

namespace Vyk
{
class FileUpdateLock;
}

namespace Vyk::Metadata
{

/// What an update changes in a file.
struct MetadataChanges
{
    const TagValues& values;
    const TagIds& tagsToRemove;
    std::span<const Location> locations;
    const XmpTagValues& xmpTagsToUpdate;
    const XmpTags& xmpTagsToRemove;
    DcSubjectType subjectType;
    const Metadata* seenByHost = nullptr;  ///< where that is more than the file, which has a sidecar
};

/// The metadata of a file after the changes, to be written back; empty on failure. The store holds all that
/// the file has.
std::optional<VYKExif> ApplyChanges(const MetadataChanges& changes, VYKExif& exif);

/// The lock is that of the folder: images of one name compete for a sidecar, also before it exists.
MetadataUpdateStatus UpdateXmpSidecar(const std::string& imagePath, FileFormat format,
                                      const MetadataChanges& changes, const FileUpdateLock& folderLock);

/// Whether the changes have made the directory.
bool IsNewDirectory(const VYKPropertyID& directory, const VYKExif& exif, const VYKExif& updated);

}  // namespace Vyk::Metadata
