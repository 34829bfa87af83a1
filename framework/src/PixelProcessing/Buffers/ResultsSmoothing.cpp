/*
 * Smooths a processed image relative to a reference: it takes their difference, runs a median
 * filter over it and adds the filtered difference back to the reference. The second overload
 * filters the reference first and uses that copy as both the base and the subtrahend. The result
 * has been read completely before the output is written.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/PixelProcessing/Buffers/BufferArithmetic.h>
#include <Vyk/PixelProcessing/Buffers/ResultsSmoothing.h>
#include <Vyk/PixelProcessing/Buffers/WindowFilters.h>

#include "PixelProcessing/Buffers/Operands.h"

using namespace Vyk;

namespace
{

/// Adds differences of 16 bits to an image of 8 or 16.
bool AddImageMixedDepth(const ImageTools* tools, const VYKImage& image, const VYKImage& differences,
                        VYKImage* out)
{
    if (!HaveDepth(8, &image)) return AddImage(tools, &image, &differences, out);
    if (!Matches(out, &image) || !HaveSamePlanes(&image, out)) return false;
    return SwitchOnIntegerType(*out, [&]<class T>() {
        // The sum is formed in int, cut off at 0 even for signed output, and then limited to T. A
        // reference of 250 plus 10 gives 255 in 8 bits and 260 in 16; 5 minus 9 gives 0.
        const auto add = [](int sample, int difference, T& sum) {
            sum = Saturate<T>(std::max(sample + difference, 0));
        };
        return ForEachSampleOfPlanes<const std::uint8_t, const std::int16_t, T>(add, &image, &differences,
                                                                                out);
    });
}

}  // namespace

bool ResultsSmoothing(const ImageTools* tools, const VYKImage* reference, const VYKImage* result,
                      VYKImage* output, int medianSize)
{
    VYKImage difference, median;
    // Each step needs the one before it, and the output is written by the last alone, so an
    // earlier failure leaves it unchanged.
    return tools && HasPixels(reference) && CreateLike(*reference, kSampleType16s, difference) &&
           SubstractImage_To16s(tools, result, reference, &difference) &&
           CreateLike(*reference, kSampleType16s, median) &&
           MedianFilterImage(tools, &difference, &median, medianSize) &&
           AddImageMixedDepth(tools, *reference, median, output);
}

bool ResultsSmoothing(const ImageTools* tools, const VYKImage* reference, const VYKImage* result,
                      VYKImage* output, int referenceMedianSize, int medianSize)
{
    VYKImage median;
    return HasPixels(reference) && CreateLike(*reference, reference->GetSampleType(), median) &&
           MedianFilterImage(tools, reference, &median, referenceMedianSize) &&
           ResultsSmoothing(tools, &median, result, output, medianSize);
}
