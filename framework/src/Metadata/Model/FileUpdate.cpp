#include "Metadata/Model/FileUpdate.h"

#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Model/Metadata.h>
#include <Vyk/Metadata/Tiff/TiffUpdate.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/Exif/RequiredTags.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Model/DamagedXmp.h"

namespace Vyk::Metadata
{

namespace
{

std::shared_ptr<const Metadata> Update(const MetadataChanges& changes, const VYKExif& exif)
{
    std::shared_ptr<const Metadata> metadata = MetadataInternalAccess::UpdateExifUsingTagValues(
        Metadata::CreateMetadata_Legacy(Exif(exif)), changes.values, changes.tagsToRemove, changes.locations);
    if (metadata && !(changes.xmpTagsToUpdate.empty() && changes.xmpTagsToRemove.empty()))
        metadata = UpdateXmpTagsInMetadata(*metadata, changes.xmpTagsToUpdate, changes.xmpTagsToRemove);
    if (metadata && NeedsFullDcKeywords(changes.subjectType, changes.values, changes.locations))
        metadata = MakeFullDcKeywords(metadata);
    return metadata;
}

}  // namespace

bool IsNewDirectory(const VYKPropertyID& directory, const VYKExif& exif, const VYKExif& updated)
{
    return GetIfdTags(exif, directory).empty() && !GetIfdTags(updated, directory).empty();
}

std::optional<VYKExif> ApplyChanges(const MetadataChanges& changes, VYKExif& exif)
{
    const bool changesXmp =
        IsXmpUpdateNeeded(changes.values, changes.tagsToRemove, changes.locations, changes.xmpTagsToUpdate,
                          changes.xmpTagsToRemove) == IsUpdateRequired::Yes;
    if (changesXmp && HasDamagedXmp(exif))
    {
        LogErrorFmt("{}: The XMP packet is damaged. It would be lost.", VYK_FUNCTION);
        return {};
    }
    ParseIRBAndIPTCTags(exif);
    const std::shared_ptr<const Metadata> metadata = Update(changes, exif);
    if (!metadata) return {};
    Exif result = *metadata->GetExifRepresentation();
    VYKExif updated = result.GetInternalExif()->ReleaseExifData();
    if (!changesXmp)
    {
        updated.RemoveTag(Tags::kXmpPacket);
        if (exif.HasTag(Tags::kXmpPacket)) VYKExif_CopyPropertyItem(exif, updated, Tags::kXmpPacket);
    }
    // What readers take an image for that names no other.
    constexpr int kSrgb = 1;
    const int colorSpace = updated.HasTag(Tags::kIccProfile) ? kUncalibratedColorSpace : kSrgb;
    if (IsNewDirectory(kExifDirectory, exif, updated) &&
        !(AddRequiredExifTags(updated) && updated.SetTagValue(Tags::kColorSpace, colorSpace)))
        return {};
    return updated;
}

}  // namespace Vyk::Metadata
