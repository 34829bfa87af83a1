/*
 * Runs lookup tables over small images and checks the resulting samples, the return values and the
 * logged reasons for refusal. The typed tests put two LutApplier classes through the same steps,
 * Prepare with one or more tables and then Apply, into a second image or in place. The other tests
 * call the free functions that amplify, multiply by a gain, interpolate or draw a table. MakeRow
 * and FirstSamples carry plain numbers into and out of the image buffers.
 */
#include <Vyk/Color/Luts/Lut.h>
#include <Vyk/Color/Luts/LutApplication.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Operations/PixelFill.h>

#include "PixelProcessing/PixelRows.h"
#include "Support/LogCapture.h"
#include "Support/Luts.h"

#include <limits>

#include <gmock/gmock.h>

using namespace Vyk;
using testing::ElementsAre;
using testing::HasSubstr;
using VykTest::MakeLut;

namespace
{

/// One row that starts with the given samples in each plane; the rest are 0.
template <class T>
PixelData MakeRow(SampleType type, SampleLayout layout, const std::vector<std::vector<T>>& planes)
{
    // No plane may get more than 40 samples, the width of the row.
    PixelData pixels(type, layout, 40, 1, "");
    // Cleared first, so that the samples not given have a known value when the whole row is
    // processed.
    FillPixelData(pixels, 0);
    for (std::size_t plane = 0; plane < planes.size(); ++plane)
        std::copy(planes[plane].begin(), planes[plane].end(), RowOf<T>(pixels, plane, 0).begin());
    return pixels;
}

// Copies the samples out, so the result stays valid when the image changes later. The count must
// not exceed the row length.
template <class T>
std::vector<T> FirstSamples(const PixelData& pixels, int plane, int count)
{
    const auto row = RowOf<T>(pixels, plane, 0);
    return {row.begin(), row.begin() + count};
}

// Has no state of its own; it exists so that the typed tests run once for each applier.
template <class Applier>
class LutApplierTest : public testing::Test
{
};

using Appliers = testing::Types<ip_ipp::LutApplier, ip_cpp::LutApplier>;
TYPED_TEST_SUITE(LutApplierTest, Appliers);

}  // namespace

// Covers separate output, work in place and one table for several planes, with the same applier
// prepared twice.
TYPED_TEST(LutApplierTest, MapsEveryByte)
{
    // All bytes, in rows whose length is no multiple of what a register holds.
    const auto permute = [](int i) { return i * 167 + 13; };
    std::vector<Lut> luts;
    // The tables differ by the plane number, so a plane that got the wrong table is noticed. Since
    // 167 is odd, permute sends the 256 bytes to 256 different values modulo 256.
    for (int plane = 0; plane < 3; ++plane)
        luts.push_back(MakeLut<std::uint8_t>(kSampleType8u, 256, [&](int i) { return permute(i) + plane; }));
    PixelData source(kSampleType8u, kSampleLayoutRGB_Planar, 259, 2, "");
    PixelData result(kSampleType8u, kSampleLayoutRGB_Planar, 259, 2, "");
    // Row y starts at y and wraps after 255, so 259 samples contain every byte and the second row
    // is shifted by one.
    const auto fill = [](int, int y, auto row) {
        for (std::size_t x = 0; x < row.size(); ++x)
            row[x] = static_cast<std::uint8_t>(x + y);
        return true;
    };
    ForEachRow<std::uint8_t>(fill, source);

    TypeParam applier;
    ASSERT_TRUE(applier.Prepare(luts));
    ASSERT_TRUE(applier.Apply(source, result));
    // Works out the source byte from the position again, so it can also check the source after it
    // was overwritten. A false from one row is meant to make the whole ForEachRow false.
    const auto isMapped = [&](int plane, int y, auto row) {
        for (std::size_t x = 0; x < row.size(); ++x)
            if (row[x] != static_cast<std::uint8_t>(permute(static_cast<std::uint8_t>(x + y)) + plane))
                return false;
        return true;
    };
    EXPECT_TRUE(ForEachRow<std::uint8_t>(isMapped, result));
    // Without a second image the result replaces the source, which is why the source is filled
    // again further down.
    ASSERT_TRUE(applier.Apply(source));
    EXPECT_TRUE(ForEachRow<std::uint8_t>(isMapped, source));

    // One table serves all planes.
    ForEachRow<std::uint8_t>(fill, source);
    ASSERT_TRUE(applier.Prepare(luts[2]));
    ASSERT_TRUE(applier.Apply(source));
    // Sample 3 of row 1 held 4. permute(4) is 681, and with the 2 of the third table 683, which is
    // 171 as a byte. Plane 0 thus used the table of plane 2.
    EXPECT_EQ(RowOf<std::uint8_t>(source, 0, 1)[3], static_cast<std::uint8_t>(permute(4) + 2));
}

// A sample is an index into the table. Negative samples and those beyond the last entry have none
// and must stay as they are.
TYPED_TEST(LutApplierTest, LeavesSamplesWithoutEntry)
{
    PixelData pixels =
        MakeRow<std::int16_t>(kSampleType16s, kSampleLayoutY, {{-5, -32768, 5, 255, 256, 32767}});
    TypeParam applier;
    // With 256 entries 255 becomes 1255, while 256 stays.
    ASSERT_TRUE(applier.Prepare(MakeLut<std::int16_t>(kSampleType16s, 256, [](int i) { return i + 1000; })));
    ASSERT_TRUE(applier.Apply(pixels));
    EXPECT_THAT(FirstSamples<std::int16_t>(pixels, 0, 6), ElementsAre(-5, -32768, 1005, 1255, 256, 32767));
    // The larger table has an entry for each sample from 0 to 32767. It works on the result of the
    // first one, so 1005 becomes -1005 and only the two negative samples remain.
    ASSERT_TRUE(applier.Prepare(MakeLut<std::int16_t>(kSampleType16s, 32768, [](int i) { return -i; })));
    ASSERT_TRUE(applier.Apply(pixels));
    EXPECT_THAT(FirstSamples<std::int16_t>(pixels, 0, 6),
                ElementsAre(-5, -32768, -1005, -1255, -256, -32767));
}

// The order of the calls matters, as the captured lines are compared one by one at the end.
TYPED_TEST(LutApplierTest, RefusesWhatDoesNotFit)
{
    const Lut bytes(kSampleType8u, 256, Lut::kLutInitZeros), reals(kSampleType32f, 256, Lut::kLutInitZeros);
    PixelData rgba = MakeRow<std::uint8_t>(kSampleType8u, kSampleLayoutRGBA_Planar, {{9}, {9}, {9}, {9}});
    PixelData pixels(kSampleType8u, kSampleLayoutRGB_Interlaced, 4, 4, "");
    PixelData levels(kSampleType16s, kSampleLayoutY, 4, 4, "");
    const VykTest::LogCapture log;
    TypeParam applier;
    // Nothing is prepared yet, so there is no table to apply.
    EXPECT_FALSE(applier.Apply(rgba));
    EXPECT_FALSE(applier.Prepare(std::vector<Lut>()));
    EXPECT_FALSE(applier.Prepare(reals));
    // Two tables are neither one for all planes nor one for each of the four.
    ASSERT_TRUE(applier.Prepare({bytes, bytes}));
    EXPECT_FALSE(applier.Apply(rgba));
    // The refusal comes after the planes that have a table were mapped: plane 1 went from 9 to 0,
    // while plane 2 still holds 9. A false result therefore does not promise untouched pixels.
    EXPECT_EQ(FirstSamples<std::uint8_t>(rgba, 1, 1)[0], 0);
    EXPECT_EQ(FirstSamples<std::uint8_t>(rgba, 2, 1)[0], 9);
    EXPECT_FALSE(applier.Apply(pixels));
    EXPECT_FALSE(applier.Apply(levels));
    // The two appliers word some refusals differently, so the expected text depends on the type
    // under test.
    const bool isPortable = std::is_same_v<TypeParam, ip_cpp::LutApplier>;
    EXPECT_THAT(
        log.Lines(),
        ElementsAre(
            HasSubstr(isPortable ? "LUT is empty"
                                 : "input SampleType8u and Lut SampleTypeUnknown types are different."),
            HasSubstr("LUT is empty"),
            HasSubstr(isPortable
                          ? "LUT type SampleType32f not supported yet, use SampleType8u or SampleType16s"
                          : "SwitchOnExplicitType: Unsupported pixel type (SampleType32f)"),
            HasSubstr("Inconsistency between number of buffers and number of prepared Luts."),
            HasSubstr("Interlaced PixelFormat is not supported"),
            HasSubstr("input SampleType16s and Lut SampleType8u types are different.")));
}

TEST(LutApplication, AmplifiesByTheBrightestChannel)
{
    // The gain doubles pixels whose level is at least 100.
    const auto gain = [](int i) { return i < 100 ? 1024 : 2048; };
    // Gains are fixed-point numbers in which 1024 stands for 1, so 2048 doubles.
    const Lut lut = MakeLut<std::int32_t>(kSampleType32s, 256, gain);
    const PixelData input = MakeRow<std::uint8_t>(kSampleType8u, kSampleLayoutRGB_Planar,
                                                  {{10, 10, 200, 99}, {20, 120, 0, 1}, {30, 0, 30, 99}});
    PixelData output(kSampleType8u, kSampleLayoutRGB_Planar, 40, 1, "");
    ASSERT_TRUE(ApplyAmplificationLUT(input, nullptr, output, lut, 0));
    // The brightest channel selects one gain for the whole pixel. The second pixel is (10, 120, 0)
    // with maximum 120, so it doubles to (20, 240, 0). The third would reach 400 and is cut to
    // 255. The last has maximum 99 and stays.
    EXPECT_THAT(FirstSamples<std::uint8_t>(output, 0, 4), ElementsAre(10, 20, 255, 99));
    EXPECT_THAT(FirstSamples<std::uint8_t>(output, 1, 4), ElementsAre(20, 240, 0, 1));

    // A brighter reference decides, unless the pixel is dark and the factor gives it weight.
    const PixelData ref = MakeRow<std::uint8_t>(kSampleType8u, kSampleLayoutY, {{150, 0, 0, 250}});
    // With factor 0 the brighter of pixel and reference selects the gain. The first pixel has
    // maximum 30 but reference 150, so its 10 becomes 20; the last goes from 99 to 198 because of
    // 250.
    ASSERT_TRUE(ApplyAmplificationLUT(input, &ref, output, lut, 0));
    EXPECT_THAT(FirstSamples<std::uint8_t>(output, 0, 4), ElementsAre(20, 20, 255, 198));
    // With factor 1 the dark first pixel keeps its 10 despite the reference of 150, while the
    // brighter last one is still doubled.
    ASSERT_TRUE(ApplyAmplificationLUT(input, &ref, output, lut, 1));
    EXPECT_THAT(FirstSamples<std::uint8_t>(output, 0, 4), ElementsAre(10, 20, 255, 198));
    // Factors outside 0 to 1 lead out of the table.
    for (const double factor : {-1e9, 1e9, std::numeric_limits<double>::quiet_NaN()})
        EXPECT_TRUE(ApplyAmplificationLUT(input, &ref, output, lut, factor));
}

TEST(LutApplication, AmplifiesWithoutOverflow)
{
    // Small samples show the exact factor, and the two ends of the range show the clipping.
    const std::vector<std::int16_t> samples = {1, -3, 32767, -32768};
    struct Case
    {
        int gain;
        std::vector<int> results;
    };
    // Dividing by 1024 gives factors of 1, 64, 1024, -2 and -64. 32767 times 2^20 is about 2^35,
    // too large for 32 bits, yet it must end at 32767 and not wrap. A negative factor swaps the
    // ends: -32768 times -2 is cut to 32767.
    for (const Case& c : {Case{1024, {1, -3, 32767, -32768}}, Case{65536, {64, -192, 32767, -32768}},
                          Case{1 << 20, {1024, -3072, 32767, -32768}}, Case{-2048, {-2, 6, -32768, 32767}},
                          Case{-65536, {-64, 192, -32768, 32767}}})
    {
        PixelData pixels = MakeRow<std::int16_t>(kSampleType16s, kSampleLayoutY, {samples});
        // The same gain in every entry, so it does not matter here which entry a sample selects.
        const Lut lut = MakeLut<std::int32_t>(kSampleType32s, 32768, [&](int) { return c.gain; });
        ASSERT_TRUE(ApplyAmplificationLUT(pixels, nullptr, pixels, lut, 0));
        EXPECT_THAT(FirstSamples<std::int16_t>(pixels, 0, 4), testing::ElementsAreArray(c.results)) << c.gain;
    }
}

TEST(LutApplication, MultipliesByTheGainOfTheMean)
{
    // Entry i holds i / 100, except that entry 0 holds -1, which makes its use visible.
    const Lut lut = MakeLut<float>(kSampleType32f, 32768, [](int i) { return i == 0 ? -1 : i / 100.0; });
    PixelData pixels =
        MakeRow<std::int16_t>(kSampleType16s, kSampleLayoutRGB_Planar,
                              {{100, -50, 32767, 251}, {200, -60, 32767, 0}, {300, 10, 32767, 0}});
    ASSERT_TRUE(ApplyGainLUT(pixels, lut, pixels));
    // The first pixel has mean 200 and gain 2. The second has a negative mean and takes entry 0,
    // so -50 becomes 50, while 10 would become -10 and is cut to 0. The last has mean 83.67,
    // rounded to 84; 251 * 0.84 is 210.84, rounded to 211.
    EXPECT_THAT(FirstSamples<std::int16_t>(pixels, 0, 4), ElementsAre(200, 50, 32767, 211));
    EXPECT_THAT(FirstSamples<std::int16_t>(pixels, 2, 4), ElementsAre(600, 0, 32767, 0));
}

TEST(LutApplication, InterpolatesBetweenEntries)
{
    const float infinity = std::numeric_limits<float>::infinity();
    const std::vector<float> samples = {0.5f, -1, 2, infinity, std::numeric_limits<float>::quiet_NaN()};
    PixelData pixels = MakeRow<float>(kSampleType32f, kSampleLayoutY, {samples});
    // The 256 entries spread over 0 to 1, so 0.5 lies at index 127.5 and gives 10 + 2 * 127.5 =
    // 265. Samples outside take the nearest end, 10 or 520, and NaN takes the first entry.
    ASSERT_TRUE(ApplyInterpolationLUT(
        pixels, pixels, MakeLut<float>(kSampleType32f, 256, [](int i) { return 10 + 2 * i; }), 0, 1));
    EXPECT_THAT(FirstSamples<float>(pixels, 0, 5), ElementsAre(265, 10, 520, 520, 10));
}

TEST(LutApplication, SaysWhyItRefuses)
{
    const Lut gains(kSampleType32s, 256, Lut::kLutInitZeros), bytes(kSampleType8u, 256, Lut::kLutInitZeros);
    const Lut reals(kSampleType32f, 256, Lut::kLutInitZeros);
    PixelData byte(kSampleType8u, kSampleLayoutY, 4, 4, ""), level(kSampleType16s, kSampleLayoutY, 4, 4, "");
    PixelData real(kSampleType32f, kSampleLayoutY, 4, 4, ""), wide(kSampleType16u, kSampleLayoutY, 4, 4, "");
    PixelData rgb(kSampleType16s, kSampleLayoutRGB_Planar, 4, 4, "");
    PixelData interlaced(kSampleType16s, kSampleLayoutBGR_Interlaced, 4, 4, "");
    const PixelData other(kSampleType8u, kSampleLayoutY, 5, 4, "");
    struct Case
    {
        // The calls capture the images and tables above by reference, so they must run before this
        // test returns.
        std::function<bool()> call;
        // A part of the expected log line, which must match as logged, down to the spelling.
        const char* message;
    };
    for (const Case& c : {
             Case{[&] { return ApplyAmplificationLUT(byte, nullptr, byte, reals, 0); },
                  "amplification lut type shoud be 32s "},
             Case{[&] { return ApplyAmplificationLUT(interlaced, nullptr, interlaced, gains, 0); },
                  "Input is not planar"},
             Case{[&] { return ApplyAmplificationLUT(byte, &other, byte, gains, 0); },
                  "ref width / height differs from output width / height "},
             Case{[&] { return ApplyAmplificationLUT(byte, &level, byte, gains, 0); },
                  "input SampleType differs from ref SampleType "},
             Case{[&] { return ApplyAmplificationLUT(level, nullptr, level, gains, 0); },
                  "size id 256 for a 16s pixel type"},
             Case{[&] { return ApplyGainLUT(level, reals, level); }, "(channel number)"},
             Case{[&] { return ApplyGainLUT(interlaced, reals, interlaced); }, "(not planar)"},
             Case{[&] { return ApplyGainLUT(rgb, gains, rgb); }, "LUT should be 32f"},
             Case{[&] { return ApplyGainLUT(rgb, reals, rgb); },
                  "LUT is too small (size 256 to apply on 16s values)"},
             Case{[&] { return ApplyInterpolationLUT(byte, byte, reals, 0, 1); },
                  "input must be of type 32f."},
             Case{[&] { return ApplyInterpolationLUT(real, real, reals, 1, 1); },
                  "last sample value must be greater than first sampling value"},
             Case{[&] { return ApplyInterpolationLUT(real, real, gains, 0, 1); }, "Wrong LUT type"},
             Case{[&] { return ApplyLUTSlow(level, level, bytes); }, "types are different."},
             Case{[&] { return RenderLUTToImage(Lut()) != nullptr; }, "Vyk::RenderLUTToImage - empty LUT"},
         })
    {
        // A new capture for each case: the call must log exactly one line, and lines of earlier
        // cases must not mix in.
        const VykTest::LogCapture log;
        EXPECT_FALSE(c.call());
        EXPECT_THAT(log.Lines(), ElementsAre(HasSubstr(c.message)));
    }
    // For 16u only the result is checked, not the message.
    EXPECT_FALSE(ApplyAmplificationLUT(wide, nullptr, wide, gains, 0));
}

TEST(LutApplication, DrawsTheCurveOfATable)
{
    const auto bytes =
        RenderLUTToImage(MakeLut<std::uint8_t>(kSampleType8u, 256, [](int i) { return i / 2; }));
    ASSERT_TRUE(bytes);
    // Levels count upwards from the bottom row. The plus turns the byte into an int, so the
    // vectors hold ints and failures print numbers.
    const auto at = [](const PixelData& image, int x, int level) {
        return +RowOf<std::uint8_t>(image, 0, image.Height() - 1 - level)[x];
    };
    // Entry 100 is 50, so the curve is black there. The diagonal is gray with 200, the background
    // is 255, and at the origin, where both meet, the curve wins.
    EXPECT_EQ((std::vector{at(*bytes, 100, 50), at(*bytes, 100, 100), at(*bytes, 100, 60), at(*bytes, 0, 0)}),
              (std::vector{0, 200, 255, 0}));
    // 32768 entries share 1024 columns, 32 to each. Column 1000 stands for entries from 32000 on,
    // with values from 767 down, which is about level 24.
    const auto levels =
        RenderLUTToImage(MakeLut<std::int16_t>(kSampleType16s, 32768, [](int i) { return 32767 - i; }));
    ASSERT_TRUE(levels);
    EXPECT_EQ(levels->Width(), 1024);
    EXPECT_EQ((std::vector{at(*levels, 1000, 24), at(*levels, 24, 1000)}), (std::vector{0, 0}));
    EXPECT_FALSE(RenderLUTToImage(Lut(kSampleType32f, 256, Lut::kLutInitZeros)));
}
