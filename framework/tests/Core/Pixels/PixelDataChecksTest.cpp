/*
 * Exercises the checks that compare two images or test one against lists of permitted types and
 * layouts, and the check that a colour matrix keeps gray values gray. Comparisons run in a fixed
 * order of width, height, sample type and layout, and stop at the first difference, so one log
 * line names one cause. The tests pin down the results, the exact messages and which calls stay
 * silent.
 */
#include <Vyk/Core/CStyle/VYKImageInfo.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Core/Pixels/PixelDataChecks.h>

#include "Support/LogCapture.h"

#include <gtest/gtest.h>

using namespace Vyk;

TEST(PixelDataChecks, NameTheFirstDifference)
{
    const PixelData gray(kSampleType8u, kSampleLayoutY, 10, 20, "");
    const struct
    {
        PixelData other;
        bool sameSizes, sameSpecs, sameChannels;
        std::vector<std::string> messages;
    } cases[] = {
        {PixelData(kSampleType8u, kSampleLayoutY, 10, 20, ""), true, true, true, {}},
        {PixelData(kSampleType8u, kSampleLayoutY, 12, 21, ""),
         false,
         false,
         false,
         {"ERROR Vyk::CheckPixelDataValidAndSameSizes: input width 10 differs from output Width 12"}},
        {PixelData(kSampleType8u, kSampleLayoutY, 10, 21, ""),
         false,
         false,
         false,
         {"ERROR Vyk::CheckPixelDataValidAndSameSizes: input height 20 differs from output height 21"}},
        {PixelData(kSampleType16u, kSampleLayoutRGB_Planar, 10, 20, ""),
         true,
         false,
         false,
         {"ERROR Vyk::CheckPixelDataValidAndSameSpecs: input SampleType8u differs from output "
          "SampleType16u"}},
        {PixelData(kSampleType8u, kSampleLayoutYA_Planar, 10, 20, ""),
         true,
         false,
         false,
         {"ERROR Vyk::CheckPixelDataValidAndSameSpecs: input SampleLayoutY differs from output "
          "SampleLayoutYA_Planar"}},
    };
    for (const auto& c : cases)
    {
        // A fresh capture for each case keeps the line counts below independent of earlier cases.
        const VykTest::LogCapture log;
        EXPECT_EQ(CheckPixelDataValidAndSameSizes(gray, c.other, false), c.sameSizes);
        EXPECT_EQ(CheckPixelDataValidAndSameSpecs(gray, c.other, false), c.sameSpecs);
        EXPECT_TRUE(log.Lines().empty());
        // The specs check includes the size check: for images of different size, the logged line
        // carries the name of the size check.
        EXPECT_EQ(CheckPixelDataValidAndSameSpecs(gray, c.other, true), c.sameSpecs);
        EXPECT_EQ(log.Lines(), c.messages);
        EXPECT_EQ(CheckPixelDataSameSizesNumChannels(gray, c.other, false), c.sameChannels);
        // Passing false does not silence this check: a mismatch adds exactly one line. The negated
        // flag counts as 0 or 1 in the sum.
        EXPECT_EQ(log.Lines().size(), c.messages.size() + !c.sameChannels);
    }
}

TEST(PixelDataChecks, EmptyListsAllowEverything)
{
    const VYKImageInfo info(4, 4, kSampleType16u, kSampleLayoutRGB_Planar);
    const VykTest::LogCapture log;
    // An empty list places no restriction on the type or layout.
    EXPECT_TRUE(CheckPixelDataTypesLayouts(info, {}, {}, true));
    EXPECT_TRUE(
        CheckPixelDataTypesLayouts(info, {kSampleType8u, kSampleType16u}, {kSampleLayoutRGB_Planar}, true));
    EXPECT_FALSE(CheckPixelDataTypesLayouts(info, {kSampleType8u}, {kSampleLayoutY}, false));
    EXPECT_TRUE(log.Lines().empty());
    // Neither the type nor the layout is permitted, yet one line appears, since the type is tested
    // first and ends the check.
    EXPECT_FALSE(CheckPixelDataTypesLayouts(info, {kSampleType8u}, {kSampleLayoutY}, true));
    EXPECT_EQ(log.Lines(), std::vector<std::string>{
                               "ERROR `anonymous-namespace'::IsEnumInList : invalid type SampleType16u."});
}

TEST(PixelDataChecks, GrayMayChangeByOnePartIn128)
{
    // The whole row sum sits in the first entry, while the other two rows add up to 1. For gray
    // input, each output channel is the input times its row sum, so just the first channel drifts.
    const auto withFirstRowSum = [](float sum) { return Matrix33<float>(sum, 0, 0, 0, 1, 0, 0, 0, 1); };
    // This is exactly 1 + 1/128, which a float holds without rounding, so the limit itself is
    // still accepted. The next value is off by 0.01, more than 0.0078125.
    EXPECT_TRUE(CheckMatrixPreservesGray(withFirstRowSum(1.0078125f)));
    EXPECT_FALSE(CheckMatrixPreservesGray(withFirstRowSum(1.01f)));
}
