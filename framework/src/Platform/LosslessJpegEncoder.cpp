/*
 * Compresses 16-bit samples into a complete lossless JPEG image. One pass turns every sample into
 * a difference from its prediction, split into a category and the bits that select a value within
 * it. The counts of the categories then shape the Huffman table, and a second pass writes code and
 * bits for each sample behind the headers. Codes are numbered by MakeDifferenceCodes, which the
 * decoder uses too, so the table in the file and the bits in the scan agree.
 */
#include "Platform/LosslessJpegEncoder.h"

#include "Foundation/Math/DivideUp.h"
#include "Foundation/System/Vectorized.h"
#include "Platform/JpegDifferences.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>
#include <functional>
#include <memory>

namespace Vyk
{

namespace
{

using Bytes = std::vector<std::uint8_t>;

constexpr int kPrecision = 16;
constexpr int kLongestCode = 16;

/// A difference is of the category that tells how many bits it has.
constexpr int kCategoryCount = kPrecision + 1;

/// JPEG allows no code of ones only. A category that never occurs takes it.
constexpr int kUnusedCategory = kCategoryCount;

using Counts = std::array<std::uint64_t, kCategoryCount>;
using Lengths = std::array<int, kCategoryCount + 1>;

/// The differences of an image as they are written.
struct Differences
{
    std::vector<std::uint8_t> categories;
    std::vector<std::uint16_t> bits;
};

inline void Subtract(std::uint16_t sample, std::uint16_t prediction, std::uint8_t& category,
                     std::uint16_t& bits)
{
    // The cast wraps the difference to 16 bits: sample 1 with prediction 65535 gives 2, which the
    // decoder's wrapping sum undoes.
    const int difference = static_cast<std::int16_t>(sample - prediction);
    // The exponent of a float counts bits in vector registers too.
    const auto exponent = std::bit_cast<std::uint32_t>(static_cast<float>(difference)) >> 23 & 0xFF;
    // 5 is 1.25 times 2 to the 2nd, with the stored exponent 129, so it has 3 bits. Zero has the
    // exponent 0 and ends at 0 bits.
    const int count = std::max(static_cast<int>(exponent) - 126, 0);
    category = static_cast<std::uint8_t>(count);
    // Negative values are stored 1 lower, so that they start with a 0: -5 becomes -6, whose lowest
    // three bits are 010. For -32768 the count is 16 and the mask 0, as its category alone
    // identifies it.
    bits = static_cast<std::uint16_t>((difference + (difference >> 31)) & ((1 << (count % kPrecision)) - 1));
}

VYK_VECTORIZED void SubtractRow(const std::uint16_t* samples, const std::uint16_t* predictions,
                                std::size_t count, std::uint8_t* __restrict categories,
                                std::uint16_t* __restrict bits)
{
    for (std::size_t i = 0; i < count; ++i)
        Subtract(samples[i], predictions[i], categories[i], bits[i]);
}

/// A pixel is predicted by its left neighbour, the first of a row by the one above.
Differences FindDifferences(std::span<const std::uint16_t> samples, std::size_t rowSize,
                            std::size_t pixelSize)
{
    // The decoder assumes the same value above the first pixel. There are four entries, so a pixel
    // may have at most four components.
    static constexpr std::uint16_t kMiddle[] = {0x8000, 0x8000, 0x8000, 0x8000};
    Differences result{Bytes(samples.size()), std::vector<std::uint16_t>(samples.size())};
    const auto subtract = [&](std::size_t start, const std::uint16_t* predictions, std::size_t count) {
        SubtractRow(samples.data() + start, predictions, count, result.categories.data() + start,
                    result.bits.data() + start);
    };
    for (std::size_t row = 0; row < samples.size(); row += rowSize)
    {
        subtract(row, row == 0 ? kMiddle : &samples[row - rowSize], pixelSize);
        // Predictions start one pixel before the samples. In a row of 6 with 2 components, samples
        // 2 to 5 are predicted by samples 0 to 3. The input must consist of whole rows.
        subtract(row + pixelSize, &samples[row], rowSize - pixelSize);
    }
    return result;
}

Counts CountCategories(const Bytes& categories)
{
    // Neighbours are often alike, and would wait for the same counter.
    std::array<Counts, 4> parts{};
    std::size_t i = 0;
    // Each of four neighbours has its own set of counters. The up to three samples left over go to
    // the first set, and the sets are added up at the end.
    for (; i + parts.size() <= categories.size(); i += parts.size())
        for (std::size_t part = 0; part < parts.size(); ++part)
            ++parts[part][categories[i + part]];
    for (; i < categories.size(); ++i)
        ++parts[0][categories[i]];
    Counts counts{};
    for (const Counts& part : parts)
        std::ranges::transform(counts, part, counts.begin(), std::plus<>());
    return counts;
}

/// Joins the two rarest groups of categories until there is one.
Lengths FindHuffmanLengths(const Counts& counts)
{
    using Group = std::pair<std::uint64_t, std::uint32_t>;  // its count, and a bit for each member
    // With the only count of 0, the unused category gets a code of the greatest length. It also
    // gives a lone real category a partner, and thus a code of 1 bit instead of none.
    std::vector<Group> groups{{0, 1U << kUnusedCategory}};
    for (int category = 0; category < kCategoryCount; ++category)
        if (counts[category] > 0) groups.emplace_back(counts[category], 1U << category);
    Lengths lengths{};
    while (groups.size() > 1)
    {
        std::ranges::sort(groups, std::greater<>());
        const Group rarest = groups.back();
        groups.pop_back();
        groups.back().first += rarest.first;
        groups.back().second |= rarest.second;
        // Joining puts every member one level deeper. Counts of 5, 2 and 1 end with lengths 1, 2
        // and 3, and the unused category with 3.
        for (std::size_t category = 0; category < lengths.size(); ++category)
            lengths[category] += groups.back().second >> category & 1;
    }
    return lengths;
}

/// The codes as a file describes them.
struct HuffmanTable
{
    explicit HuffmanTable(Counts counts)
    {
        Lengths lengths = FindHuffmanLengths(counts);
        // Halving brings the counts closer together, which flattens the tree until 16 bits
        // suffice. A count above 0 must stay above 0, or its category would lose its code. The
        // caller's counts stay intact, since this is a copy.
        while (std::ranges::max(lengths) > kLongestCode)
        {
            for (std::uint64_t& count : counts)
                count = Vyk::DivideUp(count, 2);
            lengths = FindHuffmanLengths(counts);
        }
        // Sorted by length, as MakeDifferenceCodes expects. The unused category is left out here,
        // so the last of the longest codes, all ones, remains unassigned.
        for (int length = 1; length <= kLongestCode; ++length)
            for (std::uint8_t category = 0; category < kCategoryCount; ++category)
                if (lengths[category] == length)
                {
                    ++codeCounts[length - 1];
                    categories.push_back(category);
                }
    }

    std::array<std::uint8_t, kLongestCode> codeCounts{};
    Bytes categories;
};

/// Writes into memory that is large enough. A zero follows each byte that could be taken for a marker.
class BitWriter
{
public:
    explicit BitWriter(std::uint8_t* output) : output_(output) {}

    /// Up to 32 bits.
    void Write(std::uint32_t bits, int count)
    {
        // Fewer than 32 bits wait between calls, so 32 more fit into 64. Bits already written stay
        // above the count and are shifted out in time. The argument must have no bits set beyond
        // its count.
        bits_ = bits_ << count | bits;
        count_ += count;
        if (count_ < 32) return;
        std::uint32_t word = static_cast<std::uint32_t>(bits_ >> (count_ - 32));
        // Not 0 exactly when one of the four bytes is FF: 12FF3456 gives 00800000. Such a word
        // goes out byte by byte, to get its extra zeros.
        const bool hasMarkerByte = ((~word - 0x01010101U) & word & 0x80808080U) != 0;
        if (hasMarkerByte) [[unlikely]]
            return WriteBytes();
        if constexpr (std::endian::native == std::endian::little) word = __builtin_bswap32(word);
        std::memcpy(output_, &word, sizeof word);
        output_ += sizeof word;
        count_ -= 32;
    }

    /// Answers the end of the output.
    std::uint8_t* Finish()
    {
        // Ones fill the last byte. With 3 bits waiting, five of the seven complete it and the
        // other two are dropped; with none waiting, all seven are.
        Write(0x7F, 7);
        WriteBytes();
        return output_;
    }

private:
    void WriteBytes()
    {
        for (; count_ >= 8; count_ -= 8)
        {
            const auto byte = static_cast<std::uint8_t>(bits_ >> (count_ - 8));
            *output_++ = byte;
            // The decoder's reader drops this zero again; without it, the FF and the next byte
            // could read as a marker.
            if (byte == 0xFF) *output_++ = 0;
        }
    }

    std::uint8_t* output_;
    std::uint64_t bits_ = 0;
    int count_ = 0;
};

void AppendScan(const Differences& differences, const Counts& counts, const HuffmanTable& table,
                Bytes& output)
{
    struct Code
    {
        std::uint32_t bits;  ///< with room for those of the difference
        int length;
    };
    std::array<Code, kCategoryCount> codes{};
    std::uint64_t bitCount = 0;
    for (const DifferenceCode& code : MakeDifferenceCodes(table.codeCounts, table.categories))
    {
        const int followingBits = code.bitCount % kPrecision;  // the largest difference has none
        // Code and difference go out in a single Write. Code 10 with 3 bits becomes 10000, and the
        // difference 101 makes it 10101. The longest are 16 + 15 = 31 bits, within what Write
        // takes.
        codes[code.bitCount] = {code.code << followingBits, code.length + followingBits};
        bitCount += counts[code.bitCount] * (code.length + followingBits);
    }

    // Room for the worst case, because BitWriter checks no bounds: 17 bits fill 3 bytes with the
    // padding, and a zero after each makes 6.
    const auto scan = std::make_unique_for_overwrite<std::uint8_t[]>(2 * (bitCount / 8 + 1));
    BitWriter writer(scan.get());
    const std::uint16_t* bits = differences.bits.data();
    for (const std::uint8_t category : differences.categories)
        writer.Write(codes[category].bits | *bits++, codes[category].length);
    std::uint8_t* const end = writer.Finish();
    // The 2 bytes are for the end marker that CompressLosslessJpeg appends.
    output.reserve(output.size() + (end - scan.get()) + 2);
    output.insert(output.end(), scan.get(), end);
}

// High and Low together hold numbers up to 65535, which limits the width and height of an image.
std::uint8_t High(std::size_t number) { return static_cast<std::uint8_t>(number >> 8); }
std::uint8_t Low(std::size_t number) { return static_cast<std::uint8_t>(number); }

void AppendSegment(std::uint8_t marker, const Bytes& content, Bytes& output)
{
    // The size includes its own two bytes, but not the marker.
    output.insert(output.end(), {0xFF, marker, High(content.size() + 2), Low(content.size() + 2)});
    output.insert(output.end(), content.begin(), content.end());
}

Bytes MakeHeaders(std::size_t width, std::size_t height, std::uint8_t componentCount,
                  const HuffmanTable& table)
{
    constexpr std::uint8_t kLeftNeighbour = 1;
    Bytes frame{kPrecision, High(height), Low(height), High(width), Low(width), componentCount};
    Bytes scan{componentCount};
    for (std::uint8_t component = 0; component < componentCount; ++component)
    {
        // All components have the same sampling, 0x11, as the decoder demands, and their ids must
        // match those in the scan.
        frame.insert(frame.end(), {component, 0x11, 0});
        scan.insert(scan.end(), {component, 0});
    }
    scan.insert(scan.end(), {kLeftNeighbour, 0, 0});
    // The first byte stays 0, the number of the table that every component in the scan names.
    Bytes codes(1 + kLongestCode + table.categories.size());
    std::ranges::copy(table.categories, std::ranges::copy(table.codeCounts, codes.begin() + 1).out);

    Bytes output{0xFF, 0xD8};
    AppendSegment(0xC3, frame, output);
    AppendSegment(0xC4, codes, output);
    // The scan's header must come last, since the compressed bits follow it directly.
    AppendSegment(0xDA, scan, output);
    return output;
}

}  // namespace

// Takes whole rows with the components of a pixel side by side. Width and component count must be
// above 0, as the height is found by dividing by the row's size.
Bytes CompressLosslessJpeg(std::span<const std::uint16_t> samples, int width, int componentCount)
{
    const std::size_t rowSize = static_cast<std::size_t>(width) * componentCount;
    const Differences differences = FindDifferences(samples, rowSize, componentCount);
    const Counts counts = CountCategories(differences.categories);
    const HuffmanTable table(counts);
    Bytes output = MakeHeaders(width, samples.size() / rowSize, Low(componentCount), table);
    AppendScan(differences, counts, table, output);
    output.insert(output.end(), {0xFF, 0xD9});
    return output;
}

}  // namespace Vyk
