/*
 * Checks black levels for each colour and for each X-Trans cell: their scaling to 15 bits, the
 * mean of the two greens, and their way into private tags and back. Reading X-Trans levels also
 * needs the tags for raw type and pattern, so that test adds them step by step.
 */
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/BlackLevels.h>

#include "Support/LogCapture.h"

#include <gtest/gtest.h>

TEST(BlackLevels, BringsLevelsToFifteenBits)
{
    const VykTest::LogCapture log;
    // Below 15 bits values are multiplied, 512 * 2 at 14 bits; at 16 bits they are halved and
    // rounded down, so -3 gives -2.
    const struct
    {
        unsigned int precision;
        int value, shifted;
    } cases[] = {{14, 512, 1024}, {12, 256, 2048}, {16, 4096, 2048},
                 {16, -3, -2},    {15, 100, 100},  {8, 1, 128}};
    for (const auto& [precision, value, shifted] : cases)
        EXPECT_EQ(BlackLevels::ShiftTo15Bit(precision, value), shifted) << precision;
    EXPECT_TRUE(log.Lines().empty());
    // The first call yields nothing, so || goes on to the second, whose message is looked for
    // next.
    EXPECT_FALSE(BlackLevels::ShiftTo15Bit(7, 1) || BlackLevels::ShiftTo15Bit(17, 1));
    EXPECT_TRUE(log.Contains("ERROR BlackLevels::ShiftTo15Bit: Unexpected raw precision value 17."));

    // Red, green, blue, second green. Green is averaged after scaling, (1022 + 1028) / 2 = 1025,
    // which keeps the half that 512.5 would lose.
    const BlackLevels levels(512, 511, 256, 514);
    EXPECT_EQ(levels.GetBlackLevel(Vyk::RGBChannel::R, 14), 1024);
    EXPECT_EQ(levels.GetBlackLevel(Vyk::RGBChannel::G, 14), 1025);
    EXPECT_EQ(levels.GetBlackLevel(Vyk::RGBChannel::B, 14), 512);
    EXPECT_EQ(BlackLevels(0, -1, 0, 0).GetGreen(15), 0);
    EXPECT_FALSE(levels.GetBlackLevel(static_cast<Vyk::RGBChannel>(3), 14));
}

TEST(BlackLevels, LiveInAPrivateTag)
{
    const VykTest::LogCapture log;
    VYKExifLocal exif;
    EXPECT_FALSE(BlackLevels::FromPrivateTag(exif));
    ASSERT_TRUE(BlackLevels(512, -1, 256, 514).SaveToPrivateTag(exif));
    // 70000 is too large to be stored, and the failed save leaves the earlier levels in place.
    EXPECT_FALSE(BlackLevels(70000).SaveToPrivateTag(exif));
    EXPECT_EQ(BlackLevels::FromPrivateTag(exif), BlackLevels(512, -1, 256, 514));
    // Three shorts where four levels are needed.
    ASSERT_TRUE(exif.SetRawTagValue({9, 47}, 8, {1, 0, 2, 0, 3, 0}));
    EXPECT_FALSE(BlackLevels::FromPrivateTag(exif));
    EXPECT_TRUE(log.Contains("BlackLevels private tag is missing or incorrect."));
}

TEST(BlackLevels, NeedTheCameraBodyForTheirOffset)
{
    const VykTest::LogCapture log;
    short level = 7;
    EXPECT_FALSE(GetBlackLevel(VYKExifLocal(), level));
    // A failure leaves the caller's level untouched.
    EXPECT_EQ(level, 7);
    EXPECT_TRUE(log.Contains("GetBlackLevel: Unknown camera body."));
}

TEST(XtransBlackLevels, AreStoredInTheOrderOfTheImage)
{
    using Vyk::XtransBlackLevels;
    const VykTest::LogCapture log;
    constexpr std::array<std::uint8_t, 36> kReference{1, 0, 2, 1, 2, 0, 2, 1, 1, 0, 1, 1, 0, 1, 1, 2, 1, 1,
                                                      1, 2, 0, 1, 0, 2, 0, 1, 1, 2, 1, 1, 2, 1, 1, 0, 1, 1};
    const auto pattern = Vyk::ShiftXtransPattern(kReference, {1, 1});
    std::vector<signed char> levels;
    // Little-endian 32-bit numbers, each equal to its own cell index.
    for (signed char i = 0; i < 36; ++i)
        levels.insert(levels.end(), {i, 0, 0, 0});

    VYKExifLocal exif;
    EXPECT_FALSE(XtransBlackLevels::FromPrivateTag(exif));
    ASSERT_TRUE(exif.SetRawTagValue({9, 31}, 4, levels));
    EXPECT_FALSE(XtransBlackLevels::FromPrivateTag(exif));
    EXPECT_TRUE(log.Contains("failed to get XtransLayout from private tag."));

    ASSERT_TRUE(exif.SetRawTagValue({9, 30}, 7, {pattern.begin(), pattern.end()}));
    ASSERT_TRUE(exif.SetTagValue({9, 6}, Vyk::Value(145)));
    const auto read = XtransBlackLevels::FromPrivateTag(exif);
    ASSERT_TRUE(read);
    // The offset undoes the shift of the stored pattern. Moved by one row and one column, cell 0
    // takes its level from the last cell, 35.
    EXPECT_EQ(read->patternOffset, (Vyk::Vector2D_T<int>{-1, -1}));
    EXPECT_EQ(read->levels[0], 35);
    // Cells with different levels have no common red, whereas a uniform 256 gives 512 below.
    EXPECT_FALSE(read->GetRed(14));
    // The tag is removed first, so the bytes compared next must come from the save, which puts the
    // levels back in image order.
    ASSERT_TRUE(exif.RemoveTag({9, 31}) && read->SaveToPrivateTag(exif));
    EXPECT_EQ(exif.GetRawTagValue({9, 31}), levels);
    EXPECT_EQ(XtransBlackLevels(256).GetGreen(14), 512);
}
