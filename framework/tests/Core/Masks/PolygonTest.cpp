/*
 * Checks how polygon masks are read from and written to dictionaries, how a point is tested
 * against a polygon, and how a polygon is rasterised into a label mask with a hard or feathered
 * border. Paths are stored as fractions of the image size, so the same polygon fits images of
 * different dimensions. The feathering tests draw a hard mask first, blur it with OpenCV and use
 * that as the reference for both whole images and tiles. Refusals are checked through the return
 * value together with the captured log text.
 */
#include <Vyk/Core/Masks/PolygonDescription.h>
#include <Vyk/Core/Masks/PolygonMask.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Foundation/Values/ValueArray.h>

#include "Core/Masks/MaskInput.h"
#include "PixelProcessing/OpenCVHelpers.h"
#include "Support/LogCapture.h"

#include <gtest/gtest.h>
#include <opencv2/imgproc.hpp>

using namespace Vyk;
using VykTest::ReadSample;

namespace
{

const PolygonData kTriangle({{0, 0}, {1, 0}, {0, 1}}, 0);

Dictionary Describe(const char* unit, double radius)
{
    // The path is one flat list in which x and y alternate, so these six numbers make three
    // vertices.
    ValueArray path;
    for (const double coordinate : {0.1, 0.1, 0.9, 0.1, 0.5, 0.9})
        path.Append(coordinate);
    return {{"Type", "Polygon"}, {"Path", path}, {"FeatherRadiusUnit", unit}, {"FeatherRadius", radius}};
}

VYKImageLocal MakeMask(int width, int height, SampleType type, const Rect* validRect = nullptr)
{
    VYKImageLocal image;
    VYKImage_Create(&image, width, height, type, kSampleLayoutY, validRect, "");
    return image;
}

}  // namespace

TEST(PolygonDescription, ConvertsTheRadius)
{
    // The sides 3000 and 4000 give a diagonal of 5000. A radius of 8 pixels at scale 0 becomes 8 /
    // 2^2 = 2 at scale 2; writing it back normalised gives 8 / 5000 = 0.0016, and reading that at
    // scale 0 gives 8 again.
    const Size size(3000, 4000);
    PolygonData polygon;
    EXPECT_TRUE(ExtractPolygonMaskFromDictionary(Describe("pixelsAtScale0", 8), polygon, 2, size));
    EXPECT_EQ(polygon.featherRadius, 2);
    EXPECT_EQ(polygon.path.size(), 3);

    Dictionary written;
    FormatPolygonMaskToDictionary(polygon, written, Radius::RadiusUnit::normalizedByDiagonal, 2, size);
    EXPECT_NEAR(written["FeatherRadius"].AsDouble(), 0.0016, 1e-7);
    PolygonData read;
    EXPECT_TRUE(ExtractPolygonMaskFromDictionary(written, read, 0, size));
    EXPECT_NEAR(read.featherRadius, 8, 1e-5);
    EXPECT_EQ(read.path, polygon.path);

    Dictionary untouched;
    // A polygon without vertices writes no keys, not even the type.
    FormatPolygonMaskToDictionary({}, untouched, Radius::RadiusUnit::pixelsAtScale0, 0, size);
    EXPECT_TRUE(untouched.Empty());
}

TEST(PolygonDescription, RefusesWrongDictionaries)
{
    const Dictionary sound = Describe("pixelsAtScale0", 8);
    // Copies the good dictionary and replaces one value, so each case has a single reason to be
    // refused.
    const auto with = [&sound](const char* key, const Value& value) {
        Dictionary dictionary = sound;
        dictionary.SetValueForKey(key, value);
        return dictionary;
    };
    for (const auto& [dictionary, message] :
         {std::pair(with("Type", "polygon"), "invalid data for polygon mask: Type is not Polygon"),
          {with("FeatherRadiusUnit", 3), "unable to extract radius unit for polygon"},
          {with("FeatherRadiusUnit", "inches"), "invalid radius unit for polygon mask: inches"},
          {with("FeatherRadius", "x"), "invalid 'FeatherRadius' key"},
          {with("FeatherRadius", -1), "featherRadius value should be positive : -1"},
          {with("Path", ValueArray().Append(1)), "invalid 'Path' key"}})
    {
        VykTest::LogCapture log;
        // Starts from a filled polygon, so the comparison after the call shows that a refused
        // dictionary leaves the caller's path as it was.
        PolygonData polygon = kTriangle;
        EXPECT_FALSE(ExtractPolygonMaskFromDictionary(dictionary, polygon, 0, {10, 10}));
        EXPECT_TRUE(log.Contains(std::string("Vyk::ExtractPolygonMaskFromDictionary: ") + message))
            << message;
        EXPECT_EQ(polygon.path, kTriangle.path);
    }
}

TEST(PolygonDescription, TellsWhatIsInside)
{
    const std::vector<Point2D_T<float>> square{{0, 0}, {10, 0}, {10, 10}, {0, 10}};
    // Points on the left and top edges count as inside, those on the right and bottom edges as
    // outside. Two squares sharing an edge therefore never both claim a point on it.
    for (const auto& [point, inside] : {std::pair(Point2D_T<float>{5, 5}, true),
                                        {{0, 5}, true},
                                        {{5, 0}, true},
                                        {{10, 5}, false},
                                        {{5, 10}, false},
                                        {{-1, 5}, false}})
        EXPECT_EQ(IsPointInsidePolygon(square, point), inside) << point;
    EXPECT_FALSE(IsPointInsidePolygon(std::vector<Point2D_T<double>>(), {0, 0}));
}

TEST(PolygonMask, FillsThePolygon)
{
    VYKImageLocal mask = MakeMask(100, 100, kSampleType16s);
    EXPECT_TRUE(ConvertPolygonDataToLabeledMask(kTriangle, mask));
    EXPECT_EQ(ReadSample<std::int16_t>(mask, 10, 10), 1);
    EXPECT_EQ(ReadSample<std::int16_t>(mask, 90, 90), 0);
    // Two vertices enclose no area. The call still succeeds, and it must clear the mask: pixel
    // (10, 10) was 1 after the triangle and has to be 0 now.
    EXPECT_TRUE(ConvertPolygonDataToLabeledMask({{{0, 0}, {1, 1}}, 0}, mask));
    EXPECT_EQ(ReadSample<std::int16_t>(mask, 10, 10), 0);

    // Only the right half of the image has pixels.
    const Rect half(100, 0, 100, 100);
    VYKImageLocal part = MakeMask(200, 100, kSampleType8u, &half);
    // The left edge falls on 0.75 * 200 = 150, measured on the whole image and not on the valid
    // half. Samples are addressed in whole-image coordinates too, so 149 is the last column
    // outside and 150 the first inside.
    EXPECT_TRUE(ConvertPolygonDataToLabeledMask({{{0.75f, 0}, {0.75f, 1}, {2, 0.5f}}, 0}, part));
    EXPECT_EQ(ReadSample<std::uint8_t>(part, 149, 50), 0);
    EXPECT_EQ(ReadSample<std::uint8_t>(part, 150, 50), 1);

    // Vertices can lie anywhere.
    EXPECT_TRUE(
        ConvertPolygonDataToLabeledMask({{{-1e30f, -1e30f}, {1e30f, -1e30f}, {0.5f, 1e30f}}, 0}, part));
    // Scaled to pixels, these vertices are far beyond the range of int, yet the triangle covers
    // the whole image and this pixel must stay set.
    EXPECT_EQ(ReadSample<std::uint8_t>(part, 150, 50), 1);
}

TEST(PolygonMask, SoftensTheBorder)
{
    VYKImageLocal mask = MakeMask(40, 40, kSampleType32f);
    // The right edge falls on 0.5 * 40 = 20 and column 20 counts as filled, so the blurred value
    // is still above one half there and below it at 21. Radius 3 gives a kernel of 19 samples
    // reaching 9 pixels, which leaves column 5 untouched by the edge.
    EXPECT_TRUE(ConvertPolygonDataToLabeledMask({{{0, 0}, {0.5f, 0}, {0.5f, 1}, {0, 1}}, 3}, mask));
    EXPECT_NEAR(ReadSample<float>(mask, 5, 20), 1, 1e-5);
    EXPECT_GT(ReadSample<float>(mask, 20, 20), 0.5f);
    EXPECT_LT(ReadSample<float>(mask, 21, 20), 0.5f);
    EXPECT_GT(ReadSample<float>(mask, 21, 20), 0.1f);
    // The length is about six radii plus one, kept odd so that the kernel has a centre: 6 * 2.5 +
    // 1 = 16 becomes 17. A tiny radius gives 1, which blurs nothing, and a huge one stops at
    // 65535.
    for (const auto& [radius, length] : {std::pair(1.0f, 7), {2.5f, 17}, {0.1f, 1}, {20000.0f, 65535}})
        EXPECT_EQ(RadiusToKernelSize({{}, radius}), length);

    VykTest::LogCapture log;
    VYKImageLocal words = MakeMask(4, 4, kSampleType16u);
    EXPECT_FALSE(ConvertPolygonDataToLabeledMask(kTriangle, words));
    EXPECT_TRUE(log.Contains("Vyk::ConvertPolygonDataToLabeledMask(40): 'CheckPixelDataTypesLayouts("));
}

TEST(PolygonMask, FeathersTilesLikeTheWholeImage)
{
    // One edge runs just before a border of the tiles, one outside the image, and one is sloped.
    PolygonData polygon({{-0.1f, 0.3f}, {0.48f, 0.3f}, {0.48f, 0.5f}, {-0.1f, 0.7f}}, 0);
    // Wraps plane 0 as a matrix. For a tile it has the size of the valid rectangle, which lets it
    // be compared directly with the same cut-out of the reference.
    const auto wrap = [](VYKImage& image) { return OpenCVHelpers::WrapPlane(*image.GetPixelData(), 0); };
    VYKImageLocal hard = MakeMask(200, 300, kSampleType32f);
    ASSERT_TRUE(ConvertPolygonDataToLabeledMask(polygon, hard));
    cv::Mat expected;
    // The length 61 is what radius 10 yields, and a sigma of 0 makes OpenCV derive it from that
    // length. Replicated borders continue the mask beyond the image instead of fading it.
    cv::GaussianBlur(wrap(hard), expected, {61, 61}, 0, 0, cv::BORDER_REPLICATE);

    polygon.featherRadius = 10;
    // The second tile starts at x = 100 while the polygon ends at 0.48 * 200 = 96. With a reach of
    // 30 pixels, the blur must take in polygon pixels that lie outside the tile, or its left
    // columns would be too dark. The third tile crosses the sloped edge, and the last is beyond
    // the reach of the blur.
    for (const Rect& rect :
         {Rect(0, 0, 200, 300), Rect(100, 50, 100, 150), Rect(20, 170, 40, 40), Rect(150, 250, 50, 50)})
    {
        const cv::Mat part = expected({rect.GetX(), rect.GetY(), rect.GetWidth(), rect.GetHeight()});
        VYKImageLocal tile = MakeMask(200, 300, kSampleType32f, &rect);
        ASSERT_TRUE(ConvertPolygonDataToLabeledMask(polygon, tile));
        EXPECT_LE(cv::norm(wrap(tile), part, cv::NORM_INF), 1e-5) << rect;

        VYKImageLocal bytes = MakeMask(200, 300, kSampleType8u, &rect);
        ASSERT_TRUE(ConvertPolygonDataToLabeledMask(polygon, bytes));
        // With feathering, a byte mask holds 1 exactly where the float mask exceeds one half; the
        // expression counts the pixels that disagree.
        EXPECT_EQ(cv::countNonZero((wrap(bytes) == 1) != (wrap(tile) > 0.5)), 0) << rect;
    }
}

TEST(PolygonMask, FeathersWidelyAsAPlainBlurWould)
{
    // Too wide to blur each pixel; the polygon goes on beyond two borders, and is cut by none of the cells.
    const auto wrap = [](VYKImage& image) { return OpenCVHelpers::WrapPlane(*image.GetPixelData(), 0); };
    PolygonData polygon({{-0.2f, 0.13f}, {0.97f, 0.31f}, {0.61f, 1.4f}}, 0);
    VYKImageLocal hard = MakeMask(331, 257, kSampleType32f);
    ASSERT_TRUE(ConvertPolygonDataToLabeledMask(polygon, hard));
    for (const float radius : {10.5f, 30.0f, 200.0f})
    {
        polygon.featherRadius = radius;
        const int length = RadiusToKernelSize(polygon);
        cv::Mat expected;
        cv::GaussianBlur(wrap(hard), expected, {length, length}, 0, 0, cv::BORDER_REPLICATE);
        VYKImageLocal soft = MakeMask(331, 257, kSampleType32f);
        ASSERT_TRUE(ConvertPolygonDataToLabeledMask(polygon, soft));
        // The result may differ from a plain blur by up to 0.002.
        EXPECT_LE(cv::norm(wrap(soft), expected, cv::NORM_INF), 0.002) << radius;

        const Rect rect(100, 50, 99, 150);
        VYKImageLocal tile = MakeMask(331, 257, kSampleType32f, &rect);
        ASSERT_TRUE(ConvertPolygonDataToLabeledMask(polygon, tile));
        // Tiles are held to a much tighter bound than the one above, because a tile that differed
        // from the whole image would show a seam.
        EXPECT_LE(cv::norm(wrap(tile), wrap(soft)({100, 50, 99, 150}), cv::NORM_INF), 1e-5) << radius;
    }
}
