/*
 * Checks the drawing of thin lines and of thick segments, including ends far outside the image and
 * input that is refused. The helpers make a black square image, collect its nonzero pixels and
 * compute the exact distance of a pixel from a segment. Lines are compared with listed pixels,
 * because their rounding is part of what is tested, while segments are also compared with the
 * distance rule on random input.
 */
#include <Vyk/PixelProcessing/Drawing/LineDrawing.h>
#include <Vyk/PixelProcessing/Operations/PixelFill.h>

#include "Support/LogCapture.h"
#include "Support/PixelSamples.h"

#include <climits>
#include <cmath>
#include <random>
#include <set>

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

using Point = Point2D_T<int>;
using Pixels = std::set<std::pair<int, int>>;

// The result of filling is not checked, since a refusal test passes length 0 to get an invalid
// image.
PixelData MakeBlack(int length, SampleLayout layout = kSampleLayoutY, SampleType type = kSampleType8u)
{
    PixelData image(type, layout, length, length, "");
    FillPixelData(image, 0.0f);
    return image;
}

// Expects one channel of 8u. Any nonzero sample counts as painted, and the position follows from
// the index, so index 11 in a width of 8 is (3, 1).
Pixels FindPainted(const PixelData& gray)
{
    Pixels painted;
    const auto samples = VykTest::GetPixels<std::uint8_t>(gray);
    for (int i = 0; i < gray.NumPixels(); ++i)
        if (samples[i]) painted.emplace(i % gray.Width(), i / gray.Width());
    return painted;
}

// Projects the pixel onto the segment and limits the projection to its ends. From (0, 0) to (4,
// 0), the pixel (6, 0) has along = 24 / 16 = 1.5, so t is 1 and the distance is 2. The lower bound
// of 1 prevents a division by zero when both ends are equal. It changes nothing else, as different
// integer points have a squared length of at least 1.
double GetDistance(int x, int y, const Point& start, const Point& end)
{
    const double dx = end.x - start.x, dy = end.y - start.y;
    const double along = ((x - start.x) * dx + (y - start.y) * dy) / std::max(dx * dx + dy * dy, 1.0);
    const double t = std::clamp(along, 0.0, 1.0);
    return std::hypot(start.x + t * dx - x, start.y + t * dy - y);
}

}  // namespace

TEST(LineDrawing, StepsFromTheClippedStart)
{
    struct Case
    {
        Point start, end;
        Pixels painted;
    };
    const VykTest::LogCapture log;
    // A pixel halfway between two rows goes to the side of the start. From (0, 0) to (4, 2) the
    // line is at 0.5 in column 1 and paints row 0, while the same line drawn backwards paints row
    // 1 there.
    for (const Case& test : {
             // Clipping comes first, and the steps then run between the clipped ends. From (-3, 0)
             // to (6, 4) the line enters at (0, 1) and goes on with slope 3 / 6, so column 1 gets
             // row 1, although the unclipped line is at 1.78 there. The cases with INT_MIN and
             // INT_MAX have differences that do not fit into an int.
             Case{{3, 3}, {3, 3}, {{3, 3}}},
             {{2, 7}, {2, 5}, {{2, 5}, {2, 6}, {2, 7}}},
             {{0, 0}, {4, 2}, {{0, 0}, {1, 0}, {2, 1}, {3, 1}, {4, 2}}},
             {{4, 2}, {0, 0}, {{4, 2}, {3, 2}, {2, 1}, {1, 1}, {0, 0}}},
             {{0, 4}, {2, 0}, {{0, 4}, {0, 3}, {1, 2}, {1, 1}, {2, 0}}},
             {{5, -1}, {-2, 2}, {{3, 0}, {2, 0}, {1, 1}, {0, 1}}},
             {{-3, 0}, {6, 4}, {{0, 1}, {1, 1}, {2, 2}, {3, 2}, {4, 3}, {5, 3}, {6, 4}}},
             {{7, 7}, {1000, -1000}, {{7, 7}}},
             {{-5, -1}, {20, -3}, {}},
             {{-1, 4}, {-1, 6}, {}},
             {{INT_MIN, INT_MAX}, {INT_MAX, 100}, {}},
             {{6, 1}, {INT_MAX, 1}, {{6, 1}, {7, 1}}},
             {{1, 1}, {1, INT_MIN}, {{1, 0}, {1, 1}}},
             {{INT_MIN, INT_MIN},
              {INT_MAX, INT_MAX},
              {{0, 0}, {1, 1}, {2, 2}, {3, 3}, {4, 4}, {5, 5}, {6, 6}, {7, 7}}},
         })
    {
        PixelData image = MakeBlack(8);
        EXPECT_TRUE(DrawLine(image, test.start, test.end, {1}));
        EXPECT_EQ(FindPainted(image), test.painted) << test.start << test.end;
    }
    // A line that misses the image is a success without any message, not an error.
    EXPECT_TRUE(log.Lines().empty());
}

TEST(LineDrawing, WritesAllChannels)
{
    using Words = std::vector<std::uint16_t>;
    PixelData interlaced = MakeBlack(2, kSampleLayoutBGR_Interlaced, kSampleType16u);
    // Colours go into the channels in the order of storage, also for BGR, and 1.5 is cut to 1.
    EXPECT_TRUE(DrawLine(interlaced, {0, 0}, {1, 1}, {1.5f, 2.0f, 40000.0f}));
    EXPECT_EQ(VykTest::GetPixels<std::uint16_t>(interlaced),
              Words({1, 2, 40000, 0, 0, 0, 0, 0, 0, 1, 2, 40000}));
    PixelData planar = MakeBlack(2, kSampleLayoutRGB_Planar, kSampleType16u);
    // The fourth colour has no channel in RGB and is ignored.
    EXPECT_TRUE(DrawSegment(planar, {1, 0}, {1, 1}, 0.5f, {1, 2, 40000, 4}));
    EXPECT_EQ(VykTest::GetPixels<std::uint16_t>(planar), Words({0, 1, 0, 1, 0, 2, 0, 2, 0, 40000, 0, 40000}));
}

TEST(SegmentDrawing, IncludesPixelsAtTheRadius)
{
    // A pixel exactly at the radius is painted: a point with radius 1 covers itself and 4
    // neighbours. The first case has 3 rows of 5 pixels and one more beyond each end, so 17.
    // Radius 0 paints nothing, not even the pixels on the segment, and neither does NaN. An
    // endless radius fills all 20 * 20 pixels.
    for (const auto& [end, radius, count] : {std::tuple(Point{14, 10}, 1.0f, 17u),
                                             {{10, 10}, 1.0f, 5},
                                             {{10, 10}, 1.5f, 9},
                                             {{10, 10}, 2.0f, 13},
                                             {{10, 14}, 0.5f, 5},
                                             {{12, 14}, 0.0f, 0},
                                             {{12, 14}, NAN, 0},
                                             {{12, 14}, 1e30f, 400},
                                             {{12, 14}, INFINITY, 400},
                                             {{INT_MAX, 10}, 0.5f, 10}})
    {
        PixelData image = MakeBlack(20);
        EXPECT_TRUE(DrawSegment(image, {10, 10}, end, radius, {1}));
        EXPECT_EQ(FindPainted(image).size(), count) << end << radius;
    }
}

TEST(SegmentDrawing, PaintsWhatIsNear)
{
    // The seed is constant and the standard defines the sequence of mt19937, so a failure can be
    // repeated.
    std::mt19937 random(1);
    // Gives -20 to 59, so the ends also fall outside the image of 40 by 40 on all sides.
    const auto position = [&] { return static_cast<int>(random() % 80) - 20; };
    for (int i = 0; i < 300; ++i)
    {
        const Point start{position(), position()}, end{position(), position()};
        // Eighths from 0.125 to 12.5 are exact in a float, so the radius itself adds no rounding
        // error.
        const float radius = static_cast<float>(1 + random() % 100) / 8;
        PixelData image = MakeBlack(40);
        ASSERT_TRUE(DrawSegment(image, start, end, radius, {1.0f}));
        const auto samples = VykTest::GetPixels<std::uint8_t>(image);
        for (int pixel = 0; pixel < 1600; ++pixel)
        {
            const double beyond = GetDistance(pixel % 40, pixel / 40, start, end) - radius;
            // Pixels closer than 0.0001 to the edge are left out, because rounding may put them on
            // either side. The others must be 1 inside and 0 outside.
            ASSERT_TRUE(std::abs(beyond) < 1e-4 || samples[pixel] == (beyond < 0)) << start << end << radius;
        }
    }
}

TEST(SegmentDrawing, DoesNotDependOnHowFarOutsideItsEndsAre)
{
    for (const Point& step : {Point{1, 0}, {0, 1}, {1, 1}, {3, -1}, {-2, 5}})
    {
        // The line runs through (19, 21) for any number of steps, so only the distance of its ends
        // changes. With 30 steps both ends already lie so far outside that their round caps of
        // radius 2 do not reach the image.
        const auto draw = [&](int steps) {
            PixelData image = MakeBlack(40);
            EXPECT_TRUE(DrawSegment(image, {19 - steps * step.x, 21 - steps * step.y},
                                    {19 + steps * step.x, 21 + steps * step.y}, 2, {1}));
            return FindPainted(image);
        };
        // The largest count still fits: 400,000,000 * 5 + 21 is below INT_MAX.
        for (const int steps : {10'000, 1'000'000, 400'000'000})
            EXPECT_EQ(draw(steps), draw(30)) << step << steps;
    }
}

TEST(LineDrawing, RefusesWhatItCannotDraw)
{
    PixelData rgb = MakeBlack(2, kSampleLayoutRGB_Planar), rgba = MakeBlack(2, kSampleLayoutRGBA_Planar);
    PixelData interlaced = MakeBlack(2, kSampleLayoutRGB_Interlaced);
    VykTest::LogCapture log;
    PixelData invalid = MakeBlack(0);
    // Clears the log after each check, so that an earlier message cannot satisfy a later one.
    const auto refuses = [&log](bool result, const std::string& message) {
        EXPECT_FALSE(result) << message;
        EXPECT_TRUE(log.Contains(message)) << message;
        log.Clear();
    };
    refuses(DrawLine(rgb, {0, 0}, {1, 1}, {1, 2}), "'::DrawClippedLine_T: not enough colors");
    // A horizontal line is drawn as a filled rectangle, hence the other name in the message. The
    // colours are checked even though row 5 lies outside the image.
    refuses(DrawLine(rgb, {0, 5}, {1, 5}, {1, 2}), "'::DrawFilledRect_T: not enough colors");
    refuses(DrawLine(invalid, {0, 0}, {1, 1}, {1}), "SwitchOnType: unmatched Type");
    refuses(DrawSegment(invalid, {0, 0}, {1, 1}, 0, {1}), "'::DrawSegment_T: invalid PixelData");
    refuses(DrawSegment(interlaced, {0, 0}, {1, 1}, 0, {1, 2, 3}),
            "'::DrawSegment_T: interlaced unsupported");
    refuses(DrawSegment(rgb, {0, 0}, {1, 1}, -0.5f, {1, 2, 3}), "'::DrawSegment_T: invalid radius");
    // Four channels are refused only if there is something to paint: column 1 is 2 away from the
    // start, just within the radius.
    refuses(DrawSegment(rgba, {3, 0}, {9, 1}, 2, {1, 2, 3, 4}),
            "'::DrawSegment_T: unsupported channel numbers");
    refuses(DrawSegment(rgb, {0, 0}, {1, 1}, 1, {1, 2}),
            "'::DrawSegmentStructAux_T<unsigned char,int,3>::Call: not enough color components");
    // One column further out nothing is in reach, so neither the four channels nor the missing
    // colours matter.
    EXPECT_TRUE(DrawSegment(rgba, {4, 0}, {9, 1}, 2, {1}));
    EXPECT_EQ(VykTest::GetPixels<std::uint8_t>(rgb), std::vector<std::uint8_t>(12));
}
