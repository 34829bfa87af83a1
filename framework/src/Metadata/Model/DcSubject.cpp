/*
 * Decides whether dc:subject must list the keywords of all levels, and makes metadata in which it
 * does. The given metadata are shared and constant, so the change is made in copies of the XMP and
 * EXIF parts, from which new metadata are created.
 */
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Model/DcSubject.h>
#include <Vyk/Metadata/Model/Metadata.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"

#include <algorithm>

namespace Vyk::Metadata
{

bool NeedsFullDcKeywords(DcSubjectType type, const std::unordered_map<TagId, TagValue>& values,
                         std::span<const Location> locations)
{
    return type == DcSubjectType::AllLevels && values.contains(TagId::Keywords) &&
           std::ranges::find(locations, Location::XMPIPTC) != locations.end();
}

std::shared_ptr<const Metadata> MakeFullDcKeywords(std::shared_ptr<const Metadata> metadata)
{
    if (!metadata) return FailFmt<nullptr>("{}: originalMetadata is NULL.", VYK_FUNCTION);
    const std::optional<TagValue> keywords =
        metadata->GetTagItemFromLocation(Location::XMPIPTC, TagId::Keywords);
    // With no keywords there is nothing to expand, and the caller gets the same object back, not a
    // copy.
    if (!keywords) return metadata;

    const std::shared_ptr<XmpMeta> xmp = metadata->GetXmpRepresentation()->Clone();
    Exif exif = *metadata->GetExifRepresentation();
    if (!WriteFullDcSubject(*xmp, std::get<HierarchicalKeywords>(*keywords)))
        return FailFmt<nullptr>("{}: failed write full dc:subject.", VYK_FUNCTION);
    // The packet inside EXIF has to be renewed too, or it would still hold the former dc:subject.
    if (!xmp->SaveToExif(exif)) return FailFmt<nullptr>("{}: failed to save XMP.", VYK_FUNCTION);
    return Metadata::CreateMetadata_Legacy(exif, *xmp);
}

}  // namespace Vyk::Metadata
