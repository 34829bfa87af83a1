#pragma once

#include "Metadata/Loaders/MinoltaRawHeader.h"
#include "Metadata/Loaders/RawTagGenerator.h"

class VYKExifPrivateTagGenerator_MRW : public VYKExifPrivateTagGenerator_Raw
{
public:
    VYKExifPrivateTagGenerator_MRW(VYKExif& exif, BodyType body, bool hasMakerNote,
                                   const std::optional<MinoltaRawHeader::Mosaic>& mosaic)
        : VYKExifPrivateTagGenerator_Raw(exif, body, hasMakerNote), mosaic_(mosaic)
    {
    }

protected:
    RawType GetFormatRawType() const override { return kRawMinolta; }
    std::optional<std::uint32_t> GetBayerGrid() const override;
    std::optional<unsigned int> GetPrecision() const override;

private:
    std::optional<MinoltaRawHeader::Mosaic> mosaic_;
};

class VYKExifLoader_MRW : public VYKExifLoader
{
public:
    bool IsRawFormat() const override { return true; }
    std::unique_ptr<VYKExifPrivateTagGenerator> CreateVYKExifPrivateTagGenerator(
        VYKExif& exif, BodyType body, bool hasMakerNote) const override;

    /// Throws std::runtime_error before the file is loaded.
    std::uint64_t GetExifOffset() const override;

protected:
    bool ReadSpecificFormatHeader(VYKStream& stream) override;
    bool SetStreamOffsetForExif(VYKStream& stream) override;
    bool ParseSpecificFormatBinaryTags(VYKStream& stream, VYKExif& exif,
                                       const std::vector<VYKPropertyID>* filters, BodyType body) override;

private:
    MinoltaRawHeader header_;
};
