/*
 * Checks the readers that turn DNG tags into a crop, black levels, an image size and level deltas.
 * Each test lists raw tags, lets MakeDng build an Exif from them and passes a DngPropertyID of it
 * to the reader. In the tables an empty optional stands for a reader that must fail.
 */
#include <Vyk/Foundation/Geometry/Rect.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/DNG/DngBlackLevels.h>
#include <Vyk/Metadata/DNG/DngGeometry.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/CfaLayouts.h>
#include <Vyk/Metadata/Query/ExifQueries.h>
#include <Vyk/Metadata/Query/PrivateTags.h>

#include "Support/LogCapture.h"
#include "Support/RawFiles.h"

#include <gtest/gtest.h>

using namespace std::string_literals;
using VykTest::MakeDng;
using VykTest::RawTag;

TEST(DngReaders, CountTheCropFromTheActiveArea)
{
    const VykTest::LogCapture log;
    const RawTag origin("0:50719", {12, 12});
    const RawTag size("0:50720", {5976, 3976});
    // The active area is top, left, bottom, right, while the crop origin starts with the column:
    // an area at {8, 16} moves the origin to 16 + 12 = 28 and 8 + 12 = 20. A bottom of 3000 leaves
    // 2992 rows, too few for a crop of 3976, so that area is ignored, as is the empty one. A
    // missing size or an area of two numbers is a failure.
    const std::pair<std::vector<RawTag>, std::optional<Vyk::Rect>> cases[] = {
        {{origin, size}, {{12, 12, 5976, 3976}}},
        {{origin, size, {"0:50829", {8, 16, 4008, 6016}}}, {{28, 20, 5976, 3976}}},
        {{origin, size, {"0:50829", {8, 16, 3000, 6016}}}, {{12, 12, 5976, 3976}}},
        {{origin, size, {"0:50829", {0, 0, 0, 100}}}, {{12, 12, 5976, 3976}}},
        {{origin}, std::nullopt},
        {{origin, size, {"0:50829", {8, 16}}}, std::nullopt},
    };
    for (const auto& [tags, expected] : cases)
    {
        const VYKExifLocal exif = MakeDng(tags);
        Vyk::Rect crop;
        EXPECT_EQ(Vyk::GetDNGCrop(Vyk::DngPropertyID(exif), crop), expected.has_value());
        // On an expected failure crop is compared with itself, which leaves its content open.
        EXPECT_EQ(crop, expected.value_or(crop));
    }
}

TEST(DngReaders, ArrangeBlackLevelsByColour)
{
    const VykTest::LogCapture log;
    constexpr std::uint32_t kRGGB = 0xB4B4B4B4;
    // Bayer levels come row by row, while BlackLevels takes red, green, blue and second green, so
    // {1, 2, 3, 4} turns into (1, 2, 4, 3). An active area that starts at column 1 swaps the
    // columns, giving (2, 1, 3, 4). A linear image has one level for each of three colours and
    // uses green twice.
    const struct
    {
        RawType type;
        std::vector<RawTag> tags;
        std::optional<BlackLevels> expected;
    } cases[] = {
        {kRawDNGBayer, {}, BlackLevels(0)},
        {kRawDNGBayer, {{"0:50714", {512}}}, BlackLevels(512)},
        {kRawDNGBayer, {{"0:50714", {1, 2, 3, 4}}}, BlackLevels(1, 2, 4, 3)},
        {kRawDNGBayer, {{"0:50714", {1, 2, 3, 4}}, {"0:50829", {0, 1, 4000, 6000}}}, BlackLevels(2, 1, 3, 4)},
        {kRawDNGBayer, {{"0:50714", kPropertyTypeRational, "\0\2\0\0\1\0\0\0"s}}, BlackLevels(512)},
        {kRawDNGBayer, {{"0:50714", {1, 2, 3}}}, std::nullopt},
        {kRawDNGBayer, {{"0:50714", {1, 2}}}, std::nullopt},
        {kLinearDNG, {{"0:50714", {1, 2, 3}}}, BlackLevels(1, 2, 3, 2)},
        {kLinearDNG, {{"0:50714", {1, 2, 3, 4}}}, std::nullopt},
    };
    for (const auto& [type, tags, expected] : cases)
    {
        VYKExifLocal exif = MakeDng(tags, type);
        SetBayerInfoByGrid(exif, kRGGB);
        EXPECT_EQ(Vyk::GetDNGBlackLevel(Vyk::DngPropertyID(exif)), expected)
            << &tags - &cases[0].tags << " " << exif.GetTagValue({0, 50714});
    }
}

TEST(DngReaders, MoveXtransBlackLevelsToTheReferencePattern)
{
    const VykTest::LogCapture log;
    // Green comes first in the second column of the reference pattern.
    const std::string pattern = "\0\2\1\2\0\1\1\1\0\1\1\2\1\1\2\1\1\0\2\0\1\0\2\1\1\1\2\1\1\0\1\1\0\1\1\2"s;
    // Little-endian shorts from 0 to 35, so that each level names the cell it came from.
    std::string levels;
    for (char i = 0; i < 36; ++i)
        levels += {i, 0};
    VYKExifLocal exif =
        MakeDng({{"0:33421", {6, 6}}, {"0:50714", kPropertyTypeShort, levels}}, kRawDNGXtrans);
    VykTest::SetTags(exif, {{"D:30", kPropertyTypeUndefined, pattern}});
    const auto found = Vyk::GetDNGXtransBlackLevel(Vyk::DngPropertyID(exif));
    ASSERT_TRUE(found);
    // Shifted by one column within its row, cell 0 gets level 5, cell 1 level 0 and cell 35 level
    // 34.
    EXPECT_EQ(found->patternOffset, Vyk::Vector2D_T<int>(-1, 0));
    EXPECT_EQ(found->levels[0], 5);
    EXPECT_EQ(found->levels[1], 0);
    EXPECT_EQ(found->levels[35], 34);

    EXPECT_FALSE(Vyk::GetDNGXtransBlackLevel(Vyk::DngPropertyID(MakeDng({{"0:33421", {2, 2}}}))));
}

TEST(DngReaders, ScaleTheBlackLevelsOfLinearImages)
{
    const VykTest::LogCapture log;
    const std::vector<RawTag> tags{{"0:258", {12}}, {"0:50717", {4095}}, {"0:50714", {10, 20, 30}}};
    std::int16_t level = 0;
    EXPECT_TRUE(Vyk::GetLinearDNGBlackLevel(Vyk::DngPropertyID(MakeDng(tags, kLinearDNG)), Canon5D,
                                            Vyk::RGBChannel::G, level));
    // Twelve bits are brought to fifteen by a factor of 8.
    EXPECT_EQ(level, 20 * 8);
    // The same tags without the linear type are refused.
    EXPECT_FALSE(
        Vyk::GetLinearDNGBlackLevel(Vyk::DngPropertyID(MakeDng(tags)), Canon5D, Vyk::RGBChannel::G, level));
}

TEST(DngReaders, TellSizeAndDeltasOfTheMainImage)
{
    const VykTest::LogCapture log;
    // The vertical deltas are text, which must fail instead of being read as numbers.
    const VYKExifLocal exif = MakeDng({{"0:50715", {1, 2}}, {"0:50716", kPropertyTypeAscii, "none\0"s}});
    const Vyk::DngPropertyID dng(exif);
    Vyk::Size size;
    EXPECT_TRUE(Vyk::GetDNGImageSize(dng, size));
    EXPECT_EQ(size, Vyk::Size(6032, 4024));
    std::vector<float> deltas;
    EXPECT_TRUE(Vyk::GetDNGDeltaBlackLevels(dng, Vyk::DngTag::BlackLevelDeltaH, deltas));
    EXPECT_EQ(deltas, (std::vector<float>{1, 2}));
    EXPECT_FALSE(Vyk::GetDNGDeltaBlackLevels(dng, Vyk::DngTag::BlackLevelDeltaV, deltas));
}
