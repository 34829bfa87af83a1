#pragma once

#include <Vyk/Foundation/Export.h>

#include <optional>
#include <string>

namespace Vyk
{

class ImageOrientation;

/// False, with a logged error, for a code that EXIF does not know.
VYK_API bool ToImageOrientation(int exifCode, ImageOrientation& orientation);

/// Each code has one orientation; others are refused, even those that look the same.
VYK_API bool FromImageOrientation(const ImageOrientation& orientation, int& exifCode);

namespace Metadata
{

class Metadata;

/// The name of the image's orientation in the host's output parameters.
VYK_API std::optional<std::string> GetOutputOrientation(const Metadata& metadata);

/// Clockwise quarter turns; empty for a mirrored image.
VYK_API std::optional<int> GetOutputRotation(const Metadata& metadata);

}  // namespace Metadata

}  // namespace Vyk
