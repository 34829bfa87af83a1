/*
 * Compares images that differ in known pixels, then checks the statistics and lists left in
 * CompareResults. Each list comes with a count of its valid entries, which bounds the copy made
 * for matching.
 */
#include <Vyk/PixelProcessing/Buffers/BufferComparison.h>
#include <Vyk/PixelProcessing/ImageTools/ImageTools.h>

#include "Support/TestImage.h"

#include <gmock/gmock.h>

using namespace Vyk;
using namespace VykTest;
using testing::ElementsAre;

using testing::FieldsAre;

TEST(BufferComparison, MeasuresAndListsTheDifferences)
{
    const ImageTools* const tools = GetImageToolsInstance();
    std::vector<std::uint8_t> samples(100, 50);
    Image8u a(kSampleType8u, kSampleLayoutY, 10, 10, samples);
    // Index 23 in rows of ten is column 3, row 2. One difference of 10 among 100 pixels gives an
    // rms of sqrt(100 / 100) = 1.
    samples[23] = 60;
    Image8u b(kSampleType8u, kSampleLayoutY, 10, 10, samples),
        narrow(kSampleType8u, kSampleLayoutY, 9, 10, samples);
    CompareResults results{};
    EXPECT_FALSE(CompareBuffer(tools, &a, &narrow, nullptr, nullptr, &results));
    ASSERT_TRUE(CompareBuffer(tools, &a, &b, nullptr, nullptr, &results));
    EXPECT_THAT(std::tie(results.rms, results.percentDifferent, results.percentAboveThreshold),
                FieldsAre(1, 1, 1));
    EXPECT_THAT(std::vector(results.worstPixels, results.worstPixels + results.nbWorstPixels),
                ElementsAre(FieldsAre(3, 2, 10)));
    // The largest difference comes first, and equal pixels are counted under 0.
    EXPECT_THAT(std::vector(results.histogram, results.histogram + results.nbHistogramValues),
                ElementsAre(FieldsAre(10, 1u), FieldsAre(0, 99u)));
}

TEST(BufferComparison, AddsUpThePlanesOfAPixel)
{
    // The three samples repeat in each plane, so the pixels differ by 15, 27 and 15 in total.
    Image8u a(kSampleType8u, kSampleLayoutRGB_Planar, 3, 1, {0}),
        b(kSampleType8u, kSampleLayoutRGB_Planar, 3, 1, {5, 9, 5});
    const CompareParameters parameters{1, 2, 1};
    CompareResults results{};
    ASSERT_TRUE(CompareImage(GetImageToolsInstance(), &a, &b, nullptr, &parameters, &results));
    // All three pixels differ, but only the one with 27 counts as above the threshold.
    EXPECT_FLOAT_EQ(results.percentAboveThreshold, 100.0f / 3);
    // Two of three pixels are listed; of the pair tied at 15, the leftmost stays.
    EXPECT_THAT(std::vector(results.worstPixels, results.worstPixels + results.nbWorstPixels),
                ElementsAre(FieldsAre(1, 0, 27), FieldsAre(0, 0, 15)));
    EXPECT_EQ(results.nbHistogramValues, 1u);
}
