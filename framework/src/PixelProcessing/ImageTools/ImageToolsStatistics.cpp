#include <Vyk/PixelProcessing/ImageTools/ImageTools.h>

#include "PixelProcessing/SampleHistogram.h"

#include <bit>

using namespace Vyk;

namespace
{

/// Exact for integers.
template <class T>
struct Moments
{
    using Total = std::conditional_t<std::is_integral_v<T>, std::int64_t, double>;

    Total sum = 0;
    Total squares = 0;
    double count = 0;

    double Mean() const { return static_cast<double>(sum) / count; }
    double Variance() const { return std::max(0.0, static_cast<double>(squares) / count - Mean() * Mean()); }
};

/// So many 16-bit samples, or squares of 8-bit samples, fit into a sum of 32 bits, which vectorises best.
constexpr int kRunLength = 1 << 15;

template <bool withSquares, class T>
VYK_VECTORIZED void AddRun(const T* samples, int count, Moments<T>& moments)
{
    using Sum = std::conditional_t<std::is_integral_v<T>, int, double>;
    Sum sum = 0;
    std::conditional_t<sizeof(T) == 1, int, typename Moments<T>::Total> squares = 0;
    for (int x = 0; x < count; ++x)
    {
        const Sum sample = samples[x];
        sum += sample;
        if constexpr (withSquares) squares += sample * sample;
    }
    moments.sum += sum;
    moments.squares += squares;
    moments.count += count;
}

template <bool withSquares, class T>
Moments<T> Measure(const T* src, int width, int height, int step)
{
    Moments<T> moments;
    for (int y = 0; src && width > 0 && y < height; ++y)
    {
        const T* const row = SamplePlane<const T>{src, step}.GetRow(y, width);
        for (std::ptrdiff_t x = 0; x < width; x += kRunLength)
            AddRun<withSquares>(row + x, std::min<int>(width - x, kRunLength), moments);
    }
    return moments;
}

template <class T>
float GetMean(const T* src, int width, int height, int step)
{
    const Moments<T> moments = Measure<false>(src, width, height, step);
    return moments.count > 0 ? static_cast<float>(moments.Mean()) : 0;
}

template <class T>
bool GetMeanAndVariance(const T* src, int width, int height, float& mean, float& variance, int step)
{
    mean = variance = 0;
    const Moments<T> moments = Measure<true>(src, width, height, step);
    if (moments.count == 0) return false;
    mean = static_cast<float>(moments.Mean());
    variance = static_cast<float>(moments.Variance());
    return true;
}

/// Bins that divide the range of the samples evenly.
bool AreEvenBins(int binCount, int range)
{
    return binCount > 2 && binCount <= range && std::has_single_bit(static_cast<unsigned>(binCount));
}

}  // namespace

float ImageTools::MeanPixels8u(const std::uint8_t* src, int width, int height, int step) const
{
    return GetMean(src, width, height, step);
}

float ImageTools::MeanPixels16s(const std::int16_t* src, int width, int height, int step) const
{
    return GetMean(src, width, height, step);
}

bool ImageTools::MeanVariancePixels8u(const std::uint8_t* src, int width, int height, float& mean,
                                      float& variance, int step) const
{
    return GetMeanAndVariance(src, width, height, mean, variance, step);
}

bool ImageTools::MeanVariancePixels16s(const std::int16_t* src, int width, int height, float& mean,
                                       float& variance, int step) const
{
    return GetMeanAndVariance(src, width, height, mean, variance, step);
}

bool ImageTools::MeanVariancePixels32f(const float* src, int width, int height, float& mean, float& variance,
                                       int step) const
{
    return GetMeanAndVariance(src, width, height, mean, variance, step);
}

bool ImageTools::Histogram8u(const std::uint8_t* src, int width, int height, int binCount,
                             unsigned int* histogram, int step) const
{
    return AreEvenBins(binCount, 256) && CountInBins(src, width, height, binCount, histogram, step, true);
}

bool ImageTools::Histogram16s(const std::int16_t* src, int width, int height, int binCount,
                              unsigned int* histogram, int step) const
{
    return AreEvenBins(binCount, 32768) && CountInBins(src, width, height, binCount, histogram, step, true);
}

int ImageTools::CountPixelsInRange8u(const std::uint8_t* src, int width, int height, int low, int high,
                                     int step) const
{
    const int lowest = std::max(low, 0), highest = std::min(high, 255);
    if (!src || lowest > highest) return -1;
    int count = 0;
    for (int y = 0; y < height; ++y)
    {
        const std::uint8_t* const row = SamplePlane<const std::uint8_t>{src, step}.GetRow(y, width);
        count += std::count_if(row, row + std::max(width, 0),
                               [=](int sample) { return sample >= lowest && sample <= highest; });
    }
    return count;
}

float ImageTools::PercentagePixelsInRange8u(const std::uint8_t* src, int width, int height, int low, int high,
                                            int step) const
{
    const int count = CountPixelsInRange8u(src, width, height, low, high, step);
    return count > 0 ? 100.0f * static_cast<float>(count) / (static_cast<float>(width) * height) : 0;
}
