#pragma once

#include <Vyk/Foundation/Geometry/Rect.h>
#include <Vyk/Foundation/Samples/SampleFormat.h>

#include <cstddef>

class VYKBuffer;

// The libraries that read and write image files take rows of interlaced pixels. The sample types may differ
// on both sides.

/// Rows with up to four samples of a pixel.
struct InterlacedRows
{
    const std::byte* pixels;
    Vyk::SampleType type;
    int samplesPerPixel;
    std::ptrdiff_t rowSize;
};

/// Gives each plane in the area its sample of the pixels. Samples without a plane are left out.
void SplitRows(const InterlacedRows& rows, VYKBuffer& image, const Vyk::Rect& area);

/// Writes whole rows of an image of any layout, without gaps and with the channels in the order of their
/// names: red, green, blue, alpha.
void MergeRows(const VYKBuffer& image, int firstRow, int rowCount, Vyk::SampleType type, std::byte* pixels);
