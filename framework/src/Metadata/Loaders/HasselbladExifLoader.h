/*
 * Loads the metadata of 3FR files through the shared raw loader, with a generator that reports the
 * Hasselblad raw type and a fixed RGGB pattern.
 */
#pragma once

#include "Metadata/Loaders/RawTagGenerator.h"

class VYKExifPrivateTagGenerator_3FR : public VYKExifPrivateTagGenerator_Raw
{
    using VYKExifPrivateTagGenerator_Raw::VYKExifPrivateTagGenerator_Raw;

    RawType GetFormatRawType() const override { return kRawHasselblad; }

    /// The files have no colour pattern.
    std::optional<std::uint32_t> GetBayerGrid() const override { return kBayerGridRGGB; }
};

class VYKExifLoader_3FR : public RawExifLoader<VYKExifPrivateTagGenerator_3FR>
{
};
