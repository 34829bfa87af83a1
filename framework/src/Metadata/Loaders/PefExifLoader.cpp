#include "Metadata/Loaders/PefExifLoader.h"

#include <Vyk/Metadata/Query/PrivateTags.h>

std::optional<std::uint32_t> VYKExifPrivateTagGenerator_PEF::GetBayerGrid() const
{
    // The pattern is big-endian in little-endian files too.
    return GetBayerGridFromCfaBuffer(exif_, false);
}
