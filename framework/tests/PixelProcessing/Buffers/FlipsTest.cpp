/*
 * Checks mirroring of whole pixels, both into another image and in place. The position of a partly
 * filled image has to be mirrored along with its samples.
 */
#include <Vyk/PixelProcessing/Buffers/Flips.h>
#include <Vyk/PixelProcessing/ImageTools/ImageTools.h>

#include "Support/TestImage.h"

#include <gmock/gmock.h>

using namespace Vyk;
using namespace VykTest;
using testing::ElementsAre;

using enum ImageTools::FlipType;

TEST(Flips, MoveWholePixels)
{
    const ImageTools* const tools = GetImageToolsInstance();
    Image16s source(kSampleType16s, kSampleLayoutY, 2, 2, {1, 2, 3, 4});
    const std::pair<ImageTools::FlipType, std::vector<std::int16_t>> cases[] = {
        {FlipVertical, {3, 4, 0, 1, 2, 0}},
        {FlipHorizontal, {2, 1, 0, 4, 3, 0}},
        {FlipBoth, {4, 3, 0, 2, 1, 0}}};
    for (const auto& [type, expected] : cases)
    {
        Image16s target(kSampleType16s, kSampleLayoutY, 3, 2, {0});
        ASSERT_TRUE(FlipImage(tools, &source, &target, type));
        EXPECT_EQ(target.Samples(), expected);
        EXPECT_FALSE(FlipImage(tools, &target, &source, type));
        // Source and target must differ here; flipping in place has its own functions.
        EXPECT_FALSE(FlipImage(tools, &source, &source, type));
    }
    Image8u pixels(kSampleType8u, kSampleLayoutRGB_Interlaced, 2, 1, {1, 2, 3, 4, 5, 6});
    ASSERT_TRUE(BothFlipBufferInplace(tools, &pixels));
    // Pixels change places, but the three channels within each keep their order.
    EXPECT_THAT(pixels.Samples(), ElementsAre(4, 5, 6, 1, 2, 3));
}

TEST(Flips, TakeThePartWithPixelsToItsMirroredPlace)
{
    Image8u tile(kSampleType8u, kSampleLayoutY, 10, 8, {1, 2, 3, 4, 5, 6}, Rect(1, 0, 2, 3));
    ASSERT_TRUE(BothFlipImageInplace(GetImageToolsInstance(), &tile));
    // The valid area is mirrored within the full 10 by 8 image: x = 10 - 1 - 2 = 7 and y = 8 - 0 -
    // 3 = 5.
    EXPECT_EQ(tile.GetValidRect(), Rect(7, 5, 2, 3));
    EXPECT_THAT(tile.Samples(), ElementsAre(6, 5, 4, 3, 2, 1));
}
