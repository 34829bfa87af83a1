/*
 * Compares the Gaussian filter with a reference built from two plain convolutions, a row pass and
 * a column pass that share one kernel. The kernels are checked on their own against known weights,
 * and flat images check that filtering neither brightens nor darkens. Refusal checks open a
 * LogCapture before the failing calls and compare its lines in order, so the sequence of calls
 * must match the list of messages.
 */
#include <Vyk/PixelProcessing/Filters/Convolution.h>
#include <Vyk/PixelProcessing/Filters/GaussianFilter.h>

#include "Support/LogCapture.h"
#include "Support/PixelRegion.h"
#include "Support/PixelSamples.h"

#include <gmock/gmock.h>

using namespace Vyk;
using testing::FloatNear;
using testing::Pointwise;
using VykTest::PixelRegion;
using enum BordersManagementMode;

TEST(GaussianFilter, WorksInPlace)
{
    std::vector<std::int16_t> samples(9 * 8);
    // The remainder keeps the samples within 0 to 999, so the cast loses nothing: index 6 gives 36
    // * 37 = 1332, stored as 332.
    for (std::size_t i = 0; i < samples.size(); ++i)
        samples[i] = static_cast<std::int16_t>(i * i * 37 % 1000);
    PixelData image = VykTest::MakePixels(kSampleType16s, kSampleLayoutY, 9, 8, samples);
    PixelData expected(kSampleType16s, kSampleLayoutY, 9, 8, "");
    // The separate output must be computed first, because the next call overwrites the source.
    ASSERT_TRUE(GaussianFilter(image, 1, expected, BordersManagementMode::mirrorBorder));
    ASSERT_TRUE(GaussianFilter(image, 1, image, BordersManagementMode::mirrorBorder));
    EXPECT_EQ(VykTest::GetPixels<std::int16_t>(image), VykTest::GetPixels<std::int16_t>(expected));
}

TEST(GaussianFilter, MakesKernels)
{
    std::vector<float> kernel;
    ASSERT_TRUE(Compute1DGaussianKernel(1, kernel));
    // Radius 3 gives seven symmetric weights that add up to one; sigma 0.5 below needs just radius
    // 2.
    EXPECT_THAT(kernel, Pointwise(FloatNear(1e-6f), {0.004433f, 0.054006f, 0.242036f, 0.39905f, 0.242036f,
                                                     0.054006f, 0.004433f}));
    ASSERT_TRUE(Compute1DGaussianKernel(0.5f, kernel));
    EXPECT_THAT(kernel, Pointwise(FloatNear(1e-6f), {0.000264f, 0.106451f, 0.786571f, 0.106451f, 0.000264f}));
    ASSERT_TRUE(Compute1DGaussianKernel(0.1f, kernel));
    EXPECT_EQ(kernel, std::vector<float>{1});
    // The square of this sigma is 1e-40, below the smallest normal float, yet the weights must
    // stay finite, with everything on the centre.
    ASSERT_TRUE(Compute1DGaussianKernel(1e-20f, 3, kernel));
    EXPECT_EQ(kernel, (std::vector<float>{0, 1, 0}));
    EXPECT_EQ(GetGaussianBorderSize(-1), -1);

    const VykTest::LogCapture log;
    EXPECT_FALSE(Compute1DGaussianKernel(0, kernel));
    EXPECT_FALSE(Compute1DGaussianKernel(1, 4, kernel));
    EXPECT_EQ(log.Lines(),
              (std::vector<std::string>{"ERROR Vyk::Compute1DGaussianKernel: invalid sigma 0",
                                        "ERROR Vyk::Compute1DGaussianKernel: invalid kernel size (4)"}));
    // The size still comes from the last successful call, so a refusal must not resize the
    // caller's vector.
    EXPECT_EQ(kernel.size(), 3u);
}

TEST(GaussianFilter, ConvolvesRowsThenColumns)
{
    struct Case
    {
        SampleType type;
        SampleLayout layout;
        BordersManagementMode mode;
        PixelRegion::Formula value;  ///< noise if there is none
    };
    // Sums next to a half in all rows and columns, which integers may not round the other way twice.
    const auto halves = [](int x, int y, int) { return x * x * 51 % 101 + y % 2; };
    for (const Case& c : {Case{kSampleType8u, kSampleLayoutRGB_Planar, mirrorBorder, {}},
                          Case{kSampleType16s, kSampleLayoutY, zeroPadding, {}},
                          Case{kSampleType32f, kSampleLayoutYA_Planar, replicateEdgesBorder, {}},
                          Case{kSampleType8u, kSampleLayoutY, loopImage, {}},
                          Case{kSampleType16s, kSampleLayoutYA_Planar, loopImage, {}},
                          Case{kSampleType8u, kSampleLayoutY, zeroPadding, halves},
                          Case{kSampleType16s, kSampleLayoutY, mirrorBorder, halves}})
    {
        PixelRegion input(c.type, c.layout, 175, 11);
        if (c.value) input.Fill(c.value);
        std::vector<float> kernel;
        ASSERT_TRUE(Compute1DGaussianKernel(1, kernel));
        const int size = static_cast<int>(kernel.size());
        PixelRegion rows(c.type, c.layout, 175, 11), expected(c.type, c.layout, 175, 11);
        // A mask of size by 1 blurs along rows, and 1 by size then blurs along columns. The
        // intermediate image has the sample type of the case, so integers are rounded between the
        // passes.
        ASSERT_TRUE(ip_cpp::ApplyConvolution(*input, kernel.data(), size, 1, *rows, c.mode));
        ASSERT_TRUE(ip_cpp::ApplyConvolution(*rows, kernel.data(), 1, size, *expected, c.mode));

        PixelRegion output(c.type, c.layout, 175, 11, 2);
        ASSERT_TRUE(GaussianFilter(*input, 1, *output, c.mode));
        // Bytes may differ by one level, while words and floats get no tolerance.
        output.Expect([&](int x, int y, int plane) { return expected.Get(x, y, plane); },
                      c.type == kSampleType8u ? 1 : 0);
    }
}

TEST(GaussianFilter, KeepsFlatBytes)
{
    for (const float sigma : {0.2f, 0.5f, 1.0f, 3.0f, 10.0f, 11.0f})
        for (const int level : {0, 1, 128, 254, 255})
        {
            const auto flat = [&](int, int, int) { return level; };
            const PixelRegion image(kSampleType8u, kSampleLayoutY, 83, 70, flat);
            // Repeating the edge keeps the surroundings at the same level; zero padding would
            // darken the rim of a flat image.
            ASSERT_TRUE(GaussianFilter(*image, sigma, *image, replicateEdgesBorder));
            image.Expect(flat);
        }
}

TEST(GaussianFilter, SaysWhatItRefuses)
{
    // Five columns are fewer than the seven weights that sigma 1 needs.
    PixelRegion narrow(kSampleType32f, kSampleLayoutY, 5, 20),
        output(kSampleType32f, kSampleLayoutY, 5, 20, 2);
    PixelRegion interlaced(kSampleType8u, kSampleLayoutRGB_Interlaced, 9, 9);
    const PixelRegion words(kSampleType16u, kSampleLayoutY, 9, 9);
    const VykTest::LogCapture log;
    EXPECT_FALSE(GaussianFilter(*narrow, 1, *output, mirrorBorder));
    EXPECT_FALSE(GaussianFilter(*interlaced, 1, *output, mirrorBorder));
    // This overload takes the kernel size. An even one is reported by the kernel function and
    // again by the filter, so four calls log five lines.
    EXPECT_FALSE(GaussianFilter(*narrow, 1, 2, *output, mirrorBorder));
    EXPECT_FALSE(GaussianFilter(*words, 1, *words, mirrorBorder));
    EXPECT_EQ(log.Lines(),
              (std::vector<std::string>{
                  "ERROR Vyk::ip_ipp::ApplyConvolution::<lambda_1>::operator (): failed applying convolution",
                  "ERROR Vyk::GaussianFilter pixel data must be planar",
                  "ERROR Vyk::Compute1DGaussianKernel: invalid kernel size (2)",
                  "ERROR Vyk::GaussianFilter failed computing Gaussian kernel",
                  "ERROR SwitchOnExplicitType: Unsupported pixel type (SampleType16u)"}));
}
