/*
 * Checks how single pixels are read and written for several sample types and layouts, and for an
 * image placed inside a larger one. The tests put known bits into a 1 x 1 buffer and compare the
 * numbers that GetImagePixel returns, or write numbers with SetImagePixel and look at the bits.
 * Calls that lie outside return false, log the reason and leave the caller's values alone.
 */
#include <Vyk/Core/Pixels/PixelDataWrapping.h>
#include <Vyk/Diagnostics/PixelAccess.h>

#include "Support/LogCapture.h"
#include "Support/PixelSamples.h"

#include <bit>
#include <cstring>
#include <limits>

#include <gmock/gmock.h>

using namespace Vyk;
using VykTest::GetPixels;
using VykTest::MakePixels;

namespace
{

constexpr int kHighest = std::numeric_limits<int>::max();
constexpr int kLowest = std::numeric_limits<int>::min();

std::uint32_t ReadBits(const PixelData& pixel)
{
    // Bits that the sample does not cover stay 0. A narrow sample lands in the low bits only on a
    // little-endian machine.
    std::uint32_t bits = 0;
    std::memcpy(&bits, pixel.Buffer(0), pixel.NumBitsPerSample() / 8);
    return bits;
}

}  // namespace

TEST(PixelAccess, ReadsSamplesAsNumbers)
{
    struct Case
    {
        SampleType type;
        std::uint32_t bits;
        int integer;
        float real;
    };
    // A 16x sample of 32768 stands for 1, so 40000 reads as 40000 / 32768 = 1.220703125, while the
    // integer stops at the highest int. Floats lose their fraction as integers and stop at the
    // same limit. 16777217 is 2^24 + 1, which a float cannot hold.
    const Case cases[] = {
        {kSampleType8u, 200, 200, 200.0f},
        {kSampleType16s, 0xFFFB, -5, -5.0f},
        {kSampleType16u, 0xFFFB, 65531, 65531.0f},
        {kSampleType16x, 16384, 1073709054, 0.5f},
        {kSampleType16x, 40000, kHighest, 1.220703125f},
        {kSampleType16f, 0xC000, -2, -2.0f},
        {kSampleType16f, 0, 0, 0.0f},
        {kSampleType32s, 16777217, 16777217, 16777216.0f},
        {kSampleType32f, std::bit_cast<std::uint32_t>(-2.7f), -2, -2.7f},
        {kSampleType32f, std::bit_cast<std::uint32_t>(3.0e9f), kHighest, 3.0e9f},
    };
    for (const Case& c : cases)
    {
        PixelData pixel(c.type, kSampleLayoutY, 1, 1, "");
        std::memcpy(pixel.Buffer(0), &c.bits, pixel.NumBitsPerSample() / 8);
        // One vector starts too long and the other empty; both must end with one number per
        // channel.
        std::vector<int> integers(10);
        std::vector<float> reals;
        EXPECT_TRUE(GetImagePixel(pixel, 0, 0, integers));
        EXPECT_TRUE(GetImagePixel(pixel, 0, 0, reals));
        EXPECT_EQ(integers, std::vector{c.integer}) << c.type << ' ' << c.bits;
        EXPECT_EQ(reals, std::vector{c.real}) << c.type << ' ' << c.bits;
    }
}

TEST(PixelAccess, WritesNumbersAsSamples)
{
    // The 8-bit and signed 16-bit types keep the low bits, so 256 becomes 0 and 40000 keeps its
    // pattern. Half floats step by 2 near 2051 and are cut toward zero: 0x6801 is 2050.
    const std::tuple<SampleType, int, std::uint32_t> integers[] = {
        {kSampleType8u, 256, 0},
        {kSampleType16s, 40000, 40000},
        {kSampleType16x, 65536, 2},
        {kSampleType16x, kHighest, 32768},
        {kSampleType16f, 2051, 0x6801},
        {kSampleType32s, -1, 0xFFFFFFFF},
        {kSampleType32f, 16777217, std::bit_cast<std::uint32_t>(16777216.0f)},
    };
    // Fractions are cut toward zero, so -1.5 gives -1, that is 0xFFFF. 3.0e9 is limited to the
    // highest int.
    const std::tuple<SampleType, float, std::uint32_t> reals[] = {
        {kSampleType8u, 255.9f, 255},         {kSampleType16s, -1.5f, 0xFFFF},
        {kSampleType16x, 0.5f, 16384},        {kSampleType16f, 0.1f, 0x2E66},
        {kSampleType32s, 3.0e9f, 0x7FFFFFFF}, {kSampleType32f, 0.1f, std::bit_cast<std::uint32_t>(0.1f)},
    };
    const auto check = [](const auto& cases) {
        for (const auto& [type, value, bits] : cases)
        {
            PixelData pixel(type, kSampleLayoutY, 1, 1, "");
            EXPECT_TRUE(SetImagePixel(pixel, 0, 0, value, 0));
            EXPECT_EQ(ReadBits(pixel), bits) << type << ' ' << value;
        }
    };
    check(integers);
    check(reals);
}

TEST(PixelAccess, CountsChannelsAsTheyAreStored)
{
    std::vector<int> values;
    for (const SampleLayout layout : {kSampleLayoutBGR_Interlaced, kSampleLayoutRGB_Planar})
    {
        PixelData pixels =
            MakePixels<std::uint8_t>(kSampleType8u, layout, 2, 2, std::vector<std::uint8_t>(12));
        // Channel 0 is the first one stored, which is blue for BGR. The samples of pixel (1, 0)
        // are number 3 to 5 in the interlaced buffer and number 1 in each plane.
        for (int channel = 0; channel < 3; ++channel)
            ASSERT_TRUE(SetImagePixel(pixels, 1, 0, 10 + channel, channel));
        ASSERT_TRUE(GetImagePixel(pixels, 1, 0, values));
        EXPECT_THAT(values, testing::ElementsAre(10, 11, 12));
        const bool planar = layout == kSampleLayoutRGB_Planar;
        EXPECT_EQ(GetPixels<std::uint8_t>(pixels),
                  planar ? std::vector<std::uint8_t>({0, 10, 0, 0, 0, 11, 0, 0, 0, 12, 0, 0})
                         : std::vector<std::uint8_t>({0, 0, 0, 10, 11, 12, 0, 0, 0, 0, 0, 0}));
    }
}

TEST(PixelAccess, RefusesWhatLiesOutside)
{
    PixelData pixels(kSampleType8u, kSampleLayoutRGB_Interlaced, 4, 3, "");
    std::vector<int> values(10, 7);
    const VykTest::LogCapture log;
    EXPECT_FALSE(GetImagePixel(pixels, 4, 3, values));
    EXPECT_FALSE(GetImagePixel(pixels, 0, -1, values));
    EXPECT_FALSE(SetImagePixel(pixels, -1, 0, 1, 7));
    EXPECT_FALSE(SetImagePixel(pixels, 0, 0, 1, 3));
    const PixelData invalid(kSampleType8u, kSampleLayoutY, 0, 0, "");
    EXPECT_FALSE(GetImagePixel(invalid, 0, 0, values));
    // A refused read does not even resize the vector.
    EXPECT_EQ(values, std::vector<int>(10, 7));
    const std::string get = "ERROR `anonymous-namespace'::GetImagePixel_T: ";
    const std::string set = "ERROR `anonymous-namespace'::SetImagePixel_T: ";
    EXPECT_TRUE(log.Contains(get + "invalid x coordinate size (4 but image width is 4)"));
    EXPECT_TRUE(log.Contains(get + "invalid y coordinate size (-1 but image height is 3)"));
    EXPECT_TRUE(log.Contains(set + "invalid x coordinate size (-1 but image width is 4)"));
    EXPECT_TRUE(log.Contains(set + "invalid channel (3 while the buffer has 3 channel(s)"));
    // The last refusal is that of the 0 x 0 buffer, which fails in the choice by sample type.
    EXPECT_EQ(log.Lines().back(), "ERROR SwitchOnType: unmatched Type");
}

TEST(PixelAccess, PlacesPartsOfAnImage)
{
    PixelData pixels = MakePixels<std::uint8_t>(kSampleType8u, kSampleLayoutY, 2, 2, {1, 2, 3, 4});
    VYKImage image = WrapPixelDataInVirtualFullResVYKImage(pixels, {100, 50, 2, 2});
    std::vector<int> values;
    // The image covers x from 100 to 101 and y from 50 to 51, so this is its last pixel.
    EXPECT_TRUE(GetImagePixel(image, 101, 51, values));
    EXPECT_EQ(values, std::vector{4});
    EXPECT_TRUE(SetImagePixel(image, 100, 50, 9, 0));
    // The write reaches the wrapped pixels, so the image works on them and not on a copy.
    EXPECT_EQ(GetPixels<std::uint8_t>(pixels), std::vector<std::uint8_t>({9, 2, 3, 4}));
    const VykTest::LogCapture log;
    EXPECT_FALSE(GetImagePixel(image, 99, 50, values));
    EXPECT_EQ(log.Lines().back(), "ERROR Vyk::GetImagePixel: invalid pixel coordinate (x=99, y=50)");
}
