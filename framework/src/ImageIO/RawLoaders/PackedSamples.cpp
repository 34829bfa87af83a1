/*
 * Unpacks samples of up to 16 bits, which follow each other without regard to bytes, into the
 * 16-bit rows of an image. UnpackSamples splits the rows into bands, and each band has its own
 * Unpacker, which finds a row by its index and picks the ReadSamples loop for the bit order. Near
 * the end of the data, the Unpacker reads from a copy filled up with zeros, so that ReadSample can
 * load eight bytes at a time without checking for the end.
 */
#include "ImageIO/RawLoaders/PackedSamples.h"

#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Foundation/Threads/Cancellation.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Foundation/Math/DivideUp.h"
#include "Foundation/Threads/RowBands.h"
#include "ImageIO/RawLoaders/RawRows.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <vector>

namespace Vyk
{

namespace
{

using Order = SamplePacking::Order;

constexpr std::size_t kSamplesBetweenGaps = 10;

std::uint64_t Load(const std::uint8_t* bytes)
{
    std::uint64_t word = 0;
    std::memcpy(&word, bytes, sizeof(word));
    return word;
}

/// The sample that starts at the bit. Eight bytes from there on are read.
template <Order order>
std::uint16_t ReadSample(const std::uint8_t* data, std::uint64_t bit, int bits)
{
    // For 12 bits at bit 20, the load starts at byte 2, and a shift by 4 brings the sample down.
    // At most 7 + 16 bits are needed of the 64.
    if constexpr (order == Order::LowestBitFirst)
        return static_cast<std::uint16_t>(Load(data + bit / 8) >> bit % 8 & ((1U << bits) - 1));
    else if constexpr (order == Order::HighestBitFirstInWords)
        return static_cast<std::uint16_t>(std::rotl(Load(data + bit / 32 * 4), 32) << bit % 32 >>
                                          (64 - bits));
    else
        return static_cast<std::uint16_t>(__builtin_bswap64(Load(data + bit / 8)) << bit % 8 >> (64 - bits));
}

template <Order order>
void ReadSamples(const std::uint8_t* data, std::uint64_t bit, const SamplePacking& packing,
                 std::span<std::uint16_t> row)
{
    const int bits = packing.bits;
    const int distance = bits + packing.unusedBits;
    // Every row counts its tens from its own start. Without gaps, one run is the whole row, and
    // the byte skipped after it has no effect.
    const std::size_t step = packing.hasGaps ? kSamplesBetweenGaps : row.size();
    while (!row.empty())
    {
        const std::span<std::uint16_t> run = row.first(std::min(step, row.size()));
        for (std::uint16_t& sample : run)
        {
            sample = ReadSample<order>(data, bit, bits);
            bit += distance;
        }
        bit += 8;
        row = row.subspan(run.size());
    }
}

class Unpacker
{
public:
    Unpacker(std::span<const std::uint8_t> data, const SamplePacking& packing, int width)
        : data_(data), packing_(packing), rowSize_(GetPackedRowSize(packing, width))
    {
    }

    void ReadRow(std::uint64_t index, std::span<std::uint16_t> row)
    {
        // Words start at multiples of four bytes.
        const std::uint64_t bit = index * rowSize_;
        // With rows of 100 bits, row 1 begins at bit 100: the start is byte 12, and 4 bits remain
        // to be skipped.
        const std::uint64_t start = bit / 32 * 4;
        // The row begins up to 31 bits after the start, and the load for its last sample reaches
        // beyond the row. The read-ahead covers both.
        const std::uint64_t size = rowSize_ / 8 + kReadAhead;
        if (start + size <= data_.size()) return Read(data_.data() + start, bit % 32, row);
        // Assigning anew also clears what an earlier row left here. A row that lies wholly behind
        // the data stays zero.
        end_.assign(size, 0);
        if (start < data_.size()) std::ranges::copy(data_.subspan(start), end_.begin());
        Read(end_.data(), bit % 32, row);
    }

private:
    static constexpr std::uint64_t kReadAhead = 16;

    void Read(const std::uint8_t* data, std::uint64_t bit, std::span<std::uint16_t> row) const
    {
        switch (packing_.order)
        {
            case Order::HighestBitFirst: return ReadSamples<Order::HighestBitFirst>(data, bit, packing_, row);
            case Order::HighestBitFirstInWords:
                return ReadSamples<Order::HighestBitFirstInWords>(data, bit, packing_, row);
            case Order::LowestBitFirst: return ReadSamples<Order::LowestBitFirst>(data, bit, packing_, row);
        }
    }

    std::span<const std::uint8_t> data_;
    const SamplePacking& packing_;
    std::uint64_t rowSize_;
    std::vector<std::uint8_t> end_;  ///< the last rows, with zeros after them
};

}  // namespace

int GetBitsPerSample(const VYKImage& image, std::uint64_t byteCount, unsigned int toldBits)
{
    constexpr std::uint64_t kMostBits = 16;
    const std::uint64_t pixels = std::uint64_t(image.GetWidth()) * image.GetHeight();
    // 150 bytes for 100 pixels give 12 bits; if the file tells 14, the result is 0. The image must
    // have pixels, since their number is the divisor.
    const std::uint64_t bits = std::min(8 * byteCount / pixels, kMostBits);
    return bits < std::min<std::uint64_t>(toldBits, kMostBits) ? 0 : static_cast<int>(bits);
}

std::uint64_t GetPackedRowSize(const SamplePacking& packing, int width)
{
    const std::uint64_t count = width;
    // 25 samples of 12 bits take 300 + 8 * 2 = 316 bits. A full ten at the end of the row has its
    // gap, too.
    const std::uint64_t gaps = packing.hasGaps ? count / kSamplesBetweenGaps : 0;
    return count * (packing.bits + packing.unusedBits) + 8 * (gaps + packing.rowPadding);
}

bool HoldsAllSamples(std::span<const std::uint8_t> data, const SamplePacking& packing, const VYKImage& image)
{
    // Rows may end within a byte, so only the sum for the whole image is rounded up.
    const std::uint64_t bits = GetPackedRowSize(packing, image.GetWidth()) * image.GetHeight();
    if (data.size() >= DivideUp(bits, 8)) return true;
    return FailFmt("{}: The image needs {} bits, but the file holds {} bytes.", VYK_FUNCTION, bits,
                   data.size());
}

bool UnpackSamples(std::span<const std::uint8_t> data, const SamplePacking& packing, VYKImage& image,
                   const Testable* cancel)
{
    constexpr std::int64_t kPixelsPerBand = 1 << 19;
    // This also catches the 0 with which GetBitsPerSample reports too little data.
    if (packing.bits < 1) return FailFmt("{}: The file holds too little data for its image.", VYK_FUNCTION);
    const std::int64_t pixels = std::int64_t{image.GetWidth()} * image.GetHeight();
    return ProcessRowBands(
        image.GetHeight(), static_cast<int>(pixels / kPixelsPerBand), [&](int first, int end) {
            // ReadRow changes the copy of the end, so bands must not share an Unpacker.
            Unpacker unpacker(data, packing, image.GetWidth());
            for (int y = first; y < end; ++y)
            {
                if (cancel && cancel->Test()) return false;
                // Of 5 rows, 0, 2 and 4 are stored at 0, 1 and 2, and rows 1 and 3 at 3 and 4.
                const int index = packing.hasFields ? y / 2 + y % 2 * DivideUp(image.GetHeight(), 2) : y;
                unpacker.ReadRow(index, GetRawRow(image, y));
            }
            return true;
        });
}

}  // namespace Vyk
