/*
 * Checks the parser that records where directories and values lie, which an update needs later.
 * One test compares the recorded offsets and sizes with a layout built by hand; the other runs a
 * table of damaged structures through both kinds of source. A file is held to stricter rules than
 * an EXIF block, as the cases accepted just for the block show.
 */
#include <Vyk/Metadata/Tiff/TiffPlacementParser.h>

#include "Metadata/Tiff/TiffBytes.h"
#include "Support/LogCapture.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace std::string_literals;
using VykTest::TiffBytes;

TEST(TiffPlacementParser, RecordsWhereEverythingLies)
{
    for (const bool littleEndian : {true, false})
    {
        // The main table ends at 8 + 42 = 50, "maker " fills the space to 56, the EXIF table ends
        // at 74 and the second page follows. The link of 8 in the EXIF table must not add a
        // directory.
        const std::string data = TiffBytes(littleEndian)
                                     .Table({{270, 2, 4, 0}, {271, 2, 5, 50}, {34665, 4, 1, 56}}, 74)
                                     .Text("maker ")
                                     .Table({{33434, 3, 1, 0}}, 8)
                                     .Table({{256, 3, 1, 0}});
        VYKExifLocal exif;
        VYKStreamBuffer stream(data.data(), data.size());
        TiffParserBase parser(stream, exif);
        ASSERT_TRUE(parser.ParseTiff());
        EXPECT_EQ(parser.GetByteOrder(), ToByteOrder(littleEndian));

        const auto& placements = parser.GetIfdOffsetsInfo();
        ASSERT_EQ(placements.size(), 3u);
        const IfdPlacementInfo& main = placements.at({0});
        EXPECT_EQ(main.offset, 8u);
        EXPECT_EQ(main.size, 42u);
        EXPECT_EQ(main.nextIfdOffset, 74u);
        // Values of up to four bytes lie inside the entry, so 270 has no item, while the five
        // bytes of 271 have one.
        ASSERT_EQ(main.items.size(), 1u);
        EXPECT_EQ(main.items.at({0, 271}).offset, 50u);
        EXPECT_EQ(main.items.at({0, 271}).size, 5u);
        EXPECT_EQ(placements.at({0, 34665}).offset, 56u);
        EXPECT_EQ(placements.at({1}).offset, 74u);
    }
}

TEST(TiffPlacementParser, RefusesAnyDamageToAFile)
{
    const VykTest::LogCapture log;
    // The order matters, because the check below compares with >=: each value includes the ones
    // before it.
    enum Validity
    {
        kNowhere,
        kInExifBlock,
        kEverywhere,
    };
    // With one entry the file ends at 26, so five bytes at 22 reach 27. The wrapping size is 8 *
    // 0x20000001 = 0x100000008, which 32 bits would cut down to a harmless 8.
    const std::pair<std::string, Validity> cases[] = {
        {TiffBytes().Table({}), kEverywhere},
        {TiffBytes().Table({{270, 2, 0, 0}, {271, 2, 4, 0}}), kEverywhere},  // no value
        {TiffBytes().Table({{271, 2, 4, 0}}, 1000), kEverywhere},            // no second directory
        {TiffBytes().Table({{271, 14, 1, 0}}), kInExifBlock},                // unknown type
        {TiffBytes().Table({{271, 2, 5, 22}}), kInExifBlock},                // one byte behind the end
        {TiffBytes().Table({{271, 5, 0x20000001, 0}}), kInExifBlock},        // a size that wraps
        {TiffBytes().Table({{34665, 4, 1, 1000}}), kInExifBlock},            // no EXIF directory
        {TiffBytes().Table({{34665, 4, 1, 26}}).Text("\2\0\x0F\x01\2\0\2\0\0\0x\0\0\0"s), kNowhere},
        {TiffBytes().Table({{259, 3, 1, 8}, {259, 3, 1, 1}}), kNowhere},  // two compressions
        {TiffBytes().Table({{259, 3, 1, 8}, {259, 3, 1, 8}}), kEverywhere},
        {TiffBytes().Table({{305, 2, 2, 'a'}, {305, 2, 2, 'b'}}), kEverywhere},  // two programs
        {TiffBytes().Table(std::vector<TiffField>(513, {256, 3, 1, 0})), kNowhere},
    };
    for (const auto& [data, validity] : cases)
    {
        // Traces the index of the case, since the data itself is not readable.
        SCOPED_TRACE(&data - &cases[0].first);
        VYKStreamBuffer stream(data.data(), data.size());
        for (const TiffSource source : {TiffSource::File, TiffSource::ExifBlock})
        {
            VYKExifLocal exif;
            // Both sources share one stream, which the previous parse left somewhere else.
            stream.Seek(0, VYKStream::kFromStart);
            EXPECT_EQ(TiffParserBase(stream, exif, source).ParseTiff(),
                      validity >= (source == TiffSource::File ? kEverywhere : kInExifBlock));
        }
    }
}
