/*
 * Halves or doubles the size of planar images, one output row at a time. Both public functions
 * check sample types first, then let Check compare the two images, and only then run typed loops
 * chosen by the input's sample type. DownSample2x2ByMean writes float means of 2x2 blocks, with
 * smaller blocks at odd edges. UpSample2x2 keeps the sample type and repeats each input sample.
 * Both return false after a failed check, before any output row is written.
 */
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Resize/TwoByTwoSampling.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Math/DivideUp.h"
#include "Foundation/Samples/SampleDispatch.h"
#include "PixelProcessing/Overlap.h"
#include "PixelProcessing/PixelRows.h"

#include <algorithm>

namespace Vyk
{

namespace
{

bool IsSampledType(SampleType type)
{
    return type == kSampleType8u || type == kSampleType16s || type == kSampleType32f;
}

// Callers pass the same two images twice: as input and output, and again ordered by size, so one
// size rule serves both directions. sizeMessage must have one placeholder, for the function's
// name.
bool Check(const PixelData& input, const PixelData& output, const PixelData& larger, const PixelData& smaller,
           const char* sizeMessage, const char* function)
{
    if (input.IsInvalid() || output.IsInvalid()) return FailFmt("{}: invalid PixelData", function);
    if (!input.IsPlanar() || !output.IsPlanar()) return FailFmt("{}: interlaced unsupported", function);
    if (input.SampleLayout() != output.SampleLayout())
        return FailFmt("{}: input SampleLayout differs from Output SampleLayout ", function);
    // Odd sizes round up: a larger image 5 wide belongs to a smaller one 3 wide, whose last column
    // covers a single column.
    if (DivideUp(larger.Width(), 2) != smaller.Width() || DivideUp(larger.Height(), 2) != smaller.Height())
        return FailFmt(sizeMessage, function);
    return AreApart(output, input) || FailFmt("{}: input and output overlap", function);
}

/// The sums run in this order, so that equal inputs give equal bits everywhere.
template <class T>
void AverageRows(std::span<const T> upper, std::span<const T> lower, std::span<float> means)
{
    // With samples 1, 2 above 3, 6 the mean is 12 * 0.25 = 3. Integer samples become floats before
    // they are added, so the sum can't overflow their type.
    const std::size_t pairs = upper.size() / 2;
    for (std::size_t x = 0; x < pairs; ++x)
        means[x] = (static_cast<float>(upper[2 * x]) + static_cast<float>(upper[2 * x + 1]) +
                    static_cast<float>(lower[2 * x]) + static_cast<float>(lower[2 * x + 1])) *
                   0.25f;
    // An odd width leaves one column without a neighbour. Its mean is over two samples, so the
    // weight is 0.5 and the edge doesn't darken.
    if (upper.size() % 2 != 0)
        means[pairs] = (static_cast<float>(lower.back()) + static_cast<float>(upper.back())) * 0.5f;
}

// Serves the last row of an image of odd height, which has no row below. A pair has weight 0.5,
// and the corner left by an odd width is copied as it is.
template <class T>
void AverageLastRow(std::span<const T> row, std::span<float> means)
{
    const std::size_t pairs = row.size() / 2;
    for (std::size_t x = 0; x < pairs; ++x)
        means[x] = (static_cast<float>(row[2 * x + 1]) + static_cast<float>(row[2 * x])) * 0.5f;
    if (row.size() % 2 != 0) means[pairs] = static_cast<float>(row.back());
}

}  // namespace

bool DownSample2x2ByMean(const PixelData& input, PixelData& output)
{
    if (output.SampleType() != kSampleType32f)
        return FailFmt("{}: Output sample type must be float ", "Vyk::DownSample2x2ByMean");
    if (!IsSampledType(input.SampleType()))
        return FailFmt("{}: Unsupported input pixel type", "Vyk::DownSample2x2ByMean");
    if (!Check(input, output, input, output, "{}: input dimensions are not twice of output ones ",
               "Vyk::DownSample_T"))
        return false;

    return SwitchOnExplicitType<kSampleType8u, kSampleType16s, kSampleType32f>(
        input.SampleType(), [&]<class T>() {
            return ForEachRow<float>(
                [&](int plane, int y, auto means) {
                    const std::span<const T> upper = RowOf<T>(input, plane, 2 * y);
                    // In an input of height 5, output row 2 starts at input row 4, and row 5
                    // doesn't exist, so the row is averaged alone.
                    if (2 * y + 1 < input.Height())
                        AverageRows<T>(upper, RowOf<T>(input, plane, 2 * y + 1), means);
                    else
                        AverageLastRow<T>(upper, means);
                    return true;
                },
                output);
        });
}

bool UpSample2x2(const PixelData& input, PixelData& output)
{
    if (output.SampleType() != input.SampleType())
        return FailFmt("{}: Output sample type must be the same as input ", "Vyk::UpSample2x2");
    if (!IsSampledType(input.SampleType())) return FailFmt("{}: Unssupported pixel type", "Vyk::UpSample2x2");
    if (!Check(input, output, output, input, "{}: output dimensions are not twice of input ones ",
               "`anonymous-namespace'::UpSample2x2_T"))
        return false;

    return SwitchOnExplicitType<kSampleType8u, kSampleType16s, kSampleType32f>(
        input.SampleType(), [&]<class T>() {
            return ForEachRow<T>(
                [&](int plane, int y, auto row) {
                    // Halving the output position finds the source: output rows 4 and 5 both read
                    // input row 2. With an odd output size the last source row or column is used
                    // just once.
                    const std::span<const T> from = RowOf<T>(input, plane, y / 2);
                    for (std::size_t x = 0; x < row.size(); ++x)
                        row[x] = from[x / 2];
                    return true;
                },
                output);
        });
}

}  // namespace Vyk
