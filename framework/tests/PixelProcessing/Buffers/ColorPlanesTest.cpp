/*
 * Checks conversions that work across the color planes of an image: reduction to one gray plane,
 * extremes per pixel or over the whole image, and YCbCr in both directions. The reductions share
 * one signature, which lets a single test run them all against the same good and bad operands.
 * Outputs are prefilled, so pixels outside the input can be seen to survive. Several expected
 * values fix the exact integer rounding and change with any other arithmetic.
 */
#include <Vyk/PixelProcessing/Buffers/LuminanceConversion.h>
#include <Vyk/PixelProcessing/Buffers/PlaneExtremes.h>
#include <Vyk/PixelProcessing/Buffers/YCbCrConversion.h>
#include <Vyk/PixelProcessing/ImageTools/ImageTools.h>

#include "Support/LogCapture.h"
#include "Support/TestImage.h"

#include <gtest/gtest.h>

using namespace Vyk;
using namespace VykTest;
using Bytes = std::vector<std::uint8_t>;

TEST(LuminanceConversion, WeighsThePlanes)
{
    const ImageTools* tools = GetImageToolsInstance();
    // Samples are listed plane by plane, so the two pixels are white and (10, 200, 30).
    const Image8u rgb(kSampleType8u, kSampleLayoutRGB_Planar, 2, 1, {255, 10, 255, 200, 255, 30});
    Image8u gray(kSampleType8u, kSampleLayoutY, 3, 1, {7});
    ASSERT_TRUE(RGB2YConversionImage(tools, &rgb, &gray));
    // The second pixel weighs 0.299 * 10 + 0.587 * 200 + 0.114 * 30 = 123.81, which is cut to 123.
    // White loses a level in the same way.
    EXPECT_EQ(gray.Samples(), (Bytes{254, 123, 7}));
    ASSERT_TRUE(RGB2AverageConversionImage(tools, &rgb, &gray));
    EXPECT_EQ(gray.Samples(), (Bytes{255, 80, 7}));
    // Custom weights may be negative and need not add up to one. White yields 7 * 255 = 1785 and
    // the second pixel 80 - 400 + 30 = -290, so both ends of the byte range are enforced.
    ASSERT_TRUE(RGB2YConversionImageEx8u(tools, &rgb, &gray, 8, -2, 1, 34));
    EXPECT_EQ(gray.Samples(), (Bytes{255, 0, 7}));

    const Image16s deep(kSampleType16s, kSampleLayoutRGB_Planar, 2, 1, {32767, -1024, 32767, 0, 32767, 0});
    Image16s deepGray(kSampleType16s, kSampleLayoutY, 2, 1, {7});
    ASSERT_TRUE(RGB2YConversionImage(tools, &deep, &deepGray));
    // Signed samples keep their sign: 0.299 * -1024 is about -306.2 and is cut toward zero. Unlike
    // the 8-bit case, full scale stays exact.
    EXPECT_EQ(deepGray.Samples(), (std::vector<std::int16_t>{32767, -306}));

    const Image16u halves(kSampleType16f, kSampleLayoutRGB_Planar, 2, 1, {0x3C00});
    EXPECT_FALSE(RGB2YConversionImage(tools, &halves, &deepGray));
    EXPECT_FALSE(RGB2YConversionImageEx16s(tools, &rgb, &deepGray, 1, 1, 1, 0));
    EXPECT_FALSE(RGB2YConversionImageEx8u(tools, &deep, &gray, 1, 1, 1, 0));
}

TEST(LuminanceConversion, CopiesTheFirstOfFewerPlanes)
{
    // With two planes there is no color to weigh, so the first plane passes through and the alpha
    // values 3 and 4 are ignored.
    const Image8u withAlpha(kSampleType8u, kSampleLayoutYA_Planar, 2, 1, {1, 2, 3, 4});
    const Image8u interlaced(kSampleType8u, kSampleLayoutRGB_Interlaced, 2, 1, {9});
    Image8u gray(kSampleType8u, kSampleLayoutY, 2, 1, {7});
    EXPECT_TRUE(RGB2YConversionImage8u(GetImageToolsInstance(), &withAlpha, &gray));
    EXPECT_FALSE(RGB2YConversionImage8u(GetImageToolsInstance(), &interlaced, &gray));
    EXPECT_EQ(gray.Samples(), (Bytes{1, 2}));
}

TEST(ColorPlanes, ReductionsKeepToTheirOperands)
{
    using Reduce = std::function<bool(const ImageTools*, const VYKImage*, VYKImage*)>;
    // Each result belongs to the pixel (10, 200, 30): luminance 123, average 240 / 3 = 80, then
    // its maximum and minimum.
    const std::pair<Reduce, std::uint8_t> reductions[] = {{RGB2YConversionImage, 123},
                                                          {RGB2AverageConversionImage, 80},
                                                          {MaxAllBuffersImage, 200},
                                                          {MinAllBuffersImage, 10}};
    const ImageTools* tools = GetImageToolsInstance();
    // Only one pixel far from the origin is valid. A reduction has to translate coordinates
    // through the valid area of each image, since input and output start at different places.
    const Image8u tile(kSampleType8u, kSampleLayoutRGB_Planar, 9000, 9000, {10, 200, 30},
                       Rect(8001, 8001, 1, 1));
    for (const auto& [reduce, result] : reductions)
    {
        Image8u around(kSampleType8u, kSampleLayoutY, 9000, 9000, {7}, Rect(8000, 8000, 2, 2));
        Image8u beside(kSampleType8u, kSampleLayoutY, 9000, 9000, {7}, Rect(8002, 8001, 1, 1));
        Image16s deep(kSampleType16s, kSampleLayoutY, 9000, 9000, {7}, Rect(8001, 8001, 1, 1));
        VYKImage withoutMemory(9000, 9000, kSampleType8u, kSampleLayoutY);
        ASSERT_TRUE(reduce(tools, &tile, &around));
        // The tile is the lower right pixel of the 2 by 2 output area, so the other three samples
        // stay 7.
        EXPECT_EQ(around.Samples(), (Bytes{7, 7, 7, result}));
        // These outputs fail in turn for an area that misses the tile, another sample type, no
        // pixel memory and a null pointer.
        for (VYKImage* output : std::initializer_list<VYKImage*>{&beside, &deep, &withoutMemory, nullptr})
            EXPECT_FALSE(reduce(tools, &tile, output));
        EXPECT_FALSE(reduce(nullptr, &tile, &around));
        EXPECT_FALSE(reduce(tools, nullptr, &around));
    }
}

TEST(PlaneExtremes, SelectAmongAllPlanes)
{
    const ImageTools* tools = GetImageToolsInstance();
    // The fourth plane takes part as well: it supplies the -0.5 of the first pixel. Negative
    // floats are not limited to zero.
    const Image32f floats(kSampleType32f, kSampleLayoutRGBA_Planar, 2, 1, {1, -5, 2, 0, 3, 0, -0.5f, 0});
    Image32f lowest(kSampleType32f, kSampleLayoutY, 2, 1, {7});
    ASSERT_TRUE(MinAllBuffersImage(tools, &floats, &lowest));
    EXPECT_EQ(lowest.Samples(), (std::vector{-0.5f, -5.0f}));

    const Image8u a(kSampleType8u, kSampleLayoutRGB_Interlaced, 2, 1, {1, 9}),
        b(kSampleType8u, kSampleLayoutRGB_Interlaced, 2, 1, {5});
    Image8u result(kSampleType8u, kSampleLayoutRGB_Interlaced, 2, 1, {7}),
        gray(kSampleType8u, kSampleLayoutY, 2, 1, {7});
    ASSERT_TRUE(MinBuffer8u(tools, &a, &b, &result));
    EXPECT_EQ(result.Samples(), (Bytes{1, 5, 1, 5, 1, 5}));
    // An interlaced image is a single buffer, so there is nothing to compare and its samples are
    // copied unchanged.
    ASSERT_TRUE(MaxAllBuffersImage(tools, &a, &result));
    EXPECT_EQ(result.Samples(), (Bytes{1, 9, 1, 9, 1, 9}));
    // Both inputs may be the same image.
    ASSERT_TRUE(MinBuffer8u(tools, &b, &b, &result));
    EXPECT_EQ(result.Samples(), Bytes(6, 5));
    EXPECT_FALSE(MinBuffer8u(tools, &a, &b, &gray));
}

TEST(PlaneExtremes, FindTheLargestSample)
{
    const ImageTools* tools = GetImageToolsInstance();
    const Image8u bytes(kSampleType8u, kSampleLayoutRGB_Planar, 1, 2, {1, 2, 3, 17, 5, 6});
    const Image16s words(kSampleType16s, kSampleLayoutRGB_Planar, 1, 1, {-2000, 3, 1000});
    VYKPixelGeneric packed = 0;
    std::int16_t level = 0;
    ASSERT_TRUE(MaxPixelsImage(tools, &bytes, &packed));
    // The maximum 17 is 0x11, repeated in all four bytes of the packed value.
    EXPECT_EQ(packed, 0x11111111u);
    ASSERT_TRUE(MaxPixelsImage16s(tools, &words, &level));
    // The comparison is signed, so -2000 does not win by magnitude.
    EXPECT_EQ(level, 1000);
    EXPECT_FALSE(MaxPixelsImage16s(tools, &bytes, &level));
}

TEST(YCbCrConversion, ConvertsInPlace)
{
    // Red and gray, in more than one band.
    Bytes samples;
    for (const int red : {255, 0, 0})
        for (int y = 0; y < 70; ++y)
            samples.insert(samples.end(), {static_cast<std::uint8_t>(red), 100});
    Image8u image(kSampleType8u, kSampleLayoutRGB_Planar, 2, 70, samples);
    // Collects the last row pixel by pixel. A plane holds 2 * 70 = 140 samples, so 138, 278 and
    // 418 are the first pixel's three components.
    const auto lastRow = [&] {
        const Bytes all = image.Samples();
        return Bytes{all[138], all[278], all[418], all[139], all[279], all[419]};
    };
    ASSERT_TRUE(RGB2YCbCr(image, image));
    EXPECT_EQ(lastRow(), (Bytes{76, 85, 255, 100, 128, 128}));
    ASSERT_TRUE(YCbCr2RGB(image, image));
    // The round trip is not exact: rounding leaves errors of one level.
    EXPECT_EQ(lastRow(), (Bytes{255, 0, 1, 101, 99, 101}));

    Image16s deep(kSampleType16s, kSampleLayoutRGB_Planar, 1, 1, {-1000, 0, 0});
    ASSERT_TRUE(RGB2YCbCr(deep, deep));
    // Y would be -299 and is raised to 0 before the chroma is derived from it. Cb therefore stays
    // at the midpoint 16384, and Cr is 16384 - 0.713 * 1000 = 15671.
    EXPECT_EQ(deep.Samples(), (std::vector<std::int16_t>{0, 16384, 15671}));

    const LogCapture log;
    // One row short is enough for a refusal.
    Image8u small(kSampleType8u, kSampleLayoutRGB_Planar, 2, 69, {0});
    EXPECT_FALSE(RGB2YCbCr(image, small));
    EXPECT_FALSE(YCbCr2RGB(image, deep));
    EXPECT_TRUE(log.Contains("Images type not matching"));
}
