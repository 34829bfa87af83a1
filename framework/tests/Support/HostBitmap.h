#pragma once

#include <Vyk/Core/CStyle/VYKImage.h>

#include <cstring>
#include <vector>

namespace VykTest
{

enum class RowOrder
{
    Packed,    ///< without gaps, so that the host left the row size at 0
    BottomUp,  ///< the last row comes first in memory, and the row size is below 0
};

/// A copy of an image's pixels in memory of the host's, with not a byte around them.
class HostBitmap
{
public:
    HostBitmap(const VYKImage& source, RowOrder order)
        : image(source.GetSize(), source.GetSampleType(), source.GetSampleLayout())
    {
        const Vyk::Rect rect = source.GetValidRect();
        const std::ptrdiff_t pixelSize = source.GetChannelSampleByteSize(),
                             rowSize = rect.GetWidth() * pixelSize;
        const std::ptrdiff_t step = order == RowOrder::BottomUp ? -rowSize : rowSize;
        const std::ptrdiff_t firstRow = order == RowOrder::BottomUp ? (rect.GetHeight() - 1) * rowSize : 0;
        if (source.IsVirtualFullRes()) image.SetVirtualFullResRect(rect);
        if (order == RowOrder::BottomUp) image.SetRowByteSize(static_cast<int>(step));
        image.SetExifPointer(&source.GetExif(), false);
        for (int plane = 0; plane < source.GetNbChannels(); ++plane)
        {
            std::vector<std::byte>& memory = memory_.emplace_back(rowSize * rect.GetHeight());
            std::byte* const origin = memory.data() + firstRow - rect.GetY() * step - rect.GetX() * pixelSize;
            const auto* const from = static_cast<const std::byte*>(source.GetChannelBufferAddress(plane));
            for (int y = rect.GetTop(); y <= rect.GetBottom(); ++y)
                std::memcpy(origin + y * step + rect.GetX() * pixelSize,
                            from + std::ptrdiff_t{y} * source.GetRowByteSize() + rect.GetX() * pixelSize,
                            rowSize);
            image.SetChannelBufferAddress(origin, plane);
        }
    }

    VYKImage image;

private:
    std::vector<std::vector<std::byte>> memory_;
};

}  // namespace VykTest
