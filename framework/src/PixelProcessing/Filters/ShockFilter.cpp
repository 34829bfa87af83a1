/*
 * Sharpens a gray float image with a shock filter, and computes the sign of its Laplacian and the
 * norm of its gradient. All three look at a pixel and its four direct neighbours: ApplyToCrosses
 * moves a window of three rows down the image and ApplyToRow applies a formula to each cross. The
 * formulas are Slope and LaplacianSign, which the shock filter combines, with a separate rule for
 * the outermost pixels.
 */
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Core/Pixels/PixelDataChecks.h>
#include <Vyk/PixelProcessing/Filters/ShockFilter.h>
#include <Vyk/PixelProcessing/Operations/PixelCopy.h>

#include "Foundation/Log/FrameworkLog.h"
#include "PixelProcessing/Filters/Differences.h"
#include "PixelProcessing/Filters/WindowRows.h"
#include "PixelProcessing/Overlap.h"
#include "PixelProcessing/PixelRows.h"

#include <cmath>

namespace Vyk
{

namespace
{

/// A pixel and its direct neighbours. Beyond the edge of the image lies the pixel itself.
struct Cross
{
    // ApplyToRow fills these by position, so their order matters.
    float above, left, center, right, below;
};

[[gnu::always_inline]] inline float SquareOfFlatter(float before, float center, float after)
{
    // Takes the smaller of the two steps, squared: for 1, 3, 10 the squares are 4 and 49, and 4 is
    // returned. A jump on one side alone thus does not count.
    const float next = (after - center) * (after - center), last = (center - before) * (center - before);
    return next < last ? next : last;
}

// Objects, since loops cannot take in what they only know by its address.

constexpr auto Slope = [](const Cross& c) {
    // Where a neighbour is missing, the pixel stands in for it and the difference is 0, so that
    // direction adds nothing. In a corner the slope is 0.
    return std::sqrt(SquareOfFlatter(c.above, c.center, c.below) +
                     SquareOfFlatter(c.left, c.center, c.right));
};

constexpr auto LaplacianSign = [](const Cross& c) {
    const float twice = c.center + c.center;
    const float laplacian = (c.above + c.below - twice) + (c.left + c.right - twice);
    // Gives 1 in a dip, -1 on a peak and 0 where it is flat: a 5 among four 4s has the Laplacian
    // -4 and yields -1. If a value is not a number, both comparisons fail and the result is 0.
    return static_cast<float>(laplacian > 0) - static_cast<float>(laplacian < 0);
};

template <class Formula>
VYK_VECTORIZED void ApplyToRow(const float* above, const float* row, const float* below, float* to,
                               std::ptrdiff_t count, Formula formula)
{
    // The pointers begin one sample left of the first pixel, so x + 1 is the centre.
    for (std::ptrdiff_t x = 0; x < count; ++x)
        to[x] = formula(Cross{above[x + 1], row[x], row[x + 1], row[x + 2], below[x + 1]});
}

/// Writes formula(cross) for each pixel, also into the input itself. On the outermost pixels, which lack
/// neighbours, edgeFormula holds.
template <class Formula, class EdgeFormula>
void ApplyToCrosses(const PixelData& input, PixelData& output, const Formula& formula,
                    const EdgeFormula& edgeFormula)
{
    const int last = input.Width() - 1;
    // Writing into the input relies on the window keeping the rows as they were read, as row y + 1
    // still needs the old values of row y.
    WindowRows window(input, 0, {1, 1, 1, 1}, BordersManagementMode::replicateEdgesBorder);
    for (int y = 0; y < input.Height(); ++y)
    {
        if (y > 0) window.MoveDown();
        const float* const* const rows = window.GetRows();
        float* const to = RowOf<float>(output, 0, y).data();
        const auto apply = [&](int first, int count, const auto& rule) {
            ApplyToRow(rows[0] + first, rows[1] + first, rows[2] + first, to + first, count, rule);
        };
        if (y == 0 || y == input.Height() - 1)
            apply(0, last + 1, edgeFormula);
        else
        {
            apply(0, 1, edgeFormula);
            // With a width of 2 the count is 0, and both pixels are edges.
            apply(1, last - 1, formula);
            apply(last, 1, edgeFormula);
        }
    }
}

bool IsGrayFloat(const PixelData& pixels)
{
    return pixels.SampleType() == kSampleType32f && pixels.SampleLayout() == kSampleLayoutY;
}

}  // namespace

bool ApplyShockFilter(const PixelData& input, PixelData& output, int passes, float step, float)
{
    constexpr const char* name = "Vyk::ApplyShockFilter";
    if (input.Width() < 2 || input.Height() < 2)
        return FailFmt("{}: Image to small ({}x{})", name, input.Width(), input.Height());
    if (input.SampleType() != kSampleType32f || output.SampleType() != kSampleType32f)
        return FailFmt("{}: Only float images supported", name);
    if (input.SampleLayout() != kSampleLayoutY || output.SampleLayout() != kSampleLayoutY)
        return FailFmt("{}: Only one plan (Y) images supported", name);
    if (!CheckPixelDataValidAndSameSpecs(input, output, false))
        return FailFmt("{}: Input/Output are incompatible", name);
    // The passes work on the output alone, so it has to start as the input. With 0 passes it stays
    // a plain copy.
    if (!ip_ipp::CopyPixelData(input, output)) return FailFmt("{}: Cannot copy input to output", name);

    // Each pass builds on the result of the one before. A pixel sinks by step times its slope
    // where the Laplacian is positive and rises where it is negative, which steepens edges between
    // dark and bright. The outermost pixels keep their values.
    for (int pass = 0; pass < passes; ++pass)
        ApplyToCrosses(
            output, output,
            [step](const Cross& cross) { return cross.center - step * LaplacianSign(cross) * Slope(cross); },
            [](const Cross& cross) { return cross.center; });
    return true;
}

bool ComputeLaplacianSign(const PixelData& input, PixelData& output)
{
    constexpr const char* name = "Vyk::ComputeLaplacianSign";
    if (!CheckInputAndOutput(input, output)) return FailFmt("{}: incompatible types", name);
    if (!CheckLaplacians(input, output, output) || !IsGrayFloat(output))
        return FailFmt("{}: Error while computing laplacians", name);
    // The outermost pixels become 0, the same as in flat areas.
    ApplyToCrosses(input, output, LaplacianSign, [](const Cross&) { return 0.0f; });
    return true;
}

bool ComputeNormXY(const PixelData& input, PixelData& output)
{
    using enum SpatialDirection;
    constexpr auto border = BordersManagementMode::replicateEdgesBorder;
    // The output may be the input itself, but must not overlap it in part.
    if (!CheckGradient(right, border, input, output) || !CheckGradient(bottom, border, input, output) ||
        !IsGrayFloat(output) || GetPlacement(output, input) > Placement::Same)
        return FailFmt("{}: Error while computing Gradients", "Vyk::ComputeNormXY");
    // The same formula holds at the edges, where it uses just the directions that have both
    // neighbours.
    ApplyToCrosses(input, output, Slope, Slope);
    return true;
}

}  // namespace Vyk
