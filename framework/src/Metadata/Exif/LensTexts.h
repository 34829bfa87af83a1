#pragma once

#include <Vyk/Metadata/Exif/PhotoValues.h>

#include <string>
#include <string_view>

/// Whether the name only stands for one that the camera does not know, as it does for manual and adapted
/// lenses: "----", "0.0 mm f/0.0", "1-65535mm", "n/a".
bool IsUnknownLens(std::string_view name);

/// "24-70mm f/2.8", without what is unknown. Empty unless the focal length is known.
std::string DescribeLens(LensInfo info);
