/*
 * Checks reading, blending, composing, building and converting tone curve tables of bytes, 16-bit
 * levels and floats. Helpers supply zeroed tables whose type and size tell the building functions
 * what to fill in. Expected entries come from short formulas, often chosen to show how a result is
 * rounded or clamped. Refused calls are checked by their log lines and, in several tests, by the
 * output keeping its earlier contents.
 */
#include <Vyk/Color/Luts/ToneCurve.h>

#include "Support/LogCapture.h"
#include "Support/Luts.h"

#include <cmath>
#include <limits>

#include <gmock/gmock.h>

using namespace Vyk;
using testing::ElementsAre;
using VykTest::Entries;
using VykTest::Identity;
using VykTest::MakeLut;

namespace
{

// Also serves as a valid input of the wrong type where a function takes only 16-bit or float
// tables.
Lut Bytes() { return {kSampleType8u, 256, Lut::kLutInitZeros}; }

// The full 16-bit size, which matters because some builders refuse a shorter table of this type.
Lut Levels() { return {kSampleType16s, 32768, Lut::kLutInitZeros}; }

}  // namespace

TEST(ToneCurve, ReadsBetweenEntries)
{
    const Lut bytes = MakeLut<std::uint8_t>(kSampleType8u, 256, [](int i) { return 255 - i; });
    const Lut levels = MakeLut<std::int16_t>(kSampleType16s, 256, [](int i) { return -100 * i; });
    const float nan = std::numeric_limits<float>::quiet_NaN();
    struct Case
    {
        // Held by reference, so the tables must outlive the cases. Both are locals of the test.
        const Lut& lut;
        float x, result;
    };
    // Positions outside the table take the nearest end, even 1e30, which fits no int, and NaN
    // reads entry 0. Between entries the result is linear: 254.5 lies midway between 1 and 0, and
    // 1.25 gives -100 - 0.25 * 100 = -125. Position 255 is the last entry and has no right
    // neighbour to read.
    for (const Case& c : {Case{bytes, -0.5f, 255}, Case{bytes, 254.5f, 0.5f}, Case{bytes, 255, 0},
                          Case{bytes, 1e30f, 0}, Case{bytes, nan, 255}, Case{levels, 1.25f, -125}})
        EXPECT_EQ(ApplyToneCurveToFloat(c.lut, c.x), c.result) << c.x;
    const VykTest::LogCapture log;
    // The failure value 0 is also a possible level, so the log line is what tells the two apart.
    EXPECT_EQ(ApplyToneCurveToFloat(Identity(kSampleType32s, 256), 5), 0.0f);
    EXPECT_THAT(log.Lines(), ElementsAre("ERROR Vyk::ApplyToneCurveToFloat: Wrong LUT type"));
}

TEST(ToneCurve, PreservesTheHueOfAPixel)
{
    const Lut squares = MakeLut<float>(kSampleType32f, 32, [](int i) { return i * i; });
    // The middle level keeps its relative place, whichever channel it is.
    for (const std::array<float, 3>& input :
         {std::array{4.0f, 8.0f, 5.0f}, std::array{4.0f, 5.0f, 8.0f}, std::array{5.0f, 4.0f, 8.0f},
          std::array{8.0f, 4.0f, 5.0f}, std::array{5.0f, 8.0f, 4.0f}, std::array{8.0f, 5.0f, 4.0f},
          std::array{4.0f, 4.0f, 4.0f}})
    {
        std::array<float, 3> output{};
        ASSERT_TRUE(ApplyToneCurvePreserveHue(squares, input.data(), output.data()));
        // The lowest and highest channels go through the table: 4 gives 16 and 8 gives 64. The
        // middle one is placed between those results: 16 + (5 - 4) / (8 - 4) * 48 = 28, where the
        // table itself would give 25. For the grey pixel that ratio would be 0 / 0, yet its
        // channels must still give 16.
        for (int i = 0; i < 3; ++i)
            EXPECT_EQ(output[i], input[i] == 5 ? 28 : input[i] * input[i]);
    }
    const VykTest::LogCapture log;
    // Comparisons with NaN are false, so no order of the channels satisfies the precondition. The
    // same array is input and output.
    std::array<float, 3> pixel = {1, std::numeric_limits<float>::quiet_NaN(), 2};
    EXPECT_FALSE(ApplyToneCurvePreserveHue(squares, pixel.data(), pixel.data()));
    EXPECT_TRUE(log.Contains(
        "'inMax >= inMed && inMed >= inMin && \"Input must be in the right order!\"' precondition failed."));
    EXPECT_FALSE(ApplyToneCurvePreserveHue(Lut(), pixel.data(), pixel.data()));
}

TEST(ToneCurve, BlendsTables)
{
    struct Case
    {
        int first, second;
        float weight;
        int bytes, levels;
    };
    // The weight belongs to the first table and the second gets 1 - weight. It may exceed 1: 2 *
    // 200 - 100 = 300, which is cut to 255 in bytes but kept in 16 bits, and 2 * 0 - 100 = -100
    // becomes 0 in bytes. The last case is 0.5 and rounds up to 1.
    for (const Case& c :
         {Case{200, 100, 0.5f, 150, 150}, Case{200, 100, 2, 255, 300}, Case{0, 100, 2, 0, -100},
          Case{7, 9, 1, 7, 7}, Case{7, 9, 0, 9, 9}, Case{0, 1, 0.5f, 1, 1}})
    {
        // The inner function copies the value, because the parameter of the outer one is gone by
        // the time the table is filled.
        const auto constant = [](int value) { return [value](int) { return value; }; };
        Lut bytes = MakeLut<std::uint8_t>(kSampleType8u, 256, constant(c.first));
        // The first input is also the output, so blending must work in place.
        ASSERT_TRUE(
            BlendLUTs(bytes, MakeLut<std::uint8_t>(kSampleType8u, 256, constant(c.second)), c.weight, bytes));
        // Looking at the last entry also shows that the loop reached the end of the table.
        EXPECT_EQ(Entries<std::uint8_t>(bytes).back(), c.bytes);
        Lut levels = MakeLut<std::int16_t>(kSampleType16s, 256, constant(c.first));
        ASSERT_TRUE(BlendLUTs(levels, MakeLut<std::int16_t>(kSampleType16s, 256, constant(c.second)),
                              c.weight, levels));
        EXPECT_EQ(Entries<std::int16_t>(levels).back(), c.levels);
    }
    Lut negative = MakeLut<std::int16_t>(kSampleType16s, 256, [](int) { return -101; });
    ASSERT_TRUE(BlendLUTs(negative, Lut(kSampleType16s, 256, Lut::kLutInitZeros), 0.5f, negative));
    // -101 * 0.5 is -50.5, and -51 shows that halves are rounded away from zero on the negative
    // side as well.
    EXPECT_EQ(Entries<std::int16_t>(negative).front(), -51);

    const VykTest::LogCapture log;
    Lut output = Levels();
    // The type is the same throughout, but 32768 entries do not match the 256 of the second table.
    EXPECT_FALSE(BlendLUTs(Levels(), negative, 1, output));
    EXPECT_TRUE(
        log.Contains("'(inLut1.Size() == inLut2.Size()) && (inLut2.Size() == outLut.Size()) && \"All "
                     "luts must have the same size\"' precondition failed."));
}

TEST(ToneCurve, ComposesTables)
{
    const Lut inverted = MakeLut<std::uint8_t>(kSampleType8u, 256, [](int i) { return 255 - i; });
    const Lut half = MakeLut<std::uint8_t>(kSampleType8u, 256, [](int i) { return i / 2; });
    Lut output = Bytes();
    // The second table is applied first and its result indexes the first one. Entry 100 goes to 50
    // and then to 205, while the opposite order would give 155 / 2 = 77.
    ASSERT_TRUE(Compose2LUT(inverted, half, output));
    EXPECT_EQ(output, MakeLut<std::uint8_t>(kSampleType8u, 256, [](int i) { return 255 - i / 2; }));

    Lut levels = Levels();
    // Entry 0 of the second table is -1, which is no index into the first, so composing has to
    // fail.
    EXPECT_FALSE(Compose2LUT(Identity(kSampleType16s, 32768),
                             MakeLut<std::int16_t>(kSampleType16s, 32768, [](int i) { return i - 1; }),
                             levels));
    const VykTest::LogCapture log;
    // Here the output is the first input as well. Entries already written would be read again as
    // inputs, so this is refused, unlike in blending.
    EXPECT_FALSE(Compose2LUT(output, half, output));
    EXPECT_FALSE(Compose2LUT(inverted, half, levels));
    EXPECT_THAT(log.Lines(), ElementsAre("ERROR Vyk::Compose2LUT: no in place",
                                         "ERROR Vyk::Compose2LUT: input and output lut type are different"));
}

TEST(ToneCurve, BuildsGammaCurves)
{
    Lut bytes = Bytes(), levels = Levels();
    ASSERT_TRUE(ComputeLUTGamma(levels, 1));
    EXPECT_EQ(levels, Identity(kSampleType16s, 32768));
    ASSERT_TRUE(ComputeLUTGamma(bytes, 2.2f));
    // The exponent is 1 / gamma: 255 * (1 / 255)^(1 / 2.2) is about 20.5 and rounds to 21.
    EXPECT_EQ(Entries<std::uint8_t>(bytes)[1], 21);
    EXPECT_EQ(Entries<std::uint8_t>(bytes)[255], 255);
    const VykTest::LogCapture log;
    EXPECT_FALSE(ComputeLUTGamma(bytes, 0));
    EXPECT_THAT(
        log.Lines(),
        ElementsAre("ERROR Vyk::ComputeLUTGamma_T: Gamma is 0. Cannot a build a LUT for a such value"));
    // Gamma 0 leaves no usable exponent, and the refused call must keep the curve built before.
    EXPECT_EQ(Entries<std::uint8_t>(bytes)[1], 21);
}

TEST(ToneCurve, BuildsWhitePointCurves)
{
    Lut bytes = Bytes();
    ASSERT_TRUE(ComputePiecewiseLinearLUT(bytes, 0.5f, 0.75f));
    const auto entries = Entries<std::uint8_t>(bytes);
    // Below the start point the curve is the identity. The expected levels fit a line from index
    // 128 to 255 at index 191, with slope 127 / 63: entry 129 is about 130.02 and entry 190 about
    // 252.98, rounded to 253.
    EXPECT_EQ((std::vector{entries[1], entries[127], entries[128], entries[129], entries[190], entries[191]}),
              (std::vector<std::uint8_t>{1, 127, 128, 130, 253, 255}));
    // Both points fall on the same byte index although the end is greater, so the line between
    // them has no width. The result must be a step to 255 and not a division by zero.
    ASSERT_TRUE(ComputePiecewiseLinearLUT(bytes, 0.5f, 0.5001f));
    EXPECT_EQ(Entries<std::uint8_t>(bytes)[128], 255);
    const VykTest::LogCapture log;
    // Equal points are refused as given, before the table size plays a part. The second call has
    // its points in order but starts below 0.
    EXPECT_FALSE(ComputePiecewiseLinearLUT(bytes, 0.5f, 0.5f));
    EXPECT_FALSE(ComputePiecewiseLinearLUT(bytes, -0.1f, 0.5f));
    EXPECT_THAT(
        log.Lines(),
        ElementsAre(
            "ERROR Vyk::ComputePiecewiseLinearLUT_T: EndPoint must be strictly greater than StartPoint",
            "ERROR Vyk::ComputePiecewiseLinearLUT_T: StartPoint & EndPoint must be in interval [0,1]"));
}

TEST(ToneCurve, BuildsContrastCurves)
{
    Lut bytes = Bytes(), levels = Levels();
    ASSERT_TRUE(FillSigmaShapeLut(levels, 0));
    // Intensity 0 means no change to the levels.
    EXPECT_EQ(levels, Identity(kSampleType16s, 32768));
    ASSERT_TRUE(FillSigmaShapeLut(bytes, 200));
    // At full intensity the lower half is a parabola: 64 * 64 / 128 = 32. The upper half mirrors
    // it around 128, so 192 gives 256 - 32 = 224.
    EXPECT_EQ(Entries<std::uint8_t>(bytes)[64], 32);
    EXPECT_EQ(Entries<std::uint8_t>(bytes)[128], 128);
    EXPECT_EQ(Entries<std::uint8_t>(bytes)[192], 224);
    const VykTest::LogCapture log;
    // The range includes 200 itself, used above, and -201 is the first whole value outside it on
    // the other side.
    EXPECT_FALSE(FillSigmaShapeLut(bytes, -201));
    // 256 entries are enough for other functions on this type, but this one asks for the full
    // size.
    Lut small(kSampleType16s, 256, Lut::kLutInitZeros);
    EXPECT_FALSE(FillSigmaShapeLut(small, 100));
    EXPECT_THAT(
        log.Lines(),
        ElementsAre("ERROR `anonymous-namespace'::FillSigmaShapeLut_T : input intensity must be within "
                    "range [-200;200] but is -201",
                    testing::HasSubstr("the LUT must have 32768 entries but has 256")));
}

TEST(ToneCurve, DrawsSplinesThroughControlPoints)
{
    // One count is passed for both lists, so x and y must have the same length.
    const auto spline = [](std::vector<int> x, std::vector<int> y, float gamma) {
        Lut lut = Bytes();
        EXPECT_TRUE(ComputeLUTSpline(lut, x.data(), y.data(), x.size(), gamma, false));
        return Entries<std::uint8_t>(lut);
    };
    EXPECT_EQ(spline({0, 255}, {0, 255}, 1.01f), Entries<std::uint8_t>(Identity(kSampleType8u, 256)));
    // The result is cut, not rounded: 255 * sqrt(64 / 255) is about 127.75 and gives 127. That
    // also fits the identity for gamma 1.01 above, since so small a gamma raises no level by a
    // full 1.
    EXPECT_EQ(spline({0, 255}, {0, 255}, 2)[64], 127);
    const auto line = spline({10, 200}, {50, 100}, 1);
    // Two points give a straight line, with 75 halfway at 105. Outside them the curve stays at the
    // level of the nearest point and is not extended.
    EXPECT_EQ((std::vector{line[0], line[10], line[105], line[200], line[255]}),
              (std::vector<std::uint8_t>{50, 50, 75, 100, 100}));
    // The points themselves, and no jump beside a doubled one.
    const auto curve = spline({0, 60, 100, 100, 255}, {0, 90, 120, 120, 250}, 1);
    // Two points at 100 leave a gap of zero width, which must not be divided by. Equal x values
    // are accepted; only falling ones are refused.
    EXPECT_EQ((std::vector{curve[0], curve[60], curve[100], curve[255]}),
              (std::vector<std::uint8_t>{0, 90, 120, 250}));
    // The segments between the points rise by at most 1.5 levels per index on average, so 4 leaves
    // room for bending but not for a jump.
    for (int i = 1; i < 256; ++i)
        EXPECT_LE(std::abs(curve[i] - curve[i - 1]), 4) << i;
    const auto overshooting = spline({0, 100, 120, 255}, {0, 0, 255, 255}, 1);
    // A smooth curve through this steep rise swings below 0 before it and above 255 after it.
    // Those parts have to be clamped, since in bytes they would wrap around.
    EXPECT_EQ(overshooting[90], 0);
    EXPECT_EQ(overshooting[130], 255);
    // Between near points the curve bends back and forth on its way.
    EXPECT_GT(spline({0, 133, 144, 255}, {0, 84, 189, 255}, 1)[142], 84);

    Lut reals(kSampleType32f, 256, Lut::kLutInitZeros);
    const int ends[] = {0, 255};
    // The last argument scales the result to the range 0 to 1, so entry 51 is about 0.2. The
    // expected value multiplies by the rounded reciprocal, since the comparison is exact.
    ASSERT_TRUE(ComputeLUTSpline(reals, ends, ends, 2, 1, true));
    EXPECT_EQ(Entries<float>(reals)[51], 51 * (1 / 255.0f));
}

TEST(ToneCurve, RefusesWrongControlPoints)
{
    struct Case
    {
        std::vector<int> x, y;
        float gamma;
        const char* message;
    };
    // Each case breaks one rule and the values in its message must be those passed in. The x
    // values have to lie between 0 and 255 for this table and must not fall, as they do from 300
    // to 255.
    for (const Case& c :
         {Case{{0}, {0}, 1, "The number of control points can't be less than 2."},
          Case{{0, 255}, {0, 255}, 0.04f, "Gamma must be between 0.05 and 6 included, value is: 0.04."},
          Case{{-1, 255},
               {0, 255},
               1,
               "Control points array first value can't be below 0, value are: X = -1, Y = 0."},
          Case{{0, 256},
               {0, 255},
               1,
               "Control points array last value can't be greater than the pixel max value, value are: X = "
               "256, "
               "Y = 255 and max value is: 255."},
          Case{{0, 300, 255},
               {0, 1, 2},
               1,
               "Control X points array should be strictly growing: X[1]=300 and X[2]=255. "},
          Case{{0, 9, 255},
               {0, -1, 2},
               1,
               "Control Y points array should be strictly between 0 and pixel's max value: Y[1]=-1 and max "
               "value is 255. "}})
    {
        const VykTest::LogCapture log;
        // Starting from the identity, and not from zeros, makes a partly written or cleared table
        // visible in the last check.
        Lut lut = Identity(kSampleType8u, 256);
        EXPECT_FALSE(ComputeLUTSpline(lut, c.x.data(), c.y.data(), c.x.size(), c.gamma, false));
        EXPECT_THAT(log.Lines(), ElementsAre(std::string("ERROR Vyk::ComputeLUTSpline: ") + c.message));
        EXPECT_EQ(lut, Identity(kSampleType8u, 256));
    }
}

TEST(ToneCurve, ConvertsTables)
{
    Lut gains(kSampleType32s, 256, Lut::kLutInitZeros);
    ASSERT_TRUE(ConvertLUT_FloatToInt(
        MakeLut<float>(kSampleType32f, 256, [](int i) { return i == 3 ? 64 * i : i; }), gains));
    // The result is the gain of each entry over its index, scaled by 1024: 64 * 3 / 3 gives 65536
    // and 255 / 255 gives 1024. Index 0 would divide by zero and gives 0.
    EXPECT_EQ((std::vector{Entries<int>(gains)[0], Entries<int>(gains)[3], Entries<int>(gains)[255]}),
              (std::vector{0, 65536, 1024}));

    const Lut extended = ConvertLutToFloatAndExtend_throws(Identity(kSampleType16s, 256));
    EXPECT_EQ(extended.Size(), 257u);
    EXPECT_EQ(Entries<float>(extended)[255], 255.0f);
    // The added entry repeats the last one, so interpolation from index 255 has a right neighbour
    // to read.
    EXPECT_EQ(Entries<float>(extended)[256], 255.0f);
    EXPECT_THROW(ConvertLutToFloatAndExtend_throws(Bytes()), std::runtime_error);

    Lut reduced = Identity(kSampleType32f, 32768);
    ASSERT_TRUE(ReduceLUT(reduced, 256, reduced));
    // Each new entry is the mean of 128 old ones, so the first is (0 + 127) / 2 = 63.5. The call
    // works in place even though the table shrinks.
    EXPECT_EQ(reduced, MakeLut<float>(kSampleType32f, 256, [](int i) { return 63.5 + 128 * i; }));
    const VykTest::LogCapture log;
    // 100 does not divide 256, 512 would enlarge the table and 0 leaves no entries. In the fourth
    // call 16 would fit, so the refusal is down to the byte type.
    EXPECT_FALSE(ReduceLUT(reduced, 100, reduced));
    EXPECT_FALSE(ReduceLUT(reduced, 512, reduced));
    EXPECT_FALSE(ReduceLUT(reduced, 0, reduced));
    EXPECT_FALSE(ReduceLUT(Bytes(), 16, reduced));
    EXPECT_EQ(log.Lines().size(), 4u);
    EXPECT_EQ(reduced.Size(), 256u);
}

TEST(ToneCurve, ChecksListsOfTables)
{
    const Lut first = Bytes(), second = Levels(), third(kSampleType32s, 256, Lut::kLutInitZeros), none;
    struct Case
    {
        std::vector<std::reference_wrapper<const Lut>> luts;
        const char* message;
    };
    // Positions count from 0. The second table differs from the first in both size and type, and
    // the message names the size, so that is compared first. The third has the right size and
    // reaches the comparison of types.
    for (const Case& c : {Case{{}, "LUT is empty"}, Case{{first, none}, "Invalid Lut pointer at 1."},
                          Case{{first, second}, "position: 1 has a different size from the others."},
                          Case{{first, first, third}, "position: 2 has a different type from the others."}})
    {
        const VykTest::LogCapture log;
        EXPECT_FALSE(CheckLutVector(c.luts));
        EXPECT_THAT(log.Lines(), ElementsAre(testing::HasSubstr(c.message)));
    }
    EXPECT_TRUE(CheckLutVector({first, first}));
}
