/*
 * Feeds small files built in memory to the DNG loader and checks the tags that it derives from
 * them. Load puts the tags of a case behind basic ones for a 60 by 40 mosaic, runs the partial
 * load and hands back the metadata, which the tests ask for single keys. Tests of private data
 * build their blocks with Entry. Two tests drive the loader object itself, to read what it keeps
 * or to load a complete image, and the white balance test needs no file at all.
 */
#include <Vyk/Foundation/Values/ByteArray.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Metadata/DNG/DngCameraProfiles.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Loaders/ExifLoader.h>
#include <Vyk/Metadata/Model/FileFormats.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/ExifQueries.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>
#include <Vyk/Platform/DngCameraProfile.h>

#include "Metadata/Exif/TagValues.h"
#include "Metadata/Loaders/DngExifLoader.h"
#include "Metadata/MakerNotes/MinoltaWhiteBalance.h"
#include "Metadata/Tiff/TiffBytes.h"
#include "Support/DngFile.h"
#include "Support/LogCapture.h"
#include "Support/RawFiles.h"

#include <gtest/gtest.h>

using namespace std::string_literals;
using VykTest::MakeJpeg;
using VykTest::MakeTiff;
using VykTest::RawTag;

namespace
{

// The outcome is checked in here, so each caller also claims that its tags make a loadable file,
// even with a damaged private block.
Vyk::Exif Load(const std::vector<RawTag>& tags, VYKExifFormats format = VYK_EXIF_FORMAT_DNG)
{
    // The pattern in 33422 reads 0 1 over 1 2, which is red, green, green, blue, and 33421 gives
    // its size in rows and columns.
    std::vector<RawTag> all{{"0:50706", kPropertyTypeByte, "\1\4\0\0"s},
                            {"0:254", {0}},
                            {"0:256", {60}},
                            {"0:257", {40}},
                            {"0:258", {16}},
                            {"0:262", {32803}},
                            {"0:33421", {2, 2}},
                            {"0:33422", kPropertyTypeByte, "\0\1\1\2"s}};
    // The tags of the case go last: several cases repeat a basic tag and count on their value to
    // win.
    all.insert(all.end(), tags.begin(), tags.end());
    const std::string file = MakeTiff(all);
    VYKStreamBuffer stream(file.data(), file.size());
    Vyk::Exif exif;
    EXPECT_TRUE(VYKExif_PartialLoad(exif.GetInternalExif(), &stream, format, LoadMakernote::Yes, nullptr));
    return exif;
}

/// An entry of the private data, big-endian.
std::string Entry(char tag, char type, std::uint16_t count, const std::string& value)
{
    // The count is in elements and not in bytes, so type 4 with a count of 2 needs a value of
    // eight bytes.
    const char size[] = {static_cast<char>(count >> 8), static_cast<char>(count)};
    // Tag and type take two bytes each, the count four, and the value follows without padding:
    // Entry(3, 3, 1, "\x20\x10") gives 00 03 00 03 00 00 00 01 20 10. The s suffixes keep the
    // zeros, at which a plain literal would end.
    return "\0"s + tag + '\0' + type + "\0\0"s + size[0] + size[1] + value;
}

}  // namespace

TEST(DngExifLoader, TellsWhatTheMosaicIs)
{
    const VykTest::LogCapture log;
    struct
    {
        std::vector<RawTag> tags;
        // The 6 by 6 pattern holds a single colour, so there the type has to follow from the size
        // alone.
        RawType type;
        // Two bits for each cell, lowest first, with the second green as 3. The pattern 0 1 1 2
        // becomes 0, 1, 3, 2, in binary 10 11 01 00 or 0xB4, repeated in all four bytes. An active
        // area from row 1 starts on 1 2 over 0 1 and gives 0xC9; one from column 1 starts on 1 0
        // over 2 1 and gives 0xE1.
        Vyk::Value grid;
    } const cases[] = {
        {{}, kRawDNGBayer, 0xB4B4B4B4u},
        {{{"0:33422", kPropertyTypeUndefined, "\0\1\1\2"s}}, kRawDNGBayer, 0xB4B4B4B4u},
        {{{"0:33421", {4, 2}}, {"0:33422", kPropertyTypeByte, "\1\2\0\1\1\2\0\1"s}},
         kRawDNGBayer,
         0xC9C9C9C9u},
        {{{"0:50829", {1, 0, 40, 60}}}, kRawDNGBayer, 0xC9C9C9C9u},
        {{{"0:50829", {0, 1, 40, 60}}}, kRawDNGBayer, 0xE1E1E1E1u},
        {{{"0:33421", {6, 6}}, {"0:33422", kPropertyTypeByte, std::string(36, '\1')}}, kRawDNGXtrans, {}},
        {{{"0:262", {34892}}}, kLinearDNG, {}},
    };
    for (const auto& [tags, type, grid] : cases)
    {
        const Vyk::Exif exif = Load(tags);
        EXPECT_EQ(exif.GetValue("D:6"), Vyk::Value(static_cast<unsigned int>(type)));
        EXPECT_EQ(exif.GetValue("D:11"), grid);
        EXPECT_EQ(exif.GetValue("D:13").IsValid(), type != kLinearDNG);
        EXPECT_EQ(exif.GetValue("D:30").IsValid(), type == kRawDNGXtrans);
        // This is the full width, even where the active area starts at column 1 and is just 59
        // wide.
        EXPECT_EQ(exif.GetValue("D:63"), Vyk::Value(60u));
    }
}

TEST(DngExifLoader, RecordsTheCropOfConvertersOnly)
{
    const VykTest::LogCapture log;
    const std::vector<RawTag> crop{{"0:50719", {4, 2}}, {"0:50720", {50, 30}}};
    EXPECT_FALSE(Load(crop).GetValue("D:57").IsValid());
    std::vector<RawTag> converted = crop;
    converted.emplace_back("0:305", "Adobe DNG Converter");
    const Vyk::Value margins = Load(converted).GetValue("D:57");
    // The order is top, left, bottom, right, while the tags give x before y: 2 and 4 come from the
    // origin, then 40 - 2 - 30 = 8 and 60 - 4 - 50 = 6.
    EXPECT_EQ(margins, Vyk::Value(Vyk::ValueArray().Append(2).Append(4).Append(8).Append(6)));
}

TEST(DngExifLoader, CountsTheFramesOfACapture)
{
    const VykTest::LogCapture log;
    const Vyk::Exif one = Load({}, VYK_EXIF_FORMAT_VYKDNG);
    // The count leaves out the first frame, so a single image gives 0.
    EXPECT_EQ(one.GetValue("D:60"), Vyk::Value(0));
    // The path leads into the first directory below tag 330, whose mosaic is the second frame.
    const Vyk::Exif two = Load({{"0:330:0:262", {32803}}}, VYK_EXIF_FORMAT_VYKDNG);
    EXPECT_EQ(two.GetValue("D:60"), Vyk::Value(1));
    EXPECT_EQ(two.GetValue("D:70"), Vyk::Value(1u));
}

TEST(DngExifLoader, FindsTheMakerNoteThatAConverterKeptInAPreview)
{
    const VykTest::LogCapture log;
    const std::vector<RawTag> camera{{"0:271", "Panasonic"}, {"0:272", "DMC-GH3"}};
    std::vector<RawTag> original = camera;
    original.emplace_back("E:37500", kPropertyTypeUndefined, "Panasonic\0\0\0"s);
    const std::string jpeg = MakeJpeg(MakeTiff(original));
    // The unknown entries 99 and 100, one with eight bytes and one with none, stand before the ISO
    // value and the JPEG. A reader that steps over them by a wrong size loses both.
    const std::string entries = Entry(2, 3, 1, "\x10\x20"s) + Entry(3, 3, 1, "\x20\x10"s) +
                                Entry(99, 4, 2, "skipped!") + Entry(100, 3, 0, "") +
                                Entry(23, 3, 1, "\xC8\0"s) +
                                Entry(46, 7, static_cast<std::uint16_t>(jpeg.size()), jpeg);
    // The number after II has to match the entries, six here. It is big-endian like their headers;
    // II holds for the values only.
    const std::string privateData = "Adobe\0Pano\0\0\0\0II\0\x06"s + entries;
    std::vector<RawTag> tags = camera;
    tags.emplace_back("0:50740", kPropertyTypeByte, privateData);

    const std::string file = MakeTiff(tags);
    VYKStreamBuffer stream(file.data(), file.size());
    // The loader is used directly because the private data is read from it and not from the
    // metadata.
    VYKExifLoader_DNG loader;
    VYKExifLocal exif;
    EXPECT_TRUE(loader.LoadExif(exif, stream, LoadMakernote::Yes, nullptr, nullptr));
    // These are the nine letters and three zeros of the note inside the JPEG; the outer file has
    // no note.
    EXPECT_EQ(exif.GetTagBytesCount(Vyk::kMakerNoteDirectory), 12);
    ASSERT_TRUE(loader.GetAdobePanoData());
    // Read as little-endian, the bytes 10 20 are 0x2010, and C8 00 below is 200.
    EXPECT_EQ(loader.GetAdobePanoData()->sensorSize, (std::array<std::uint32_t, 2>{0x2010, 0x1020}));
    EXPECT_EQ(loader.GetAdobePanoData()->iso, 200);
    EXPECT_FALSE(loader.GetAdobePanoData()->blackLevels);

    // A damaged block is as good as none.
    tags.back().bytes = "Adobe\0Pano\0\0\0\0II\0\x01"s + Entry(2, 0, 1, "");
    EXPECT_FALSE(Load(tags).GetValue("E:37500").IsValid());
    EXPECT_TRUE(log.Contains("Failed to load Adobe Pano tags."));
}

TEST(DngExifLoader, KnowsTheBlackLevelsThatPanasonicTellsTooLow)
{
    const VykTest::LogCapture log;
    // Dropping the eight bytes of the TIFF header lets the directory follow the name at once.
    const std::string note =
        "Panasonic\0\0\0"s +
        std::string(VykTest::TiffBytes().Table({{3, kPropertyTypeShort, 1, 1}})).substr(8);
    // The block says 128 each time (80 00, little-endian), and just format 4 raises it, by 15 to
    // 143.
    for (const auto& [format, black] : {std::pair('\4', 143), std::pair('\5', 128), std::pair('\6', 128)})
    {
        const std::string level = "\x80\0"s;
        const std::string privateData = "Adobe\0Pano\0\0\0\0II\0\4"s + Entry(28, 3, 1, level) +
                                        Entry(29, 3, 1, level) + Entry(30, 3, 1, level) +
                                        Entry(45, 3, 1, format + "\0"s);
        const Vyk::Exif exif = Load({{"0:271", "Panasonic"},
                                     {"0:272", "DC-S5"},
                                     {"E:37500", kPropertyTypeUndefined, note},
                                     {"0:50740", kPropertyTypeByte, privateData}});
        // The block has three levels, but four are expected.
        EXPECT_EQ(Vyk::ReadTagValues<int>(*exif.GetInternalExif(), {9, 47}), std::vector(4, black));
    }
}

TEST(DngExifLoader, RefusesThePreviewOfAnotherCamera)
{
    const VykTest::LogCapture log;
    VYKExifLocal exif;
    const std::string jpeg = MakeJpeg(MakeTiff({{"0:271", "Panasonic"}, {"0:272", "DMC-GH3"}}));
    // The body must match the camera named in the JPEG; empty data fails even for the right one.
    EXPECT_TRUE(LoadEmbeddedExifFromTag(exif, {jpeg.begin(), jpeg.end()}, PanasonicGH3));
    EXPECT_FALSE(LoadEmbeddedExifFromTag(exif, {jpeg.begin(), jpeg.end()}, PanasonicGH4));
    EXPECT_FALSE(LoadEmbeddedExifFromTag(exif, {}, PanasonicGH3));
}

TEST(DngExifLoader, TurnsTheLevelsOfMinoltaIntoAWhiteBalance)
{
    using Rational = Vyk::Rational_T<unsigned int>;
    // Green is passed twice, as the levels come in the order red, green, green, blue.
    const auto convert = [](unsigned int red, unsigned int green, unsigned int blue, BodyType body) {
        return MinoltaLevelsToWhiteBalanceScales(
            {Rational(red, 256), Rational(green, 256), Rational(green, 256), Rational(blue, 256)}, body);
    };
    const auto expected = [](unsigned int red, unsigned int green, unsigned int blue) {
        return std::array{Rational(red, 1000000), Rational(green, 1000000), Rational(blue, 1000000)};
    };
    // The scales are the inverse of the levels: 2, 1 and 1.25 become 0.5, 1 and 0.8.
    EXPECT_EQ(convert(512, 256, 320, SonyA100), expected(500000, 1000000, 800000));
    // The inverses 2, 1 and 0.8 are divided by the largest, so that no scale exceeds 1.
    EXPECT_EQ(convert(128, 256, 320, SonyA100), expected(1000000, 500000, 400000));
    // For this body the three scales are 15/16 of those in the first case.
    EXPECT_EQ(convert(512, 256, 320, Minolta5D), expected(468750, 937500, 750000));
}

TEST(DngExifLoader, KeepsTheDefaultCameraProfile)
{
    const VykTest::LogCapture log;
    const auto load = [](const std::string& file) {
        VYKStreamBuffer stream(file.data(), file.size());
        VYKExifLocal exif;
        EXPECT_TRUE(VYKExifLoader_DNG().LoadExif(exif, stream, LoadMakernote::Yes, nullptr, nullptr));
        const auto& profile = exif.GetCameraProfile();
        return profile ? profile->name : "";
    };
    VykTest::DngImage image{.width = 1, .height = 1, .samples = {1}};
    EXPECT_EQ(load(VykTest::EncodeDng({image})), "");
    EXPECT_FALSE(log.Contains("Exception caught"));

    // One may stand behind the image, in a file of its own.
    dng_camera_profile further;
    further.name = "Further";
    further.illuminants[0].colorMatrix = dng_matrix(3, 3);
    const Vyk::ByteArray bytes = Vyk::SerializeDNGCameraProfile(further);
    image.tags = {{50933, kPropertyTypeLong, {0}}};
    // The profile will start where the image file ends. That size is measured with a 0 in the tag,
    // and stays right because another number in a LONG takes the same four bytes.
    image.tags[0].numbers[0] = static_cast<double>(VykTest::EncodeDng({image}).size());
    EXPECT_EQ(load(VykTest::EncodeDng({image}).append(bytes.begin(), bytes.end())), "Further");

    // This replaces the tag list, so the pointer to the further profile is gone.
    image.tags = {{50721, kPropertyTypeDouble, std::vector<double>(9, 1)}, {50936, "Embedded"}};
    EXPECT_EQ(load(VykTest::EncodeDng({image})), "Embedded");
}
