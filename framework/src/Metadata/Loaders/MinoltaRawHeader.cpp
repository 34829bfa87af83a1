/*
 * Walks the blocks at the head of a Minolta raw file and collects the position of the TIFF
 * structure, the mosaic and the white balance. Read checks the signature, which also decides the
 * byte order of the numbers, and ReadBlocks then steps from block to block by their lengths. A
 * block that is absent leaves its field empty, and the Save methods take an empty field as nothing
 * to write.
 */
#include "Metadata/Loaders/MinoltaRawHeader.h"

#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Metadata/Exif/ExifStore.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Streams/Archives.h"

namespace
{

using Rational = Vyk::Rational_T<unsigned int>;

// The fourth element is the terminating null of the literal and is ignored. Tag("TTW") gives
// 0x00545457, so the first of the four bytes in the file must be zero.
constexpr std::uint32_t Tag(const char (&name)[4])
{
    return std::uint32_t(name[0]) << 16 | std::uint32_t(name[1]) << 8 | std::uint32_t(name[2]);
}

MinoltaRawHeader::Mosaic ReadMosaic(ReadVYKStreamArchive& archive)
{
    MinoltaRawHeader::Mosaic mosaic{};
    std::uint64_t version = 0;
    std::uint32_t imageSize = 0;
    std::uint8_t storageSize = 0;
    std::uint16_t storageMethod = 0;
    // The fields are read in the order of the arguments, height before width. The local variables
    // receive values that nobody needs, but without them the later fields would be read from the
    // wrong place.
    archive(version, mosaic.height, mosaic.width, imageSize, storageSize, mosaic.precision, storageMethod,
            mosaic.pattern);
    return mosaic;
}

/// Levels with a scale each; empty for a scale that no camera has.
std::optional<std::array<Rational, 4>> ReadWhiteBalance(ReadVYKStreamArchive& archive)
{
    constexpr unsigned int kSmallestShift = 6;
    std::array<std::uint8_t, 4> scales{};
    std::array<std::uint16_t, 4> levels{};
    archive(scales[0], scales[1], scales[2], scales[3], levels[0], levels[1], levels[2], levels[3]);
    std::array<Rational, 4> gains;
    for (std::size_t i = 0; i < gains.size(); ++i)
    {
        // Shifting a 32-bit number by 32 or more is undefined. The largest scale that passes is
        // 25, as 25 + 6 = 31.
        if (scales[i] + kSmallestShift > 31) return std::nullopt;
        // A level of 384 with a scale of 2 gives 384 / 2^8 = 1.5.
        gains[i] = Rational(levels[i], 1u << (scales[i] + kSmallestShift));
    }
    return gains;
}

MinoltaRawHeader ReadBlocks(VYKStream& stream, ReadVYKStreamArchive& archive, std::uint32_t size)
{
    constexpr std::uint32_t kBlockHeaderSize = 8;
    MinoltaRawHeader header;
    // The tags are compared as big-endian numbers even in files whose lengths are little-endian,
    // hence a second archive on the same stream.
    ReadVYKStreamArchive tags(stream, false);
    while (size >= kBlockHeaderSize)
    {
        std::uint32_t tag = 0;
        std::uint32_t length = 0;
        tags(tag);
        archive(length);
        size -= kBlockHeaderSize;
        std::uint64_t position = 0;
        // A length beyond the rest of the header ends the walk, and the blocks found so far are
        // kept. The check also keeps the subtraction below from wrapping around.
        if (length > size || !stream.Tell(position)) break;
        if (tag == Tag("TTW"))
            header.tiffPosition = position;
        else if (tag == Tag("PRD"))
            header.mosaic = ReadMosaic(archive);
        else if (tag == Tag("WBG"))
            header.whiteBalance = ReadWhiteBalance(archive);
        size -= length;
        // The next block is reached from the start of this one, however much of it was read.
        // Unknown blocks are skipped in the same way.
        if (!stream.Seek(static_cast<std::int64_t>(position + length), VYKStream::kFromStart)) break;
    }
    return header;
}

}  // namespace

std::optional<MinoltaRawHeader> MinoltaRawHeader::Read(VYKStream& stream)
{
    // A read that fails within a block throws, which gives up the whole header, including the
    // blocks already read.
    try
    {
        ReadVYKStreamArchive archive(stream, false);
        std::uint32_t magic = 0;
        archive(magic);
        if (magic == Tag("MRI"))
            archive.SetByteOrder(true);
        else if (magic != Tag("MRM"))
        {
            Vyk::LogDebugFmt("{}: there are no such blocks.", "MinoltaRawHeader::Read");
            return std::nullopt;
        }
        std::uint32_t size = 0;
        // Read only now, because the size already follows the byte order that the signature has
        // chosen.
        archive(size);
        return ReadBlocks(stream, archive, size);
    }
    catch (const std::ios_base::failure& error)
    {
        return Vyk::FailFmt<std::nullopt>("{}: {}", "MinoltaRawHeader::Read", error.what());
    }
}

bool MinoltaRawHeader::SaveSensorSize(VYKExif& exif) const
{
    if (!mosaic) return true;
    Vyk::ValueArray size;
    size.Append(int{mosaic->width}).Append(int{mosaic->height});
    return exif.SetTagValue(Tags::kMinoltaSensorSize, size);
}

bool MinoltaRawHeader::SaveWhiteBalance(VYKExif& exif) const
{
    // The gains go into four consecutive tags. Without a white balance the loop does not start.
    for (int i = 0; whiteBalance && i < 4; ++i)
        if (!exif.SetTagValue(Tags::kMinoltaWhiteBalance + i, (*whiteBalance)[i])) return false;
    return true;
}
