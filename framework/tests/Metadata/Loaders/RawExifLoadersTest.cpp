/*
 * Builds raw files of several cameras from lists of tags and checks what the loaders derive from
 * them, such as the type, the layout and size of the mosaic, the precision and the levels of black
 * and white. Many tests join the tags of a camera with those of a case, have MakeTiff turn them
 * into bytes and load these in a given format. Values read from the D directory are derived ones,
 * as the built files store nothing there.
 */
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Exif/TypedValues.h>
#include <Vyk/Metadata/Loaders/ExifLoader.h>
#include <Vyk/Metadata/Model/FileFormats.h>
#include <Vyk/Metadata/Query/CfaLayouts.h>
#include <Vyk/Metadata/Query/ExifQueries.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>

#include "Metadata/Exif/TagValues.h"
#include "Metadata/Loaders/ArwExifLoader.h"
#include "Metadata/Loaders/Cr2ExifLoader.h"
#include "Metadata/Loaders/MrwExifLoader.h"
#include "Metadata/Loaders/NefExifLoader.h"
#include "Metadata/Tiff/TiffBytes.h"
#include "Support/LogCapture.h"
#include "Support/RawFiles.h"

#include <gtest/gtest.h>

using namespace std::string_literals;
using VykTest::MakeJpeg;
using VykTest::MakeTiff;
using VykTest::RawTag;

namespace
{

bool Load(const std::string& file, VYKExifFormats format, Vyk::Exif& exif)
{
    VYKStreamBuffer stream(file.data(), file.size());
    return VYKExif_PartialLoad(exif.GetInternalExif(), &stream, format, LoadMakernote::Yes, nullptr);
}

/// A mosaic of 600 x 400 in the directory, with green in the first place.
std::vector<RawTag> DescribeMosaic(const std::string& directory, std::uint16_t precision)
{
    const auto path = [&](const char* tag) { return (directory + ":" + tag); };
    // In 254, 0 marks the full image, and in 262, 32803 marks a colour filter array. The cells 1,
    // 0, 2, 1 are green, red, blue, green, which is the GRBG that the tests expect.
    return {RawTag(path("254").c_str(), {0}),
            RawTag(path("256").c_str(), {600}),
            RawTag(path("257").c_str(), {400}),
            RawTag(path("258").c_str(), {precision}),
            RawTag(path("262").c_str(), {32803}),
            RawTag(path("33421").c_str(), {2, 2}),
            RawTag(path("33422").c_str(), kPropertyTypeByte, "\1\0\2\1"s)};
}

// A tag that is in both lists is kept twice. SetTags stores them in order, so the one on the right
// wins: adding a height of 100 to a mosaic of 400 rows gives 100.
std::vector<RawTag> operator+(std::vector<RawTag> tags, const std::vector<RawTag>& others)
{
    tags.insert(tags.end(), others.begin(), others.end());
    return tags;
}

}  // namespace

/// The samples lack these formats.
TEST(RawExifLoaders, DescribeTheMosaic)
{
    const VykTest::LogCapture log;
    constexpr unsigned int kRGGB = 0xB4B4B4B4;
    constexpr unsigned int kGRBG = 0xE1E1E1E1;
    // This reduced image comes before the mosaic, so a loader that took the first sub-directory
    // would report 60 x 40 instead of 600 x 400.
    const std::vector<RawTag> preview{{"0:330:0:254", {1}}, {"0:330:0:256", {60}}, {"0:330:0:257", {40}}};
    // The formats describe the mosaic in different ways. RWL uses the tags 2, 3, 9 and 10. ORF has
    // a pattern in E:41730, where the bytes 0, 1, 1, 2 after the two dimensions mean RGGB. The
    // Canon case stores only a size, so its grid and its 12 bits have to follow from the format or
    // the camera.
    const struct
    {
        VYKExifFormats format;
        const char* make;
        const char* model;
        std::vector<RawTag> tags;
        RawType type;
        unsigned int grid;
        unsigned int precision;
    } cases[] = {
        {VYK_EXIF_FORMAT_SRW, "SAMSUNG", "NX300", preview + DescribeMosaic("0:330:1", 12), kRawSamsung, kGRBG,
         12},
        {VYK_EXIF_FORMAT_NRW, "NIKON CORPORATION", "COOLPIX P7800", preview + DescribeMosaic("0:330:1", 12),
         kRawNikonNRW, kGRBG, 12},
        {VYK_EXIF_FORMAT_RWL,
         "LEICA",
         "D-LUX 6",
         {{"0:2", {600}}, {"0:3", {400}}, {"0:9", {2}}, {"0:10", {14}}},
         kRawLeica,
         kGRBG,
         14},
        {VYK_EXIF_FORMAT_TIFF_RAW,
         "Canon",
         "EOS-1D",
         {{"E:40962", {600}}, {"E:40963", {400}}},
         kRawTIFF,
         kGRBG,
         12},
        {VYK_EXIF_FORMAT_ORF,
         "OLYMPUS CORPORATION",
         "E-M1",
         {{"0:256", {600}},
          {"0:257", {400}},
          {"0:258", {12}},
          {"E:41730", kPropertyTypeUndefined, "\2\0\2\0\0\1\1\2"s}},
         kRawOlympus,
         kRGGB,
         12},
    };
    for (const auto& [format, make, model, tags, type, grid, precision] : cases)
    {
        SCOPED_TRACE(model);
        Vyk::Exif exif;
        EXPECT_TRUE(
            Load(MakeTiff(std::vector<RawTag>{{"0:271", make}, {"0:272", model}} + tags), format, exif));
        EXPECT_EQ(exif.GetValue("0:272"), Vyk::Value(model));
        EXPECT_EQ(GetRawFormatType(*exif.GetInternalExif()), type);
        EXPECT_EQ(exif.GetValue("D:11"), Vyk::Value(grid));
        EXPECT_EQ(exif.GetValue("D:13"), Vyk::Value(precision));
        EXPECT_EQ(exif.GetValue("D:63"), Vyk::Value(600u));
        EXPECT_EQ(exif.GetValue("D:64"), Vyk::Value(400u));
        EXPECT_EQ(exif.GetValue("D:68"), Vyk::Value(2u));
    }
}

TEST(RawExifLoaders, AcceptTheSignaturesOfOlympus)
{
    const VykTest::LogCapture log;
    for (const char* signature : {"IIRO", "IIRS"})
    {
        std::string file =
            MakeTiff({{"0:271", "OLYMPUS CORPORATION"}, {"0:272", "E-M1"}, {"E:34855", {200}}});
        // Four bytes replace four, so the offsets in the file stay right.
        file.replace(0, 4, signature);
        Vyk::Exif exif;
        EXPECT_TRUE(Load(file, VYK_EXIF_FORMAT_ORF, exif)) << signature;
        EXPECT_EQ(exif.GetValue("E:34855"), Vyk::Value(200u));
    }
}

TEST(RawExifLoaders, TakeThePrecisionOfOlympusFilesFromTheMakerNote)
{
    const VykTest::LogCapture log;
    // A directory at 30, which tells that 12 bits are valid.
    const std::string note = "OLYMPUS\0II\3\0"s + "\1\0\x40\x20\4\0\1\0\0\0\x1E\0\0\0\0\0\0\0"s +
                             "\1\0\x11\6\3\0\2\0\0\0\x0C\0\0\0\0\0\0\0"s;
    // The header of the note takes 12 bytes and its first directory 2 + 12 + 4 = 18, so the second
    // one starts at 30, counted from the start of the note. Its value of 12 has to win over the 16
    // in the tag 258.
    Vyk::Exif exif;
    EXPECT_TRUE(Load(MakeTiff({{"0:271", "OLYMPUS CORPORATION"},
                               {"0:272", "E-M1"},
                               {"0:258", {16}},
                               {"E:37500", kPropertyTypeUndefined, note}}),
                     VYK_EXIF_FORMAT_ORF, exif));
    EXPECT_EQ(exif.GetValue("D:13"), Vyk::Value(12u));
}

/// The samples lack these forms too.
TEST(RawExifLoaders, FindTheLevelsOfTheShot)
{
    using VykTest::TiffBytes;
    const VykTest::LogCapture log;
    const auto withNote = [](const std::string& note) {
        return DescribeMosaic("0:330:1", 12) +
               std::vector<RawTag>{{"0:330:0:254", {1}}, {"E:37500", kPropertyTypeUndefined, note}};
    };
    const std::string nikon = "Nikon\0\2\x10\0\0"s;
    // Offsets count from the TIFF header inside the note, not from the ten bytes before it: 8 for
    // that header and 2 + 2 * 12 + 4 for the table give 38, and four rationals of 8 bytes lead to
    // 70. The first two rationals, 2 and 4, are for red and blue. The black level of 800 is
    // expected as 200.
    const std::string nef = TiffBytes(false)
                                .Table({{12, kPropertyTypeRational, 4, 38}, {61, kPropertyTypeShort, 4, 70}})
                                .Numbers<std::uint32_t>({2, 1, 4, 1, 1, 1, 1, 1})
                                .Numbers<std::uint16_t>({800, 800, 800, 800});
    const std::string nrw =
        TiffBytes()
            .Table({{20, kPropertyTypeUndefined, 72, 26}})
            .Text("NRW 0104")
            .Numbers<std::uint32_t>({0, 0, 0, 0, 0, 0, 200, 0, 0, 0, 0, 0, 256, 256, 256, 512});
    // The key, and the levels of white and of black that it was added to. There is no header.
    const std::string srw =
        TiffBytes(false)
            .Table({{40992, kPropertyTypeLong, 4, 42},
                    {40993, kPropertyTypeLong, 4, 58},
                    {41000, kPropertyTypeSLong, 4, 74}})
            .Numbers<std::uint32_t>({305, 72, 737, 456, 2505, 1272, 1937, 4656, 505, 272, 937, 656});
    // The three black levels have to fill the four places of the result. The white levels give 256
    // / 512 = 0.5 for red and 256 / 1024 = 0.25 for blue. The cut at 8 removes the TIFF header, so
    // that the table directly follows the name in the note.
    const std::vector<RawTag> rwl{
        {"0:28", {200}},
        {"0:29", {200}},
        {"0:30", {200}},
        {"0:36", {512}},
        {"0:37", {256}},
        {"0:38", {1024}},
        {"E:37500", kPropertyTypeUndefined,
         "LEICA CAMERA AG\0\0\0"s +
             std::string(TiffBytes().Table({{3, kPropertyTypeShort, 1, 1}})).substr(8)}};
    // For SAMSUNG, the key is subtracted first: red has 2505 - 305 = 2200 for white and 505 - 305
    // = 200 for black, which leaves 2000. Green leaves 1200 - 200 = 1000 and blue 4200 - 200 =
    // 4000, so the ratio is 2 : 1 : 4 as in the other cases. The offsets of this note start at 42,
    // right after its table, because they do not count the removed header.
    const std::tuple<VYKExifFormats, const char*, const char*, std::vector<RawTag>> cases[] = {
        {VYK_EXIF_FORMAT_NEF, "NIKON CORPORATION", "NIKON Z 6", withNote(nikon + nef)},
        {VYK_EXIF_FORMAT_NRW, "NIKON CORPORATION", "COOLPIX P1000", withNote(nikon + nrw)},
        {VYK_EXIF_FORMAT_SRW, "SAMSUNG", "NX1", withNote(srw.substr(8))},
        {VYK_EXIF_FORMAT_RWL, "LEICA CAMERA AG", "D-Lux 7", rwl},
    };
    for (const auto& [format, make, model, tags] : cases)
    {
        SCOPED_TRACE(model);
        Vyk::Exif exif;
        EXPECT_TRUE(
            Load(MakeTiff(std::vector<RawTag>{{"0:271", make}, {"0:272", model}} + tags), format, exif));
        const VYKExif& store = *exif.GetInternalExif();
        // The result is green divided by each colour, so 2 : 1 : 4 becomes 0.5, 1 and 0.25. Floats
        // hold these exactly and can be compared for equality.
        EXPECT_EQ(Vyk::ReadTagValues<float>(store, {9, 20}), (std::vector{0.5F, 1.0F, 0.25F}));
        EXPECT_EQ(Vyk::ReadTagValues<int>(store, {9, 47}), std::vector(4, 200));
    }
}

TEST(RawExifLoaders, TellTheCompressionOfSonyFiles)
{
    const VykTest::LogCapture log;
    // In the third case, 60000 bytes for 600 x 100 samples make one byte each, and 14 bits are
    // expected although the tag 258 says 12. The height is only 100 because 600 * 400 = 240000
    // would not fit into the 16 bits of a number in RawTag.
    const struct
    {
        std::vector<RawTag> tags;
        RawType type;
        unsigned int precision;
    } cases[] = {
        {{}, kRawSony, 12},
        {{{"0:330:0:28672", {2}}}, kRawSonyCRaw, 12},
        {{{"0:330:0:279", {600 * 100}}, {"0:330:0:257", {100}}}, kRawSony, 14},  // a byte for each sample
        {{{"0:330:0:262", {6}}}, kRawSonySRaw, 12},
    };
    for (const auto& [tags, type, precision] : cases)
    {
        SCOPED_TRACE(type);
        const std::vector<RawTag> camera{{"0:271", "SONY"}, {"0:272", "ILCE-7M3"}};
        Vyk::Exif exif;
        EXPECT_TRUE(Load(MakeTiff(camera + DescribeMosaic("0:330:0", 12) + tags), VYK_EXIF_FORMAT_ARW, exif));
        EXPECT_EQ(GetRawFormatType(*exif.GetInternalExif()), type);
        EXPECT_EQ(VYKExifLoader_ARW::GetRawPrecision(*exif.GetInternalExif()), precision);
    }
}

TEST(RawExifLoaders, ReadThePrecisionOfCanonFilesFromTheirData)
{
    const VykTest::LogCapture log;
    // Directories 1 and 2 need a tag, as MakeTiff stops at the first missing number and would not
    // write directory 3. The offset must stay the last entry, because it is filled in through
    // back().
    std::vector<RawTag> tags{{"0:271", "Canon"}, {"0:272", "Canon EOS 7D"},
                             {"1:256", {1}},     {"2:256", {1}},
                             {"3:50656", {1}},   {"3:273", kPropertyTypeLong, "\0\0\0\0"s}};
    // The file is built once to learn its length, which is where the appended data will start. Its
    // length stays the same in the second build, since four bytes replace four.
    const auto offset = static_cast<std::uint32_t>(MakeTiff(tags).size());
    tags.back().bytes.assign(reinterpret_cast<const char*>(&offset), sizeof(offset));
    // The start of a JPEG image, a table segment of length 4 that has to be skipped, and a
    // lossless frame, where the byte after the length, 0E, is the precision of 14.
    const std::string data = "\xFF\xD8\xFF\xC4\0\4\0\0\xFF\xC3\0\x0B\x0E"s;
    Vyk::Exif exif;
    EXPECT_TRUE(Load(MakeTiff(tags) + data, VYK_EXIF_FORMAT_CR2, exif));
    EXPECT_EQ(exif.GetValue("D:13"), Vyk::Value(14u));
    // The image of this camera starts in the second row of the cell.
    EXPECT_EQ(exif.GetValue("D:11"), Vyk::Value(0xC9C9C9C9u));

    // Now the offset points to the end of the file. Loading still succeeds and just leaves the
    // precision out.
    Vyk::Exif withoutData;
    EXPECT_TRUE(Load(MakeTiff(tags), VYK_EXIF_FORMAT_CR2, withoutData));
    EXPECT_FALSE(withoutData.GetValue("D:13").IsValid());
}

TEST(RawExifLoaders, KnowReducedRawImages)
{
    const VykTest::LogCapture log;
    VYKExifLocal canon;
    EXPECT_FALSE(IsCR2SRawImage(canon));
    VykTest::SetTags(canon, {{"M:1:0", {98}}, {"M:1:46", {2}}});
    EXPECT_TRUE(IsCR2SRawImage(canon));
    VykTest::SetTags(canon, {{"M:1:46", {0}}});
    EXPECT_FALSE(IsCR2SRawImage(canon));

    VYKExifLocal nikon;
    EXPECT_FALSE(NEF::GetNefCompression(nikon));
    // The 8 is at byte 10, behind eight characters and two zeros. It counts only until M:147 is
    // set: from then on that tag decides, and its value of 11 gives no result instead of the 8
    // again.
    VykTest::SetTags(nikon, {{"M:81", kPropertyTypeUndefined, "01000400\0\0\x08\0"s}});
    EXPECT_EQ(NEF::GetNefCompression(nikon), 8);
    VykTest::SetTags(nikon, {{"M:147", {3}}});
    EXPECT_EQ(NEF::GetNefCompression(nikon), 3);
    VykTest::SetTags(nikon, {{"M:147", {11}}});
    EXPECT_FALSE(NEF::GetNefCompression(nikon));
}

TEST(RawExifLoaders, CorrectTheByteOrderOfColourPatterns)
{
    const VykTest::LogCapture log;
    // 0x200 is 2 with its bytes swapped, so it is corrected. Neither 6 x 6 nor 0x300 x 0x200,
    // which would be 3 x 2, becomes 2 x 2, so both give nothing.
    const std::pair<std::vector<std::uint16_t>, std::optional<std::pair<int, int>>> cases[] = {
        {{2, 2}, {{2, 2}}},
        {{0x200, 0x200}, {{2, 2}}},
        {{6, 6}, std::nullopt},
        {{0x300, 0x200}, std::nullopt}};
    for (const auto& [stored, expected] : cases)
    {
        VYKExifLocal exif;
        VykTest::SetTags(exif, {{"0:330:1:33421", {stored[0], stored[1]}}});
        EXPECT_EQ(NEF::GetCFAPatternDim(exif, {0, 330, 1}), expected) << stored[0];
    }
}

TEST(RawExifLoaders, ReadTheTwoTagListsOfFujifilm)
{
    const VykTest::LogCapture log;
    const std::string jpeg =
        MakeJpeg(MakeTiff({{"0:271", "FUJIFILM"}, {"0:272", "X-T3"}, {"E:34855", {320}}}));
    const std::string pattern = "\1\0\2\1\2\0\2\1\1\0\1\1\0\1\1\2\1\1\1\2\0\1\0\2\0\1\1\2\1\1\2\1\1\0\1\1"s;
    // One record with the tag 0x131 and 36 bytes, a cell of 6 x 6. The high bytes come first here.
    const std::string records = "\0\0\0\1\x01\x31\0\x24"s + pattern;
    const std::string mosaic = VykTest::TiffBytes()
                                   .Table({{61440, kPropertyTypeIfd, 1, 26}})
                                   .Table({{61441, kPropertyTypeShort, 1, 6384},
                                           {61442, kPropertyTypeShort, 1, 4182},
                                           {61443, kPropertyTypeShort, 1, 14}});
    std::string file = VykTest::MakeRaf(jpeg, records, mosaic);
    Vyk::Exif exif;
    EXPECT_TRUE(Load(file, VYK_EXIF_FORMAT_RAF, exif));
    EXPECT_EQ(exif.GetValue("E:34855"), Vyk::Value(320u));
    EXPECT_EQ(exif.GetValue("D:6"), Vyk::Value(static_cast<unsigned int>(kRawFujiXTrans)));
    EXPECT_EQ(exif.GetValue("D:13"), Vyk::Value(14u));
    EXPECT_EQ(exif.GetValue("D:63"), Vyk::Value(6384u));
    EXPECT_EQ(exif.GetValue("D:64"), Vyk::Value(4182u));
    Vyk::XtransLayout layout{};
    EXPECT_TRUE(GetXtransLayout(*exif.GetInternalExif(), layout));

    file[17] = '9';
    EXPECT_FALSE(Load(file, VYK_EXIF_FORMAT_RAF, exif));
    EXPECT_TRUE(log.Contains("The file version is not supported."));
}

TEST(RawExifLoaders, KnowWhereCamerasTellAnotherLayout)
{
    const VykTest::LogCapture log;
    constexpr unsigned int kRGGB = 0xB4B4B4B4;
    constexpr unsigned int kGBRG = 0xC9C9C9C9;
    constexpr unsigned int kBGGR = 0x36363636;
    // The layout 3 means BGGR only for this model at this height. At another height, or for the
    // other model, it means GBRG, and the layout 1 stays RGGB.
    const struct
    {
        const char* model;
        std::uint16_t height;
        std::uint16_t layout;
        unsigned int grid;
    } cases[] = {{"DC-LX100M2", 3568, 3, kBGGR},
                 {"DC-LX100M2", 3568, 1, kRGGB},
                 {"DC-LX100M2", 2712, 3, kGBRG},
                 {"DC-GX9", 3568, 3, kGBRG}};
    for (const auto& [model, height, layout, grid] : cases)
    {
        SCOPED_TRACE(model);
        Vyk::Exif exif;
        EXPECT_TRUE(Load(MakeTiff({{"0:271", "Panasonic"},
                                   {"0:272", model},
                                   {"0:2", {4816}},
                                   {"0:3", {height}},
                                   {"0:9", {layout}},
                                   {"0:10", {12}}}),
                         VYK_EXIF_FORMAT_RW2, exif));
        EXPECT_EQ(exif.GetValue("D:11"), Vyk::Value(grid));
    }

    const std::string mosaic = VykTest::TiffBytes()
                                   .Table({{61440, kPropertyTypeIfd, 1, 26}})
                                   .Table({{61441, kPropertyTypeShort, 1, 11808},
                                           {61442, kPropertyTypeShort, 1, 8754},
                                           {61443, kPropertyTypeShort, 1, 16}});
    // The list of records is empty, so no pattern is stored and the layout has to follow from the
    // camera. The names come with and without a space after GFX.
    for (const char* model : {"GFX 100", "GFX100S", "GFX100 II", "GFX 50S"})
    {
        const std::string jpeg = MakeJpeg(MakeTiff({{"0:271", "FUJIFILM"}, {"0:272", model}}));
        Vyk::Exif exif;
        EXPECT_TRUE(Load(VykTest::MakeRaf(jpeg, "\0\0\0\0"s, mosaic), VYK_EXIF_FORMAT_RAF, exif));
        EXPECT_EQ(exif.GetValue("D:11"), Vyk::Value(kRGGB)) << model;
    }
}

// A new loader has no offset to tell yet. It throws instead of returning a number that could be
// taken for a position.
TEST(RawExifLoaders, KnowTheOffsetOfMinoltaExifOnlyAfterLoading)
{
    EXPECT_THROW(VYKExifLoader_MRW().GetExifOffset(), std::runtime_error);
}
