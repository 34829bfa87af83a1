/*
 * Counts samples into histograms and derives figures from them, such as shares, percentiles,
 * extremes, means and peaks. Counting is delegated to the image tools, chosen by sample type. The
 * functions with 8u in their name expect 256 bins, one per grey level, from the caller. Sums are
 * kept in 64 bits because adding many 32-bit counts could overflow, and bin ranges given to
 * SumBins exclude their end.
 */
#include <Vyk/PixelProcessing/Buffers/Histograms.h>
#include <Vyk/PixelProcessing/ImageTools/ImageTools.h>

#include "Foundation/Log/FrameworkLog.h"
#include "PixelProcessing/Buffers/Operands.h"

#include <array>
#include <numeric>

using namespace Vyk;

namespace
{

constexpr int kLevels = 256;

template <class Count>
std::int64_t SumBins(const Count* histogram, int start, int end)
{
    return std::accumulate(histogram + start, histogram + end, std::int64_t{0});
}

}  // namespace

bool Histogram(const ImageTools* tools, const VYKBuffer* buffer, int binCount, unsigned int* histogram)
{
    if (!tools || !buffer || !histogram) return FailFmt("{}: Invalid arguments", __func__);
    const WorkArea area(*buffer);
    // The sample type T is deduced from the member function passed in, so the plane is read with
    // the type that function expects. The area's width counts interleaved samples one by one, so
    // they all go into the same bins.
    const auto count = [&]<class T>(bool (ImageTools::*operation)(const T*, int, int, int, unsigned int*, int)
                                        const) {
        const auto plane = area.Read<T>(*buffer);
        return HasPlanes(buffer) &&
               (tools->*operation)(plane.first, area.width, area.height, binCount, histogram, plane.step);
    };
    switch (buffer->GetSampleType())
    {
        case kSampleType8u: return count(&ImageTools::Histogram8u);
        case kSampleType16s: return count(&ImageTools::Histogram16s);
        default: return FailFmt("{}: Unsupported pixel size", __func__);
    }
}

bool HistogramBuffer(const ImageTools* tools, const VYKBuffer* buffer, unsigned int* histogram)
{
    if (!histogram) return FailFmt("{}: NULL histogram argument", __func__);
    return Histogram(tools, buffer, kLevels, histogram);
}

// The range is half open, so end may equal binCount and start == end yields 0. Bins 1, 2, 3, 4
// with start 1 and end 3 give 5 / 10 = 0.5. A histogram without counts gives 0 instead of a
// division by zero.
bool HistogramProportionInRange(const int* histogram, int binCount, int start, int end, float& proportion)
{
    if (!histogram) return FailFmt("{} - invalid null input histogram", __func__);
    if (binCount == 0) return FailFmt("{} - invalid histogram with 0 bin", __func__);
    if (start > end) return FailFmt("{} - invalid boundaries, start cannot be greater than end", __func__);
    if (start < 0 || end > binCount)
        return FailFmt("{} - invalid boundaries out of range [0, {}[", __func__, std::int64_t{binCount} + 1);
    const std::int64_t total = SumBins(histogram, 0, binCount);
    proportion =
        total == 0 ? 0 : static_cast<float>(SumBins(histogram, start, end)) / static_cast<float>(total);
    return true;
}

bool PercentOfPixelofGreyLevelOutOfBoundHistogram8u(const ImageTools* tools, const VYKBuffer* buffer, int low,
                                                    int high, int* percent)
{
    std::array<unsigned int, kLevels> histogram;
    if (!percent || low < 0 || low >= high || high >= kLevels - 1 ||
        !HistogramBuffer(tools, buffer, histogram.data()))
        return false;
    // The levels low and high themselves count as outside. With low 10 and high 20 the inside is
    // 11 to 19; if it holds 150 of 200 samples, the result is 50 * 100 / 200 = 25, rounded down.
    const std::int64_t total = SumBins(histogram.data(), 0, kLevels);
    if (total == 0) return false;
    *percent = static_cast<int>((total - SumBins(histogram.data(), low + 1, high)) * 100 / total);
    return true;
}

bool ComputeValueFromPercentThreshHistogram8u(const ImageTools* tools, const unsigned int* histogram,
                                              unsigned char* value, int percent, bool fromLow)
{
    if (!tools || !histogram || !value || percent < 0 || percent > 100) return false;
    // The walk starts at one end and stops at the level where the running count reaches the
    // threshold. Counts 10, 20, 70 at levels 0, 1, 2 with 25 percent from low give threshold 25,
    // sums 10 and 30, and so level 1. It cannot leave the bins, as the threshold is at most the
    // total. A threshold of 0 returns the starting end, 0 or 255.
    const std::int64_t threshold = SumBins(histogram, 0, kLevels) * percent / 100;
    int level = fromLow ? 0 : kLevels - 1;
    for (std::int64_t count = histogram[level]; count < threshold; count += histogram[level])
        level += fromLow ? 1 : -1;
    *value = static_cast<unsigned char>(level);
    return true;
}

bool MinHistogram8u(const ImageTools* tools, const unsigned int* histogram, unsigned char* level)
{
    if (!tools || !histogram || !level) return false;
    // The search stops at the last level even if that is empty, which also keeps the unsigned char
    // from wrapping. An empty histogram therefore gives 255 here and 0 from MaxHistogram8u, a
    // minimum above the maximum.
    for (*level = 0; *level < kLevels - 1 && histogram[*level] == 0;)
        ++*level;
    return true;
}

bool MaxHistogram8u(const ImageTools* tools, const unsigned int* histogram, unsigned char* level)
{
    if (!tools || !histogram || !level) return false;
    for (*level = kLevels - 1; *level > 0 && histogram[*level] == 0;)
        --*level;
    return true;
}

bool MinMaxHistogram8u(const ImageTools* tools, const unsigned int* histogram, unsigned char* min,
                       unsigned char* max)
{
    return max && MinHistogram8u(tools, histogram, min) && MaxHistogram8u(tools, histogram, max);
}

bool MeanHistogram8u(const ImageTools* tools, const unsigned int* histogram, unsigned char low,
                     unsigned char high, unsigned char* result)
{
    if (!tools || !histogram || !result || low > high) return false;
    std::int64_t sum = 0;
    // The counter is wider than unsigned char, so the loop ends when high is 255, and the products
    // are formed in 64 bits.
    for (std::int64_t level = low; level <= high; ++level)
        sum += level * histogram[level];
    const std::int64_t count = SumBins(histogram, low, high + 1);
    *result = static_cast<unsigned char>(count == 0 ? 0 : sum / count);
    return true;
}

bool MeanSqrHistogram8u(const ImageTools* tools, const unsigned int* histogram, unsigned char low,
                        unsigned char high, unsigned char* result)
{
    // PeakHistogram8u also checks the tools, the histogram and the order of low and high for this
    // function.
    unsigned char peak = 0;
    if (!result || !PeakHistogram8u(tools, histogram, low, high, &peak)) return false;
    // Measured from the peak, a single level cannot come out a little below itself.
    double offsets = 0, weights = 0;
    for (int level = low; level <= high; ++level)
    {
        // Each level is weighted by the fourth power of its count, so high bins dominate; doubles
        // are used because such powers exceed 64-bit integers. Equal counts at 10 and 12 have
        // their peak at 10, and 10 + 2 / 2 gives 11.
        const double square = static_cast<double>(histogram[level]) * histogram[level];
        offsets += (level - peak) * (square * square);
        weights += square * square;
    }
    *result = static_cast<unsigned char>(weights == 0 ? 0 : peak + offsets / weights);
    return true;
}

bool PeakHistogram8u(const ImageTools* tools, const unsigned int* histogram, unsigned char low,
                     unsigned char high, unsigned char* result)
{
    // Of equal counts the lowest level wins, so a range without counts gives low. Subtracting the
    // start of the histogram, not of the range, makes the result a grey level.
    if (!tools || !histogram || !result || low > high) return false;
    *result = static_cast<unsigned char>(std::max_element(histogram + low, histogram + high + 1) - histogram);
    return true;
}
