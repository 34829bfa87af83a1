#pragma once

#include <Vyk/Metadata/Model/DcSubject.h>
#include <Vyk/Metadata/Model/FileFormats.h>
#include <Vyk/Metadata/Model/MetadataUpdate.h>
#include <Vyk/Metadata/Model/MetadataUpdateStatus.h>

#include <cstdint>
#include <memory>
#include <span>
#include <string>

namespace Vyk
{
class XmpMeta;
}

namespace Vyk::Metadata
{

enum class IsUpdateRequired : std::int32_t
{
    Yes = 0,
    No = 1,
};

/// Writes the texts, then removes the tags. A tag that is a path is refused.
VYK_API bool UpdateXmpMeta(XmpMeta& xmp, const XmpTagValues& xmpTagsToUpdate, const XmpTags& xmpTagsToRemove);

/// Whether any of the changes reaches the XMP packet.
VYK_API IsUpdateRequired IsXmpUpdateNeeded(const TagValues& values, const TagIds& tagsToRemove,
                                           std::span<const Location> locations,
                                           const XmpTagValues& xmpTagsToUpdate,
                                           const XmpTags& xmpTagsToRemove);

/// The packet with the changes; null on failure.
VYK_API std::shared_ptr<const XmpMeta> MakeUpdatedXMP(const TagValues& values, const TagIds& tagsToRemove,
                                                      std::span<const Location> locations,
                                                      const XmpTagValues& xmpTagsToUpdate,
                                                      const XmpTags& xmpTagsToRemove, const XmpMeta& xmp);

/// Records in a sidecar's packet which image it belongs to.
VYK_API MetadataUpdateStatus UpdateXmpFileFormatInfo(const std::string& imagePath, FileFormat format,
                                                     XmpMeta& xmp);

/// Writes all XMP of the image, with the changes, to its sidecar. A sidecar of another image, or one that
/// cannot be read, is left alone.
VYK_API MetadataUpdateStatus UpdateXmpSidecar(const TagValues& values, const TagIds& tagsToRemove,
                                              std::span<const Location> locations,
                                              const XmpTagValues& xmpTagsToUpdate,
                                              const XmpTags& xmpTagsToRemove, const std::string& imagePath,
                                              FileFormat format, DcSubjectType subjectType);

/// Whether an image that holds its XMP itself has a sidecar too.
VYK_API bool IsXmpSidecarUpdateNeededForEditableImage(const std::string& imagePath);

/// A copy with the changes; null on failure.
VYK_API std::shared_ptr<const Metadata> UpdateXmpTagsInMetadata(const Metadata& metadata,
                                                                const XmpTagValues& xmpTagsToUpdate,
                                                                const XmpTags& xmpTagsToRemove);

VYK_API bool IsXmpMetaEmpty(const XmpMeta& xmp);

}  // namespace Vyk::Metadata
