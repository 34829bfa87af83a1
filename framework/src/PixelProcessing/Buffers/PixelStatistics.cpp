/*
 * Measures the samples of one buffer, or of two buffers at the same places: counts in a range,
 * histogram, extremes, mean, variance and covariance. The histogram is left to HistogramBuffer;
 * the others check their operands, take a WorkArea from the first buffer and either hand its rows
 * to ImageTools or fold the samples with Reduce. They read plane 0 alone, so an image with several
 * planes has to be passed plane by plane. In an interlaced buffer the samples of all channels
 * count together.
 */
#include <Vyk/PixelProcessing/Buffers/Histograms.h>
#include <Vyk/PixelProcessing/Buffers/PixelStatistics.h>
#include <Vyk/PixelProcessing/ImageTools/ImageTools.h>

#include "Foundation/Log/FrameworkLog.h"
#include "PixelProcessing/Buffers/Operands.h"

#include <array>
#include <functional>

using namespace Vyk;

namespace
{

// Folds one row into a running value. The start value fixes T, so a fold that starts with 0 runs
// in int whatever the type of the samples, and a width of 0 returns the start value unchanged.
template <class T, class Operation, class... Samples>
VYK_VECTORIZED T ReduceRow(T result, int width, Operation operation, const Samples*... rows)
{
    for (std::ptrdiff_t x = 0; x < width; ++x)
        result = operation(result, rows[x]...);
    return result;
}

/// Makes result = operation(result, samples...) for each place.
template <class T, class Operation, class... Planes>
T Reduce(T result, const WorkArea& area, const Operation& operation, const Planes&... planes)
{
    for (int y = 0; y < area.height; ++y)
        result = ReduceRow(result, area.width, operation, planes.GetRow(y, area.width)...);
    return result;
}

// Finds the extreme and packs it into 32 bits. An 8-bit level is repeated in four bytes, so 200
// becomes 0xC8C8C8C8. A 16-bit level is doubled in both halves, so 1000 becomes 0x07D007D0. Levels
// are first limited to 0 to 32767, whose double, 65534, still fits into a half; negative extremes
// therefore come out as 0.
template <class IsBetter>
bool FindExtreme(const ImageTools* tools, const VYKBuffer* buffer, VYKPixelGeneric* result, IsBetter isBetter)
{
    if (!tools || !HasPixels(buffer) || !result) return false;
    const WorkArea area(*buffer);
    return SwitchOnIntegerType(*buffer, [&]<class T>() {
        const auto plane = area.Read<T>(*buffer);
        // The fold starts with the first sample of the area, which exists because HasPixels has
        // passed.
        const T extreme = Reduce(
            *plane.first, area, [=](T best, T sample) { return isBetter(sample, best) ? sample : best; },
            plane);
        *result = std::clamp<int>(extreme, 0, 32767) * (sizeof(T) == 1 ? 0x01010101u : 0x00020002u);
        return true;
    });
}

template <class T>
bool GetMean(const ImageTools* tools, float (ImageTools::*operation)(const T*, int, int, int) const,
             const VYKBuffer* buffer, float* mean)
{
    if (!tools || !HasPixels(buffer) || !mean) return false;
    const WorkArea area(*buffer);
    const auto plane = area.Read<T>(*buffer);
    *mean = (tools->*operation)(plane.first, area.width, area.height, plane.step);
    return true;
}

/// Exact.
struct ProductSums
{
    // A product of two 16-bit samples can reach 65535 * 65535 = 4294836225, more than a 32-bit int
    // holds. Add therefore takes its arguments as 64-bit numbers before it multiplies them.
    std::int64_t a = 0, b = 0, products = 0;

    ProductSums Add(std::int64_t x, std::int64_t y) const { return {a + x, b + y, products + x * y}; }
};

}  // namespace

// Both bounds belong to the range: from 10 to 20, a sample of 20 counts. The 16-bit samples are
// compared as int, so an unsigned 60000 stays 60000.
bool CountPixelsInRangeBuffer(const ImageTools* tools, const VYKBuffer* buffer, int low, int high,
                              unsigned int* count)
{
    if (!tools || !HasPixels(buffer) || !count || low > high) return false;
    const WorkArea area(*buffer);
    return SwitchOnIntegerType(*buffer, [&]<class T>() {
        const auto plane = area.Read<T>(*buffer);
        int found = 0;
        if constexpr (sizeof(T) == 1)
            found = tools->CountPixelsInRange8u(plane.first, area.width, area.height, low, high, plane.step);
        else
            found = Reduce(
                0, area, [=](int sum, int sample) { return sum + (sample >= low && sample <= high); }, plane);
        // A negative number from the tool means failure, and the caller's count then keeps its old
        // value.
        if (found >= 0) *count = found;
        return found >= 0;
    });
}

bool HistogrammeBuffer8u(const ImageTools* tools, const VYKBuffer* buffer, unsigned int* histogram)
{
    // The counts are collected here first, so the caller's 256 entries stay untouched when
    // HistogramBuffer fails.
    std::array<unsigned int, 256> counts{};
    if (!tools || !buffer || !histogram || !HistogramBuffer(tools, buffer, counts.data())) return false;
    std::ranges::copy(counts, histogram);
    return true;
}

bool MaxPixelsBuffer(const ImageTools* tools, const VYKBuffer* buffer, VYKPixelGeneric* max)
{
    return FindExtreme(tools, buffer, max, std::greater());
}

bool MinPixelsBuffer(const ImageTools* tools, const VYKBuffer* buffer, VYKPixelGeneric* min)
{
    return FindExtreme(tools, buffer, min, std::less());
}

bool MeanPixelsBuffer8u(const ImageTools* tools, const VYKBuffer* buffer, float* mean)
{
    return GetMean(tools, &ImageTools::MeanPixels8u, buffer, mean);
}

bool MeanPixelsBuffer(const ImageTools* tools, const VYKBuffer* buffer, float* mean)
{
    // HaveDepth is also false for a null buffer, so the pointer is tested again before the next
    // statement uses it.
    if (HaveDepth(8, buffer)) return MeanPixelsBuffer8u(tools, buffer, mean);
    return buffer && GetToolsType(*buffer) == kSampleType16s &&
           GetMean(tools, &ImageTools::MeanPixels16s, buffer, mean);
}

bool MeanVariancePixelsBuffer(const ImageTools* tools, const VYKBuffer* buffer, float* mean, float* variance)
{
    constexpr const char* name = "MeanVariancePixelsBuffer";
    if (!tools || !buffer || !mean || !variance)
        return FailFmt("{}: Invalid input argument. NULL pointer.", name);
    if (buffer->GetSize().Min() < 1) return FailFmt("{}: Invalid image size", name);
    const WorkArea area(*buffer);
    const auto measure = [&]<class T>(bool (ImageTools::*operation)(const T*, int, int, float&, float&, int)
                                          const) {
        // This only works out an address. HasPlanes stands before the tool in the condition, so no
        // sample is read from a buffer without planes.
        const auto plane = area.Read<T>(*buffer);
        return (HasPlanes(buffer) &&
                (tools->*operation)(plane.first, area.width, area.height, *mean, *variance, plane.step)) ||
               FailFmt("{}: Failed to compute mean and variance.", name);
    };
    switch (buffer->GetSampleType())
    {
        case kSampleType8u: return measure(&ImageTools::MeanVariancePixels8u);
        case kSampleType16s: return measure(&ImageTools::MeanVariancePixels16s);
        case kSampleType32f: return measure(&ImageTools::MeanVariancePixels32f);
        // Unsigned 16-bit samples end here too, although MeanPixelsBuffer accepts them.
        default: return FailFmt("{}: Unsupported input pixel type", name);
    }
}

bool CovarianceSquarePixelsBuffer(const ImageTools* tools, const VYKBuffer* a, const VYKBuffer* b,
                                  float* meanA, float* meanB, float* covariance)
{
    if (!tools || !Matches(b, a) || !meanA || !meanB || !covariance) return false;
    const WorkArea area(*a);
    ProductSums sums;
    // Both buffers need the same depth but may differ in sign; otherwise nothing is summed and the
    // outputs stay as they were.
    const bool isSummed = SwitchOnIntegerTypes(*a, *b, [&]<class A, class B>() {
        const auto add = [](ProductSums before, A x, B y) { return before.Add(x, y); };
        sums = Reduce(sums, area, add, area.Read<A>(*a), area.Read<B>(*b));
        return true;
    });
    if (!isSummed) return false;
    // The covariance is the mean product less the product of the means. For a = {1, 3} and b = {2,
    // 6} the sums are 4, 8 and 20, which gives 10 - 2 * 4 = 2. The sums stay exact up to this
    // division.
    const auto mean = [&](std::int64_t sum) {
        return static_cast<double>(sum) / (static_cast<double>(area.width) * area.height);
    };
    *meanA = static_cast<float>(mean(sums.a));
    *meanB = static_cast<float>(mean(sums.b));
    *covariance = static_cast<float>(mean(sums.products) - mean(sums.a) * mean(sums.b));
    return true;
}
