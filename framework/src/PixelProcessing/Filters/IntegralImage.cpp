/*
 * Computes the integral image of a single-channel float image: an output sample is the sum of the
 * input samples above and to the left of it. Both public functions forward to ComputeIntegral and
 * differ in the name their error messages carry. ComputeIntegral checks the images, clears the
 * first output row and has SumRows work from top to bottom, since a call starts from the last row
 * that the call before it wrote.
 */
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Filters/IntegralImage.h>

#include "Foundation/Log/FrameworkLog.h"
#include "PixelProcessing/Overlap.h"
#include "PixelProcessing/PixelRows.h"

#include <algorithm>
#include <array>

namespace Vyk
{

namespace
{

/// Makes so many rows from y on. Each sum waits for the one before it, so rows side by side cost little more
/// than one.
template <int count>
void SumRows(const PixelData& input, PixelData& output, int y)
{
    std::array<const float*, count> from;
    std::array<float*, count> to;
    std::array<float, count> sums{};
    for (int i = 0; i < count; ++i)
    {
        // Output rows lie one lower than input rows. Once the leading 0 is written the pointer
        // moves on, so x stands for input column x and output column x + 1.
        from[i] = RowOf<float>(input, 0, y + i).data();
        to[i] = RowOf<float>(output, 0, y + 1 + i).data();
        *to[i]++ = 0;
    }
    const float* above = RowOf<float>(output, 0, y).data() + 1;
    for (std::ptrdiff_t x = 0; x < input.Width(); ++x)
    {
        float total = above[x];
        // Evaluated from right to left: the sample joins its row's running sum, which joins the
        // column's total. Input rows 1 2 and 3 4 under a row of zeros give 0 1 3 and 0 4 10.
        for (int i = 0; i < count; ++i)
            to[i][x] = total += sums[i] += from[i][x];
    }
}

bool ComputeIntegral(const PixelData& input, PixelData& output, const char* function)
{
    if (input.IsInvalid() || output.IsInvalid()) return FailFmt("{}: Got invalid images.", function);
    if (input.SampleLayout() != kSampleLayoutY || output.SampleLayout() != kSampleLayoutY)
        return FailFmt("{}: Only single channel images are supported.", function);
    if (input.SampleType() != kSampleType32f || output.SampleType() != kSampleType32f)
        return FailFmt("{}: only float images are supported.", function);
    if (output.Width() - 1 != input.Width())
        return FailFmt("{}: output's width must be greater (by 1 pixel) than input's.", function);
    if (output.Height() - 1 != input.Height())
        return FailFmt("{}: output's height must be greater (by 1 pixel) than input's.", function);
    if (!AreApart(output, input)) return FailFmt("{}: input and output overlap.", function);

    std::ranges::fill(RowOf<float>(output, 0, 0), 0.0f);
    int y = 0;
    // A height of 10 gives blocks at 0 and 4, then rows 8 and 9 one by one.
    for (; y + 4 <= input.Height(); y += 4)
        SumRows<4>(input, output, y);
    for (; y < input.Height(); ++y)
        SumRows<1>(input, output, y);
    return true;
}

}  // namespace

bool ip_ipp::ComputeIntegralImage(const PixelData& input, PixelData& output)
{
    return ComputeIntegral(input, output, "Vyk::ip_ipp::ComputeIntegralImage");
}

bool ip_cpp::ComputeIntegralImage(const PixelData& input, PixelData& output)
{
    return ComputeIntegral(input, output, "Vyk::ip_cpp::ComputeIntegralImage");
}

}  // namespace Vyk
