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

}  // namespace

void OutputMosaicRow(const XlaseMainHeader& header, std::span<const std::int16_t> row, std::uint16_t* samples)
{
    const Scaling scaling = FindScaling(header);
    if (header.encodingType != kLuminance)
        return ConvertMosaicRow(row.data(), row.size(), scaling, samples);
    for (std::size_t x = 0; x < row.size(); ++x)
        samples[2 * x] = static_cast<std::uint16_t>(row[x]);
}

void FinishMosaicRows(const XlaseMainHeader& header, std::size_t cellCount, std::uint16_t* upper,
                      std::uint16_t* lower)
{
    constexpr std::int32_t kUnit = 1024;
    constexpr std::int32_t kHalf = kUnit / 2;
    if (header.encodingType != kLuminance) return;
    const Scaling scaling = FindScaling(header);
    const std::array places{upper, upper + 1, lower, lower + 1};
    std::array<std::uint16_t*, 4> planes;
    for (std::size_t i = 0; i < planes.size(); ++i)
        planes[i] = places[i ^ header.cfaPhase];
    const auto get = [&](std::size_t plane, std::size_t x) {
        return std::int32_t{static_cast<std::int16_t>(planes[plane][2 * x])};
    };
    for (std::size_t x = 0; x < cellCount; ++x)
    {
        const std::int32_t base = (get(0, x) + scaling.offset) * kUnit;
        const std::int32_t second = get(1, x);
        const std::int32_t greens = get(2, x);
        const std::int32_t last = get(3, x);
        const std::int32_t green = base - 168 * second - 585 * last;
        const std::int32_t size = (std::abs(green) + kHalf) >> 9 & ~1;
        const std::int32_t twiceGreen = green < 0 ? -size : size;
        const std::array<std::int32_t, 4> values{
            (base + 1510 * last + kHalf) >> 10, (twiceGreen + greens + 1) >> 1,
            (twiceGreen - greens + 1) >> 1, (base + 1927 * second + kHalf) >> 10};
        for (std::size_t i = 0; i < values.size(); ++i)
            planes[i][2 * x] = static_cast<std::uint16_t>(ToSample(values[i], scaling));
    }
}

void OutputPlaneRows(const XlaseMainHeader& header, std::span<const std::int16_t> planes, std::size_t width,
                     std::size_t firstRow, std::size_t rowCount, std::span<std::uint8_t> output)
{
    const Scaling scaling = FindScaling(header);
    const std::size_t planeSize = planes.size() / header.planeCount;
    const bool isMosaic = header.planeCount == 4;
    const std::size_t sampleSize = isMosaic ? sizeof(std::uint16_t) : 1;
    Require(output.size() == header.planeCount * width * sampleSize * rowCount, kXlaseInvalidArgument);
    for (std::size_t y = 0; y < rowCount; ++y)
    {
        const auto row = planes.subspan((firstRow + y) * width);
        if (!isMosaic)
        {
            std::transform(row.begin(), row.begin() + static_cast<std::ptrdiff_t>(width),
                           output.begin() + static_cast<std::ptrdiff_t>(y * width), [&](std::int16_t value) {
                               return static_cast<std::uint8_t>(ToSample(value + scaling.offset, scaling));
                           });
            continue;
        }
        auto* const upper = reinterpret_cast<std::uint16_t*>(output.data()) + y * 4 * width;
        auto* const lower = upper + 2 * width;
        for (std::size_t i = 0; i < header.planeCount; ++i)
        {
            const std::size_t place = i ^ header.cfaPhase;
            OutputMosaicRow(header, row.subspan(i * planeSize, width),
                            (place < 2 ? upper : lower) + place % 2);
        }
        FinishMosaicRows(header, width, upper, lower);
    }
}

}  // namespace xlase
