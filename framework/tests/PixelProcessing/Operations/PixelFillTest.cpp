/*
 * Checks the functions that write constant values into pixel buffers, and the one that splits a
 * Bayer mosaic into planes. The first test goes through a helper that returns the raw bits of a
 * filled sample, so that rounding, clamping and refusal can be told apart by sample type. The
 * other tests compare stored samples with literal numbers or a predicate. Some refusals are also
 * checked by their message, for which a log capture has to exist before the call.
 */
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Operations/PixelFill.h>

#include "Support/LogCapture.h"

#include <cmath>
#include <cstring>
#include <numeric>

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

/// The bits of the first sample after a fill, or -1 when the fill refused and wrote nothing.
std::int64_t Fill(SampleType type, float value)
{
    PixelData pixels(type, kSampleLayoutY, 3, 2, "");
    const std::size_t bytes = pixels.RowStride() * 2u;
    std::memset(pixels.Buffer(0), 0x5A, bytes);
    if (!FillPixelData(pixels, value))
    {
        // A refused fill has to leave both rows, padding included, at the preset 0x5A.
        const auto* samples = static_cast<const std::uint8_t*>(pixels.Buffer(0));
        EXPECT_EQ(std::count(samples, samples + bytes, 0x5A), static_cast<std::ptrdiff_t>(bytes));
        return -1;
    }
    // Starts at zero because samples of 8 or 16 bits overwrite only part of it. The unsigned value
    // is widened to 64 bits on return, so even 0xFF800000 stays positive and cannot be mistaken
    // for -1.
    std::uint32_t bits = 0;
    std::memcpy(&bits, pixels.Buffer(0), pixels.NumBitsPerSample() / 8);
    return bits;
}

std::vector<int> Bytes(const PixelData& pixels, int plane, int count)
{
    // Reads straight on without regard to the row stride, so a count beyond one row suits only
    // images with unpadded rows.
    const auto* samples = static_cast<const std::uint8_t*>(pixels.Buffer(plane));
    return {samples, samples + count};
}

}  // namespace

TEST(PixelFill, StoresValuesThatFitTheType)
{
    const VykTest::LogCapture log;
    EXPECT_EQ(Fill(kSampleType8u, 12.9f), 12);
    EXPECT_EQ(Fill(kSampleType8u, -1), 0);
    // Cut to 255 the value would fit, yet it is refused. Values below the range are clamped
    // instead: -1 becomes 0, and -40000 becomes -32768, stored as 0x8000.
    EXPECT_EQ(Fill(kSampleType8u, 255.2f), -1);
    EXPECT_EQ(log.Lines().at(0),
              "ERROR `anonymous-namespace'::FillImageWithValue::Call: value is too big for Image SampleType");
    EXPECT_EQ(Fill(kSampleType16s, -40000), 0x8000);
    EXPECT_EQ(Fill(kSampleType16u, NAN), 0);
    EXPECT_EQ(Fill(kSampleType16x, 2.5f), 3);
    EXPECT_EQ(Fill(kSampleType16x, 65535.2f), -1);
    // Half precision stores 0.5 as exponent 14 (bias 15) with an empty mantissa, and 14 << 10 is
    // 0x3800.
    EXPECT_EQ(Fill(kSampleType16f, 0.5f), 0x3800);
    EXPECT_EQ(Fill(kSampleType16f, INFINITY), -1);
    EXPECT_EQ(Fill(kSampleType32s, 2147483648.0f), -1);
    EXPECT_EQ(Fill(kSampleType32f, -INFINITY), 0xFF800000);
}

TEST(PixelFill, TakesValuesInStorageOrder)
{
    PixelData pixels(kSampleType8u, kSampleLayoutBGR_Interlaced, 2, 2, "");
    ASSERT_TRUE(FillPixelData(pixels, {10, 20, 30}));
    EXPECT_EQ(Bytes(pixels, 0, 12), (std::vector<int>{10, 20, 30, 10, 20, 30, 10, 20, 30, 10, 20, 30}));
    EXPECT_FALSE(FillPixelData(pixels, {1, 2}));

    PixelData planar(kSampleType8u, kSampleLayoutBGRA_Planar, 2, 1, "");
    ASSERT_TRUE(FillPixelData(planar, {1, 2, 3, 4}));
    ASSERT_TRUE(FillPixelDataAlpha(planar, 9));
    EXPECT_EQ(Bytes(planar, 0, 2), (std::vector<int>{1, 1}));
    EXPECT_EQ(Bytes(planar, 3, 2), (std::vector<int>{9, 9}));
}

TEST(PixelFill, FindsAlphaInEachLayout)
{
    PixelData argb(kSampleType8u, kSampleLayoutARGB_Interlaced, 2, 1, "");
    ASSERT_TRUE(FillPixelData(argb, 1));
    ASSERT_TRUE(FillPixelDataAlpha(argb, 7));
    EXPECT_EQ(Bytes(argb, 0, 8), (std::vector<int>{7, 1, 1, 1, 7, 1, 1, 1}));

    const VykTest::LogCapture log;
    PixelData cmyk(kSampleType8u, kSampleLayoutCMYK_Interlaced, 2, 1, "");
    EXPECT_FALSE(FillPixelDataAlpha(cmyk, 7));
    EXPECT_EQ(log.Lines().at(0),
              "ERROR Vyk::FillPixelDataAlpha: this Image (SampleLayoutCMYK_Interlaced) don't "
              "have Alpha Channel");
}

TEST(PixelFill, ClearsBandsAlongTheEdges)
{
    struct Case
    {
        int left, right, top, bottom;
    };
    // A width of -5 counts as no band. In the last two cases 6 + 5 columns overlap in a row of 10
    // and 99 rows reach past the top, so the whole plane is filled.
    for (const Case& c :
         {Case{2, 3, 1, 4}, Case{0, 0, 0, 0}, Case{-5, 1, 0, 0}, Case{6, 5, 0, 0}, Case{0, 0, 5, 99}})
    {
        PixelData pixels(kSampleType16u, kSampleLayoutRGB_Planar, 10, 10, "");
        ASSERT_TRUE(FillPixelData(pixels, 1));
        ASSERT_TRUE(ClearPixelDataBorders(pixels, c.left, c.right, c.top, c.bottom, 7));
        const auto* samples = static_cast<const std::uint16_t*>(pixels.Buffer(2));
        for (int y = 0; y < 10; ++y)
            for (int x = 0; x < 10; ++x)
            {
                const bool inBand = x < c.left || x >= 10 - c.right || y < c.top || y >= 10 - c.bottom;
                ASSERT_EQ(samples[y * 10 + x], inBand ? 7 : 1) << x << ' ' << y;
            }
    }
}

TEST(PixelFill, SplitsABayerMosaic)
{
    PixelData mosaic(kSampleType8u, kSampleLayoutY, 4, 4, "");
    auto* samples = static_cast<std::uint8_t*>(mosaic.Buffer(0));
    std::iota(samples, samples + 16, 0);
    PixelData output(kSampleType8u, kSampleLayoutRGBG_Planar, 2, 2, "");
    // Each sample equals its index y * 4 + x. Plane 0 gets red from even rows and columns (0, 2,
    // 8, 10), plane 3 the green from odd rows (4, 6, 12, 14).
    ASSERT_TRUE(FillPixelDataFromBayer(output, mosaic, BayerLayout::RGrGbB));
    EXPECT_EQ(Bytes(output, 0, 4), (std::vector<int>{0, 2, 8, 10}));
    EXPECT_EQ(Bytes(output, 3, 4), (std::vector<int>{4, 6, 12, 14}));
    ASSERT_TRUE(FillPixelDataFromBayer(output, samples, BayerLayout::GbBRGr, 0));
    EXPECT_EQ(Bytes(output, 0, 4), (std::vector<int>{4, 6, 12, 14}));

    const VykTest::LogCapture log;
    PixelData small(kSampleType8u, kSampleLayoutRGBG_Planar, 3, 2, "");
    EXPECT_FALSE(FillPixelDataFromBayer(small, mosaic, BayerLayout::RGrGbB));
    EXPECT_EQ(log.Lines().at(0), "ERROR Vyk::FillPixelDataFromBayer: dimensions mismatch");
}
