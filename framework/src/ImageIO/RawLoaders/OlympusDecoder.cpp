/*
 * Decodes Olympus samples as differences from a prediction. For each row RowDecoder predicts a
 * sample from decoded neighbours two columns or two rows away and adds what a DifferenceReader
 * takes from the bits. Rows must run from top to bottom, because both the predictions and the
 * place in the data depend on the rows before.
 */
#include "ImageIO/RawLoaders/OlympusDecoder.h"

#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Foundation/Threads/Cancellation.h>

#include "Foundation/Log/FrameworkLog.h"
#include "ImageIO/RawLoaders/RawBitReader.h"
#include "ImageIO/RawLoaders/RawRows.h"

#include <algorithm>
#include <bit>
#include <cstdlib>

namespace Vyk
{

namespace
{

/// Reads the differences of every second sample of a row. Their size tells how many bits the next one needs.
class DifferenceReader
{
public:
    int Read(RawBitReader& bits)
    {
        constexpr int kLongestRun = 12;
        constexpr int kSmallCode = 16;
        // One call takes at most 31 bits after this: 3 for sign and low bits, 12 for the run of
        // zeros and 16 for the rest.
        bits.Refill();
        // Is 0 or -1, so the exclusive or below either keeps the code or turns 37 into -38.
        const int sign = -static_cast<int>(bits.Take(1));
        const auto lowBits = static_cast<int>(bits.Take(2));
        const int reserve = smallCodes_ < 3 ? 2 : 0;
        const int width = std::bit_width(static_cast<std::uint16_t>(code_));
        // The first code of a row gets max(2 + 2, 0 - 2) = 4 bits. After three small codes in a
        // row the reserve falls away and 2 bits can be enough.
        const int bitCount = std::max(2 + reserve, width - reserve);
        // The extra bit below the twelve peeked ones stops the count at 12 when all of them are
        // zero.
        const int zeros = std::countl_zero(bits.Peek(kLongestRun) << (32 - kLongestRun) | 1U << 19);
        bits.Skip(std::min(zeros + 1, kLongestRun));
        const auto high =
            zeros < kLongestRun ? static_cast<std::uint32_t>(zeros) : bits.Take(16 - bitCount) >> 1;
        // Two zeros and then 0101 in 4 bits give 2 << 4 | 5 = 37.
        code_ = static_cast<int>(high << bitCount | bits.Take(bitCount));
        const int difference = (code_ ^ sign) + mean_;
        // Must follow the difference, which uses the old mean. A difference of 37 after a mean of
        // 0 gives 111 >> 5 = 3.
        mean_ = (3 * difference + mean_) >> 5;
        smallCodes_ = code_ > kSmallCode ? 0 : smallCodes_ + 1;
        return 4 * difference | lowBits;
    }

private:
    int code_ = 0;
    int mean_ = 0;
    int smallCodes_ = 0;  ///< in a row
};

/// What the nearest samples of the same colour let expect: those on the left, above, and above on the left.
int Predict(int left, int above, int corner)
{
    constexpr int kSmooth = 32;
    const int toLeft = std::abs(left - corner);
    const int toAbove = std::abs(above - corner);
    const bool isBetween = (left < corner && corner < above) || (above < corner && corner < left);
    if (!isBetween) return toLeft > toAbove ? left : above;
    // Left 10, above 20 and corner 15 give the average 15. With 100, 200 and 150 the steps exceed
    // 32, and the slope is continued: 100 + 200 - 150 = 150.
    return toLeft > kSmooth || toAbove > kSmooth ? left + above - corner : (left + above) >> 1;
}

class RowDecoder
{
public:
    explicit RowDecoder(std::span<const std::uint8_t> data) : bits_(data) {}

    /// The other row is the second one above, or empty.
    void Decode(std::span<std::int16_t> row, std::span<const std::int16_t> above)
    {
        // New for each row, one for even and one for odd columns, so that the two colours of a row
        // adapt separately.
        DifferenceReader readers[2];
        RawBitReader bits = bits_;
        for (std::size_t x = 0; x < row.size(); ++x)
        {
            int expected = 0;
            if (above.empty())
                expected = x < 2 ? 0 : row[x - 2];
            else
                expected = x < 2 ? above[x] : Predict(row[x - 2], above[x], above[x - 2]);
            row[x] = static_cast<std::int16_t>(expected + readers[x % 2].Read(bits));
        }
        // Without this the next row would read the same bits again.
        bits_ = bits;
    }

    bool IsPastEnd() const { return bits_.IsPastEnd(); }

private:
    RawBitReader bits_;
};

std::span<std::int16_t> GetSignedRow(VYKImage& image, int y)
{
    const auto row = GetRawRow(image, y);
    return {reinterpret_cast<std::int16_t*>(row.data()), row.size()};
}

}  // namespace

bool DecodeOlympusSamples(std::span<const std::uint8_t> data, VYKImage& image, const Testable* cancel)
{
    constexpr std::size_t kHeaderSize = 7;
    if (data.size() < kHeaderSize)
        return FailFmt("VYKImageLoader_ORF::LoadCompressedRaw: Buffer is too small.");
    RowDecoder decoder(data.subspan(kHeaderSize));
    for (int y = 0; y < image.GetHeight(); ++y)
    {
        if (cancel && cancel->Test()) return false;
        decoder.Decode(GetSignedRow(image, y),
                       y < 2 ? std::span<std::int16_t>() : GetSignedRow(image, y - 2));
    }
    // Tested only after the last row, so the image has been written in full even when this gives
    // false.
    return !decoder.IsPastEnd() ||
           FailFmt("VYKImageLoader_ORF::LoadCompressedRaw: The data ends before the last row.");
}

}  // namespace Vyk
