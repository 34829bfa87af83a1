#pragma once

#include "Metadata/Loaders/Cr2ExifLoader.h"
#include "Metadata/Loaders/RawTagGenerator.h"

class VYKExifPrivateTagGenerator_CRW : public VYKExifPrivateTagGenerator_Raw
{
public:
    VYKExifPrivateTagGenerator_CRW(VYKExif& exif, BodyType body, bool hasMakerNote, unsigned int precision)
        : VYKExifPrivateTagGenerator_Raw(exif, body, hasMakerNote), precision_(precision)
    {
    }

protected:
    RawType GetFormatRawType() const override { return kRawCanonCRW; }
    std::optional<Vyk::Size> GetImageSize() const override { return OrExifSize(GetCanonSensorSize(exif_)); }
    std::optional<std::uint32_t> GetBayerGrid() const override { return kBayerGridRGGB; }
    std::optional<unsigned int> GetPrecision() const override { return precision_; }

private:
    unsigned int precision_;
};

/// Reads the older files of Canon, which have records in nested heaps instead of EXIF.
class VYKExifLoader_CRW : public VYKExifLoader
{
public:
    bool IsRawFormat() const override { return true; }
    std::unique_ptr<VYKExifPrivateTagGenerator> CreateVYKExifPrivateTagGenerator(
        VYKExif& exif, BodyType body, bool hasMakerNote) const override;

    /// Reads a heap in memory. DNG files keep the maker note of these cameras so.
    static bool ReadCIFFHeap(VYKExif& exif, const void* heap, unsigned int size, bool littleEndian,
                             const VYKPropertyID& path);

protected:
    bool ReadSpecificFormatHeader(VYKStream& stream) override;
    bool ParseTiffAndDeduceBody(VYKStream& stream, VYKExif& exif, BodyType& body,
                                const std::vector<VYKPropertyID>* filters) override;
    bool ParseSpecificFormatBinaryTags(VYKStream& stream, VYKExif& exif,
                                       const std::vector<VYKPropertyID>* filters, BodyType body) override;

private:
    bool littleEndian_ = true;
    std::uint32_t heapStart_ = 0;
    unsigned int precision_ = 0;
};
