/*
 * Turns gray pixels into output pixels with a table that holds the transform's result for each of
 * the 256 or 65536 levels. The constructor runs the transform once over a ramp of those levels.
 * LookUp then needs only the table and the two formats and changes neither, so several threads can
 * share one object. Both steps pick the sample type from the byte count in the format: 1 means
 * bytes, everything else is taken as 16 bits.
 */
#include "Color/Transforms/GrayTable.h"

#include <lcms2.h>

namespace
{

std::size_t CountSamples(std::uint32_t format) { return T_CHANNELS(format) + T_EXTRA(format); }

}  // namespace

GrayTable::GrayTable(void* transform, std::uint32_t inputFormat, std::uint32_t outputFormat)
    : inputFormat_(inputFormat), outputFormat_(outputFormat)
{
    if (T_BYTES(inputFormat) == 1)
        Fill<std::uint8_t>(transform);
    else
        Fill<std::uint16_t>(transform);
}

template <class Level>
void GrayTable::Fill(void* transform)
{
    constexpr std::size_t kLevelCount = std::size_t{1} << 8 * sizeof(Level);
    // Extra samples of the input, such as alpha, stay 0 in the ramp.
    const std::size_t step = CountSamples(inputFormat_);
    std::vector<Level> ramp(kLevelCount * step);
    for (std::size_t level = 0; level < kLevelCount; ++level)
        ramp[level * step] = static_cast<Level>(level);
    // From 16-bit gray to 16-bit RGBA this is 65536 * 4 * 2 = 524288 bytes.
    pixels_.resize(kLevelCount * CountSamples(outputFormat_) * T_BYTES(outputFormat_));
    cmsDoTransform(transform, ramp.data(), pixels_.data(), kLevelCount);
}

void GrayTable::LookUp(const std::byte* input, std::byte* output, int count) const
{
    const bool givesBytes = T_BYTES(outputFormat_) == 1;
    const auto lookUp = T_BYTES(inputFormat_) == 1
                            ? (givesBytes ? &GrayTable::LookUpAs<std::uint8_t, std::uint8_t>
                                          : &GrayTable::LookUpAs<std::uint8_t, std::uint16_t>)
                            : (givesBytes ? &GrayTable::LookUpAs<std::uint16_t, std::uint8_t>
                                          : &GrayTable::LookUpAs<std::uint16_t, std::uint16_t>);
    (this->*lookUp)(input, output, count);
}

template <class Level, class Sample>
void GrayTable::LookUpAs(const std::byte* input, std::byte* output, int count) const
{
    const std::size_t inputStep = CountSamples(inputFormat_);
    const std::size_t outputStep = CountSamples(outputFormat_);
    const std::size_t colors = T_CHANNELS(outputFormat_);
    const auto* const table = reinterpret_cast<const Sample*>(pixels_.data());
    const auto* level = reinterpret_cast<const Level*>(input);
    auto* pixel = reinterpret_cast<Sample*>(output);
    for (int x = 0; x < count; ++x, level += inputStep, pixel += outputStep)
    {
        // Entries are as wide as output pixels: for RGBA, level 200 starts at sample 800.
        const Sample* const entry = table + *level * outputStep;
        for (std::size_t color = 0; color < colors; ++color)
            pixel[color] = entry[color];
    }
}
