/*
 * Checks brush masks from their dictionary form to painted pixels. Brush data is written to and
 * read from dictionaries, stamps are drawn as small discs, sampling points are spread along a
 * path, and the rasterizing functions turn whole brushes into masks or distances. Paths are in
 * fractions of the image size, so on the 100 x 100 masks used here 0.1 means pixel 10, while the
 * thickness is in pixels. Several tests repeat the work on a mask that holds just a part of the
 * image and expect the same pixel values at the same image coordinates.
 */
#include <Vyk/Core/Masks/BrushData.h>
#include <Vyk/Core/Masks/BrushRasterization.h>
#include <Vyk/Core/Masks/BrushStamp.h>
#include <Vyk/Core/Masks/MaskInterface.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Foundation/Values/ValueArray.h>

#include "Core/Masks/MaskInput.h"
#include "Support/HostBitmap.h"
#include "Support/LogCapture.h"

#include <cmath>
#include <limits>
#include <sstream>

#include <gtest/gtest.h>

using namespace Vyk;
using VykTest::ReadSample;
using Path = std::vector<Point2D_T<float>>;

namespace
{

// The path is a flat list of x and y in turn, so an odd number of coordinates makes an invalid
// stroke.
Dictionary MakeStroke(const std::vector<double>& coordinates)
{
    ValueArray path;
    for (const double coordinate : coordinates)
        path.Append(coordinate);
    return {{"Path", path}};
}

// Size belongs to the brush and not to the stroke, so one thickness serves the whole dictionary.
Dictionary MakeBrush(const Dictionary& stroke)
{
    return {{"Type", "Brush"}, {"Size", 4}, {"Strokes", ValueArray().Append(stroke)}};
}

// Takes the dictionary by value, so the caller's one stays valid and a case differs from it in a
// single key.
Dictionary With(Dictionary dictionary, const char* key, const Value& value)
{
    dictionary.SetValueForKey(key, value);
    return dictionary;
}

// The image is 100 x 100 in either case; validRect limits which part of it has pixels, and null
// means the whole.
VYKImageLocal MakeMask(SampleType type, const Rect* validRect = nullptr)
{
    VYKImageLocal image;
    VYKImage_Create(&image, 100, 100, type, kSampleLayoutY, validRect, "");
    return image;
}

// On a 100 x 100 mask this is a horizontal line from (10, 10) to (20, 10), painted to half the
// thickness on either side.
BrushData MakeLine(float thickness, int flow = 100, int opacity = 100)
{
    return {{BrushStroke(Path{{0.1f, 0.1f}, {0.2f, 0.1f}}, flow, thickness, opacity,
                         RawStroke::StrokeType::Positive)},
            0,
            false};
}

}  // namespace

TEST(BrushData, IsWrittenAndReadBack)
{
    // Both strokes have thickness 4, which the dictionary form needs. The second one leaves flow
    // and opacity out, and the text below shows them as 100.
    const BrushData brush({BrushStroke(Path{{0.25f, 0.5f}}, 30, 4, 70, RawStroke::StrokeType::Positive),
                           BrushStroke(Path{}, 4.0f)},
                          20, true);
    Dictionary dictionary;
    FormatBrushMaskToDictionary(brush, dictionary);
    BrushData read;
    EXPECT_TRUE(ExtractBrushMaskFromDictionary(dictionary, read));
    EXPECT_EQ(read, brush);

    std::ostringstream text;
    text << read;
    EXPECT_EQ(text.str(),
              "{, feather intensity = 20, strokes = [{flow = 30, path = [(x=0.25,  y=0.5) ], thickness = 4, "
              "opacity = 70, type = 0}, {flow = 100, path = [], thickness = 4, opacity = 100, type = 0}]}");

    Dictionary untouched;
    FormatBrushMaskToDictionary({}, untouched);
    // Thicknesses 4 and 5 cannot share the single Size, so formatting throws. The dictionary has
    // to be untouched afterwards, as it is after formatting an empty brush.
    EXPECT_THROW(FormatBrushMaskToDictionary({{BrushStroke({}, 4), BrushStroke({}, 5)}, 0, false}, untouched),
                 std::runtime_error);
    EXPECT_TRUE(untouched.Empty());
}

TEST(BrushData, RefusesWrongDictionaries)
{
    const Dictionary stroke = MakeStroke({0.1, 0.2}), brush = MakeBrush(stroke);
    // Each case spoils one thing in a brush that is otherwise valid. The type name is compared
    // with its case, so "brush" is refused.
    for (const auto& [dictionary, message] :
         {std::pair(With(brush, "Type", "brush"), "invalid data for brush mask: Type is not Brush"),
          {With(brush, "Size", "x"), "invalid 'Size' key"},
          {With(brush, "Size", -0.5), "negative thickness: -0.5"},
          {With(brush, "FeatherIntensity", 101), "out of range feather value: 101"},
          {With(brush, "Strokes", 3), "invalid 'Strokes' key"},
          {With(brush, "Strokes", ValueArray().Append(3)), "invalid 'Stroke' key"},
          {MakeBrush(With(stroke, "Flow", -1)), "out of range flow value: -1"},
          {MakeBrush(With(stroke, "Opacity", "x")), "invalid 'Opacity' key"},
          {MakeBrush(MakeStroke({0, 1, 2})), "invalid 'Path' key"}})
    {
        VykTest::LogCapture log;
        // Filled beforehand, to show that a failed extraction leaves the strokes of the caller's
        // brush as they were.
        BrushData read = MakeLine(3);
        EXPECT_FALSE(ExtractBrushMaskFromDictionary(dictionary, read));
        EXPECT_TRUE(log.Contains(std::string("Vyk::ExtractBrushMaskFromDictionary: ") + message)) << message;
        EXPECT_EQ(read.strokes, MakeLine(3).strokes);
    }
}

TEST(BrushData, KnowsWhatItCanReach)
{
    BrushData brush({BrushStroke(Path{{0.25f, 0.5f}, {0.5f, 0.5f}}, 10)}, 0, false);
    // Radius 5 around (25, 50) and (50, 50) reaches from 20 to 55 and from 45 to 55. Both ends
    // count, which gives 36 x 11 pixels.
    EXPECT_EQ(brush.GetBoundingBoxPositiveStrokes({100, 100}), Rect(20, 45, 36, 11));
    // A negative stroke takes away from the mask, so it adds nothing to this box.
    brush.strokes[0].type = RawStroke::StrokeType::Negative;
    EXPECT_EQ(brush.GetBoundingBoxPositiveStrokes({100, 100}), Rect());
}

TEST(BrushStamp, IsADiscWithASoftBorder)
{
    for (const SampleLayout layout : {kSampleLayoutY, kSampleLayoutRGB_Interlaced, kSampleLayoutRGB_Planar})
    {
        // One pixel larger than the stamp's side of 2 * 2 + 1 = 5, so the last row and column show
        // that nothing is written past the disc.
        PixelData stamp(kSampleType8u, layout, 6, 6, "");
        ASSERT_TRUE(GenerateOneBrushStampPattern(2, 0, 0.5f, stamp));
        // A planar stamp has one channel per buffer, so the last channel is its last buffer. In
        // the interlaced layout it is the last value of each pixel.
        const int channels = stamp.IsPlanar() ? 1 : stamp.NumChannels();
        const auto* const last = static_cast<const std::uint8_t*>(stamp.Buffer(stamp.NumBuffers() - 1));
        const char* const rows[] = {"  #   ", " ###  ", "##### ", " ###  ", "  #   ", "      "};
        // A pixel belongs to the disc when its distance from (2, 2) is at most 2: (1, 1) is in,
        // (0, 1) is out. Flow 0.5 gives 127.5 of 255, stored as 128.
        for (int y = 0; y < 6; ++y)
            for (int x = 0; x < 6; ++x)
                EXPECT_EQ(last[y * stamp.RowStride() + x * channels + channels - 1],
                          rows[y][x] == '#' ? 128 : 0)
                    << layout << " " << x << " " << y;
    }
    PixelData stamp(kSampleType32f, kSampleLayoutY, 21, 21, "");
    ASSERT_TRUE(GenerateOneEraserStampPattern(10, 0.5f, 1, stamp));
    const float* const middle = static_cast<const float*>(stamp.Buffer(0)) + 10 * 21;
    // The eraser works the other way round, with 0 where it erases fully. Feather 0.5 leaves a
    // hard core of radius 5, and column 5 lies exactly on its edge.
    EXPECT_EQ(middle[5], 0);
    // Column 2 is 8 from the centre and so 3 beyond the core, which puts 3 * 3 = 9 into the
    // exponent.
    EXPECT_FLOAT_EQ(middle[2], 1 - std::exp(-9 / 3.125f));
    // At the rim the value must be exactly 1, although the same curve would give 1 - exp(-25 /
    // 3.125), about 0.9997.
    EXPECT_EQ(middle[0], 1);

    VykTest::LogCapture log;
    // Radius 11 needs a side of 2 * 11 + 1 = 23, more than the 21 available.
    EXPECT_FALSE(GenerateOneBrushStampPattern(11, 0, stamp));
    EXPECT_TRUE(log.Contains("width 21, height 21, lengthStamp 23"));
    EXPECT_FALSE(GenerateOneBrushStampPattern(2, 1.5f, stamp));
    EXPECT_TRUE(log.Contains("invalid brush parameters (radius: 2, feather: 1.5, flow: 1)"));
}

TEST(BrushStamp, FollowsThePath)
{
    float spacing = 0;
    EXPECT_TRUE(ComputeSpacingForBrushStamping(10, 1, spacing));
    EXPECT_NEAR(spacing, 2.2952, 0.0001);

    const Path path{{0, 0}, {4, 0}, {10, 0}};
    Path samples;
    float residual = 0;
    // Without feather the samples are a fifth of the radius apart, here 2, and the spacing carries
    // on over the corner at 4. The residual is how far beyond the end the next sample would fall:
    // after 10 comes 12, so 2.
    EXPECT_TRUE(GetBrushSamplingPoints(path, 10, 0, residual, samples));
    EXPECT_EQ(samples, (Path{{0, 0}, {2, 0}, {4, 0}, {6, 0}, {8, 0}, {10, 0}}));
    EXPECT_EQ(residual, 2);
    // The residual is also an input and gives the distance to the first sample: 1, 3, 5, 7 and 9,
    // with 11 lying 1 past the end. The size of 5 shows that the samples of the first call were
    // replaced.
    residual = 1;
    EXPECT_TRUE(GetBrushSamplingPoints(path, 10, 0, residual, samples));
    EXPECT_EQ(samples.size(), 5);
    EXPECT_EQ(residual, 1);
}

TEST(BrushStamp, EndsForAnyPath)
{
    VykTest::LogCapture log;
    Path samples;
    float residual = 0;
    EXPECT_FALSE(GetBrushSamplingPoints({{0, 0}}, 0, 0, residual, samples));
    EXPECT_TRUE(log.Contains("'radius > 0' precondition failed."));
    // A step this small would vanish when added to a coordinate near 1000, and the first segment
    // has no length. The call must still come to an end.
    EXPECT_TRUE(GetBrushSamplingPoints({{0, 0}, {0, 0}, {1000, 0}}, 1e-30f, 0, residual, samples));
    Path zigzag;
    // 99 segments of about 600 each. A spacing of a fifth of the radius would ask for some 3e11
    // points, so the number of samples has to be bounded.
    for (int i = 0; i < 100; ++i)
        zigzag.emplace_back(i % 2 * 600.0f, static_cast<float>(i));
    EXPECT_TRUE(GetBrushSamplingPoints(zigzag, 1e-6f, 0, residual, samples));
    EXPECT_LT(samples.size(), 5'000'000);
    const float infinity = std::numeric_limits<float>::infinity();
    EXPECT_FALSE(GetBrushSamplingPoints({{0, 0}, {infinity, 0}}, 5, 0, residual, samples));
}

TEST(BrushRasterization, BuildsUpStrokes)
{
    // The mask may hold only a part of the image.
    const Rect part(12, 4, 20, 20);
    for (const Rect* const rect : {static_cast<const Rect*>(nullptr), &part})
    {
        VYKImageLocal mask = MakeMask(kSampleType32f, rect);
        // Opacity 50 limits the stroke to 0.5, however many of its stamps overlap.
        BrushData brush = MakeLine(10, 100, 50);
        EXPECT_TRUE(ConvertBrushDataToLabelMaskByStamping(brush, mask));
        EXPECT_FLOAT_EQ(ReadSample<float>(mask, 15, 10), 0.5f);
        // Pixel 24 is past the end of the line at 20 but within the radius of 5.
        EXPECT_FLOAT_EQ(ReadSample<float>(mask, 24, 10), 0.5f);
        EXPECT_EQ(ReadSample<float>(mask, 15, 17), 0);
        // The second stroke covers half of what the first left open: 1 - 0.5 * 0.5 = 0.75.
        brush.strokes.push_back(brush.strokes[0]);
        EXPECT_TRUE(ConvertBrushDataToLabelMaskByStamping(brush, mask));
        EXPECT_FLOAT_EQ(ReadSample<float>(mask, 15, 10), 0.75f);
        // Painting no strokes has to clear the mask, so a call does not build on what an earlier
        // one left there.
        brush.strokes.clear();
        EXPECT_TRUE(ConvertBrushDataToLabelMaskByStamping(brush, mask));
        EXPECT_EQ(ReadSample<float>(mask, 15, 10), 0);
    }
}

TEST(BrushRasterization, MarksPixelsNearStrokes)
{
    VYKImageLocal mask = MakeMask(kSampleType8u);
    // 300 does not fit into 8 bits and is stored as 300 - 256 = 44.
    EXPECT_TRUE(ConvertBrushDataToLabeledMask(MakeLine(10), 300, 7, mask));
    // Distance 5 from the line still counts, as at (15, 15) and (25, 10). (24, 14) is 4 right of
    // and 4 below the end, about 5.7 away, and stays outside.
    for (const auto& [position, value] : {std::pair(Point2D_T<int>{15, 10}, 44),
                                          {{15, 15}, 44},
                                          {{15, 16}, 7},
                                          {{5, 10}, 44},
                                          {{4, 10}, 7},
                                          {{25, 10}, 44},
                                          {{24, 14}, 7}})
        EXPECT_EQ(ReadSample<std::uint8_t>(mask, position.x, position.y), value) << position;

    VykTest::LogCapture log;
    EXPECT_FALSE(ConvertBrushDataToLabeledMask(MakeLine(10), 1, 1, mask));
    EXPECT_TRUE(
        log.Contains("'maskValue != outsideMaskValue && \"maskValue and outsideMaskValue must be "
                     "different.\"' precondition failed."));
    // Stamping needs fractions and so refuses the 8-bit mask that labelling accepts.
    EXPECT_FALSE(ConvertBrushDataToLabelMaskByStamping(MakeLine(10), mask));
    EXPECT_TRUE(
        log.Contains("'CheckPixelDataTypesLayouts(labeledMask, { kSampleType32f }, { kSampleLayoutY "
                     "})' precondition failed."));
}

TEST(BrushRasterization, MeasuresDistances)
{
    VYKImageLocal distances = MakeMask(kSampleType32f);
    EXPECT_TRUE(ComputeDistanceTransformToPath(MakeLine(10), distances));
    // Distances are measured to the line and capped at half the thickness, so the far pixel (90,
    // 90) reads 5. (23, 14) is 3 and 4 away from the end, which also makes 5.
    for (const auto& [position, distance] : {std::pair(Point2D_T<int>{15, 10}, 0.0f),
                                             {{15, 13}, 3.0f},
                                             {{24, 10}, 4.0f},
                                             {{23, 14}, 5.0f},
                                             {{90, 90}, 5.0f}})
        EXPECT_NEAR(ReadSample<float>(distances, position.x, position.y), distance, 1e-5) << position;

    VykTest::LogCapture log;
    // A brush without strokes gives false but is no error, so the log stays empty.
    EXPECT_FALSE(ComputeDistanceTransformToPath({}, distances));
    EXPECT_TRUE(log.Lines().empty());
}

TEST(BrushRasterization, PaintsPathsThatLeaveTheMask)
{
    // The stamps outside are many, and the strokes inside must not change without them.
    const Path path{{0.1f, 0.2f}, {9000, 4000}, {0.9f, 0.3f}, {-7000, 90}, {0.5f, 0.8f}};
    const BrushData brush({BrushStroke(path, 60, 7, 100, RawStroke::StrokeType::Positive)}, 30, false);
    const Rect part(30, 20, 50, 45);
    VYKImageLocal whole = MakeMask(kSampleType32f), tile = MakeMask(kSampleType32f, &part);
    // The plus signs turn the lambdas into plain function pointers, since a braced list needs one
    // common type.
    for (const auto& paint : {+[](const BrushData&data, VYKImage&mask) {
                                  return ConvertBrushDataToLabelMaskByStamping(data, mask);
                              },
                              +[](const BrushData&data, VYKImage&mask) {
                                  return ConvertBrushDataToLabeledMask(data, 1, 0, mask);
                              }})
    {
        ASSERT_TRUE(paint(brush, whole));
        ASSERT_TRUE(paint(brush, tile));
        // Guards against comparing two empty masks: the path passes through (90, 30), so that
        // pixel must be painted.
        EXPECT_GT(ReadSample<float>(whole, 90, 30), 0.5f);
        for (int y = part.GetTop(); y <= part.GetBottom(); ++y)
            for (int x = part.GetLeft(); x <= part.GetRight(); ++x)
                ASSERT_EQ(ReadSample<float>(tile, x, y), ReadSample<float>(whole, x, y)) << x << ' ' << y;
    }
}

TEST(BrushRasterization, PaintsOnBitmapsWithoutARowSize)
{
    const Rect part(8, 5, 20, 12);
    for (const auto& paint :
         {+[](VYKImage& mask) { return ConvertBrushDataToLabeledMask(MakeLine(10), 1, 0, mask); },
          +[](VYKImage& mask) { return ComputeDistanceTransformToPath(MakeLine(10), mask); }})
    {
        VYKImageLocal expected = MakeMask(kSampleType32f, &part);
        // Made before the painting, so the host's bitmap has to get its values from its own call.
        VykTest::HostBitmap bitmap(expected, VykTest::RowOrder::Packed);
        ASSERT_TRUE(paint(expected));
        EXPECT_TRUE(paint(bitmap.image));
        // Set after painting, because the painters have to manage without it while ReadSample is
        // given it to find the rows. The rows are packed, 20 floats or 80 bytes each.
        bitmap.image.SetRowByteSize(part.GetWidth() * static_cast<int>(sizeof(float)));
        for (int y = part.GetTop(); y <= part.GetBottom(); ++y)
            for (int x = part.GetLeft(); x <= part.GetRight(); ++x)
                ASSERT_EQ(ReadSample<float>(bitmap.image, x, y), ReadSample<float>(expected, x, y))
                    << x << ' ' << y;
    }
}

TEST(BrushRasterization, SurvivesAbsurdStrokes)
{
    VykTest::LogCapture log;
    for (const float far : {1e6f, 1e30f, std::numeric_limits<float>::quiet_NaN()})
    {
        const BrushData brush({BrushStroke(Path{{0.1f, 0.1f}, {far, -far}}, 1000.0f)}, 50, false);
        VYKImageLocal mask = MakeMask(kSampleType32f);
        // The results of the two painters are ignored, as they may refuse such strokes; what
        // counts is that they return. The distances must succeed even for a path with NaN.
        ConvertBrushDataToLabelMaskByStamping(brush, mask);
        ConvertBrushDataToLabeledMask(brush, 1, 0, mask);
        EXPECT_TRUE(ComputeDistanceTransformToPath(brush, mask));
    }
    VYKImageLocal mask = MakeMask(kSampleType32f);
    // A thickness of 60000 means a stamp about 60001 pixels wide, some 3.6 billion pixels in all,
    // so it is refused. The 1e30 below does not even fit an integer.
    EXPECT_FALSE(ConvertBrushDataToLabelMaskByStamping(MakeLine(60000), mask));
    EXPECT_FALSE(ConvertBrushDataToLabelMaskByStamping(MakeLine(1e30f), mask));
}
