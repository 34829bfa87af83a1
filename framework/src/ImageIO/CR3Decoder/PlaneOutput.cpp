/*
 * Turns decoded values, kept as 16-bit rows, into image samples: 16 bits each for a mosaic of four
 * planes, 8 bits otherwise. FindScaling derives offset, shift and range from the header, ToSample
 * applies them to one value, and the output functions choose which plane supplies which place.
 * StoreRow comes earlier in the path and merely narrows, so rounding and clamping wait until the
 * output.
 */
#include "ImageIO/CR3Decoder/PlaneOutput.h"

#include <Vyk/Metadata/Loaders/XlaseMainHeader.h>

#include "Foundation/System/Vectorized.h"
#include "ImageIO/CR3Decoder/LaseException.h"

#include <algorithm>
#include <array>
#include <cstdlib>

namespace xlase
{

namespace
{

/// The first plane holds the luminance, the second and the last one colour differences, and the third one the
/// difference between the two greens.
constexpr std::uint32_t kLuminance = 3;

/// How a decoded value becomes a sample.
struct Scaling
{
    std::int32_t offset = 0;
    std::int32_t lowest = 0;
    std::int32_t highest = 0;
    int shift = 0;  ///< from the precision of the codestream
};

// The offset has the precision of the codestream and the limits that of the samples, as ToSample
// shifts between the two. With 14 sample bits and 16 coded ones, the offset is 32768, the shift 2
// and the range 0 to 16383; signed samples get -8192 to 8191 and no offset.
Scaling FindScaling(const XlaseMainHeader& header)
{
    constexpr std::uint32_t kSigned = 1;
    const bool hasOtherPrecision =
        header.version == 0x200 && header.hasExtension != 0 && header.hasMedianBits != 0;
    const std::uint32_t codedBits = hasOtherPrecision ? header.medianBits : header.sampleBits;
    // Fewer coded bits than sample bits would make the shift negative, and more than 16 would not
    // fit the rows that StoreRow writes.
    Require(codedBits <= 16 && codedBits >= header.sampleBits, kXlaseUnsupported);
    Scaling scaling{.offset = 1 << (codedBits - 1),
                    .highest = (1 << header.sampleBits) - 1,
                    .shift = static_cast<int>(codedBits - header.sampleBits)};
    if (header.encodingType == kSigned)
    {
        const std::int32_t limit = 1 << (header.sampleBits - 1);
        scaling.offset = 0;
        scaling.lowest = -limit;
        scaling.highest = limit - 1;
    }
    return scaling;
}

/// Rounds halves away from zero.
inline std::int32_t ToSample(std::int32_t value, const Scaling& scaling)
{
    // Without a shift, half is 0 and the value is just clamped. With a shift of 2, half is 2, so 6
    // becomes 2 and -6 becomes -2.
    const std::int32_t half = (1 << scaling.shift) >> 1;
    const std::int32_t rounded = (std::abs(value) + half) >> scaling.shift;
    return std::clamp(value < 0 ? -rounded : rounded, scaling.lowest, scaling.highest);
}

// The samples must not overlap the plane rows, as __restrict promises the compiler.
VYK_VECTORIZED void MixRows(const std::int16_t* even, const std::int16_t* odd, std::size_t cellCount,
                            const Scaling& scaling, std::uint16_t* __restrict samples)
{
    const Scaling local = scaling;
    for (std::size_t x = 0; x < cellCount; ++x)
    {
        samples[2 * x] = static_cast<std::uint16_t>(ToSample(even[x] + local.offset, local));
        samples[2 * x + 1] = static_cast<std::uint16_t>(ToSample(odd[x] + local.offset, local));
    }
}

/// Computes the colours of a cell from planes that depend on each other.
inline std::array<std::int32_t, 4> FindColors(const std::array<std::int32_t, 4>& values, std::int32_t offset)
{
    constexpr std::int32_t kUnit = 1 << 10;
    constexpr std::int32_t kHalf = kUnit / 2;
    const auto [luminance, second, greens, last] = values;
    const std::int32_t base = (luminance + offset) * kUnit;
    const std::int32_t green = base - 168 * second - 585 * last;
    // Shifting by 9 and clearing the lowest bit gives twice the rounded green: 96550 is 94.29
    // units and yields 188. Halving after the difference is applied keeps that difference exact: 3
    // gives 96 and 93.
    const std::int32_t size = (std::abs(green) + kHalf) >> 9 & ~1;
    const std::int32_t twiceGreen = green < 0 ? -size : size;
    return {(base + 1510 * last + kHalf) >> 10, (twiceGreen + greens + 1) >> 1,
            (twiceGreen - greens + 1) >> 1, (base + 1927 * second + kHalf) >> 10};
}

VYK_VECTORIZED void Narrow(const std::int32_t* values, std::size_t count, std::int16_t* row)
{
    for (std::size_t x = 0; x < count; ++x)
        row[x] = static_cast<std::int16_t>(values[x]);
}

}  // namespace

void StoreRow(std::span<const std::int32_t> values, std::int16_t* row)
{
    Narrow(values.data(), values.size(), row);
}

void OutputMosaicRows(const XlaseMainHeader& header, const PlaneRows& planes, std::size_t cellCount,
                      std::uint16_t* upper, std::uint16_t* lower)
{
    const Scaling scaling = FindScaling(header);
    const std::uint32_t phase = header.cfaPhase;
    if (header.encodingType != kLuminance)
    {
        // A phase from 0 to 3 only permutes the planes: 1 swaps the columns, 2 the rows and 3
        // both.
        MixRows(planes[phase], planes[1 ^ phase], cellCount, scaling, upper);
        return MixRows(planes[2 ^ phase], planes[3 ^ phase], cellCount, scaling, lower);
    }
    const std::array places{upper, upper + 1, lower, lower + 1};
    for (std::size_t x = 0; x < cellCount; ++x)
    {
        const auto colors =
            FindColors({planes[0][x], planes[1][x], planes[2][x], planes[3][x]}, scaling.offset);
        // XOR undoes itself, so sending colour i to place i ^ phase matches the other branch,
        // where place p takes plane p ^ phase.
        for (std::size_t i = 0; i < colors.size(); ++i)
            places[i ^ phase][2 * x] = static_cast<std::uint16_t>(ToSample(colors[i], scaling));
    }
}

void OutputPlaneRows(const XlaseMainHeader& header, std::span<const std::int16_t> planes, std::size_t width,
                     std::size_t firstRow, std::size_t rowCount, std::span<std::uint8_t> output)
{
    const Scaling scaling = FindScaling(header);
    const std::size_t planeSize = planes.size() / header.planeCount;
    const bool isMosaic = header.planeCount == 4;
    const std::size_t sampleSize = isMosaic ? sizeof(std::uint16_t) : 1;
    // Four planes with 10 rows of 100 values need 4 * 100 * 2 * 10 = 8000 bytes.
    Require(output.size() == header.planeCount * width * sampleSize * rowCount, kXlaseInvalidArgument);
    for (std::size_t y = 0; y < rowCount; ++y)
    {
        const std::int16_t* const row = &planes[(firstRow + y) * width];
        if (!isMosaic)
        {
            std::transform(row, row + width, &output[y * width], [&](std::int16_t value) {
                return static_cast<std::uint8_t>(ToSample(value + scaling.offset, scaling));
            });
            continue;
        }
        const PlaneRows rows{row, row + planeSize, row + 2 * planeSize, row + 3 * planeSize};
        auto* const upper = reinterpret_cast<std::uint16_t*>(output.data()) + y * 4 * width;
        OutputMosaicRows(header, rows, width, upper, upper + 2 * width);
    }
}

}  // namespace xlase
