#pragma once

#include "Metadata/Loaders/Cr2ExifLoader.h"
#include "Metadata/Loaders/RawTagGenerator.h"

using CrwPrecision = unsigned int;

class VYKExifPrivateTagGenerator_CRW : public VYKExifPrivateTagGenerator_RawWith<CrwPrecision>
{
    using VYKExifPrivateTagGenerator_RawWith::VYKExifPrivateTagGenerator_RawWith;

    RawType GetFormatRawType() const override { return kRawCanonCRW; }
    std::optional<Vyk::Size> GetImageSize() const override { return OrExifSize(GetCanonSensorSize(exif_)); }
    std::optional<std::uint32_t> GetBayerGrid() const override { return kBayerGridRGGB; }
    std::optional<unsigned int> GetPrecision() const override { return facts_; }
};

/// Reads the older files of Canon, which have records in nested heaps instead of EXIF.
class VYKExifLoader_CRW : public RawExifLoaderWith<VYKExifPrivateTagGenerator_CRW, CrwPrecision>
{
public:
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
};
