#pragma once

#include <Vyk/Metadata/Exif/PropertyId.h>
#include <Vyk/Metadata/Model/Metadata.h>

#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <unordered_set>
#include <utility>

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

/// Stripped copies; empty on failure.
std::optional<std::pair<std::shared_ptr<Exif>, std::shared_ptr<XmpMeta>>> StripMultioptionMetadata(
    const Exif& exif, const XmpMeta& xmp, const std::unordered_set<Metadata::DataToStrip>& dataToStrip);

/// The properties of the image and its colours, which it keeps without its EXIF.
std::set<VYKPropertyID> ExifPropertiesToKeep();

}  // namespace Vyk::Metadata
