#pragma once

#include <Vyk/Foundation/Geometry/Orientation.h>

#include <optional>

class VYKExif;

namespace Vyk
{

class XmpMeta;

/// How the image is to be shown. In raw and DNG files, XMP or the sidecar comes first. In others EXIF does,
/// as programs that turn the pixels reset nothing else; XMP counts only where EXIF names no orientation.
OrientationType GetShownOrientation(const VYKExif& exif, bool isRaw);

/// For metadata with the raw type, which that of thumbnails lacks.
OrientationType GetShownOrientation(const VYKExif& exif);

/// Gives the EXIF of a new file the orientation that the source is shown with: most programs look nowhere
/// else.
bool SynchronizeOrientation(const VYKExif& source, VYKExif& output);

/// Does nothing to a packet that tells no orientation.
bool ReplaceOrientation(int code, XmpMeta& packet);

/// For pixels that were turned by the orientation, so that nobody turns them again. Changes only the tags of
/// EXIF and XMP that exist.
bool MarkAsUpright(VYKExif& exif);

/// The same, and keeps how the pixels were turned.
bool MarkAsTurned(VYKExif& exif, OrientationType turn);

/// What undoes the turn of an image that goes into a file whose orientation would turn it again.
std::optional<OrientationType> GetTurnBack(const VYKExif& image, const VYKExif& file);

}  // namespace Vyk
