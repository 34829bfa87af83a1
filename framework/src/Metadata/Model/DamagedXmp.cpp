/*
 * Tells an XMP packet that fails to load from one that is absent, so that callers can spare it.
 */
#include "Metadata/Model/DamagedXmp.h"

#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Model/Metadata.h>
#include <Vyk/Metadata/Model/SidecarUpdate.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>

#include "Metadata/Exif/TagPaths.h"

namespace Vyk::Metadata
{

bool HasDamagedXmp(const VYKExif& exif)
{
    XmpMeta xmp;
    const XmpMeta::LoadStatusCode code = xmp.LoadFromExif(&exif, nullptr).code;
    return code != XmpMeta::LoadStatusCode::Success && code != XmpMeta::LoadStatusCode::NoData;
}

bool HasDamagedXmp(const Metadata& metadata)
{
    const VYKExif& exif = *metadata.GetExifRepresentation()->GetInternalExif();
    // The packet is parsed last, and just when the tag exists while the XMP of the metadata is
    // empty.
    return exif.HasTag(Tags::kXmpPacket) && IsXmpMetaEmpty(*metadata.GetXmpRepresentation()) &&
           HasDamagedXmp(exif);
}

}  // namespace Vyk::Metadata
