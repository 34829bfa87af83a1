/*
 * Checks weighted sums of two images, with the weights given as constants or by an alpha image.
 * The expected values expose rounding, the limits passed by the caller and samples outside the
 * blended area.
 */
#include <Vyk/PixelProcessing/Buffers/BufferBlending.h>
#include <Vyk/PixelProcessing/ImageTools/ImageTools.h>

#include "Support/LogCapture.h"
#include "Support/TestImage.h"

#include <gmock/gmock.h>

using namespace Vyk;
using namespace VykTest;
using testing::ElementsAre;

TEST(BufferBlending, WeighsByFactors)
{
    const ImageTools* const tools = GetImageToolsInstance();
    Image8u color(kSampleType8u, kSampleLayoutRGB_Planar, 1, 1, {3, 100, 250}),
        gray(kSampleType8u, kSampleLayoutY, 1, 1, {4}),
        other(kSampleType8u, kSampleLayoutRGB_Planar, 1, 1, {251, 50, 250}),
        out(kSampleType8u, kSampleLayoutRGB_Planar, 1, 1, {0});
    // The single gray plane serves all three color planes: (3 + 4) / 2 = 3.5 rounds to 4, and (250
    // + 4) / 2 = 127 is cut to the limit of 100.
    ASSERT_TRUE(BlendConstantFactorBuffer(tools, &color, &gray, &out, 1, 1, 1, 0, 100));
    EXPECT_THAT(out.Samples(), ElementsAre(4, 52, 100));
    // The first plane takes 4/4 of other and keeps 251 despite the limit of 200, while (3 * 250 +
    // 3 * 250) / 4 = 375 is cut.
    ASSERT_TRUE(BlendConstantFactorImage(tools, color, other, {0, 1, 3}, {4, 3, 3}, 2, 0, 200, out));
    EXPECT_THAT(out.Samples(), ElementsAre(251, 63, 200));

    Image16u high(kSampleType16u, kSampleLayoutY, 1, 1, {40000}),
        low(kSampleType16u, kSampleLayoutY, 1, 1, {20000});
    // The sum 3 * 40000 + 20000 = 140000 needs more than 16 bits before the shift. The output is
    // also the second input.
    ASSERT_TRUE(BlendConstantFactorBuffer(tools, &high, &low, &low, 3, 1, 2, 0, 65535));
    EXPECT_THAT(low.Samples(), ElementsAre(35000));

    const LogCapture log;
    Image8u wide(kSampleType8u, kSampleLayoutY, 2, 1, {0});
    EXPECT_FALSE(BlendConstantFactorBuffer(tools, &color, &wide, &out, 1, 1, 1, 0, 255));
    EXPECT_TRUE(
        log.Contains("BlendConstantFactorBufferTemplate<unsigned char>::operator (): dimension mismatch"));
}

TEST(BufferBlending, WeighsByAlpha)
{
    const ImageTools* const tools = GetImageToolsInstance();
    Image8u a(kSampleType8u, kSampleLayoutY, 2, 1, {200}), b(kSampleType8u, kSampleLayoutY, 2, 1, {10}),
        alpha(kSampleType8u, kSampleLayoutY, 2, 1, {255, 0}), out(kSampleType8u, kSampleLayoutY, 3, 1, {7});
    // Full alpha may lose one level of a, and zero alpha gives exactly b. The third output pixel
    // has no input and must keep its 7.
    ASSERT_TRUE(BlendFilterBuffer8u(tools, &a, &b, &alpha, &out));
    EXPECT_THAT(out.Samples(), ElementsAre(testing::Ge(199), 10, 7));
    EXPECT_FALSE(BlendFilterBuffer16s(tools, &a, &b, &alpha, &out));
    // Without an alpha image the result is b throughout, here written over a.
    ASSERT_TRUE(BlendFilterBuffer8u(tools, &a, &b, nullptr, &a));
    EXPECT_THAT(a.Samples(), ElementsAre(10, 10));
}
