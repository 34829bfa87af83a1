#include "Metadata/Loaders/MrwExifLoader.h"

#include <Vyk/Metadata/Streams/ByteStreams.h>

#include <stdexcept>

std::optional<std::uint32_t> VYKExifPrivateTagGenerator_MRW::GetBayerGrid() const
{
    switch (mosaic_ ? mosaic_->pattern : 0)
    {
        case 1: return kBayerGridRGGB;
        case 4: return kBayerGridGBRG;
        default: return std::nullopt;
    }
}

std::optional<unsigned int> VYKExifPrivateTagGenerator_MRW::GetPrecision() const
{
    return mosaic_ ? std::optional<unsigned int>(mosaic_->precision) : std::nullopt;
}

std::unique_ptr<VYKExifPrivateTagGenerator> VYKExifLoader_MRW::CreateVYKExifPrivateTagGenerator(
    VYKExif& exif, BodyType body, bool hasMakerNote) const
{
    return std::make_unique<VYKExifPrivateTagGenerator_MRW>(exif, body, hasMakerNote, header_.mosaic);
}

std::uint64_t VYKExifLoader_MRW::GetExifOffset() const
{
    if (!header_.tiffPosition) throw std::runtime_error("Minolta Exif offset is not assigned");
    return *header_.tiffPosition;
}

bool VYKExifLoader_MRW::ReadSpecificFormatHeader(VYKStream& stream)
{
    header_ = MinoltaRawHeader::Read(stream).value_or(MinoltaRawHeader());
    return header_.tiffPosition.has_value();
}

bool VYKExifLoader_MRW::SetStreamOffsetForExif(VYKStream& stream)
{
    return stream.Seek(static_cast<std::int64_t>(*header_.tiffPosition), VYKStream::kFromStart);
}

bool VYKExifLoader_MRW::ParseSpecificFormatBinaryTags(VYKStream&, VYKExif& exif,
                                                      const std::vector<VYKPropertyID>*, BodyType)
{
    return header_.SaveSensorSize(exif) && header_.SaveWhiteBalance(exif);
}
