#include "Metadata/DNG/DngSynchronization.h"

#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Model/TagAccess.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>
#include <Vyk/Metadata/Xmp/XmpSchema.h>

#include <algorithm>

namespace Vyk
{

namespace
{

using Metadata::InternalTagInfo;
using Metadata::Location;
using Metadata::TagId;
using Metadata::TagValue;

bool IsShared(TagId tag, const InternalTagInfo& info)
{
    // The places of the first three do not all mean the same; the others have rules of their own.
    static constexpr TagId kApart[] = {TagId::CreateDateTime, TagId::Software, TagId::CameraProfile,
                                       TagId::Rating, TagId::Orientation};
    return info.accessType == Metadata::AccessType::Writable && std::ranges::count(kApart, tag) == 0;
}

/// A value that a place cannot hold stays where it is.
void FillGaps(TagId tag, const InternalTagInfo& info, VYKExif& exif, XMP::FullSchema& schema)
{
    const auto read = [&](Location location) {
        return ReadTagFromLocation(exif, &schema, tag, info, location);
    };
    std::optional<TagValue> value;
    for (const Location location : SortLocationsByOrder(info.locations, false, info.locationOrder))
        if (!value || IsBlank(*value)) value = read(location);
    if (!value || IsBlank(*value)) return;
    if (info.HasLocation(Location::Exif) && !read(Location::Exif)) WriteExifTag(tag, *value, info, exif);
    for (const Location location : {Location::XMP, Location::XMPIPTC})
        if (info.HasLocation(location) && !read(location)) WriteXmpTag(value, info, location, schema);
}

}  // namespace

bool SynchronizeMetadata(VYKExif& exif)
{
    XmpMeta xmp;
    if (xmp.LoadFromExif(&exif, nullptr).code != XmpMeta::LoadStatusCode::Success) return true;
    const std::unique_ptr<XMP::FullSchema> schema = xmp.GetXMPSchema();
    if (!schema) return true;
    for (const auto& [tag, info] : Metadata::GetInternalTagInfos())
        if (IsShared(tag, info)) FillGaps(tag, info, exif, *schema);
    return xmp.SetXMPSchema(*schema) && xmp.SaveToExif(&exif);
}

}  // namespace Vyk
