/*
 * Runs the ip_ipp and ip_cpp integral images through the same checks, comparing each output pixel
 * with a sum taken directly from the input. The output must be one pixel wider and higher than the
 * input.
 */
#include <Vyk/PixelProcessing/Filters/IntegralImage.h>

#include "Support/LogCapture.h"
#include "Support/PixelRegion.h"

#include <gtest/gtest.h>

using namespace Vyk;
using VykTest::PixelRegion;

TEST(IntegralImage, SumsAllPixelsAboveAndToTheLeft)
{
    for (const int height : {1, 4, 7})
    {
        const PixelRegion input(kSampleType32f, kSampleLayoutY, 9, height);
        for (const auto compute : {ip_ipp::ComputeIntegralImage, ip_cpp::ComputeIntegralImage})
        {
            PixelRegion output(kSampleType32f, kSampleLayoutY, 10, height + 1, 2);
            ASSERT_TRUE(compute(*input, *output));
            // Pixel (x, y) sums the columns before x and the rows before y, itself excluded. The
            // first row and column are therefore 0, and (2, 1) is the sum of the first two input
            // pixels.
            output.Expect([&](int x, int y, int) {
                double sum = 0;
                for (int row = 0; row < y; ++row)
                    for (int column = 0; column < x; ++column)
                        sum += input.Get(column, row);
                return sum;
            });
        }
    }
}

TEST(IntegralImage, SaysWhatItRefuses)
{
    const PixelRegion input(kSampleType32f, kSampleLayoutY, 4, 4);
    const PixelRegion bytes(kSampleType8u, kSampleLayoutY, 5, 5);
    const PixelRegion planes(kSampleType8u, kSampleLayoutRGB_Planar, 5, 5);
    const PixelRegion low(kSampleType32f, kSampleLayoutY, 5, 4);
    const VykTest::LogCapture log;
    // This output has the wrong type as well, so the channel count is checked first.
    EXPECT_FALSE(ip_ipp::ComputeIntegralImage(*input, *planes));
    EXPECT_FALSE(ip_ipp::ComputeIntegralImage(*input, *bytes));
    // Too small both ways, yet just the width is reported; the next output has the right width and
    // reaches the height check.
    EXPECT_FALSE(ip_cpp::ComputeIntegralImage(*input, *input));
    EXPECT_FALSE(ip_cpp::ComputeIntegralImage(*input, *low));
    EXPECT_EQ(
        log.Lines(),
        (std::vector<std::string>{
            "ERROR Vyk::ip_ipp::ComputeIntegralImage: Only single channel images are supported.",
            "ERROR Vyk::ip_ipp::ComputeIntegralImage: only float images are supported.",
            "ERROR Vyk::ip_cpp::ComputeIntegralImage: output's width must be greater (by 1 pixel) than "
            "input's.",
            "ERROR Vyk::ip_cpp::ComputeIntegralImage: output's height must be greater (by 1 pixel) than "
            "input's."}));
}
