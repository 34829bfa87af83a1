/*
 * Puts a DNG file together in one pass over the stream. The constructor writes the header, then
 * the strips and tiles of the images follow, and their offsets and sizes go into the tag store.
 * Finish dumps the directories from that store, so it has to come last, after the tags of the
 * images are complete. Offsets count from where the header began and must fit in 32 bits. A failed
 * write ends in a dng_exception.
 */
#include "ImageIO/Dng/DngWriter.h"

#include <Vyk/Foundation/Geometry/Rect.h>
#include <Vyk/Foundation/Geometry/Size.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>

#include "ImageIO/Dng/DngHost.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Tiff/TiffValues.h"
#include "Platform/Dng/DngError.h"

#include <algorithm>

namespace Vyk
{

namespace
{

using namespace TagNumber;

void RequireWritten(bool isWritten)
{
    // The stream and the dumper report failure by their result, which this turns into an
    // exception, so that no step goes on after a failed one.
    if (!isWritten) throw dng_exception(dng_error_write_file, "The DNG file cannot be written.");
}

// Highest byte first, so 0x01060000 becomes 1, 6, 0, 0.
std::vector<std::uint8_t> SplitVersion(std::uint32_t version)
{
    std::vector<std::uint8_t> numbers;
    for (const int shift : {24, 16, 8, 0})
        numbers.push_back(static_cast<std::uint8_t>(version >> shift));
    return numbers;
}

}  // namespace

DngWriter::DngWriter(VYKExif& tags, VYKStream& stream, bool isLittleEndian)
    : tags_(tags), stream_(stream), dumper_(tags, stream, nullptr, isLittleEndian)
{
    // The stream may already hold data, so its position before the header becomes the zero point
    // of the offsets.
    RequireWritten(stream.Tell(base_) && dumper_.DumpHeader());
}

VYKPropertyID DngWriter::GetDirectory(std::size_t image)
{
    // Image 0 is the main directory and image 3 is SubIFD number 2.
    return image == 0 ? kMainDirectory : kMainDirectory + kSubIfds + static_cast<int>(image - 1);
}

DngTagSetter DngWriter::Describe(std::size_t image, const Size& size, const Form& form)
{
    constexpr std::uint16_t kInterlaced = 1;
    const DngTagSetter tags(tags_, GetDirectory(image));
    tags.SetLongs(kNewSubfileType, {form.subfileType});
    tags.SetLongs(kImageWidth, {static_cast<std::uint32_t>(size.GetWidth())});
    tags.SetLongs(kImageLength, {static_cast<std::uint32_t>(size.GetHeight())});
    // One entry for each sample: three samples of 16 bits give 16, 16, 16.
    tags.SetShorts(kBitsPerSample, std::vector(form.samplesPerPixel, form.bitsPerSample));
    tags.SetShorts(kCompression, {form.compression});
    tags.SetShorts(kPhotometricInterpretation, {form.photometric});
    tags.SetShorts(kSamplesPerPixel, {form.samplesPerPixel});
    tags.SetShorts(kPlanarConfiguration, {kInterlaced});
    return tags;
}

void DngWriter::WriteStrip(std::size_t image, const Size& size, const Form& form,
                           std::span<const std::uint8_t> data)
{
    const DngTagSetter tags = Describe(image, size, form);
    tags.SetLongs(kRowsPerStrip, {static_cast<std::uint32_t>(size.GetHeight())});
    // The data is written here, and the tag gets the offset at which it began.
    tags.SetLongs(kStripOffsets, {Append(data)});
    tags.SetLongs(kStripByteCounts, {static_cast<std::uint32_t>(data.size())});
}

void DngWriter::WriteTiles(std::size_t image, const Size& size, const Form& form,
                           const std::function<Block(const Rect&, const Size&)>& encode)
{
    constexpr int kTileSize = 256;
    // Some readers take a single tile for a strip, and so for as wide as the image.
    if (size.Max() <= kTileSize)
        return WriteStrip(image, size, form, encode(Rect(0, 0, size.GetWidth(), size.GetHeight()), size));
    const DngTagSetter tags = Describe(image, size, form);
    tags.SetLongs(kTileWidth, {kTileSize});
    tags.SetLongs(kTileLength, {kTileSize});
    // Row by row from the top left, cut off at the right and bottom edges. An image of 600 x 300
    // has six tiles, the last at (512, 256) with 88 x 44 pixels.
    std::vector<Rect> tiles;
    for (int y = 0; y < size.GetHeight(); y += kTileSize)
        for (int x = 0; x < size.GetWidth(); x += kTileSize)
            tiles.emplace_back(x, y, std::min(kTileSize, size.GetWidth() - x),
                               std::min(kTileSize, size.GetHeight() - y));

    // Enough to keep all threads busy, and few enough to take little memory.
    constexpr std::size_t kBatchSize = 128;
    std::vector<Block> batch(kBatchSize);
    // CopyBlocks asks for the tiles one by one in rising order. Each 128th request first encodes
    // the next batch in parallel: 300 tiles make batches of 128, 128 and 44. Each task fills its
    // own element, so they need no lock.
    CopyBlocks(image, true, tiles.size(), [&](std::size_t tile) {
        if (tile % kBatchSize == 0)
            dng_vyk_host().PerformTasks(std::min(kBatchSize, tiles.size() - tile), [&](std::size_t i) {
                batch[i] = encode(tiles[tile + i], Size(kTileSize, kTileSize));
            });
        // Moved out, since the next batch fills the element again.
        return std::move(batch[tile % kBatchSize]);
    });
}

void DngWriter::CopyBlocks(std::size_t image, bool areTiles, std::size_t count,
                           const std::function<Block(std::size_t)>& read)
{
    std::vector<std::uint32_t> offsets;
    std::vector<std::uint32_t> sizes;
    for (std::size_t i = 0; i < count; ++i)
    {
        // Only one block at a time is held here, however large the image is.
        const Block block = read(i);
        offsets.push_back(Append(block));
        sizes.push_back(static_cast<std::uint32_t>(block.size()));
    }
    const DngTagSetter tags(tags_, GetDirectory(image));
    tags.SetLongs(areTiles ? kTileOffsets : kStripOffsets, offsets);
    tags.SetLongs(areTiles ? kTileByteCounts : kStripByteCounts, sizes);
}

std::uint32_t DngWriter::Append(std::span<const std::uint8_t> data)
{
    // Taken before writing, as the position afterwards is that of the next block. Padding is not
    // part of the sizes in the tags.
    const std::uint32_t offset = GetOffset(data.size());
    RequireWritten(data.empty() ||
                   (stream_.WriteExactly(data.data(), data.size()) && WritePadding(stream_, data.size())));
    return offset;
}

void DngWriter::Finish(std::size_t imageCount, std::uint32_t version, std::uint32_t oldestReader)
{
    std::vector<std::uint32_t> offsets;
    for (std::size_t image = 1; image < imageCount; ++image)
    {
        // The directory starts at the present position, so the offset must be noted before it is
        // dumped.
        offsets.push_back(GetOffset(0));
        std::uint64_t link = TiffDumper::kNoLink;
        RequireWritten(dumper_.DumpIFD(GetDirectory(image), base_, link, true));
    }
    const DngTagSetter tags(tags_, kMainDirectory);
    // Must precede the dump of the main directory, which is why that one is written after the
    // others.
    tags.SetLongs(kSubIfds, offsets);
    tags.Set(ToTagID(DngTag::DNGVersion), kPropertyTypeByte, SplitVersion(version));
    tags.Set(kDngBackwardVersion, kPropertyTypeByte, SplitVersion(oldestReader));
    // Bytes 4 to 7 of a TIFF header hold the offset of the first directory.
    std::uint64_t firstLink = base_ + 4;
    RequireWritten(dumper_.DumpIFD(kMainDirectory, base_, firstLink, true));
    // The answer is not needed, only the check that the last directory has not passed the limit.
    GetOffset(0);
}

/// Throws when what lies ahead would be beyond the reach of offsets.
std::uint32_t DngWriter::GetOffset(std::uint64_t sizeAhead) const
{
    std::uint64_t position = 0;
    RequireWritten(stream_.Tell(position));
    // Summed in 64 bits, so that the sum cannot wrap round before it is compared.
    if (position - base_ + sizeAhead > UINT32_MAX)
        throw dng_exception(dng_error_image_too_big_dng, "A DNG file cannot be larger than 4 GiB.");
    return static_cast<std::uint32_t>(position - base_);
}

}  // namespace Vyk
