/*
 * Mirrors the valid pixels of buffers and images, either into a separate target or, for a flip in
 * both directions, in place. Whole pixels are moved as units picked by their byte size, so
 * interleaved samples keep their order within a pixel. Since a valid rect need not fill its image,
 * it has to be mirrored too. Image functions apply the buffer functions to the channel buffers,
 * and the in-place one afterwards corrects the image's addresses and rect.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/PixelProcessing/Buffers/Flips.h>

#include "PixelProcessing/Buffers/Operands.h"
#include "PixelProcessing/Operations/RowReversal.h"
#include "PixelProcessing/Overlap.h"

#include <array>
#include <vector>

using namespace Vyk;

using enum ImageTools::FlipType;

namespace
{

/// Calls function(pixel) with a type as large as a pixel in one plane.
template <class Function>
bool SwitchOnPixel(const VYKBuffer& buffer, const Function& function)
{
    // The depth check limits which byte sizes can reach the switch: three bytes are three 8-bit
    // samples, six are three 16-bit ones.
    if (!HaveDepth(8, &buffer) && !HaveDepth(16, &buffer)) return false;
    switch (buffer.GetChannelSampleByteSize())
    {
        case 1: function(std::uint8_t{}); break;
        case 2: function(std::uint16_t{}); break;
        case 3: function(std::array<std::uint8_t, 3>{}); break;
        case 4: function(std::array<std::uint8_t, 4>{}); break;
        case 6: function(std::array<std::uint8_t, 6>{}); break;
        default: function(std::array<std::uint8_t, 8>{}); break;
    }
    return true;
}

// Margins swap sides along a flipped axis. In a buffer 10 wide, a rect at x 1 with width 4 moves
// to 10 - 4 - 1 = 5. A vertical flip keeps x and a horizontal one keeps y.
Rect GetMirroredRect(const VYKBuffer& buffer, ImageTools::FlipType type)
{
    const Rect rect = buffer.GetValidRect();
    return {type == FlipVertical ? rect.GetX() : buffer.GetWidth() - rect.GetWidth() - rect.GetX(),
            type == FlipHorizontal ? rect.GetY() : buffer.GetHeight() - rect.GetHeight() - rect.GetY(),
            rect.GetWidth(), rect.GetHeight()};
}

}  // namespace

bool FlipBuffer(const ImageTools* tools, const VYKBuffer* src, VYKBuffer* dst, ImageTools::FlipType type)
{
    if (type == FlipNone) return CopyPixels(src, dst);
    if (!tools || !HasPixels(src) || (type != FlipVertical && type != FlipHorizontal && type != FlipBoth))
        return false;
    // This describes the source with its rect where the flipped pixels belong, so that Covers and
    // the write position use the mirrored place and not the original one.
    VYKBuffer mirrored = *src;
    mirrored.SetVirtualFullResRect(GetMirroredRect(*src, type));
    if (!Covers(dst, &mirrored) || !HaveDepth(src->GetChannelBitCount(), dst) || !AreApart(*dst, *src))
        return false;

    const int width = src->GetValidRect().GetWidth(), height = src->GetValidRect().GetHeight();
    return SwitchOnPixel(*src, [&]<class Pixel>(Pixel) {
        const auto from = WorkArea(*src).Read<Pixel>(*src);
        const auto to = WorkArea(mirrored).Write<Pixel>(*dst);
        for (int y = 0; y < height; ++y)
        {
            // A horizontal flip keeps the row order, the other two read from the last row up.
            // Reading backwards from the last pixel of the row adds the left-right mirroring.
            const Pixel* const row = from.GetRow(type == FlipHorizontal ? y : height - 1 - y, width);
            if (type == FlipVertical)
                std::copy_n(row, width, to.GetRow(y, width));
            else
                CopyBackwards(row + width - 1, to.GetRow(y, width), width);
        }
    });
}

bool FlipImage(const ImageTools* tools, const VYKImage* src, VYKImage* dst, ImageTools::FlipType type)
{
    if (type == FlipNone) return CopyPixels(src, dst);
    return ForEachChannelBuffer(
        [&](int, const VYKBuffer* from, VYKBuffer* to) { return FlipBuffer(tools, from, to, type); }, src,
        dst);
}

bool BothFlipBufferInplace(const ImageTools* tools, VYKBuffer* buffer)
{
    if (!tools || !HasPixels(buffer)) return false;
    const int width = buffer->GetValidRect().GetWidth(), height = buffer->GetValidRect().GetHeight();
    return SwitchOnPixel(*buffer, [&]<class Pixel>(Pixel) {
        const auto plane = WorkArea(*buffer).Write<Pixel>(*buffer);
        std::vector<Pixel> reversed(width);
        // Rows are swapped in pairs from the outside in. With 5 rows the pairs are 0 and 4, then 1
        // and 3, and row 2 is left to meet itself.
        for (int top = 0, bottom = height - 1; top <= bottom; ++top, --bottom)
        {
            Pixel* const upper = plane.GetRow(top, width);
            Pixel* const lower = plane.GetRow(bottom, width);
            // The upper row is saved in reverse before the lower one overwrites it. For the middle
            // row, where upper and lower are the same, the saved copy alone does the reversal.
            CopyBackwards(upper + width - 1, reversed.data(), width);
            if (top < bottom) CopyBackwards(lower + width - 1, upper, width);
            std::ranges::copy(reversed, lower);
        }
    });
}

bool BothFlipImageInplace(const ImageTools* tools, VYKImage* image)
{
    if (!ForEachChannelBuffer([&](int, VYKBuffer* plane) { return BothFlipBufferInplace(tools, plane); },
                              image))
        return false;
    if (!image->IsVirtualFullRes()) return true;

    // The addresses are those of pixel (0, 0), which is now elsewhere.
    const Rect from = image->GetValidRect(), to = GetMirroredRect(*image, FlipBoth);
    // The pixels stay in the same memory while their rect moves, so the origin must shift the
    // opposite way. If x goes from 1 to 5 with one-byte pixels, the distance is -4, and new
    // address + 5 equals old address + 1.
    const std::ptrdiff_t distance =
        std::ptrdiff_t{from.GetY() - to.GetY()} * WorkArea(*image).Read<std::byte>(*image).step +
        std::ptrdiff_t{from.GetX() - to.GetX()} * image->GetChannelSampleByteSize();
    for (int plane = 0; plane < image->GetNbChannels(); ++plane)
        image->SetChannelBufferAddress(
            static_cast<std::byte*>(image->GetChannelBufferAddress(plane)) + distance, plane);
    image->SetVirtualFullResRect(to);
    return true;
}
