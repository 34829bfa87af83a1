/*
 * Checks level statistics in two layers: functions that take ready histogram bins, and functions
 * that walk the samples of an image themselves. The histogram tests fill bins by hand and compare
 * extremes, means, peaks, percentiles and shares of ranges. The image tests use a handful of
 * samples, so that the expected sums can be followed on paper. Bad ranges, mismatched images and
 * unsupported sample types have to return false, and a log capture shows which refusals are
 * reported.
 */
#include <Vyk/PixelProcessing/Buffers/Histograms.h>
#include <Vyk/PixelProcessing/Buffers/PixelStatistics.h>
#include <Vyk/PixelProcessing/ImageTools/ImageTools.h>

#include "Support/LogCapture.h"
#include "Support/TestImage.h"

#include <array>
#include <map>

#include <gtest/gtest.h>

using namespace Vyk;
using namespace VykTest;

TEST(Histograms, StatisticsOfLevels)
{
    struct Case
    {
        std::map<int, unsigned int> counts;
        // For counts {10: 1, 20: 3} the mean is 70 / 4 = 17.5, cut to 17. The weighted mean uses
        // squared counts: (10 * 1 + 20 * 9) / 10 = 19. When two levels tie, the peak is the lower
        // one.
        std::array<int, 8> results;  // min, max, mean, weighted mean, peak, half from below, from above, all
    };
    // An empty histogram yields the inverted pair min 255, max 0. The large counts test the width
    // of the sums: 201 * 24'000'003 no longer fits 32 bits, and the squares of two counts of
    // 4'000'000'000 add up to more than 64 bits hold.
    const Case cases[] = {
        {{}, {255, 0, 0, 0, 0, 0, 255, 0}},
        {{{10, 1}, {20, 3}}, {10, 20, 17, 19, 20, 20, 20, 20}},
        {{{0, 2}, {255, 2}}, {0, 255, 127, 127, 0, 0, 255, 255}},
        {{{201, 24'000'003}}, {201, 201, 201, 201, 201, 201, 201, 201}},
        {{{100, 4'000'000'000}, {202, 4'000'000'000}}, {100, 202, 151, 151, 100, 100, 202, 202}},
    };
    const ImageTools* tools = GetImageToolsInstance();
    for (const Case& c : cases)
    {
        unsigned int bins[256] = {};
        for (const auto& [level, count] : c.counts)
            bins[level] = count;
        unsigned char r[8];
        ASSERT_TRUE(MinMaxHistogram8u(tools, bins, r, r + 1) && MeanHistogram8u(tools, bins, 0, 255, r + 2) &&
                    MeanSqrHistogram8u(tools, bins, 0, 255, r + 3) &&
                    PeakHistogram8u(tools, bins, 0, 255, r + 4) &&
                    ComputeValueFromPercentThreshHistogram8u(tools, bins, r + 5, 50, true) &&
                    ComputeValueFromPercentThreshHistogram8u(tools, bins, r + 6, 50, false) &&
                    ComputeValueFromPercentThreshHistogram8u(tools, bins, r + 7, 100, true));
        EXPECT_EQ((std::array<int, 8>{r[0], r[1], r[2], r[3], r[4], r[5], r[6], r[7]}), c.results);
        EXPECT_FALSE(ComputeValueFromPercentThreshHistogram8u(tools, bins, r, 101, true));
    }
}

TEST(Histograms, RangesLeaveOtherLevelsOut)
{
    unsigned int bins[256] = {};
    // The heavy counts sit right outside 10..20, so a bound that is off by one pulls the results
    // away from those of the counts 1 and 3.
    bins[9] = bins[21] = 100;
    bins[10] = 1;
    bins[20] = 3;
    // The first pair fixes the element type for the other two, so the three functions must share
    // one signature.
    for (const auto& [measure, expected] :
         {std::pair{&MeanHistogram8u, 17}, {&MeanSqrHistogram8u, 19}, {&PeakHistogram8u, 20}})
    {
        unsigned char result = 0;
        ASSERT_TRUE(measure(GetImageToolsInstance(), bins, 10, 20, &result));
        EXPECT_EQ(result, expected);
        EXPECT_FALSE(measure(GetImageToolsInstance(), bins, 20, 10, &result));
    }
}

TEST(Histograms, SharesOfRanges)
{
    const LogCapture log;
    const int bins[] = {1, 2, 5}, empty[] = {0};
    float share = -1;
    // The end is exclusive: the range holds bin 1 alone, which is 2 of 8 counts.
    ASSERT_TRUE(HistogramProportionInRange(bins, 3, 1, 2, share));
    EXPECT_EQ(share, 0.25f);
    // A total of zero gives a share of 0 rather than a division by zero. The end may equal the
    // number of bins, as here, but not exceed it, as with 4 for three bins below.
    ASSERT_TRUE(HistogramProportionInRange(empty, 1, 0, 1, share));
    EXPECT_EQ(share, 0);
    EXPECT_FALSE(HistogramProportionInRange(bins, 3, 2, 1, share));
    EXPECT_FALSE(HistogramProportionInRange(bins, 3, 0, 4, share));
    EXPECT_TRUE(log.Contains("HistogramProportionInRange - invalid boundaries out of range [0, 4["));

    const Image8u image(kSampleType8u, kSampleLayoutY, 3, 2, {0, 10, 11, 19, 20, 255});
    int percent = -1;
    // Levels equal to a bound count as outside: 0, 10, 20 and 255 are 4 of 6 samples, and 66.7 is
    // cut to 66.
    ASSERT_TRUE(
        PercentOfPixelofGreyLevelOutOfBoundHistogram8u(GetImageToolsInstance(), &image, 10, 20, &percent));
    EXPECT_EQ(percent, 66);
    EXPECT_FALSE(
        PercentOfPixelofGreyLevelOutOfBoundHistogram8u(GetImageToolsInstance(), &image, 10, 255, &percent));
}

TEST(PixelStatistics, SeeAllChannelsOfTheValidRectangle)
{
    const ImageTools* tools = GetImageToolsInstance();
    // The valid rectangle is one pixel wide and two high, so the six values are two RGB pixels.
    // Their sum is 30, hence the mean 5.
    const Image8u image(kSampleType8u, kSampleLayoutRGB_Interlaced, 900, 900, {4, 4, 4, 4, 2, 12},
                        Rect(500, 600, 1, 2));
    // The bins start uninitialised, so the histogram call has to set them instead of adding to
    // what is there.
    unsigned int count = 0, bins[256];
    VYKPixelGeneric max = 0;
    float mean = 0, variance = 0;
    ASSERT_TRUE(CountPixelsInRangeBuffer(tools, &image, 4, 12, &count) &&
                HistogrammeBuffer8u(tools, &image, bins) && MaxPixelsBuffer(tools, &image, &max) &&
                MeanPixelsBuffer(tools, &image, &mean));
    EXPECT_EQ(std::tuple(count, bins[4], bins[12], max, mean), std::tuple(5u, 4u, 1u, 0x0C0C0C0Cu, 5.0f));
    ASSERT_TRUE(MeanVariancePixelsBuffer(tools, &image, &mean, &variance));
    // Squared distances from 5 are four times 1, then 9 and 49; their sum 62 is divided by the
    // sample count, not by one less.
    EXPECT_FLOAT_EQ(variance, 62.0f / 6);
    EXPECT_FALSE(CountPixelsInRangeBuffer(tools, &image, 256, 300, &count));
}

TEST(PixelStatistics, ReadWordsWithTheirOwnSign)
{
    struct Case
    {
        SampleType type;
        VYKPixelGeneric min, max;
        unsigned int countFrom1000;
    };
    const ImageTools* tools = GetImageToolsInstance();
    // The bits of 40000 read as -25536 when signed. The expected words fit samples limited to
    // 0..32767, doubled and repeated in both halves: 1000 gives 0x07D0, 40000 gives 0xFFFE and
    // -25536 gives 0.
    for (const Case c : {Case{kSampleType16s, 0, 0x07D007D0, 1}, {kSampleType16u, 0x000A000A, 0xFFFEFFFE, 2}})
    {
        const Image16u image(c.type, kSampleLayoutY, 1, 3, {5, 40000, 1000});
        VYKPixelGeneric min = 1, max = 1;
        unsigned int count = 0;
        ASSERT_TRUE(MinPixelsBuffer(tools, &image, &min) && MaxPixelsBuffer(tools, &image, &max) &&
                    CountPixelsInRangeBuffer(tools, &image, 1000, 70000, &count));
        EXPECT_EQ(std::tuple(min, max, count), std::tuple(c.min, c.max, c.countFrom1000));
    }

    const LogCapture log;
    const Image16u halves(kSampleType16f, kSampleLayoutY, 1, 1, {0x3C00});
    float mean = 0, variance = 0;
    unsigned int bins[256] = {7};
    EXPECT_FALSE(MeanPixelsBuffer(tools, &halves, &mean));
    EXPECT_FALSE(MeanVariancePixelsBuffer(tools, &halves, &mean, &variance));
    EXPECT_FALSE(HistogrammeBuffer8u(tools, &halves, bins));
    EXPECT_EQ(bins[0], 7u);
    // Three calls fail but two lines appear, because MeanPixelsBuffer refuses half floats
    // silently.
    EXPECT_EQ(log.Lines(),
              (std::vector<std::string>{"ERROR MeanVariancePixelsBuffer: Unsupported input pixel type",
                                        "ERROR Histogram: Unsupported pixel size"}));
}

TEST(PixelStatistics, Covariance)
{
    const ImageTools* tools = GetImageToolsInstance();
    const Image16u a(kSampleType16u, kSampleLayoutY, 2, 2, {60001, 60002, 60003, 60004});
    const Image16s b(kSampleType16s, kSampleLayoutY, 2, 2, {-2, -4, -6, -8}),
        wider(kSampleType16s, kSampleLayoutY, 3, 2, {1});
    const Image8u bytes(kSampleType8u, kSampleLayoutY, 2, 2, {1});
    float meanA = 0, meanB = 0, covariance = 0;
    // The products of the distances from the means are -4.5, -0.5, -0.5 and -4.5; their sum -10
    // over 4 samples is -2.5. Reading the first image as signed would already spoil its mean.
    ASSERT_TRUE(CovarianceSquarePixelsBuffer(tools, &a, &b, &meanA, &meanB, &covariance));
    EXPECT_EQ(std::tuple(meanA, meanB, covariance), std::tuple(60002.5f, -5.0f, -2.5f));
    // Different widths are refused, and so is an 8-bit partner for a 16-bit image.
    EXPECT_FALSE(CovarianceSquarePixelsBuffer(tools, &a, &wider, &meanA, &meanB, &covariance));
    EXPECT_FALSE(CovarianceSquarePixelsBuffer(tools, &a, &bytes, &meanA, &meanB, &covariance));
}
