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

class VYKExifPrivateTagGenerator_LibCFA : public VYKExifPrivateTagGenerator_Raw
{
public:
    VYKExifPrivateTagGenerator_LibCFA(VYKExif& exif, BodyType body, bool hasMakerNote,
                                      const CfaHeader& header)
        : VYKExifPrivateTagGenerator_Raw(exif, body, hasMakerNote), header_(header)
    {
    }

protected:
    RawType GetFormatRawType() const override { return kRawCFA; }
    std::optional<Vyk::Size> GetImageSize() const override { return header_.GetSize(); }
    std::optional<std::uint32_t> GetBayerGrid() const override;
    std::optional<unsigned int> GetPrecision() const override { return header_.bitsPerSample; }

private:
    CfaHeader header_;
};

/// Reads files without any metadata but a description of the samples.
class VYKExifLoader_LibCFA : public VYKExifLoader
{
public:
    bool IsRawFormat() const override { return true; }
    std::unique_ptr<VYKExifPrivateTagGenerator> CreateVYKExifPrivateTagGenerator(
        VYKExif& exif, BodyType body, bool hasMakerNote) const override;

protected:
    AcceptUnknownBody GetAcceptUnknownBody() const override { return AcceptUnknownBody::Yes; }
    bool ReadSpecificFormatHeader(VYKStream& stream) override;
    bool ParseTiffAndDeduceBody(VYKStream&, VYKExif& exif, BodyType& body,
                                const std::vector<VYKPropertyID>*) override
    {
        return FindBody(exif, body);
    }

private:
    CfaHeader header_;
};
