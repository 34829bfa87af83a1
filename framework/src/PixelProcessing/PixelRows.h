#pragma once

#include <Vyk/Core/Pixels/PixelData.h>

#include <cstddef>
#include <span>
#include <type_traits>
#include <utility>

namespace Vyk
{

/// All samples of one row of a plane, those of every channel for an interlaced image.
template <class T>
std::span<const T> RowOf(const PixelData& pixels, int plane, int y)
{
    const int samples = pixels.Width() * (pixels.IsPlanar() ? 1 : pixels.NumChannels());
    const auto* row =
        static_cast<const std::byte*>(pixels.Buffer(plane)) + std::ptrdiff_t{y} * pixels.RowStride();
    return {reinterpret_cast<const T*>(row), static_cast<std::size_t>(samples)};
}

template <class T>
std::span<T> RowOf(PixelData& pixels, int plane, int y)
{
    const std::span<const T> row = RowOf<T>(std::as_const(pixels), plane, y);
    return {const_cast<T*>(row.data()), row.size()};
}

/// Calls operation(plane, y, rows...) for images of one type, layout and size until it returns false.
template <class T, class Operation, class First, class... Images>
bool ForEachRow(Operation&& operation, First& first, Images&... images)
{
    for (int plane = 0; plane < first.NumBuffers(); ++plane)
        for (int y = 0; y < first.Height(); ++y)
            if (!operation(plane, y, RowOf<T>(first, plane, y), RowOf<T>(images, plane, y)...)) return false;
    return true;
}

/// The samples of one channel in a row, whatever the layout.
template <class T>
struct ChannelRow
{
    T* first;
    int step;
    int count;

    T& operator[](int x) const { return first[std::ptrdiff_t{x} * step]; }
};

template <class T, class Pixels>
auto ChannelRowOf(Pixels& pixels, int channel, int y)
{
    using Sample = std::conditional_t<std::is_const_v<Pixels>, const T, T>;
    const bool planar = pixels.IsPlanar();
    const std::span<Sample> row = RowOf<T>(pixels, planar ? channel : 0, y);
    return ChannelRow<Sample>{row.data() + (planar ? 0 : channel), planar ? 1 : pixels.NumChannels(),
                              pixels.Width()};
}

}  // namespace Vyk
