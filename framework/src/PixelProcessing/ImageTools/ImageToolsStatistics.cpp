/*
 * Measures mean and variance, builds histograms and counts the bytes within a range. For the mean
 * and variance, Measure walks the rows and cuts them into runs short enough for 32-bit sums,
 * AddRun picks the fastest way to add a run, and Moments collects the totals. An image without
 * samples shows up as a count of 0, which the callers turn into their own result. Counting in a
 * range has its own loop, which also works in short runs to keep its counters small.
 */
#include <Vyk/PixelProcessing/ImageTools/ImageTools.h>

#include "PixelProcessing/SampleHistogram.h"

#include <bit>

#if defined(__x86_64__)
#include <immintrin.h>
#endif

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
    // Kept as a double so that the divisions below are not integer divisions.
    double count = 0;

    double Mean() const { return static_cast<double>(sum) / count; }
    // The mean of the squares less the square of the mean: samples 1 and 3 have sum 4, squares 10
    // and mean 2, so the variance is 5 - 4 = 1. It divides by the count, not by count - 1.
    // Rounding could push a value near 0 below it, hence the max.
    double Variance() const { return std::max(0.0, static_cast<double>(squares) / count - Mean() * Mean()); }
};

/// So many 16-bit samples, or squares of 8-bit samples, fit into a sum of 32 bits, which vectorises best.
constexpr int kRunLength = 1 << 15;

template <bool withSquares, class T>
VYK_VECTORIZED void AddSamples(const T* samples, int count, Moments<T>& moments)
{
    using Sum = std::conditional_t<std::is_integral_v<T>, int, double>;
    Sum sum = 0;
    // For bytes an int is enough, because a full run gives at most 32768 * 255 * 255 = 2130739200,
    // just below the limit of 2147483647. Squares of 16-bit samples need the 64-bit total. A
    // longer kRunLength would overflow here.
    std::conditional_t<sizeof(T) == 1, int, typename Moments<T>::Total> squares = 0;
    for (int x = 0; x < count; ++x)
    {
        const Sum sample = samples[x];
        sum += sample;
        // Left out at compile time when only the mean is wanted, so squares stays 0 there.
        if constexpr (withSquares) squares += sample * sample;
    }
    moments.sum += sum;
    moments.squares += squares;
    moments.count += count;
}

#if defined(__x86_64__)

/// Returns how many samples it has added. The compiler does not find the instructions that add neighbours.
template <bool withSquares>
[[gnu::target("avx2")]] int AddManyBytes(const std::uint8_t* samples, int count,
                                         Moments<std::uint8_t>& moments)
{
    const __m256i zero = _mm256_setzero_si256();
    __m256i sums = zero, squares = zero;
    int x = 0;
    for (; x + 32 <= count; x += 32)
    {
        const __m256i bytes = _mm256_loadu_si256(reinterpret_cast<const __m256i*>(samples + x));
        // Against zero, the sum of absolute differences is the plain sum of eight neighbouring
        // bytes, kept in four 64-bit lanes.
        sums += _mm256_sad_epu8(bytes, zero);
        if constexpr (withSquares)
        {
            // Widens the bytes to 16 bits so that madd can square them and add pairs. The
            // unpacking mixes up the order, which does not matter for a sum. A 32-bit lane gains
            // at most 4 * 65025 per step, or 266342400 over the 1024 steps of a full run.
            const __m256i low = _mm256_unpacklo_epi8(bytes, zero), high = _mm256_unpackhi_epi8(bytes, zero);
            squares = _mm256_add_epi32(
                squares, _mm256_add_epi32(_mm256_madd_epi16(low, low), _mm256_madd_epi16(high, high)));
        }
    }
    // Widens the eight 32-bit sums to 64 bits by pairing them with zeros, which is right because
    // they are not negative, and adds them to four.
    squares = _mm256_unpacklo_epi32(squares, zero) + _mm256_unpackhi_epi32(squares, zero);
    moments.sum += sums[0] + sums[1] + sums[2] + sums[3];
    moments.squares += squares[0] + squares[1] + squares[2] + squares[3];
    moments.count += x;
    return x;
}

#endif

template <bool withSquares, class T>
void AddRun(const T* samples, int count, Moments<T>& moments)
{
    int added = 0;
#if defined(__x86_64__)
    // AddManyBytes takes bytes only and is compiled for AVX2, so it must not run before the
    // processor has been asked.
    if constexpr (sizeof(T) == 1)
        if (__builtin_cpu_supports("avx2")) added = AddManyBytes<withSquares>(samples, count, moments);
#endif
    // Adds what is left after the whole blocks of 32, or the entire run if nothing was added
    // before.
    AddSamples<withSquares>(samples + added, count - added, moments);
}

template <bool withSquares, class T>
Moments<T> Measure(const T* src, int width, int height, int step)
{
    Moments<T> moments;
    // A null source or an empty size skips the loop and leaves the count at 0.
    for (int y = 0; src && width > 0 && y < height; ++y)
    {
        const T* const row = SamplePlane<const T>{src, step}.GetRow(y, width);
        // A row of 70000 samples is added in runs of 32768, 32768 and 4464. The wide index keeps x
        // += kRunLength from overflowing near the largest width.
        for (std::ptrdiff_t x = 0; x < width; x += kRunLength)
            AddRun<withSquares>(row + x, std::min<int>(width - x, kRunLength), moments);
    }
    return moments;
}

template <class T>
float GetMean(const T* src, int width, int height, int step)
{
    const Moments<T> moments = Measure<false>(src, width, height, step);
    // Without samples the result is 0, which a caller cannot tell from a black image.
    return moments.count > 0 ? static_cast<float>(moments.Mean()) : 0;
}

template <class T>
bool GetMeanAndVariance(const T* src, int width, int height, float& mean, float& variance, int step)
{
    // Set first, so that both outputs are defined when the function returns false.
    mean = variance = 0;
    const Moments<T> moments = Measure<true>(src, width, height, step);
    if (moments.count == 0) return false;
    mean = static_cast<float>(moments.Mean());
    variance = static_cast<float>(moments.Variance());
    return true;
}

/// Counts the bytes from low to low + span.
VYK_VECTORIZED int CountInRange(const std::uint8_t* samples, std::ptrdiff_t count, std::uint8_t low,
                                std::uint8_t span)
{
    constexpr int run = 7 * 32;  // whole registers whose counts fit into bytes
    int total = 0;
    for (std::ptrdiff_t begin = 0; begin < count; begin += run)
    {
        const std::ptrdiff_t end = std::min(count, begin + run);
        // A byte suffices, because a run has 224 samples and the count cannot exceed that.
        std::uint8_t found = 0;
        // One unsigned comparison tests both limits, as values below low wrap to large ones: with
        // low 100 and span 20, 110 gives 10 and counts, while 90 gives 246 and does not.
        for (std::ptrdiff_t x = begin; x < end; ++x)
            found += static_cast<std::uint8_t>(samples[x] - low) <= span;
        total += found;
    }
    return total;
}

/// Bins that divide the range of the samples evenly.
bool AreEvenBins(int binCount, int range)
{
    // For a range of 256 this admits 4, 8, 16, 32, 64, 128 and 256; 4 bins then cover 64 values
    // each.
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
    // Both limits are inclusive and are cut to the range of a byte, so -5 to 300 counts every
    // sample. After this the casts below lose nothing.
    const int lowest = std::max(low, 0), highest = std::min(high, 255);
    // -1 marks a null source or a range that holds no byte value, such as 300 to 400, and is
    // distinct from a count of 0.
    if (!src || lowest > highest) return -1;
    int count = 0;
    for (int y = 0; y < height; ++y)
        count += CountInRange(SamplePlane<const std::uint8_t>{src, step}.GetRow(y, width), width,
                              static_cast<std::uint8_t>(lowest), static_cast<std::uint8_t>(highest - lowest));
    return count;
}

float ImageTools::PercentagePixelsInRange8u(const std::uint8_t* src, int width, int height, int low, int high,
                                            int step) const
{
    const int count = CountPixelsInRange8u(src, width, height, low, high, step);
    // The test turns both -1 and 0 into 0 percent and keeps an empty image from dividing by 0. The
    // area is multiplied as float, since width * height could overflow an int; 50 of 200 samples
    // give 25.
    return count > 0 ? 100.0f * static_cast<float>(count) / (static_cast<float>(width) * height) : 0;
}
