#pragma once

class VYKExif;

namespace Vyk
{
class XmpMeta;
}

/// Removes what describes the pixels of the source file, its previews and its raw data. What says something
/// about the photograph stays.
void RemoveImageStructure(VYKExif& exif);

/// The same for an XMP packet, which also tells of previews, and of what phones write behind an image.
void RemoveImageStructure(Vyk::XmpMeta& packet);
