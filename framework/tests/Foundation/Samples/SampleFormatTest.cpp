/*
 * Checks how sample layouts map to their interlaced, planar and alpha-free counterparts, and how
 * floats survive the way through 16-bit floats and back.
 */
#include <Vyk/Foundation/Samples/SampleElement.h>
#include <Vyk/Foundation/Samples/SampleFormat.h>

#include "Support/LogCapture.h"

#include <cmath>
#include <limits>

#include <gtest/gtest.h>

using namespace Vyk;

TEST(SampleFormat, LayoutsChangeTheirArrangement)
{
    EXPECT_EQ(GetInterlacedSampleLayout(kSampleLayoutBGRA_Planar), kSampleLayoutBGRA_Interlaced);
    EXPECT_EQ(GetPlanarSampleLayout(kSampleLayoutCMYK_Interlaced), kSampleLayoutCMYK_Planar);
    EXPECT_EQ(GetSampleLayoutWithoutAlpha(kSampleLayoutARGB_Interlaced), kSampleLayoutRGB_Interlaced);

    const VykTest::LogCapture log;
    // BGR has no planar counterpart here, so the result is the unknown layout and an error is
    // logged.
    EXPECT_EQ(GetPlanarSampleLayout(kSampleLayoutBGR_Interlaced), kSampleLayoutUnknown);
    EXPECT_EQ(log.Lines().at(0),
              "ERROR Vyk::GetPlanarSampleLayout : Got unexpected SampleLayout SampleLayoutBGR_Interlaced");
}

TEST(SampleElement, HalfFloatsKeepTheirValueAndSpecialCases)
{
    for (const float value : {0.0f, -0.0f, 1.0f, 0.5f, 255.0f, -65504.0f})
    {
        const float back = DecodeFloat16(EncodeFloat16(value));
        EXPECT_EQ(back, value);
        // Needed on its own, since 0.0 and -0.0 compare equal.
        EXPECT_EQ(std::signbit(back), std::signbit(value));
    }
    // The largest finite half float is 65504 (0x7BFF). Rounding to nearest would make 65535
    // infinite, but here it stays finite, while 70000 becomes infinity (0x7C00).
    EXPECT_EQ(EncodeFloat16(65535.0f).bits, 0x7BFF);
    EXPECT_EQ(EncodeFloat16(70000.0f).bits, 0x7C00);
    // With the low ten bits at zero the number would read as infinity.
    EXPECT_GT(EncodeFloat16(std::numeric_limits<float>::quiet_NaN()).bits & 0x3FF, 0);
}
