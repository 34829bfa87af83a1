#pragma once

#include <Vyk/Metadata/Exif/BlackLevels.h>

#include <optional>

namespace Vyk
{

class DngPropertyID;

// Empty, with a logged error, for levels that don't fit the kind of image. Without the tag, they are 0.

/// Needs the private tags that tell the layout of a mosaic.
VYK_API std::optional<BlackLevels> GetDNGBlackLevel(const DngPropertyID& dng);
VYK_API std::optional<XtransBlackLevels> GetDNGXtransBlackLevel(const DngPropertyID& dng);

}  // namespace Vyk
