#include <Vyk/Metadata/Exif/BlackLevels.h>

#include "Support/LogCapture.h"

#include <gtest/gtest.h>

TEST(BlackLevels, BringsLevelsToFifteenBits)
{
    const VykTest::LogCapture log;
    const struct
    {
        unsigned int precision;
        int value, shifted;
    } cases[] = {{14, 512, 1024}, {12, 256, 2048}, {16, 4096, 2048},
                 {16, -3, -2},    {15, 100, 100},  {8, 1, 128}};
    for (const auto& [precision, value, shifted] : cases)
        EXPECT_EQ(BlackLevels::ShiftTo15Bit(precision, value), shifted) << precision;
    EXPECT_TRUE(log.Lines().empty());
    EXPECT_FALSE(BlackLevels::ShiftTo15Bit(7, 1) || BlackLevels::ShiftTo15Bit(17, 1));
    EXPECT_TRUE(log.Contains("ERROR BlackLevels::ShiftTo15Bit: Unexpected raw precision value 17."));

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
    EXPECT_FALSE(BlackLevels(70000).SaveToPrivateTag(exif));
    EXPECT_EQ(BlackLevels::FromPrivateTag(exif), BlackLevels(512, -1, 256, 514));
    ASSERT_TRUE(exif.SetRawTagValue({9, 47}, 8, {1, 0, 2, 0, 3, 0}));
    EXPECT_FALSE(BlackLevels::FromPrivateTag(exif));
    EXPECT_TRUE(log.Contains("BlackLevels private tag is missing or incorrect."));
}
