#pragma once

#include <Vyk/Metadata/Exif/ExifStore.h>

#include <vector>

/// Whether a reader needs the tag to find and decode the pixels. Of two such tags with one number, readers
/// take the first.
bool DescribesPixels(const VYKPropertyID& directory, int tag);

/// Whether the file has the tag with a value that could not be read, so that the usual one for an absent tag
/// would be wrong. Only known of tags that describe pixels.
bool IsPixelTagDamaged(const VYKExif& exif, const VYKPropertyID& tag);

/// Adds paths of tags to a list of the store. It ends at a length that no real file reaches.
bool AddToTagList(VYKExif& exif, const VYKPropertyID& list, const std::vector<VYKPropertyID>& tags);
