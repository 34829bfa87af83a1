/*
 * Checks how a planar RGB image is reduced to one plane by maximum, minimum, luminance or average,
 * and that float samples and an output with several planes are refused. Each case creates two
 * images of equal size and type, fills the input with one colour and reads one sample of the
 * output.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Conversion/SinglePlaneConversion.h>
#include <Vyk/PixelProcessing/ImageTools/ImageTools.h>
#include <Vyk/PixelProcessing/Operations/PixelFill.h>

#include "Support/LogCapture.h"

#include <gtest/gtest.h>

using namespace Vyk;
using Mode = SinglePlaneConversionMode;

TEST(SinglePlaneConversion, ReducesPlanesByEachMode)
{
    struct Case
    {
        SampleType type;
        std::vector<float> rgb;
        Mode mode;
        int result;  // -1 when it refuses
    };
    // For {10, 200, 30} the luminance is 2.99 + 117.4 + 3.42 = 123.81, cut to 123, and the average
    // is 240 / 3 = 80. The 16u luminance is sensitive to the precision of the weights: 0.299,
    // 0.587 and 0.114 would give 35250, not 35244.
    const Case cases[] = {
        {kSampleType8u, {10, 200, 30}, Mode::Maximum, 200},
        {kSampleType8u, {10, 200, 30}, Mode::Minimum, 10},
        {kSampleType8u, {10, 200, 30}, Mode::Luminance, 123},
        {kSampleType8u, {10, 200, 30}, Mode::Average, 80},
        {kSampleType16u, {100, 60000, 1}, Mode::Maximum, 60000},
        {kSampleType16u, {100, 60000, 1}, Mode::Luminance, 35244},
        {kSampleType32f, {1, 2, 3}, Mode::Maximum, -1},
    };
    for (const Case& c : cases)
    {
        VYKImage input, output;
        ASSERT_TRUE(VYKImage_Create(&input, 5, 3, c.type, kSampleLayoutRGB_Planar, nullptr, ""));
        ASSERT_TRUE(VYKImage_Create(&output, 5, 3, c.type, kSampleLayoutY, nullptr, ""));
        ASSERT_TRUE(FillPixelData(*input.GetPixelData(), c.rgb));
        // Success is expected exactly when the case has a result. After a refusal there is no
        // output to look at.
        ASSERT_EQ(ConvertToSinglePlane(input, output, GetImageToolsInstance(), c.mode), c.result >= 0);
        if (c.result < 0) continue;
        // Index 4 is the last sample of the first row, so padding between rows cannot shift it.
        const void* samples = output.GetChannelBufferAddress(0);
        EXPECT_EQ(c.type == kSampleType8u ? static_cast<const std::uint8_t*>(samples)[4]
                                          : static_cast<const std::uint16_t*>(samples)[4],
                  c.result);
    }
}

TEST(SinglePlaneConversion, RefusesAnOutputWithSeveralPlanes)
{
    VYKImage input, output;
    ASSERT_TRUE(VYKImage_Create(&input, 2, 2, kSampleType8u, kSampleLayoutRGB_Planar, nullptr, ""));
    ASSERT_TRUE(VYKImage_Create(&output, 2, 2, kSampleType8u, kSampleLayoutRGB_Planar, nullptr, ""));
    const VykTest::LogCapture log;
    EXPECT_FALSE(ConvertToSinglePlane(input, output, GetImageToolsInstance(), Mode::Maximum));
    // The whole message is compared, so its wording has to stay as it is in the converter.
    EXPECT_EQ(log.Lines().at(0), "ERROR ConvertToSinglePlane: Output image has more than 1 plan");
}
