/*
 * Checks averages and searches over small hand-made images, and the halving and doubling of
 * images. A helper turns a list of bytes into a gray image for the simple cases, while the mosaic
 * is a VYKImage filled row by row through its byte stride. Refusals show up as an empty optional,
 * as false or, for the functions ending in _throws, as std::runtime_error.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Operations/PixelSearch.h>
#include <Vyk/PixelProcessing/Resize/TwoByTwoSampling.h>

#include "Support/LogCapture.h"

#include <algorithm>

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

PixelData Gray(int width, int height, const std::vector<std::uint8_t>& samples)
{
    PixelData pixels(kSampleType8u, kSampleLayoutY, width, height, "");
    // Ignores the row stride, so rows must be unpadded, and a list longer than width * height
    // would run past the buffer.
    std::copy(samples.begin(), samples.end(), static_cast<std::uint8_t*>(pixels.Buffer(0)));
    return pixels;
}

}  // namespace

TEST(PixelSearch, AveragesGrayAndHue)
{
    EXPECT_FLOAT_EQ(*AverageGrayLevel(Gray(2, 1, {100, 200})), 150.0f / 255.0f);
    const VykTest::LogCapture log;
    EXPECT_FALSE(AverageGrayLevel(PixelData(kSampleType16s, kSampleLayoutY, 1, 1, "")));
    EXPECT_EQ(log.Lines().at(0),
              "ERROR Invalid sample type and layout. Expected kSampleType8u and kSampleLayoutY, "
              "but got SampleType16s, SampleLayoutY)");

    struct Case
    {
        int width;
        std::vector<std::uint8_t> hues;
        float degrees;
    };
    // A full turn is 255 steps of about 1.412 degrees, and the mean follows the circle: 250 and 5
    // lie five steps either side of the wrap and give 0, not 127.5 steps. A lone 255 stays at 360
    // degrees, while two of them give 0.
    for (const Case& c :
         {Case{2, {250, 5}, 0.0f}, Case{3, {100, 0, 200}, 321.17645f}, Case{3, {10, 20, 30}, 28.23526f},
          Case{2, {200, 60, 100, 150}, 211.76471f}, Case{1, {255}, 360.0f}, Case{2, {255, 255}, 0.0f}})
        EXPECT_NEAR(AverageHueMap_throws(Gray(c.width, static_cast<int>(c.hues.size()) / c.width, c.hues)),
                    c.degrees, 1e-3f);
    EXPECT_THROW(AverageHueMap_throws(PixelData(kSampleType8u, kSampleLayoutYA_Planar, 1, 1, "")),
                 std::runtime_error);
}

TEST(PixelSearch, FindsTheClosestMatch)
{
    std::vector<std::uint8_t> samples(64, 10);
    for (const int index :
         {2 * 8 + 6, 2 * 8 + 7, 3 * 8 + 6, 3 * 8 + 7, 6 * 8 + 0, 6 * 8 + 1, 7 * 8 + 0, 7 * 8 + 1})
        samples[index] = 204;
    const PixelData image = Gray(8, 8, samples);
    // The level 0.8 is 204 / 255 and occurs in two 2x2 blocks. From (7, 0) the upper one is
    // nearer, and its left upper corner (6, 2) is the answer although (7, 2) is closer to the
    // start.
    const auto near = GetClosestGrayLevel(image, 0.8f, {7.0f, 0.0f}, 0.01f);
    ASSERT_TRUE(near);
    EXPECT_EQ(near->x, 6.0f);
    EXPECT_EQ(near->y, 2.0f);
    EXPECT_EQ(GetClosestGrayLevel(image, 0.8f, {0.0f, 7.0f}, 0.01f)->y, 6.0f);
    EXPECT_FALSE(GetClosestGrayLevel(image, 0.5f, {0.0f, 0.0f}, 0.01f));

    // 355 degrees and 14 degrees (10 steps) lie 19 degrees apart.
    EXPECT_TRUE(GetClosestHueValue(image, 355.0f, {0.0f, 0.0f}, 20.0f));
    EXPECT_FALSE(GetClosestHueValue(image, 355.0f, {0.0f, 0.0f}, 10.0f));
}

TEST(PixelSearch, AveragesTheColoursOfAMosaic)
{
    VYKImage image;
    ASSERT_TRUE(VYKImage_Create(&image, 6, 4, kSampleType16s, kSampleLayoutY, nullptr, ""));
    for (int y = 0; y < 4; ++y)
        for (int x = 0; x < 6; ++x)
            reinterpret_cast<std::int16_t*>(static_cast<std::byte*>(image.GetChannelBufferAddress(0)) +
                                            y * image.GetRowByteSize())[x] =
                static_cast<std::int16_t>(1000 * (y % 2 * 2 + x % 2));
    std::array<float, 3> average{};
    // Colours follow the position in the image and not in the rectangle, which starts on a 3000
    // sample. Green is (1000 + 2000) / 2 - 500 = 1000, while blue, 3000 - 5000, is raised to 1.
    EXPECT_EQ(RGBAverageFromCFAImage_throws(image, Rect(1, 1, 4, 2), {0, 1, 1, 2}, {0, 500, 5000}, average),
              8u);
    EXPECT_FLOAT_EQ(average[0], 1.0f / 32767.0f) << "black is never 0";
    EXPECT_FLOAT_EQ(average[1], 1000.0f / 32767.0f);
    EXPECT_FLOAT_EQ(average[2], 1.0f / 32767.0f);

    VYKImage withMargin = image;
    withMargin.SetSize(Size(4, 2));
    // Moves the origin one row down and one 16-bit sample right, so (0, 0) now holds 3000 and the
    // samples before it are reached with negative coordinates.
    withMargin.SetChannelBufferAddress(
        static_cast<std::byte*>(image.GetChannelBufferAddress(0)) + image.GetRowByteSize() + 2, 0);
    withMargin.SetVirtualFullResRect(Rect(-1, -1, 6, 4));
    EXPECT_EQ(RGBAverageFromCFAImage_throws(withMargin, Rect(-1, -1, 3, 3), {2, 1, 1, 0}, {}, average), 9u);
    EXPECT_FLOAT_EQ(average[2], 3000.0f / 32767.0f);

    // A single sample leaves two of the three colours without any; the next rectangle reaches
    // column 7 of an image with six.
    EXPECT_THROW(RGBAverageFromCFAImage_throws(image, Rect(0, 0, 1, 1), {0, 1, 1, 2}, {}, average),
                 std::runtime_error);
    EXPECT_THROW(RGBAverageFromCFAImage_throws(image, Rect(4, 0, 4, 2), {0, 1, 1, 2}, {}, average),
                 std::runtime_error);
}

TEST(TwoByTwoSampling, HalvesAndDoublesOddSizes)
{
    const PixelData input = Gray(3, 3, {1, 2, 3, 5, 8, 13, 20, 30, 40});
    PixelData half(kSampleType32f, kSampleLayoutY, 2, 2, "");
    // Blocks cut off by an odd edge are averaged over the samples they have: (3 + 13) / 2 = 8, and
    // the corner stays 40.
    ASSERT_TRUE(DownSample2x2ByMean(input, half));
    const auto* means = static_cast<const float*>(half.Buffer(0));
    EXPECT_EQ(std::vector<float>(means, means + 4), (std::vector<float>{4, 8, 25, 40}));

    PixelData doubled(kSampleType32f, kSampleLayoutY, 3, 4, "");
    // Width 3 has room for just one copy of the second column.
    ASSERT_TRUE(UpSample2x2(half, doubled));
    const auto* copies = static_cast<const float*>(doubled.Buffer(0));
    EXPECT_EQ(std::vector<float>(copies, copies + 12),
              (std::vector<float>{4, 4, 8, 4, 4, 8, 25, 25, 40, 25, 25, 40}));

    const VykTest::LogCapture log;
    EXPECT_FALSE(UpSample2x2(input, half));
    EXPECT_FALSE(DownSample2x2ByMean(half, doubled));
    EXPECT_EQ(log.Lines(), (std::vector<std::string>{
                               "ERROR Vyk::UpSample2x2: Output sample type must be the same as input ",
                               "ERROR Vyk::DownSample_T: input dimensions are not twice of output ones "}));
}
