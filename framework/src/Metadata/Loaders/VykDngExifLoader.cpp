/*
 * Marks in two tags whether a DNG file holds more than one raw frame.
 */
#include "Metadata/Loaders/VykDngExifLoader.h"

#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/DNG/DngImageKind.h>

#include "Metadata/Exif/TagPaths.h"

bool VYKExifPrivateTagGenerator_VykDNG::SetExtraRawTags()
{
    const bool hasExtraFrames = CountRawFrames(exif_) > 1;
    // One frame gives 0 in both tags, four frames give 1. The first value is signed, the second
    // unsigned.
    return exif_.SetTagValue(Tags::kVykHasExtraFrames, hasExtraFrames ? 1 : 0) &&
           exif_.SetTagValue(Tags::kVykIsSuperRaw, hasExtraFrames ? 1u : 0u);
}
