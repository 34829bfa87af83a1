/*
 * Checks clamping and two-value thresholding in place, on bytes and signed words, with bounds and
 * replacement values that the sample type cannot hold.
 */
#include <Vyk/PixelProcessing/Buffers/Thresholds.h>
#include <Vyk/PixelProcessing/ImageTools/ImageTools.h>

#include "Support/TestImage.h"

#include <gmock/gmock.h>

using namespace Vyk;
using namespace VykTest;
using testing::ElementsAre;

TEST(Thresholds, LimitAndSeparateSamples)
{
    const ImageTools* const tools = GetImageToolsInstance();
    Image8u bytes(kSampleType8u, kSampleLayoutRGB_Planar, 1, 1, {5, 100, 250});
    ASSERT_TRUE(SaturateImageInPlace(tools, &bytes, -20, 200));
    EXPECT_THAT(bytes.Samples(), ElementsAre(5, 100, 200));
    // Both bounds belong to the range: 5 and 100 take 300, limited to 255, while 200 lies outside
    // and takes 0.
    ASSERT_TRUE(ThresholdImage(tools, &bytes, &bytes, 5, 100, 0, 300));
    EXPECT_THAT(bytes.Samples(), ElementsAre(255, 255, 0));
    ASSERT_TRUE(SaturateImageInPlace(tools, &bytes, 10, 10));
    EXPECT_THAT(bytes.Samples(), ElementsAre(10, 10, 10));
    EXPECT_FALSE(SaturateImageInPlace(tools, &bytes, 11, 10));

    Image16s words(kSampleType16s, kSampleLayoutY, 3, 1, {-5, 0, 5});
    EXPECT_FALSE(ThresholdBuffer8u(tools, &words, &words, 0, 1, 0, 1));
    // -5 and 5 lie outside and take 100000, limited to 32767; 0 lies inside and takes -100000,
    // limited to -32768.
    ASSERT_TRUE(ThresholdBuffer(tools, &words, &words, -1, 1, 100000, -100000));
    EXPECT_THAT(words.Samples(), ElementsAre(32767, -32768, 32767));
}
