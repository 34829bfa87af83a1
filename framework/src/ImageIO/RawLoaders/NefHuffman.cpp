/*
 * Turns a compressed Nikon bit stream into samples with the help of a table from the maker note.
 * ReadLinearization takes the row starts, the curve and the split row from that table, then
 * DecodeNefSamples goes through the rows and looks up each sum of differences in the curve.
 * MakeNefCodes supplies the codes, once at the start and again when the split row is reached. Rows
 * have to be decoded from top to bottom, since a single decoder reads the data for the whole
 * image.
 */
#include "ImageIO/RawLoaders/NefHuffman.h"

#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Foundation/Memory/ByteOrder.h>
#include <Vyk/Foundation/Threads/Cancellation.h>

#include "Foundation/Log/FrameworkLog.h"
#include "ImageIO/RawLoaders/DifferenceDecoder.h"
#include "ImageIO/RawLoaders/RawRows.h"
#include "Metadata/Exif/TagPaths.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace Vyk
{

namespace
{

// The first two bytes of the table, which tell its form.
constexpr std::uint8_t kLossy = 0x44;
constexpr std::uint8_t kLossless = 0x46;

// A table in the manner of JPEG: the counts tell how many codes have 1 bit, 2 bits and so on, and
// the values belong to these codes in the same order. The first table has 14 codes of 2 to 10
// bits.
struct CodeTable
{
    std::array<std::uint8_t, 16> codeCounts;

    /// Bits of the difference, and in the upper half how many of them are missing.
    std::array<std::uint8_t, 15> values;
};

// The greatest depth accepted, which also selects the second half of kCodeTables. Smaller depths
// use the tables for 12 bits.
constexpr unsigned int kMostBits = 14;

/// In the order of NefCodes for 12 bits, then for 14.
constexpr CodeTable kCodeTables[] = {
    {{0, 1, 5, 1, 1, 1, 1, 1, 1, 2}, {5, 4, 3, 6, 2, 7, 1, 0, 8, 9, 11, 10, 12, 0}},
    {{0, 1, 5, 1, 1, 1, 1, 1, 1, 2}, {0x39, 0x5A, 0x38, 0x27, 0x16, 5, 4, 3, 2, 1, 0, 11, 12, 12}},
    {{0, 1, 4, 2, 3, 1, 2}, {5, 4, 6, 3, 7, 2, 8, 1, 9, 0, 10, 11, 12}},
    {{0, 1, 4, 3, 1, 1, 1, 1, 1, 2}, {5, 6, 4, 7, 8, 3, 9, 2, 1, 0, 10, 11, 12, 13, 14}},
    {{0, 1, 5, 1, 1, 1, 1, 1, 1, 1, 2}, {8, 0x5C, 0x4B, 0x3A, 0x29, 7, 6, 5, 4, 3, 2, 1, 0, 13, 14}},
    {{0, 1, 4, 2, 2, 3, 1, 2}, {7, 6, 8, 5, 9, 4, 10, 3, 11, 12, 2, 0, 1, 13, 14}},
};

/// Reads numbers of 16 bits. After the end come zeros.
class NumberReader
{
public:
    NumberReader(std::span<const signed char> bytes, std::size_t position, bool isLittleEndian)
        : bytes_(bytes), position_(position), isLittleEndian_(isLittleEndian)
    {
    }

    std::uint16_t Read()
    {
        const std::size_t position = std::exchange(position_, position_ + sizeof(std::uint16_t));
        if (position + sizeof(std::uint16_t) > bytes_.size()) return 0;
        return ReadWithByteOrder<std::uint16_t>(&bytes_[position], isLittleEndian_);
    }

private:
    std::span<const signed char> bytes_;
    std::size_t position_;
    bool isLittleEndian_;
};

/// What the maker note tells of the compression.
struct Linearization
{
    std::array<DifferenceDecoder::RowStart, 2> starts{};
    std::vector<std::uint16_t> curve;  ///< the sample of each sum of differences
    int splitRow = 0;                  ///< from here on other codes hold; 0 for none
    bool isLossless = false;
};

/// Stores every step-th sample, between which the others lie.
std::vector<std::uint16_t> Interpolate(const std::vector<std::uint16_t>& stored, int step, int count)
{
    std::vector<std::uint16_t> curve(count);
    const int last = static_cast<int>(stored.size()) - 1;
    for (int i = 0; i < count; ++i)
    {
        // Past the last stored sample both neighbours are that sample, so the curve stays flat
        // there. With 0 and 16 stored and a step of 4, entry 1 becomes (0 * 3 + 16 * 1) / 4 = 4.
        const int below = stored[std::min(i / step, last)];
        const int above = stored[std::min(i / step + 1, last)];
        curve[i] = static_cast<std::uint16_t>((below * (step - i % step) + above * (i % step)) / step);
    }
    return curve;
}

std::vector<std::uint16_t> MakeIdentity(int count)
{
    std::vector<std::uint16_t> curve(count);
    for (int i = 0; i < count; ++i)
        curve[i] = static_cast<std::uint16_t>(i);
    return curve;
}

/// Empty for a table without a curve.
std::optional<Linearization> ReadLinearization(std::span<const signed char> table, bool isLittleEndian,
                                               unsigned int bitsPerSample)
{
    constexpr std::size_t kLongHeader = 2110;
    constexpr std::size_t kSplitRowPosition = 562;
    constexpr int kLongestCurve = 1 << 14 | 1;
    if (table.size() < 2) return std::nullopt;
    const auto version = static_cast<std::uint8_t>(table[0]);
    const auto subversion = static_cast<std::uint8_t>(table[1]);
    const bool hasLongHeader = version == 0x49 && subversion == 0x58;
    // One reader serves the row starts, the count and the stored curve, so these reads must keep
    // their order.
    NumberReader numbers(table, 2 + (hasLongHeader ? kLongHeader : 0), isLittleEndian);
    Linearization linearization;
    for (auto& start : linearization.starts)
        for (int& value : start)
            value = numbers.Read();

    linearization.isLossless = version == kLossless;
    const int storedCount = numbers.Read();
    const int count = 1 << bitsPerSample;
    // With 12 bits and 257 stored samples the distance is 4096 / 256 = 16. A count of 1 would
    // divide by zero, so it gives 0 and the curve is not interpolated.
    const int distance = storedCount > 1 ? count / (storedCount - 1) : 0;
    const bool isSampled = version == kLossy && (subversion == 0x20 || subversion == 0x40) && distance > 0;
    // Here the sums already are the samples, so the curve maps each number to itself. A count
    // above 16385 is not read as a curve either.
    if (linearization.isLossless || storedCount > kLongestCurve)
    {
        linearization.curve = MakeIdentity(count);
        return linearization;
    }
    std::vector<std::uint16_t> stored(storedCount);
    std::ranges::generate(stored, [&] { return numbers.Read(); });
    if (!isSampled)
        linearization.curve = std::move(stored);
    else
    {
        const int step = distance / (subversion == 0x40 ? 4 : 1);
        // A distance below 4 leaves a step of 0 for subversion 0x40, and Interpolate would divide
        // by it.
        if (step == 0) return std::nullopt;
        linearization.curve = Interpolate(stored, step, count);
        // The row has a fixed place, counted from the start of the table, so it needs a reader of
        // its own.
        linearization.splitRow = NumberReader(table, kSplitRowPosition, isLittleEndian).Read();
    }
    // A stored count of 0 ends here. DecodeNefSamples needs at least one entry to clamp to.
    if (linearization.curve.empty()) return std::nullopt;
    return linearization;
}

}  // namespace

std::vector<DifferenceCode> MakeNefCodes(NefCodes codes, unsigned int bitsPerSample)
{
    // The enumerator serves as index, so the order of NefCodes and that of the tables must agree:
    // Lossless with 14 bits gives 2 + 3 = 5.
    const CodeTable& table = kCodeTables[static_cast<int>(codes) + (bitsPerSample == kMostBits ? 3 : 0)];
    std::vector<DifferenceCode> result = MakeDifferenceCodes(table.codeCounts, table.values);
    for (DifferenceCode& code : result)
    {
        // The upper half has to be taken before bitCount is overwritten. 0x5C becomes 5 missing
        // bits and 12 - 5 = 7 bits to read.
        code.missingBits = code.bitCount >> 4;
        code.bitCount = (code.bitCount & 15) - code.missingBits;
    }
    return result;
}

bool DecodeNefSamples(std::span<const std::uint8_t> data, const VYKExif& exif, bool isMakerNoteLittleEndian,
                      unsigned int bitsPerSample, VYKImage& image, const Testable* cancel)
{
    constexpr const char* kName = "`anonymous-namespace'::DecodeLosslessCompression";
    // Comes first because the depth is used as a shift width and sets the length of the curve.
    if (bitsPerSample < 1 || bitsPerSample > kMostBits)
        return FailFmt("{}: Samples of {} bits are not supported.", kName, bitsPerSample);
    const std::vector<signed char> bytes = exif.GetRawTagValue(Tags::Nikon::kLinearizationTable);
    const auto linearization = ReadLinearization(bytes, isMakerNoteLittleEndian, bitsPerSample);
    if (!linearization) return FailFmt("{}: Failed to read NefLinearizationTable tag.", kName);

    const NefCodes codes = linearization->isLossless ? NefCodes::Lossless : NefCodes::Lossy;
    JpegDifferenceTable table(MakeNefCodes(codes, bitsPerSample));
    DifferenceDecoder decoder(data, linearization->starts);
    const std::uint16_t* const curve = linearization->curve.data();
    const int last = static_cast<int>(linearization->curve.size()) - 1;
    for (int y = 0; y < image.GetHeight(); ++y)
    {
        if (cancel && cancel->Test()) return false;
        // Just the codes change at the split, before its first row is decoded; the decoder goes on
        // from where it is. A split row of 0 never matches.
        if (y > 0 && y == linearization->splitRow)
            table = JpegDifferenceTable(MakeNefCodes(NefCodes::LossyAfterSplit, bitsPerSample));
        // Sums outside the curve take its nearest end: -3 reads entry 0.
        decoder.DecodeRow(table, y, GetRawRow(image, y),
                          [&](int sum) { return curve[std::clamp(sum, 0, last)]; });
    }
    decoder.CheckEnd();
    return true;
}

}  // namespace Vyk
