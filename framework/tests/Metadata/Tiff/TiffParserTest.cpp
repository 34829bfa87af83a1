/*
 * Checks what the parser stores for sound, odd and damaged TIFF structures. Most inputs are built
 * byte by byte with offsets worked out by hand, parsed from a memory stream into a tag store, and
 * compared by path and value; one test compares the samples with values that another program read.
 * Several tests fix the limits that keep bad input in check: entries per table, directories below
 * one pointer, invalid entries and memory. Damage in one place often leaves the parse successful,
 * so the tests look at the stored tags and the log as well as the result.
 */
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Tiff/TiffParser.h>

#include "Metadata/Tiff/TiffBytes.h"
#include "Metadata/Tiff/TiffSamples.h"
#include "Support/LogCapture.h"
#include "Support/Samples.h"
#include "Support/TemporaryFolder.h"

#include <map>

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

using namespace std::string_literals;
using testing::ElementsAre;
using VykTest::TiffBytes;

namespace
{

bool Parse(const std::string& data, VYKExif& exif)
{
    VYKStreamBuffer stream(data.data(), data.size());
    return TiffParser(stream, exif).ParseTiff();
}

/// The tags that come from the file.
std::vector<std::string> TagsOf(const VYKExif& exif)
{
    std::vector<std::string> tags;
    exif.EnumerateTags(VYKExif::kAllTags, [&](const VYKPropertyID& path, const VYKExif&) {
        // Tags of type 0 and those of the framework itself are dropped, so that tests can list
        // exactly what the input contained.
        if (exif.GetTagType(path) != 0 && !Vyk::IsFrameworkTag(path)) tags.push_back(path.ToString());
        return true;
    });
    return tags;
}

// Gives tags 1 to count, each holding its own number as the value. Tables built from this are
// ascending and free of repeated tags.
std::vector<TiffField> Entries(std::uint16_t count, std::uint16_t type = 3)
{
    std::vector<TiffField> entries;
    for (std::uint16_t i = 1; i <= count; ++i)
        entries.emplace_back(i, type, 1, i);
    return entries;
}

/// Whether the tag says what another program read from the same file.
void ExpectValue(const Vyk::Value& value, const nlohmann::json& expected)
{
    // Numbers are compared with a relative tolerance of 1e-5, as the other program prints rounded
    // decimals. Texts need only begin alike, so extra characters at the end of the stored value do
    // no harm.
    if (expected.is_number())
        EXPECT_NEAR(value.AsDouble(), expected.get<double>(), 1e-5 * std::abs(expected.get<double>()));
    else
        EXPECT_THAT(value.AsString(), testing::StartsWith(expected.get<std::string>()));
}

}  // namespace

TEST(TiffParser, ReadsWhatTheSamplesHold)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    static const std::map<std::string, VYKPropertyID> kTags{
        {"IFD0:Make", {0, 271}},
        {"IFD0:Model", {0, 272}},
        {"IFD0:Orientation", {0, 274}},
        {"IFD0:ModifyDate", {0, 306}},
        {"IFD0:Compression", {0, 259}},
        {"IFD1:Compression", {1, 259}},
        {"ExifIFD:ExposureTime", {0, 34665, 33434}},
        {"ExifIFD:FNumber", {0, 34665, 33437}},
        {"ExifIFD:ISO", {0, 34665, 34855}},
        {"ExifIFD:FocalLength", {0, 34665, 37386}},
        {"ExifIFD:DateTimeOriginal", {0, 34665, 36867}},
        {"ExifIFD:LensModel", {0, 34665, 42036}},
        {"GPS:GPSLatitudeRef", {0, 34853, 1}},
        {"GPS:GPSDateStamp", {0, 34853, 29}},
    };
    const VykTest::LogCapture log;
    std::size_t tagCount = 0;
    std::map<std::string, nlohmann::json> expectations;
    for (const auto& path : VykTest::SamplesIn("", {".json"}))
        for (const nlohmann::json& file : nlohmann::json::parse(VykTest::ReadFile(path)))
            expectations[path.parent_path().filename() / file["SourceFile"].get<std::string>()] = file;

    for (const VykTest::TiffSample& sample : VykTest::TiffSamples())
    {
        SCOPED_TRACE(sample.file);
        if (sample.file == "tiff/bigtiff.tif") continue;
        // A sample without an expectation gets a null entry here; it contains no names, so the
        // loop below skips them all.
        const nlohmann::json& expected = expectations[sample.file];
        VYKExifLocal exif;
        ASSERT_TRUE(Parse(sample.data, exif));
        for (const auto& [name, path] : kTags)
        {
            // These files keep other tags in other places.
            const bool isElsewhere =
                (sample.file.starts_with("cr3/") && path.GetDepth() > 2) ||
                (sample.file.starts_with("rw2/") && !name.ends_with("Make") && !name.ends_with("Model"));
            if (!expected.contains(name) || isElsewhere) continue;
            SCOPED_TRACE(name);
            ExpectValue(exif.GetTagValue(path), expected[name]);
            ++tagCount;
        }
    }
    // Guards against a test that passes because paths or names no longer match and nothing was
    // compared.
    EXPECT_GT(tagCount, 600u);
}

// Repeated tags are settled differently: for 259 the first entry wins, for 262 the first one that
// has a value, and for 274 the last.
TEST(TiffParser, TakesTheFirstOfTwoTagsThatDescribeThePixels)
{
    const VykTest::LogCapture log;
    VYKExifLocal exif;
    ASSERT_TRUE(Parse(
        TiffBytes().Table(
            {{259, 3, 1, 8}, {262, 3, 0, 0}, {262, 3, 1, 2}, {274, 3, 1, 1}, {274, 3, 1, 6}, {259, 3, 1, 1}}),
        exif));
    EXPECT_EQ(exif.GetTagValue({0, 259}).AsInt(), 8);
    EXPECT_EQ(exif.GetTagValue({0, 262}).AsInt(), 2);  // the first has no value
    EXPECT_EQ(exif.GetTagValue({0, 274}).AsInt(), 6);  // the one that an update keeps
}

TEST(TiffParser, BringsNumbersIntoTheOrderOfTheMachine)
{
    for (const bool littleEndian : {true, false})
    {
        SCOPED_TRACE(littleEndian);
        // Seven entries end the table at 8 + 2 + 84 + 4 = 98, where the values begin: three shorts
        // to 104, the text with one padding byte to 110, the rational to 118, the double to 126
        // and then the IPTC block.
        const std::string data = TiffBytes(littleEndian)
                                     .Table({{256, 3, 1, littleEndian ? 7u : 7u << 16},
                                             {257, 4, 1, 70000},
                                             {258, 3, 3, 98},
                                             {270, 2, 5, 104},
                                             {282, 5, 1, 110},
                                             {700, 12, 1, 118},
                                             {33723, 4, 2, 126}})
                                     .Numbers<std::uint16_t>({8, 9, 10})
                                     .Text("text\0\0"s)
                                     .Numbers<std::uint32_t>({1, 100})
                                     .Numbers<double>({0.5})
                                     .Text("\x1C\x02Z\0\3abc"s);
        VYKExifLocal exif;
        ASSERT_TRUE(Parse(data, exif));
        EXPECT_EQ(exif.GetTagValue({0, 256}), Vyk::Value(7u));
        EXPECT_EQ(exif.GetTagValue({0, 257}), Vyk::Value(70000u));
        // Raw values are stored little-endian for both kinds of input, so the expectation does not
        // depend on the loop.
        EXPECT_THAT(exif.GetRawTagValue({0, 258}), ElementsAre(8, 0, 9, 0, 10, 0));
        EXPECT_STREQ(exif.GetTagValue({0, 270}).AsCStr(), "text");
        EXPECT_THAT(exif.GetRawTagValue({0, 282}), ElementsAre(1, 0, 0, 0, 100, 0, 0, 0));
        EXPECT_EQ(exif.GetTagValue({0, 700}), Vyk::Value(0.5));
        // The IPTC block is declared as 32-bit numbers but is really a byte sequence, so swapping
        // it in a big-endian file would destroy it.
        EXPECT_THAT(exif.GetRawTagValue({0, 33723}), ElementsAre(0x1C, 2, 'Z', 0, 3, 'a', 'b', 'c'));
        // The parser records the byte order mark of the header here.
        EXPECT_EQ(exif.GetTagValue({15, 1, 14}), Vyk::Value(littleEndian ? 0x4949u : 0x4D4Du));
    }
}

TEST(TiffParser, AcceptsTheHeadersOfCameraFiles)
{
    const VykTest::LogCapture log;
    const std::pair<std::string, bool> cases[] = {{"II*\0"s, true}, {"MM\0*"s, true}, {"IIU\0"s, true},
                                                  {"MMOR"s, true},  {"IIRS"s, false}, {"II"s, false}};
    for (const auto& [start, isValid] : cases)
    {
        SCOPED_TRACE(start);
        VYKExifLocal exif;
        // The four zero bytes are the offset of the first directory. Zero means that there is
        // none, which is valid after a good header; "II" with them makes just six bytes, too few
        // for a header.
        EXPECT_EQ(Parse(start + "\0\0\0\0"s, exif), isValid);
        EXPECT_EQ(exif.HasTag({15, 1, 14}), isValid);
    }
    EXPECT_TRUE(log.Contains("TiffParser::ValidateTiffHeader: the Tiff header is invalid."));
}

TEST(TiffParser, FollowsTheChainOnceAndKeepsWhatItHas)
{
    const VykTest::LogCapture log;
    VYKExifLocal cyclic;
    // The first table spans 8 to 26 and links to the second, which links back to 8. Each is read
    // once, and the parse still succeeds.
    EXPECT_TRUE(Parse(TiffBytes().Table({{256, 3, 1, 1}}, 26).Table({{256, 3, 1, 2}}, 8), cyclic));
    EXPECT_THAT(TagsOf(cyclic), ElementsAre("0:256", "1:256"));
    EXPECT_TRUE(log.Contains("WARNING TiffParser::ParseTiff IFD cycle detected"));

    VYKExifLocal tooLarge;
    // One entry above the limit of 512 costs the whole table, though the parse goes on and reports
    // success.
    EXPECT_TRUE(Parse(TiffBytes().Table(Entries(513)), tooLarge));
    EXPECT_THAT(TagsOf(tooLarge), ElementsAre());

    VYKExifLocal cut;
    const std::string data = TiffBytes().Table(Entries(3));
    // The cut falls five bytes into the third entry, so the two complete ones before it are kept.
    EXPECT_TRUE(Parse(data.substr(0, 8 + 2 + 12 + 12 + 5), cut));
    EXPECT_THAT(TagsOf(cut), ElementsAre("0:1", "0:2"));

    VYKExifLocal unreachable;
    // A first directory at 255, behind the end of the 8 bytes, leaves nothing to read and fails
    // the parse.
    EXPECT_FALSE(Parse("II*\0\xFF\0\0\0"s, unreachable));
}

TEST(TiffParser, TakesNoPageForThePrivateTags)
{
    constexpr std::uint32_t kTableSize = 2 + 12 + 4;
    TiffBytes file;
    // Table number n begins at 8 + (n - 1) * 18, so each one but the last links to 8 + page * 18.
    for (std::uint32_t page = 1; page <= 12; ++page)
        file.Table({{24, 3, 1, 7}}, page == 12 ? 0 : 8 + page * kTableSize);
    VYKExifLocal exif;
    EXPECT_TRUE(Parse(file, exif));
    // Pages are numbered from 0, which makes this the ninth of the twelve.
    EXPECT_TRUE(exif.HasTag({8, 24}));
    EXPECT_FALSE(exif.HasTag(Vyk::kPrivateDirectory + 24));
}

TEST(TiffParser, GivesUpADirectoryWithManyInvalidEntries)
{
    const VykTest::LogCapture log;
    // Six entries of an unknown type and one whose value lies out of reach make seven invalid
    // entries before the sound one, which is then not read.
    std::vector<TiffField> entries(6, TiffField(1, 99, 1, 0));
    VYKExifLocal exif;
    entries.emplace_back(700, 7, 50, 1000);  // behind the end
    entries.emplace_back(256, 3, 1, 1);
    EXPECT_TRUE(Parse(TiffBytes().Table(entries, 0), exif));
    EXPECT_FALSE(exif.HasTag({0, 256}));

    // With two of them gone, five invalid entries remain, and the parser gets as far as tag 256.
    entries.erase(entries.begin(), entries.begin() + 2);
    EXPECT_TRUE(Parse(TiffBytes().Table(entries, 0), exif));
    EXPECT_THAT(TagsOf(exif), ElementsAre("0:256"));

    // Neither tags without a value nor a few damaged ones among many speak against it.
    std::vector<TiffField> sound(7, TiffField(270, 2, 0, 0));
    sound.resize(14, TiffField(271, 99, 1, 0));
    sound.resize(28, TiffField(305, 2, 1, 'x'));
    sound.emplace_back(18246, 3, 1, 4);
    // Seven invalid entries among 29 are tolerated here, while seven of eight were too many above.
    EXPECT_TRUE(Parse(TiffBytes().Table(sound), exif));
    EXPECT_EQ(exif.GetTagValue({0, 18246}).AsInt(), 4);
}

TEST(TiffParser, FollowsPointersToDirectories)
{
    // SubIFDs with two directories at 62, EXIF at 62 with a tag that is no pointer there.
    const std::string data = TiffBytes()
                                 .Table({{330, 4, 2, 50}, {34665, 4, 1, 58}, {34853, 3, 1, 58}})
                                 .Numbers<std::uint32_t>({58, 58})
                                 .Table({{330, 4, 1, 8}, {40965, 4, 1, 9000}});
    const VykTest::LogCapture log;
    VYKExifLocal exif;
    EXPECT_TRUE(Parse(data, exif));
    // Three pointers lead to the shared table at 58, so its tags appear under three paths. Tag 330
    // inside it stays a plain value: following it back to offset 8 would read the main table
    // again.
    EXPECT_THAT(TagsOf(exif), ElementsAre("0:330", "0:330:0:330", "0:330:0:40965", "0:330:1:330",
                                          "0:330:1:40965", "0:34665", "E:330", "E:40965", "0:34853"));
    // The interoperability pointer leads to 9000, behind the end. That is logged, and everything
    // else is kept.
    EXPECT_TRUE(log.Contains("Failed to parse SubIFD E:40965."));
    EXPECT_TRUE(log.Contains("Failed to parse SubIFD 0:34853."));  // no offset has this type

    VYKExifLocal withoutSubIfds;
    VYKStreamBuffer stream(data.data(), data.size());
    TiffParser parser(stream, withoutSubIfds);
    // The pointer tag itself is still stored, but nothing below it.
    parser.LoadSubIFDTag(false);
    EXPECT_TRUE(parser.ParseTiff());
    EXPECT_FALSE(withoutSubIfds.HasTag({0, 330, 0}));
}

TEST(TiffParser, StopsAtTooManyDirectoriesBelowOne)
{
    const VykTest::LogCapture log;
    VYKExifLocal exif;
    // The main table ends at 38 and the twelve offsets at 86, where one table serves all of them
    // and EXIF as well.
    EXPECT_TRUE(Parse(TiffBytes()
                          .Table({{330, 4, 12, 38}, {34665, 4, 1, 86}})
                          .Numbers(std::vector<std::uint32_t>(12, 86))
                          .Table({{256, 3, 1, 1}}),
                      exif));
    // Directories 0 to 9 are read and the eleventh is refused. The EXIF pointer in the same main
    // table is still followed.
    EXPECT_TRUE(exif.HasTag({0, 330, 9, 256}));
    EXPECT_FALSE(exif.HasTag({0, 330, 10}));
    EXPECT_TRUE(exif.HasTag({0, 34665, 256}));
    EXPECT_TRUE(log.Contains("Too deep recursion while parsing."));
}

TEST(TiffParser, CountsOffsetsFromTheHeader)
{
    const std::string data =
        "before" + std::string(TiffBytes().Table({{271, 2, 6, 26}, {34665, 4, 1, 8}}).Text("maker\0"s));
    VYKExifLocal exif;
    VYKStreamBuffer stream(data.data(), data.size());
    // The parser takes the current position, 6, as the header, and the offsets in the tables count
    // from there.
    ASSERT_TRUE(stream.Seek(6, VYKStream::kFromStart));
    TiffParser parser(stream, exif);
    EXPECT_TRUE(parser.ParseTiff());
    EXPECT_EQ(exif.GetTagBytesCount({0, 271}), 6u);

    // This one counts from the start of the stream.
    EXPECT_TRUE(exif.SetRawTagValue({0, 50740}, 7, {14, 0, 0, 0}));
    // The value 14 is 6 + 8, the place of the first table seen from the start of the stream. The
    // tag has to be in the store before this call, which reads the offset from it.
    EXPECT_TRUE(parser.ParseTagAsDirectory({0, 50740}));
    EXPECT_TRUE(exif.HasTag({0, 50740, 271}));
}

TEST(TiffParser, StoresOnlyTheTagsOfItsFilter)
{
    const std::string data = TiffBytes()
                                 .Table({{271, 3, 1, 1}, {256, 3, 1, 1}, {34665, 4, 1, 50}})
                                 .Table({{33434, 3, 1, 1}, {33437, 3, 1, 1}});
    const auto parse = [&](VYKExif& exif, const std::vector<VYKPropertyID>& filters) {
        VYKStreamBuffer stream(data.data(), data.size());
        TiffParser parser(stream, exif);
        return parser.SetFilters(filters) && parser.ParseTiff();
    };
    VYKExifLocal exif;
    EXPECT_TRUE(parse(exif, {{0, 34665, 33434}}));
    // The pointer to the EXIF directory is stored too, as the way to the wanted tag, while 271,
    // 256 and 33437 are dropped.
    EXPECT_THAT(TagsOf(exif), ElementsAre("0:34665", "E:33434"));
    EXPECT_TRUE(TiffParser::DoesTagPassExifFilter(exif, {0, 34665, 33434}));
    // The filter is kept in the store and names just the requested tag; the pointer was stored but
    // does not pass.
    EXPECT_FALSE(TiffParser::DoesTagPassExifFilter(exif, {0, 34665}));

    // The maker note needs the names of the camera.
    VYKExifLocal withMakerNote;
    EXPECT_TRUE(parse(withMakerNote, {{0, 34665, 37500}}));
    EXPECT_THAT(TagsOf(withMakerNote), ElementsAre("0:271", "0:34665"));

    const VykTest::LogCapture log;
    VYKExifLocal everything;
    // An empty filter is refused before parsing starts, so the store has no filter and lets tag
    // 256 pass.
    EXPECT_FALSE(parse(everything, {}));
    EXPECT_TRUE(TiffParser::DoesTagPassExifFilter(everything, {0, 256}));
    std::vector<VYKPropertyID> filters;
    EXPECT_TRUE(everything.SetRawTagValue({15, 1, 72}, 7, std::vector<signed char>(9)));  // one byte too many
    // A stored filter of the wrong size is not read, and the store then behaves as if it had none.
    EXPECT_FALSE(TiffParser::GetExifFilterFromPrivateTag(everything, filters));
    EXPECT_TRUE(TiffParser::DoesTagPassExifFilter(everything, {0, 256}));
}

TEST(TiffParser, TakesNoMoreMemoryThanTheFileIsWorth)
{
    constexpr std::uint32_t kSize = 9 * 1024 * 1024;
    std::vector<TiffField> entries;
    // All 512 entries claim the same 9 MiB. Copying each of them would take 4.5 GiB for a file of
    // little more than 9 MiB.
    for (std::uint16_t tag = 1; tag <= 512; ++tag)
        entries.emplace_back(tag, 7, kSize, 8);
    const std::string data = std::string(TiffBytes().Table(entries)) + std::string(kSize, 'x');
    const VykTest::LogCapture log;
    VYKExifLocal exif;
    EXPECT_TRUE(Parse(data, exif));
    std::uint32_t size = 0;
    EXPECT_TRUE(VYKExif_GetPropertyItemsSize(&exif, &size));
    // At least one value has to be stored, or a parser that reads nothing would meet the upper
    // bound as well.
    EXPECT_GE(size, kSize);
    EXPECT_LE(size, 2 * data.size() + 16 * 1024 * 1024);

    // A stream that can grow must not do so for an offset.
    VYKMutableStreamBuffer stream;
    // The header names the largest 32-bit offset as its first directory; a seek there could
    // enlarge this kind of stream.
    EXPECT_TRUE(stream.WriteExactly("II*\0\xFF\xFF\xFF\xFF", 8) && stream.Seek(0, VYKStream::kFromStart));
    EXPECT_FALSE(TiffParser(stream, exif).ParseTiff());
    EXPECT_EQ(stream.GetSize(), 8u);
}
