/*
 * Checks filled and outlined rectangles: clipping at the image, the order and number of colour
 * components, and sample and pixel sizes. Rectangles are given as left, top, width and height.
 * Small images are compared byte by byte, and the last test compares whole images with
 * Rect::Contains, so that a pixel painted outside the rectangle is noticed as well.
 */
#include <Vyk/PixelProcessing/Drawing/RectangleDrawing.h>
#include <Vyk/PixelProcessing/Operations/PixelFill.h>

#include "PixelProcessing/PixelNumbers.h"
#include "Support/LogCapture.h"
#include "Support/PixelSamples.h"

#include <climits>

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

using Bytes = std::vector<std::uint8_t>;

// The parentheses in Bytes(samples) matter: they make that many zeros, while braces would make a
// single element. The product is formed in size_t, so it is not limited to the range of int.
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
    // Four rows from -3 end with row 0, so only the pixel (1, 0) of the image is hit. The fourth
    // colour component is ignored.
    EXPECT_TRUE(DrawFilledRect(interlaced, {1, -3, 9, 4}, {1, 2, 3, 4}));
    // 2.9 is cut to 2.
    EXPECT_TRUE(DrawFilledRect(planar, {1, -3, 9, 4}, {1.0f, 2.9f, 3.0f}));
    // A rectangle beside the image succeeds and changes nothing.
    EXPECT_TRUE(DrawFilledRect(planar, {5, 0, 9, 4}, {9, 9, 9}));
    EXPECT_EQ(VykTest::GetPixels<std::uint8_t>(interlaced), Bytes({0, 0, 0, 1, 2, 3, 0, 0, 0, 0, 0, 0}));
    EXPECT_EQ(VykTest::GetPixels<std::uint8_t>(planar), Bytes({0, 1, 0, 0, 0, 2, 0, 0, 0, 3, 0, 0}));
}

TEST(RectangleDrawing, OutlinesOnTheInside)
{
    PixelData image = MakeBlack(kSampleLayoutY, 5, 4);
    // The border lies within the rectangle: columns 1 to 4 and rows 0 to 2 are its outer edge, and
    // only (2, 1) and (3, 1) stay black inside.
    EXPECT_TRUE(DrawOutlinedRect(image, {1, 0, 4, 3}, {7}, 1));
    // Thickness 0 paints nothing, so even an empty colour is accepted.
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
    // The borders are drawn as filled rectangles, top first, so one short colour gives two
    // messages, the inner one before the outer one. The third line belongs to the negative
    // thickness.
    EXPECT_EQ(log.Lines(), std::vector<std::string>({name + "DrawFilledRect_T: not enough colors",
                                                     name + "DrawOutlinedRect_T: failed painting top border",
                                                     name + "DrawOutlinedRect_T: negative thickness"}));
    EXPECT_EQ(VykTest::GetPixels<std::uint8_t>(image), Bytes(4));
}

TEST(RectangleDrawing, FillsEveryPixelSizeAndNothingElse)
{
    // The last rectangle ends beyond the integers.
    for (const Rect& rect : {Rect(2, 1, 7, 2), Rect(3, 2, INT_MAX, INT_MAX)})
        for (const SampleType type : {kSampleType8u, kSampleType16s, kSampleType16f, kSampleType32f})
            for (const SampleLayout layout : {kSampleLayoutY, kSampleLayoutRGB_Planar,
                                              kSampleLayoutRGB_Interlaced, kSampleLayoutARGB_Interlaced})
            {
                PixelData image(type, layout, 11, 4, "");
                // 9 is none of the colours 1 to 4, so untouched and painted samples can be told
                // apart.
                FillPixelData(image, 9.0f);
                // With 1, 2 and 4 bytes per sample and 1, 3 or 4 samples per pixel, the pixel
                // sizes run from 1 to 16 bytes.
                ASSERT_TRUE(DrawFilledRect(image, rect, {1.0f, 2.0f, 3.0f, 4.0f}));
                std::vector<float> row;
                for (int y = 0; y < 4; ++y)
                {
                    // The row comes with its channels side by side for planar images too, so i /
                    // channels is the column and i % channels the channel.
                    ReadRow(image, y, row);
                    for (int i = 0, channels = image.NumChannels(); i < 11 * channels; ++i)
                        ASSERT_EQ(row[i],
                                  rect.Contains(Point2D_T<int>{i / channels, y}) ? i % channels + 1 : 9)
                            << rect << type << layout;
                }
            }
}
