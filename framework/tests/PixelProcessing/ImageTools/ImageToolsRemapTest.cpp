/*
 * Tests remapping and flood filling on raw buffers whose row strides are given in bytes. The
 * comparison with OpenCV sends one random plane and one set of random positions through both
 * libraries and looks at the largest difference. The tests after it pin what such a comparison
 * doesn't show: samples that are left alone, arguments that are refused and the bounds that a fill
 * reports. The last test asks the portable tools, which refuse and log it.
 */
#include <Vyk/PixelProcessing/ImageTools/ImageTools.h>

#include "Support/LogCapture.h"

#include <array>
#include <cmath>

#include <gtest/gtest.h>
#include <opencv2/imgproc.hpp>

using enum ImageTools::InterpolationType;

namespace
{

// The method comes as a member pointer, so one body serves three sample types. For integers the
// highest value is exclusive: 256 gives bytes up to 255.
template <class T, class Remap>
void CompareWithOpenCV(Remap remap, double highest, double tolerance)
{
    // Wider than a run of the loop. OpenCV keeps positions in steps of 1 / 32, and rounds halves another way.
    constexpr int width = 300, height = 7;
    cv::Mat_<T> source(height, width), ours(height, width), theirs;
    cv::Mat_<float> xMap(height, width), yMap(height, width);
    cv::RNG random(1);
    random.fill(source, cv::RNG::UNIFORM, 0, highest);
    // Odd multiples of 1 / 32, from 1 / 32 to 9567 / 32 = 298.97, lie on OpenCV's grid and are
    // never a half, so neither difference between the libraries matters.
    for (float& x : xMap)
        x = (2 * random.uniform(0, 16 * (width - 1)) + 1) / 32.0f;
    for (float& y : yMap)
        y = (2 * random.uniform(0, 16 * (height - 1)) + 1) / 32.0f;
    // The random positions never hit the first or last column or row exactly, so these limits are
    // set by hand.
    xMap(0, 0) = yMap(0, 0) = 0;
    xMap(0, 1) = width - 1;
    yMap(0, 1) = height - 1;
    const std::pair<ImageTools::InterpolationType, int> kinds[] = {
        {Nearest, cv::INTER_NEAREST},
        {Linear, cv::INTER_LINEAR},
        {Cubic, cv::INTER_CUBIC},
        {ImageTools::InterpolationType{3}, cv::INTER_NEAREST}};
    for (const auto& [kind, cvKind] : kinds)
    {
        ASSERT_TRUE((GetImageToolsInstance()->*remap)(source[0], xMap[0], yMap[0], ours[0], width, height,
                                                      kind, source.step, xMap.step, yMap.step, ours.step));
        cv::remap(source, theirs, xMap, yMap, cvKind, cv::BORDER_REPLICATE);
        EXPECT_LE(cv::norm(ours, theirs, cv::NORM_INF), tolerance) << cvKind;
    }
}

}  // namespace

TEST(ImageToolsRemap, AgreesWithOpenCV)
{
    CompareWithOpenCV<std::uint8_t>(&ImageTools::ReMap8u, 256, 1);
    CompareWithOpenCV<std::uint16_t>(&ImageTools::ReMap16u, 65536, 1);
    CompareWithOpenCV<float>(&ImageTools::ReMap32f, 1, 1e-5);
}

TEST(ImageToolsRemap, LeavesSamplesWhosePositionIsOutside)
{
    const ImageTools& tools = *GetImageToolsInstance();
    std::uint8_t source[] = {1, 2, 3, 4, 5, 6};
    const float xMap[] = {-0.1f, 5.1f, NAN, 1e30f, 2, 5}, yMap[] = {0, 0, 0, 0, 0.1f, 0};
    for (const ImageTools::InterpolationType kind : {Nearest, Linear, Cubic})
    {
        std::vector<std::uint8_t> result(6, 9);
        ASSERT_TRUE(tools.ReMap8u(source, xMap, yMap, result.data(), 6, 1, kind, 6, 24, 24, 6));
        // Only (5, 0) lies inside the 6 x 1 source. With a single row, y = 0.1 is already outside,
        // and so is a NaN.
        EXPECT_EQ(result, (std::vector<std::uint8_t>{9, 9, 9, 9, 9, 6}));
        EXPECT_FALSE(tools.ReMap8u(source, xMap, nullptr, result.data(), 6, 1, kind, 6, 24, 24, 6));
        EXPECT_FALSE(tools.ReMap8u(source, xMap, yMap, source, 6, 1, kind, 6, 24, 24, 6));
    }
}

TEST(ImageToolsRemap, FloodFillSpreadsOverEdgesOnly)
{
    // The last column is a gap between the rows.
    std::vector<std::uint8_t> image{9, 9, 0, 0, 0, 0, 9, 0, 9, 0, 9, 0};
    std::array<int, 4> box{};
    const auto fill = [&](int x, int y) {
        return GetImageToolsInstance()->FloodFill8u(image.data(), 3, 3, 4, x, y, box[0], box[1], box[2],
                                                    box[3]);
    };
    for (int pass = 0; pass < 2; ++pass)  // the second finds its own paint
    {
        // From (0, 1) the paint reaches (1, 1) and (1, 2). The 0 at (2, 0) meets (1, 1) only at a
        // corner, so it stays. The bounds include their last column and row.
        ASSERT_TRUE(fill(0, 1));
        EXPECT_EQ(image, (std::vector<std::uint8_t>{9, 9, 0, 0, 255, 255, 9, 0, 9, 255, 9, 0}));
        EXPECT_EQ(box, (std::array{0, 1, 1, 2}));
    }
    EXPECT_FALSE(fill(3, 0));
    EXPECT_EQ(box, (std::array{0, 0, 2, 2}));
}

TEST(ImageToolsRemap, PortableToolsRefuse)
{
    const std::unique_ptr<const ImageTools> tools(
        ImageTools::Create(ImageTools::ImplementationType::Portable, false));
    const VykTest::LogCapture log;
    float source = 1, position = 0, result = 0;
    EXPECT_FALSE(tools->ReMap32f(&source, &position, &position, &result, 1, 1, Nearest, 4, 4, 4, 4));
    EXPECT_TRUE(log.Contains("ImageToolsC::ReMap32f C version is not implemented"));
    std::uint8_t sample = 0;
    int bound = 0;
    EXPECT_FALSE(tools->FloodFill8u(&sample, 1, 1, 1, 0, 0, bound, bound, bound, bound));
}
