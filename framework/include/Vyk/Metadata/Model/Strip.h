#pragma once

#include <Vyk/Metadata/Model/Metadata.h>

#include <functional>
#include <string>

class VYKExif;

namespace Vyk::Metadata
{

/// Tells by its namespace and path, such as "tiff:WhitePoint[2]", whether a property is to go.
using XmpPredicate = std::function<bool(const URI&, const std::string&)>;

VYK_API bool RemoveTagsFromXmp(const XmpPredicate& isRemoved, XmpMeta& xmp);

// What a failure leaves behind may be half stripped.

/// Keeps what is needed to show the image, and IPTC.
VYK_API bool StripOnlyExif(XmpMeta& xmp, VYKExif& exif);
VYK_API bool StripOnlyIptc(XmpMeta& xmp, VYKExif& exif);

/// Removes the properties that have no counterpart in EXIF or IPTC.
VYK_API bool StripOnlyXmp(XmpMeta& xmp);

}  // namespace Vyk::Metadata
