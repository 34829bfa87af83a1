/*
 * Checks ApplyBilateralFilter against a double-precision reference built pixel by pixel from two
 * Gaussian weights, and against the log lines it leaves when it refuses its input. PixelRegion
 * supplies the images, filled by a lambda where the content matters, and Expect compares an output
 * with a lambda that gives the wanted value at x, y and plane. The arguments after the two images
 * are the window size, the spatial sigma, the sigma for value differences and the border mode.
 */
#include <Vyk/PixelProcessing/Filters/BilateralFilter.h>

#include "Support/LogCapture.h"
#include "Support/PixelRegion.h"
#include "Support/PixelSamples.h"

#include <cmath>

#include <gtest/gtest.h>

using namespace Vyk;
using VykTest::PixelRegion;
using enum BordersManagementMode;

TEST(BilateralFilter, RefusesASigmaOfZero)
{
    const VykTest::LogCapture log;
    const PixelData input = VykTest::MakePixels(kSampleType32f, kSampleLayoutY, 3, 3, std::vector<float>(9));
    PixelData output(kSampleType32f, kSampleLayoutY, 3, 3, "");
    // One zero is enough for a refusal: first the spatial sigma, then the sigma for value
    // differences. Both stand squared in a divisor of the weight formula.
    EXPECT_FALSE(ApplyBilateralFilter(input, output, 3, 0, 1, BordersManagementMode::mirrorBorder));
    EXPECT_FALSE(ApplyBilateralFilter(input, output, 3, 1, 0, BordersManagementMode::mirrorBorder));
}

TEST(BilateralFilter, WeighsNeighboursByDistanceAndDifference)
{
    constexpr int width = 301, height = 13;
    const PixelRegion noise(kSampleType32f, kSampleLayoutY, width, height);
    // The reference works in double, where 2^200 is still finite, so a neighbour's weight across
    // this outlier is exp of a huge negative number, which is 0. The filter must likewise keep the
    // outlier out of the surrounding means and return 2^100 at the pixel itself. Row 6 has a full
    // window even at size 11, where radius 5 leaves rows 5 to 7.
    const PixelRegion input(kSampleType32f, kSampleLayoutY, width, height, [&](int x, int y, int) {
        return x == 200 && y == 6 ? 0x1p100 : noise.Get(x, y);  // the square of the difference is infinite
    });
    for (const auto& [size, mode] :
         {std::pair{3, mirrorBorder}, {5, zeroPadding}, {11, replicateEdgesBorder}})
    {
        const int radius = size / 2;
        PixelRegion output(kSampleType32f, kSampleLayoutY, width, height, 2);
        ASSERT_TRUE(ApplyBilateralFilter(*input, *output, size, 1.5f, 20, mode));
        output.Expect(
            [&, mode = mode](int x, int y, int) {
                // The centre has difference 0 and distance 0, hence weight 1, so the divisor is at
                // least 1 even if the other weights vanish.
                double sum = 0, weights = 0;
                for (int dy = -radius; dy <= radius; ++dy)
                    for (int dx = -radius; dx <= radius; ++dx)
                    {
                        const double value = input.Get(x + dx, y + dy, 0, mode);
                        const double difference = value - input.Get(x, y);
                        const double weight = std::exp(-(dx * dx + dy * dy) / (2 * 1.5 * 1.5)) *
                                              std::exp(-difference * difference / (2 * 20.0 * 20.0));
                        sum += weight * value;
                        weights += weight;
                    }
                return sum / weights;
            },
            1e-4);
    }
}

TEST(BilateralFilter, CopiesWithASingleWeight)
{
    const PixelRegion input(kSampleType32f, kSampleLayoutY, 7, 7);
    PixelRegion output(kSampleType32f, kSampleLayoutY, 7, 7, 2);
    // A window of size 1 holds just the centre, whose weight 1 cancels in the division, so the
    // sigmas have no influence.
    ASSERT_TRUE(ApplyBilateralFilter(*input, *output, 1, 1, 1, mirrorBorder));
    output.Expect([&](int x, int y, int) { return input.Get(x, y); });
}

TEST(BilateralFilter, SaysWhatItRefuses)
{
    // A weighted mean of equal values is that value, so filtered pixels become 2 and untouched
    // ones stay 3. This shows how far the refused loopImage call got: with size 3 it wrote columns
    // 1 to 2 and rows 1 to 8.
    const PixelRegion input(kSampleType32f, kSampleLayoutY, 4, 10, [](int, int, int) { return 2; });
    const PixelRegion output(kSampleType32f, kSampleLayoutY, 4, 10, [](int, int, int) { return 3; });
    const PixelRegion bytes(kSampleType8u, kSampleLayoutY, 4, 10);
    const PixelRegion planes(kSampleType32f, kSampleLayoutYA_Planar, 4, 10);
    const VykTest::LogCapture log;
    // Both the sample type and the even size are wrong here; the log names the type, so that check
    // comes first.
    EXPECT_FALSE(ApplyBilateralFilter(*bytes, *bytes, 4, 1, 1, mirrorBorder));
    EXPECT_FALSE(ApplyBilateralFilter(*input, *output, 4, 1, 1, mirrorBorder));
    EXPECT_FALSE(ApplyBilateralFilter(*input, *output, 5, 1, 1, mirrorBorder));
    EXPECT_FALSE(ApplyBilateralFilter(*planes, *planes, 3, 1, 1, mirrorBorder));
    EXPECT_FALSE(ApplyBilateralFilter(*input, *output, 3, 1, 1, loopImage));
    const std::string worker = "ERROR `anonymous-namespace'::ApplyBilateralFilterT: ";
    EXPECT_EQ(log.Lines(),
              (std::vector<std::string>{"ERROR Vyk::ApplyBilateralFilter: unsupported input sample type",
                                        "ERROR Vyk::ApplyBilateralFilter: invalid kernel size (4)",
                                        worker + "Image to small (4x10, kernelSize:5)",
                                        worker + "Only one plan (Y) images supported",
                                        worker + "Could not handle this border management mode"}));
    // The inside has been filtered by then.
    output.Expect([](int x, int y, int) { return x == 0 || x == 3 || y == 0 || y == 9 ? 3 : 2; });
}
