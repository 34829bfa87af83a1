#include <Vyk/PixelProcessing/Drawing/RectangleDrawing.h>

#include "Support/LogCapture.h"
#include "Support/PixelSamples.h"

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

using Bytes = std::vector<std::uint8_t>;

PixelData MakeBlack(SampleLayout layout, int width, int height)
{
    const std::size_t samples = std::size_t(width) * height * GetNumChannelsOfSampleLayout(layout);
    return VykTest::MakePixels(kSampleType8u, layout, width, height, Bytes(samples));
}

}  // namespace

TEST(RectangleDrawing, FillsWhatLiesInTheImage)
{
    PixelData interlaced = MakeBlack(kSampleLayoutBGR_Interlaced, 2, 2);
    PixelData planar = MakeBlack(kSampleLayoutRGB_Planar, 2, 2);
    EXPECT_TRUE(DrawFilledRect(interlaced, {1, -3, 9, 4}, {1, 2, 3, 4}));
    EXPECT_TRUE(DrawFilledRect(planar, {1, -3, 9, 4}, {1.0f, 2.9f, 3.0f}));
    EXPECT_TRUE(DrawFilledRect(planar, {5, 0, 9, 4}, {9, 9, 9}));
    EXPECT_EQ(VykTest::GetPixels<std::uint8_t>(interlaced), Bytes({0, 0, 0, 1, 2, 3, 0, 0, 0, 0, 0, 0}));
    EXPECT_EQ(VykTest::GetPixels<std::uint8_t>(planar), Bytes({0, 1, 0, 0, 0, 2, 0, 0, 0, 3, 0, 0}));
}

TEST(RectangleDrawing, OutlinesOnTheInside)
{
    PixelData image = MakeBlack(kSampleLayoutY, 5, 4);
    EXPECT_TRUE(DrawOutlinedRect(image, {1, 0, 4, 3}, {7}, 1));
    EXPECT_TRUE(DrawOutlinedRect(image, {0, 0, 5, 4}, std::vector<int>(), 0));
    EXPECT_EQ(VykTest::GetPixels<std::uint8_t>(image),
              Bytes({0, 7, 7, 7, 7, 0, 7, 0, 0, 7, 0, 7, 7, 7, 7, 0, 0, 0, 0, 0}));
}

TEST(RectangleDrawing, RefusesColorsThatAreTooShort)
{
    PixelData image = MakeBlack(kSampleLayoutRGBA_Interlaced, 1, 1);
    const VykTest::LogCapture log;
    EXPECT_FALSE(DrawOutlinedRect(image, {0, 0, 1, 1}, Draw::Red(kSampleType8u), 1));
    EXPECT_FALSE(DrawOutlinedRect(image, {0, 0, 1, 1}, {1, 2, 3, 4}, -1));
    const std::string name = "ERROR `anonymous-namespace'::";
    EXPECT_EQ(log.Lines(), std::vector<std::string>({name + "DrawFilledRect_T: not enough colors",
                                                     name + "DrawOutlinedRect_T: failed painting top border",
                                                     name + "DrawOutlinedRect_T: negative thickness"}));
    EXPECT_EQ(VykTest::GetPixels<std::uint8_t>(image), Bytes(4));
}
