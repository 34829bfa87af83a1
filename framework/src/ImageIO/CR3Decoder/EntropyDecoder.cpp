/*
 * Turns the bits of a subband, or of a tile's quantisation table, into numbers by adaptive
 * Golomb-Rice codes with run lengths. BandDecoder keeps the bit reader, the Rice parameter, the
 * run index and two lines between calls, so lines have to be decoded in order, and a quantisation
 * change is read just before its line. Predictive lines hold differences to a guess from the
 * neighbours and let any value repeat; the others hold the coefficients themselves, with runs of
 * zeros only. The loops work on copies of the reader and the parameter and store them after the
 * line.
 */
#include "ImageIO/CR3Decoder/EntropyDecoder.h"

#include "Foundation/System/Vectorized.h"
#include "ImageIO/CR3Decoder/LaseException.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstdlib>

namespace xlase
{

namespace
{

using Vyk::RawBitReader;

/// Keeps the compiler from computing both ways, which would make the next symbol wait.
constexpr bool IsRare(bool condition) { return __builtin_expect_with_probability(condition, false, 1.0); }

/// A Golomb-Rice code. Symbols that start with so many zeros or more follow as plain bits.
struct SymbolCode
{
    int escapeZeros;
    int escapeBits;
    int highestParameter;
};

constexpr SymbolCode kCoefficientCode{41, 21, 15};
constexpr SymbolCode kQuantisationCode{23, 8, 7};

/// For a symbol that may start with many zeros.
[[gnu::noinline]] std::uint32_t ReadLongSymbol(RawBitReader& bits, int parameter, const SymbolCode& code)
{
    // There may be more zeros than one peek shows. The check for the end keeps the loop from going
    // on for as long as zeros come.
    constexpr int kWordBits = 32;
    bits.Refill();
    int zeros = 0;
    for (; bits.Peek(kWordBits) == 0; zeros += kWordBits)
    {
        bits.Skip(kWordBits);
        bits.Refill();
        Require(!bits.IsPastEnd(), kXlaseEndOfData);
    }
    const int lastZeros = std::countl_zero(bits.Peek(kWordBits));
    bits.Skip(lastZeros + 1);
    bits.Refill();
    zeros += lastZeros;
    if (zeros >= code.escapeZeros) return bits.Take(code.escapeBits);
    return static_cast<std::uint32_t>(zeros) << parameter | bits.Take(parameter);
}

// With a parameter of 3, a value below 4 lowers it by one, values from 24 to 47 raise it by one
// and higher ones by two. At 0 nothing is below the lower limit, so the parameter can't become
// negative.
constexpr int AdaptParameter(int parameter, std::uint32_t value)
{
    const std::uint32_t high = value >> parameter;
    return parameter - (value < 1U << parameter >> 1) + (high > 2) + (high > 5);
}

/// What the parameter follows.
enum class Adaptation
{
    ToSymbol,
    ToMean,  ///< of the symbol and of the gradient
};

/// Reads a symbol and adapts the parameter. There have to be 30 bits.
template <SymbolCode code>
[[gnu::always_inline]] inline std::uint32_t ReadSymbol(RawBitReader& bits, int& parameter,
                                                       Adaptation adaptation, std::uint32_t gradient = 0)
{
    // The short path takes at most 16 zeros, the one after them and 13 bits for the parameter, 30
    // in all. The parameter can grow by two there without passing the highest one, so only the
    // long path has to limit it.
    constexpr int kMostZeros = 16;
    const bool isMean = adaptation == Adaptation::ToMean;
    if (IsRare(bits.Peek(kMostZeros + 1) == 0) || IsRare(parameter > code.highestParameter - 2))
    {
        RawBitReader copy = bits;
        const std::uint32_t symbol = ReadLongSymbol(copy, parameter, code);
        bits = copy;
        const std::uint32_t value = isMean ? (symbol + gradient) >> 1 : symbol;
        parameter = std::min(AdaptParameter(parameter, value), code.highestParameter);
        return symbol;
    }

    // The symbol in units of two to the power of the parameter, with 32 bits after the point.
    const int zeros = bits.CountZeros();
    // With a parameter of 3, two zeros, the one and then 101 give 2.625 units, and the last shift,
    // by 29, makes 21 of them. The bits after 101 belong to later symbols, but amount to less than
    // 1 in the symbol and change no comparison.
    bits.Skip(zeros + 1);
    const std::uint64_t scaled = static_cast<std::uint64_t>(zeros) << 32 | bits.Peek(32);
    const int shift = 32 - parameter;
    bits.Skip(parameter);

    // Does what AdaptParameter does, with twice the value. Without a gradient, the zeros tell it sooner.
    const std::uint64_t twice = scaled + (isMean ? static_cast<std::uint64_t>(gradient) << shift : scaled);
    // Twice the value needs twice the limits: 6 and 12 units instead of 3 and 6. With a parameter
    // of 3, a symbol of 21 and a gradient of 30 give 51 / 8 = 6, so the parameter rises by one, as
    // it does for their mean of 25.
    const auto high = static_cast<std::uint32_t>(twice >> 32);
    if (!isMean)
        parameter += 2 - (zeros < 3) - (zeros < 6) - (high < (parameter > 0));
    else if (IsRare(high > 11))
        parameter += 2;
    else
        parameter = parameter - (high < (parameter > 0)) + (high > 5);
    return static_cast<std::uint32_t>(scaled >> shift);
}

/// 0, -1, 1, -2, 2 and so on.
constexpr std::int32_t ToSigned(std::uint32_t symbol)
{
    // The lowest bit is the sign: 3 gives 1 ^ -1 = -2, and 4 gives 2.
    return static_cast<std::int32_t>(symbol >> 1 ^ -(symbol & 1));
}

template <class Number>
[[gnu::always_inline]] inline Number GetLower(Number a, Number b)
{
    return a < b ? a : b;
}

template <class Number>
[[gnu::always_inline]] inline Number GetHigher(Number a, Number b)
{
    return a > b ? a : b;
}

/// From the neighbours on the left, above, and above on the left.
template <class Number>
[[gnu::always_inline]] inline Number Predict(Number left, Number above, Number corner)
{
    // The median of left, above and left + above - corner. For 10, 14 and a corner of 12 that is
    // 12; a corner of 8 would give 16, which is limited to 14.
    return GetHigher(GetLower(left, above), GetLower(GetHigher(left, above), left + (above - corner)));
}

// A single number in a vector: the units for vectors are idle otherwise.

using Lane = std::int32_t __attribute__((vector_size(16)));
using UnsignedLane = std::uint32_t __attribute__((vector_size(16)));

/// Undoes the rounding of a difference.
template <bool isRounded, class Number>
[[gnu::always_inline]] inline Number Restore(Number difference, int rounding)
{
    // The shift is -1 for negative differences, which moves them up by one: with a rounding of 2,
    // a difference of 1 becomes 4, but -1 becomes -3.
    return isRounded ? 2 * rounding * difference - (difference >> 31) : difference;
}

/// Refills at every second symbol: unlike the moment when few bits are left, processors foresee that.
[[gnu::always_inline]] inline void RefillInTurn(RawBitReader& bits, std::size_t index)
{
    if (index % 2 == 0)
        bits.Refill();
    else
        bits.RefillIfLow();
}

/// Twice the distances between the coefficients above.
VYK_VECTORIZED void FindGradients(const std::int32_t* above, std::int32_t* gradients, std::size_t count)
{
    // Element i is for the coefficient below above[i + 1] and needs the one to the right of that,
    // so callers leave out the last of the line. Doubling brings the distance to the scale of the
    // symbols, which ToSigned halves.
    for (std::size_t i = 0; i < count; ++i)
        gradients[i] = 2 * std::abs(above[i + 2] - above[i + 1]);
}

/// The same for rounded differences. Inverted where the coefficients above let a run begin.
VYK_VECTORIZED void FindGradients(const std::int32_t* above, std::int32_t* gradients, std::size_t count,
                                  int rounding)
{
    const int roundingBits = std::bit_width(static_cast<unsigned int>(rounding));
    for (std::size_t i = 0; i < count; ++i)
    {
        const std::int32_t rise = above[i + 2] - above[i + 1];
        const std::int32_t riseBefore = above[i + 1] - above[i];
        // The limits are uneven, as in Restore: with a rounding of 2, a rise of 3 gives (3 + 2 -
        // 1) >> 2 << 1 = 2, and so does one of -2.
        const std::int32_t gradient = (std::abs(rise) + rounding - (rise > 0)) >> roundingBits << 1;
        const bool isFlat = (std::abs(rise) <= rounding) & (std::abs(riseBefore) <= rounding);
        // A gradient is never negative, so its inverse is, even for 0. DecodePredictiveLine tests
        // the sign and inverts it back.
        gradients[i] = isFlat ? ~gradient : gradient;
    }
}

/// By how much each one bit makes a run longer, as a power of two.
constexpr std::array<std::uint8_t, 32> kRunOrders{0, 0, 0, 0, 1, 1, 1, 1, 2, 2, 2,  2,  3,  3,  3,  3,
                                                  4, 4, 5, 5, 6, 6, 7, 7, 8, 9, 10, 11, 12, 13, 14, 15};

// Sums of the lengths before each index, to take many ones at once: two ones from index 3 on add 6
// - 3 = 3, which is 1 + 2.
constexpr auto kRunLengths = [] {
    std::array<std::uint32_t, kRunOrders.size()> lengths{};
    for (std::size_t i = 1; i < lengths.size(); ++i)
        lengths[i] = lengths[i - 1] + (1U << kRunOrders[i - 1]);
    return lengths;
}();

/// How many of the remaining coefficients, at least two, repeat. The bit that starts the run has been read.
[[gnu::noinline]] std::size_t ReadRun(RawBitReader& bits, std::size_t remaining, int& index)
{
    bits.Refill();
    std::size_t length = 1;
    // If the ones neither pass the last index nor fill the line, all are taken here. Otherwise the
    // loop below takes them one by one.
    const int ones = bits.CountOnes();
    if (const std::size_t last = index + ones; last < kRunLengths.size())
        if (const std::size_t sum = length + kRunLengths[last] - kRunLengths[index]; sum < remaining)
        {
            index = static_cast<int>(last);
            length = sum;
            bits.Skip(ones);
        }
    for (; bits.Take(1) != 0; bits.Refill())
    {
        // A run that reaches the end of the line has no zero bit after it. One that would go
        // further is cut there.
        length += std::size_t{1} << kRunOrders[index];
        if (length > remaining) return remaining;
        index = std::min<int>(index + 1, kRunOrders.size() - 1);
        if (length == remaining) return length;
    }
    // After the zero, plain bits give the rest: at index 8, of order 2, they add 0 to 3.
    length += bits.Take(kRunOrders[index]);
    bits.Refill();
    index = std::max(index - 1, 0);
    // Callers fill this many coefficients without checking the bounds again.
    Require(length <= remaining, kXlaseEndOfData);
    return length;
}

}  // namespace

BandDecoder::BandDecoder(std::span<const std::uint8_t> data, std::size_t width, const BandCoding& coding)
    : bits_(data),
      width_(width),
      coding_(coding),
      above_(width + 1),
      line_(width + 1),
      contexts_(coding.isPredictive ? 0 : width)
{
}

std::span<const std::int32_t> BandDecoder::DecodeLine()
{
    std::swap(above_, line_);
    const std::int32_t* const above = above_.data();
    std::int32_t* const line = line_.data();
    if (!coding_.isPredictive)
        DecodeContextLine(above, line);
    else if (coding_.rounding > 0)
    {
        // FindGradients takes the rise before the first coefficient from here; this makes it 0.
        above_[0] = above_[1];
        isFirstLine_ ? DecodePredictiveLine<true, true>(above, line)
                     : DecodePredictiveLine<false, true>(above, line);
    }
    else
        isFirstLine_ ? DecodePredictiveLine<true, false>(above, line)
                     : DecodePredictiveLine<false, false>(above, line);
    // One check after the line is enough: how much is written depends on the width, not on where
    // the data ends.
    Require(!bits_.IsPastEnd(), kXlaseEndOfData);
    isFirstLine_ = false;
    return std::span(line_).subspan(1, width_);
}

std::int32_t BandDecoder::ReadQuantisationChange()
{
    const std::uint32_t symbol = ReadLongSymbol(bits_, quantisationRiceParameter_, kQuantisationCode);
    quantisationRiceParameter_ = AdaptParameter(quantisationRiceParameter_, symbol);
    Require(quantisationRiceParameter_ <= kQuantisationCode.highestParameter, kXlaseBadQuantisation);
    return ToSigned(symbol);
}

template <bool isFirst, bool isRounded>
void BandDecoder::DecodePredictiveLine(const std::int32_t* above, std::int32_t* line)
{
    // Above the first line are only zeros, whose gradient of 0 would halve each value that the
    // parameter follows.
    constexpr Adaptation kAdaptation = isFirst ? Adaptation::ToSymbol : Adaptation::ToMean;
    const int rounding = coding_.rounding;
    RawBitReader bits = bits_;
    int parameter = riceParameter_;

    // Each gradient makes way for its coefficient.
    if constexpr (isRounded)
        FindGradients(above, line + 1, width_ - 1, rounding);
    else
        FindGradients(above, line + 1, width_ - 1);
    line[0] = above[1];
    Lane left{line[0]};
    Lane corner{above[0]};
    std::size_t remaining = width_;
    for (; remaining > 1; --remaining, ++above, ++line)
    {
        RefillInTurn(bits, remaining);
        if (isRounded ? line[1] < 0 && std::abs(corner[0] - *line) <= rounding
                      : line[1] == 0 && above[1] == *line)
        {
            // Makes Predict return the coefficient above, since left + above - left is just that.
            // It holds after a run too, as left stays the same.
            corner = left;
            if (bits.Take(1) != 0)
            {
                RawBitReader copy = bits;
                const std::size_t run = ReadRun(copy, remaining, runIndex_);
                bits = copy;
                std::fill_n(line + 1, run, *line);
                above += run;
                line += run;
                remaining -= run;
                if (remaining <= 1) break;
            }
        }
        const std::int32_t gradient = isRounded && line[1] < 0 ? ~line[1] : line[1];
        const Lane top{above[1]};
        const UnsignedLane symbol{ReadSymbol<kCoefficientCode>(bits, parameter, kAdaptation, gradient)};
        const Lane difference = reinterpret_cast<Lane>(symbol >> 1 ^ -(symbol & 1));
        left = Predict(left, top, corner) + Restore<isRounded>(difference, rounding);
        corner = top;
        line[1] = left[0];
    }
    if (remaining == 1)
    {
        // The last coefficient has no neighbour above on the right, thus neither a gradient nor a
        // run.
        bits.Refill();
        const std::int32_t difference =
            ToSigned(ReadSymbol<kCoefficientCode>(bits, parameter, Adaptation::ToSymbol));
        line[1] = Predict(*line, above[1], corner[0]) + Restore<isRounded>(difference, rounding);
    }
    riceParameter_ = parameter;
    bits_ = bits;
}

void BandDecoder::DecodeContextLine(const std::int32_t* above, std::int32_t* line)
{
    RawBitReader bits = bits_;
    int parameter = riceParameter_;
    std::uint8_t* context = contexts_.data();
    std::int32_t left = 0;
    for (std::size_t remaining = width_; remaining > 0; --remaining, ++above, ++line, ++context)
    {
        RefillInTurn(bits, remaining);
        // After a run comes no zero.
        std::uint32_t missingSymbols = 0;
        // A run may begin only where the coefficients on the left, above, and above on the right
        // are all 0. For the last coefficient, above[2] would be outside the line.
        if (remaining > 1 && (left | above[1] | above[2]) == 0)
        {
            if (bits.Take(1) != 0)
            {
                RawBitReader copy = bits;
                const std::size_t run = ReadRun(copy, remaining, runIndex_);
                bits = copy;
                std::fill_n(line + 1, run, 0);
                // A context of 0 can't raise the parameter in the next line.
                std::fill_n(context, run, 0);
                above += run;
                line += run;
                context += run;
                remaining -= run;
                if (remaining == 0) break;
            }
            // A zero would have been part of the run, so symbol 0 now means -1 and symbol 1 means
            // 1.
            missingSymbols = 1;
        }
        const std::uint32_t symbol = ReadSymbol<kCoefficientCode>(bits, parameter, Adaptation::ToSymbol);
        left = ToSigned(symbol + missingSymbols);
        line[1] = left;
        // context[1] is still from the last line, for the coefficient above on the right. If it is
        // higher by two or more, the parameter rises by one: from 2 to 3 for a context of 4.
        if (remaining > 1) parameter += context[1] > parameter + 1;
        *context = static_cast<std::uint8_t>(parameter);
    }
    riceParameter_ = parameter;
    bits_ = bits;
}

std::vector<std::int32_t> DecodeQuantisationTable(std::span<const std::uint8_t> data, std::size_t columns,
                                                  std::size_t rows)
{
    // Added to the results only; the prediction goes on with the values without it.
    constexpr std::int32_t kOffset = 4;
    RawBitReader bits(data);
    int parameter = 0;
    std::vector<std::int32_t> above(columns + 1);
    std::vector<std::int32_t> row(columns + 1);
    std::vector<std::int32_t> table;
    for (std::size_t y = 0; y < rows; ++y)
    {
        row[0] = above[1];
        for (std::size_t x = 0; x < columns; ++x)
        {
            bits.Refill();
            const bool isLast = x + 1 == columns;
            // The last column has nothing above on its right, so it adapts to the symbol alone,
            // like the first row.
            const std::uint32_t gradient = isLast ? 0 : 2 * std::abs(above[x + 2] - above[x + 1]);
            const std::uint32_t symbol =
                y == 0 || isLast
                    ? ReadSymbol<kQuantisationCode>(bits, parameter, Adaptation::ToSymbol)
                    : ReadSymbol<kQuantisationCode>(bits, parameter, Adaptation::ToMean, gradient);
            row[x + 1] = Predict(row[x], above[x + 1], above[x]) + ToSigned(symbol);
            table.push_back(row[x + 1] + kOffset);
        }
        Require(!bits.IsPastEnd(), kXlaseEndOfData);
        std::swap(above, row);
    }
    return table;
}

}  // namespace xlase
