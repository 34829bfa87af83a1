/*
 * Checks the scaling of float luminance to signed 16-bit, where the highest sample becomes 32767.
 */
#include <Vyk/Diagnostics/Dumps/LuminanceScaling.h>

#include "Support/LogCapture.h"
#include "Support/PixelSamples.h"

#include <cmath>

#include <gtest/gtest.h>

using namespace Vyk;

TEST(LuminanceScaling, MakesTheBrightestPixelWhite)
{
    // Rounding adds 0.5 and cuts off the fraction, so 16383.5 gives 16384 but -32767 gives -32766.
    // A NaN does not count for the maximum and becomes 0, and -9 leaves the range and stops at
    // -32767. An all-zero image stays zero.
    const std::pair<std::vector<float>, std::vector<std::int16_t>> cases[] = {
        {{0, 0.5f, 1, -1}, {0, 16384, 32767, -32766}},
        {{32767, 2.5f, 1.5f, -1.7f}, {32767, 3, 2, -1}},
        {{NAN, 2, 1, -9}, {0, 32767, 16384, -32767}},
        {{0, 0, 0, 0}, {0, 0, 0, 0}},
    };
    for (const auto& [samples, expected] : cases)
    {
        const auto output = ConvertLuminanceImage32fToScaled16s(
            VykTest::MakePixels(kSampleType32f, kSampleLayoutY, 2, 2, samples));
        ASSERT_TRUE(output);
        EXPECT_EQ(VykTest::GetPixels<std::int16_t>(*output), expected);
    }
}

TEST(LuminanceScaling, RefusesOtherImages)
{
    const VykTest::LogCapture log;
    EXPECT_FALSE(ConvertLuminanceImage32fToScaled16s({kSampleType32f, kSampleLayoutRGB_Planar, 1, 1, ""}));
    EXPECT_FALSE(ConvertLuminanceImage32fToScaled16s({kSampleType16s, kSampleLayoutY, 1, 1, ""}));
}
