#pragma once

#include <Vyk/Metadata/Exif/ExifStore.h>

#include <string>

namespace Vyk
{

/// Empty for an absent tag.
std::string ReadUtf8Tag(const VYKExif& exif, const VYKPropertyID& path);

/// Gives a little-endian DNG file the EXIF and GPS tags that are still true of its image, each with the type
/// that it must have. Texts become UTF-8; what cannot be read is left out.
void SetDNGExifs(const VYKExif& exif, VYKExif& file);

}  // namespace Vyk
