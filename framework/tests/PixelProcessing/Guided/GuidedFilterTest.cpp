/*
 * Checks the guided filter against OpenCV, against itself in other modes, and step by step. The
 * filter is run on whole images, on tiles that hold only the pixels it needs, in place, in two
 * halves with mean images between them, and through a reference version, and the results must
 * agree. Further tests feed it operands it must refuse, and require a logged message and an
 * untouched output. The last two tests cover the conversion of gray images to floats and back, and
 * the scaling of samples to the sum one.
 */
#include <Vyk/PixelProcessing/Guided/GuidedFilter.h>
#include <Vyk/PixelProcessing/Guided/GuidedFilterSteps.h>
#include <Vyk/PixelProcessing/Guided/Normalization.h>
#include <Vyk/PixelProcessing/ImageTools/ImageTools.h>

#include "PixelProcessing/Guided/GrayImages.h"
#include "Support/LogCapture.h"
#include "Support/TestImage.h"

#include <gmock/gmock.h>
#include <opencv2/ximgproc/edge_filter.hpp>

using namespace Vyk;
using namespace VykTest;
using testing::ElementsAre;

namespace
{

constexpr Size kSize(61, 47);
constexpr Rect kAll = Rect::FromSize(kSize);
constexpr int kRadius = 3;
constexpr float kEpsilon = 0.1f;

/// Half a level for rounding.
double Tolerance(SampleType type) { return 1e-4 * FullScale(type) + (type == kSampleType32f ? 0 : 0.5); }

TEST(GuidedFilter, AgreesWithOpenCVUpToTheEdges)
{
    for (const SampleType type : {kSampleType8u, kSampleType16s, kSampleType32f})
        for (const bool isSelfGuided : {true, false})
        {
            // A second seed gives the guide other grain over the same squares.
            const VYKImage input = Scene(type, kSize), guide = isSelfGuided ? input : Scene(type, kSize, 2);
            VYKImage output = Blank(type, kSize);
            ASSERT_TRUE(GuidedFilter(input, guide, output, kAll, kRadius, kEpsilon, nullptr));

            cv::Mat p, i, expected, got;
            // Both images are brought to the unit range first, so that one epsilon suits all three
            // sample types. The expected result is scaled back before the comparison.
            MatOf(input).convertTo(p, CV_32F, 1 / FullScale(type));
            MatOf(guide).convertTo(i, CV_32F, 1 / FullScale(type));
            // OpenCV takes the guide first and adds its last argument to the variance as it is.
            // GuidedFilter squares its epsilon itself, so 0.1 has to be passed here as 0.01.
            cv::ximgproc::guidedFilter(i, p, expected, kRadius, kEpsilon * kEpsilon);
            MatOf(output).convertTo(got, CV_32F);
            // For 8 bits the tolerance is 0.0255 + 0.5 levels, for 16 bits 3.2767 + 0.5, and for
            // floats 0.0001.
            EXPECT_LE(cv::norm(got, expected * FullScale(type), cv::NORM_INF), Tolerance(type)) << type;
        }
}

TEST(GuidedFilter, TilesHalvesAndTheReferenceGiveTheSameResult)
{
    // Two averages of radius 3 follow each other, so a result pixel depends on input up to 6
    // pixels away. The tile to read is therefore (14, 4) with 42 by 33 pixels, which still lies
    // inside the image.
    const Rect roi(20, 10, 30, 21), read = roi.GetInflatedRect(2 * kRadius);
    for (const SampleType type : {kSampleType8u, kSampleType16s, kSampleType32f})
    {
        SCOPED_TRACE(type);
        const double tolerance = type == kSampleType32f ? 1e-5 : 1;
        const VYKImage input = Scene(type, kSize), guide = Scene(type, kSize, 2);
        VYKImage whole = Blank(type, kSize);
        ASSERT_TRUE(GuidedFilter(input, guide, whole, kAll, kRadius, kEpsilon, nullptr));

        VYKImage inPlace = TileOf(input, read);
        ASSERT_TRUE(GuidedFilter(inPlace, guide, inPlace, roi, kRadius, kEpsilon, nullptr));
        EXPECT_LE(LargestDifference(inPlace, whole, roi), tolerance);
        // The strip of 6 columns to the left of roi was read but is not part of the result, so it
        // must still hold the input.
        EXPECT_EQ(LargestDifference(inPlace, input, Rect(read.GetTopLeftPoint(), {2 * kRadius, 30})), 0);

        // One mean image has memory for roi only, the other for the whole image. Both steps must
        // find the right pixels in either.
        VYKImage a = Blank(kSampleType32f, kSize, roi), b = Blank(kSampleType32f, kSize);
        VYKImage applied = Blank(type, kSize, roi);
        ASSERT_TRUE(GuidedFilterExecuteOnlyMeans(input, guide, roi, kRadius, kEpsilon, a, b, nullptr));
        ASSERT_TRUE(GuidedFilterApplyMeansAndGuide(a, b, guide, roi, applied, nullptr));
        EXPECT_LE(LargestDifference(applied, whole, roi), tolerance);

        VYKImage overwritten = TileOf(guide, kAll), below = *overwritten.GetVirtualFullResView(roi);
        // The output now starts at row 3 of the guide's own memory, while roi needs guide rows 10
        // to 30. Results thus land on guide pixels that the same call has to read, and must not
        // replace them too early.
        below.SetChannelBufferAddress(MatOf(overwritten).ptr(3), 0);
        ASSERT_TRUE(GuidedFilterApplyMeansAndGuide(a, b, overwritten, roi, below, nullptr));
        EXPECT_EQ(LargestDifference(below, applied), 0);

        VYKImage reference = Blank(type, kSize, roi);
        ASSERT_TRUE(GuidedFilterRef(input, TileOf(guide, read), reference, roi, kRadius, kEpsilon));
        EXPECT_LE(LargestDifference(reference, whole, roi), tolerance);
    }
}

TEST(GuidedFilter, GivesTheSameBitsWithoutBuffersOfTheWholeImage)
{
    // The cases cover a window that is large for the image, regions that touch its edges, a single
    // row, and a tile of 7 by 5 pixels that is smaller than the window of 17 by 17.
    const struct
    {
        Rect pixels, roi;
        int radius;
        float epsilon = kEpsilon;
    } cases[] = {{kAll, kAll, 1},
                 {kAll, kAll, 15},
                 {kAll, {0, 30, 9, 17}, 4},
                 {kAll, {40, 0, 21, 1}, 3, 0.001f},
                 {{20, 10, 7, 5}, {20, 11, 6, 4}, 8}};
    for (const SampleType type : {kSampleType8u, kSampleType16s, kSampleType32f})
        for (const auto& c : cases)
            for (const bool isSelfGuided : {true, false})
            {
                SCOPED_TRACE(testing::Message() << type << ' ' << c.radius << ' ' << isSelfGuided);
                VYKImage input = TileOf(Scene(type, kSize), c.pixels), other = Scene(type, kSize, 2);
                // A reference, not a copy: when self-guided, the in-place call below overwrites
                // its guide together with its input.
                const VYKImage& guide = isSelfGuided ? input : other;
                VYKImage buffered = Blank(type, kSize, c.roi), byRows = Blank(type, kSize, c.roi);
                ASSERT_TRUE(GuidedFilter(input, guide, buffered, c.roi, c.radius, c.epsilon,
                                         GetImageToolsInstance()));
                ASSERT_TRUE(GuidedFilter(input, guide, byRows, c.roi, c.radius, c.epsilon, nullptr));
                EXPECT_EQ(LargestDifference(byRows, buffered), 0);
                // This has to come last, since it destroys the input that the two calls above
                // need.
                ASSERT_TRUE(GuidedFilter(input, guide, input, c.roi, c.radius, c.epsilon, nullptr));
                EXPECT_EQ(LargestDifference(input, buffered, c.roi), 0);
            }
}

TEST(GuidedFilter, ReferenceStaysInsideASmallerGuideAndSaturates)
{
    const Image16u input(kSampleType16u, kSampleLayoutY, 20, 20, {40000});
    const Rect roi(8, 8, 2, 1);
    // The guide has memory for the 2 by 1 pixels of roi only, though the radius of 3 reaches far
    // beyond them.
    const Image16u guide(kSampleType16u, kSampleLayoutY, 20, 20, {100}, roi);
    Image16u output(kSampleType16u, kSampleLayoutY, 20, 20, {0}, roi);
    ASSERT_TRUE(GuidedFilterRef(input, guide, output, roi, kRadius, kEpsilon));
    // A constant input comes out unchanged whatever the guide, here as 40000. That exceeds the
    // signed 16-bit range, so it is clamped to 32767.
    EXPECT_THAT(output.Samples(), ElementsAre(32767, 32767));
}

TEST(GuidedFilter, RefusesWrongOperandsAndLeavesTheOutput)
{
    const auto image = [](SampleType type, SampleLayout layout = kSampleLayoutY) {
        VYKImage made;
        VYKImage_Create(&made, kSize, type, layout, nullptr, "");
        return made;
    };
    const VYKImage good = Scene(kSampleType32f, kSize);
    const Rect roi(10, 10, 8, 8);
    const struct
    {
        VYKImage input, guide;
        const char* message;
        int radius = kRadius;
        float epsilon = kEpsilon;
    } cases[] = {
        {good, good, "Incorrect parameter values", 0},
        {good, good, "Incorrect parameter values", 1, -1},
        {good, good, "Incorrect parameter values", 1, NAN},
        {good, good, "Incorrect parameter values", 1, 1e-30f},
        {good, good, "Handling of image edges failed - input image.", INT_MAX},
        {good, Blank(kSampleType32f, {60, 47}), "Incompatible image sizes"},
        {image(kSampleType32f, kSampleLayoutRGB_Interlaced), good, "Only 1 channel"},
        {image(kSampleType32s), good, "Only 8, 16 and 32 bits"},
        {good, image(kSampleType16f), "Only 8, 16 and 32 bits"},
        {good, TileOf(good, {11, 0, 20, 20}), "inside valid region of guide"},
        {TileOf(good, {11, 0, 20, 20}), good, "inside valid region of input"},
        {TileOf(good, {0, 0, 20, 20}), TileOf(good, {5, 5, 20, 20}), "one must be inside the other"},
        {Scene(kSampleType8u, kSize), good, "same ChannelBitCount - got in=8 and out=32"},
        {VYKImage(kSize, kSampleType32f, kSampleLayoutY), good, "Could not prepare input"},
    };
    // Black at the start and shared by the refused calls, so the count of nonzero pixels at the
    // end shows whether one of them wrote to it.
    VYKImage output = Blank(kSampleType32f, kSize);
    for (const auto& c : cases)
    {
        const LogCapture log;
        EXPECT_FALSE(GuidedFilter(c.input, c.guide, output, roi, c.radius, c.epsilon, nullptr));
        EXPECT_TRUE(log.Contains(c.message)) << c.message;
    }

    const LogCapture log;
    // One row short of the 8 by 8 roi. It takes the place of the output and of a mean image in
    // turn.
    VYKImage tooSmall = Blank(kSampleType32f, kSize, Rect(10, 10, 8, 7)),
             shorts = Blank(kSampleType16s, kSize);
    EXPECT_FALSE(GuidedFilter(good, good, tooSmall, roi, kRadius, kEpsilon, nullptr));
    EXPECT_FALSE(GuidedFilterRef(good, good, tooSmall, roi, kRadius, kEpsilon));
    EXPECT_FALSE(GuidedFilterExecuteOnlyMeans(good, good, roi, kRadius, kEpsilon, output, tooSmall, nullptr));
    EXPECT_FALSE(GuidedFilterApplyMeansAndGuide(good, tooSmall, good, roi, output, nullptr));
    EXPECT_FALSE(GuidedFilterExecuteOnlyMeans(good, good, roi, kRadius, kEpsilon, shorts, output, nullptr));
    EXPECT_TRUE(log.Contains("mean images must have 32 bits float - got in=16 and out=32"));
    EXPECT_EQ(cv::countNonZero(MatOf(output)), 0);
}

TEST(GuidedFilter, StepsKeepToTheirBuffers)
{
    const LogCapture log;
    std::vector<float> twos(9, 2), none, result;
    GuidedFilterApplyMeans({5, 5, 3, 3}, 1, twos, twos, twos, result, nullptr);
    // Radius 1 leaves only the centre of the 3 by 3 rectangle, where 2 * 2 + 2 = 6. The border is
    // filled with 0.
    EXPECT_THAT(result, ElementsAre(0, 0, 0, 0, 6, 0, 0, 0, 0));

    // Needs 25 samples, but the buffers passed with it hold 9 or none, so the steps must refuse
    // instead of reading on.
    const Rect larger(0, 0, 5, 5);
    VYKImage output = Blank(kSampleType32f, kSize);
    EXPECT_FALSE(GuidedFilterComputeOutput(larger, 1, kEpsilon, twos, none, result, nullptr));
    EXPECT_FALSE(GuidedFilterComputeMeans(larger, 1, kEpsilon, twos, none, result, result, nullptr));
    EXPECT_FALSE(GuidedFilterRetrieveOutput(larger, twos, output));
    EXPECT_FALSE(GuidedFilterRetrieveOutput({0, 0, 1, 1}, 1, twos, larger, output));
    // Nine samples would be enough for 3 by 3 pixels, but that region is not inside the 2 by 2
    // rectangle.
    EXPECT_FALSE(GuidedFilterRetrieveOutput({0, 0, 2, 2}, 1, twos, {0, 0, 3, 3}, output));
}

TEST(Normalization, MovesARectangleOfATileBothWays)
{
    // The tile holds columns 4 to 6 of rows 5 and 6, so the rectangle at column 5 picks 32767 and
    // -32767, the ends of the scale.
    Image16s image(kSampleType16s, kSampleLayoutY, 9, 9, {1, 32767, 0, 2, -32767, 0}, Rect(4, 5, 3, 2));
    std::vector<float> floats(4, 7);
    ASSERT_TRUE(NormalizeGrayscaleImage(image, floats.data(), {5, 5, 1, 2}, 8, nullptr));
    // A row step of 8 bytes is two floats while the rectangle is one pixel wide. The sevens
    // between the rows must survive.
    EXPECT_THAT(floats, ElementsAre(1, 7, -1, 7));
    ASSERT_TRUE(NormalizeInverseGrayscaleImage(floats.data(), image, {6, 5, 1, 2}, 8, nullptr));
    // The way back writes to column 6, so the two zeros there become 32767 and -32767 and the rest
    // stays.
    EXPECT_THAT(image.Samples(), ElementsAre(1, 32767, 32767, 2, -32767, -32767));

    const LogCapture log;
    // Columns 5 to 7 reach one beyond the tile.
    EXPECT_FALSE(NormalizeGrayscaleImage(image, floats.data(), {5, 5, 3, 1}, 0, nullptr));
    EXPECT_TRUE(log.Contains(" : invalid input ROI"));
}

TEST(Normalization, ScalesOnlyTheFirstChannelToTheSumOne)
{
    Image32f pairs(kSampleType32f, kSampleLayoutYA_Interlaced, 1, 2, {1, 5, 3, 5});
    EXPECT_TRUE(Normalize(*pairs.GetPixelData()));
    // The first channel sums to 4, giving 1 / 4 and 3 / 4. The second one keeps its fives.
    EXPECT_THAT(pairs.Samples(), ElementsAre(0.25f, 5, 0.75f, 5));

    Image32f balanced(kSampleType32f, kSampleLayoutY, 2, 1, {1, -1});
    EXPECT_TRUE(Normalize(*balanced.GetPixelData()));
    // The sum is 0 and cannot be divided by. The call still succeeds and leaves the samples alone.
    EXPECT_THAT(balanced.Samples(), ElementsAre(1, -1));
    EXPECT_FALSE(Normalize(*Blank(kSampleType8u, kSize).GetPixelData()));
}

}  // namespace
