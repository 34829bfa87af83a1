#pragma once

#include "Metadata/Loaders/RawTagGenerator.h"

class VYKExifPrivateTagGenerator_TifRaw : public VYKExifPrivateTagGenerator_Raw
{
    using VYKExifPrivateTagGenerator_Raw::VYKExifPrivateTagGenerator_Raw;

    RawType GetFormatRawType() const override { return kRawTIFF; }
    std::optional<Vyk::Size> GetImageSize() const override { return ReadExifSize(); }

    // The files don't describe their mosaic.

    std::optional<std::uint32_t> GetBayerGrid() const override { return kBayerGridGRBG; }
    std::optional<unsigned int> GetPrecision() const override { return 12; }
};

/// Reads the raw files of the first professional Canon cameras, which look like TIFF images.
class VYKExifLoader_TifRaw : public RawExifLoader<VYKExifPrivateTagGenerator_TifRaw>
{
    AcceptUnknownBody GetAcceptUnknownBody() const override { return AcceptUnknownBody::Yes; }
};
