#pragma once

#include <Vyk/Metadata/Model/SidecarUpdate.h>

#include <optional>
#include <string>
#include <unordered_set>

namespace Vyk::Metadata
{

struct MetadataUpdateOptions
{
    DcSubjectType subjectType = DcSubjectType::LastLevels;
};

/// Collects changes to the metadata of a file and applies them at once. A change that contradicts an earlier
/// one makes Apply refuse them all.
class VYK_API VYKMetadataUpdate
{
public:
    VYKMetadataUpdate& UpdateTag(TagId tag, const TagValue& value);
    VYKMetadataUpdate& UpdateTags(const TagValues& values);
    VYKMetadataUpdate& RemoveTag(TagId tag);
    VYKMetadataUpdate& RemoveTags(const TagIds& tags);

    // The text of the namespaces must outlive the update.

    VYKMetadataUpdate& UpdateXmpTag(const XmpTag& tag, const std::string& value);
    VYKMetadataUpdate& UpdateXmpTags(const XmpTagValues& values);
    VYKMetadataUpdate& RemoveXmpTag(const XmpTag& tag);
    VYKMetadataUpdate& RemoveXmpTags(const XmpTags& tags);

    /// Restricts the tags to these places. Can be called once.
    VYKMetadataUpdate& SetLocations(const std::unordered_set<Location>& locations);
    VYKMetadataUpdate& SetSubjectType(DcSubjectType type);

    /// Changes a JPEG, TIFF or DNG file itself, and the sidecar of other raw files. A failure leaves file and
    /// sidecar as they were. The path is UTF-8.
    ///
    /// What is removed from a raw file's EXIF or IPTC stays there, and the sidecar tells loads to hide it.
    /// Other programs still find it.
    ///
    /// Updates of one file, or of the sidecars in one folder, from several threads or processes take turns,
    /// by flock on the file or folder, and a load beside them gets the old or the new metadata. On a network
    /// share the later of two updates at once may undo the other.
    MetadataUpdateStatus Apply(const std::string& path) const;

private:
    bool Validate() const;

    bool configurationValid_ = true;
    TagValues tagValues_;
    TagIds tagsToRemove_;
    std::optional<std::unordered_set<Location>> locations_;
    XmpTagValues xmpTagsToUpdate_;
    XmpTags xmpTagsToRemove_;
    DcSubjectType subjectType_ = DcSubjectType::LastLevels;
};

}  // namespace Vyk::Metadata
