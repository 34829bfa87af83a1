/*
 * Checks the numbers gathered from two images: how many pixels differ, the sum, mean and maximum
 * of their differences, and a list of the largest. A pixel's difference is the sum over its
 * channels of the absolute differences. Images that cannot be compared still give true, with the
 * reason put in mismatches, while a rectangle outside the image gives false. The caller's
 * statistics object keeps what a call does not set, which several tests rely on.
 */
#include <Vyk/Core/Pixels/PixelDataWrapping.h>
#include <Vyk/Diagnostics/Comparison/DifferenceStatistics.h>

#include "Support/LogCapture.h"
#include "Support/PixelSamples.h"

#include <cmath>
#include <sstream>

#include <gmock/gmock.h>

using namespace Vyk;
using testing::ElementsAre;
using VykTest::MakePixels;

namespace
{

// The image is one row high, so the index of a sample is also its x.
PixelData Gray(const std::vector<float>& samples)
{
    return MakePixels(kSampleType32f, kSampleLayoutY, static_cast<int>(samples.size()), 1, samples);
}

std::vector<std::pair<float, int>> List(const DifferenceStatistics& statistics)
{
    std::vector<std::pair<float, int>> listed;
    for (const PixelDifference& pixel : statistics.largestDifferences)
        listed.emplace_back(pixel.difference, pixel.x);
    return listed;
}

}  // namespace

TEST(DifferenceStatistics, AddsUpTheChannelsOfEachPixel)
{
    const PixelData first =
        MakePixels<std::uint8_t>(kSampleType8u, kSampleLayoutRGB_Interlaced, 2, 1, {10, 20, 30, 1, 1, 1});
    // The planes hold 11, 1, then 18, 1, then 33, 1, so the first pixel is 11, 18, 33 and differs
    // from 10, 20, 30 by 1 + 2 + 3 = 6, while the second is equal.
    const PixelData second =
        MakePixels<std::uint8_t>(kSampleType8u, kSampleLayoutRGB_Planar, 2, 1, {11, 1, 18, 1, 33, 1});
    DifferenceStatistics statistics;
    statistics.mismatches = {Mismatch::ColorSpace};
    ASSERT_TRUE(ComputeDifferenceStatistics(WrapPixelDataInVYKImage(first), WrapPixelDataInVYKImage(second),
                                            statistics, 5));
    EXPECT_EQ(statistics.numDifferentPixels, 1);
    EXPECT_EQ(statistics.maxDifference, 6);
    EXPECT_EQ(statistics.sumOfDifferences, 6);
    EXPECT_DOUBLE_EQ(statistics.meanDifference, 6.0 / 2 / 8 / 255);
    // As a float, 6 is 1.5 times 2 squared, with a stored exponent of 127 + 2 = 129.
    EXPECT_THAT(statistics.exponentHistogram, ElementsAre(std::pair(129, 1)));
    ASSERT_EQ(statistics.largestDifferences.size(), 1u);
    EXPECT_THAT(statistics.largestDifferences.front().firstValues, ElementsAre(10, 20, 30));
    EXPECT_THAT(statistics.largestDifferences.front().secondValues, ElementsAre(11, 18, 33));
    EXPECT_THAT(statistics.mismatches, ElementsAre(Mismatch::ColorSpace));
}

TEST(DifferenceStatistics, ListsTheLargestDifferences)
{
    // The pixel at x 3 is NaN in both images and counts as equal, which leaves five that differ.
    const PixelData first = Gray({5, 1, 5, NAN, 7, 5});
    const PixelData black = Gray({0, 0, 0, NAN, 0, 0});
    // Equal differences are listed by rising x, a count of -1 lists them all, and the totals do
    // not depend on the count.
    const std::pair<int, std::vector<std::pair<float, int>>> cases[] = {
        {0, {}},
        {2, {{7, 4}, {5, 0}}},
        {-1, {{7, 4}, {5, 0}, {5, 2}, {5, 5}, {1, 1}}},
    };
    for (const auto& [count, expected] : cases)
    {
        DifferenceStatistics statistics;
        ASSERT_TRUE(ComputeDifferenceStatistics(first, black, statistics, count));
        EXPECT_EQ(List(statistics), expected);
        EXPECT_EQ(statistics.numDifferentPixels, 5);
        EXPECT_EQ(statistics.maxDifference, 7);
    }
}

TEST(DifferenceStatistics, LosesNoSmallDifferences)
{
    std::vector<float> samples(1001, 1);
    // 16777216 is 2 to the 24, where a float can no longer take in an added 1; a float sum would
    // lose the thousand ones that follow.
    samples[0] = 16777216;
    DifferenceStatistics statistics;
    ASSERT_TRUE(ComputeDifferenceStatistics(Gray(samples), Gray(std::vector<float>(1001)), statistics, 0));
    EXPECT_EQ(statistics.sumOfDifferences, 16778216);
}

TEST(DifferenceStatistics, MeasuresTheRectangleInsideTheImage)
{
    DifferenceStatistics statistics;
    const PixelData first = Gray({1, 2, 4}), black = Gray({0, 0, 0});
    ASSERT_TRUE(ComputeDifferenceStatistics(first, black, {1, -5, 10, 10}, statistics, 9));
    EXPECT_THAT(List(statistics), ElementsAre(std::pair(4.0f, 2), std::pair(2.0f, 1)));
    const VykTest::LogCapture log;
    EXPECT_FALSE(ComputeDifferenceStatistics(first, black, {10, 20, 30, 40}, statistics, 9));
    EXPECT_EQ(log.Lines().back(),
              "ERROR Vyk::ComputeDifferenceStatistics selected ROI 10,20 - 30,40 is not in "
              "the image, image sizes 3,1");
    // The failed call has left the counts of the one before.
    EXPECT_EQ(statistics.numDifferentPixels, 2);
}

TEST(DifferenceStatistics, CountsFromTheCornerOfTheImage)
{
    const PixelData first = Gray({1, 2, 3, 4}), second = Gray({0, 2, 0, 0});
    const auto wrap = [](const PixelData& pixels, int x) {
        return WrapPixelDataInVirtualFullResVYKImage(pixels, {x, 50, 4, 1});
    };
    DifferenceStatistics statistics;
    // The rectangle uses full image coordinates: the buffer covers x 100 to 103 at y 50, so x 101
    // and 102 are measured and 102 differs.
    ASSERT_TRUE(
        ComputeDifferenceStatistics(wrap(first, 100), wrap(second, 100), {101, 0, 2, 100}, statistics, 5));
    ASSERT_EQ(statistics.largestDifferences.size(), 1u);
    EXPECT_EQ(statistics.largestDifferences.front().x, 102);
    EXPECT_EQ(statistics.largestDifferences.front().y, 50);
    ASSERT_TRUE(ComputeDifferenceStatistics(wrap(first, 100), wrap(second, 100), statistics, 5));
    EXPECT_EQ(statistics.numDifferentPixels, 3);

    const VykTest::LogCapture log;
    EXPECT_FALSE(
        ComputeDifferenceStatistics(wrap(first, 100), wrap(second, 100), {0, 0, 4, 1}, statistics, 5));
    // Equal sizes are not enough: starting one pixel apart is recorded as a size mismatch.
    EXPECT_TRUE(ComputeDifferenceStatistics(wrap(first, 100), wrap(second, 101), statistics, 5));
    EXPECT_THAT(statistics.mismatches, ElementsAre(Mismatch::Size));
}

TEST(DifferenceStatistics, RecordsWhyImagesCannotBeCompared)
{
    const PixelData gray = Gray({1, 2}), narrow = Gray({1});
    const PixelData half(kSampleType16f, kSampleLayoutY, 2, 1, "");
    const PixelData bytes(kSampleType8u, kSampleLayoutY, 2, 1, "");
    const PixelData color(kSampleType32f, kSampleLayoutRGB_Planar, 2, 1, "");
    // The second case pairs an image with itself: its sample type alone is enough for a mismatch.
    const std::tuple<const PixelData*, const PixelData*, Mismatch> cases[] = {
        {&gray, &narrow, Mismatch::Size},
        {&half, &half, Mismatch::TypeOrLayout},
        {&gray, &bytes, Mismatch::TypeOrLayout},
        {&color, &gray, Mismatch::TypeOrLayout},
    };
    for (const auto& [first, second, mismatch] : cases)
    {
        DifferenceStatistics statistics;
        statistics.numDifferentPixels = 3;
        const VykTest::LogCapture log;
        EXPECT_TRUE(ComputeDifferenceStatistics(*first, *second, statistics, 1));
        EXPECT_THAT(statistics.mismatches, ElementsAre(mismatch));
        EXPECT_EQ(statistics.numDifferentPixels, 3);
    }
}

TEST(DifferenceStatistics, PrintsMismatches)
{
    std::ostringstream stream;
    // A comma follows the last name too, and the value 7 prints nothing.
    stream << std::unordered_set<Mismatch>{} << std::unordered_set{Mismatch::PixelDiff} << Mismatch(7);
    EXPECT_EQ(stream.str(), "Mismatches = [ ]Mismatches = [ PixelDiff, ]");
}
