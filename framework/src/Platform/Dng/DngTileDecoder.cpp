#include "Platform/Dng/DngTileDecoder.h"

#include "Platform/Dng/DngError.h"
#include "Platform/Dng/DngHost.h"
#include "Platform/Dng/DngIfd.h"
#include "Platform/Dng/DngTiles.h"
#include "Platform/LosslessJpeg.h"
#include "Platform/LossyJpeg.h"

#include <algorithm>

#include <zlib.h>

inline namespace VykDng
{

namespace
{

constexpr std::uint16_t kJpegTables = 347;

[[noreturn]] void FailOnDamage(const char* problem) { throw dng_exception(dng_error_bad_format, problem); }

/// Reads samples of whole bytes, or of fewer bits, which are stored without gaps from the highest on.
void UnpackRow(std::span<const std::uint8_t> bytes, std::uint32_t bits, bool isLittleEndian,
               std::span<std::uint16_t> samples)
{
    if (bits == 8)
        std::copy_n(bytes.begin(), samples.size(), samples.begin());
    else if (bits == 16)
        for (std::size_t i = 0; i < samples.size(); ++i)
        {
            const std::uint8_t first = bytes[2 * i];
            const std::uint8_t second = bytes[2 * i + 1];
            samples[i] =
                static_cast<std::uint16_t>(isLittleEndian ? first | second << 8 : first << 8 | second);
        }
    else
    {
        std::uint32_t buffer = 0;
        std::uint32_t available = 0;
        auto next = bytes.begin();
        for (std::uint16_t& sample : samples)
        {
            for (; available < bits; available += 8)
                buffer = buffer << 8 | *next++;
            available -= bits;
            sample = static_cast<std::uint16_t>(buffer >> available & ((1U << bits) - 1));
        }
    }
}

/// By how many pixels the samples are apart whose differences are stored; 0 for samples as they are.
std::size_t GetDistance(std::uint32_t predictor)
{
    switch (predictor)
    {
        case cpHorizontalDifference: return 1;
        case cpHorizontalDifferenceX2: return 2;
        case cpHorizontalDifferenceX4: return 4;
        default: return 0;
    }
}

/// Restores samples that are stored as differences to those so many places before.
void AddDifferences(std::span<std::uint16_t> samples, std::size_t distance, std::uint32_t bits)
{
    const std::uint32_t highest = (1U << bits) - 1;
    for (std::size_t i = distance; i < samples.size(); ++i)
        samples[i] = static_cast<std::uint16_t>((samples[i] + samples[i - distance]) & highest);
}

/// Gives Deflate data piece by piece.
class Inflater
{
public:
    explicit Inflater(std::span<const std::uint8_t> data)
    {
        stream_.next_in = const_cast<Bytef*>(data.data());
        stream_.avail_in = static_cast<uInt>(data.size());
        if (inflateInit(&stream_) != Z_OK) throw std::bad_alloc();
    }
    ~Inflater() { inflateEnd(&stream_); }
    Inflater(const Inflater&) = delete;

    void Read(std::span<std::uint8_t> bytes)
    {
        stream_.next_out = bytes.data();
        stream_.avail_out = static_cast<uInt>(bytes.size());
        while (stream_.avail_out > 0)
        {
            const int result = inflate(&stream_, Z_SYNC_FLUSH);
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
    Writer(const dng_tile& tile, dng_host& host, const dng_pixel_buffer& image)
        : tile_(tile), host_(host), image_(image)
    {
    }

    bool IsComplete() const { return rowCount_ == tile_.height; }

    void Write(std::span<const std::uint16_t> samples)
    {
        const std::size_t rowSize = tile_.GetRowSize();
        while (!samples.empty() && !IsComplete())
        {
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
        for (std::size_t plane = 0; plane < planeCount; ++plane)
        {
            std::uint16_t* const row =
                image_.GetRow(tile_.firstPlane + plane, tile_.top + rowCount_) + tile_.left;
            if (planeCount == 1)
                std::copy_n(samples, tile_.visibleWidth, row);
            else
                for (std::size_t x = 0; x < tile_.visibleWidth; ++x)
                    row[x] = samples[x * planeCount + plane];
        }
        if (++rowCount_ % kRowsBetweenQuestions == 0) host_.SniffForAbort();
    }

    const dng_tile& tile_;
    dng_host& host_;
    const dng_pixel_buffer& image_;
    std::uint32_t rowCount_ = 0;
    std::vector<std::uint16_t> incompleteRow_;
};

}  // namespace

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
            case ccDeflate: DecodeDeflate(tile, data); break;
            case ccJPEG: DecodeLosslessJpeg(tile, data); break;
            default: DecodeLossyJpeg(tile, data); break;
        }
    }
    catch (const dng_exception&)
    {
        throw;
    }
    catch (const std::runtime_error& error)
    {
        FailOnDamage(error.what());
    }
}

void dng_tile_decoder::DecodeUncompressed(const dng_tile& tile, Bytes data) const
{
    Writer writer(tile, host_, image_);
    std::vector<std::uint16_t> row(tile.GetRowSize());
    const std::size_t rowBytes = GetRowBytes(ifd_, tile);
    for (; !writer.IsComplete(); data = data.subspan(rowBytes))
    {
        UnpackRow(data, ifd_.fBitsPerSample, ifd_.fDirectory.IsLittleEndian(), row);
        writer.Write(row);
    }
}

void dng_tile_decoder::DecodeDeflate(const dng_tile& tile, Bytes data) const
{
    Writer writer(tile, host_, image_);
    Inflater inflater(data);
    const std::size_t distance = GetDistance(ifd_.fPredictor);
    std::vector<std::uint8_t> bytes(GetRowBytes(ifd_, tile));
    std::vector<std::uint16_t> row(tile.GetRowSize());
    while (!writer.IsComplete())
    {
        inflater.Read(bytes);
        UnpackRow(bytes, ifd_.fBitsPerSample, ifd_.fDirectory.IsLittleEndian(), row);
        if (distance > 0) AddDifferences(row, distance * tile.planeCount, ifd_.fBitsPerSample);
        writer.Write(row);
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
    const auto isTooSmall = [&] { return sampleCount < tile.GetRowSize() * tile.height; };
    if (isTooSmall()) tile.width = tile.visibleWidth;
    if (isTooSmall()) FailOnDamage("The JPEG data is too small for its part of the DNG image.");
    Writer writer(tile, host_, image_);
    while (!writer.IsComplete())
        writer.Write(decoder.ReadRow());
}

void dng_tile_decoder::DecodeLossyJpeg(dng_tile tile, Bytes data) const
{
    Vyk::LossyJpegDecoder decoder(jpegTables_, data);
    const auto width = static_cast<std::uint32_t>(decoder.GetWidth());
    if (width == tile.visibleWidth) tile.width = width;
    if (width != tile.width || static_cast<std::uint32_t>(decoder.GetHeight()) < tile.height ||
        static_cast<std::uint32_t>(decoder.GetComponentCount()) != tile.planeCount)
        FailOnDamage("The JPEG data does not fit its part of the DNG image.");
    Writer writer(tile, host_, image_);
    std::vector<std::uint16_t> row(tile.GetRowSize());
    while (!writer.IsComplete())
    {
        std::ranges::copy(decoder.ReadRow(), row.begin());
        writer.Write(row);
    }
}

}  // namespace VykDng
