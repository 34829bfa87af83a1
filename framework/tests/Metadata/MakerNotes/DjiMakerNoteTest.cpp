/*
 * Checks how the tags of DJI drones are completed, first from built-in knowledge of each body,
 * then from JSON descriptions that a MakerNoteParserProvider looks up by model name in a folder.
 * Describe produces a full description in which single parts can be spoilt. Usable descriptions
 * choose the codec and fill tags, unusable ones throw or fall back with a log message. The last
 * test keeps the lookup within the descriptions.
 */
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/MakerNotes/MakerNoteParserProvider.h>

#include "Metadata/MakerNotes/DjiCameras.h"
#include "Metadata/MakerNotes/ProcessedTags.h"
#include "Metadata/MakerNotes/SonyMakerNote.h"
#include "Support/LogCapture.h"
#include "Support/TemporaryFolder.h"

#include <gtest/gtest.h>

using VykTest::Longs;
using VykTest::RawTag;

namespace
{

// Together with the height below, this frame size makes D:51 "Wide", both for DJIMini4Pro and for
// the drone described by a file. Without the two tags DJIMini4Pro gets "Zoom".
const RawTag kWideFrame = Longs("E:40962", kPropertyTypeLong, {8064});
const RawTag kWideHeight = Longs("E:40963", kPropertyTypeLong, {6048});

/// Describes a drone; the crop is the text of a JSON value.
std::string Describe(const std::string& codec, const std::string& crop = "null",
                     const std::string& hasLensId = "true")
{
    // Crop and hasLensId are pasted without quotes, so a caller can put in JSON of any type, such
    // as a number where a boolean belongs. Fractions are pairs: [17, 10] is f/1.7.
    return R"({"MakerNote": ")" + codec + R"(", "DNGFixedCrop": )" + crop + R"(,
        "FocalLengthMinValue": [67, 10], "FocalLengthMaxValue": [67, 10], "FocalLength35mmValue": 24,
        "FocusDistance": 0, "ApertureFNumberMin": [17, 10], "ApertureFNumberMax": [17, 10],
        "MakerNoteParameters": {"HasDJIByteOrder": true, "HasDJIHeader": true, "HasExtraDJILensInfo": false,
            "HasDJILensId": )" +
           hasLensId + R"(, "ShouldFixExposure": false, "HasCommonTagsFocus": false,
            "SetFNumberMax": true, "SetAperture": true}})";
}

}  // namespace

TEST(DjiMakerNote, DescribesWhatTheDroneDoesNot)
{
    const RawTag dng = Longs("D:6", kPropertyTypeLong, {208});
    // The image is 4000 by 3000, and the default crop starts at 8, 8 with a size of 3888 by 2984.
    // That leaves 3000 - 8 - 2984 = 8 at the bottom and 4000 - 8 - 3888 = 104 on the right, hence
    // "8 8 8 104" in the order top, left, bottom, right.
    const std::vector<RawTag> crop{dng,
                                   Longs("0:254", kPropertyTypeLong, {0}),
                                   Longs("0:256", kPropertyTypeLong, {4000}),
                                   Longs("0:257", kPropertyTypeLong, {3000}),
                                   Longs("0:50719", kPropertyTypeLong, {8, 8}),
                                   Longs("0:50720", kPropertyTypeLong, {3888, 2984})};
    // Each row gives make, body, extra tags, the tag to look at and its text. An empty text stands
    // for no value: DJIMini2 gets no D:57 from the same crop tags that give DJIMavic3E its
    // margins.
    VykTest::ExpectProcessedTags({
        {"DJI", DJIPhantom4, {}, "D:22", "355/100 355/100 280/100 280/100"},
        {"DJI", DJIPhantom4, {}, "D:23", "300/100"},
        {"DJI", DJIPhantom4, {}, "E:41989", "20"},
        {"DJI", DJIMavicAir, {}, "D:67", "450/100"},
        {"DJI", DJIMini4Pro, {kWideFrame, kWideHeight}, "D:51", "Wide"},
        {"DJI", DJIMini4Pro, {}, "D:51", "Zoom"},
        {"DJI", DJIPhantom4, {{"E:34850", {8176}}}, "E:34850", "1"},
        {"DJI", DJIPhantom4, {{"E:41994", {0}}}, "D:46", "2"},
        {"DJI", DJIPhantom4, {{"E:41994", {5}}}, "D:46", "5"},
        {"DJI", DJIMini3Pro, {Longs("E:41988", kPropertyTypeRational, {2, 1})}, "D:56", "2/1"},
        {"DJI", DJIMavic3E, crop, "D:57", "8 8 8 104"},
        {"DJI", DJIMini2, crop, "D:57", ""},
    });
}

TEST(DjiMakerNote, MayBeDescribedByAFile)
{
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    std::filesystem::create_directory(folder.Path() / "MakerNote");
    // The name must follow this pattern, because the provider derives it from the make and model
    // of the image.
    const auto write = [&](const std::string& model, const std::string& content) {
        VykTest::WriteFile(folder.Path() / "MakerNote" / ("MN_DJI_" + model + ".json"), content);
    };
    // The crop mixes a fraction, a whole number and a boolean, and is still accepted.
    write("New", Describe("DJI", "[2.9, 3, true, 0]"));
    write("Canon", Describe("Canon"));
    // A crop needs four numbers. The next description has four, but -3e38 is far outside the range
    // of an int.
    write("Crop", Describe("DJI", "[1, 2, 3]"));
    write("HugeCrop", Describe("DJI", "[-3e38, 2, 3, 4]"));
    write("Switch", Describe("DJI", "null", "1"));
    write("Nothing", "{}");
    write("Sony", R"({"MakerNote": "Sony", "MakerNoteParameters": {"HasDataOutsideOfMNBuffer": false,
        "HasLensSpecTag": true, "MustCheckLensIdRead": true, "HasValidFocusPosition": false}})");
    // Leaving out the switches is an error for this codec, while the description before it names
    // them all.
    write("OtherSony", R"({"MakerNote": "Sony", "MakerNoteParameters": {}})");
    write("NoJson", "");

    Vyk::MakerNoteParserProvider parsers(folder.Path().string());
    VYKExifLocal exif;
    VykTest::SetTags(exif, {{"0:271", "DJI"}, {"0:272", "New"}, kWideFrame, kWideHeight});
    EXPECT_TRUE(parsers.IsCustomDNGCropNeeded(exif));
    // The body is DJIPhantom4, but the model "New" has a description, and that supplies the
    // values: the f-number 1.7 comes from its [17, 10].
    const auto processor = parsers.GetProcessor(Vyk::MakerNoteIdentifier(exif), DJIPhantom4, exif, exif, {});
    EXPECT_TRUE(processor->ProcessTags());
    EXPECT_STREQ(exif.GetTagValue({9, 51}).AsCStr(), "Wide");
    EXPECT_DOUBLE_EQ(exif.GetTagValue({0, 34665, 33437}).AsDouble(), 1.7);
    EXPECT_FALSE(exif.HasTag({0, 34665, 37378}));

    // A description may name the codec of another brand, so an image of make DJI is read as Sony
    // here.
    const auto codec = parsers.GetCodec({"DJI", "Sony"}, DJIPhantom4, exif);
    EXPECT_TRUE(dynamic_cast<VYKMakerNoteCodec_Sony*>(codec.get()));
    VykTest::SetTags(exif, {{"E:41989", {50}}, {"M:37890", kPropertyTypeUndefined, std::string(46, '\x40')}});
    parsers.GetProcessor({"DJI", "Sony"}, DJIPhantom4, exif, exif, {})->ProcessTags();
    // This must be checked before the run for the ILCE-7, which shares the EXIF object and does
    // set the tag. That second run shows that the input was good enough for a position, so only
    // the description held it back.
    EXPECT_FALSE(exif.HasTag({9, 23})) << "the description says that the position is not valid";
    VykTest::SetTags(exif, {{"0:271", "SONY"}, {"0:272", "ILCE-7"}});
    parsers.GetProcessor({"SONY", "ILCE-7"}, SonyA7, exif, exif, {})->ProcessTags();
    EXPECT_TRUE(exif.HasTag({9, 23}));
    // Valid JSON with wrong content throws when the codec is requested, rather than being ignored.
    for (const char* model : {"Canon", "Crop", "HugeCrop", "OtherSony", "Switch"})
        EXPECT_THROW(parsers.GetCodec({"DJI", model}, DJIPhantom4, exif), std::exception) << model;
    // An empty object and an empty file are treated more mildly: the caller still gets a codec,
    // and the reason goes to the log.
    for (const auto& [model, message] : {std::pair("Nothing", "Error getting MakerNote from json file"),
                                         std::pair("NoJson", "Error parsing json file")})
    {
        EXPECT_TRUE(parsers.GetCodec({"DJI", model}, DJIPhantom4, exif));
        EXPECT_TRUE(log.Contains(message));
    }
}

TEST(DjiMakerNote, IsNotDescribedByAFileElsewhere)
{
    const VykTest::TemporaryFolder folder;
    // The folder has to exist for the path MN_DJI_/../../other.json to resolve, which leads to the
    // file written below. That file names the codec "Canon", which throws when it is read, so a
    // model name with path parts would be noticed.
    std::filesystem::create_directories(folder.Path() / "MakerNote" / "MN_DJI_");
    VykTest::WriteFile(folder.Path() / "other.json", Describe("Canon"));
    VYKExifLocal exif;
    Vyk::MakerNoteParserProvider parsers(folder.Path().string());
    EXPECT_NO_THROW(parsers.GetCodec({"DJI", "/../../other"}, DJIPhantom4, exif));
}
