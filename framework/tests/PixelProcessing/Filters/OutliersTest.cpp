/*
 * Filters the same samples with and without one outlier and checks how far the outlier spreads.
 * The first test runs mean and guided filters over a 61 by 47 image: pixels outside a filter's
 * reach must keep their values, and for NaN or infinity no pixel inside it may stay finite. The
 * second test puts a NaN into a row of 12 pixels and checks that binning and remapping hand it on
 * only to the pixel made of it.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Pixels/PixelDataWrapping.h>
#include <Vyk/PixelProcessing/Filters/Convolution.h>
#include <Vyk/PixelProcessing/ImageTools/ImageTools.h>
#include <Vyk/PixelProcessing/Resize/Binning.h>

#include "Support/PixelSamples.h"

#include <cmath>
#include <functional>
#include <limits>

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

using Samples = std::vector<float>;
using enum BordersManagementMode;

constexpr int kWidth = 61, kHeight = 47;
constexpr Point2D_T<int> kOutlier{20, 17};

PixelData Gray(const Samples& samples, const Size& size = {kWidth, kHeight})
{
    return VykTest::MakePixels(kSampleType32f, kSampleLayoutY, size.GetWidth(), size.GetHeight(), samples);
}

Samples Average(const Samples& input, int maskWidth, int maskHeight, BordersManagementMode mode)
{
    PixelData output = Gray(input);
    EXPECT_TRUE(ip_ipp::MeanFilter(Gray(input), maskWidth, maskHeight, output, mode));
    return VykTest::GetPixels<float>(output);
}

Samples Guide(Samples input, const Samples& guide)
{
    Samples output(input.size());
    GetImageToolsInstance()->GuidedFilter32f(input.data(), guide.data(), output.data(), kWidth, kHeight, 2,
                                             0.1f);
    return output;
}

Samples GuideBySelf(const Samples& input)
{
    Samples output(input.size());
    GetImageToolsInstance()->SelfGuidedFilter32f(input.data(), output.data(), kWidth, kHeight, 3, 0.1f);
    return output;
}

}  // namespace

TEST(Outliers, ReachNoFurtherThanTheFilter)
{
    Samples clean;
    for (int i = 0; i < kWidth * kHeight; ++i)
        clean.push_back(static_cast<float>(i * i % 1009) / 1009);

    const struct
    {
        const char* name;
        std::function<Samples(const Samples&)> filter;
        // Lists the outputs whose window holds the outlier. With 4 mask rows, output row y reads
        // rows y - 1 to y + 2, so an outlier in row 17 reaches rows 15 to 18. A guided filter
        // averages twice, which doubles its radius: 3 becomes 6 on each side, or 13 pixels in all.
        Rect reach;  ///< around the outlier
    } cases[] = {
        {"mean", [](const Samples& s) { return Average(s, 5, 4, mirrorBorder); }, {-2, -2, 5, 4}},
        {"wide mean",
         [](const Samples& s) { return Average(s, 90, 1, replicateEdgesBorder); },
         {-45, 0, 90, 1}},
        {"self-guided", GuideBySelf, {-6, -6, 13, 13}},
        {"guided input", [&](const Samples& s) { return Guide(s, clean); }, {-4, -4, 9, 9}},
        {"guide", [&](const Samples& s) { return Guide(clean, s); }, {-4, -4, 9, 9}},
    };
    // The finite outliers matter for running sums: floats near 1e12 are 65536 apart, so adding
    // such a value and subtracting it again would wipe out samples below 1 in the rest of the row.
    for (const auto& [name, filter, reach] : cases)
        for (const float outlier : {NAN, INFINITY, -1e30f, 1e12f})
        {
            SCOPED_TRACE(testing::Message() << name << ' ' << outlier);
            Samples spoiled = clean;
            spoiled[kOutlier.y * kWidth + kOutlier.x] = outlier;
            const Samples expected = filter(clean), got = filter(spoiled);
            int wrong = 0;
            for (int y = 0; y < kHeight; ++y)
                for (int x = 0; x < kWidth; ++x)
                {
                    const int i = y * kWidth + x;
                    const bool isReached = reach.GetTranslatedRect(kOutlier).Contains(Point2D_T<int>{x, y});
                    // The negated comparison also counts NaN as wrong, which a plain >= would let
                    // through.
                    if (!isReached) wrong += !(std::abs(got[i] - expected[i]) < 1e-5f);
                    if (isReached && !std::isfinite(outlier)) wrong += std::isfinite(got[i]);
                }
            EXPECT_EQ(wrong, 0);
        }
}

TEST(Outliers, CountOnlyWithTheirWeight)
{
    // The third of the new pixels covers the old ones from 5 to 7.5, and could read one more.
    Samples samples(12, 0.5f);
    // Zero times NaN is still NaN, so a neighbour that is read with weight 0 spoils the result as
    // well. Only output 3 may show it.
    samples[8] = NAN;
    const PixelData input = Gray(samples, {12, 1});
    PixelData output = Gray(Samples(5), {5, 1});
    // The target wraps the memory of output, which is why the result can be read from output
    // afterwards.
    VYKImage target = WrapPixelDataInVYKImage(output);
    ASSERT_TRUE(ip_ipp::DownSampleByBinning(WrapPixelDataInVYKImage(input), target, Rect(0, 0, 5, 1)));
    const Samples got = VykTest::GetPixels<float>(output);
    for (int x = 0; x < 5; ++x)
        EXPECT_EQ(std::isnan(got[x]), x == 3) << x;

    // Pixels that stay in their places are made of themselves only.
    const Samples columns{0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11}, rows(12, 0);
    for (const auto kind : {ImageTools::InterpolationType::Linear, ImageTools::InterpolationType::Cubic})
    {
        Samples moved(12);
        ASSERT_TRUE(GetImageToolsInstance()->ReMap32f(samples.data(), columns.data(), rows.data(),
                                                      moved.data(), 12, 1, kind, -1, -1, -1, -1));
        for (int x = 0; x < 12; ++x)
            EXPECT_EQ(std::isnan(moved[x]), x == 8) << x;
    }
}
