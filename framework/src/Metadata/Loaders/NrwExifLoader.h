/*
 * Loads the metadata of NRW files through the shared raw loader, with a generator that reports
 * kRawNikonNRW.
 */
#pragma once

#include "Metadata/Loaders/RawTagGenerator.h"

class VYKExifPrivateTagGenerator_NRW : public VYKExifPrivateTagGenerator_Raw
{
    using VYKExifPrivateTagGenerator_Raw::VYKExifPrivateTagGenerator_Raw;

    RawType GetFormatRawType() const override { return kRawNikonNRW; }
};

class VYKExifLoader_NRW : public RawExifLoader<VYKExifPrivateTagGenerator_NRW>
{
};
