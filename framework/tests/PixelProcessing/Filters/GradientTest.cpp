/*
 * Checks differences between neighbouring pixels, and the shock filter built on them, against
 * formulas evaluated pixel by pixel. The formulas read through PixelRegion::Get with a border
 * mode, so the image edges are compared as well as the inside. Slope and Sign restate the two
 * ingredients of the shock filter; they are first compared with the library's own functions and
 * then combined to predict whole filter passes.
 */
#include <Vyk/PixelProcessing/Filters/Laplacians.h>
#include <Vyk/PixelProcessing/Filters/ShockFilter.h>
#include <Vyk/PixelProcessing/Filters/SpatialGradient.h>

#include "Support/LogCapture.h"
#include "Support/PixelRegion.h"

#include <algorithm>
#include <array>
#include <cmath>

#include <gtest/gtest.h>

using namespace Vyk;
using VykTest::LogCapture;
using VykTest::PixelRegion;
using enum BordersManagementMode;

namespace
{

// Sign finds the image edge from these constants, so an image passed to it must have this size.
constexpr int kWidth = 37, kHeight = 6;

/// Pairs of types for which both operations are defined.
constexpr std::pair<SampleType, SampleType> kTypes[] = {{kSampleType8u, kSampleType16s},
                                                        {kSampleType8u, kSampleType32f},
                                                        {kSampleType16s, kSampleType32f},
                                                        {kSampleType32f, kSampleType32f}};

}  // namespace

TEST(SpatialGradient, SubtractsThePixelFromItsNeighbour)
{
    // Indexed by the numeric value of SpatialDirection: 0 is the row above, 1 the column to the
    // left, 2 the row below, 3 the column to the right. Reordering that enum means reordering this
    // table.
    constexpr std::pair<int, int> steps[] = {{0, -1}, {-1, 0}, {0, 1}, {1, 0}};
    for (const auto& [from, to] : kTypes)
        for (const auto mode : {replicateEdgesBorder, loopImage})
            for (int direction = 0; direction < 4; ++direction)
            {
                const PixelRegion input(from, kSampleLayoutYA_Planar, kWidth, kHeight);
                PixelRegion output(to, kSampleLayoutYA_Planar, kWidth, kHeight, 2);
                ASSERT_TRUE(ComputeGradient(SpatialDirection(direction), mode, *input, *output));
                output.Expect([&, step = steps[direction]](int x, int y, int plane) {
                    // The border mode matters just for the neighbour. For direction 0 in row 0,
                    // replicated edges read the pixel itself and give 0, while loopImage reads row
                    // 5, the last one.
                    return input.Get(x + step.first, y + step.second, plane, mode) - input.Get(x, y, plane);
                });
            }
}

TEST(SpatialGradient, WrapsWordsAround)
{
    const PixelRegion input(kSampleType16s, kSampleLayoutY, 3, 1,
                            [](int x, int, int) { return x == 1 ? -32768 : 32767; });
    PixelRegion output(kSampleType16s, kSampleLayoutY, 3, 1);
    ASSERT_TRUE(ComputeGradient(SpatialDirection::right, replicateEdgesBorder, *input, *output));
    // Differences are kept modulo 65536. At x = 0, -32768 - 32767 = -65535 becomes 1; at x = 1,
    // 32767 + 32768 = 65535 becomes -1; at x = 2 the replicated edge gives 0. Saturating
    // arithmetic would fail here.
    output.Expect([](int x, int, int) { return std::array{1, -1, 0}[x]; });
}

TEST(SpatialGradient, SaysWhatItRefuses)
{
    const PixelRegion bytes(kSampleType8u, kSampleLayoutY, 1, 4), words(kSampleType16u, kSampleLayoutY, 1, 4);
    const PixelRegion wide(kSampleType16s, kSampleLayoutY, 2, 4),
        output(kSampleType16s, kSampleLayoutY, 1, 4, 2);
    const LogCapture log;
    // Takes the direction as an int so that values naming no neighbour, such as 7, can be passed
    // too.
    const auto compute = [](int direction, BordersManagementMode mode, const PixelRegion& from,
                            const PixelRegion& to) {
        EXPECT_FALSE(ComputeGradient(SpatialDirection(direction), mode, *from, *to));
    };
    compute(0, loopImage, bytes, wide);
    compute(0, loopImage, words, output);
    // Several arguments are wrong in some of these calls, which pins the order of the checks:
    // output type, then direction, then border mode, then image size.
    compute(7, mirrorBorder, bytes, bytes);
    compute(7, mirrorBorder, bytes, output);
    compute(0, mirrorBorder, bytes, output);
    compute(3, loopImage, bytes, output);
    EXPECT_EQ(log.Lines(), (std::vector<std::string>{
                               "ERROR Vyk::ComputeGradient: Input and diff images should have same format",
                               "ERROR Vyk::ComputeGradient: unsupported input sample type",
                               "ERROR Vyk::ComputeGradient: unsupported output sample type",
                               "ERROR `anonymous-namespace'::ComputeGradientT: Invalid neighbor",
                               "ERROR `anonymous-namespace'::ComputeGradientT: Invalid behavior",
                               "ERROR `anonymous-namespace'::ComputeGradientT: Image to small (1x4)"}));
}

TEST(Laplacians, SubtractTwiceThePixelFromItsNeighbours)
{
    for (const auto& [from, to] : kTypes)
    {
        const PixelRegion input(from, kSampleLayoutYA_Planar, kWidth, kHeight);
        PixelRegion horizontal(to, kSampleLayoutYA_Planar, kWidth, kHeight, 2);
        PixelRegion vertical(to, kSampleLayoutYA_Planar, kWidth, kHeight, 3);
        ASSERT_TRUE(ComputeLaplacians(*input, *horizontal, *vertical));
        const auto difference = [&](int dx, int dy) {
            // The offsets are captured by value because this lambda outlives the call that made
            // it; the input is captured by reference and must outlive both uses. At x = 0 the
            // replicated left neighbour is the pixel itself, so 10 followed by 14 gives 10 + 14 -
            // 20 = 4.
            return [=, &input](int x, int y, int plane) {
                return input.Get(x - dx, y - dy, plane, replicateEdgesBorder) +
                       input.Get(x + dx, y + dy, plane, replicateEdgesBorder) - 2 * input.Get(x, y, plane);
            };
        };
        horizontal.Expect(difference(1, 0));
        vertical.Expect(difference(0, 1));
    }
}

TEST(Laplacians, SayWhatTheyRefuse)
{
    const PixelRegion words(kSampleType16s, kSampleLayoutY, 1, 4),
        floats(kSampleType32f, kSampleLayoutY, 1, 4);
    const PixelRegion interlaced(kSampleType32f, kSampleLayoutYA_Interlaced, 3, 4);
    const LogCapture log;
    EXPECT_FALSE(ComputeLaplacians(*interlaced, *words, *floats));
    // The two outputs differ in type here, which is reported before their types are looked at one
    // by one.
    EXPECT_FALSE(ComputeLaplacians(*words, *words, *floats));
    EXPECT_FALSE(ComputeLaplacians(*words, *words, *words));
    EXPECT_FALSE(ComputeLaplacians(*words, *floats, *floats));
    EXPECT_EQ(log.Lines(), (std::vector<std::string>{
                               "ERROR Vyk::ComputeLaplacians: expecting planar images",
                               "ERROR Vyk::ComputeLaplacians: images don't have the same properties",
                               "ERROR Vyk::ComputeLaplacians: unsupported output sample type",
                               "ERROR `anonymous-namespace'::ComputeLaplacians_T: Image to small (1x4)"}));
}

namespace
{

// Takes the smaller squared difference, forward or backward, along each axis and returns the root
// of their sum. With 2, 5, 9 along the row the squares are 16 and 9, so 9 is kept; if the column
// adds 0, the slope is 3. On an image edge the replicated neighbour equals the pixel, so the axis
// crossing that edge adds nothing.
double Slope(const PixelRegion& image, int x, int y)
{
    const auto flatter = [&](int dx, int dy) {
        const double c = image.Get(x, y), next = image.Get(x + dx, y + dy, 0, replicateEdgesBorder) - c;
        const double last = c - image.Get(x - dx, y - dy, 0, replicateEdgesBorder);
        return std::min(next * next, last * last);
    };
    return std::sqrt(flatter(1, 0) + flatter(0, 1));
}

double Sign(const PixelRegion& image, int x, int y)
{
    // Edge pixels count as flat, and returning here also keeps the reads below inside the image.
    if (x == 0 || y == 0 || x == kWidth - 1 || y == kHeight - 1) return 0;
    const double laplacian = image.Get(x - 1, y) + image.Get(x + 1, y) + image.Get(x, y - 1) +
                             image.Get(x, y + 1) - 4 * image.Get(x, y);
    // Subtracting the two comparisons yields 1, 0 or -1. Neighbours 1, 2, 3, 4 around a 2 give 10
    // - 8 = 2, hence 1.
    return (laplacian > 0) - (laplacian < 0);
}

}  // namespace

TEST(ShockFilter, MovesPixelsAwayFromTheMeanOfTheirNeighbours)
{
    const PixelRegion input(kSampleType32f, kSampleLayoutY, kWidth, kHeight);
    PixelRegion output(kSampleType32f, kSampleLayoutY, kWidth, kHeight, 2);
    ASSERT_TRUE(ComputeNormXY(*input, *output));
    output.Expect([&](int x, int y, int) { return Slope(input, x, y); }, 1e-4);
    ASSERT_TRUE(ComputeLaplacianSign(*input, *output));
    output.Expect([&](int x, int y, int) { return Sign(input, x, y); });

    PixelRegion once(kSampleType32f, kSampleLayoutY, kWidth, kHeight, 3);
    // One pass with step 0.25. A pixel of 10 whose neighbours are higher on average has sign 1,
    // and with slope 4 it drops to 10 - 0.25 * 4 = 9.
    ASSERT_TRUE(ApplyShockFilter(*input, *once, 1, 0.25f, 0));
    once.Expect(
        [&](int x, int y, int) { return input.Get(x, y) - 0.25 * Sign(input, x, y) * Slope(input, x, y); },
        1e-4);
    // Two passes must equal one more pass over the single-pass result, so the expected values
    // start from the image just checked.
    ASSERT_TRUE(ApplyShockFilter(*input, *output, 2, 0.25f, 0));
    output.Expect(
        [&](int x, int y, int) { return once.Get(x, y) - 0.25 * Sign(once, x, y) * Slope(once, x, y); },
        1e-4);
    // Zero passes must still copy the input: the output holds the two-pass result, so a call that
    // wrote nothing would be noticed.
    ASSERT_TRUE(ApplyShockFilter(*input, *output, 0, 0.25f, 0));
    output.Expect([&](int x, int y, int) { return input.Get(x, y); });
}

TEST(ShockFilter, SaysWhatItRefuses)
{
    const PixelRegion low(kSampleType32f, kSampleLayoutY, 5, 1), words(kSampleType16s, kSampleLayoutY, 5, 5);
    const PixelRegion planes(kSampleType32f, kSampleLayoutRGB_Planar, 5, 5);
    const LogCapture log;
    // The sizes and types are chosen so that each call fails at a different check and logs one
    // line.
    EXPECT_FALSE(ApplyShockFilter(*low, *low, 1, 1, 0));
    EXPECT_FALSE(ApplyShockFilter(*words, *words, 1, 1, 0));
    EXPECT_FALSE(ApplyShockFilter(*planes, *planes, 1, 1, 0));
    EXPECT_FALSE(ComputeLaplacianSign(*planes, *planes));
    EXPECT_FALSE(ComputeNormXY(*words, *words));
    EXPECT_EQ(log.Lines(),
              (std::vector<std::string>{"ERROR Vyk::ApplyShockFilter: Image to small (5x1)",
                                        "ERROR Vyk::ApplyShockFilter: Only float images supported",
                                        "ERROR Vyk::ApplyShockFilter: Only one plan (Y) images supported",
                                        "ERROR Vyk::ComputeLaplacianSign: Error while computing laplacians",
                                        "ERROR Vyk::ComputeNormXY: Error while computing Gradients"}));
}
