#pragma once

#include "Metadata/Loaders/RawTagGenerator.h"

/// The start of the framework's own files of raw data.
struct CfaHeader
{
    /// Of the mosaic; empty when no image can be so large.
    std::optional<Vyk::Size> GetSize() const;

    std::uint32_t halfWidth = 0;
    std::uint32_t halfHeight = 0;
    std::uint8_t layout = 0;  ///< a Vyk::BayerLayout
    std::uint8_t bitsPerSample = 0;
};

/// Empty for another format.
std::optional<CfaHeader> ReadCfaHeader(VYKStream& stream);

class VYKExifPrivateTagGenerator_LibCFA : public VYKExifPrivateTagGenerator_RawWith<CfaHeader>
{
    using VYKExifPrivateTagGenerator_RawWith::VYKExifPrivateTagGenerator_RawWith;

    RawType GetFormatRawType() const override { return kRawCFA; }
    std::optional<Vyk::Size> GetImageSize() const override { return facts_.GetSize(); }
    std::optional<std::uint32_t> GetBayerGrid() const override;
    std::optional<unsigned int> GetPrecision() const override { return facts_.bitsPerSample; }
};

/// Reads files without any metadata but a description of the samples.
class VYKExifLoader_LibCFA : public RawExifLoaderWith<VYKExifPrivateTagGenerator_LibCFA, CfaHeader>
{
    AcceptUnknownBody GetAcceptUnknownBody() const override { return AcceptUnknownBody::Yes; }
    bool ReadSpecificFormatHeader(VYKStream& stream) override;
    bool ParseTiffAndDeduceBody(VYKStream&, VYKExif& exif, BodyType& body,
                                const std::vector<VYKPropertyID>*) override
    {
        return FindBody(exif, body);
    }
};
