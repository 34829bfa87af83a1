/*
 * Writes lossless JPEG data from 16-bit samples. The headers come first: the Huffman table, the
 * frame, an optional restart interval and the scan. Then each sample is predicted from its
 * neighbours, and the difference is written as a Huffman code for its bit count followed by the
 * bits themselves. Each restart interval has a bit writer of its own, whose bytes are escaped
 * before they join the output.
 */
#include "Support/LosslessJpegFile.h"

#include "Support/BitWriter.h"

#include <array>
#include <bit>

namespace VykTest
{

namespace
{

/// Codes of 2 to 14 bits for the numbers 0 to 16.
constexpr std::array<std::uint8_t, 16> kCodeCounts = {0, 1, 5, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 0, 0};

struct Code
{
    unsigned int bits;
    int length;
};

// Builds canonical codes by counting up and appending a zero bit at each new length. Number 0 gets
// 00, numbers 1 to 5 get 010 to 110, and 6 gets 1110. The number must be from 0 to 16, as nothing
// else ends the loop.
Code FindCode(int number)
{
    unsigned int bits = 0;
    for (int length = 1;; ++length, bits <<= 1)
        for (int i = 0; i < kCodeCounts[static_cast<std::size_t>(length - 1)]; ++i, ++bits)
            if (number-- == 0) return {bits, length};
}

void WriteDifference(BitWriter& writer, std::uint16_t difference, bool largestHasBits)
{
    // Differences count modulo 65536, so 0xFFFD is -3: a count of 2, then the two lowest bits of
    // -4, which are 00. A positive 3 has the same count and the bits 11.
    const int value = static_cast<std::int16_t>(difference);
    const int count = std::bit_width(static_cast<unsigned int>(value < 0 ? -value : value));
    const Code code = FindCode(count);
    writer.Write(code.bits, code.length);
    // Only -32768 has a count of 16. The count alone identifies it, so its bits are written just
    // on request.
    if (count < 16 || largestHasBits)
        writer.Write(static_cast<unsigned int>(value < 0 ? value - 1 : value), count);
}

int Predict(int predictor, int left, int above, int corner)
{
    switch (predictor)
    {
        case 1: return left;
        case 2: return above;
        case 3: return corner;
        case 4: return left + above - corner;
        // The shift rounds down, also below zero: with left 10, above 12 and corner 15, -3 >> 1 is
        // -2 and the result is 8.
        case 5: return left + ((above - corner) >> 1);
        case 6: return above + ((left - corner) >> 1);
        default: return (left + above) >> 1;
    }
}

std::string Short(int value) { return {static_cast<char>(value >> 8), static_cast<char>(value)}; }

std::string Segment(char kind, const std::string& content)
{
    // The length field counts its own two bytes but not the marker.
    return std::string("\xFF") + kind + Short(static_cast<int>(content.size()) + 2) + content;
}

/// Bytes that look like the start of a marker get a zero behind them.
std::string MarkBytes(const std::string& data)
{
    std::string output;
    for (const char byte : data)
    {
        output += byte;
        if (byte == '\xFF') output += '\0';
    }
    return output;
}

}  // namespace

std::string EncodeLosslessJpeg(const LosslessJpegFile& file)
{
    std::string tables(1, '\0');
    tables.append(kCodeCounts.begin(), kCodeCounts.end());
    for (char number = 0; number <= 16; ++number)
        tables += number;

    const auto components = static_cast<char>(file.components);
    std::string frame =
        static_cast<char>(file.precision) + Short(file.height) + Short(file.width) + components;
    std::string scan(1, components);
    for (char i = 0; i < components; ++i)
    {
        frame += {i, 0x11, 0};
        scan += {i, 0};
    }
    scan += {static_cast<char>(file.predictor), 0, 0};

    std::string output = "\xFF\xD8" + Segment('\xC4', tables) + Segment('\xC3', frame);
    // The interval is counted in groups of one sample for each component, hence rows times width.
    // The product must fit in 16 bits.
    if (file.rowsPerInterval > 0) output += Segment('\xDD', Short(file.rowsPerInterval * file.width));
    output += Segment('\xDA', scan);

    const auto step = static_cast<std::size_t>(file.components);
    const std::size_t rowSize = file.RowSize();
    const int rowsPerInterval = file.rowsPerInterval > 0 ? file.rowsPerInterval : file.height;
    BitWriter writer;
    for (int y = 0; y < file.height; ++y)
    {
        const bool isFirst = y % rowsPerInterval == 0;
        if (isFirst && y > 0)
        {
            output += MarkBytes(writer.GetBytes());
            // Restart markers cycle through 0xD0 to 0xD7. With 2 rows per interval, row 18 starts
            // the tenth interval, and (9 - 1) % 8 leads back to 0xD0.
            output += {'\xFF', static_cast<char>(0xD0 + (y / rowsPerInterval - 1) % 8)};
            writer = BitWriter();
        }
        const std::uint16_t* row = &file.samples[static_cast<std::size_t>(y) * rowSize];
        const std::uint16_t* above = row - rowSize;
        for (std::size_t x = 0; x < rowSize; ++x)
        {
            int expected = 0;
            // An interval starts from half the range, 32768 for 16 bits, because a decoder knows
            // nothing of the rows before. The rest of its first row is predicted from the left,
            // and the first pixel of later rows from above.
            if (x < step)
                expected = isFirst ? 1 << (file.precision - 1) : above[x];
            else if (isFirst)
                expected = row[x - step];
            else
                expected = Predict(file.predictor, row[x - step], above[x], above[x - step]);
            WriteDifference(writer, static_cast<std::uint16_t>(row[x] - expected),
                            file.largestDifferenceHasBits);
        }
    }
    return output + MarkBytes(writer.GetBytes()) + "\xFF\xD9";
}

}  // namespace VykTest
