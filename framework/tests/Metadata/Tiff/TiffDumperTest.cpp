/*
 * Checks the bytes that the dumper writes for a set of tags, and that the parser reads the same
 * tags back from them. The tests fill a tag store, dump it into a memory stream, and compare the
 * result either with a structure built by hand or with a second store parsed from the output. Two
 * of them fix the maker note at a given offset, since offsets inside such a note stay valid only
 * while it does not move.
 */
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Tiff/TiffDumper.h>
#include <Vyk/Metadata/Tiff/TiffParser.h>

#include "Metadata/Tiff/TiffBytes.h"
#include "Metadata/Tiff/TiffSamples.h"
#include "Support/LogCapture.h"
#include "Support/Samples.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace std::string_literals;
using VykTest::TiffBytes;

namespace
{

// Takes the value as raw little-endian bytes, whatever byte order the dump will have later.
void Set(VYKExif& exif, const std::string& path, std::uint16_t type, const std::string& bytes)
{
    ASSERT_TRUE(exif.SetRawTagValue(VYKPropertyID(path), type, {bytes.begin(), bytes.end()}));
}

std::string Dump(VYKExif& exif, bool littleEndian, bool keepSubIfdTags = true)
{
    VYKMutableStreamBuffer stream;
    EXPECT_TRUE(TiffDumper(exif, stream, nullptr, littleEndian).Dump(keepSubIfdTags));
    return {static_cast<const char*>(stream.GetBuffer()), stream.GetSize()};
}

}  // namespace

// The main table of four entries spans 8 to 62, followed by its text to 70, the EXIF table to 88,
// its rational to 96 and then the second directory. The stored pointer 34665 is garbage and must
// come out as 70.
TEST(TiffDumper, WritesEachDirectoryBeforeItsValues)
{
    VYKExifLocal exif;
    Set(exif, "0:256", 3, "\x64\0"s);
    Set(exif, "0:271", 2, "abc\0"s);
    Set(exif, "0:272", 2, "seven..\0"s);
    Set(exif, "0:34665", 4, "\1\2\3\4"s);
    Set(exif, "E:33434", 5, "\1\0\0\0\x64\0\0\0"s);
    Set(exif, "1:514", 4, "\x05\0\0\0"s);
    for (const bool littleEndian : {true, false})
    {
        // A short fills the first two bytes of the four-byte value field, so read as one
        // big-endian number it appears as 100 << 16.
        const std::uint32_t number = littleEndian ? 100 : 100 << 16;
        // The four bytes of "abc" and its terminator fit into the entry itself; TiffBytes writes
        // them as a number, which has to be turned round for each byte order.
        const std::uint32_t text = littleEndian ? 0x00636261 : 0x61626300;
        const std::string expected =
            TiffBytes(littleEndian)
                .Table({{256, 3, 1, number}, {271, 2, 4, text}, {272, 2, 8, 62}, {34665, 4, 1, 70}}, 96)
                .Text("seven..\0"s)
                .Table({{33434, 5, 1, 88}})
                .Numbers<std::uint32_t>({1, 100})
                .Table({{514, 4, 1, 5}});
        EXPECT_EQ(Dump(exif, littleEndian), expected);
    }
}

TEST(TiffDumper, LeavesOutWhatIsNoEntry)
{
    VYKExifLocal exif;
    Set(exif, "0:271", 2, "abc\0"s);
    Set(exif, "0:254", 4, "\0\0\0\0"s);
    Set(exif, "0:330", 4, "\0\0\0\0"s);
    Set(exif, "0:330:0:256", 3, "\1\0"s);
    Set(exif, "0:34853", 4, "\1\2\3\4"s);            // without any tag below it
    Set(exif, "E:33434", 5, "\1\0\0\0\x64\0\0\0"s);  // without the tag that points to it
    Set(exif, "D:24", 4, "\1\0\0\0"s);
    const auto dumpAndParse = [&](bool keepSubIfdTags) {
        const std::string data = Dump(exif, true, keepSubIfdTags);
        VYKExifLocal parsed;
        VYKStreamBuffer stream(data.data(), data.size());
        TiffParser parser(stream, parsed);
        parser.LoadSubIFDTag(false);
        EXPECT_TRUE(parser.ParseTiff());
        EXPECT_FALSE(parsed.HasTag({0, 34853}));
        EXPECT_TRUE(parsed.HasTag({0, 34665, 33434}));
        // True needs both the SubIFD pointer and tag 254, so the caller can tell whether the flag
        // kept the pair.
        return parsed.HasTag({0, 330}) && parsed.HasTag({0, 254});
    };
    EXPECT_TRUE(dumpAndParse(true));
    EXPECT_FALSE(dumpAndParse(false));
}

TEST(TiffDumper, KeepsTheMakerNoteInItsPlace)
{
    const std::string note = "a maker note with offsets"s;
    // Without a reserved place the main table would span 8 to 86 and its texts would follow up to
    // 386. So 60 lies inside the table, 100 and 161 among the texts, and 2000 behind everything;
    // the dumper has to arrange the rest around the note.
    for (const unsigned int place : {60u, 100u, 161u, 2000u, 70'000u, 0u})
    {
        SCOPED_TRACE(place);
        VYKExifLocal exif;
        for (int tag = 300; tag < 305; ++tag)
            Set(exif, "0:" + std::to_string(tag), 2, std::string(20 * (tag - 299), 'x'));
        Set(exif, "E:33434", 5, "\1\0\0\0\x64\0\0\0"s);
        Set(exif, "E:37500", 7, note);
        Set(exif, "1:271", 2, std::string(400, 'y'));
        VYKExifLocal expected;
        VYKExif_Copy(&exif, &expected, true);
        // This private tag holds the offset at which the note should lie; 0 sets no place.
        exif.SetTagValue({15, 1, 5}, place);

        const std::string data = Dump(exif, true);
        const bool isKept = place > 0 && place < 65'000;
        EXPECT_EQ(data.find(note) == place, isKept);
        // Reaching 2000 may take padding, but 70,000 must not blow up the file: that place is
        // given up and the note goes elsewhere.
        EXPECT_LT(data.size(), 3000u);
        VYKExifLocal parsed;
        VYKStreamBuffer stream(data.data(), data.size());
        ASSERT_TRUE(TiffParser(stream, parsed).ParseTiff());
        for (const char* path : {"0:300", "0:301", "0:302", "0:303", "0:304", "E:33434", "E:37500", "1:271"})
            EXPECT_EQ(parsed.GetRawTagValue(VYKPropertyID(path)),
                      expected.GetRawTagValue(VYKPropertyID(path)))
                << path;
    }
}

TEST(TiffDumper, LeavesRoomForTheMakerNoteBeforeThePixels)
{
    const std::string note = "a maker note with offsets"s;
    VYKExifLocal exif;
    Set(exif, "E:37500", 7, note);
    exif.SetTagValue({15, 1, 5}, 41);
    VYKMutableStreamBuffer stream;
    TiffDumper dumper(exif, stream, nullptr);
    std::uint64_t position = 0;
    ASSERT_TRUE(dumper.DumpHeader() && dumper.SkipMakerNotePlace() && stream.Tell(position));
    // The note has 25 bytes, so its place at 41 ends at 41 + 25 = 66, where other data may begin.
    EXPECT_EQ(position, 66u);
    ASSERT_TRUE(stream.WriteExactly("pixels", 6));
    // Bytes 4 to 7 of the header hold the offset of the first directory, which becomes known only
    // now that the pixels are written.
    std::uint64_t link = 4;
    ASSERT_TRUE(dumper.DumpIFD({0}, 0, link, false));
    const std::string data(static_cast<const char*>(stream.GetBuffer()), stream.GetSize());
    EXPECT_EQ(data.find(note), 41u);
    EXPECT_EQ(data.find("pixels"), 66u);
    VYKExifLocal parsed;
    VYKStreamBuffer input(data.data(), data.size());
    ASSERT_TRUE(TiffParser(input, parsed).ParseTiff());
    EXPECT_EQ(parsed.GetRawTagValue({0, 34665, 37500}), exif.GetRawTagValue({0, 34665, 37500}));
}

TEST(TiffDumper, WritesWhatTheParserReads)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    const VykTest::LogCapture log;
    for (const VykTest::TiffSample& sample : VykTest::TiffSamples())
    {
        SCOPED_TRACE(sample.file);
        const auto parse = [](const std::string& data, VYKExif& exif) {
            VYKStreamBuffer stream(data.data(), data.size());
            TiffParser parser(stream, exif);
            // With SubIFDs loaded the tags below them would be compared too; here the pointers are
            // left unfollowed on both sides.
            parser.LoadSubIFDTag(false);
            return parser.ParseTiff();
        };
        VYKExifLocal exif;
        // Of this camera's maker note, each reader takes 100 bytes more than its size.
        if (sample.file.starts_with("arw/sony-dslr-a200") || !parse(sample.data, exif)) continue;
        // Both byte orders must yield equal descriptions, whichever one the sample itself has.
        for (const bool littleEndian : {true, false})
        {
            VYKExifLocal again;
            EXPECT_TRUE(parse(Dump(exif, littleEndian), again));
            EXPECT_EQ(VykTest::DescribeTags(again), VykTest::DescribeTags(exif));
        }
    }
}
