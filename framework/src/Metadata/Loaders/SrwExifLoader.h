/*
 * Lets the general raw loader read SRW files: the generator adds only the raw type and the path of
 * the raw directory.
 */
#pragma once

#include "Metadata/Loaders/RawTagGenerator.h"

class VYKExifPrivateTagGenerator_SRW : public VYKExifPrivateTagGenerator_Raw
{
    using VYKExifPrivateTagGenerator_Raw::VYKExifPrivateTagGenerator_Raw;

    RawType GetFormatRawType() const override { return kRawSamsung; }
    VYKPropertyID GetRawDirectory() const override { return {0, 330, 1}; }
};

class VYKExifLoader_SRW : public RawExifLoader<VYKExifPrivateTagGenerator_SRW>
{
};
