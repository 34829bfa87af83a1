#include "ImageIO/CR3Decoder/EntropyDecoder.h"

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

constexpr int kHighestRiceParameter = 15;
constexpr int kHighestQuantisationRiceParameter = 7;

/// Symbols that start with so many zeros or more follow as plain bits.
struct Escape
{
    int zeros;
    int bits;
};

constexpr Escape kCoefficientEscape{41, 21};
constexpr Escape kQuantisationEscape{23, 8};

/// Calls a function that is not inline. The reader itself stays in registers.
template <class Function>
inline auto CallWithCopy(RawBitReader& bits, const Function& function)
{
    RawBitReader copy = bits;
    const auto result = function(copy);
    bits = copy;
    return result;
}

/// For a symbol that may start with many zeros.
[[gnu::noinline]] std::uint32_t ReadLongSymbol(RawBitReader& bits, int riceParameter, const Escape& escape)
{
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
    if (zeros >= escape.zeros) return bits.Take(escape.bits);
    return static_cast<std::uint32_t>(zeros) << riceParameter | bits.Take(riceParameter);
}

/// A Golomb-Rice code.
inline std::uint32_t ReadSymbol(RawBitReader& bits, int riceParameter, const Escape& escape)
{
    constexpr int kMostZeros = 16;
    bits.RefillIfLow();
    const int zeros = std::countl_zero(bits.Peek(32) | 1U << (31 - kMostZeros));
    if (zeros == kMostZeros)
        return CallWithCopy(bits,
                            [&](RawBitReader& copy) { return ReadLongSymbol(copy, riceParameter, escape); });
    bits.Skip(zeros + 1);
    return static_cast<std::uint32_t>(zeros) << riceParameter | bits.Take(riceParameter);
}

/// 0, -1, 1, -2, 2 and so on.
constexpr std::int32_t ToSigned(std::uint32_t symbol)
{
    return static_cast<std::int32_t>(symbol >> 1 ^ -(symbol & 1));
}

constexpr int AdaptRiceParameter(int parameter, std::uint32_t value)
{
    const std::uint32_t high = value >> parameter;
    return parameter - (value < 1U << parameter >> 1) + (high > 2) + (high > 5);
}

constexpr int AdaptRiceParameter(int parameter, std::uint32_t value, int highest)
{
    return std::min(AdaptRiceParameter(parameter, value), highest);
}

/// From the neighbours on the left, above, and above on the left.
constexpr std::int32_t Predict(std::int32_t left, std::int32_t above, std::int32_t corner)
{
    // Without branches, which noise would make unpredictable.
    const std::int32_t fall = (above - left) & (above - left) >> 31;
    const std::int32_t low = left + fall;
    const std::int32_t high = above - fall;
    return std::max(low, std::min(high, left + above - corner));
}

/// The value that adapts the Rice parameter: the mean of the symbol and of the gradient above it; on the
/// first line, the symbol.
constexpr std::uint32_t MixWithGradient(std::uint32_t symbol, std::int32_t gradient, int shift)
{
    return (symbol + 2 * static_cast<std::uint32_t>(std::abs(gradient))) >> shift;
}

/// How many of the remaining coefficients, at least two, repeat.
[[gnu::noinline]] std::size_t ReadRun(RawBitReader& bits, std::size_t remaining, int& runIndex)
{
    static constexpr std::array<std::uint8_t, 32> kOrders{
        0, 0, 0, 0, 1, 1, 1, 1, 2, 2, 2, 2, 3, 3, 3, 3, 4, 4, 5, 5, 6, 6, 7, 7, 8, 9, 10, 11, 12, 13, 14, 15};
    const auto readBit = [&] {
        bits.Refill();
        return bits.Take(1) != 0;
    };
    if (!readBit()) return 0;
    std::size_t length = 1;
    while (readBit())
    {
        length += std::size_t{1} << kOrders[runIndex];
        if (length > remaining) return remaining;
        runIndex = std::min<int>(runIndex + 1, kOrders.size() - 1);
        if (length == remaining) return length;
    }
    length += bits.Take(kOrders[runIndex]);
    runIndex = std::max(runIndex - 1, 0);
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
    if (!coding_.isPredictive)
        DecodeContextLine(above_.data(), line_.data());
    else if (coding_.rounding > 0)
        DecodeRoundedLine(above_.data(), line_.data());
    else
        DecodePredictiveLine(above_.data(), line_.data());
    Require(!bits_.IsPastEnd(), kXlaseEndOfData);
    gradientShift_ = 1;
    return std::span(line_).subspan(1, width_);
}

std::int32_t BandDecoder::ReadQuantisationChange()
{
    const std::uint32_t symbol = ReadSymbol(bits_, quantisationRiceParameter_, kQuantisationEscape);
    quantisationRiceParameter_ = AdaptRiceParameter(quantisationRiceParameter_, symbol);
    Require(quantisationRiceParameter_ <= kHighestQuantisationRiceParameter, kXlaseBadQuantisation);
    return ToSigned(symbol);
}

void BandDecoder::DecodePredictiveLine(const std::int32_t* above, std::int32_t* line)
{
    RawBitReader bits = bits_;
    int parameter = riceParameter_;
    const std::size_t last = width_ - 1;
    line[0] = above[1];
    for (std::size_t i = 0; i < width_; ++i)
    {
        std::int32_t expected = 0;
        if (i < last && above[i + 1] == line[i] && above[i + 2] == line[i])
        {
            const std::size_t run =
                CallWithCopy(bits, [&](RawBitReader& copy) { return ReadRun(copy, width_ - i, runIndex_); });
            std::fill_n(line + i + 1, run, line[i]);
            i += run;
            if (i == width_) break;
            expected = above[i + 1];
        }
        else
            expected = Predict(line[i], above[i + 1], above[i]);
        const std::uint32_t symbol = ReadSymbol(bits, parameter, kCoefficientEscape);
        line[i + 1] = expected + ToSigned(symbol);
        const std::uint32_t value =
            i < last ? MixWithGradient(symbol, above[i + 2] - above[i + 1], gradientShift_) : symbol;
        parameter = AdaptRiceParameter(parameter, value, kHighestRiceParameter);
    }
    riceParameter_ = parameter;
    bits_ = bits;
}

void BandDecoder::DecodeRoundedLine(const std::int32_t* above, std::int32_t* line)
{
    const int rounding = coding_.rounding;
    const int roundingBits = std::bit_width(static_cast<unsigned int>(rounding));
    const auto round = [&](std::int32_t gradient) {
        return gradient >= 1 ? (gradient - 1 + rounding) >> roundingBits
                             : -((rounding - gradient) >> roundingBits);
    };
    const std::size_t last = width_ - 1;
    bool isAfterGradient = false;
    line[0] = above[1];
    for (std::size_t i = 0; i < width_; ++i)
    {
        const std::int32_t corner = i == 0 ? above[1] : above[i];
        std::int32_t expected = Predict(line[i], above[i + 1], corner);
        if (i < last)
        {
            const bool hasGradient = std::abs(above[i + 2] - above[i + 1]) > rounding;
            if (!hasGradient && !isAfterGradient && std::abs(corner - line[i]) <= rounding)
            {
                const std::size_t run = ReadRun(bits_, width_ - i, runIndex_);
                std::fill_n(line + i + 1, run, line[i]);
                i += run;
                if (i == width_) break;
                expected = above[i + 1];
            }
            isAfterGradient = i < last && std::abs(above[i + 2] - above[i + 1]) > rounding;
        }
        const std::uint32_t symbol = ReadSymbol(bits_, riceParameter_, kCoefficientEscape);
        const std::int32_t difference = ToSigned(symbol);
        line[i + 1] = expected + 2 * rounding * difference + (difference < 0);
        const std::uint32_t value =
            i < last ? MixWithGradient(symbol, round(above[i + 2] - above[i + 1]), gradientShift_) : symbol;
        riceParameter_ = AdaptRiceParameter(riceParameter_, value, kHighestRiceParameter);
    }
}

void BandDecoder::DecodeContextLine(const std::int32_t* above, std::int32_t* line)
{
    RawBitReader bits = bits_;
    int parameter = riceParameter_;
    const std::size_t last = width_ - 1;
    for (std::size_t i = 0; i < width_; ++i)
    {
        // After a run comes no zero.
        std::uint32_t missingSymbols = 0;
        if (i < last && (line[i] | above[i + 1] | above[i + 2]) == 0)
        {
            const std::size_t run =
                CallWithCopy(bits, [&](RawBitReader& copy) { return ReadRun(copy, width_ - i, runIndex_); });
            std::fill_n(line + i + 1, run, 0);
            std::fill_n(contexts_.begin() + static_cast<std::ptrdiff_t>(i), run, 0);
            i += run;
            if (i == width_) break;
            missingSymbols = 1;
        }
        const std::uint32_t symbol = ReadSymbol(bits, parameter, kCoefficientEscape);
        line[i + 1] = ToSigned(symbol + missingSymbols);
        parameter = AdaptRiceParameter(parameter, symbol);
        if (i < last && contexts_[i + 1] > parameter + 1)
            ++parameter;
        else
            parameter = std::min(parameter, kHighestRiceParameter);
        contexts_[i] = static_cast<std::uint8_t>(parameter);
    }
    riceParameter_ = parameter;
    bits_ = bits;
}

std::vector<std::int32_t> DecodeQuantisationTable(std::span<const std::uint8_t> data, std::size_t columns,
                                                  std::size_t rows)
{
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
            const std::uint32_t symbol = ReadSymbol(bits, parameter, kQuantisationEscape);
            row[x + 1] = Predict(row[x], above[x + 1], above[x]) + ToSigned(symbol);
            const std::uint32_t value =
                x + 1 < columns ? MixWithGradient(symbol, above[x + 2] - above[x + 1], y > 0) : symbol;
            parameter = AdaptRiceParameter(parameter, value, kHighestQuantisationRiceParameter);
            table.push_back(row[x + 1] + kOffset);
        }
        Require(!bits.IsPastEnd(), kXlaseEndOfData);
        std::swap(above, row);
    }
    return table;
}

}  // namespace xlase
