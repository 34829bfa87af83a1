#pragma once

#include <Vyk/Foundation/Export.h>

#include <iosfwd>
#include <vector>

namespace Vyk
{

class PixelData;

/// What two images have in common.
struct VYK_API SpecsComparison
{
    SpecsComparison(const PixelData& first, const PixelData& second);

    bool bothValid;
    bool sameWidth;
    bool sameHeight;
    bool sameSize;
    bool sameLayout;
    bool samePlanarity;
    bool samePlanarLayout;
    bool sameType;
    bool sameStride;
    bool sameNumChannels;
    bool comparableWithDifferentLayoutAndSize;
    bool sameSpecs;
    bool sameSpecsAndStride;
};

/// Whether images of one type, layout and size hold equal samples, 32f within 0.001.
VYK_API bool ComparePixelDataBuffers(const PixelData& first, const PixelData& second);

/// Whether a plane equals a dump of its samples without gaps between the rows.
VYK_API bool ComparePixelDataChannel(const PixelData& pixelData, std::istream& expected, int channel);
VYK_API bool ComparePixelDataChannel(const PixelData& pixelData, const void* expected, int channel);

/// Whether the first image's samples, converted to the second's type, equal the second's in the channels that
/// both have. Samples meet in reading order: with different widths their places differ.
VYK_API bool ComparePixelDataBuffersWithDifferentLayoutAndSize(PixelData& first, PixelData& second);

/// Appends the coefficients of a 32f gray image row by row.
VYK_API bool PixelDataKernelToVector(const PixelData& kernel, std::vector<float>& coefficients);

}  // namespace Vyk
