/*
 * Checks how the maker notes of one brand are turned into lens, distance, white balance, black
 * level and exposure tags, and how notes are found, moved and written again. Small helpers build
 * the input tags, mostly arrays of 16-bit numbers in which the position of a number decides its
 * meaning. The first five tests compare one resulting tag per row through ExpectProcessedTags. The
 * others set up a VYKExifLocal store themselves, create a codec over it and then decode, query or
 * re-encode. The last one needs a sample file.
 */
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Loaders/ExifLoader.h>
#include <Vyk/Metadata/Model/TagValue.h>

#include "Metadata/MakerNotes/CanonMakerNote.h"
#include "Metadata/MakerNotes/ProcessedTags.h"
#include "Metadata/Tiff/TiffBytes.h"
#include "Support/LogCapture.h"
#include "Support/Samples.h"

#include <gtest/gtest.h>

using VykTest::BytesAt;
using VykTest::Longs;
using VykTest::RawTag;
using namespace std::string_literals;

namespace
{

/// An array of 16-bit numbers that is 0 but for some elements.
RawTag Words(const char* path, std::size_t count, const std::vector<std::pair<std::size_t, int>>& elements)
{
    std::vector<std::uint16_t> words(count);
    // The index must be below count, as nothing checks it here. The cast wraps negative numbers,
    // so -1 is stored as 65535.
    for (const auto& [index, word] : elements)
        words[index] = static_cast<std::uint16_t>(word);
    // The byte count is passed along because the many zero bytes would end a C string. The bytes
    // are in the order of the machine that runs the test.
    return {path,
            kPropertyTypeShort,
            {reinterpret_cast<const char*>(words.data()), count * sizeof(std::uint16_t)}};
}

RawTag Iso(std::uint32_t speed) { return Longs("D:53", kPropertyTypeLong, {speed}); }

/// A lens from 70 to 200 mm with an identifier.
RawTag Settings(int shortest, int longest, int id)
{
    // The array holds the longest focal length before the shortest, the reverse of the parameters.
    // Element 25 is the number of units per millimetre, so with 1 the lengths are plain
    // millimetres.
    return Words("M:1", 46, {{22, id}, {23, longest}, {24, shortest}, {25, 1}});
}

}  // namespace

TEST(CanonMakerNote, DescribesTheLens)
{
    const RawTag zoomName("E:42036", "EF 70-200mm f/2.8L");
    // The aperture comes from the name or the identifier, the range from the settings. A range of
    // 140 to 400 is twice that of the named lens, so f/2.8 becomes f/5.6. An unknown identifier
    // such as 65535 still gives the range, with apertures of 0/10. If the identifier is 0, the two
    // bytes in M:13 replace it, high byte first: 0x102F = 4143.
    VykTest::ExpectProcessedTags({
        {"Canon", Canon5DMkII, {Settings(70, 200, 165), zoomName}, "D:22", "700/10 2000/10 28/10 28/10"},
        {"Canon", Canon5DMkII, {Settings(70, 200, 165), zoomName}, "D:51", "165"},
        {"Canon", Canon5DMkII, {Settings(70, 200, 165), zoomName}, "D:52", "EF 70-200mm f/2.8L"},
        // a teleconverter that only the recorded range tells
        {"Canon", Canon5DMkII, {Settings(140, 400, 165), zoomName}, "D:22", "1400/10 4000/10 56/10 56/10"},
        // nothing but the number
        {"Canon", Canon5DMkII, {Settings(50, 50, 1)}, "D:22", "500/10 500/10 18/10 18/10"},
        {"Canon", Canon5DMkII, {Settings(7, 20, 65535)}, "D:22", "70/10 200/10 0/10 0/10"},
        {"Canon", Canon5D, {Settings(50, 50, 0), BytesAt("M:13", 151, "\x10\x2F"s)}, "D:51", "4143"},
        {"Canon", Canon550D, {Settings(70, 200, 165), zoomName}, "D:52", ""},
    });
}

TEST(CanonMakerNote, FindsTheDistanceWhereTheCameraKeepsIt)
{
    const RawTag noDistance = Words("M:4", 34, {});
    // The places are tried in order: element 19 of M:4, then element 20 of M:147, then the bytes
    // at 140 of M:13. The row with both of the later ones shows that M:147 wins, with 7/100 over
    // 0x0102 = 258, that is 258/100.
    VykTest::ExpectProcessedTags({
        {"Canon", Canon5DMkIII, {Words("M:4", 34, {{19, 250}})}, "D:23", "250/100"},
        {"Canon", Canon5DMkIII, {noDistance, BytesAt("M:13", 140, "\1\2"s)}, "D:23", "258/100"},
        {"Canon", Canon5DMkIII, {noDistance, Words("M:147", 30, {{20, 7}})}, "D:23", "7/100"},
        {"Canon",
         Canon5DMkIII,
         {noDistance, BytesAt("M:13", 140, "\1\2"s), Words("M:147", 30, {{20, 7}})},
         "D:23",
         "7/100"},
        {"Canon", Canon5DMkIII, {noDistance}, "D:23", ""},
    });
}

TEST(CanonMakerNote, FindsTheWhiteBalanceWhereTheCameraKeepsIt)
{
    const RawTag raw = Longs("D:6", kPropertyTypeLong, {20});
    const RawTag cloudy = Words("M:4", 34, {{7, 2}});
    const char* const scales = "500000/1000000 1000000/1000000 666667/1000000";
    // Four levels in a row, the middle two being the reference. The scales are 1000 / 2000 = 0.5,
    // 1000 / 1000 = 1 and 1000 / 1500 = 0.666667, which all the layouts below must reproduce.
    const auto levels = [](std::size_t start) {
        return std::vector<std::pair<std::size_t, int>>{
            {start, 2000}, {start + 1, 1000}, {start + 2, 1000}, {start + 3, 1500}};
    };
    // The length of M:16385 tells its layout: with 1273 elements the levels start at 63, while
    // 1274 elements with the same levels give nothing. In M:41 the levels stand in every second
    // element and begin with a reference level. The M:169 of the oldest layout has three levels
    // instead of four. The last row takes a colour temperature from M:160 in place of scales.
    VykTest::ExpectProcessedTags({
        {"Canon", Canon7D, {cloudy}, "D:19", "2"},
        {"Canon", Canon7D, {Words("M:4", 34, {{7, 13}})}, "D:19", ""},
        {"Canon", Canon7D, {raw, cloudy, Words("M:16385", 1273, levels(63))}, "D:20", scales},
        {"Canon", Canon7D, {raw, cloudy, Words("M:16385", 1274, levels(63))}, "D:20", ""},
        {"Canon", CanonG10, {raw, cloudy, Words("M:16385", 100, levels(71))}, "D:20", scales},
        {"Canon", Canon10D, {raw, cloudy, Words("M:169", 82, levels(13))}, "D:20", scales},
        {"Canon",
         CanonG9,
         {raw, cloudy, Words("M:41", 200, {{36, 1000}, {38, 2000}, {40, 1500}, {42, 1000}})},
         "D:20",
         scales},
        {"Canon",
         Canon1Ds,
         {raw, cloudy, Words("M:169", 80, {{48, 2000}, {49, 1000}, {50, 1500}})},
         "D:20",
         scales},
        {"Canon",
         Canon1Ds,
         {raw, Words("M:4", 34, {{7, 9}}), Words("M:160", 14, {{9, 5200}})},
         "D:21",
         "5200"},
    });
}

TEST(CanonMakerNote, KnowsTheBlackLevels)
{
    // The four levels at 276 come out as 511 512 514 513, with the last two swapped. They are all
    // different so that a wrong order shows.
    const RawTag colorData =
        Words("M:16385", 1316, {{0, 10}, {276, 511}, {277, 512}, {278, 513}, {279, 514}});
    // The tags of a DNG file whose white level, 60000, uses the full 16 bits. A black level of 128
    // still belongs to 12-bit data and is scaled by 16 to 2048. Levels of 4096 and 2048 fit
    // already, so D:47 stays empty, even though colorData alone would give the last camera its own
    // levels.
    const auto stretched = [&](std::uint16_t black) {
        return std::vector<RawTag>{Iso(100),
                                   colorData,
                                   {"0:254", {0}},
                                   {"0:256", {60}},
                                   {"0:257", {40}},
                                   {"0:258", {16}},
                                   {"0:262", {32803}},
                                   {"0:50706", {1}},
                                   {"0:50714", {black}},
                                   {"0:50717", {60000}}};
    };
    VykTest::ExpectProcessedTags({
        {"Canon", Canon50D, {Iso(1600)}, "D:47", "1025 1025 1025 1025"},
        {"Canon", Canon50D, {Iso(12800)}, "D:47", "1017 1017 1017 1017"},
        {"Canon", Canon80D, {Iso(100), colorData}, "D:47", "511 512 514 513"},
        {"Canon", Canon80D, {Iso(100)}, "D:47", ""},
        {"Canon", Canon20D, stretched(128), "D:47", "2048 2048 2048 2048"},
        {"Canon", Canon50D, stretched(4096), "D:47", ""},
        {"Canon", Canon80D, stretched(2048), "D:47", ""},
    });
}

TEST(CanonMakerNote, TellsTheSettingsOfThePicture)
{
    const auto numbers = [](const char* path, const std::vector<std::uint32_t>& values) {
        return Longs(path, kPropertyTypeLong, values);
    };
    // The first number is the size of the array in bytes: four numbers of four bytes make 16.
    const RawTag one = numbers("M:16417", {16, 0, 0, 0});
    // D:48 starts with a 0, followed by pairs of an index and a value: 1, 2, 3 become 0 1, 1 2, 2
    // 3. M:16421 can add the pairs 5 1 and 6 3, but adds none for 3 and 0. The edges in M:224 are
    // the last pixels inside the picture, so the far margins are 4546 - 1 - 4543 = 2 and 6888 - 1
    // - 6879 = 8.
    VykTest::ExpectProcessedTags({
        {"Canon", Canon80D, {numbers("M:16408", {24, 0, 0, 0, 0, 2})}, "D:45", "3"},
        {"Canon", Canon80D, {numbers("M:16408", {24, 0, 0, 0, 0, 7})}, "D:45", "0"},
        {"Canon", Canon90D, {numbers("M:16408", {24, 0, 0, 0, 0, 2})}, "D:45", ""},
        {"Canon", CanonG5X, {Words("M:46", 10, {{9, 1}})}, "D:45", "2"},
        {"Canon", CanonG1XMkII, {BytesAt("M:13", 88, "\0\0\0\0"s)}, "D:45", "1"},
        {"Canon", CanonG1XMkII, {Words("M:1", 46, {{15, -1}})}, "D:46", "1"},
        {"Canon", Canon80D, {Words("M:160", 14, {{2, 5}})}, "D:46", "5"},
        {"Canon", Canon5DMkIV, {numbers("M:16417", {16, 1, 2, 3})}, "D:48", "0 0 1 1 2 2 3"},
        {"Canon",
         Canon5DMkIV,
         {numbers("M:16417", {16, 1, 2, 3})},
         "D:20",
         "1000000/1000000 1000000/1000000 1000000/1000000"},
        {"Canon", Canon5DMkIV, {one, numbers("M:16421", {12, 1, 3})}, "D:48", "0 0 0 1 0 2 0 5 1 6 3"},
        {"Canon", Canon5DMkIV, {one, numbers("M:16421", {12, 3, 0})}, "D:48", "0 0 0 1 0 2 0"},
        {"Canon",
         Canon80D,
         {Words("M:224", 17, {{1, 6888}, {2, 4546}, {5, 168}, {6, 56}, {7, 6879}, {8, 4543}})},
         "D:57",
         "56 168 2 8"},
        {"Canon", CanonG9, {Words("M:4", 34, {{27, 1}})}, "0:274", "6"},
    });
}

TEST(CanonMakerNote, FillsWhatExifLacks)
{
    struct Case
    {
        std::vector<RawTag> tags;
        const char* path;
        Vyk::Value value;
    };
    // Exposure numbers count in steps of 1/32. Element 2 gives a speed of 100 * 2^(160/32 - 5) =
    // 100, element 4 an f-number of 2^(128/32/2) = 4 and element 5 a time of 2^-(96/32) = 0.125 s.
    const RawTag shot = Words("M:4", 34, {{2, 160}, {4, 128}, {5, 96}, {7, 3}});
    const RawTag focalLength = Longs("E:37386", kPropertyTypeRational, {105, 1});
    // A speed in Exif comes first, except 65535, the largest number the tag can hold. Element 1 of
    // M:4 is a signed correction: 32 doubles 100 to 200, and 65520, which is -16, gives 100 *
    // 2^-0.5 = 71. The last row divides 227 by the 32 units per millimetre to get 7.09375.
    const Case cases[] = {
        {{shot, focalLength}, "E:34855", 100u},
        {{shot, focalLength, {"E:34855", {400}}}, "D:53", 400u},
        {{shot, focalLength, {"E:34855", {65535}}}, "D:53", 100u},
        {{Words("M:4", 34, {{1, 32}, {2, 160}}), focalLength}, "D:53", 200u},
        {{Words("M:4", 34, {{1, 65520}, {2, 160}}), focalLength}, "D:53", 71u},
        {{shot, focalLength}, "E:33437", 4.0},
        {{shot, focalLength}, "E:33434", 0.125},
        {{shot, focalLength}, "E:41987", 1u},
        {{shot, focalLength, Settings(70, 200, 504)}, "E:37386", 70.0},
        {{shot, Words("M:2", 4, {{1, 227}}), Words("M:1", 46, {{25, 32}})}, "E:37386", 7.09375},
    };
    for (const Case& test : cases)
    {
        // The tags stand in the store already, as those of the oldest raw files.
        const VykTest::LogCapture log;
        VYKExifLocal exif;
        VykTest::SetTags(exif, test.tags);
        EXPECT_TRUE(VYKMakerNoteCodec_Canon(Canon5D, exif).Decode(nullptr, nullptr));
        EXPECT_DOUBLE_EQ(exif.GetTagValue(VYKPropertyID(std::string(test.path))).AsDouble(),
                         test.value.AsDouble())
            << test.path;
    }
}

TEST(CanonMakerNote, FindsValuesOfANoteThatMoved)
{
    // The first array begins with its size. Its offset says 1000, and there are two bytes in front of it.
    const std::string note =
        std::string(VykTest::TiffBytes()
                        .Table({{1, kPropertyTypeShort, 3, 1000}, {6, kPropertyTypeAscii, 6, 1006}})
                        .Text("\0\0"s)
                        .Numbers<std::uint16_t>({6, 7, 8})
                        .Text("image\0"s))
            .substr(8);
    // After the directory of 2 + 2 * 12 + 4 = 30 bytes and the two extra bytes, the array lies at
    // 32. At 968 the offset is right, as 968 + 32 = 1000. At 5000 the note has moved, and the
    // array has to be recognized by its first element, 6, the size of three 16-bit numbers.
    for (const unsigned int place : {5000U, 968U})
    {
        VYKExifLocal exif;
        ASSERT_TRUE(exif.SetRawTagValue(Vyk::kMakerNoteDirectory, 7, {note.begin(), note.end()}) &&
                    exif.SetTagValue({15, 1, 5}, place) && exif.SetTagValue({0, 34665, 37386}, 50));
        EXPECT_TRUE(VYKMakerNoteCodec_Canon(Canon5D, exif).Decode(nullptr, nullptr));
        EXPECT_STREQ(exif.GetTagValue(Vyk::kMakerNoteDirectory + 6).AsCStr(), "image");
        EXPECT_EQ(exif.GetTagValue(Vyk::kMakerNoteDirectory + 1 + 2), Vyk::Value(8u));
    }
}

TEST(CanonMakerNote, OfVideoCamerasCountsFromItsPlace)
{
    // There are no camera settings. Unused entries have a size, but no offset.
    using Entries = std::vector<TiffField>;
    // Two entries with offset 0 outnumber the single real one, so a place worked out from what
    // most entries say would be wrong.
    const Entries unused(2, {5, kPropertyTypeShort, 6, 0});
    const struct
    {
        const char* name;
        Entries entries;
        const char* gap;
        std::uint32_t offset;
    } cases[] = {{"There is a gap in front of the first value.", {}, "unused bytes", 1030},
                 {"Another program has moved it.", {}, "", 5018},
                 {"Most entries are unused.", unused, "unused bytes", 1054},
                 {"It has moved, and most entries are unused.", unused, "", 5042}};
    // The row is copied, which allows push_back although cases is const. One entry makes a
    // directory of 18 bytes and three make 42. With the gap of 12 bytes and the note at 1000, the
    // text lies at 1030 or 1054. The moved notes have no gap, and their offsets are 4000 too high:
    // 5018 and 5042.
    for (auto [name, entries, gap, offset] : cases)
    {
        SCOPED_TRACE(name);
        entries.push_back({6, kPropertyTypeAscii, 6, offset});
        const std::string note =
            std::string(VykTest::TiffBytes().Table(entries).Text(gap + "image\0"s)).substr(8);
        VYKExifLocal exif;
        ASSERT_TRUE(exif.SetRawTagValue(Vyk::kMakerNoteDirectory, 7, {note.begin(), note.end()}) &&
                    exif.SetTagValue({15, 1, 5}, 1000U));
        EXPECT_TRUE(VYKMakerNoteCodec_Canon(UnidentifiedCanon, exif).Decode(nullptr, nullptr));
        EXPECT_EQ(exif.GetTagValue(Vyk::kMakerNoteDirectory + 6), Vyk::Value("image"));
    }
}

TEST(CanonMakerNote, TellsFacts)
{
    VYKExifLocal exif;
    VykTest::SetTags(exif, {Longs("M:12", kPropertyTypeLong, {1234}), Words("M:1", 46, {{20, 8}}),
                            Longs("M:53", kPropertyTypeLong, {16, static_cast<std::uint32_t>(-330), 5, 0})});
    // These queries work on the tags in the store, without a call of Decode before them. The
    // serial number is padded with zeros to ten digits, and 330 minutes are split into 5 hours and
    // 30 minutes.
    const VYKMakerNoteCodec_Canon codec(Canon5D, exif);
    EXPECT_EQ(codec.GetSerialNumber(), "0000001234");
    EXPECT_EQ(codec.GetExposureProgram(), Vyk::Metadata::ExposureProgram::FlexiblePriorityAE);
    EXPECT_EQ(codec.GetTimezone(), (Vyk::Metadata::DateTime::TimeZoneOffset{1, 5, 30}));
    // The same codec must see the new tags, so it may not keep an earlier answer. The 60 minutes
    // are not used here, because 32766 in the third element rules out a time zone.
    VykTest::SetTags(exif, {Longs("M:53", kPropertyTypeLong, {16, 60, 32766, 0})});
    EXPECT_EQ(codec.GetTimezone(), std::nullopt);
}

TEST(CanonMakerNote, FitsIntoAJpegFile)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    const VykTest::LogCapture log;
    VYKExifLocal exif;
    ASSERT_TRUE(VYKExif_Load(&exif, VykTest::Sample("cr2/canon-eos-5d-head.CR2").c_str()));
    // A JPEG segment states its length in 16 bits, so this note could not be stored as it is. The
    // check makes sure that the sample really poses the problem.
    EXPECT_GT(exif.GetTagBytesCount(Vyk::kMakerNoteDirectory), 65536U);
    VYKMakerNoteCodec_Canon codec(Canon5D, exif);
    VykTest::SetTags(exif, {Longs("M:182", kPropertyTypeLong, {20, 2, 9000, 1536, 1024, 100000})});
    // This has to come before Reencode, since it takes the large tags out of the store. The new
    // note must then stay well below the limit.
    EXPECT_TRUE(codec.PrepareForJPEGSave(exif));
    EXPECT_FALSE(exif.HasTag(Vyk::kMakerNoteDirectory + 182));  // where the camera's preview lay
    const std::vector<signed char> note = VYKMakerNoteCodec_Common::Reencode(codec);
    EXPECT_LT(note.size(), 10000U);

    VYKExifLocal decoded;
    ASSERT_TRUE(decoded.SetRawTagValue(Vyk::kMakerNoteDirectory, kPropertyTypeUndefined, note) &&
                decoded.SetTagValue({0, 34665, 37386}, 50));
    EXPECT_TRUE(VYKMakerNoteCodec_Canon(Canon5D, decoded).Decode(nullptr, nullptr));
    // A text tag shows that the values kept are still found at their new offsets in the shortened
    // note.
    EXPECT_EQ(decoded.GetTagValue(Vyk::kMakerNoteDirectory + 7),
              exif.GetTagValue(Vyk::kMakerNoteDirectory + 7));
}
