#pragma once

#include <Vyk/Metadata/Xmp/XmpMeta.h>
#include <Vyk/Metadata/Xmp/XmpSchema.h>

namespace XMP
{

/// What cannot be read is left out and logged.
FullSchema ReadFullSchema(const Vyk::XmpMeta& packet);

/// Changes only the properties whose value differs from the schema's. Throws XMP_Error for a refused value;
/// what was written before stays.
void WriteFullSchema(Vyk::XmpMeta& packet, const FullSchema& schema);

/// The property of a member of the schema, such as exif_GPSAltitudeRef. Throws std::out_of_range for an
/// unknown prefix.
Vyk::XmpTag ResolveXmpPropertyKey(const std::string& key);

}  // namespace XMP
