/*
 * Decodes a lossless JPEG image row by row. The constructor walks the segments up to the scan,
 * collecting tables, frame and predictor, and leaves bits_ at the first compressed byte. Each
 * ReadRow then adds decoded differences to predictions from the row itself and the one before, so
 * rows come only in order. Two buffers, row_ and above_, trade places for this.
 */
#include "Platform/LosslessJpeg.h"

#include <algorithm>
#include <stdexcept>

namespace Vyk
{

namespace
{

constexpr std::uint8_t kMarker = 0xFF;

enum SegmentKind : std::uint8_t
{
    kFirstFrame = 0xC0,
    kLosslessFrame = 0xC3,
    kHuffmanTables = 0xC4,
    kLastFrame = 0xCF,
    kImageStart = 0xD8,
    kScan = 0xDA,
    kRestartInterval = 0xDD,
};

void Require(bool condition, const char* problem)
{
    if (!condition) throw std::runtime_error(problem);
}

void RequireHeader(bool condition) { Require(condition, "The JPEG data has a damaged header."); }

int ReadShort(std::span<const std::uint8_t> bytes)
{
    RequireHeader(bytes.size() >= 2);
    return bytes[0] << 8 | bytes[1];
}

}  // namespace

LosslessJpegDecoder::LosslessJpegDecoder(std::span<const std::uint8_t> data,
                                         LargestDifference largestDifference)
{
    Require(data.size() >= 2 && data[0] == kMarker && data[1] == kImageStart, "This is no JPEG data.");
    data = data.subspan(2);
    int restartInterval = 0;
    std::uint8_t kind = 0;
    while (kind != kScan)
    {
        RequireHeader(data.size() >= 4 && data[0] == kMarker);
        kind = data[1];
        const auto size = static_cast<std::size_t>(ReadShort(data.subspan(2)));
        // The size counts its own two bytes but not the marker. With a size of 8 the content is 6
        // bytes from offset 4, and the next segment starts at offset 10.
        RequireHeader(size >= 2 && size <= data.size() - 2);
        const Bytes segment = data.subspan(4, size - 2);
        data = data.subspan(2 + size);
        // Other kinds from C0 to CF are refused, since they announce a different coding. Segments
        // outside that range are skipped.
        if (kind == kHuffmanTables)
            ReadTables(segment, largestDifference);
        else if (kind == kLosslessFrame)
            ReadFrame(segment);
        else if (kind == kScan)
            ReadScan(segment);
        else if (kind == kRestartInterval)
            restartInterval = ReadShort(segment);
        else
            Require(kind < kFirstFrame || kind > kLastFrame, "The JPEG data is not of the lossless form.");
    }
    // The division is sound because ReadScan throws unless ReadFrame has run, and that demands a
    // width above 0. An interval of 12000 pixels at a width of 4000 means a restart every 3 rows.
    Require(restartInterval % width_ == 0, "The JPEG data restarts within a row.");
    rowsPerInterval_ = restartInterval / width_;
    bits_ = JpegBitReader(data);
}

void LosslessJpegDecoder::ReadTables(Bytes segment, LargestDifference largestDifference)
{
    while (!segment.empty())
    {
        // One byte for the table's number and 16 for the counts come before the values. A number
        // of 4 or more would lie outside tables_.
        RequireHeader(segment.size() > 16 && segment[0] < tables_.size());
        const auto codeCounts = segment.subspan<1, 16>();
        std::size_t count = 0;
        for (const std::uint8_t codes : codeCounts)
            count += codes;
        RequireHeader(count <= segment.size() - 17);
        const auto codes = MakeDifferenceCodes(codeCounts, segment.subspan(17, count));
        tables_[segment[0]] = JpegDifferenceTable(codes, largestDifference);
        segment = segment.subspan(17 + count);
    }
}

void LosslessJpegDecoder::ReadFrame(Bytes segment)
{
    // A second frame is refused, as it would change the sizes behind components_ and the row
    // buffers.
    RequireHeader(segment.size() >= 6 && components_.empty());
    precision_ = segment[0];
    height_ = ReadShort(segment.subspan(1));
    width_ = ReadShort(segment.subspan(3));
    const std::size_t count = segment[5];
    RequireHeader(precision_ >= 2 && precision_ <= 16 && width_ > 0 && height_ > 0 && count > 0 &&
                  segment.size() >= 6 + 3 * count);
    // This is the first component's sampling. All must share it, so that each pixel has exactly
    // one sample of every component, side by side in the row.
    const std::uint8_t sampling = segment[7];
    for (segment = segment.subspan(6); components_.size() < count; segment = segment.subspan(3))
    {
        Require(segment[1] == sampling, "The JPEG data has components of different sizes.");
        components_.push_back({segment[0], nullptr});
    }
    row_.resize(width_ * count);
    above_.resize(row_.size());
}

void LosslessJpegDecoder::ReadScan(Bytes segment)
{
    const std::size_t count = components_.size();
    // The content is the count, two bytes for each component and three bytes of options.
    // Components must come in the order of the frame.
    RequireHeader(count > 0 && segment.size() >= 4 + 2 * count && segment[0] == count);
    for (std::size_t i = 0; i < count; ++i)
    {
        const std::uint8_t table = segment[2 + 2 * i] >> 4;
        RequireHeader(segment[1 + 2 * i] == components_[i].id && table < tables_.size() &&
                      !tables_[table].IsEmpty());
        // Points into this decoder's own tables_, so a copied decoder would still refer to the
        // tables of the first.
        components_[i].table = &tables_[table];
    }
    const Bytes options = segment.subspan(1 + 2 * count);
    predictor_ = options[0];
    RequireHeader(predictor_ >= 1 && predictor_ <= 7);
    Require(options[2] == 0, "The JPEG data leaves out bits of the samples.");
}

// The first pixel has no left neighbour and is predicted from above_, which ReadRow must have
// prepared.
void LosslessJpegDecoder::ReadFirstPixel()
{
    for (std::size_t i = 0; i < components_.size(); ++i)
        row_[i] = static_cast<std::uint16_t>(above_[i] + components_[i].table->Read(bits_));
}

/// Each sample is what its neighbours let expect (those on the left, above, and above on the left), plus the
/// difference that the data holds.
template <class Predict>
void LosslessJpegDecoder::ReadOtherPixels(Predict predict)
{
    JpegBitReader bits = bits_;
    const std::size_t count = components_.size();
    std::size_t component = 0;
    const std::uint16_t* above = above_.data();
    std::uint16_t* row = row_.data();
    // Here row points one pixel to the left of the sample being written, so the loop ends a pixel
    // early. With 3 pixels of 2 components it writes samples 2 to 5; with a single pixel it does
    // nothing.
    for (std::uint16_t* const end = row + row_.size() - count; row != end; ++row, ++above)
    {
        const int expected = predict(int{row[0]}, int{above[count]}, int{above[0]});
        // The sum wraps at 16 bits, as the differences do: 65535 plus 2 gives 1.
        row[count] = static_cast<std::uint16_t>(static_cast<std::uint32_t>(expected) +
                                                components_[component].table->Read(bits));
        if (++component == count) component = 0;
    }
    // Without this the next row would start again at the bits of this one.
    bits_ = bits;
}

std::span<const std::uint16_t> LosslessJpegDecoder::ReadRow()
{
    Require(rowCount_ < height_, "The JPEG data has no more rows.");
    // The last row becomes the one above, and the older buffer is overwritten.
    row_.swap(above_);
    int predictor = predictor_;
    if (rowCount_ == 0 || (rowsPerInterval_ > 0 && rowCount_ % rowsPerInterval_ == 0))
    {
        Require(rowCount_ == 0 || bits_.SkipRestartMarker(), "The JPEG data lacks a restart marker.");
        // After a start only the first pixel needs a value above it, half the range: 8192 for 14
        // bits. The others use their left neighbour whatever the scan's predictor is, because the
        // row above does not count.
        std::fill_n(above_.begin(), components_.size(), static_cast<std::uint16_t>(1 << (precision_ - 1)));
        predictor = 1;
    }
    ++rowCount_;

    ReadFirstPixel();
    // Choosing here, once a row, gives each predictor its own loop without a branch per sample.
    // The default is 7, as ReadScan lets only 1 to 7 through.
    switch (predictor)
    {
        case 1: ReadOtherPixels([](int left, int, int) { return left; }); break;
        case 2: ReadOtherPixels([](int, int above, int) { return above; }); break;
        case 3: ReadOtherPixels([](int, int, int corner) { return corner; }); break;
        case 4: ReadOtherPixels([](int left, int above, int corner) { return left + above - corner; }); break;
        case 5:
            ReadOtherPixels([](int left, int above, int corner) { return left + ((above - corner) >> 1); });
            break;
        case 6:
            ReadOtherPixels([](int left, int above, int corner) { return above + ((left - corner) >> 1); });
            break;
        default: ReadOtherPixels([](int left, int above, int) { return (left + above) >> 1; }); break;
    }
    // The reader supplies zeros after the end, which can decode as ordinary samples, so a shortage
    // shows only in its count.
    Require(!bits_.IsPastEnd(), "The JPEG data is cut short.");
    return row_;
}

}  // namespace Vyk
