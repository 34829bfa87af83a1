/*
 * Decodes the stored bytes of one tile into the image that the tiles share. Decode picks a method
 * by the compression, and each method feeds a Writer until that has the rows of the tile.
 * Uncompressed bytes go through a RowUnpacker, which makes 16-bit samples of them; Deflate bytes
 * pass an Inflater first, and the JPEG decoders deliver samples themselves. The working state
 * lives in local objects, so that several tasks can use one decoder for different tiles at the
 * same time.
 */
#include "Platform/Dng/DngTileDecoder.h"

#include "Platform/Dng/DngError.h"
#include "Platform/Dng/DngHost.h"
#include "Platform/Dng/DngIfd.h"
#include "Platform/Dng/DngTiles.h"
#include "Platform/LosslessJpeg.h"
#include "Platform/LossyJpeg.h"

#include <algorithm>
#include <bit>
#include <cstring>

#include <zlib.h>

inline namespace VykDng
{

namespace
{

constexpr std::uint16_t kJpegTables = 347;

[[noreturn]] void FailOnDamage(const char* problem) { throw dng_exception(dng_error_bad_format, problem); }

/// Reads samples of 16 or 32 bits in the file's byte order, and others without gaps from the highest bit on.
template <class Sample>
void UnpackRow(std::span<const std::uint8_t> bytes, std::uint32_t bits, bool isLittleEndian,
               std::span<Sample> samples)
{
    // One byte for each sample, whatever the width of Sample, so the byte order does not matter.
    if (bits == 8)
        std::copy_n(bytes.begin(), samples.size(), samples.begin());
    else if (bits == 8 * sizeof(Sample))
    {
        std::memcpy(samples.data(), bytes.data(), samples.size_bytes());
        // The 32-bit swap leaves a 16-bit sample in the upper half, and the shift brings it down:
        // 0x1234 becomes 0x34120000, then 0x3412. For 32 bits the shift is 0.
        if (isLittleEndian != (std::endian::native == std::endian::little))
            for (Sample& sample : samples)
                sample = static_cast<Sample>(__builtin_bswap32(sample) >> (32 - 8 * sizeof(Sample)));
    }
    else
    {
        // Bits enter at the low end and leave from the high end. For 12 bits, the bytes AB CD fill
        // the buffer with 0xABCD and give 0xABC with 4 bits left; EF then makes 12 bits and gives
        // 0xDEF. Bits already used stay above and are masked off. The buffer starts anew with each
        // row, so spare bits at the end of a row are dropped.
        std::uint64_t buffer = 0;
        std::uint32_t available = 0;
        auto next = bytes.begin();
        for (Sample& sample : samples)
        {
            for (; available < bits; available += 8)
                buffer = buffer << 8 | *next++;
            available -= bits;
            sample = static_cast<Sample>(buffer >> available & ((1U << bits) - 1));
        }
    }
}

/// By how many pixels the samples are apart whose differences are stored; 0 for samples as they are.
std::size_t GetDistance(std::uint32_t predictor)
{
    // Other values give 0 too; for Deflate data CheckForm has refused the unknown ones.
    switch (predictor)
    {
        case cpHorizontalDifference: return 1;
        case cpHorizontalDifferenceX2: return 2;
        case cpHorizontalDifferenceX4: return 4;
        default: return 0;
    }
}

/// Turns the bytes of a tile's row into samples of 16 bits.
class RowUnpacker
{
public:
    // The distance is counted in samples, as the planes of a pixel lie side by side: 2 pixels with
    // 3 planes are 6 samples. The wide row stays empty up to 16 bits, which is how Unpack tells
    // the two cases apart.
    RowUnpacker(const dng_ifd& ifd, const dng_tile& tile, std::uint32_t predictor)
        : bits_(ifd.fBitsPerSample),
          isLittleEndian_(ifd.fDirectory.IsLittleEndian()),
          distance_(GetDistance(predictor) * tile.planeCount),
          droppedBits_(ifd.fDroppedBits),
          row_(tile.GetRowSize()),
          wideRow_(bits_ > 16 ? row_.size() : 0)
    {
    }

    // The result is a view of row_ and holds until the next call.
    std::span<const std::uint16_t> Unpack(std::span<const std::uint8_t> bytes)
    {
        if (wideRow_.empty())
            Restore(bytes, std::span(row_));
        else
            Restore(bytes, std::span(wideRow_));
        // Does nothing for narrow samples. With 4 dropped bits, 0x123456 becomes 0x12345, which is
        // clipped to 0xFFFF.
        for (std::size_t i = 0; i < wideRow_.size(); ++i)
            row_[i] = static_cast<std::uint16_t>(std::min(wideRow_[i] >> droppedBits_, 0xFFFFU));
        return row_;
    }

private:
    template <class Sample>
    void Restore(std::span<const std::uint8_t> bytes, std::span<Sample> samples) const
    {
        UnpackRow(bytes, bits_, isLittleEndian_, samples);
        if (distance_ == 0) return;
        // Sums wrap at the width of the samples: with 12 bits, 4090 + 10 = 4100 becomes 4. The
        // shift needs 1 to 32 bits, which CheckForm ensures.
        const std::uint32_t highest = ~0U >> (32 - bits_);
        // Has to run from left to right, since each sum needs the restored sample before it, not
        // the stored difference. The first samples are stored as they are.
        for (std::size_t i = distance_; i < samples.size(); ++i)
            samples[i] = static_cast<Sample>((samples[i] + samples[i - distance_]) & highest);
    }

    std::uint32_t bits_;
    bool isLittleEndian_;
    std::size_t distance_;  ///< to the sample that each is stored as a difference to
    unsigned int droppedBits_;
    std::vector<std::uint16_t> row_;
    std::vector<std::uint32_t> wideRow_;
};

/// Gives Deflate data piece by piece.
class Inflater
{
public:
    explicit Inflater(std::span<const std::uint8_t> data)
    {
        // The zlib field may lack const, but inflate does not write to its input. The data is not
        // copied, so it must outlive this object.
        stream_.next_in = const_cast<Bytef*>(data.data());
        stream_.avail_in = static_cast<uInt>(data.size());
        if (inflateInit(&stream_) != Z_OK) throw std::bad_alloc();
    }
    ~Inflater() { inflateEnd(&stream_); }
    // A copy would end the same zlib state twice.
    Inflater(const Inflater&) = delete;

    // Fills the whole span or throws. The zlib state carries over, so the pieces need not match
    // the blocks of the data.
    void Read(std::span<std::uint8_t> bytes)
    {
        stream_.next_out = bytes.data();
        stream_.avail_out = static_cast<uInt>(bytes.size());
        while (stream_.avail_out > 0)
        {
            const int result = inflate(&stream_, Z_SYNC_FLUSH);
            // The end of the data is fine when it comes with the last byte asked for; before that,
            // the tile is cut short.
            if (result != Z_OK && (result != Z_STREAM_END || stream_.avail_out > 0))
                FailOnDamage("The Deflate data of the DNG image is damaged.");
        }
    }

private:
    z_stream stream_{};
};

/// Puts the samples of a tile, in the order in which they are stored, into the image.
class Writer
{
public:
    // Keeps references, so the tile and the others must outlive it. The JPEG methods adjust their
    // copy of the tile before they make a Writer.
    Writer(const dng_ifd& ifd, const dng_tile& tile, dng_host& host, const dng_pixel_buffer& image)
        : ifd_(ifd), tile_(tile), host_(host), image_(image)
    {
    }

    bool IsComplete() const { return rowCount_ == tile_.height; }

    // Takes pieces of any length and cuts them into rows. With rows of 6 samples and pieces of 4,
    // the second piece gives 2 samples to complete the first row and 2 to begin the next. What
    // follows the last row is ignored.
    void Write(std::span<const std::uint16_t> samples)
    {
        const std::size_t rowSize = tile_.GetRowSize();
        while (!samples.empty() && !IsComplete())
        {
            // This equals a whole row just when nothing is waiting, and then the samples go to the
            // image without a copy in between.
            const std::size_t count = std::min(samples.size(), rowSize - incompleteRow_.size());
            if (count == rowSize)
                WriteRow(samples.data());
            else
                incompleteRow_.insert(incompleteRow_.end(), samples.begin(), samples.begin() + count);
            samples = samples.subspan(count);
            if (incompleteRow_.size() < rowSize) continue;
            WriteRow(incompleteRow_.data());
            incompleteRow_.clear();
        }
    }

private:
    void WriteRow(const std::uint16_t* samples)
    {
        constexpr std::uint32_t kRowsBetweenQuestions = 64;
        const std::size_t planeCount = tile_.planeCount;
        // The row counter follows the stored order, and interleaved rows belong elsewhere in the
        // image.
        const std::uint32_t y = ifd_.GetImageRow(tile_.top + rowCount_);
        for (std::size_t plane = 0; plane < planeCount; ++plane)
        {
            std::uint16_t* const row = image_.GetRow(tile_.firstPlane + plane, y) + tile_.left;
            // Samples beyond visibleWidth pad the tile and are skipped. With several planes, pixel
            // x has its sample for a plane at x * planeCount + plane.
            if (planeCount == 1)
                std::copy_n(samples, tile_.visibleWidth, row);
            else
                for (std::size_t x = 0; x < tile_.visibleWidth; ++x)
                    row[x] = samples[x * planeCount + plane];
        }
        // An abort leaves as an exception, with the rows so far already in the image.
        if (++rowCount_ % kRowsBetweenQuestions == 0) host_.SniffForAbort();
    }

    const dng_ifd& ifd_;
    const dng_tile& tile_;
    dng_host& host_;
    const dng_pixel_buffer& image_;
    std::uint32_t rowCount_ = 0;
    std::vector<std::uint16_t> incompleteRow_;
};

}  // namespace

// The JPEG tables are read once, here, before ReadImage starts its tasks. Reading them in Decode
// would use the stream outside the lock.
dng_tile_decoder::dng_tile_decoder(const dng_ifd& ifd, dng_host& host, const dng_pixel_buffer& image)
    : ifd_(ifd), jpegTables_(ifd.fDirectory.GetBytes(kJpegTables)), host_(host), image_(image)
{
}

void dng_tile_decoder::Decode(const dng_tile& tile, Bytes data) const
{
    try
    {
        switch (ifd_.fCompression)
        {
            case ccUncompressed: DecodeUncompressed(tile, data); break;
            case ccDeflate:
            case ccOldDeflate: DecodeDeflate(tile, data); break;
            case ccJPEG: DecodeLosslessJpeg(tile, data); break;
            default: DecodeLossyJpeg(tile, data); break;
        }
    }
    catch (const dng_exception&)
    {
        // dng_exception is itself a runtime_error, so its handler must come first; otherwise an
        // abort from the host would turn into a bad-format error.
        throw;
    }
    catch (const std::runtime_error& error)
    {
        FailOnDamage(error.what());
    }
}

void dng_tile_decoder::DecodeUncompressed(const dng_tile& tile, Bytes data) const
{
    Writer writer(ifd_, tile, host_, image_);
    // The samples are taken as they are, whatever predictor the directory names.
    RowUnpacker unpacker(ifd_, tile, cpNullPredictor);
    const std::size_t rowBytes = GetRowBytes(ifd_, tile);
    // Needs rowBytes of data for each row of the tile.
    for (; !writer.IsComplete(); data = data.subspan(rowBytes))
        writer.Write(unpacker.Unpack(data));
}

void dng_tile_decoder::DecodeDeflate(const dng_tile& tile, Bytes data) const
{
    Writer writer(ifd_, tile, host_, image_);
    RowUnpacker unpacker(ifd_, tile, ifd_.fPredictor);
    Inflater inflater(data);
    // Holds one row at a time, so the inflated tile is never in memory as a whole.
    std::vector<std::uint8_t> bytes(GetRowBytes(ifd_, tile));
    while (!writer.IsComplete())
    {
        inflater.Read(bytes);
        writer.Write(unpacker.Unpack(bytes));
    }
}

void dng_tile_decoder::DecodeLosslessJpeg(dng_tile tile, Bytes data) const
{
    using LargestDifference = Vyk::LosslessJpegDecoder::LargestDifference;
    Vyk::LosslessJpegDecoder decoder(
        data, ifd_.fLosslessJPEGBug16 ? LargestDifference::HasBits : LargestDifference::HasNoBits);

    // The rows of the data may be others than those of the tile. Some writers cut a tile where the image
    // ends.
    const std::uint64_t sampleCount =
        std::uint64_t{1} * decoder.GetWidth() * decoder.GetHeight() * decoder.GetComponentCount();
    // A lambda, because the answer is needed again after the width has changed. A tile of 256 by
    // 256 with 100 visible columns and one plane wants 65536 samples; JPEG data of 100 by 256 has
    // 25600, which is enough once the width is 100.
    const auto isTooSmall = [&] { return sampleCount < tile.GetRowSize() * tile.height; };
    if (isTooSmall()) tile.width = tile.visibleWidth;
    if (isTooSmall()) FailOnDamage("The JPEG data is too small for its part of the DNG image.");
    Writer writer(ifd_, tile, host_, image_);
    // The rows of the decoder may have another length than those of the tile, and Writer regroups
    // them.
    while (!writer.IsComplete())
        writer.Write(decoder.ReadRow());
}

void dng_tile_decoder::DecodeLossyJpeg(dng_tile tile, Bytes data) const
{
    Vyk::LossyJpegDecoder decoder(jpegTables_, data);
    const auto width = static_cast<std::uint32_t>(decoder.GetWidth());
    // A writer may have cut the tile at the edge of the image; its rows then have just the visible
    // columns.
    if (width == tile.visibleWidth) tile.width = width;
    // Unlike lossless data, these rows are copied one for one, so width and planes must match
    // exactly. More rows than the tile has are allowed and stay unread.
    if (width != tile.width || static_cast<std::uint32_t>(decoder.GetHeight()) < tile.height ||
        static_cast<std::uint32_t>(decoder.GetComponentCount()) != tile.planeCount)
        FailOnDamage("The JPEG data does not fit its part of the DNG image.");
    Writer writer(ifd_, tile, host_, image_);
    std::vector<std::uint16_t> row(tile.GetRowSize());
    while (!writer.IsComplete())
    {
        std::ranges::copy(decoder.ReadRow(), row.begin());
        writer.Write(row);
    }
}

}  // namespace VykDng
