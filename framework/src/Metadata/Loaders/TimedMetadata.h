#pragma once

class VYKExif;
class VYKStream;

/// Adds the maker-note tags that a CR3 file keeps in the track of its timed metadata. They tell the colours.
void AddTimedMakerNoteTags(VYKStream& stream, VYKExif& exif);
