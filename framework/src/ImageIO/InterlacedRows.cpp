/*
 * Moves pixels between interlaced rows and the planes or rows of an image, converting the sample
 * type on the way. Both directions only describe source and target by channel pointers and strides
 * and leave the work to ConvertChannels.
 */
#include "ImageIO/InterlacedRows.h"

#include <Vyk/Core/CStyle/VYKBuffer.h>
#include <Vyk/Core/Pixels/PixelData.h>

#include "PixelProcessing/Conversion/ChannelView.h"
#include "PixelProcessing/Conversion/SampleConversion.h"

void SplitRows(const InterlacedRows& rows, VYKBuffer& image, const Vyk::Rect& area)
{
    const int sampleSize = Vyk::GetNumBitsOfSampleType(rows.type) / 8;
    Vyk::SourceChannels from{rows.type, rows.samplesPerPixel, rows.rowSize, {}};
    // Each channel starts one sample after the one before: 16-bit RGB has them at bytes 0, 2 and
    // 4.
    for (int i = 0; i < rows.samplesPerPixel; ++i)
        from.channels[i] = rows.pixels + i * sampleSize;

    // The operands are widened first, so that offsets in large images do not overflow an int.
    const std::ptrdiff_t start = std::ptrdiff_t{area.GetY()} * image.GetRowByteSize() +
                                 std::ptrdiff_t{area.GetX()} * image.GetChannelSampleByteSize();
    Vyk::TargetChannels to{image.GetSampleType(), 1, image.GetRowByteSize(), {}};
    for (int i = 0; i < image.GetNbChannels(); ++i)
        to.channels[i] = static_cast<std::byte*>(image.GetChannelBufferAddress(i)) + start;
    Vyk::ConvertChannels(from, to, Vyk::OpaqueSample(to.type), area.GetWidth(), area.GetHeight());
}

void MergeRows(const VYKBuffer& image, int firstRow, int rowCount, Vyk::SampleType type, std::byte* pixels)
{
    Vyk::SourceChannels from = Vyk::ViewChannels(*image.GetPixelData());
    const int sampleSize = Vyk::GetNumBitsOfSampleType(type) / 8;
    const int channels = image.GetNbColors();
    Vyk::TargetChannels to{type, channels, std::ptrdiff_t{image.GetWidth()} * channels * sampleSize, {}};
    for (std::size_t slot = 0; slot < from.channels.size(); ++slot)
    {
        // Empty slots take no room in the output, so gray with alpha is packed as two samples.
        if (!from.channels[slot]) continue;
        from.channels[slot] += firstRow * from.rowStride;
        to.channels[slot] = pixels;
        pixels += sampleSize;
    }
    Vyk::ConvertChannels(from, to, Vyk::OpaqueSample(to.type), image.GetWidth(), rowCount);
}
