#pragma once

#include "Metadata/Loaders/RawTagGenerator.h"

/// The files tell neither the size of their mosaic nor where it lies.
struct TifRawCamera
{
    const char* model;
    Vyk::Size sensor;
    std::uint32_t position;
};

/// Null for a camera that is not supported.
const TifRawCamera* FindTifRawCamera(const VYKExif& exif);

class VYKExifPrivateTagGenerator_TifRaw : public VYKExifPrivateTagGenerator_Raw
{
    using VYKExifPrivateTagGenerator_Raw::VYKExifPrivateTagGenerator_Raw;

    RawType GetFormatRawType() const override { return kRawTIFF; }
    std::optional<Vyk::Size> GetImageSize() const override;

    // The files don't describe their mosaic.

    std::optional<std::uint32_t> GetBayerGrid() const override { return kBayerGridGRBG; }
    std::optional<unsigned int> GetPrecision() const override { return 12; }
};

/// Reads the raw files of the first professional Canon cameras, which look like TIFF images.
class VYKExifLoader_TifRaw : public RawExifLoader<VYKExifPrivateTagGenerator_TifRaw>
{
    AcceptUnknownBody GetAcceptUnknownBody() const override { return AcceptUnknownBody::Yes; }
};
