#pragma once

#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Model/SidecarUpdate.h>

#include <optional>
#include <span>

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
};

/// The metadata of a file after the changes, to be written back; empty on failure. The store holds all that
/// the file has.
std::optional<VYKExif> ApplyChanges(const MetadataChanges& changes, VYKExif& exif);

/// Whether the changes have made the directory.
bool IsNewDirectory(const VYKPropertyID& directory, const VYKExif& exif, const VYKExif& updated);

}  // namespace Vyk::Metadata
