/*
 * Checks the pixel arithmetic of image descriptions and that views cut from a buffer point into
 * the same memory instead of holding copies. The tests wrap a PixelData, ask the wrapper for a
 * rectangle or a plane, and compare the answer with the same part taken from the PixelData itself.
 * Requests that cannot be met are checked through return values and, in one test, through the
 * captured log.
 */
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Core/Pixels/PixelDataWrapping.h>

#include "Support/LogCapture.h"

#include <gtest/gtest.h>

using namespace Vyk;

TEST(VYKImageInfo, CountsBytesAndChannels)
{
    // Interlaced samples share one plane, so a step in that plane covers all three: 3 * 2 bytes =
    // 6, the same as the whole pixel.
    const VYKImageInfo interlaced(10, 10, kSampleType16u, kSampleLayoutRGB_Interlaced);
    EXPECT_EQ(interlaced.GetNbChannels(), 1);
    EXPECT_EQ(interlaced.GetNbInterlacingChannels(), 3);
    EXPECT_EQ(interlaced.GetChannelSampleByteSize(), 6);
    EXPECT_EQ(interlaced.GetPixelByteSize(), 6);
    EXPECT_EQ(interlaced.MaxValue(), 65535);

    // Here each plane holds one 4-byte sample per pixel, and the pixel size is the sum over the
    // planes: 4 * 4 = 16.
    VYKImageInfo planar(10, 10, kSampleType32f, kSampleLayoutRGBA_Planar);
    EXPECT_EQ(planar.GetNbChannels(), 4);
    EXPECT_EQ(planar.GetNbInterlacingChannels(), 1);
    EXPECT_EQ(planar.GetChannelSampleByteSize(), 4);
    EXPECT_EQ(planar.GetPixelByteSize(), 16);
    EXPECT_EQ(planar.MinValue(), std::numeric_limits<int>::min());

    const VYKImageInfo full = planar;
    planar.SetVirtualFullResRect(Rect(1, 2, 3, 4));
    EXPECT_EQ(planar.GetValidRect(), Rect(1, 2, 3, 4));
    EXPECT_NE(planar, full);
}

TEST(VYKBuffer, PartsPointIntoTheImage)
{
    PixelData pixels(kSampleType16u, kSampleLayoutRGB_Planar, 10, 8, "");
    VYKBuffer buffer;
    ASSERT_TRUE(WrapToVYKBuffer(pixels, buffer));
    EXPECT_TRUE(Vyk::ShareSameBuffers(*buffer.GetPixelData(), pixels));

    VYKBuffer part;
    // The request reaches to (17, 16) and is cut at the 10 x 8 image, which leaves 3 x 2 pixels.
    EXPECT_TRUE(buffer.GetClippedSubBuffer(&part, Rect(7, 6, 10, 10)));
    EXPECT_TRUE(Vyk::ShareSameBuffers(*part.GetPixelData(), *pixels.GetSubBuffer(Rect(7, 6, 3, 2))));
    EXPECT_TRUE(Vyk::ShareSameBuffers(*part.GetPixelData(), *buffer.GetSubPixelData(Rect(7, 6, 3, 2))));

    VYKBuffer blue;
    buffer.GetChannelBuffer(blue, 2);
    EXPECT_TRUE(Vyk::ShareSameBuffers(*blue.GetPixelData(), *pixels.GetChannelView(2)));
    // A one-plane buffer has no plane 1, so the address is dropped. Any non-null pointer would do
    // here.
    blue.SetChannelBufferAddress(&blue, 1);
    EXPECT_EQ(blue.GetChannelBufferAddress(1), nullptr);

    const VykTest::LogCapture log;
    VYKImageLocal local;
    EXPECT_FALSE(buffer.GetClippedSubBuffer(&local, Rect(0, 0, 2, 2)));
    EXPECT_FALSE(buffer.GetClippedSubBuffer(&part, Rect(10, 0, 2, 2)));
    // Unlike GetClippedSubBuffer, this call does not clip: 7 + 4 = 11 is past the width of 10, so
    // it returns null.
    EXPECT_EQ(buffer.GetSubPixelData(Rect(7, 6, 4, 2)), nullptr);
    EXPECT_EQ(
        log.Lines(),
        (std::vector<std::string>{
            "ERROR VYKBuffer::GetClippedSubBuffer: Cannot set VYKImageLocal images",
            "ERROR VYKBuffer::GetClippedSubBuffer: Could not Clip rect (x=10, y=0, w=2, h=2) with full image "
            "rect (x=0, y=0, w=10, h=8)",
            "ERROR VYKBuffer::GetSubPixelData: Cannot get sub-buffer because request ROI is not completely "
            "inside the valid data ROI of the image"}));
}

TEST(VYKBuffer, PartsOfPackedRowsHaveGaps)
{
    PixelData pixels(kSampleType16u, kSampleLayoutRGB_Interlaced, 10, 8, "");
    VYKImage image = WrapPixelDataInVYKImage(pixels);
    // With a row size of 0 the stride has to come from the width, 10 * 6 = 60 bytes. The part is 4
    // pixels wide but must keep the 60; working from its own width would give 24 and skew each row
    // after the first.
    image.SetRowByteSize(0);
    const Rect rect(3, 2, 4, 5);
    const auto expected = pixels.GetSubBuffer(rect);
    VYKBuffer part;
    EXPECT_TRUE(image.GetClippedSubBuffer(&part, rect));
    EXPECT_TRUE(Vyk::ShareSameBuffers(*part.GetPixelData(), *expected));
    EXPECT_TRUE(Vyk::ShareSameBuffers(*image.GetVirtualFullResView(rect)->GetPixelData(), *expected));
}

TEST(VYKBuffer, PixelDataCanBePartOfALargerImage)
{
    const PixelData pixels(kSampleType8u, kSampleLayoutRGB_Interlaced, 10, 8, "");
    // The full size is the far corner of the rectangle, 100 + 10 by 50 + 8. Later requests use
    // full-image coordinates, so (103, 51) is pixel (3, 1) of the wrapped data.
    const VYKImage image = WrapPixelDataInVirtualFullResVYKImage(pixels, Rect(100, 50, 10, 8));
    EXPECT_EQ(image.GetSize(), Size(110, 58));
    EXPECT_TRUE(Vyk::ShareSameBuffers(*image.GetPixelData(), pixels));
    EXPECT_TRUE(Vyk::ShareSameBuffers(*image.GetSubPixelData(Rect(103, 51, 2, 2)),
                                      *pixels.GetSubBuffer(Rect(3, 1, 2, 2))));

    const VykTest::LogCapture log;
    // An empty request inside the valid data gives an invalid object, not a null pointer.
    const auto nothing = image.GetSubPixelData(Rect(103, 51, 0, 2));
    EXPECT_TRUE(nothing && nothing->IsInvalid());
    VYKBuffer part;
    // Column 99 belongs to the full image but has no pixels, so clipping to the full image is not
    // enough to make this succeed.
    EXPECT_FALSE(image.GetClippedSubBuffer(&part, Rect(99, 50, 2, 2)));
    EXPECT_FALSE(part.GetChannelBufferAddress(0));
}
