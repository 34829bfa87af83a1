/*
 * Writes pixel data as text, one line per row, with the channels of each pixel in brackets.
 * ToString selects the sample type at run time and calls AppendRow for each row; that finds the
 * samples in planar or interlaced memory, and AppendSample formats them. The stream operator
 * prints the same text.
 */
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Foundation/Samples/SampleElement.h>

#include "Foundation/Samples/SampleDispatch.h"

#include <ostream>

namespace Vyk
{

namespace
{

void AppendSample(std::string& text, std::uint8_t sample)
{
    fmt::format_to(std::back_inserter(text), "{:3} ", sample);
}

// Wrapped sample types are unpacked and passed on to AppendSample again, until a plain number is
// left to format.
template <class T>
void AppendSample(std::string& text, T sample)
{
    if constexpr (std::is_same_v<T, VYKPixel16x>)
        AppendSample(text, sample.bits);
    else if constexpr (std::is_same_v<T, VYKFloat16>)
        AppendSample(text, DecodeFloat16(sample));
    else if constexpr (std::is_floating_point_v<T>)
        fmt::format_to(std::back_inserter(text), "{:5f} ", double{sample});
    else
        fmt::format_to(std::back_inserter(text), "{:5} ", sample);
}

template <class T>
void AppendRow(std::string& text, const PixelData& pixelData, int y)
{
    const int channels = pixelData.NumChannels();
    const bool planar = pixelData.IsPlanar();
    for (int x = 0; x < pixelData.Width(); ++x)
    {
        text += "[ ";
        for (int channel = 0; channel < channels; ++channel)
        {
            const void* plane = pixelData.Buffer(planar ? channel : 0);
            // The stride counts bytes, so the row is found before the cast to T.
            const void* row =
                static_cast<const std::byte*>(plane) + std::ptrdiff_t{y} * pixelData.RowStride();
            // With three interlaced channels, channel 1 of pixel 2 is sample 2 * 3 + 1 = 7 of the
            // row; in planar data it is sample 2 of plane 1.
            AppendSample(text, static_cast<const T*>(row)[planar ? x : x * channels + channel]);
        }
        text += "], ";
    }
    text += '\n';
}

}  // namespace

std::string ToString(const PixelData& pixelData)
{
    std::string text;
    SwitchOnType(pixelData.SampleType(), [&]<class T>() {
        text += '\n';
        for (int y = 0; y < pixelData.Height(); ++y)
            AppendRow<T>(text, pixelData, y);
        return true;
    });
    return text;
}

std::ostream& operator<<(std::ostream& stream, const PixelData& pixelData)
{
    return stream << ToString(pixelData);
}

}  // namespace Vyk
