/*
 * Tests how the colour filter layout of a sensor is read from the tags of an image. The Bayer test
 * writes a grid and reads the layout back. The X-Trans tests derive patterns from one reference
 * and store them with MakeXtrans, so that the expected layout number follows from the shift.
 * Broken input must be refused, with log lines that tell how far the reading got.
 */
#include <Vyk/Foundation/Values/ByteArray.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Query/CfaLayouts.h>

#include "Support/LogCapture.h"

#include <functional>

#include <gmock/gmock.h>

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

namespace
{

using Pattern = std::array<std::uint8_t, 36>;

// Six rows of six sites, stored row by row. The pattern repeats after a shift by three rows and
// three columns, so the 36 possible shifts give 18 different patterns.
constexpr Pattern kReference = {1, 0, 2, 1, 2, 0, 2, 1, 1, 0, 1, 1, 0, 1, 1, 2, 1, 1,
                                1, 2, 0, 1, 0, 2, 0, 1, 1, 2, 1, 1, 2, 1, 1, 0, 1, 1};

/// The site of the reference pattern that each site of the image shows.
Pattern Rearrange(const std::function<int(int row, int column)>& site)
{
    Pattern pattern{};
    for (int i = 0; i < 36; ++i)
        pattern[i] = kReference[site(i / 6, i % 6)];
    return pattern;
}

Pattern Shift(int rows, int columns)
{
    // The remainder wraps around the edges: Shift(0, 1) takes column 5 of the image from column 0
    // of the reference.
    return Rearrange([&](int row, int column) { return (row + rows) % 6 * 6 + (column + columns) % 6; });
}

// A smaller size cuts the pattern short; it must not exceed 36, as that many bytes are read from
// the array.
VYKExifLocal MakeXtrans(const Pattern& pattern, int size = 36, unsigned int rawType = 145)
{
    VYKExifLocal exif;
    exif.SetTagValue({9, 6}, rawType);
    exif.SetTagValue({9, 30}, Vyk::ByteArray(pattern.data(), size));
    return exif;
}

}  // namespace

TEST(CfaLayouts, GridGivesPhaseAndLayout)
{
    const VykTest::LogCapture log;
    VYKExifLocal exif;
    Vyk::BayerLayout layout{};
    EXPECT_FALSE(GetBayerLayout(exif, layout));
    EXPECT_TRUE(SetBayerInfoByGrid(exif, 0xB4B4B4B4));
    EXPECT_TRUE(GetBayerLayout(exif, layout));
    EXPECT_EQ(layout, Vyk::BayerLayout::RGrGbB);

    // The grid is refused but still stored, as the next line shows.
    EXPECT_FALSE(SetBayerInfoByGrid(exif, 0x12345678));
    EXPECT_EQ(exif.GetTagValue({9, 11}), Vyk::Value(0x12345678U));
    EXPECT_EQ(exif.GetTagValue({9, 12}), Vyk::Value(2U));

    // The grid alone does not make a layout: 4 in this tag is refused.
    exif.SetTagValue({9, 12}, 4U);
    EXPECT_FALSE(GetBayerLayout(exif, layout));
}

TEST(CfaLayouts, XtransPatternsAreShiftsOfOne)
{
    struct Case
    {
        Pattern pattern;
        int layout;
    };
    // The layout is rows * 6 + columns, with rows from 0 to 2. Shift(2, 0) gives 12. Shift(4, 2)
    // equals a shift by 1 and 5, which gives 11. Swapping rows and columns equals a shift by three
    // columns, hence 3.
    const Case cases[] = {
        {kReference, 0},   {Shift(0, 1), 1},
        {Shift(3, 3), 0},  {Shift(4, 2), 11},
        {Shift(2, 0), 12}, {Rearrange([](int row, int column) { return column * 6 + row; }), 3}};
    for (const Case& c : cases)
    {
        Vyk::XtransLayout layout{};
        EXPECT_TRUE(GetXtransLayout(MakeXtrans(c.pattern), layout));
        EXPECT_EQ(static_cast<int>(layout), c.layout);
    }
}

TEST(CfaLayouts, BrokenXtransPatternsAreRefused)
{
    const VykTest::LogCapture log;
    Vyk::XtransLayout layout{};
    EXPECT_FALSE(GetXtransLayout(MakeXtrans(kReference, 36, 144), layout));
    EXPECT_FALSE(GetXtransLayout(MakeXtrans(kReference, 35), layout));
    Pattern pattern = kReference;
    // 3 is no colour of the pattern, whose values run from 0 to 2.
    pattern[35] = 3;
    EXPECT_FALSE(GetXtransLayout(MakeXtrans(pattern), layout));
    // The wrong raw type ends the first call with a debug line. The short tag fails while the
    // pattern is read, and the caller reports it again. The wrong colour passes that step and
    // fails when the layout is looked up.
    EXPECT_THAT(log.Lines(),
                ElementsAre("DEBUG GetXtransLayout: only support X-trans image",
                            "ERROR GetXtransPattern: the size of tag D:30 is wrong(35).",
                            "ERROR ReadXtransLayoutTag: cannot get X-Trans pattern from the Exif data",
                            "ERROR ReadXtransLayoutTag: cannot get X-Trans layout from the pattern"));
}
