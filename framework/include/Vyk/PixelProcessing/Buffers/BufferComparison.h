#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>

class ImageTools;
class VYKBuffer;
class VYKImage;

struct CompareParameters
{
    std::uint32_t nbHistogramValues;  ///< at most 10 are reported
    std::uint32_t nbWorstPixels;      ///< likewise
    std::uint32_t thresholdFactor;    ///< of the root mean square
};

/// The first three are means over the planes. In the lists a difference is the sum over a pixel's channels,
/// and the largest comes first.
struct CompareResults
{
    struct Pixel
    {
        std::int32_t x;
        std::int32_t y;
        std::int32_t value;
    };
    struct Bin
    {
        std::int32_t value;
        std::uint32_t count;
    };

    float rms;
    float percentDifferent;
    float percentAboveThreshold;
    std::uint32_t nbWorstPixels;
    std::uint32_t nbHistogramValues;
    Pixel worstPixels[10];
    Bin histogram[10];
};

VYK_API bool CompareDefaultParameters(CompareParameters* parameters);

// Measure the absolute difference of operands that AbsoluteDifferenceBuffer takes. The difference and the
// parameters may be null. A failure leaves the results as they were.

/// Of the first plane. The root mean square is cut to a whole number before it becomes the threshold.
VYK_API bool CompareBuffer(const ImageTools* tools, const VYKBuffer* a, const VYKBuffer* b,
                           VYKBuffer* difference, const CompareParameters* parameters,
                           CompareResults* results);
VYK_API bool CompareImage(const ImageTools* tools, const VYKImage* a, const VYKImage* b, VYKImage* difference,
                          const CompareParameters* parameters, CompareResults* results);
