/*
 * Smooths a plane of floats but keeps its edges: each pixel becomes a mean of its window, in which
 * neighbours count less the farther away they lie and the more their value differs.
 * ApplyBilateralFilter checks the arguments, then moves a WindowRows down the image in step with
 * the output rows. Each row is cut into blocks, for which BilateralFilter::Apply adds up one
 * neighbour position after another and divides at the end.
 */
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Core/Pixels/PixelDataChecks.h>
#include <Vyk/PixelProcessing/Filters/BilateralFilter.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/System/Vectorized.h"
#include "PixelProcessing/Filters/WindowRows.h"
#include "PixelProcessing/Overlap.h"
#include "PixelProcessing/PixelRows.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <numbers>

namespace Vyk
{

namespace
{

/// Two to the power of a number up to 0, within a few units of the last place. Unlike the function of the
/// standard library it works on many numbers at once.
[[gnu::always_inline]] inline float PowerOfTwo(float exponent)
{
    // So large that there is no room for a fraction, and that the lowest bits are the whole part.
    constexpr float rounder = 12582912.0f;
    // The negated bias of a float's exponent. A number that rounds to it gets exponent bits of 0,
    // so the power is exactly 0.
    constexpr std::int32_t smallest = -127;
    exponent = std::max(exponent, static_cast<float>(smallest));  // an infinite one would make no number
    const float shifted = exponent + rounder;
    const std::int32_t whole = std::bit_cast<std::int32_t>(shifted);
    // What rounding to the nearest whole number left over, from -0.5 to 0.5, the range the
    // polynomial has to cover. The parentheses matter: if the sum were regrouped, the rest would
    // vanish. For -2.25 the whole part is -2 and the rest -0.25.
    const float rest = exponent - (shifted - rounder);
    float power = 0.00111255073f;
    for (const float factor : {0.00966628268f, 0.0555740036f, 0.240223512f, 0.693142831f, 1.0f})
        power = power * rest + factor;
    // The shift pushes out the bits that come from rounder and leaves the whole part plus 127 as
    // the exponent. For -2.25 that is 125, which stands for 0.25, and 0.25 times about 0.841 gives
    // 0.210.
    return power * std::bit_cast<float>((whole - smallest) << 23);
}

/// Pixels that are worked on at a time, so that their sums stay in the cache.
constexpr int kBlock = 256;

// Running totals for a block of pixels; the result of pixel x is values[x] / weights[x].
struct Sums
{
    std::array<float, kBlock> weights;
    std::array<float, kBlock> values;
};

/// Adds one neighbour of each pixel.
VYK_VECTORIZED void AddNeighbours(const float* centers, const float* neighbours, float spatialWeight,
                                  float rangeFactor, Sums& sums, int count)
{
    for (int x = 0; x < count; ++x)
    {
        const float difference = centers[x] - neighbours[x];
        // The factor already holds the logarithm that turns a power of e into one of two. With a
        // rangeSigma of 10, a difference of 10 gives exp(-0.5), about 0.607.
        const float weight = PowerOfTwo(difference * difference * rangeFactor) * spatialWeight;
        sums.weights[x] += weight;
        sums.values[x] += weight * neighbours[x];
    }
}

class BilateralFilter
{
public:
    BilateralFilter(int radius, float spatialSigma, float rangeSigma)
        : radius_(radius), rangeFactor_(-0.5f / (rangeSigma * rangeSigma) * std::numbers::log2e_v<float>)
    {
        const float factor = -0.5f / (spatialSigma * spatialSigma);
        // Row by row, the order in which Apply reads them. They need not add up to 1, because
        // Apply divides by the sum of the weights it used. With radius 1 and sigma 1 the centre
        // has 1, its sides 0.607 and the corners 0.368.
        for (int y = -radius; y <= radius; ++y)
            for (int x = -radius; x <= radius; ++x)
                spatialWeights_.push_back(std::exp(static_cast<float>(x * x + y * y) * factor));
    }

    /// Makes the pixels of one row from column first on.
    void Apply(const WindowRows& window, int first, float* to, int count) const
    {
        // Starts from zero for each block, and count must not exceed kBlock.
        Sums sums{};
        const float* const* const rows = window.GetRows();
        // The rows of the window begin radius_ columns left of the image, so column first of the
        // image is found at first + radius_.
        const float* const centers = rows[radius_] + first + radius_;
        const float* weight = spatialWeights_.data();
        // The neighbours are the outer loops and the pixels the inner one, so that each call has
        // one spatial weight and runs straight along two rows.
        for (int y = 0; y <= 2 * radius_; ++y)
            for (int x = 0; x <= 2 * radius_; ++x)
                AddNeighbours(centers, rows[y] + first + x, *weight++, rangeFactor_, sums, count);
        // The centre differs from itself by 0 and adds a weight of 1, so with finite samples the
        // divisor is at least 1.
        for (int x = 0; x < count; ++x)
            to[x] = sums.values[x] / sums.weights[x];
    }

private:
    int radius_;
    float rangeFactor_;
    std::vector<float> spatialWeights_;
};

}  // namespace

bool ApplyBilateralFilter(const PixelData& input, PixelData& output, int kernelSize, float spatialSigma,
                          float rangeSigma, BordersManagementMode mode)
{
    using enum BordersManagementMode;
    constexpr const char* name = "Vyk::ApplyBilateralFilter";
    constexpr const char* worker = "`anonymous-namespace'::ApplyBilateralFilterT";
    if (input.SampleType() != kSampleType32f) return FailFmt("{}: unsupported input sample type", name);
    // An odd size gives the window a pixel in its middle.
    if (kernelSize < 1 || kernelSize > 11 || kernelSize % 2 == 0)
        return FailFmt("{}: invalid kernel size ({})", name, kernelSize);
    // Looks at the square, since that is what the filter divides by. A sigma of 1e-20 is refused
    // although it is not 0, as its square is below the smallest normal float. A negative sigma
    // acts like its positive counterpart.
    const auto canDivide = [](float sigma) { return sigma * sigma >= std::numeric_limits<float>::min(); };
    if (!canDivide(spatialSigma) || !canDivide(rangeSigma))
        return FailFmt("{}: invalid sigma ({}, {})", name, spatialSigma, rangeSigma);
    if (!CheckPixelDataValidAndSameSpecs(input, output, true))
        return FailFmt("{}: input and output are not compatibles", worker);
    const int width = input.Width(), height = input.Height();
    if (width < kernelSize || height < kernelSize)
        return FailFmt("{}: Image to small ({}x{}, kernelSize:{})", worker, width, height, kernelSize);
    if (input.SampleLayout() != kSampleLayoutY)
        return FailFmt("{}: Only one plan (Y) images supported", worker);
    // Neighbours are read from the input while results are written, so shared memory would mix
    // filtered samples into later windows.
    if (!AreApart(output, input)) return FailFmt("{}: In place process not supported", worker);

    const bool knowsBorder = mode == mirrorBorder || mode == replicateEdgesBorder || mode == zeroPadding;
    const int radius = kernelSize / 2;
    // With an unknown mode and a kernel of 5, an image 10 pixels wide gets columns 2 to 7, and the
    // border of the output stays as it was.
    const int margin = knowsBorder ? 0 : radius;  // where the window would leave the image
    const BilateralFilter filter(radius, spatialSigma, rangeSigma);
    WindowRows window(input, 0, {radius, radius, radius, radius}, knowsBorder ? mode : replicateEdgesBorder);
    for (int y = 0; y < height - margin; ++y)
    {
        // The window starts at row 0 and has to follow y through the skipped rows too, so the move
        // comes before the margin is tested.
        if (y > 0) window.MoveDown();
        if (y < margin) continue;
        const std::span<float> row = RowOf<float>(output, 0, y);
        // A width of 600 without a margin is done in blocks of 256, 256 and 88.
        for (int x = margin; x < width - margin; x += kBlock)
            filter.Apply(window, x, &row[x], std::min(kBlock, width - margin - x));
    }
    // An unknown mode is reported as a failure after the inner pixels have been written.
    return knowsBorder || FailFmt("{}: Could not handle this border management mode", worker);
}

}  // namespace Vyk
