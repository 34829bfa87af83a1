#pragma once

#include "Foundation/Math/FloatToInt.h"
#include "Foundation/Samples/SampleDispatch.h"
#include "PixelProcessing/Conversion/SampleConversion.h"
#include "PixelProcessing/PixelRows.h"

#include <vector>

namespace Vyk
{

/// Types whose samples are no plain numbers.
template <class T>
constexpr bool kIsEncoded = std::is_same_v<T, VYKPixel16x> || std::is_same_v<T, VYKFloat16>;

/// A sample as a number, or a number as a sample. Integers keep the low bits of what is too large.
template <class To, class From>
To ConvertNumber(From value)
{
    if constexpr (kIsEncoded<To> || kIsEncoded<From>)
        return ConvertSample<To>(value);
    else if constexpr (std::is_same_v<From, float> && std::is_integral_v<To>)
        return static_cast<To>(TruncateToInt(value));
    else
        return static_cast<To>(value);
}

/// Reads all channels of a row, pixel by pixel, in the order in which the layout stores them.
template <class Number, class Convert>
void ReadRow(const PixelData& pixels, int y, std::vector<Number>& numbers, const Convert& convert)
{
    const int channels = pixels.NumChannels();
    numbers.resize(std::size_t(pixels.Width()) * std::size_t(channels));
    SwitchOnType(pixels.SampleType(), [&]<class T>() {
        for (int channel = 0; channel < channels; ++channel)
        {
            const ChannelRow<const T> row = ChannelRowOf<T>(pixels, channel, y);
            for (std::size_t x = 0, i = channel; i < numbers.size(); ++x, i += channels)
                numbers[i] = convert(row[x]);
        }
        return true;
    });
}

template <class Number>
void ReadRow(const PixelData& pixels, int y, std::vector<Number>& numbers)
{
    ReadRow(pixels, y, numbers, [](auto sample) { return ConvertNumber<Number>(sample); });
}

}  // namespace Vyk
