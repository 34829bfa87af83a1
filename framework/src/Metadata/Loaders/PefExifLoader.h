/*
 * Loads the metadata of Pentax raw files through the shared raw loader, with a generator that uses
 * the main directory as the raw one.
 */
#pragma once

#include "Metadata/Loaders/RawTagGenerator.h"

class VYKExifPrivateTagGenerator_PEF : public VYKExifPrivateTagGenerator_Raw
{
    using VYKExifPrivateTagGenerator_Raw::VYKExifPrivateTagGenerator_Raw;

    RawType GetFormatRawType() const override { return kRawPentax; }
    std::optional<std::uint32_t> GetBayerGrid() const override;
    VYKPropertyID GetRawDirectory() const override { return Vyk::kMainDirectory; }
};

class VYKExifLoader_PEF : public RawExifLoader<VYKExifPrivateTagGenerator_PEF>
{
};
