#pragma once

class VYKExif;

namespace Vyk
{

/// Programs look for a caption, a creator or a place either in EXIF or in XMP: gives each of the two what
/// only the other, or binary IPTC, tells. No value is replaced, and a damaged packet stays as it is.
bool SynchronizeMetadata(VYKExif& exif);

}  // namespace Vyk
