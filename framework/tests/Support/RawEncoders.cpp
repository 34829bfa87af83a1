/*
 * Turns a mosaic into a stream of bits in two ways. Both predict a sample from earlier ones of the
 * same colour, two columns or two rows away, and write what remains with codes of varying length.
 * EncodeOlympus adapts these to the preceding remainders in the row, while EncodeDifferences takes
 * them from a table that may leave out low bits.
 */
#include "Support/RawEncoders.h"

#include "Support/BitWriter.h"

#include <algorithm>
#include <bit>
#include <cstdlib>
#include <stdexcept>

namespace VykTest
{

namespace
{

int PredictOlympus(const Mosaic& mosaic, int x, int y)
{
    const auto at = [&](int column, int row) { return int{mosaic.samples[row * mosaic.width + column]}; };
    if (y < 2) return x < 2 ? 0 : at(x - 2, y);
    if (x < 2) return at(x, y - 2);
    const int left = at(x - 2, y);
    const int above = at(x, y - 2);
    const int corner = at(x - 2, y - 2);
    // A corner strictly between left and above means a slope: a steep one is continued as a plane,
    // a gentle one averaged. Left 100, above 180 and corner 140 give 140; 100, 130 and 120 give
    // 115.
    if (std::clamp(corner, std::min(left, above), std::max(left, above)) == corner && corner != left &&
        corner != above)
        return std::max(std::abs(left - corner), std::abs(above - corner)) > 32 ? left + above - corner
                                                                                : (left + above) >> 1;
    return std::abs(left - corner) > std::abs(above - corner) ? left : above;
}

/// Returns the difference that is left when bits are missing.
int WriteDifference(int difference, const std::vector<Vyk::DifferenceCode>& codes, BitWriter& bits)
{
    const int bitCount = std::bit_width(static_cast<unsigned int>(std::abs(difference)));
    const auto code = std::ranges::find_if(codes, [&](const Vyk::DifferenceCode& candidate) {
        return candidate.bitCount + candidate.missingBits == bitCount;
    });
    if (code == codes.end()) throw std::out_of_range("There is no code for the difference.");
    bits.Write(code->code, code->length);
    const int missing = code->missingBits;
    // Without missing bits, a negative difference is stored with its highest bit clear: -5 has 3
    // bits and becomes -5 + 7 = 2.
    const int offset = difference < 0 ? (1 << bitCount) - (missing == 0 ? 1 : 0) : 0;
    const int stored = (difference + offset) >> missing;
    bits.Write(stored, code->bitCount);
    // The middle of the values that share the stored bits. With 2 bits missing, 13 is stored as 3,
    // which covers 12 to 15, and comes back as 14.
    return ((2 * stored + 1) << missing >> 1) - offset;
}

}  // namespace

std::string EncodeOlympus(const Mosaic& mosaic)
{
    BitWriter bits;
    for (int y = 0; y < mosaic.height; ++y)
    {
        // Even and odd columns hold different colours, so each has its own state, which starts
        // afresh in every row.
        int codes[2] = {};
        int means[2] = {};
        int smallCodes[2] = {};
        for (int x = 0; x < mosaic.width; ++x)
        {
            int& last = codes[x % 2];
            int& mean = means[x % 2];
            int& count = smallCodes[x % 2];
            const int value = mosaic.samples[y * mosaic.width + x] - PredictOlympus(mosaic, x, y);
            const int rest = (value >> 2) - mean;
            const int code = rest < 0 ? ~rest : rest;
            bits.Write(rest < 0, 1);
            bits.Write(value & 3, 2);
            // After a last code of 100 the count is 0, so lowBits starts at 4 and grows to 5,
            // where 100 >> 7 is 0. A last code of 10 after three small ones starts at 2 and gives
            // 4.
            const int reserve = count < 3 ? 2 : 0;
            int lowBits = 2 + reserve;
            while (last >> (lowBits + reserve))
                ++lowBits;
            const int high = code >> lowBits;
            // A high part below 12 is written as that many zeros and a one; a larger one follows
            // twelve zeros in a fixed width.
            if (high < 12)
                bits.Write(1, high + 1);
            else
            {
                bits.Write(0, 12);
                bits.Write(high << 1, 16 - lowBits);
            }
            bits.Write(code, lowBits);
            last = code;
            mean = (3 * (value >> 2) + mean) >> 5;
            count = code > 16 ? 0 : count + 1;
        }
    }
    return std::string(7, '\0') + bits.GetBytes();
}

std::string EncodeDifferences(const Mosaic& mosaic, const DifferenceCoding& coding)
{
    BitWriter bits;
    auto starts = coding.starts;
    for (int y = 0; y < mosaic.height; ++y)
    {
        const bool isSplit = coding.splitRow >= 0 && y >= coding.splitRow;
        const std::vector<Vyk::DifferenceCode>& codes = isSplit ? coding.splitCodes : coding.codes;
        std::array<int, 2> last = starts[y % 2];
        for (int x = 0; x < mosaic.width; ++x)
        {
            int& sum = last[x % 2];
            // Adding what WriteDifference returns, not the exact difference, keeps sum at the
            // decoder's value, so that rounding does not pile up along the row.
            sum += WriteDifference(mosaic.samples[y * mosaic.width + x] - sum, codes, bits);
            if (x < 2) starts[y % 2][x] = sum;
        }
    }
    return bits.GetBytes();
}

}  // namespace VykTest
