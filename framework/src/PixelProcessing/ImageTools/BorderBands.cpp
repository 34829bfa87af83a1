/*
 * Copies or fills the four edge bands of a sample plane and leaves the middle of the target
 * untouched. The exported functions, one per sample type, gather the widths into Bands and call
 * CopyBands or FillBands. Both let ForEachRun decide which runs of a row belong to the bands, so
 * they agree on the shape.
 */
#include "PixelProcessing/ImageTools/BorderBands.h"

#include "PixelProcessing/SamplePlane.h"

using namespace Vyk;

namespace
{

struct Bands
{
    // Callers fill these by position, so a changed order would still compile but swap the edges.
    int left, right, top, bottom;
};

/// Calls write(y, x, count) for each run of samples in the bands.
template <class Write>
void ForEachRun(int width, int height, const Bands& bands, const Write& write)
{
    // The left band takes precedence, and the right one gets at most the rest: 7 and 6 in a width
    // of 10 become 7 and 3. Negative widths count as 0.
    const int left = std::clamp(bands.left, 0, width), right = std::clamp(bands.right, 0, width - left);
    const int top = std::max(bands.top, 0), bottom = std::max(bands.bottom, 0);
    // Rows in the top or bottom band, or without a middle, are one full run. For a height of 5
    // with top 2 and bottom 1 these are rows 0, 1 and 4. Bands that overlap still write a row
    // once.
    for (int y = 0; y < height; ++y)
        if (left + right == width || y < top || height - y <= bottom)
            write(y, 0, width);
        else
        {
            write(y, 0, left);
            write(y, width - right, right);
        }
}

template <class T>
bool CopyBands(const T* src, T* dst, int width, int height, const Bands& bands, int srcStep, int dstStep)
{
    if (!src || !dst) return false;
    // The bands already hold the right samples.
    if (src == dst) return true;
    ForEachRun(width, height, bands, [&](int y, int x, int count) {
        std::copy_n(SamplePlane<const T>{src, srcStep}.GetRow(y, width) + x, count,
                    SamplePlane<T>{dst, dstStep}.GetRow(y, width) + x);
    });
    return true;
}

// Like CopyBands, but with one value as the source. A missing buffer gives false.
template <class T>
bool FillBands(T* buffer, int width, int height, const Bands& bands, T value, int step)
{
    if (!buffer) return false;
    ForEachRun(width, height, bands, [&](int y, int x, int count) {
        std::fill_n(SamplePlane<T>{buffer, step}.GetRow(y, width) + x, count, value);
    });
    return true;
}

}  // namespace

bool ImageTools_CopyBorders8u(const std::uint8_t* src, std::uint8_t* dst, int width, int height, int left,
                              int right, int top, int bottom, int srcStep, int dstStep)
{
    return CopyBands(src, dst, width, height, {left, right, top, bottom}, srcStep, dstStep);
}

bool ImageTools_CopyBorders16s(const std::int16_t* src, std::int16_t* dst, int width, int height, int left,
                               int right, int top, int bottom, int srcStep, int dstStep)
{
    return CopyBands(src, dst, width, height, {left, right, top, bottom}, srcStep, dstStep);
}

bool ImageTools_CopyBorders32f(const float* src, float* dst, int width, int height, int left, int right,
                               int top, int bottom, int srcStep, int dstStep)
{
    return CopyBands(src, dst, width, height, {left, right, top, bottom}, srcStep, dstStep);
}

bool ImageTools_FillBorders8u(std::uint8_t* buffer, int width, int height, int left, int right, int top,
                              int bottom, std::uint8_t value, int step)
{
    return FillBands(buffer, width, height, {left, right, top, bottom}, value, step);
}

bool ImageTools_FillBorders16s(std::int16_t* buffer, int width, int height, int left, int right, int top,
                               int bottom, std::int16_t value, int step)
{
    return FillBands(buffer, width, height, {left, right, top, bottom}, value, step);
}
