/*
 * Copies pixels between the planes of an image and one tightly packed, interlaced byte vector.
 * Both directions go through ForEachByte, which pairs each byte of the image with its position in
 * the vector, so reading and writing cannot disagree about the order.
 */
#include "Support/ImageSamples.h"

#include <Vyk/Core/CStyle/VYKImage.h>

namespace VykTest
{

namespace
{

/// Calls copy(bytes of the image, position among all samples) for each byte of the pixels.
template <class Copy>
void ForEachByte(const VYKImage& image, Copy&& copy)
{
    const std::size_t size = image.GetChannelSampleByteSize();
    const std::size_t planes = image.GetNbChannels();
    const std::size_t rowSize = image.GetWidth() * size;
    for (std::size_t plane = 0; plane < planes; ++plane)
        for (std::size_t y = 0; y < static_cast<std::size_t>(image.GetHeight()); ++y)
        {
            // Rows are found by the image's own row size, which may include padding, whereas
            // positions count rowSize bytes a row.
            const auto* const row = static_cast<const std::uint8_t*>(image.GetChannelBufferAddress(plane)) +
                                    y * image.GetRowByteSize();
            // i - i % size is where the sample starts in its row. With 3 planes of 2-byte samples,
            // byte 3 of row 0 in plane 1 goes to (3 - 1) * 3 + 2 + 1 = 9.
            for (std::size_t i = 0; i < rowSize; ++i)
                copy(row[i], (y * rowSize + i - i % size) * planes + plane * size + i % size);
        }
}

}  // namespace

std::vector<std::uint8_t> GetSamples(const VYKImage& image)
{
    std::vector<std::uint8_t> samples(std::size_t(image.GetWidth()) * image.GetHeight() *
                                      image.GetPixelByteSize());
    ForEachByte(image, [&](std::uint8_t byte, std::size_t position) { samples[position] = byte; });
    return samples;
}

void SetSamples(VYKImage& image, const std::vector<std::uint8_t>& samples)
{
    // The vector must hold at least as many bytes as GetSamples returns for this image.
    // ForEachByte hands out const bytes, hence the cast; the image itself is not const here.
    ForEachByte(image, [&](const std::uint8_t& byte, std::size_t position) {
        const_cast<std::uint8_t&>(byte) = samples[position];
    });
}

}  // namespace VykTest
