#pragma once

#include <Vyk/Metadata/Exif/ExifStore.h>

#include <span>
#include <vector>

/// Whether a reader needs the tag to find and decode the pixels. Of two such tags with one number, readers
/// take the first.
bool DescribesPixels(const VYKPropertyID& directory, int tag);

bool IsInMakerNote(const VYKPropertyID& directory);

/// The tag that lists those of the directory whose values could not be read: all of a maker note, elsewhere
/// those that describe pixels. It lists a directory whose end the file lacks.
VYKPropertyID GetListOfDamagedTags(const VYKPropertyID& directory);

/// Whether the file has the tag with a value that could not be read, or may have had it, so that the usual
/// one for an absent tag would be wrong.
bool IsTagDamaged(const VYKExif& exif, const VYKPropertyID& tag);

/// Whether one of the tags is damaged, which is logged.
bool HasDamagedTags(const VYKExif& exif, const VYKPropertyID& directory, std::span<const int> tags);

/// The same for the tags that tell how the samples of a sensor are stored, and their colours.
bool HasDamagedMosaicTags(const VYKExif& exif, const VYKPropertyID& directory);

/// Adds paths of tags to a list of the store. It ends at a length that no real file reaches.
bool AddToTagList(VYKExif& exif, const VYKPropertyID& list, const std::vector<VYKPropertyID>& tags);
