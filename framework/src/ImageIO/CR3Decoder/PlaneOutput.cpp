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

/// How a decoded value becomes a sample.
struct Scaling
{
    std::int32_t offset = 0;
    std::int32_t lowest = 0;
    std::int32_t highest = 0;
    int shift = 0;  ///< from the precision of the codestream
};

Scaling FindScaling(const XlaseMainHeader& header)
{
    constexpr std::uint32_t kSigned = 1;
    const bool hasOtherPrecision =
        header.version == 0x200 && header.hasExtension != 0 && header.hasMedianBits != 0;
    const std::uint32_t codedBits = hasOtherPrecision ? header.medianBits : header.sampleBits;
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
    const std::int32_t half = (1 << scaling.shift) >> 1;
    const std::int32_t rounded = (std::abs(value) + half) >> scaling.shift;
    return std::clamp(value < 0 ? -rounded : rounded, scaling.lowest, scaling.highest);
}

/// Fills every second sample.
VYK_VECTORIZED void ConvertMosaicRow(const std::int16_t* plane, std::size_t count, const Scaling& scaling,
                                     std::uint16_t* samples)
{
    const Scaling local = scaling;
    for (std::size_t x = 0; x < count; ++x)
        samples[2 * x] = static_cast<std::uint16_t>(ToSample(plane[x] + local.offset, local));
}

/// The first plane holds the luminance, the second and the last one colour differences, and the third one the
/// difference between the two greens.
void ConvertLuminanceRow(const std::array<const std::int16_t*, 4>& planes, std::size_t count,
                         const Scaling& scaling, const std::array<std::uint16_t*, 4>& samples)
{
    constexpr std::int32_t kUnit = 1024;
    constexpr std::int32_t kHalf = kUnit / 2;
    const Scaling local = scaling;
    for (std::size_t x = 0; x < count; ++x)
    {
        const std::int32_t base = (planes[0][x] + local.offset) * kUnit;
        const std::int32_t second = planes[1][x];
        const std::int32_t greens = planes[2][x];
        const std::int32_t last = planes[3][x];
        const std::int32_t green = base - 168 * second - 585 * last;
        const std::int32_t size = (std::abs(green) + kHalf) >> 9 & ~1;
        const std::int32_t twiceGreen = green < 0 ? -size : size;
        const std::array<std::int32_t, 4> values{
            (base + 1510 * last + kHalf) >> 10, (twiceGreen + greens + 1) >> 1,
            (twiceGreen - greens + 1) >> 1, (base + 1927 * second + kHalf) >> 10};
        for (std::size_t i = 0; i < values.size(); ++i)
            samples[i][2 * x] = static_cast<std::uint16_t>(ToSample(values[i], local));
    }
}

}  // namespace

void OutputPlaneRows(const XlaseMainHeader& header, std::span<const std::int16_t> planes, std::size_t width,
                     std::size_t firstRow, std::size_t rowCount, std::span<std::uint8_t> output)
{
    constexpr std::uint32_t kLuminance = 3;
    const Scaling scaling = FindScaling(header);
    const std::size_t planeSize = planes.size() / header.planeCount;
    const bool isMosaic = header.planeCount == 4;
    const std::size_t sampleSize = isMosaic ? sizeof(std::uint16_t) : 1;
    Require(output.size() == header.planeCount * width * sampleSize * rowCount, kXlaseInvalidArgument);
    for (std::size_t y = 0; y < rowCount; ++y)
    {
        const std::int16_t* const row = planes.data() + (firstRow + y) * width;
        if (!isMosaic)
        {
            std::transform(row, row + width, output.begin() + static_cast<std::ptrdiff_t>(y * width),
                           [&](std::int16_t value) {
                               return static_cast<std::uint8_t>(ToSample(value + scaling.offset, scaling));
                           });
            continue;
        }
        std::array<const std::int16_t*, 4> rows;
        std::array<std::uint16_t*, 4> samples;
        auto* const cells = reinterpret_cast<std::uint16_t*>(output.data()) + y * 4 * width;
        for (std::size_t i = 0; i < rows.size(); ++i)
        {
            const std::size_t place = i ^ header.cfaPhase;
            rows[i] = row + i * planeSize;
            samples[i] = cells + place / 2 * 2 * width + place % 2;
        }
        if (header.encodingType == kLuminance)
            ConvertLuminanceRow(rows, width, scaling, samples);
        else
            for (std::size_t i = 0; i < rows.size(); ++i)
                ConvertMosaicRow(rows[i], width, scaling, samples[i]);
    }
}

}  // namespace xlase
