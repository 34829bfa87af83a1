#include "Metadata/Loaders/VykDngExifLoader.h"

#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/DNG/DngImageKind.h>

bool VYKExifPrivateTagGenerator_VykDNG::SetExtraRawTags()
{
    const bool hasExtraFrames = CountRawFrames(exif_) > 1;
    return exif_.SetTagValue({9, 60}, hasExtraFrames ? 1 : 0) &&
           exif_.SetTagValue({9, 70}, hasExtraFrames ? 1u : 0u);
}
