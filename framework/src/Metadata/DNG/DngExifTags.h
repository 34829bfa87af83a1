#pragma once

class VYKExif;

namespace Vyk
{

/// Gives a little-endian DNG file the EXIF and GPS tags that are still true of its image, each with the type
/// that it must have. Texts become UTF-8; what cannot be read is left out.
void SetDNGExifs(const VYKExif& exif, VYKExif& file);

}  // namespace Vyk
