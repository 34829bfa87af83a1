/*
 * Fills rectangles of an image with one colour. The constructors convert the colour to the image's
 * sample type once and keep its bytes in samples_; Fill clips a rectangle to the image and copies
 * those bytes into each buffer.
 */
#include "PixelProcessing/Drawing/Painter.h"

#include "PixelProcessing/PixelNumbers.h"

#include <algorithm>
#include <cstring>

namespace Vyk
{

namespace
{

// The colour needs a number for each channel, which the caller has to ensure. The samples are
// packed without gaps.
template <class Number>
void ConvertColor(const std::vector<Number>& color, const PixelData& pixels, std::byte* samples)
{
    SwitchOnType(pixels.SampleType(), [&]<class T>() {
        for (int channel = 0; channel < pixels.NumChannels(); ++channel)
        {
            const T sample = ConvertNumber<T>(color[channel]);
            std::memcpy(samples + channel * sizeof(T), &sample, sizeof(T));
        }
        return true;
    });
}

/// What is written already is the source for as much again.
void Repeat(std::span<const std::byte> pixel, std::byte* row, std::size_t rowSize)
{
    std::ranges::copy(pixel, row);
    // A pixel of 3 bytes in a row of 10 grows to 6 bytes, and then the last 4 are copied. Source
    // and target never overlap.
    for (std::size_t done = pixel.size(); done < rowSize; done *= 2)
        std::memcpy(row + done, row, std::min(done, rowSize - done));
}

}  // namespace

Painter::Painter(PixelData& pixels, const std::vector<int>& color) : pixels_(pixels)
{
    ConvertColor(color, pixels, samples_.data());
}

Painter::Painter(PixelData& pixels, const std::vector<float>& color) : pixels_(pixels)
{
    ConvertColor(color, pixels, samples_.data());
}

void Painter::Fill(const Rect& rect) const
{
    const Rect inside = rect.GetIntersection(Rect::FromSize(pixels_.Size()));
    if (inside.IsEmpty()) return;
    const std::size_t pixelSize = pixels_.PixelStride(), rowSize = pixelSize * inside.GetWidth();
    const std::ptrdiff_t stride = pixels_.RowStride();
    for (int plane = 0; plane < pixels_.NumBuffers(); ++plane)
    {
        // With one channel per buffer, this is the sample of that plane's channel.
        const std::span pixel(samples_.data() + plane * pixelSize, pixelSize);
        std::byte* const first = static_cast<std::byte*>(pixels_.Buffer(plane)) + inside.GetY() * stride +
                                 inside.GetX() * pixelSize;
        if (pixelSize == 1)
        {
            for (int y = 0; y < inside.GetHeight(); ++y)
                std::fill_n(first + y * stride, rowSize, pixel[0]);
            continue;
        }
        // Only the first row is built up from the pixel; the others are copies of it.
        Repeat(pixel, first, rowSize);
        for (int y = 1; y < inside.GetHeight(); ++y)
            std::memcpy(first + y * stride, first, rowSize);
    }
}

}  // namespace Vyk
