/*
 * Checks the analysis and repair of tone curves on tables built from small formulas, so that
 * expected entries can be worked out by hand. The two helpers build the inputs: one makes full 16s
 * curves, the other 256-byte tables from a short list. Several tests pass one table as input and
 * output, since an in-place call must not read entries it has already replaced. Refused input is
 * checked through the return value or exception and, in many cases, the exact captured log lines.
 * The last test also changes static settings of the dump manager and puts them back.
 */
#include <Vyk/Color/Luts/ToneCurveAnalysis.h>
#include <Vyk/Diagnostics/Dumps/DumpManager.h>

#include "Support/LogCapture.h"
#include "Support/Luts.h"
#include "Support/TemporaryFolder.h"

#include <cmath>

#include <gmock/gmock.h>

using namespace Vyk;
using testing::ElementsAre;
using VykTest::Entries;
using VykTest::Identity;
using VykTest::MakeLut;

namespace
{

/// A full 16s curve.
template <class Function>
Lut Curve(Function&& function)
{
    // The function gives the level for an index and must keep it within 16 bits itself, which is
    // why rising formulas below are cut with std::min at 32767.
    return MakeLut<std::int16_t>(kSampleType16s, kLutSize16s, function);
}

/// A table of 256 bytes that starts with the given ones and stays at the last.
Lut Bytes(const std::vector<int>& first)
{
    // The list must hold at least one entry, because size() - 1 would wrap around for an empty
    // one. With {0, 5, 5, 7}, indexes 3 to 255 hold 7.
    return MakeLut<std::uint8_t>(kSampleType8u, 256,
                                 [&](int i) { return first[std::min<std::size_t>(i, first.size() - 1)]; });
}

}  // namespace

TEST(ToneCurveAnalysis, ComputesDerivatives)
{
    Lut slopes(kSampleType32f, kLutSize16s, Lut::kLutInitZeros);
    // The slope is 1 along the whole line, even within 128 entries of an end, where the full
    // window does not fit in the table.
    ASSERT_TRUE(ComputeDerivativeLUT(Curve([](int i) { return i - 16384; }), slopes, 128, 128));
    EXPECT_EQ(slopes, MakeLut<float>(kSampleType32f, kLutSize16s, [](int) { return 1; }));

    Lut small(kSampleType32f, 5, Lut::kLutInitZeros);
    const float levels[] = {0, 0, 4, 8, 12};
    std::copy_n(levels, 5, small.BufferAs<float>());
    // In place with 2 steps left and 0 right: entry 3 is (8 - 0) / 2 = 4 and entry 4 is (12 - 4) /
    // 2 = 4. Entries 0 and 1 have no full window and take the slope of entry 2. Had entry 2 been
    // overwritten before entry 4 read it, the last slope would be (12 - 2) / 2 = 5.
    ASSERT_TRUE(ComputeDerivativeLUT(small, small, 2, 0));
    EXPECT_THAT(Entries<float>(small), ElementsAre(2, 2, 2, 4, 4));

    struct Case
    {
        int left, right;
        const char* message;
    };
    // The two steps together must stay below the table size, so 2 + 3 is refused for 5 entries.
    // The last case would wrap to -2 in a 32-bit sum and then look small enough.
    for (const Case& c :
         {Case{0, 0, "Invalid size for steps left 0 right 0, they must be positive"},
          Case{-1, 3, "Invalid size for steps left -1 right 3, they must be positive"},
          Case{2, 3, "Invalid size 5 and steps left 2 right 3."},
          Case{2147483647, 2147483647, "Invalid size 5 and steps left 2147483647 right 2147483647."}})
    {
        // A new capture for each case keeps the lines of earlier cases out of the comparison.
        const VykTest::LogCapture log;
        EXPECT_FALSE(ComputeDerivativeLUT(small, small, c.left, c.right));
        EXPECT_THAT(log.Lines(), ElementsAre(std::string("ERROR Vyk::ComputeDerivativeLUT_T: ") + c.message));
    }
}

TEST(ToneCurveAnalysis, ComparesExposures)
{
    const Lut fast = Curve([](int i) { return std::min(i * 4, 32767); });
    const Lut slow = Curve([](int i) { return std::min(i * 2, 32767); });
    float bias = 0;
    ASSERT_TRUE(ComputeExposureBias(fast, slow, bias));
    // The slow curve needs twice the index for the same level, for example 8192 instead of 4096 to
    // reach 16384, and log2(4096 / 8192) is -1.
    EXPECT_EQ(bias, -1.0f);
    const VykTest::LogCapture log;
    EXPECT_FALSE(ComputeExposureBias(fast, Curve([](int) { return 16383; }), bias));
    EXPECT_FALSE(ComputeExposureBias(fast, Curve([](int) { return 16382; }), bias));
    EXPECT_EQ(log.Lines(),
              std::vector<std::string>(2, "ERROR Vyk::ComputeExposureBias: Value must be strictly positive"));
}

TEST(ToneCurveAnalysis, FindsAndRepairsDecreasingEntries)
{
    bool increasing = false;
    // Equal neighbours count as increasing, both the pair of fives and the long run of sevens at
    // the end.
    ASSERT_TRUE(IsLUTIncreasing(Bytes({0, 5, 5, 7}), increasing));
    EXPECT_TRUE(increasing);
    Lut lut = Bytes({3, 1, 2, 5, 4});
    ASSERT_TRUE(IsLUTIncreasing(lut, increasing));
    EXPECT_FALSE(increasing);
    Lut repaired;
    // Each entry is raised to the highest one before it: 1 and 2 become 3, and the 4 after 5
    // becomes 5. The output starts without storage, so the call has to give it a size.
    ASSERT_TRUE(MakeLUTIncreasing(lut, repaired));
    EXPECT_EQ(repaired, Bytes({3, 3, 3, 5, 5}));
    ASSERT_TRUE(MakeLUTIncreasing(lut, lut));
    EXPECT_EQ(lut, repaired);
    const VykTest::LogCapture log;
    EXPECT_FALSE(IsLUTIncreasing(Lut(), increasing));
    EXPECT_FALSE(MakeLUTIncreasing(Lut(), lut));
    // The refused call had this table as its output and must leave it as it was.
    EXPECT_EQ(lut, repaired);
}

TEST(ToneCurveAnalysis, InvertsCurves)
{
    // Input and output are the same table here, so the cases that use this helper also check
    // inversion in place.
    const auto inverse = [](Lut lut) {
        EXPECT_TRUE(InverseGrowingLUT(lut, lut));
        return Entries<std::uint8_t>(lut);
    };
    EXPECT_EQ(inverse(Identity(kSampleType8u, 256)), Entries<std::uint8_t>(Identity(kSampleType8u, 256)));
    const auto doubled =
        inverse(MakeLut<std::uint8_t>(kSampleType8u, 256, [](int i) { return std::min(2 * i, 255); }));
    // A level missing from the curve gives the first index above it: 1 lies between the levels of
    // indexes 0 and 1 and gives 1, and 253 gives 127. Level 255 is held from index 128 on and
    // gives the last index.
    EXPECT_EQ((std::vector{doubled[1], doubled[2], doubled[253], doubled[254], doubled[255]}),
              (std::vector<std::uint8_t>{1, 1, 127, 127, 255}));
    // A run inside the table gives its last index, one that ends the table its middle.
    const auto runs = inverse(Bytes({0, 2, 2, 2, 4}));
    // Level 1 gives index 1, where the curve first passes it. Level 2 is held by indexes 1 to 3
    // and gives 3. Levels from 5 up lie above the whole curve and give 255.
    EXPECT_EQ((std::vector{runs[0], runs[1], runs[2], runs[3], runs[4], runs[5], runs[255]}),
              (std::vector<std::uint8_t>{0, 1, 3, 4, (4 + 255) / 2, 255, 255}));

    const VykTest::LogCapture log;
    // The output has 256 entries, as the first three inputs do, so that those break just the rule
    // named in their message: falling, starting at -1, and reaching 510. The fourth input is fine
    // in itself but longer than the output.
    Lut output(kSampleType16s, 256, Lut::kLutInitZeros);
    EXPECT_FALSE(
        InverseGrowingLUT(MakeLut<std::int16_t>(kSampleType16s, 256, [](int i) { return 9 - i; }), output));
    EXPECT_FALSE(
        InverseGrowingLUT(MakeLut<std::int16_t>(kSampleType16s, 256, [](int i) { return i - 1; }), output));
    EXPECT_FALSE(
        InverseGrowingLUT(MakeLut<std::int16_t>(kSampleType16s, 256, [](int i) { return i * 2; }), output));
    EXPECT_FALSE(InverseGrowingLUT(Curve([](int i) { return i; }), output));
    EXPECT_THAT(
        log.Lines(),
        ElementsAre("ERROR The Lut must be strictly growing.", "ERROR Buffer first value can't be negative.",
                    "ERROR Buffer values must be smaller than the Lut size.",
                    "ERROR Vyk::InverseGrowingLUT : output lut is smaller than input lut"));
}

TEST(ToneCurveAnalysis, InvertsCurvesBetweenLevels)
{
    const Lut identity = InverseLutAndExtend_throws(Curve([](int i) { return i; }));
    // The inverse has one entry more than the curve. Its last two entries both hold 32766 for the
    // identity.
    EXPECT_EQ(identity, MakeLut<float>(kSampleType32f, 32769, [](int i) { return std::min(i, 32766); }));
    // Starts above 0, rises by 4 levels for each index, then stays flat.
    const auto steep =
        Entries<float>(InverseLutAndExtend_throws(Curve([](int i) { return std::min(100 + 4 * i, 30000); })));
    // Levels up to 100 give index 0, and 101 lies a quarter of the way to index 1. Level 29999
    // gives (29999 - 100) / 4 = 7474.75. From 30000, where the flat end begins, the result is the
    // last index.
    EXPECT_EQ((std::vector{steep[99], steep[100], steep[101], steep[29999], steep[30000], steep[32768]}),
              (std::vector{0.0f, 0.0f, 0.25f, 7474.75f, 32767.0f, 32767.0f}));
    // Levels below 0 have no entry in the inverse.
    EXPECT_EQ(Entries<float>(InverseLutAndExtend_throws(Curve([](int i) { return i - 10; })))[5], 15.0f);
    // Failure is an exception here instead of false: first for a table that is not full size, then
    // for a curve that drops to 0 at index 9.
    EXPECT_THROW(InverseLutAndExtend_throws(Identity(kSampleType16s, 256)), std::runtime_error);
    EXPECT_THROW(InverseLutAndExtend_throws(Curve([](int i) { return i == 9 ? 0 : i; })), std::runtime_error);
}

TEST(ToneCurveAnalysis, RegularizesHighlights)
{
    Lut identity = Identity(kSampleType16s, kLutSize16s);
    ASSERT_TRUE(RegularizeBodyToneCurve(identity, 20000));
    EXPECT_EQ(identity, Identity(kSampleType16s, kLutSize16s));

    // A curve that clips gets an end that still rises and joins without a step.
    Lut clipped = Curve([](int i) { return std::min(i * 3 / 2, 32767); });
    // The curve reaches 15000 at index 10000, so entry 9999 must keep 9999 * 3 / 2 = 14998. The
    // original would stay at 32767 from index 21845 on.
    ASSERT_TRUE(RegularizeBodyToneCurve(clipped, 15000));
    const auto entries = Entries<std::int16_t>(clipped);
    EXPECT_EQ(entries[9999], 14998);
    EXPECT_EQ(entries[32767], 32767);
    EXPECT_LT(entries[30000], 32767);
    // The bound of 2 is the largest step the original slope of 3/2 makes in whole levels, so a
    // jump at the join would exceed it.
    for (int i = 10000; i < 32768; ++i)
        ASSERT_TRUE(entries[i] >= entries[i - 1] && entries[i] <= entries[i - 1] + 2) << i;

    const VykTest::LogCapture log;
    // This curve ends at 8191. A threshold above that is not reached, and one equal to it is
    // refused too.
    Lut dark = Curve([](int i) { return i / 4; });
    EXPECT_FALSE(RegularizeBodyToneCurve(dark, 20000));
    EXPECT_FALSE(RegularizeBodyToneCurve(dark, 8191));
    Lut falling = Curve([](int i) { return 32767 - i; });
    EXPECT_FALSE(RegularizeBodyToneCurve(falling, 100));
    EXPECT_THAT(log.Lines(),
                ElementsAre("ERROR Vyk::RegularizeBodyToneCurve: Invalid tone curve or threshold point",
                            "ERROR Vyk::RegularizeBodyToneCurve: Invalid tone curve or threshold point",
                            "ERROR Vyk::RegularizeBodyToneCurve: Only positive kSlopes supported"));
}

TEST(ToneCurveAnalysis, ExtrapolatesHighlights)
{
    // The slope of the parabola meets that of the line to the corner before the curve clips.
    const auto parabola = [](int i) { return std::min(i * 2 - i * i / 32768, 32000); };
    Lut curve = Curve(parabola);
    ASSERT_TRUE(RegularizeBodyToneCurveByLinearExtrapolation(curve, 32000));
    const auto entries = Entries<std::int16_t>(curve);
    // This entry is 32768 - 8192 = 24576, below the repaired part, so it must not move. The last
    // one has to reach 32767 although the input stopped at 32000.
    EXPECT_EQ(entries[16384], parabola(16384));
    EXPECT_EQ(entries[32767], 32767);

    const VykTest::LogCapture log;
    Lut flat = Curve([](int) { return 0; });
    EXPECT_FALSE(RegularizeBodyToneCurveByLinearExtrapolation(flat, 16384));
    EXPECT_TRUE(log.Contains("DEBUG Vyk::RegularizeBodyToneCurveByLinearExtrapolation: unable to find"));
    EXPECT_FALSE(RegularizeBodyToneCurveByLinearExtrapolation(flat, 32767));
    EXPECT_TRUE(log.Contains("\"Input threshold must strictly smaller than 32767\"' precondition failed."));
}

TEST(ToneCurveAnalysis, FindsWhereHighlightsBendUp)
{
    DumpManager dumps;
    // The starting values are chosen to show what the call does: found has to be changed to false,
    // while point must still read -1 when there is nothing to report.
    int point = -1;
    bool found = true;
    ASSERT_TRUE(
        LookForInflectionPointInHighlight(Identity(kSampleType16s, kLutSize16s), point, found, dumps));
    EXPECT_FALSE(found);
    EXPECT_EQ(point, -1);

    const VykTest::TemporaryFolder folder;
    // The path is a prefix, to which the dump adds an underscore, its name and .txt. The anchored
    // pattern selects the second derivative and leaves out DeriveLUT.
    DumpManager::pathSaveImage = folder.File("curve");
    DumpManager::SetSelection("^Derive2LUT$");
    // Straight up to 24000, then bending up.
    const Lut curve =
        Curve([](int i) { return i < 24000 ? i / 2 : i / 2 + (i - 24000) * (i - 24000) / 10000; });
    ASSERT_TRUE(LookForInflectionPointInHighlight(curve, point, found, dumps));
    // These settings are static, so they would otherwise stay in force for tests that run later in
    // the same process.
    DumpManager::ClearSelection();
    DumpManager::pathSaveImage = "./";
    EXPECT_TRUE(found);
    // The bend begins slowly, with just one level gained after 100 entries, so the point found may
    // lie some way from 24000.
    EXPECT_NEAR(point, 24000, 300);
    EXPECT_TRUE(std::filesystem::exists(folder.File("curve_Derive2LUT.txt")));
    EXPECT_FALSE(std::filesystem::exists(folder.File("curve_DeriveLUT.txt")));
}
