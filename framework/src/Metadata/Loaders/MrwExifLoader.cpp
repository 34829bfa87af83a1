/*
 * Loads Minolta raw files with the help of the blocks at their head. Reading the header fills the
 * facts of the loader, from which it then finds the TIFF structure and saves the sensor size and
 * white balance, while the generator answers from its mosaic.
 */
#include "Metadata/Loaders/MrwExifLoader.h"

#include <Vyk/Metadata/Streams/ByteStreams.h>

#include <stdexcept>

std::optional<std::uint32_t> VYKExifPrivateTagGenerator_MRW::GetBayerGrid() const
{
    // A missing mosaic block is treated as pattern 0, which has no answer, just like an unknown
    // pattern.
    switch (facts_.mosaic ? facts_.mosaic->pattern : 0)
    {
        case 1: return kBayerGridRGGB;
        case 4: return kBayerGridGBRG;
        default: return std::nullopt;
    }
}

std::optional<unsigned int> VYKExifPrivateTagGenerator_MRW::GetPrecision() const
{
    return facts_.mosaic ? std::optional<unsigned int>(facts_.mosaic->precision) : std::nullopt;
}

std::uint64_t VYKExifLoader_MRW::GetExifOffset() const
{
    if (!facts_.tiffPosition) throw std::runtime_error("Minolta Exif offset is not assigned");
    return *facts_.tiffPosition;
}

bool VYKExifLoader_MRW::ReadSpecificFormatHeader(VYKStream& stream)
{
    // A failed read also replaces the facts, so nothing remains of an earlier file. Without a
    // position the header is refused, because SetStreamOffsetForExif uses it unchecked.
    facts_ = MinoltaRawHeader::Read(stream).value_or(MinoltaRawHeader());
    return facts_.tiffPosition.has_value();
}

bool VYKExifLoader_MRW::SetStreamOffsetForExif(VYKStream& stream)
{
    return stream.Seek(static_cast<std::int64_t>(*facts_.tiffPosition), VYKStream::kFromStart);
}

bool VYKExifLoader_MRW::ParseSpecificFormatBinaryTags(VYKStream&, VYKExif& exif,
                                                      const std::vector<VYKPropertyID>*, BodyType)
{
    return facts_.SaveSensorSize(exif) && facts_.SaveWhiteBalance(exif);
}
