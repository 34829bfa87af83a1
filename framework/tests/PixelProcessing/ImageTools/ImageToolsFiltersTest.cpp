/*
 * Checks the filters, convolutions, normalisation and statistics of ImageTools against plain loops
 * or values worked out by hand. Plane holds noise with gaps between its rows, and Compute applies
 * a rule to the window around each sample; FilterPlainly builds expected planes from that, and
 * CheckFilters walks through types and sizes. Portable and Shared are two sets of tools with
 * partly different expectations, for instance in rounding. Result and expected planes start from
 * the same seed, so comparing their whole vectors also reveals writes into the gaps.
 */
#include <Vyk/PixelProcessing/ImageTools/ImageTools.h>

#include "Support/LogCapture.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <random>
#include <vector>

#include <gtest/gtest.h>

using enum ImageTools::FilterType;

namespace
{

// Created on the first call and kept until the program ends, so the tests use one instance.
const ImageTools& Portable()
{
    static const std::unique_ptr<const ImageTools> tools(
        ImageTools::Create(ImageTools::ImplementationType::Portable, false));
    return *tools;
}

const ImageTools& Shared() { return *GetImageToolsInstance(); }

/// Noise over the whole range, with gaps between the rows.
template <class T>
struct Plane
{
    // The pitch counts samples and the step counts bytes: 47 samples make 94 bytes for 16-bit
    // samples. The last two of each row are the gap. No window of 38 fits into the 37 rows, which
    // CheckFilters relies on.
    static constexpr int kWidth = 45, kHeight = 37, kPitch = kWidth + 2, kStep = kPitch * sizeof(T);

    // Samples pass through 16 bits, so bytes get the low 8 bits and floats get whole numbers from
    // -32768 to 32767.
    explicit Plane(int seed) : samples(kPitch * kHeight)
    {
        std::mt19937 random(seed);
        for (T& sample : samples)
            sample = static_cast<T>(static_cast<std::int16_t>(random()));
    }

    T& At(int x, int y) { return samples[y * kPitch + x]; }

    /// Writes rule(window, own sample); the window is empty where it leaves the source.
    template <class Rule>
    void Compute(Plane& source, int width, int height, int left, int top, const Rule& rule)
    {
        // left and top say how many samples of the window lie before the current one. With a width
        // of 3 and left = 1, columns 1 to 43 have a window and columns 0 and 44 get an empty one.
        // Gaps are not written.
        for (int y = 0; y < kHeight; ++y)
            for (int x = 0; x < kWidth; ++x)
            {
                std::vector<double> window;
                if (x >= left && y >= top && x - left + width <= kWidth && y - top + height <= kHeight)
                    for (int i = 0; i < width * height; ++i)
                        window.push_back(source.At(x - left + i % width, y - top + i / width));
                // Clamping comes before the cast, which then cuts off the fraction of integer
                // samples. A rule that wants rounding has to round by itself.
                At(x, y) = static_cast<T>(std::clamp<double>(rule(window, source.At(x, y)),
                                                             std::numeric_limits<T>::lowest(),
                                                             std::numeric_limits<T>::max()));
            }
    }

    std::vector<T> samples;
};

template <class T>
Plane<T> FilterPlainly(Plane<T> source, ImageTools::FilterType type, int size, bool rounds)
{
    // Opening is the minimum followed by the maximum, closing the reverse. The second pass reads
    // the result of the first, including the border samples copied there.
    if (type == Opening) return FilterPlainly(FilterPlainly(source, Min, size, false), Max, size, false);
    if (type == Closing) return FilterPlainly(FilterPlainly(source, Max, size, false), Min, size, false);
    Plane<T> result(2);
    // An even size cannot be centred; size 4 has one sample before the current one and two behind
    // it.
    result.Compute(source, size, size, (size - 1) / 2, (size - 1) / 2,
                   [&](std::vector<double>& window, double own) {
                       // Where the window leaves the plane, the sample is copied, except that a
                       // gradient becomes 0.
                       if (window.empty()) return type == Gradient ? 0 : own;
                       std::ranges::sort(window);
                       const double mean = std::accumulate(window.begin(), window.end(), 0.0) / window.size();
                       switch (type)
                       {
                           case Min: return window.front();
                           case Max: return window.back();
                           case Gradient: return window.back() - window.front();
                           // An even count has two middle values and this is the upper one: of
                           // four sorted samples, the third.
                           case Median: return window[window.size() / 2];
                           // A mean of 2.6 becomes 3 with rounding; otherwise the cast in Compute
                           // makes it 2. Float planes keep the fraction.
                           default: return rounds && std::is_integral_v<T> ? std::round(mean) : mean;
                       }
                   });
    return result;
}

template <class T>
void CheckFilters(bool (ImageTools::*apply)(ImageTools::FilterType, const T*, T*, int, int, int, int, int)
                      const)
{
    const VykTest::LogCapture log;
    Plane<T> source(1);
    for (const ImageTools::FilterType type : {Min, Max, Mean, Gradient, Opening, Closing, Median})
        for (const int size : {1, 2, 3, 4, 5, 6, 7, 31, 38})
            for (const bool isShared : {false, true})
            {
                SCOPED_TRACE(testing::Message()
                             << ImageTools::GetFilterName(type) << size << " " << isShared);
                // Floats have no gradient or median, and the shared tools average only with 3 and
                // 5. Size 1 and size 38 are accepted nevertheless: the one changes nothing, and
                // for the other no window fits, so the samples are merely copied.
                const bool isRefused =
                    (std::is_same_v<T, float> && (type == Gradient || type == Median)) ||
                    (isShared && type == Mean && size != 3 && size != 5 && size > 1 && size < 38);
                Plane<T> result(2);
                ASSERT_NE(((isShared ? Shared() : Portable()).*apply)(
                              type, source.samples.data(), result.samples.data(), source.kWidth,
                              source.kHeight, size, source.kStep, source.kStep),
                          isRefused);
                // After a refusal the result must still be the noise of seed 2 that it started
                // with. The last argument states that the shared tools round their means and the
                // portable ones truncate them.
                const Plane<T> expected =
                    isRefused ? Plane<T>(2) : FilterPlainly(source, type, size, isShared);
                // Runs over the gaps as well. The tolerance matters for float means only; integers
                // have to be equal.
                for (std::size_t i = 0; i < result.samples.size(); ++i)
                    ASSERT_NEAR(result.samples[i], expected.samples[i], 0.01) << i;
            }
    EXPECT_TRUE(log.Contains("MeanFilter: Invalid kernel size, only 3 and 5 supported"));
}

}  // namespace

TEST(ImageToolsFilters, AgreeWithPlainLoops8u) { CheckFilters(&ImageTools::ApplyFilter8u); }
TEST(ImageToolsFilters, AgreeWithPlainLoops16s) { CheckFilters(&ImageTools::ApplyFilter16s); }
TEST(ImageToolsFilters, AgreeWithPlainLoops32f) { CheckFilters(&ImageTools::ApplyFilter32f); }

TEST(ImageToolsFilters, TruncatedMeanKeepsAFlatPlane)
{
    // The sums of the large window leave 32 bits.
    for (const int size : {7, 14, 300})
        for (const std::int16_t level : {-32768, -1, 1, 32767})
        {
            const std::vector<std::int16_t> flat(size * size, level);
            std::vector<std::int16_t> means(flat.size());
            ASSERT_TRUE(Portable().MeanFilter16s(flat.data(), means.data(), size, size, size, -1, -1));
            EXPECT_TRUE(means == flat) << size << " " << level;
        }
}

TEST(ImageToolsFilters, MediansDoNotDependOnTheSizeOfThePlane)
{
    struct Case
    {
        int width, height, size, levels;
    };
    // The cases vary the number of samples in a window from 16 to 360,000. Three levels give -1, 0
    // and 1 and therefore many equal samples; 65536 levels cover the whole 16-bit range.
    const Case cases[] = {{260, 120, 10, 65536},
                          {130, 240, 9, 3},
                          {14, 9, 4, 65536},
                          {300, 290, 280, 65536},
                          {604, 602, 600, 65536}};
    for (const Case& c : cases)
    {
        std::mt19937 random(1);
        std::vector<std::int16_t> source(c.width * c.height), medians(source.size()), window;
        for (std::int16_t& sample : source)
            sample = static_cast<std::int16_t>(random() % c.levels - c.levels / 2);
        ASSERT_TRUE(
            Portable().MedianFilter16s(source.data(), medians.data(), c.width, c.height, c.size, -1, -1));
        for (int top = 0; top + c.size <= c.height; ++top)
            for (int left = 0; left + c.size <= c.width; ++left)
            {
                window.clear();
                for (int y = top; y < top + c.size; ++y)
                    window.insert(window.end(), &source[y * c.width + left],
                                  &source[y * c.width + left] + c.size);
                // Moves just the middle value into place, which is cheaper than sorting up to
                // 360,000 samples. It leaves the window reordered, so the window is filled anew
                // for each position.
                std::ranges::nth_element(window, window.begin() + window.size() / 2);
                // The median belongs to the sample with this many before it in the window: 4 for
                // size 10. Borders without a full window are not checked here.
                const int before = (c.size - 1) / 2;
                ASSERT_EQ(medians[(top + before) * c.width + left + before], window[window.size() / 2])
                    << c.size << " at " << left << ", " << top;
            }
    }
}

TEST(ImageToolsFilters, OpenAndCloseThroughTheBufferOfTheCaller)
{
    Plane<std::int16_t> source(1), result(2), between(2);
    const auto run = [&](auto filter) {
        return (Shared().*filter)(source.samples.data(), result.samples.data(), between.samples.data(),
                                  source.kWidth, source.kHeight, 3, source.kStep, source.kStep, source.kStep);
    };
    ASSERT_TRUE(run(&ImageTools::OpeningFilter16s));
    EXPECT_EQ(result.samples, FilterPlainly(source, Opening, 3, false).samples);
    ASSERT_TRUE(run(&ImageTools::ClosingFilter16s));
    EXPECT_EQ(result.samples, FilterPlainly(source, Closing, 3, false).samples);
    // After closing, the buffer of the caller holds the first pass, the maximum. Its gaps still
    // hold the noise of seed 2.
    EXPECT_EQ(between.samples, FilterPlainly(source, Max, 3, false).samples);
}

TEST(ImageToolsFilters, RefuseOneBufferNoBufferAndUnknownTypes)
{
    const VykTest::LogCapture log;
    std::uint8_t a[9] = {}, b[9] = {};
    for (const ImageTools* tools : {&Portable(), &Shared()})
        for (const ImageTools::FilterType type : {Min, Max, Mean, Gradient, Median})
        {
            // Input and output have to be different buffers, as filtering in place would read
            // samples that are already replaced.
            EXPECT_FALSE(tools->ApplyFilter8u(type, a, a, 3, 3, 3, 3, 3));
            EXPECT_FALSE(tools->ApplyFilter8u(type, nullptr, b, 3, 3, 3, 3, 3));
            EXPECT_FALSE(tools->ApplyFilter8u(type, a, nullptr, 3, 3, 3, 3, 3));
        }
    // The value 7 names no filter. The buffers are valid and distinct here, so the refusal can
    // only come from the type.
    EXPECT_FALSE(Shared().ApplyFilter8u(ImageTools::FilterType{7}, a, b, 3, 3, 3, 3, 3));
    EXPECT_EQ(ImageTools::GetFilterName(ImageTools::FilterType{7}), "Unknown filter");
    EXPECT_EQ(ImageTools::GetFilterName(Median), "Median");
}

TEST(ImageToolsConvolution, AgreesWithPlainLoops)
{
    // Eighths keep the sums of floats exact.
    const std::vector<int> whole{1, -2, 3, 4, 0, 2, -1, 1, 5, -3, 1, -1};
    std::vector<float> fractions;
    for (const int value : whole)
        fractions.push_back(value / 8.0f);
    struct Anchor
    {
        int x, y, left, top;
    };
    Plane<std::int16_t> source(1);
    // The first two anchors lie in the 4 x 3 kernel and are taken as they are. The third lies
    // outside on both axes, and the centre is used instead: (4 - 1) / 2 = 1 and (3 - 1) / 2 = 1.
    for (const Anchor anchor : {Anchor{0, 2, 0, 2}, {3, 0, 3, 0}, {-1, 3, 1, 1}})
    {
        const auto check = [&](double (*toSample)(double), const auto& convolve) {
            Plane<std::int16_t> result(2), expected(2);
            expected.Compute(
                source, 4, 3, anchor.left, anchor.top, [&](const std::vector<double>& window, double own) {
                    // The coefficients are read backwards because a convolution mirrors its
                    // kernel: the last one meets the top left sample of the window.
                    return window.empty() ? own
                                          : toSample(std::inner_product(window.begin(), window.end(),
                                                                        fractions.rbegin(), 0.0));
                });
            return convolve(result.samples.data()) && result.samples == expected.samples;
        };
        const auto withFloats = [&](const ImageTools& tools, bool rounding) {
            // rounding is captured by copy because the returned lambda is called after this
            // parameter is gone.
            return [&, rounding](std::int16_t* result) {
                return tools.ConvolutionFilter16s(source.samples.data(), result, source.kWidth,
                                                  source.kHeight, fractions.data(), 4, 3, anchor.x, anchor.y,
                                                  source.kStep, source.kStep, rounding);
            };
        };
        const auto withIntegers = [&](const ImageTools& tools) {
            return [&](std::int16_t* result) {
                return tools.ConvolutionFilter16s(source.samples.data(), result, source.kWidth,
                                                  source.kHeight, whole.data(), 4, 3, 8, anchor.x, anchor.y,
                                                  source.kStep, source.kStep);
            };
        };
        // Only the portable tools heed the flag; the shared ones round although it is false. With
        // integers and the divisor 8, the portable tools round positive sums and truncate negative
        // ones: 21 gives 3, while -21 gives -2.
        EXPECT_TRUE(check(std::trunc, withFloats(Portable(), false)));
        EXPECT_TRUE(check(std::round, withFloats(Portable(), true)));
        EXPECT_TRUE(check(std::round, withFloats(Shared(), false)));
        EXPECT_TRUE(check(std::round, withIntegers(Shared())));
        EXPECT_TRUE(check([](double sum) { return sum < 0 ? std::trunc(sum) : std::round(sum); },
                          withIntegers(Portable())));
    }
}

TEST(ImageToolsConvolution, TreatsDivisorsAndSumsAtTheirLimits)
{
    struct Case
    {
        int coefficient, width, divisor;
        int portable, shared;  // from a sample of 3; -1 when refused
    };
    // The sample is 3. A divisor of 0 acts like 1, so 2 * 3 stays 6; -6 and 300 are clamped to 0
    // and 255. The sum 3 * 2^30 exceeds 32 bits and still gives 12 after division by 2^28. A
    // window of two does not fit one sample, which is copied.
    const Case cases[] = {{2, 1, 0, 6, 6},
                          {-2, 1, -1, -1, 6},
                          {-2, 1, 1, 0, 0},
                          {100, 1, 1, 255, 255},
                          {1 << 30, 1, 1 << 28, 12, 12},
                          {2, 2, 1, 3, 3},
                          {2, 0, 1, 3, -1}};
    for (const Case& c : cases)
    {
        const auto convolve = [&](const ImageTools& tools) {
            const int kernel[] = {c.coefficient, c.coefficient};
            // Starting at 99, which no case expects, the result shows whether a successful call
            // has written anything.
            std::uint8_t sample = 3, result = 99;
            EXPECT_FALSE(tools.ConvolutionFilter8u(&sample, &sample, 1, 1, kernel, 1, 1, 1, 0, 0, 1, 1));
            return tools.ConvolutionFilter8u(&sample, &result, 1, 1, kernel, c.width, 1, c.divisor, 0, 0, -1,
                                             -1)
                       ? result
                       : -1;
        };
        EXPECT_EQ(convolve(Portable()), c.portable) << c.coefficient << " / " << c.divisor;
        EXPECT_EQ(convolve(Shared()), c.shared) << c.coefficient << " / " << c.divisor;
    }
}

TEST(ImageToolsNormalize, ScalesBothWays)
{
    // 0.5 * 255 is 127.5, which the portable tools truncate to 127 and the shared ones round to
    // 128. 0.999 * 32767 is about 32734.2, the same either way. Values out of range are clamped to
    // the sample type, and NAN becomes 0.
    const float floats[] = {0.5f, 0.999f, 1.2f, -1, -2, NAN};
    const auto toSamples = [&]<class T>(const ImageTools& tools, std::vector<T> expected) {
        std::vector<T> samples(6);
        EXPECT_TRUE(tools.NormalizeInverse(floats, samples.data(), 3, 2, 0, 0));
        EXPECT_EQ(samples, expected);
    };
    toSamples(Portable(), std::vector<std::uint8_t>{127, 254, 255, 0, 0, 0});
    toSamples(Shared(), std::vector<std::uint8_t>{128, 255, 255, 0, 0, 0});
    toSamples(Portable(), std::vector<std::int16_t>{16383, 32734, 32767, -32767, -32768, 0});
    toSamples(Shared(), std::vector<std::int16_t>{16384, 32734, 32767, -32767, -32768, 0});

    for (const ImageTools* tools : {&Portable(), &Shared()})
    {
        // With a step of 2 the second row starts at 255, and the 7 is a gap that must be skipped.
        // 51 / 255 gives 0.2. Words are divided by 32767, so -32768 lands slightly below -1.
        const std::uint8_t bytes[] = {51, 7, 255};
        const std::int16_t words[] = {-32768, 32767};
        float results[2];
        ASSERT_TRUE(tools->Normalize(bytes, results, 1, 2, 2, 4));
        EXPECT_FLOAT_EQ(results[0], 0.2f);
        EXPECT_EQ(results[1], 1);
        ASSERT_TRUE(tools->Normalize(words, results, 2, 1, -1, -1));
        EXPECT_FLOAT_EQ(results[0], -32768.0f / 32767);
        EXPECT_EQ(results[1], 1);
    }
}

TEST(ImageToolsNormalize, RefusesStepsShorterThanARow)
{
    const VykTest::LogCapture log;
    std::uint8_t bytes[10] = {};
    float floats[10] = {};
    // Ten floats need 40 bytes, so a step of 36 is too short, as are 8 bytes for ten samples and 5
    // for six. A step of 0 is accepted as rows without gaps.
    EXPECT_FALSE(Portable().Normalize(bytes, floats, 10, 1, 0, 36));
    EXPECT_FALSE(Shared().Normalize(bytes, floats, 10, 1, 8, 0));
    EXPECT_FALSE(Shared().NormalizeInverse(floats, bytes, 6, 1, 0, 5));
    // Compares complete lines in their order, so a changed message or an extra one fails here.
    EXPECT_EQ(
        log.Lines(),
        (std::vector<std::string>{
            "ERROR `anonymous-namespace'::CheckLineBytesSteps : width (10) is too large for line bytes step "
            "(36)",
            "ERROR ImageToolsIPP::NormalizeC1Aux:2880 invalid input bytes step (8) for width (10)",
            "ERROR ImageToolsIPP::NormalizeInverseC1Aux:2932 invalid output bytes step (5) for width (6)"}));
}

TEST(ImageToolsStatistics, SumsOfLongRowsDoNotOverflow)
{
    // The squares add up to 100,002 * 65025, about 6.5 billion, and the words to about -3.3
    // billion; neither fits 32 bits.
    constexpr int width = 100'003;
    std::vector<std::uint8_t> bytes(width, 255);
    const std::vector<std::int16_t> words(width, -32768);
    bytes.back() = 0;
    float mean = 0, variance = 0;
    ASSERT_TRUE(Shared().MeanVariancePixels8u(bytes.data(), width, 1, mean, variance, -1));
    EXPECT_FLOAT_EQ(mean, 255.0f * (width - 1) / width);
    // One zero among 100,003 samples gives 65025 * 100,002 / 100,003 squared, about 0.65022.
    EXPECT_NEAR(variance, 0.65022, 1e-4);
    EXPECT_EQ(Shared().MeanPixels16s(words.data(), width, 1, -1), -32768);
    std::vector<unsigned int> bins(3);
    ASSERT_TRUE(Shared().Histogram8u(bytes.data(), width, 1, 3, bins.data(), -1));
    EXPECT_EQ(bins, (std::vector<unsigned int>{1, 0, width - 1}));
}

TEST(ImageToolsStatistics, SharedToolsSayWhyThereIsNoVariance)
{
    const VykTest::LogCapture log;
    const std::uint8_t sample = 7;
    float mean = 1, variance = 1;
    EXPECT_FALSE(Shared().MeanVariancePixels32f(nullptr, 1, 1, mean, variance, -1));
    // Both outputs start at 1, so this shows that a failed call resets them to 0.
    EXPECT_EQ(mean + variance, 0);
    EXPECT_FALSE(Shared().MeanVariancePixels8u(&sample, 0, 1, mean, variance, -1));
    EXPECT_EQ(log.Lines(), (std::vector<std::string>{
                               "ERROR `anonymous-namespace'::MeanVariance: Invalid input",
                               "ERROR `anonymous-namespace'::MeanVariance: IPP Mean_StdDev failed"}));
}
