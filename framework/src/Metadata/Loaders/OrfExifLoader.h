/*
 * Declares how Olympus raw files are loaded: the generator takes the main directory as the raw one
 * and works out pattern and precision itself, and the loader replaces the TIFF step to let in a
 * second signature.
 */
#pragma once

#include "Metadata/Loaders/RawTagGenerator.h"

class VYKExifPrivateTagGenerator_ORF : public VYKExifPrivateTagGenerator_Raw
{
    using VYKExifPrivateTagGenerator_Raw::VYKExifPrivateTagGenerator_Raw;

    RawType GetFormatRawType() const override { return kRawOlympus; }
    std::optional<std::uint32_t> GetBayerGrid() const override;
    std::optional<unsigned int> GetPrecision() const override;
    VYKPropertyID GetRawDirectory() const override { return Vyk::kMainDirectory; }
};

class VYKExifLoader_ORF : public RawExifLoader<VYKExifPrivateTagGenerator_ORF>
{
    /// Some files have a signature that no other format has.
    bool ParseTiffAndDeduceBody(VYKStream& stream, VYKExif& exif, BodyType& body,
                                const std::vector<VYKPropertyID>* filters) override;
};
