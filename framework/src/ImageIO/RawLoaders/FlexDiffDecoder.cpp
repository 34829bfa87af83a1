/*
 * Decodes raw images that are cut into upright strips, side by side and each as high as the image.
 * DecodeFlexDiffRawData takes offsets, widths and codes from the Exif tags, reads all strips at
 * once, reverses the bits of their bytes and decodes the strips in parallel with one shared table.
 * Each strip has a StripDecoder, which works through two rows at a time in cells of 2x2 samples.
 * FlexDiffDecoder uses the same codes, but hands out single differences from the stream's position
 * onwards.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Foundation/Memory/ByteOrder.h>
#include <Vyk/Foundation/Threads/Cancellation.h>
#include <Vyk/ImageIO/RawLoaders/FlexDiffDecoder.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Threads/RowBands.h"
#include "ImageIO/RawLoaders/RawBitReader.h"
#include "ImageIO/RawLoaders/RawData.h"
#include "ImageIO/RawLoaders/RawRows.h"
#include "Metadata/Exif/TagPaths.h"
#include "Platform/JpegDifferences.h"

#include <algorithm>
#include <array>
#include <numeric>
#include <stdexcept>

namespace
{

constexpr const char* kFunction = "DecodeFlexDiffRawData";

/// The tag holds a count and then so many numbers. Empty when it is missing, or with a logged error.
template <class Number>
std::vector<Number> ReadVectorFromTag(const VYKExif& exif, const VYKPropertyID& tag)
{
    constexpr std::size_t kCountSize = sizeof(std::uint16_t);
    const std::vector<signed char> bytes = exif.GetRawTagValue(tag);
    if (bytes.empty()) return {};
    // A tag too short for its count gets the largest count, which the next check rejects even
    // though the subtraction there wraps around for a single byte.
    const std::size_t count =
        bytes.size() < kCountSize ? SIZE_MAX : ReadWithByteOrder<std::uint16_t>(bytes.data(), true);
    // With numbers of 4 bytes, a tag of 10 bytes has room for (10 - 2) / 4 = 2, so a count of 3 is
    // refused. Bytes left over are ignored.
    if (count > (bytes.size() - kCountSize) / sizeof(Number))
    {
        Vyk::LogErrorFmt("{}: tag {} data is corrupted.", __func__, tag.ToString());
        return {};
    }
    std::vector<Number> numbers(count);
    CopyWithByteOrder<Number>(numbers.data(), count, bytes.data() + kCountSize, true);
    return numbers;
}

Vyk::JpegDifferenceTable MakeTable(const std::vector<CodeInfo>& infos)
{
    std::vector<Vyk::DifferenceCode> codes;
    for (const CodeInfo& info : infos)
        codes.push_back({info.code, static_cast<int>(info.length), static_cast<int>(info.diffBitCount)});
    return Vyk::JpegDifferenceTable(codes, Vyk::JpegDifferenceTable::LargestDifference::HasBits);
}

/// The lowest bit of each byte comes first.
void ReverseBits(std::span<std::uint8_t> bytes)
{
    for (std::uint8_t& byte : bytes)
    {
        // Swaps the halves of the byte, then the pairs of bits, then neighbouring bits: 0x01
        // becomes 0x10, 0x40 and at last 0x80. The masks also drop what the shift to the left
        // pushes above 8 bits.
        const unsigned int nibbles = byte >> 4 | byte << 4;
        const unsigned int pairs = (nibbles >> 2 & 0x33) | (nibbles & 0x33) << 2;
        byte = static_cast<std::uint8_t>((pairs >> 1 & 0x55) | (pairs & 0x55) << 1);
    }
}

/// Upper left, lower left, upper right, lower right.
using Cell = std::array<int, 4>;

/// What the first cell of each strip differs from: 0 where the camera doesn't tell.
Cell ReadStart(const VYKExif& exif)
{
    // The tags count along the rows but a cell goes down its columns, so 62 comes before 61.
    constexpr int kTags[] = {60, 62, 61, 63};
    Cell start{};
    std::ranges::transform(kTags, start.begin(), [&](int tag) {
        return exif.GetTagValueIfPresent<std::uint16_t>(Vyk::kMainDirectory + tag).value_or(0);
    });
    return start;
}

// The part of the image between two columns, with the data it is decoded from.
struct Strip
{
    // Reaches to the end of all data that was read, not just to the end of this strip.
    std::span<const std::uint8_t> data;
    int left;
    int width;
    Cell start;
};

/// Decodes cells of 2x2 samples, each from the one on its left, or at the start of a row from the one above.
class StripDecoder
{
public:
    StripDecoder(const Strip& strip, const Vyk::JpegDifferenceTable& table)
        : strip_(strip), table_(table), bits_(strip.data), start_(strip.start)
    {
    }

    /// The lower row may be empty.
    void DecodeRows(std::span<std::uint16_t> upper, std::span<std::uint16_t> lower)
    {
        // Works on a copy of the reader, which is written back once both rows are complete.
        Vyk::RawBitReader bits = bits_;
        Cell cell = start_;
        for (int x = strip_.left; x < strip_.left + strip_.width; x += 2)
        {
            // All four differences are read even where the cell sticks out of the strip or image,
            // or the following codes would be read from the wrong bit.
            for (int& sample : cell)
            {
                const int difference = static_cast<std::int32_t>(table_.Read(bits));
                // The next difference counts from the limited value: 65530 + 10 gives 65535, and
                // -5 after that gives 65530.
                sample = std::clamp(sample + difference, 0, 0xFFFF);
            }
            // The first cell of these rows is what the first cell of the next two differs from.
            if (x == strip_.left) start_ = cell;
            // False for the last cell of an odd width, whose right samples are dropped.
            const bool isWhole = x + 1 < strip_.left + strip_.width;
            Store(upper, x, cell[0], cell[2], isWhole);
            if (!lower.empty()) Store(lower, x, cell[1], cell[3], isWhole);
        }
        // Checked once for two rows, so these may already hold samples made from missing data.
        if (bits.IsPastEnd()) throw std::runtime_error("The data of a strip ends too early.");
        bits_ = bits;
    }

private:
    static void Store(std::span<std::uint16_t> row, int x, int left, int right, bool isWhole)
    {
        row[x] = static_cast<std::uint16_t>(left);
        if (isWhole) row[x + 1] = static_cast<std::uint16_t>(right);
    }

    // Only referred to, so the strip and the table must outlive the decoder.
    const Strip& strip_;
    const Vyk::JpegDifferenceTable& table_;
    Vyk::RawBitReader bits_;
    Cell start_;
};

bool DecodeStrip(const Strip& strip, const Vyk::JpegDifferenceTable& table, VYKImage& image,
                 const Testable* cancel)
{
    StripDecoder decoder(strip, table);
    for (int y = 0; y < image.GetHeight(); y += 2)
    {
        // Ends the strip without a logged error.
        if (cancel && cancel->Test()) return false;
        const bool hasLower = y + 1 < image.GetHeight();
        decoder.DecodeRows(Vyk::GetRawRow(image, y),
                           hasLower ? Vyk::GetRawRow(image, y + 1) : std::span<std::uint16_t>());
    }
    return true;
}

bool Fail(const char* text) { return Vyk::FailFmt("{}: {}", kFunction, text); }

/// For damaged data.
template <class Work>
bool CallAndLog(const Work& work)
{
    // Other exceptions than std::runtime_error pass through.
    try
    {
        return work();
    }
    catch (const std::runtime_error& error)
    {
        return Vyk::FailFmt("{}: the exception caught: \"{}\".", kFunction, error.what());
    }
}

}  // namespace

std::vector<CodeInfo> ReadCtrlCodesSorted(const VYKExif& exif)
{
    std::vector<CodeInfo> codes;
    // The place in the tag is part of the code, so it is noted before sorting. The entry
    // 0x00030005 at place 4 gives 5, 3 and 4.
    for (const std::uint32_t entry : ReadVectorFromTag<std::uint32_t>(exif, Tags::kFlexDiffCodes))
        codes.emplace_back(entry & 0xFFFF, entry >> 16, static_cast<std::uint32_t>(codes.size()));
    // Codes of the same length keep their order from the tag.
    std::ranges::stable_sort(codes, {}, &CodeInfo::length);
    return codes;
}

struct FlexDiffDecoder::Strip
{
    // Shared by the copies of a decoder, since their readers point into these bytes.
    std::shared_ptr<const Vyk::RawData> data;
    Vyk::JpegDifferenceTable table;
    Vyk::RawBitReader bits;
};

FlexDiffDecoder::FlexDiffDecoder(VYKStream& stream, const std::vector<CodeInfo>& codes)
    : strip_(new Strip{.data = {}, .table = MakeTable(codes), .bits = {}})
{
    std::uint64_t start = 0;
    std::uint64_t end = 0;
    // Takes everything from the current position to the end of the stream. If that is nothing or
    // can't be read, the reader stays empty.
    auto data = stream.Tell(start) && stream.Size(end) && start < end
                    ? Vyk::ReadRawData(stream, start, end - start)
                    : std::nullopt;
    if (!data) return;
    // Has to come before the bytes are shared, as they are constant from then on.
    ReverseBits(data->GetBytes());
    strip_->data = std::make_shared<const Vyk::RawData>(std::move(*data));
    strip_->bits = Vyk::RawBitReader(strip_->data->GetBytes());
}

// The copy goes on from the same bit, but moves independently of the other decoder.
FlexDiffDecoder::FlexDiffDecoder(const FlexDiffDecoder& other) : strip_(new Strip(*other.strip_)) {}
FlexDiffDecoder::~FlexDiffDecoder() = default;

std::optional<int> FlexDiffDecoder::ReadNextPixelDiff_throws()
{
    const auto difference = static_cast<std::int32_t>(strip_->table.Read(strip_->bits));
    if (strip_->bits.IsPastEnd()) throw std::runtime_error("The data of a strip ends too early.");
    // No value stands for a difference of 0, not for the end of the data, which throws.
    return difference == 0 ? std::nullopt : std::optional(difference);
}

bool DecodeFlexDiffRawData(VYKImage& image, VYKStream& stream, const VYKExif& exif, const Testable* cancel)
{
    const auto offsets = ReadVectorFromTag<std::uint32_t>(exif, Tags::kFlexDiffOffsets);
    if (offsets.empty()) return Fail("failed to find data to decode.");
    const auto widths = ReadVectorFromTag<std::uint16_t>(exif, Tags::kFlexDiffWidths);
    if (widths.size() != offsets.size()) return Fail("not enough data to decode the image.");
    // The strips must fill the width exactly, as each writes to its columns without checking them
    // against the image.
    if (std::accumulate(widths.begin(), widths.end(), 0) != image.GetWidth())
        return Fail("the available data cannot allow to decode the whole image.");
    if (!Vyk::IsRawImage(image)) return Fail("the image must have a sample of 16 bits for each pixel.");

    // The strips may be stored in any order, so the reading starts at the lowest offset, and the
    // offsets are counted from there.
    const std::uint64_t start = std::ranges::min(offsets);
    std::uint64_t end = 0;
    if (!stream.Size(end) || std::ranges::max(offsets) >= end)
        return Fail("a strip lies outside of the file.");
    const auto data = Vyk::ReadRawData(stream, start, end - start);
    if (!data) return Fail("failed to read the strips.");
    // Done once for all bytes: the data of the strips overlaps, and reversing it for each strip
    // would turn some bytes back.
    ReverseBits(data->GetBytes());
    const Cell firstCell = ReadStart(exif);
    std::vector<Strip> strips;
    for (int left = 0; const std::uint16_t width : widths)
    {
        // The number of strips so far is the index of the next offset. Widths of 3000 and 2000
        // give strips that start at columns 0 and 3000.
        strips.push_back({data->GetBytes().subspan(offsets[strips.size()] - start), left, width, firstCell});
        left += width;
    }
    // The outer call logs errors from building the table, the inner one those of a single strip.
    return CallAndLog([&] {
        const Vyk::JpegDifferenceTable table = MakeTable(ReadCtrlCodesSorted(exif));
        const auto count = static_cast<int>(strips.size());
        // The bands consist of strips here instead of rows. They need no lock, since each strip
        // writes only its own columns and the table is constant.
        return Vyk::ProcessRowBands(count, count, [&](int first, int last) {
            return std::all_of(strips.begin() + first, strips.begin() + last, [&](const Strip& strip) {
                return CallAndLog([&] { return DecodeStrip(strip, table, image, cancel); });
            });
        });
    });
}
