/*
 * Writes an uncompressed BMP file: a header, a gray palette for images with one channel, and then
 * the rows from bottom to top. Save checks the format and the total size before it writes
 * anything, because the header must state the size in 32 bits. Each row is interleaved from the
 * planes in one reused buffer. A false result after writing has begun leaves a partial file in the
 * stream.
 */
#include "ImageIO/BmpSaver.h"

#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Foundation/Math/DivideUp.h"
#include "ImageIO/SaverImageCopy.h"
#include "PixelProcessing/Buffers/Operands.h"

#include <cstdint>
#include <limits>
#include <vector>

namespace
{

// The 14 bytes of the file header and the 40 of the info header; the palette adds 256 entries of 4
// bytes.
constexpr std::uint32_t kHeaderSize = 54;
constexpr std::uint32_t kPaletteSize = 1024;

std::uint64_t GetRowSize(const VYKImage& image)
{
    constexpr std::uint64_t kAlignment = 4;
    const std::uint64_t size = std::uint64_t(image.GetWidth()) * image.GetNbChannels();
    // Rows are padded to a multiple of 4 bytes: 5 RGB pixels take 15 bytes and are stored in 16.
    return Vyk::DivideUp(size, kAlignment) * kAlignment;
}

/// Everything before the pixels. All numbers are little-endian.
std::vector<std::uint8_t> CreateHeader(const VYKImage& image, std::uint32_t size)
{
    constexpr std::uint32_t kInfoSize = 40;
    constexpr std::uint32_t kPixelsPerMetre = 9200;
    const bool isGray = image.GetNbChannels() == 1;
    std::vector<std::uint8_t> header{'B', 'M'};
    const auto add = [&header](std::uint32_t value, int byteCount) {
        for (int i = 0; i < byteCount; ++i)
            header.push_back(static_cast<std::uint8_t>(value >> 8 * i));
    };
    // The order and widths of these fields are the file format itself, and together with the two
    // letters they must add up to kHeaderSize.
    add(size, 4);
    add(0, 4);
    add(isGray ? kHeaderSize + kPaletteSize : kHeaderSize, 4);
    add(kInfoSize, 4);
    add(static_cast<std::uint32_t>(image.GetWidth()), 4);
    // A positive height tells readers that the bottom row comes first, which the loop in Save must
    // match.
    add(static_cast<std::uint32_t>(image.GetHeight()), 4);
    add(1, 2);
    add(8 * static_cast<std::uint32_t>(image.GetNbChannels()), 2);
    add(0, 4);
    add(0, 4);
    add(kPixelsPerMetre, 4);
    add(kPixelsPerMetre, 4);
    add(0, 4);
    add(0, 4);
    for (std::uint32_t gray = 0; isGray && gray < 256; ++gray)
        add(gray * 0x010101, 4);
    return header;
}

}  // namespace

bool VYKImageSaver_BMP::Save(const VYKImage& image, VYKStream& stream, const unsigned int&)
{
    const int channels = image.GetNbChannels();
    const bool isKnown = image.GetSampleLayout() == Vyk::kSampleLayoutY ||
                         image.GetSampleLayout() == Vyk::kSampleLayoutRGB_Planar;
    const std::uint64_t rowSize = GetRowSize(image);
    const std::uint64_t size = kHeaderSize + (channels == 1 ? kPaletteSize : 0) + rowSize * image.GetHeight();
    if (!isKnown || image.GetSampleType() != Vyk::kSampleType8u ||
        size > std::numeric_limits<std::uint32_t>::max())
        return false;

    // Declared outside the call because the returned image may be this copy, which must last until
    // the final row is written.
    VYKImageLocal copy;
    const VYKImage* const whole = Vyk::GetWholeImage(image, copy);
    if (!whole) return false;
    const std::vector<std::uint8_t> header = CreateHeader(image, static_cast<std::uint32_t>(size));
    if (!stream.WriteExactly(header.data(), header.size())) return false;
    // The padding bytes at the end keep the zeros set here, as the loops below write only the
    // pixels.
    std::vector<std::uint8_t> row(rowSize);
    for (int y = image.GetHeight() - 1; y >= 0; --y)
    {
        // Blue comes first.
        for (int channel = 0; channel < channels; ++channel)
        {
            const auto* plane = Vyk::GetPlane(*whole, channel).GetPixel<std::uint8_t>(0, y);
            // With three channels, red goes to offset 2, green to 1 and blue to 0; a single gray
            // channel goes to 0.
            std::uint8_t* out = row.data() + channels - 1 - channel;
            for (int x = 0; x < image.GetWidth(); ++x)
                out[std::ptrdiff_t{x} * channels] = plane[x];
        }
        if (!stream.WriteExactly(row.data(), row.size())) return false;
    }
    return true;
}
