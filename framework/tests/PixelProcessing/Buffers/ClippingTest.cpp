/*
 * Checks how samples beyond a threshold are marked or inverted, either directly or through flags
 * stored in an alpha channel. The flag path takes two steps: one call packs the flags, and a later
 * one reads them back to change another image.
 */
#include <Vyk/PixelProcessing/Buffers/Clipping.h>

#include "Support/LogCapture.h"
#include "Support/TestImage.h"

#include <gmock/gmock.h>

using namespace Vyk;
using namespace VykTest;
using testing::ElementsAre;

TEST(Clipping, MapsSamplesAgainstAThreshold)
{
    Image8u in(kSampleType8u, kSampleLayoutY, 3, 1, {126, 127, 255}),
        out(kSampleType8u, kSampleLayoutY, 3, 1, {1});
    Image16s words(kSampleType16s, kSampleLayoutY, 3, 1, {1});
    // Half of 255 is 127.5, yet 127 already passes, as the threshold is cut to a whole number and
    // true admits an equal sample. With false, 127 fails.
    ASSERT_TRUE(ClippingBuffer(&in, &out, true, 0.5f));
    EXPECT_THAT(out.Samples(), ElementsAre(0, 255, 255));
    ASSERT_TRUE(ClippingBuffer8u(&in, &out, 127, false));
    EXPECT_THAT(out.Samples(), ElementsAre(0, 0, 255));
    EXPECT_FALSE(ClippingBuffer16s(&words, &out, 0, true));
}

TEST(Clipping, InvertsClippedColors)
{
    const LogCapture log;
    Image8u in(kSampleType8u, kSampleLayoutRGB_Planar, 1, 1, {230, 229, 0}),
        out(kSampleType8u, kSampleLayoutBGRA_Interlaced, 1, 1, {7}),
        wide(kSampleType8u, kSampleLayoutRGB_Planar, 2, 1, {0});
    const float high = 0.9f, one = 1;
    // The limit is 0.9 * 255 = 229.5, so 230 is inverted to 25 and 229 stays. Alpha keeps its 7.
    ASSERT_TRUE(ClippingBuffer(&in, &out, nullptr, &high));
    EXPECT_THAT(out.Samples(), ElementsAre(0, 229, 25, 7));
    EXPECT_FALSE(ClippingBuffer(&wide, &out, nullptr, &high));
    EXPECT_FALSE(ClippingBuffer(&in, &out, &one, nullptr));
    EXPECT_THAT(log.Lines(),
                ElementsAre("ERROR Inconsistent dimensions", "ERROR inconsistent threshold values"));
}

TEST(Clipping, KeepsItsFlagsInAlpha)
{
    Image8u red(kSampleType8u, kSampleLayoutRGB_Planar, 1, 1, {255, 0, 0});
    // The channel at position p sets bit 7 - p when too high and bit 3 - p when too low. In ARGB,
    // red sets 0x40, green 0x02 and blue 0x01, together 0x43.
    for (const auto& [layout, flags] :
         {std::pair{kSampleLayoutARGB_Interlaced, std::vector<std::uint8_t>{0x43, 9, 9, 9}},
          {kSampleLayoutBGRA_Interlaced, {9, 9, 9, 0x2C}}})
    {
        Image8u mask(kSampleType8u, layout, 1, 1, {9});
        ASSERT_TRUE(ClippingBuffer_AlphaPack(&red, &mask, 0.1f, 0.9f));
        EXPECT_EQ(mask.Samples(), flags);
        Image16s image(kSampleType16s, kSampleLayoutRGB_Planar, 1, 1, {100, -5, 100});
        // Only the low flags are applied, so red stays 100 and blue becomes 32767 - 100 = 32667.
        ASSERT_TRUE(ClippingBuffer_AlphaMask(&image, &mask, true, false));
        EXPECT_THAT(image.Samples(), ElementsAre(100, 32767, 32667));
    }
}
