#pragma once

#include <Vyk/Foundation/Geometry/Orientation.h>

#include <optional>

class VYKExif;

namespace Vyk
{

/// How the image is to be shown. XMP counts more than EXIF.
OrientationType GetShownOrientation(const VYKExif& exif);

/// For pixels that were turned by the orientation, so that nobody turns them again. Changes only the tags of
/// EXIF and XMP that exist.
bool MarkAsUpright(VYKExif& exif);

/// The same, and keeps how the pixels were turned.
bool MarkAsTurned(VYKExif& exif, OrientationType turn);

/// What undoes the turn of an image that goes into a file whose orientation would turn it again.
std::optional<OrientationType> GetTurnBack(const VYKExif& image, const VYKExif& file);

}  // namespace Vyk
