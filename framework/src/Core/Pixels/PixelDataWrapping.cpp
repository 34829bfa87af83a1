/*
 * Presents pixel data as C-style images without copying samples. Wrap hands over the plane
 * addresses and the row stride, so the pixel data has to outlive the image. Four functions map the
 * data one to one; the last one shifts the addresses, so that a cut-out answers to the coordinates
 * of the full image.
 */
#include <Vyk/Core/Pixels/PixelDataWrapping.h>

#include "Foundation/Geometry/Edges.h"

namespace Vyk
{

namespace
{

/// The offset goes from pixel (0, 0) of the image to the first pixel of the pixel data.
template <class Image>
Image Wrap(const PixelData& pixelData, int width, int height, std::ptrdiff_t offset = 0)
{
    Image image(width, height, pixelData.SampleType(), pixelData.SampleLayout(), 0, pixelData.RowStride());
    for (int i = 0; i < pixelData.NumBuffers(); ++i)
    {
        // Const is dropped because the image takes writable addresses. The functions for const
        // pixel data return const images to keep the samples from being written through them.
        auto* plane = static_cast<std::byte*>(const_cast<void*>(pixelData.Buffer(i)));
        image.SetChannelBufferAddress(plane - offset, i);
    }
    return image;
}

}  // namespace

VYKImage WrapPixelDataInVYKImage(PixelData& pixelData)
{
    return Wrap<VYKImage>(pixelData, pixelData.Width(), pixelData.Height());
}

const VYKImage WrapPixelDataInVYKImage(const PixelData& pixelData)
{
    return Wrap<VYKImage>(pixelData, pixelData.Width(), pixelData.Height());
}

VYKMemoryImage WrapPixelDataInVYKMemoryImage(PixelData& pixelData)
{
    return Wrap<VYKMemoryImage>(pixelData, pixelData.Width(), pixelData.Height());
}

const VYKMemoryImage WrapPixelDataInVYKMemoryImage(const PixelData& pixelData)
{
    return Wrap<VYKMemoryImage>(pixelData, pixelData.Width(), pixelData.Height());
}

const VYKImage WrapPixelDataInVirtualFullResVYKImage(const PixelData& pixelData,
                                                     const Rect& fullResolutionRect)
{
    const auto [x, y] = fullResolutionRect.GetTopLeftPoint();
    // The image reaches from (0, 0) to the right and bottom edges of the rectangle, not just
    // across its size.
    const Size size = RectBetween(0, 0, GetEndX(fullResolutionRect), GetEndY(fullResolutionRect)).GetSize();
    // For data at (200, 300) the planes seem to begin 300 rows and 200 pixels before the real
    // buffer, so that pixel (200, 300) is its first one. Only pixels within the virtual rectangle
    // set below have memory behind them.
    VYKImage image = Wrap<VYKImage>(
        pixelData, size.GetWidth(), size.GetHeight(),
        std::ptrdiff_t{y} * pixelData.RowStride() + std::ptrdiff_t{x} * pixelData.PixelStride());
    // A rectangle of another size must not promise pixels that are not there.
    image.SetVirtualFullResRect(Rect({x, y}, pixelData.Size())
                                    .GetIntersection(fullResolutionRect)
                                    .GetIntersection(Rect::FromSize(size)));
    return image;
}

}  // namespace Vyk
