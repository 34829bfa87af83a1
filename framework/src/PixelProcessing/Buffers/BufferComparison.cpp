/*
 * Measures how much two images differ. The absolute difference goes into the caller's buffer or a
 * temporary one, and Summarize derives all results from that buffer alone. MeasurePlanes computes
 * averages from one histogram per plane, while ListLargest adds up the channels of each pixel to
 * find the worst pixels and the largest sums. CompareBuffer looks at the first channel buffer only
 * and cuts the root mean square to a whole number before applying the threshold factor;
 * CompareImage covers the planes of the whole image and keeps the fraction.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/PixelProcessing/Buffers/BufferArithmetic.h>
#include <Vyk/PixelProcessing/Buffers/BufferComparison.h>

#include "PixelProcessing/Buffers/Operands.h"

#include <cmath>
#include <numeric>
#include <vector>

using namespace Vyk;

namespace
{

constexpr CompareParameters kDefaults{10, 10, 4};
// Caps both result lists, whatever number the caller's parameters ask for.
constexpr std::uint32_t kMostEntries = 10;

/// How often each difference occurs.
using Histogram = std::vector<std::uint64_t>;

// T has to be unsigned, because samples serve directly as histogram indices. The difference is
// held by reference and must outlive the object.
template <class T>
class Comparison
{
public:
    Comparison(const VYKBuffer& difference, const CompareParameters& parameters)
        : difference_(difference), area_(difference), parameters_(parameters)
    {
    }

    // Each figure is computed per plane and then averaged. Planes with root mean squares of 3 and
    // 5 therefore give 4, not the 4.12 that pooling their squares would give.
    void MeasurePlanes(bool cutsRms, CompareResults& results) const
    {
        float rmsSum = 0, differentSum = 0, aboveSum = 0;
        // Starting with a double keeps the product of width and height from overflowing an int.
        const double count = double{1} * area_.width * area_.height;
        for (int plane = 0; plane < difference_.GetNbChannels(); ++plane)
        {
            Histogram histogram(kLevels);
            ForEachSample(
                area_.width, area_.height, [&](T sample) { ++histogram[sample]; },
                area_.Read<T>(difference_, plane));
            // Squares are summed per level, weighted by how often it occurs, so the samples need
            // not be visited again.
            double squares = 0;
            for (std::size_t level = 0; level < kLevels; ++level)
                squares += double{1} * level * level * histogram[level];
            const auto percentAbove = [&](float threshold) {
                // Counting starts at the level after the truncated threshold: 2.5 gives last = 2
                // and counts from 3 upwards. Capping at the highest level keeps the start iterator
                // from passing the end, so a huge threshold yields 0 percent.
                const auto last = static_cast<std::size_t>(std::min<float>(threshold, kLevels - 1));
                return static_cast<float>(
                    100 * std::accumulate(histogram.begin() + last + 1, histogram.end(), 0.0) / count);
            };
            const auto rms = static_cast<float>(std::sqrt(squares / count));
            rmsSum += rms;
            differentSum += percentAbove(0);
            // The threshold follows the plane's own error. With rms 2.7 and a factor of 4, the cut
            // form gives 8 and counts levels from 9, the other gives 10.8 and counts from 11.
            aboveSum += percentAbove((cutsRms ? std::trunc(rms) : rms) * parameters_.thresholdFactor);
        }
        const auto planeCount = static_cast<float>(difference_.GetNbChannels());
        results.rms = rmsSum / planeCount;
        results.percentDifferent = differentSum / planeCount;
        results.percentAboveThreshold = aboveSum / planeCount;
    }

    void ListLargest(CompareResults& results) const
    {
        const Rect rect = difference_.GetValidRect();
        // Indexed by the sum over a pixel's channels. Three byte channels reach at most 765, which
        // fits the 768 slots.
        Histogram histogram(kLevels * difference_.GetNbColors());
        std::vector<CompareResults::Pixel> worst;
        std::vector<int> sums(rect.GetWidth());
        for (int y = 0; y < rect.GetHeight(); ++y)
        {
            SumChannels(y, sums);
            for (int x = 0; x < rect.GetWidth(); ++x)
            {
                ++histogram[sums[x]];
                // Pixels without a difference are not ranked, so equal images give an empty list.
                // Adding the rectangle's origin turns positions within the area into positions
                // within the buffer.
                if (sums[x] > 0) Rank({rect.GetX() + x, rect.GetY() + y, sums[x]}, worst);
            }
        }
        results.nbWorstPixels = static_cast<std::uint32_t>(worst.size());
        std::ranges::copy(worst, results.worstPixels);

        std::uint32_t& count = results.nbHistogramValues = 0;
        // Walks from the largest possible sum downwards and skips sums that do not occur. Zero is
        // included, so with few distinct sums the last entry tells how many pixels are equal.
        for (auto value = std::ssize(histogram);
             value-- > 0 && count < std::min(parameters_.nbHistogramValues, kMostEntries);)
            if (histogram[value] > 0)
                results.histogram[count++] = {static_cast<std::int32_t>(value),
                                              static_cast<std::uint32_t>(histogram[value])};
    }

private:
    static constexpr std::size_t kLevels = std::size_t{1} << 8 * sizeof(T);

    // Handles planar and interlaced storage alike: the outer loop visits the planes, the inner
    // ones step over the channels stored within a row.
    void SumChannels(int y, std::vector<int>& sums) const
    {
        std::ranges::fill(sums, 0);
        const int channels = difference_.GetNbInterlacingChannels();
        for (int plane = 0; plane < difference_.GetNbChannels(); ++plane)
        {
            const T* const row = area_.Read<T>(difference_, plane).GetRow(y, area_.width);
            for (int channel = 0; channel < channels; ++channel)
                for (std::size_t x = 0; x < sums.size(); ++x)
                    sums[x] += row[x * channels + channel];
        }
    }

    /// Among equals the earlier pixel ranks first.
    void Rank(const CompareResults::Pixel& pixel, std::vector<CompareResults::Pixel>& worst) const
    {
        // The list stays sorted from largest to smallest. Once full, it gives up its last entry
        // only for a strictly larger value; when no entries are wanted, it is full while empty and
        // nothing is added.
        if (worst.size() == std::min(parameters_.nbWorstPixels, kMostEntries))
        {
            if (worst.empty() || pixel.value <= worst.back().value) return;
            worst.pop_back();
        }
        // The upper bound lies behind equal values: a 7 joins 9, 7, 7, 3 just before the 3.
        worst.insert(
            std::ranges::upper_bound(worst, pixel.value, std::greater(), &CompareResults::Pixel::value),
            pixel);
    }

    const VYKBuffer& difference_;
    WorkArea area_;
    CompareParameters parameters_;
};

/// Where the model has pixels.
bool Summarize(VYKBuffer difference, const VYKBuffer& model, const CompareParameters* parameters,
               bool cutsRms, CompareResults& results)
{
    // The buffer was passed by value, so the caller's description keeps its own rectangle.
    difference.SetVirtualFullResRect(model.GetValidRect());
    const auto run = [&]<class T>(T) {
        const Comparison<T> comparison(difference, parameters ? *parameters : kDefaults);
        comparison.MeasurePlanes(cutsRms, results);
        comparison.ListLargest(results);
        return true;
    };
    // Reading 16-bit differences as unsigned keeps the histogram indices from being negative.
    return HaveDepth(8, &difference) ? run(std::uint8_t{}) : run(std::uint16_t{});
}

}  // namespace

bool CompareDefaultParameters(CompareParameters* parameters)
{
    if (parameters) *parameters = kDefaults;
    return parameters != nullptr;
}

bool CompareBuffer(const ImageTools* tools, const VYKBuffer* a, const VYKBuffer* b, VYKBuffer* difference,
                   const CompareParameters* parameters, CompareResults* results)
{
    // Declared at function level because difference may point to it until the summary is done.
    VYKImage own;
    if (!results || !HasPixels(a) ||
        (!difference && !CreateLike(GetChannelBuffer(*a, 0), a->GetSampleType(), own)))
        return false;
    if (!difference) difference = &own;
    return AbsoluteDifferenceBuffer(tools, a, b, difference) &&
           Summarize(GetChannelBuffer(*difference, 0), *a, parameters, true, *results);
}

bool CompareImage(const ImageTools* tools, const VYKImage* a, const VYKImage* b, VYKImage* difference,
                  const CompareParameters* parameters, CompareResults* results)
{
    VYKImage own;
    // Unlike in CompareBuffer, the temporary image copies the layout of the whole input, as each
    // plane is compared.
    if (!results || !HasPixels(a) || (!difference && !CreateLike(*a, a->GetSampleType(), own))) return false;
    if (!difference) difference = &own;
    return AbsoluteDifferenceImage(tools, a, b, difference) &&
           Summarize(*difference, *a, parameters, false, *results);
}
