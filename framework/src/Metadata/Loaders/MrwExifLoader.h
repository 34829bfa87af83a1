/*
 * Connects the Minolta header blocks to the shared raw loader, which keeps them as its facts. The
 * generator takes the pattern and the precision from the mosaic block.
 */
#pragma once

#include "Metadata/Loaders/MinoltaRawHeader.h"
#include "Metadata/Loaders/RawTagGenerator.h"

class VYKExifPrivateTagGenerator_MRW : public VYKExifPrivateTagGenerator_RawWith<MinoltaRawHeader>
{
    using VYKExifPrivateTagGenerator_RawWith::VYKExifPrivateTagGenerator_RawWith;

    RawType GetFormatRawType() const override { return kRawMinolta; }
    // Empty without a mosaic block, or if its pattern is neither 1 nor 4.
    std::optional<std::uint32_t> GetBayerGrid() const override;
    std::optional<unsigned int> GetPrecision() const override;
};

class VYKExifLoader_MRW : public RawExifLoaderWith<VYKExifPrivateTagGenerator_MRW, MinoltaRawHeader>
{
public:
    /// Throws std::runtime_error before the file is loaded.
    std::uint64_t GetExifOffset() const override;

protected:
    // False unless a block gives the position of the TIFF structure.
    bool ReadSpecificFormatHeader(VYKStream& stream) override;
    // Call it only after the header was read with success, as the position must be present.
    bool SetStreamOffsetForExif(VYKStream& stream) override;
    bool ParseSpecificFormatBinaryTags(VYKStream& stream, VYKExif& exif,
                                       const std::vector<VYKPropertyID>* filters, BodyType body) override;
};
