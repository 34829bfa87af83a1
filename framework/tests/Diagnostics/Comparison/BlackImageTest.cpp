/*
 * Checks that the black test reads exactly the samples it is given, in a plain buffer and in the
 * part of a tiled image that a region covers. The returned bool says whether the call could
 * decide; the answer itself comes back through the reference argument.
 */
#include <Vyk/Core/CStyle/VYKSimpleTileImage.h>
#include <Vyk/Core/Pixels/PixelDataWrapping.h>
#include <Vyk/Core/Regions/Region.h>
#include <Vyk/Core/TileImage.h>
#include <Vyk/Diagnostics/Comparison/BlackImage.h>

#include "Support/LogCapture.h"
#include "Support/PixelSamples.h"

#include <gtest/gtest.h>

using namespace Vyk;
using VykTest::MakePixels;

TEST(BlackImage, LooksAtEverySampleAndNothingElse)
{
    bool black = false;
    const PixelData alpha =
        MakePixels<std::int16_t>(kSampleType16s, kSampleLayoutYA_Planar, 1, 2, {0, 0, 0, -1});
    EXPECT_TRUE(IsImageBlack(alpha, black));
    EXPECT_FALSE(black);
    // Both rows hold 0, 0, 1, so the 2 by 2 part is black although a 1 follows each of its rows.
    const PixelData border =
        MakePixels<std::uint8_t>(kSampleType8u, kSampleLayoutY, 3, 2, {0, 0, 1, 0, 0, 1});
    EXPECT_TRUE(IsImageBlack(*border.GetSubBuffer({0, 0, 2, 2}), black));
    EXPECT_TRUE(black);

    const VykTest::LogCapture log;
    EXPECT_FALSE(IsImageBlack(PixelData(kSampleType32f, kSampleLayoutY, 1, 1, ""), black));
    EXPECT_TRUE(black);
    EXPECT_TRUE(log.Contains("ERROR Vyk::IsImageBlack : unsupported image sample type."));
}

TEST(BlackImage, LooksAtTheRegionOfATiledImage)
{
    const PixelData pixels = MakePixels<std::uint8_t>(kSampleType8u, kSampleLayoutY, 4, 1, {0, 7, 0, 0});
    const SharedPtr<TileImage> image(
        new TileImage(VYKSimpleTileImage::CreateTileImage(nullptr, WrapPixelDataInVYKImage(pixels), 128)));
    const auto isBlack = [&](const Region& region) {
        bool black = false;
        EXPECT_TRUE(IsImageBlack(*image, region, black));
        return black;
    };
    // The rectangles cover x from -3 to 0 and from 2 on, which leaves out the 7 at x 1 and reaches
    // past the image.
    EXPECT_TRUE(isBlack(Region({Rect(-3, -3, 4, 9), Rect(2, 0, 9, 1)})));
    EXPECT_FALSE(isBlack(Rect(1, 0, 1, 1)));
    EXPECT_TRUE(isBlack(Region()));
    EXPECT_TRUE(isBlack(Rect(10, 0, 1, 1)));
    bool black = true;
    EXPECT_TRUE(IsImageBlack(*image, black));
    EXPECT_FALSE(black);
}
