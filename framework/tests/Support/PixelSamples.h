#pragma once

#include <Vyk/Core/Pixels/PixelData.h>

#include <algorithm>
#include <vector>

namespace VykTest
{

/// An image from its samples: plane after plane, row after row. T has the size of a sample.
template <class T>
Vyk::PixelData MakePixels(Vyk::SampleType type, Vyk::SampleLayout layout, int width, int height,
                          const std::vector<T>& samples)
{
    Vyk::PixelData pixels(type, layout, width, height, "");
    const std::size_t planeSize = samples.size() / pixels.NumBuffers();
    for (int plane = 0; plane < pixels.NumBuffers(); ++plane)
        std::copy_n(samples.begin() + plane * planeSize, planeSize, static_cast<T*>(pixels.Buffer(plane)));
    return pixels;
}

/// The samples of an image without gaps between its rows.
template <class T>
std::vector<T> GetPixels(const Vyk::PixelData& pixels)
{
    std::vector<T> samples;
    const std::size_t planeSize = pixels.RowStride() / sizeof(T) * pixels.Height();
    for (int plane = 0; plane < pixels.NumBuffers(); ++plane)
    {
        const auto* first = static_cast<const T*>(pixels.Buffer(plane));
        samples.insert(samples.end(), first, first + planeSize);
    }
    return samples;
}

}  // namespace VykTest
