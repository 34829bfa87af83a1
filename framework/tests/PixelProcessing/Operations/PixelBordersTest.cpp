/*
 * Checks how borders of an image are filled, added, removed and copied. Make supplies zeroed
 * images and At gives direct access to bytes, so the tests can draw a pattern, call one operation
 * and compare single positions. ExtendPixelData fills bands inside the existing size, while
 * AddBorders and RemoveBorders move between images of different size. Refusals are checked through
 * the complete list of logged lines.
 */
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Operations/PixelBorders.h>
#include <Vyk/PixelProcessing/Operations/PixelFill.h>

#include "Support/LogCapture.h"

#include <string>

#include <gtest/gtest.h>

using namespace Vyk;
using enum BordersManagementMode;

namespace
{

PixelData Make(int width, int height, SampleType type = kSampleType8u, SampleLayout layout = kSampleLayoutY)
{
    PixelData pixels(type, layout, width, height, "");
    FillPixelData(pixels, 0);
    return pixels;
}

// The row stride is added as bytes and x as samples, which agrees only for one-byte samples stored
// one per pixel in a plane.
std::uint8_t& At(PixelData& pixels, int x, int y, int plane = 0)
{
    return static_cast<std::uint8_t*>(pixels.Buffer(plane))[y * pixels.RowStride() + x];
}

}  // namespace

TEST(PixelBorders, ExtendsRowsByEachRule)
{
    struct Case
    {
        BordersManagementMode mode;
        std::string before, after;
        int left, right;
    };
    // Dots mark the bands to fill. Bands wider than the inside repeat the reflection: ABC with six
    // samples to its right continues as CBAABC when the edge is doubled, or BABCBA when it is not.
    // In the long mirrorXTrans case the axes are at positions 3 and 9, so position 0 takes the E
    // at 6. An inside too small for such a reflection repeats its edge samples.
    const Case cases[] = {
        {mirrorBorder, "...ABC......", "CBAABCCBAABC", 3, 6},
        {mirrorAroundEdge, "...ABC......", "BCBABCBABCBA", 3, 6},
        {replicateEdgesBorder, "...ABC......", "AAAABCCCCCCC", 3, 6},
        {mirrorXTrans, "..ABCDEFGH....", "EDABCDEFGHGFED", 2, 4},
        {mirrorAroundEdge, "..A.", "AAAA", 2, 1},
        {mirrorXTrans, ".AB.", "AABB", 1, 1},
    };
    for (const Case& c : cases)
    {
        const int width = static_cast<int>(c.before.size());
        PixelData pixels = Make(width, 4);
        for (int y = 0; y < 4; ++y)
            for (int x = 0; x < width; ++x)
                At(pixels, x, y) = static_cast<std::uint8_t>(c.before[x]);
        // Source and target are the same image, so the bands are written while the inside is still
        // being read.
        ASSERT_TRUE(ExtendPixelData(pixels, pixels, c.left, c.right, 0, 0, c.mode));
        for (int y = 0; y < 4; ++y)
            EXPECT_EQ(std::string(&At(pixels, 0, y), &At(pixels, 0, y) + width), c.after) << c.mode;
    }
}

TEST(PixelBorders, ExtendsCornersInBothDirections)
{
    PixelData input = Make(10, 10);
    for (int y = 0; y < 10; ++y)
        for (int x = 0; x < 10; ++x)
            At(input, x, y) = static_cast<std::uint8_t>(10 * y + x);
    PixelData output = Make(10, 10);
    ASSERT_TRUE(ExtendPixelData(input, output, 1, 2, 1, 2, mirrorXTrans));
    // The axes are at 3 and 6 in both directions, so 0 maps to 6 and 9 maps to 3.
    EXPECT_EQ(At(output, 0, 0), 66);
    EXPECT_EQ(At(output, 9, 9), 33);
    EXPECT_EQ(At(output, 0, 1), 56) << "side bands of a row outside the axes come from its mirror row";
    EXPECT_EQ(At(output, 2, 8), 44);
    EXPECT_EQ(At(output, 5, 5), 0) << "the inside stays";
}

TEST(PixelBorders, AddsAndRemovesBorders)
{
    PixelData input = Make(4, 3, kSampleType8u, kSampleLayoutRGB_Planar);
    for (int x = 0; x < 4; ++x)
        At(input, x, 1, 2) = static_cast<std::uint8_t>(x + 1);
    PixelData output = Make(7, 4, kSampleType8u, kSampleLayoutRGB_Planar);
    // The borders are given as left, right, top and bottom: 4 + 2 + 1 = 7 columns and 3 + 1 + 0 =
    // 4 rows. Source position (0, 1) thus lands at (2, 2), and fullPadding writes 255 beside it.
    ASSERT_TRUE(AddBorders(input, 2, 1, 1, 0, output, fullPadding));
    EXPECT_EQ(At(output, 1, 2, 2), 255);
    EXPECT_EQ(At(output, 2, 2, 2), 1);
    EXPECT_EQ(At(output, 5, 2, 2), 4);

    PixelData back = Make(4, 3, kSampleType8u, kSampleLayoutRGB_Planar);
    ASSERT_TRUE(RemoveBorders(output, 2, 1, 1, 0, back));
    for (int x = 0; x < 4; ++x)
        EXPECT_EQ(At(back, x, 1, 2), x + 1);
}

TEST(PixelBorders, CopiesBandsOnly)
{
    PixelData input = Make(8, 5);
    FillPixelData(input, 9);
    PixelData output = Make(8, 5);
    // The negative top band counts as empty, so row 0 keeps its zeros between the side bands.
    ASSERT_TRUE(CopyPixelDataBorders(input, output, 1, 2, -3, 1));
    for (int y = 0; y < 5; ++y)
        for (int x = 0; x < 8; ++x)
            EXPECT_EQ(At(output, x, y), x < 1 || x >= 6 || y >= 4 ? 9 : 0);
}

TEST(PixelBorders, RefusesWhatItCannotExtend)
{
    const PixelData input = Make(4, 4);
    PixelData output = Make(4, 4);
    PixelData interlaced = Make(4, 4, kSampleType8u, kSampleLayoutRGB_Interlaced);
    VykTest::LogCapture log;
    EXPECT_FALSE(ExtendPixelData(input, output, 0, 0, 0, 0, loopImage));
    EXPECT_FALSE(ExtendPixelData(input, output, 5, 0, 0, 0, mirrorBorder));
    // Bands of 2 and 2 leave nothing of a width of 4. This call logs two lines, one from the inner
    // check and one from its caller, so four calls give five lines.
    EXPECT_FALSE(ExtendPixelData(input, output, 2, 2, 0, 0, mirrorBorder));
    EXPECT_FALSE(ExtendPixelData(interlaced, interlaced, 1, 1, 1, 1, mirrorBorder));
    const std::string function = "ERROR `anonymous-namespace'::ExtendPixelDataFunctor::Call ";
    EXPECT_EQ(log.Lines(),
              (std::vector<std::string>{
                  "ERROR Unsupported border management", function + "incompatible border size",
                  "ERROR `anonymous-namespace'::ReplicateBordersTemplate(175): 'ROILeft <= ROIRight' "
                  "precondition failed.",
                  function + "failed replicate borders", function + "pixel data must be planar"}));
    log.Clear();
    PixelData half = Make(6, 4, kSampleType16f);
    EXPECT_FALSE(AddBorders(Make(4, 4, kSampleType16f), 1, 1, 0, 0, half, mirrorBorder));
    // The sum 4 - 1 + 3 equals the output width of 6, yet the call must fail: a wide right border
    // cannot make up for a negative left one.
    EXPECT_FALSE(AddBorders(input, -1, 3, 0, 0, half, mirrorBorder));
    EXPECT_EQ(log.Lines(),
              (std::vector<std::string>{"ERROR `anonymous-namespace'::CopyCenter: unsupported pixel type",
                                        "ERROR Vyk::AddBorders: width mismatch"}));
}
