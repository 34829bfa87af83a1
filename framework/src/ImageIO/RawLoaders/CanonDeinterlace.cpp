/*
 * Splits a mosaic of 16-bit samples into four planes of half the width and height. The Bayer grid
 * tag in the source's Exif data decides which plane each sample goes to, so a source without that
 * tag is refused. An empty destination is created here, and it receives the Exif data before the
 * samples are copied.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/ImageIO/RawLoaders/CanonDeinterlace.h>

#include "Metadata/Exif/TagPaths.h"
#include "PixelProcessing/Buffers/Operands.h"
#include "PixelProcessing/PixelRows.h"

#include <cstdint>

namespace Canon
{

namespace
{

bool HasPlanesOfWords(const VYKImage& image, int count)
{
    return Vyk::HasAllPixels(&image) && image.GetChannelSampleByteSize() == 2 &&
           image.GetNbChannels() == count;
}

}  // namespace

bool RawDesinterlace(const VYKImage* source, VYKImage* destination, bool copyExif)
{
    if (!source || !destination || !HasPlanesOfWords(*source, 1)) return false;
    const auto grid = source->GetExif().GetTagValueIfPresent<std::uint32_t>(Tags::kVykBayerGrid);
    if (!grid) return false;

    const Vyk::Size half(source->GetWidth() / 2, source->GetHeight() / 2);
    // Only a destination without a buffer is created. One that the caller brings may be smaller
    // than half the source, and then just the upper left part is split, but it may not be larger.
    if (!destination->GetChannelBufferAddress(0) &&
        !VYKImage_Create(destination, half, Vyk::kSampleType16s, Vyk::kSampleLayoutRGBG_Planar, nullptr, ""))
        return false;
    const int width = destination->GetWidth();
    const int height = destination->GetHeight();
    if (!HasPlanesOfWords(*destination, 4) || width > half.GetWidth() || height > half.GetHeight())
        return false;
    if (copyExif ? !VYKExif_Copy(&source->GetExif(), &destination->GetExif(), true)
                 : !destination->SetExifPointer(&source->GetExif(), false))
        return false;

    const auto mosaic = source->GetSubPixelData(source->GetValidRect());
    const auto split = destination->GetSubPixelData(destination->GetValidRect());
    for (int y = 0; y < 2 * height; ++y)
    {
        // Each row has four bits of the grid, and the pattern repeats after eight rows. The lower
        // two bits name the plane of the even columns, the upper two that of the odd ones. With
        // 0x94949494, row 0 has 4, so planes 0 and 1, and row 1 has 9, so planes 1 and 2.
        const std::uint32_t planes = *grid >> (y % 8 * 4);
        const auto row = Vyk::RowOf<std::uint16_t>(*mosaic, 0, y);
        const auto even = Vyk::RowOf<std::uint16_t>(*split, planes & 3, y / 2);
        const auto odd = Vyk::RowOf<std::uint16_t>(*split, planes >> 2 & 3, y / 2);
        for (int x = 0; x < width; ++x)
        {
            even[x] = row[2 * x];
            odd[x] = row[2 * x + 1];
        }
    }
    return true;
}

}  // namespace Canon
