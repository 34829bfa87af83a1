#pragma once

#include <Vyk/Metadata/Exif/ExifStore.h>

/// Whether a reader needs the tag to find and decode the pixels. Of two such tags with one number, readers
/// take the first.
bool DescribesPixels(const VYKPropertyID& directory, int tag);
