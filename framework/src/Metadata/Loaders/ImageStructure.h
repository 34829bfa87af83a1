#pragma once

class VYKExif;

/// Removes what describes the pixels of the source file, its previews and its raw data. What says something
/// about the photograph stays.
void RemoveImageStructure(VYKExif& exif);
