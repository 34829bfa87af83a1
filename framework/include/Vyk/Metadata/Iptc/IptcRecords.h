#pragma once

#include <Vyk/Metadata/Exif/PropertyId.h>

#include <set>

class VYKExif;

// An IPTC block is a sequence of datasets in one property. Parsing gives each dataset a property below it:
// block:record:dataset, and :index where the dataset may occur several times.

/// Parses both blocks that an image may have. The Photoshop resources must have been parsed before.
VYK_API bool ParseIPTCNAA(VYKExif& exif);

/// Parses one block. Does nothing when that was done before.
VYK_API bool ParseIptcNaaTag(VYKExif& exif, const VYKPropertyID& location);

/// Writes the changed datasets back into the blocks, and the Photoshop tag that holds one of them. Everything
/// else in them stays as it was.
VYK_API bool DumpIPTCNAA(VYKExif& exif);

/// Makes an empty block, so that values can be written there.
VYK_API bool CreateBinaryIptcIfMissing(const VYKPropertyID& location, VYKExif& exif);

/// The properties that hold an IPTC block.
VYK_API std::set<VYKPropertyID> GetExistingIptcLocations(const VYKExif& exif);
