/*
 * Checks a Gaussian blur that is approximated by boxcar kernels, directly for small radii and by
 * way of reduced images for large ones. The variance is the measure, as that of a Gaussian is the
 * square of its sigma. Small blurs are compared with a plain two-dimensional sum over the same
 * kernel, large ones by the width to which a thin line spreads. The last test passes wrong
 * arguments and expects the output to stay as it was.
 */
#include <Vyk/PixelProcessing/Buffers/BoxcarGaussian.h>
#include <Vyk/PixelProcessing/ImageTools/ImageTools.h>

#include "PixelProcessing/Buffers/BoxcarKernel.h"
#include "Support/LogCapture.h"
#include "Support/TestImage.h"

#include <cmath>
#include <random>

#include <gtest/gtest.h>

using namespace Vyk;
using namespace VykTest;
using enum BoxcarRadiusMapping;

namespace
{

// Takes the weights as masses at positions 0, 1, 2 and so on, and returns the mean square minus
// the squared mean. They need not add up to 1 or be centred: {1, 2, 1} gives 6/4 - (4/4)^2 = 0.5.
template <class T>
double GetVariance(const std::vector<T>& weights)
{
    double sum = 0, first = 0, second = 0;
    for (std::size_t i = 0; i < weights.size(); ++i)
    {
        sum += weights[i];
        first += static_cast<double>(weights[i]) * i;
        second += static_cast<double>(weights[i]) * i * i;
    }
    return second / sum - first / sum * first / sum;
}

}  // namespace

TEST(BoxcarGaussian, KernelsAreCentredAndHaveTheVariance)
{
    for (int hundredths = 1; hundredths <= 500; ++hundredths)
    {
        const float sigma = hundredths / 100.0f;
        const std::vector<float> kernel = MakeBoxcarKernel(sigma, Direct).value();
        // An odd length gives the kernel a middle element; an even one would shift the image by
        // half a pixel.
        ASSERT_EQ(kernel.size() % 2, 1u) << sigma;
        ASSERT_NEAR(GetVariance(kernel), sigma * sigma, 1e-4) << sigma;
    }
    EXPECT_FLOAT_EQ(MakeBoxcarKernel(0, Tabulated).value().at(1), 0.99f);
    // With Tabulated the radius is not the sigma itself: 2.26 leads to a variance of 4, a sigma of
    // 2.
    EXPECT_NEAR(GetVariance(MakeBoxcarKernel(2.26f, Tabulated).value()), 4, 1e-4);
}

TEST(BoxcarGaussian, RoundsOnceAndWorksInPlace)
{
    // Lower than the kernel, and above the range of 16s.
    constexpr int width = 50, height = 9;
    std::vector<std::uint16_t> noise(width * height);
    std::ranges::generate(noise, std::mt19937(1));
    const Rect tile(100, 200, width, height);
    Image16u image(kSampleType16u, kSampleLayoutY, 900, 900, noise, tile),
        blurred(kSampleType16u, kSampleLayoutY, 900, 900, {0}, tile);
    for (const float radius : {0.5f, 5.0f})
    {
        ASSERT_TRUE(GaussianFilterBoxcarApprox(image, radius, blurred));
        const std::vector<float> kernel = MakeBoxcarKernel(radius, Tabulated).value();
        // Taken before the filter runs in place below, which overwrites the image. The second
        // radius therefore starts from the result of the first.
        const std::vector<std::uint16_t> before = image.Samples(), after = blurred.Samples();
        const int reach = kernel.size() / 2;
        for (int i = 0; i < width * height; ++i)
        {
            double sum = 0;
            for (int y = -reach; y <= reach; ++y)
                for (int x = -reach; x <= reach; ++x)
                    sum += double{kernel[y + reach]} * kernel[x + reach] *
                           before[std::clamp(i / width + y, 0, height - 1) * width +
                                  std::clamp(i % width + x, 0, width - 1)];
            // A single rounding is off by at most 0.5, and 0.03 remains for float arithmetic.
            // Rounding between the horizontal and the vertical pass would add errors beyond that.
            ASSERT_NEAR(after[i], sum, 0.53) << i;
        }
        ASSERT_TRUE(GaussianFilterBoxcarApprox(image, radius, image));
        EXPECT_EQ(image.Samples(), after);
    }
}

TEST(BoxcarGaussian, KeepsFlatPlanes)
{
    // One pixel per plane, so the blur must give back the level exactly. The two extremes of 16
    // bits would reveal an overflow, and different levels a mix-up of planes.
    const std::vector<std::int16_t> levels{-100, 32767, -32768};
    Image16s image(kSampleType16s, kSampleLayoutRGB_Planar, 1, 1, levels);
    ASSERT_TRUE(GaussianFilterBoxcarApprox(image, 5, image));
    EXPECT_EQ(image.Samples(), levels);
}

TEST(BoxcarGaussian, ReducedImagesGiveLargeRadii)
{
    const auto makeLine = [](int width, int height, int thickness) {
        std::vector<std::int16_t> row(width);
        std::fill_n(row.begin() + width / 2, thickness, 32000);
        return Image16s(kSampleType16s, kSampleLayoutY, width, height, row);
    };
    const ImageTools* tools = GetImageToolsInstance();
    // The same picture at three scales: at a quarter, 400 by 4 pixels with a line of 4 become 100
    // by 1 with a line of 1.
    const Image16s input = makeLine(400, 4, 4), quarter = makeLine(100, 1, 1), half = makeLine(200, 2, 2);
    const std::function<bool(VYKImage&)> ways[] = {
        [&](VYKImage& to) { return GaussianFilterBoxcarApprox(tools, input, 20, 5, Direct, to); },
        [&](VYKImage& to) { return GaussianFilterBoxcarApprox(tools, input, 20, &quarter, to); },
        [&](VYKImage& to) { return GaussianFilterBoxcarApprox(tools, input, 20, &half, to); },
        [&](VYKImage& to) { return GaussianFilterBoxcarApprox(tools, input, 20, nullptr, to); },
    };
    for (const auto& blur : ways)
    {
        Image16s output = makeLine(400, 4, 0);
        ASSERT_TRUE(blur(output));
        std::vector<std::int16_t> row = output.Samples();
        // The picture is the same in each row, so the first 400 samples are enough.
        row.resize(400);
        // The line itself has a variance of (16 - 1) / 12 = 1.25, which raises the expected sigma
        // merely to sqrt(401.25), about 20.03, well within the tolerance.
        EXPECT_NEAR(std::sqrt(GetVariance(row)), 20, 0.2);
    }
    EXPECT_EQ(GaussianFilterBoxcarApproxExtent(5, 5, Tabulated), 37);
    EXPECT_EQ(GaussianFilterBoxcarApproxExtent(20, 5, Tabulated), 92);
}

TEST(BoxcarGaussian, RefusesWrongArguments)
{
    const LogCapture log;
    const ImageTools* tools = GetImageToolsInstance();
    const Image8u input(kSampleType8u, kSampleLayoutY, 4, 4, {1});
    const Image16s deep(kSampleType16s, kSampleLayoutY, 4, 4, {1});
    Image8u output(kSampleType8u, kSampleLayoutY, 4, 4, {7}), small(kSampleType8u, kSampleLayoutY, 4, 3, {7}),
        interlaced(kSampleType8u, kSampleLayoutRGB_Interlaced, 4, 4, {7});
    // NAN is neither below 0 nor above 5, so a test for being out of range would let it pass.
    for (const float radius : {5.01f, -1.0f, NAN})
        EXPECT_FALSE(GaussianFilterBoxcarApprox(input, radius, output));
    EXPECT_TRUE(log.Contains("maximum supported radius is 5.0 px, provided radius is 5.01"));
    EXPECT_FALSE(GaussianFilterBoxcarApprox(deep, 1, output));
    EXPECT_FALSE(GaussianFilterBoxcarApprox(input, 1, small));
    EXPECT_FALSE(GaussianFilterBoxcarApprox(interlaced, 1, interlaced));
    EXPECT_FALSE(GaussianFilterBoxcarApprox(tools, deep, 1, &input, output));
    EXPECT_FALSE(GaussianFilterBoxcarApprox(tools, deep, 1, &deep, output));
    // A radius of 0 is refused by this overload, with a valid step and mapping.
    EXPECT_FALSE(GaussianFilterBoxcarApprox(tools, input, 0, 5, Direct, output));
    for (const auto& [radius, step, mapping] : {std::tuple{-1.0f, 5.0f, Direct},
                                                {NAN, 5, Direct},
                                                {1, 0, Direct},
                                                {1e30f, 5, Direct},
                                                {1, 5, BoxcarRadiusMapping{2}}})
    {
        EXPECT_FALSE(GaussianFilterBoxcarApprox(tools, input, radius, step, mapping, output));
        // The extent has no other way to report a failure, so the same arguments give -1.
        EXPECT_EQ(GaussianFilterBoxcarApproxExtent(radius, step, mapping), -1);
    }
    // No refused call may have written anything: the 16 samples still hold their initial 7.
    EXPECT_EQ(output.Samples(), std::vector<std::uint8_t>(16, 7));
}
