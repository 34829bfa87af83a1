/*
 * Reads and writes single pixels for diagnostics, as int or float whatever the sample type.
 * SwitchOnType picks the stored type, the position is checked against the pixel data, and
 * ConvertNumber translates between the stored and the requested type. The overloads for a VYKImage
 * go through AccessPixel first, which turns image coordinates into a column and row of its pixel
 * data. An invalid position gives false and a message, and nothing is read or written.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Diagnostics/PixelAccess.h>

#include "PixelProcessing/PixelNumbers.h"

namespace Vyk
{

namespace
{

// Valid positions run from 0 to one less than the size: with a width of 100, x may be 99 but not
// 100. The name of the calling function goes into the message.
bool CheckPosition(const PixelData& pixels, int x, int y, const char* function)
{
    if (x < 0 || x >= pixels.Width())
        return FailFmt("{}: invalid x coordinate size ({} but image width is {})", function, x,
                       pixels.Width());
    return (y >= 0 && y < pixels.Height()) ||
           FailFmt("{}: invalid y coordinate size ({} but image height is {})", function, y, pixels.Height());
}

template <class Number>
bool GetPixel(const PixelData& pixels, int x, int y, std::vector<Number>& values)
{
    return SwitchOnType(pixels.SampleType(), [&]<class T>() {
        if (!CheckPosition(pixels, x, y, "`anonymous-namespace'::GetImagePixel_T")) return false;
        // Done after the check, so a wrong position leaves the caller's vector untouched. Older
        // contents are overwritten, and the vector ends up with one value for each channel.
        values.resize(pixels.NumChannels());
        for (int channel = 0; channel < pixels.NumChannels(); ++channel)
            values[channel] = ConvertNumber<Number>(ChannelRowOf<T>(pixels, channel, y)[x]);
        return true;
    });
}

// Changes one channel and leaves the others alone, unlike GetPixel, which reads them all.
template <class Number>
bool SetPixel(PixelData& pixels, int x, int y, Number value, int channel)
{
    constexpr const char* name = "`anonymous-namespace'::SetImagePixel_T";
    return SwitchOnType(pixels.SampleType(), [&]<class T>() {
        if (!CheckPosition(pixels, x, y, name)) return false;
        if (channel < 0 || channel >= pixels.NumChannels())
            return FailFmt("{}: invalid channel ({} while the buffer has {} channel(s)", name, channel,
                           pixels.NumChannels());
        ChannelRowOf<T>(pixels, channel, y)[x] = ConvertNumber<T>(value);
        return true;
    });
}

/// Calls access with the pixels of the image and the position among them.
template <class Image, class Access>
bool AccessPixel(Image& image, int x, int y, const char* function, Access&& access)
{
    // The valid rectangle need not begin at 0, while the pixel data counts from its corner. With a
    // corner at (10, 20), the image position (12, 25) is column 2 of row 5.
    const Rect rect = image.GetValidRect();
    if (rect.Contains(Point2D_T<int>{x, y}))
        return access(*image.GetPixelData(), x - rect.GetX(), y - rect.GetY());
    return FailFmt("{}: invalid pixel coordinate (x={}, y={})", function, x, y);
}

}  // namespace

bool GetImagePixel(const PixelData& pixels, int x, int y, std::vector<int>& values)
{
    return GetPixel(pixels, x, y, values);
}

bool GetImagePixel(const PixelData& pixels, int x, int y, std::vector<float>& values)
{
    return GetPixel(pixels, x, y, values);
}

bool GetImagePixel(const VYKImage& image, int x, int y, std::vector<int>& values)
{
    return AccessPixel(image, x, y, "Vyk::GetImagePixel", [&](const PixelData& pixels, int column, int row) {
        return GetPixel(pixels, column, row, values);
    });
}

bool SetImagePixel(PixelData& pixels, int x, int y, int value, int channel)
{
    return SetPixel(pixels, x, y, value, channel);
}

bool SetImagePixel(PixelData& pixels, int x, int y, float value, int channel)
{
    return SetPixel(pixels, x, y, value, channel);
}

bool SetImagePixel(VYKImage& image, int x, int y, int value, int channel)
{
    // The channel is not checked until SetPixel, where the number of channels is at hand.
    return AccessPixel(image, x, y, "Vyk::SetImagePixel", [&](PixelData& pixels, int column, int row) {
        return SetPixel(pixels, column, row, value, channel);
    });
}

}  // namespace Vyk
