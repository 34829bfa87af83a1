/*
 * Declares how to read an XMP packet's lens data, if any.
 */
#pragma once

#include <Vyk/Metadata/Exif/PhotoValues.h>

#include <optional>

namespace Vyk
{

class XmpMeta;

VYK_API std::optional<LensInfo> GetXmpLensInfo(const XmpMeta& packet);

}  // namespace Vyk
