/*
 * Checks the forward Haar transform against block sums taken straight from the input, then checks
 * that the backward transform restores that input. The forward call fills both the coefficients
 * and a work image twice as wide and high, which holds sums for the different block sizes. The
 * backward call reads the coefficients, so it has to come after the forward one.
 */
#include <Vyk/PixelProcessing/Filters/HaarWavelets.h>

#include "Support/LogCapture.h"
#include "Support/PixelRegion.h"

#include <gtest/gtest.h>

using namespace Vyk;
using VykTest::PixelRegion;

namespace
{

/// The sum of a square of pixels.
double Sum(const PixelRegion& image, int size, int column, int row, int plane)
{
    double sum = 0;
    // Column and row count squares, not pixels: size 2, column 3, row 2 covers x 6 to 7 and y 4 to
    // 5.
    for (int y = row * size; y < (row + 1) * size; ++y)
        for (int x = column * size; x < (column + 1) * size; ++x)
            sum += image.Get(x, y, plane);
    return sum;
}

}  // namespace

TEST(HaarWavelets, SplitsSumsIntoDifferencesAndBack)
{
    for (const int size : {1, 2, 16})
    {
        const PixelRegion input(kSampleType16s, kSampleLayoutRGB_Planar, size, size);
        PixelRegion output(kSampleType32s, kSampleLayoutRGB_Planar, size, size, 2);
        PixelRegion work(kSampleType32s, kSampleLayoutRGB_Planar, 2 * size, 2 * size, 3);
        ASSERT_TRUE(ForwardHaarWaveletTransform(*input, *output, *work));
        output.Expect([&](int x, int y, int plane) {
            // Blocks are as many times smaller as their differences lie near the origin.
            int blocks = 1;
            // Finds the number of blocks per side at the level that (x, y) belongs to. For (5, 2)
            // the loop stops at 8 and halving gives 4; with size 16, half is then 2, and column 2,
            // row 4 pick four 2x2 squares. At (0, 0) the loop never runs and halving gives 0,
            // which marks the total of the plane.
            while (blocks <= std::max(x, y))
                blocks *= 2;
            blocks /= 2;
            if (blocks == 0) return Sum(input, size, 0, 0, plane);
            const int half = size / blocks / 2;
            const bool isHorizontal = x >= blocks, isVertical = y >= blocks;
            const int column = 2 * (x % blocks), row = 2 * (y % blocks);
            const auto sum = [&](int dx, int dy) { return Sum(input, half, column + dx, row + dy, plane); };
            // Quarters in reading order: a and b on top, c and d below. For 1, 2, 3, 5 the
            // horizontal difference is 3, the vertical 5 and the diagonal -1. Nothing is divided,
            // which lets integers be restored without loss.
            const double a = sum(0, 0), b = sum(1, 0), c = sum(0, 1), d = sum(1, 1);
            if (isHorizontal && isVertical) return b + c - a - d;
            return isHorizontal ? b + d - a - c : c + d - a - b;
        });
        if (size == 16)
        {
            // Sums of n by n blocks start at (n, n) in the work image. The planes share this area,
            // so what remains after the call belongs to plane 2.
            EXPECT_EQ(work.Get(8 + 3, 8 + 2), Sum(input, 2, 3, 2, 2)) << "sums of the last plane";
            EXPECT_EQ(work.Get(2 + 1, 2), Sum(input, 8, 1, 0, 2));
            EXPECT_EQ(work.Get(16 + 5, 8 + 1), input.Get(5, 2, 2) + input.Get(5, 3, 2)) << "of two rows";
            EXPECT_EQ(work.Get(8 + 1, 16 + 5), input.Get(2, 5, 2) + input.Get(3, 5, 2)) << "of two columns";
        }
        PixelRegion back(kSampleType16s, kSampleLayoutRGB_Planar, size, size, 4);
        ASSERT_TRUE(BackwardHaarWaveletTransform(*output, *back));
        back.Expect([&](int x, int y, int plane) { return input.Get(x, y, plane); });
    }
}

TEST(HaarWavelets, SaysWhatItRefuses)
{
    const auto make = [](SampleType type, int width, int height, SampleLayout layout = kSampleLayoutY) {
        return PixelRegion(type, layout, width, height);
    };
    const PixelRegion words = make(kSampleType16s, 4, 4), output = make(kSampleType32s, 4, 4);
    const PixelRegion work = make(kSampleType32s, 8, 8), six = make(kSampleType16s, 6, 6);
    const PixelRegion oblong = make(kSampleType16s, 4, 8);
    const PixelRegion interlaced = make(kSampleType16s, 4, 4, kSampleLayoutBGR_Interlaced);
    const VykTest::LogCapture log;
    EXPECT_FALSE(ForwardHaarWaveletTransform(*words, *output, *output));
    EXPECT_FALSE(ForwardHaarWaveletTransform(*output, *output, *work));
    EXPECT_FALSE(BackwardHaarWaveletTransform(*six, *six));
    EXPECT_FALSE(BackwardHaarWaveletTransform(*oblong, *oblong));
    EXPECT_FALSE(BackwardHaarWaveletTransform(*interlaced, *interlaced));
    EXPECT_FALSE(BackwardHaarWaveletTransform(*output, *output));
    // These checks log their own line before the calling function adds a second, so six calls
    // leave ten lines.
    const std::string basic = "ERROR `anonymous-namespace'::BasicHaarChecks ";
    const std::string backward = "ERROR Vyk::BackwardHaarWaveletTransform ";
    EXPECT_EQ(
        log.Lines(),
        (std::vector<std::string>{
            "ERROR `anonymous-namespace'::MeanPatchsHaarChecks mean's size must twice of output's one",
            "ERROR Vyk::ForwardHaarWaveletTransform invalid meanPatchs matrix",
            "ERROR Vyk::ForwardHaarWaveletTransform input must be in 16s", basic + "invalid input's width",
            backward + "invalid inputs", basic + "input data should be a square", backward + "invalid inputs",
            basic + "data must be in single plan or RGB planar", backward + "invalid inputs",
            backward + "output must be in 16s"}));
}
