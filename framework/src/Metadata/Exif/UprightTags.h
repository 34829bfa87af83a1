#pragma once

class VYKExif;

namespace Vyk
{

/// For pixels that were turned by the orientation, so that nobody turns them again. Changes only the tags of
/// EXIF and XMP that exist.
bool MarkAsUpright(VYKExif& exif);

}  // namespace Vyk
