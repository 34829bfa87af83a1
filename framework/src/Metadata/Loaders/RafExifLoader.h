#pragma once

#include "Metadata/Loaders/RawTagGenerator.h"

class VYKStream;

namespace RAF
{

/// Where the parts of the file lie.
struct Header
{
    std::uint32_t jpegOffset = 0;
    std::uint32_t jpegLength = 0;
    std::uint32_t recordsOffset = 0;
    std::uint32_t recordsLength = 0;
    std::uint32_t dataOffset = 0;
    std::uint32_t dataLength = 0;
};

/// Reads the start of the file. Empty, with a logged error, for another format.
std::optional<Header> ReadHeader(VYKStream& stream);

}  // namespace RAF

class VYKExifPrivateTagGenerator_RAF : public VYKExifPrivateTagGenerator_Raw
{
public:
    using VYKExifPrivateTagGenerator_Raw::VYKExifPrivateTagGenerator_Raw;

protected:
    RawType GetFormatRawType() const override;
    std::optional<Vyk::Size> GetImageSize() const override;
    std::optional<std::uint32_t> GetBayerGrid() const override;
    std::optional<unsigned int> GetPrecision() const override;
};

/// Reads Fujifilm's files: a JPEG image with the metadata, and two lists of tags about the mosaic.
class VYKExifLoader_RAF : public RawExifLoader<VYKExifPrivateTagGenerator_RAF>
{
protected:
    bool ReadSpecificFormatHeader(VYKStream& stream) override;
    bool ParseTiffAndDeduceBody(VYKStream& stream, VYKExif& exif, BodyType& body,
                                const std::vector<VYKPropertyID>* filters) override;
    bool ParseSpecificFormatBinaryTags(VYKStream& stream, VYKExif& exif,
                                       const std::vector<VYKPropertyID>* filters, BodyType body) override;

private:
    RAF::Header header_;
};
