/*
 * Checks the handler that surrounds a region with border pixels, taking them from the input where
 * it has them and making them up elsewhere. The handler remembers which sides it made up:
 * AddMissingBorders sets this state, GetROILocation and IsEdgeTile report it, and
 * RemoveAddedBorders uses it to strip those sides again. Adding must therefore come before
 * removing, on the same handler.
 */
#include <Vyk/PixelProcessing/Guided/ImageEdgeHandler.h>

#include "Support/LogCapture.h"
#include "Support/TestImage.h"

#include <climits>

#include <gmock/gmock.h>

using namespace Vyk;
using namespace VykTest;
using enum BordersManagementMode;
using testing::ElementsAre;

namespace
{

Image8u Gray(int width, int height, const std::vector<std::uint8_t>& samples, std::optional<Rect> rect = {})
{
    return {kSampleType8u, kSampleLayoutY, width, height, samples, rect};
}

TEST(ImageEdgeHandler, MakesUpOnlyWhatTheInputLacksAndStripsItAgain)
{
    const Image8u tile = Gray(20, 20, {1, 2, 3, 4, 5, 6, 7, 8}, Rect(10, 5, 4, 2));
    Image8u output = Gray(1, 1, {0});
    ImageEdgeHandler handler;
    // The four numbers are left, right, top and bottom. Column 11 exists and gives the 2, while
    // the two columns on the right are mirrored as 4, 3 and the row above repeats row 5.
    ASSERT_TRUE(handler.AddMissingBorders({12, 5, 2, 1}, tile, 1, 2, 1, 0, mirrorBorder, output));
    EXPECT_THAT(output.Samples(), ElementsAre(2, 3, 4, 4, 3, 2, 3, 4, 4, 3));
    EXPECT_EQ(handler.GetROILocation(), (ROILocation{.top = true, .right = true}));
    ASSERT_TRUE(handler.RemoveAddedBorders(output, output));
    // Only the made-up pixels go: the 2 on the left came from the tile and stays.
    EXPECT_THAT(output.Samples(), ElementsAre(2, 3, 4));

    // Here the wanted rectangle is given directly. Column 9 and row 7 are not in the tile and
    // become 0.
    ASSERT_TRUE(handler.AddMissingBorders({10, 6, 1, 1}, tile, {9, 6, 3, 2}, zeroPadding, output));
    EXPECT_THAT(output.Samples(), ElementsAre(0, 5, 6, 0, 0, 0));

    ASSERT_TRUE(handler.AddMissingBorders({11, 6, 1, 1}, tile, 1, 1, 0, 0, mirrorBorder, output));
    EXPECT_FALSE(handler.IsEdgeTile());
    ASSERT_TRUE(handler.RemoveAddedBorders(output, output));
    EXPECT_THAT(output.Samples(), ElementsAre(5, 6, 7));
}

TEST(ImageEdgeHandler, MirrorsATileOnTheSidesThatLieOnEdges)
{
    const VYKImageInfo full(10, 10, kSampleType8u, kSampleLayoutY);
    const Image8u tile = Gray(2, 1, {1, 2});
    Image8u output = Gray(1, 1, {0});
    ImageEdgeHandler handler;
    // The tile lies in the lower left corner of the full image, so only these two sides get a
    // border. Above and to the right the image goes on, and nothing is made up there.
    ASSERT_TRUE(handler.AddMissingBorders(tile, {0, 9, 2, 1}, full, 1, output));
    EXPECT_THAT(output.Samples(), ElementsAre(1, 1, 2, 1, 1, 2));
    EXPECT_EQ(handler.GetROILocation(), (ROILocation{.bottom = true, .left = true}));

    ASSERT_TRUE(handler.AddMissingBorders(tile, {4, 4, 2, 1}, full, 1, output));
    EXPECT_THAT(output.Samples(), ElementsAre(1, 2));
    EXPECT_FALSE(handler.IsEdgeTile());

    EXPECT_FALSE(handler.IsAlongImageEdge(full, {2, 3, 4, 4}, 2));
    // Column 2 has only two pixels to its left, one too few for a border of 3. The three rows
    // above and below are just enough, so left is the only side reported.
    EXPECT_TRUE(handler.IsAlongImageEdge(full, {2, 3, 4, 4}, 3));
    EXPECT_EQ(handler.GetROILocation(), ROILocation{.left = true});
}

TEST(ImageEdgeHandler, SaysWhatItCannotDo)
{
    const Image8u image = Gray(10, 10, {1});
    const Image8u interlaced(kSampleType8u, kSampleLayoutRGB_Interlaced, 10, 10, {1});
    const Rect corner(0, 0, 2, 2);
    VYKImage output;
    ImageEdgeHandler handler;
    LogCapture log;
    const auto expectRefusal = [&](bool result, const char* message) {
        EXPECT_TRUE(!result && log.Contains(message)) << message;
        // Cleared each time, so that a message cannot stem from an earlier refusal.
        log.Clear();
    };
    expectRefusal(handler.AddMissingBorders({12, 0, 2, 2}, image, 2, mirrorBorder, output), "Invalid ROI");
    expectRefusal(handler.AddMissingBorders(corner, image, UINT_MAX, mirrorBorder, output),
                  "Create image failed");
    expectRefusal(handler.AddMissingBorders(corner, image, {1, 0, 5, 5}, mirrorBorder, output),
                  "completely inside");
    expectRefusal(handler.AddMissingBorders(corner, interlaced, 1, mirrorBorder, output),
                  "Replicate borders");
    expectRefusal(handler.AddMissingBorders(image, corner, image, 1, output), "Copy buffer failed");
    // On the left all 12 pixels are missing. On the right the image has 8 of them, which leaves 4.
    expectRefusal(handler.IsAlongImageEdge(image, corner, 12), "need to add l,r,t,b 12,4,12,4");
    // A successful call first, so that the removal below fails for its rectangle and not for want
    // of borders.
    ASSERT_TRUE(handler.AddMissingBorders(corner, image, 1, mirrorBorder, output));
    expectRefusal(handler.RemoveAddedBorders(image, {9, 9, 2, 2}, output), "outside image with borders");
}

}  // namespace
