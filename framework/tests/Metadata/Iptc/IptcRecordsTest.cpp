/*
 * Checks that IPTC blocks survive being parsed, changed and written back, both in tag 0:33723 and
 * inside the Photoshop resources of tag 0:34377. The usual path is to store raw bytes, split them
 * into tags, change values through the IPTC functions, and let DumpIPTCNAA rebuild the blocks,
 * which are then compared byte by byte. Resources must be split by ParseAdobeIRB before
 * ParseIPTCNAA can read the IPTC data in them; ParseIRBAndIPTCTags covers both steps. Bytes that
 * the parser does not understand have to stay in place.
 */
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Iptc/IptcRecords.h>
#include <Vyk/Metadata/Iptc/IptcValues.h>

#include "Metadata/Iptc/IptcBytes.h"
#include "Platform/Digest.h"
#include "Support/LinearTime.h"
#include "Support/LogCapture.h"
#include "Support/Samples.h"

#include <fstream>
#include <iterator>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace VykTest;
using namespace std::string_literals;
using testing::ElementsAre;

namespace
{

constexpr const char* kPhotoshopName = "Photoshop 3.0";

// Returns the digest as a string, so that it can be searched for and replaced inside the resource
// data.
std::string Md5Of(const std::string& bytes)
{
    const Vyk::Md5Digest digest = Vyk::Md5(bytes.data(), bytes.size());
    return {digest.begin(), digest.end()};
}

/// The Photoshop resources of a JPEG file, joined over all its segments.
std::string ReadPhotoshopData(const std::filesystem::path& path)
{
    std::ifstream file(path, std::ios::binary);
    const std::string jpeg{std::istreambuf_iterator<char>(file), {}};
    // The cast keeps bytes from 0x80 on from turning negative in the comparisons and shifts below.
    const auto number = [&](std::size_t at) { return static_cast<std::uint8_t>(jpeg[at]); };
    std::string data;
    // The walk starts behind the two-byte start marker and ends at marker DA, where the image data
    // begins and segments can no longer be skipped by length.
    for (std::size_t at = 2; number(at + 1) != 0xDA;)
    {
        const std::size_t size = number(at + 2) << 8 | number(at + 3);
        // The name takes 13 letters and a closing zero. Its data therefore starts 4 + 14 = 18
        // bytes into the segment, and size, which counts its own two bytes, leaves size - 16
        // bytes.
        if (number(at + 1) == 0xED && jpeg.compare(at + 4, 13, kPhotoshopName) == 0)
            data += jpeg.substr(at + 18, size - 16);
        at += size + 2;
    }
    return data;
}

}  // namespace

TEST(IptcRecords, AChangeKeepsTheOrderAndWhatIsNotUnderstood)
{
    const std::string title = Dataset(2, 5, "abc");
    const std::string keywords = Dataset(2, 25, "red") + Dataset(2, 25, "");
    const std::string creators = Dataset(2, 80, "Ann") + Dataset(2, 80, "Bob");
    const std::string unknown = Dataset(2, 231, "") + Dataset(2, 100, "USA") + Dataset(2, 200, "a") +
                                Dataset(2, 200, "b") + Dataset(1, 90, "\x1B%G");
    VYKExifLocal exif;
    // The datasets take 70 bytes, and two zeros fill them up to 72, a multiple of the four bytes
    // of the type.
    SetBytes(exif, "0:33723", title + keywords + creators + unknown + std::string(2, '\0'),
             kPropertyTypeLong);
    // Parsing twice must not add the keywords again; the check for a third keyword below would
    // show it.
    ASSERT_TRUE(ParseIPTCNAA(exif) && ParseIPTCNAA(exif));
    // Texts are stored with a closing zero, hence four bytes for three letters.
    EXPECT_EQ(GetBytes(exif, "0:33723:2:5"), std::string("abc", 4));
    EXPECT_EQ(exif.GetTagType(VYKPropertyID("0:33723:2:5")), kPropertyTypeAscii);
    EXPECT_EQ(GetBytes(exif, "0:33723:2:25:0"), std::string("red", 4));
    EXPECT_EQ(GetBytes(exif, "0:33723:2:25:1"), std::string(1, '\0'));
    EXPECT_FALSE(exif.HasTag(VYKPropertyID("0:33723:2:25:2")));
    // This dataset is not kept as a list, so the last of the two creators is the one that shows.
    EXPECT_EQ(GetBytes(exif, "0:33723:2:80"), std::string("Bob", 4));
    EXPECT_EQ(GetBytes(exif, "0:33723:1:90"), "\x1B%G");

    // Writing without a change must reproduce the block, including both creators and the padding.
    const std::string original = GetBytes(exif, "0:33723");
    EXPECT_TRUE(DumpIPTCNAA(exif));
    EXPECT_EQ(GetBytes(exif, "0:33723"), original);

    SetIptcTagValue(exif, IPTCTag::Byline, "Eve");
    SetIptcTagValue(exif, IPTCTag::City, "Rome");
    RemoveIptcTagValue(exif, IPTCTag::ObjectName);
    EXPECT_TRUE(DumpIPTCNAA(exif));
    // The new creator takes the place of both old ones, and the city goes in behind it, before the
    // datasets that are not in numeric order.
    std::string changed = keywords + Dataset(2, 80, "Eve") + Dataset(2, 90, "Rome") + unknown;
    // Rounds up to whole four-byte units with zeros: 63 bytes become 64.
    changed.resize((changed.size() + 3) / 4 * 4);
    EXPECT_EQ(GetBytes(exif, "0:33723"), changed);
    EXPECT_EQ(exif.GetTagType(VYKPropertyID("0:33723")), kPropertyTypeLong);
}

TEST(IptcRecords, DatasetsOfAnySize)
{
    // The preview consists of the byte that begins a dataset, so the reader has to skip it by its
    // length and not search for the next start.
    const std::string preview(100000, '\x1C');
    const std::string caption(40000, 'c');
    // The high bit in 80 04 marks an extended length, and the 4 says that four length bytes
    // follow.
    const std::string extended = "\x1C\x02\xCA\x80\x04" + BigEndian(preview.size(), 4) + preview;
    // An extended length that is a plain one of older versions: 32,772 bytes.
    const std::string plain = Dataset(2, 105, std::string(32772, 'h'));
    VYKExifLocal exif;
    SetBytes(exif, "0:33723", extended + Dataset(2, 120, caption) + plain + Dataset(2, 5, "x"));
    ASSERT_TRUE(ParseIPTCNAA(exif));
    EXPECT_EQ(GetBytes(exif, "0:33723:2:202"), preview);
    EXPECT_EQ(GetBytes(exif, "0:33723:2:120").size(), 40001u);
    // The plain length 32,772 is written 80 04, just like the extended mark. Taking the next four
    // letters h as a length would give 0x68686868, far beyond the block.
    EXPECT_EQ(GetBytes(exif, "0:33723:2:105").size(), 32773u);
    EXPECT_EQ(GetBytes(exif, "0:33723:2:5"), std::string("x", 2));

    ASSERT_TRUE(DumpIPTCNAA(exif));
    // Both long texts came in with plain lengths and are written with extended ones, which leaves
    // no doubt about their meaning. The short title keeps its two-byte length.
    EXPECT_EQ(GetBytes(exif, "0:33723"), extended + "\x1C\x02\x78\x80\x04" + BigEndian(40000, 4) + caption +
                                             "\x1C\x02\x69\x80\x04" + BigEndian(32772, 4) +
                                             std::string(32772, 'h') + Dataset(2, 5, "x"));
}

TEST(IptcRecords, BrokenBlocksLoseNothing)
{
    const std::string good = Dataset(2, 5, "title");
    // The header promises seven bytes of text, but only four are left after the cut.
    const std::string cut = Dataset(2, 120, "caption").substr(0, 9);
    LogCapture log;
    VYKExifLocal exif;
    SetBytes(exif, "0:33723", good + cut);
    SetBytes(exif, "0:34377", Resource(1028, "not IPTC" + good));
    ASSERT_TRUE(ParseAdobeIRB(&exif));
    // The parser reports the failure, yet the title read before the break stays usable.
    EXPECT_FALSE(ParseIPTCNAA(exif));
    EXPECT_TRUE(log.Contains("Error while reading IPTC data: Failed to read value from stream"));
    EXPECT_TRUE(log.Contains("failed to parse IPTC tag 0:33723."));
    EXPECT_EQ(GetIptcTagValue(exif, IPTCTag::ObjectName), Vyk::Value("title"));

    SetIptcTagValue(exif, IPTCTag::ObjectName, "new");
    EXPECT_TRUE(DumpIPTCNAA(exif));
    // The rest that could not be read is kept behind the new title, in both places.
    EXPECT_EQ(GetBytes(exif, "0:33723"), Dataset(2, 5, "new") + cut);
    EXPECT_EQ(GetBytes(exif, "0:34377"), Resource(1028, Dataset(2, 5, "new") + "not IPTC" + good));
}

TEST(IptcRecords, UnchangedBlocksStayAsTheyAre)
{
    // There are two resources with the same number, and the second one repeats the block of
    // 0:33723. Neither may be merged or reordered.
    const std::string first = Resource(1028, Dataset(2, 120, "caption") + Dataset(2, 25, "red"));
    const std::string title = Dataset(2, 5, "title");
    // The variants differ in what a rewrite could easily lose: padding of one or three zeros, an
    // extended length for a single byte, and a stray character at the end.
    for (const std::string& last :
         {title, title + '\0', title + "\0\0\0"s, "\x1C\2\5\x80\4\0\0\0\1t"s, title + "?"})
    {
        const LogCapture log;
        VYKExifLocal exif;
        SetBytes(exif, "0:33723", last);
        SetBytes(exif, "0:34377", first + Resource(1028, last));
        ASSERT_TRUE(ParseAdobeIRB(&exif) && ParseIPTCNAA(exif));
        EXPECT_TRUE(DumpIPTCNAA(exif));
        EXPECT_EQ(GetBytes(exif, "0:33723"), last);
        EXPECT_EQ(GetBytes(exif, "0:34377"), first + Resource(1028, last));
    }
}

TEST(IptcRecords, AreFoundSoonInAMakerNote)
{
    VykTest::ExpectLinearTime(2'400'000, [](int size) {
        // Each ninth byte of the note begins like the record.
        const std::string start = "\x1C\2\x78\x80\4" + BigEndian(size, 4);
        std::string repeated;
        while (repeated.size() < static_cast<std::size_t>(size))
            repeated += start;
        const std::string longest = Dataset(2, 120, std::string(2000, 'c'));
        VYKExifLocal exif;
        // The record's text equals the note's repeated pattern except for its last byte, so
        // comparisons with the note run long before they fail. Cutting to size - 1 and adding x
        // gives exactly the promised length.
        SetBytes(exif, "0:33723", start + repeated.substr(0, size - 1) + "x" + longest);
        SetBytes(exif, "E:37500", repeated + longest + "end");
        EXPECT_TRUE(RemoveIptcTagValue(exif, IPTCTag::CaptionAbstract));
        // The caption in the note is overwritten with zeros behind its five header bytes, so
        // nothing in the note moves. The plain comparison keeps megabytes of data out of a failure
        // message.
        EXPECT_TRUE(GetBytes(exif, "E:37500") ==
                    repeated + longest.substr(0, 5) + std::string(2000, '\0') + "end");
    });
}

TEST(IptcRecords, AnEmptyBlockTakesValuesAndGoesWithoutThem)
{
    VYKExifLocal exif;
    // A store without IPTC data has nothing to write, and that counts as success.
    EXPECT_TRUE(DumpIPTCNAA(exif));
    EXPECT_TRUE(GetExistingIptcLocations(exif).empty());
    for (const VYKPropertyID& location : IptcLocations)
        EXPECT_TRUE(CreateBinaryIptcIfMissing(location, exif));
    EXPECT_THAT(GetExistingIptcLocations(exif), ElementsAre(IptcLocations[0], IptcLocations[1]));

    SetIptcTagValue(exif, IPTCTag::City, "Rome");
    EXPECT_TRUE(DumpIPTCNAA(exif));
    EXPECT_EQ(GetBytes(exif, "0:33723"), Dataset(2, 90, "Rome"));
    EXPECT_EQ(GetBytes(exif, "0:34377"), Resource(1028, Dataset(2, 90, "Rome")));
    // Creating a block that already exists must not empty it.
    EXPECT_TRUE(CreateBinaryIptcIfMissing(IptcLocations[0], exif));
    EXPECT_EQ(GetBytes(exif, "0:33723"), Dataset(2, 90, "Rome"));

    RemoveIptcTagValue(exif, IPTCTag::City);
    EXPECT_TRUE(DumpIPTCNAA(exif));
    // Once the last value is gone, the blocks vanish, and with them the Photoshop tag that held
    // nothing else.
    EXPECT_FALSE(exif.HasTag(IptcLocations[0]) || exif.HasTag(VYKExifTag_Photoshop));
}

TEST(IptcRecords, NewTextsOutsideAsciiAreMarkedAsUtf8)
{
    // This dataset declares the texts of the block to be UTF-8.
    const std::string utf8 = Dataset(1, 90, "\x1B%G");
    const std::string latin1 = Dataset(2, 25, "Caf\xE9");
    const std::string title = Dataset(2, 5, "Été");
    // The mark goes behind dataset 1:0 but before the texts. Old texts without a mark, or with
    // \x1B.A, are converted from Latin-1, so that the single mark is true for the whole block.
    // With \x1B$B the old mark and text stay as they were. Binary data such as the preview is
    // never converted.
    const std::pair<std::string, std::string> cases[] = {
        {Dataset(1, 0, "\2"), Dataset(1, 0, "\2") + utf8 + title},
        {latin1, utf8 + title + Dataset(2, 25, "Café")},
        {Dataset(1, 90, "\x1B.A") + latin1, utf8 + title + Dataset(2, 25, "Café")},
        {Dataset(1, 90, "\x1B$B") + latin1, Dataset(1, 90, "\x1B$B") + title + latin1},
        {Dataset(1, 90, "\x1B(B") + Dataset(2, 25, "Cafe"), utf8 + title + Dataset(2, 25, "Cafe")},
        {Dataset(2, 202, "\xE9"), utf8 + title + Dataset(2, 202, "\xE9")},  // a preview
    };
    for (const auto& [old, expected] : cases)
    {
        VYKExifLocal exif;
        SetBytes(exif, "0:33723", old);
        ASSERT_TRUE(ParseIPTCNAA(exif) && SetIptcTagValue(exif, IPTCTag::ObjectName, "Été"));
        EXPECT_TRUE(DumpIPTCNAA(exif));
        EXPECT_EQ(GetBytes(exif, "0:33723"), expected);
    }
}

TEST(IptcRecords, ASampleKeepsItsPathsWhenTheCreatorChanges)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    const std::string original = ReadPhotoshopData(Sample("iptc/iptc-several-app13.jpg"));
    VYKExifLocal exif;
    SetBytes(exif, "0:34377", original, kPropertyTypeByte);
    ParseIRBAndIPTCTags(exif);
    const std::string iptc = GetBytes(exif, "0:34377:1028");
    // The literal is split because a b directly after \x9F would be read as another hex digit.
    EXPECT_EQ(GetIptcTagValue(exif, IPTCTag::Byline), Vyk::Value("Jens Tr\x9F"
                                                                 "biger"));
    SetIptcTagValue(exif, IPTCTag::Byline, "Ann");
    ASSERT_TRUE(DumpIPTCNAA(exif));

    // The length is given because the string starts with a zero.
    const std::string newIptc = Dataset(2, 0, std::string("\0\2", 2)) + Dataset(2, 80, "Ann");
    std::string expected = original;
    // The Photoshop data also holds a digest of the IPTC block. It must be renewed together with
    // the block, while every other byte stays the same.
    for (const auto& [oldBytes, newBytes] :
         {std::pair(Resource(1028, iptc), Resource(1028, newIptc)), std::pair(Md5Of(iptc), Md5Of(newIptc))})
    {
        ASSERT_NE(expected.find(oldBytes), std::string::npos);
        expected.replace(expected.find(oldBytes), oldBytes.size(), newBytes);
    }
    EXPECT_EQ(GetBytes(exif, "0:34377"), expected);
    EXPECT_EQ(exif.GetTagType(VYKExifTag_Photoshop), kPropertyTypeByte);
}

TEST(IptcRecords, DamagedBlocksAreWrittenAsTheyWereRead)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    LogCapture log(Vyk::LogLevel::Error);
    const std::string data = ReadPhotoshopData(Sample("iptc/iptc-reference-2021.1.jpg"));
    ASSERT_FALSE(data.empty());
    const auto check = [&](const std::string& damaged) {
        VYKExifLocal exif;
        // Twelve bytes are the header of a resource without a name: type 4, number 2, empty name
        // 2, length 4. The rest starts with that resource's data.
        SetBytes(exif, "0:33723", damaged.substr(12));
        SetBytes(exif, "0:34377", damaged);
        ParseIRBAndIPTCTags(exif);
        ASSERT_TRUE(DumpIPTCNAA(exif));

        // The second store is built from nothing but the written bytes. If it equals the first,
        // writing lost and invented nothing.
        VYKExifLocal again;
        for (const char* path : {"0:33723", "0:34377"})
            SetBytes(again, path, GetBytes(exif, path));
        ParseIRBAndIPTCTags(again);
        EXPECT_TRUE(exif == again);
    };
    for (std::size_t i = 0; i < data.size(); ++i)
    {
        // Shorter pieces would leave no bytes behind the twelve that check cuts off.
        if (i > 12) check(data.substr(0, i));
        // Flips the lowest bit, the highest bit and then all bits of the byte.
        for (const char flip : {'\x01', '\x80', '\xFF'})
        {
            std::string damaged = data;
            damaged[i] = static_cast<char>(damaged[i] ^ flip);
            check(damaged);
        }
        // An ASSERT inside check leaves just the lambda, so the loop has to be stopped here, at
        // the first byte that fails.
        if (HasFailure()) FAIL() << "byte " << i;
    }
}
