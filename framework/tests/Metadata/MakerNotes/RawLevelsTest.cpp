/*
 * Feeds made-up tags to maker note processors and compares the tag that each case names. Raw adds
 * the type, the precision and a size of 100 x 60 to the tags of a case, Record puts numbers behind
 * the start of a binary block, and ExpectProcessedTags runs the table. White balance, black
 * levels, crops and settings have tables of their own, which also hold values that must give no
 * tag. The last test calls the Leica codec itself on a store without a maker note.
 */
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Exif/PhotoValues.h>

#include "Metadata/MakerNotes/LeicaMakerNote.h"
#include "Metadata/MakerNotes/ProcessedTags.h"

#include <gtest/gtest.h>

// The forms of levels, crops and settings of which there is no real file.

using namespace std::string_literals;
using VykTest::BytesAt;
using VykTest::Longs;
using VykTest::RawTag;

namespace
{

constexpr const char* kMinolta = "KONICA MINOLTA";
constexpr const char* kNikon = "NIKON CORPORATION";
constexpr const char* kOlympus = "OLYMPUS CORPORATION";
// The reciprocals of the gains 2, 1 and 4 for red, green and blue, in millionths: 1 / 2 is
// 500000/1000000.
constexpr const char* kHalfAndQuarter = "500000/1000000 1000000/1000000 250000/1000000";

/// The tags of a raw file of 100 x 60 samples.
std::vector<RawTag> Raw(RawType type, std::uint32_t precision, std::vector<RawTag> tags)
{
    tags.insert(tags.end(),
                {Longs("D:6", kPropertyTypeLong, {type}), Longs("D:13", kPropertyTypeLong, {precision}),
                 Longs("D:63", kPropertyTypeLong, {100}), Longs("D:64", kPropertyTypeLong, {60})});
    return tags;
}

// Fills the start with zeros up to the position, which must not be less than its length, or the
// version would be cut. "NRW 0104" with position 56 gets 48 zeros before the numbers.
RawTag Record(const char* path, std::string start, std::size_t position, const RawTag& numbers)
{
    start.resize(position);
    return {path, kPropertyTypeUndefined, start + numbers.bytes};
}

}  // namespace

// The layouts differ, but the usable ones give the same gains. SonyA1 holds red, green, green,
// blue, while SonyA700 holds green, red, blue, green. The Olympus cases store just red and blue,
// with 256 for a gain of 1: 512 / 256 = 2. A gain of 25000 and a record that ends after three
// numbers give no tag.
TEST(RawLevels, GiveTheWhiteBalance)
{
    // The result fits greens that count half: 256 / 128 = 2 for red and 512 / 128 = 4 for blue.
    const RawTag halved = Longs("M:0", kPropertyTypeLong, {256, 256, 256, 512});
    // Taking the key and then the black level from M:40993 leaves the gains. The black level is
    // 313 - 305 = 8, so red is 8505 - 305 - 8 = 8192, green is 4176 - 72 - 8 = 4096 and blue is
    // 16848 - 456 - 8 = 16384.
    const RawTag samsungKey = Longs("M:40992", kPropertyTypeLong, {305, 72, 737, 456, 282});
    VykTest::ExpectProcessedTags({
        {kNikon, NikonP7000, Raw(kRawNikonNRW, 12, {Record("M:20", "NRW 0104", 56, halved)}), "D:20",
         kHalfAndQuarter},
        {kNikon, NikonP7000, Raw(kRawNikonNRW, 12, {Record("M:20", "NRW 0100", 5096, halved)}), "D:20",
         kHalfAndQuarter},
        {kNikon, Nikon8800,
         Raw(kRawNikon, 12, {BytesAt("M:20", 1248, "\2\0\4\0"s + std::string(1308, '\0'))}), "D:20",
         kHalfAndQuarter},
        {kNikon, NikonD90,
         Raw(kRawNikon, 12, {Longs("M:12", kPropertyTypeRational, {25000, 1, 4, 1, 1, 1, 1, 1})}), "D:20",
         ""},
        {kOlympus, Olymp500UZ, Raw(kRawOlympus, 12, {{"M:12288:256", {512, 1024}}}), "D:20", kHalfAndQuarter},
        {kNikon, NikonD70, Raw(kRawNikon, 12, {Record("M:151", "0103", 20, {"M:0", {512, 256, 1024}})}),
         "D:20", ""},
        {"SONY", SonyA1, Raw(kRawSony, 14, {{"0:330:0:29459", {2048, 1024, 1024, 4096}}}), "D:20",
         kHalfAndQuarter},
        {"SONY", SonyA700, Raw(kRawSony, 12, {{"0:50740:29184:29443", {1024, 2048, 4096, 1024}}}), "D:20",
         kHalfAndQuarter},
        {"SAMSUNG", SamsungNX300,
         Raw(kRawSamsung, 12,
             {samsungKey, Longs("M:40993", kPropertyTypeLong, {8505, 4176, 4841, 16848}),
              Longs("M:41000", kPropertyTypeSLong, {313, 80, 745, 464})}),
         "D:20", kHalfAndQuarter},
        {kOlympus, OlympusE500, Raw(kRawOlympus, 12, {{"M:4119", {512, 64}}, {"M:4120", {1024, 64}}}), "D:20",
         kHalfAndQuarter},
        {"LEICA", LeicaDLux7, Raw(kRawLeica, 12, {{"0:36", {512}}, {"0:37", {256}}, {"0:38", {1024}}}),
         "D:20", kHalfAndQuarter},
    });
}

/// The bytes are those that ExifTool deciphers to the gains 2, 1 and 4.
TEST(RawLevels, OfNikonAreDeciphered)
{
    // Puts the eight bytes of the levels behind the version, at the position given for that
    // version. They belong to the serial number and the 70123 beside them, so a change of either
    // can call for new bytes.
    const auto note = [](const char* serialNumber, const char* version, std::size_t position,
                         const std::string& levels) {
        return Raw(kRawNikon, 12,
                   {{"M:29", serialNumber},
                    Longs("M:167", kPropertyTypeLong, {70123}),
                    Record("M:151", version, position, BytesAt("M:0", 0, levels))});
    };
    VykTest::ExpectProcessedTags({
        {kNikon, NikonD50, note("D50", "0205", 18, "\xB5\x54\xE6\x64\xD3\x31\x7C\xB3"s), "D:20",
         kHalfAndQuarter},
        {kNikon, NikonD200, note("No= 3000abcd", "0207", 290, "\xCF\x78\x42\x26\x29\x49\x84\xD9"s), "D:20",
         kHalfAndQuarter},
        {kNikon, NikonD3000, note("6001234", "0213", 294, "\xDD\x22\xEC\x40\x1F\x87\x76\xEB"s), "D:20",
         kHalfAndQuarter},
    });
}

// The result runs red, green, blue, green, so the last two levels of Nikon change places: 608 612
// becomes 612 608. Levels of 14 bits are divided by 4 for a mosaic of 12 bits: 600 / 4 = 150.
// Those of Samsung are a difference from the key: 433 - 305 = 128. A level of 40000 is beyond
// 16383, the largest number of 14 bits, and gives no tag.
TEST(RawLevels, GiveBlackInThePrecisionOfTheMosaic)
{
    const RawTag nikon{"M:61", {600, 604, 608, 612}};
    const RawTag sony{"0:330:0:29456", {512, 512, 512, 512}};
    // Formats 4 and 6 add 15 to the levels, and 3, 5 and 8 add nothing: 128 + 15 = 143. For a red
    // of 65530 the sum 65545 does not fit 16 bits, so the tag is left out.
    const auto panasonic = [](std::uint16_t format, std::uint16_t red) -> std::vector<RawTag> {
        const auto green = static_cast<std::uint16_t>(red + 1);
        const auto blue = static_cast<std::uint16_t>(red + 2);
        return {{"0:28", {red}}, {"0:29", {green}}, {"0:30", {blue}}, {"0:45", {format}}};
    };
    VykTest::ExpectProcessedTags({
        {kNikon, NikonD750, Raw(kRawNikon, 14, {nikon}), "D:47", "600 604 612 608"},
        {kNikon, NikonD750, Raw(kRawNikon, 12, {nikon}), "D:47", "150 151 153 152"},
        {kNikon, NikonD750, Raw(kRawDNGBayer, 16, {nikon}), "D:47", ""},
        {kNikon, NikonP1000, Raw(kRawNikonNRW, 12, {Record("M:20", "NRW 0104", 32, {"M:0", {200}})}), "D:47",
         "200 200 200 200"},
        {"SONY", SonyA1, Raw(kRawSonyCRaw, 14, {sony}), "D:47", "512 512 512 512"},
        {"SONY", SonyA900, Raw(kRawSony, 12, {sony}), "D:47", "128 128 128 128"},
        {"SAMSUNG", SamsungNX1,
         Raw(kRawSamsung, 14,
             {Longs("M:40992", kPropertyTypeLong, {305, 72, 737, 456}),
              Longs("M:41000", kPropertyTypeSLong, {433, 200, 865, 584})}),
         "D:47", "128 128 128 128"},
        {"PENTAX", PentaxK5, Raw(kRawPentax, 14, {{"M:512", {1, 2, 3, 40000}}}), "D:47", ""},
        {"Panasonic", PanasonicG1, Raw(kRawPanasonic, 12, panasonic(3, 128)), "D:47", "128 129 130 129"},
        {"Panasonic", PanasonicGH5, Raw(kRawPanasonic, 12, panasonic(4, 128)), "D:47", "143 144 145 144"},
        {"Panasonic", PanasonicGH5, Raw(kRawPanasonic, 12, panasonic(4, 65530)), "D:47", ""},
        {"LEICA", LeicaD, Raw(kRawLeica, 12, panasonic(4, 128)), "D:47", "143 144 145 144"},
        {"Panasonic", PanasonicG9, Raw(kRawPanasonic, 12, panasonic(5, 128)), "D:47", "128 129 130 129"},
        {"Panasonic", PanasonicS5, Raw(kRawPanasonic, 14, panasonic(6, 512)), "D:47", "527 528 529 528"},
        {"Panasonic", PanasonicGH5Mk2, Raw(kRawPanasonic, 12, panasonic(6, 128)), "D:47", "143 144 145 144"},
        {"Panasonic", PanasonicS5II, Raw(kRawPanasonic, 14, panasonic(8, 512)), "D:47", "512 513 514 513"},
    });
}

// The notes give left, top, width and height, and D:57 gets the margins at the top, left, bottom
// and right. In 100 x 60 samples, 8, 4, 90 and 50 leave 60 - 4 - 50 = 6 at the bottom and 100 - 8
// - 90 = 2 at the right. A width of 93 would end at 101, past the mosaic, so nothing is written.
TEST(RawLevels, CropOnlyWhatFitsTheMosaic)
{
    // The same tags give a crop for kRawOlympus and none for kRGB.
    const std::vector<RawTag> olympus{
        {"M:8256:1554", {8, 0}}, {"M:8256:1555", {4, 0}}, {"M:8256:1556", {90}}, {"M:8256:1557", {50}}};
    VykTest::ExpectProcessedTags({
        {kNikon, NikonZ6, Raw(kRawNikon, 14, {{"M:69", {8, 4, 90, 50}}}), "D:57", "4 8 6 2"},
        {kNikon, NikonZ6, Raw(kRawNikon, 14, {{"M:69", {8, 4, 93, 50}}}), "D:57", ""},
        {kOlympus, OlympusEM1, Raw(kRawOlympus, 12, olympus), "D:57", "4 8 6 2"},
        {kOlympus, OlympusEM1, Raw(kRGB, 8, olympus), "D:57", ""},
        {"PENTAX", PentaxK5, Raw(kRawPentax, 14, {{"M:56", {8, 4}}, {"M:57", {90, 50}}}), "D:57", "4 8 6 2"},
        {"SONY", SonyA1, Raw(kRawSony, 14, {{"0:330:0:50719", {8, 4}}, {"0:330:0:50720", {90, 50}}}), "D:57",
         "4 8 6 2"},
    });
}

// Names match in spite of the blanks behind them, and an unknown name gives no tag. Units differ:
// 1500 of Leica becomes 1.5, but 705/10 of Olympus, which is 70.5, becomes 0.705. The block of
// Minolta is big-endian: the bytes 4 and 0xE2 are 4 * 256 + 226 = 1250. Such bytes need the suffix
// s, as a plain literal would end at its first zero.
TEST(MakerNoteProcessors, TellTheSettings)
{
    // 65535 is the most that 16 bits hold, so beside it the sensitivity comes from another tag,
    // such as 409600 from E:34866. For Panasonic it is the other way round when M:209 is
    // 0xFFFFFFFF: that is no value, and the 400 of 0:23 counts.
    const RawTag beyondExif{"E:34855", {65535}};
    // A block of 80 bytes in which byte 48 is 1 and the last one, byte 79, is 0x5C.
    const RawTag zLens{"M:152", kPropertyTypeUndefined,
                       "0800" + std::string(44, '\0') + "\1"s + std::string(30, '\0') + "\x5C"};
    VykTest::ExpectProcessedTags({
        {kNikon, NikonD850, {{"M:5", "5000K       "}}, "D:19", "7"},
        {kNikon, NikonD850, {{"M:5", "DAYLIGHT FL "}}, "D:19", "10"},
        {kNikon, NikonD850, {{"M:5", "SOMETHING"}}, "D:19", ""},
        {"SIGMA", SigmaFP, {{"M:7", "Overcast"}}, "D:19", "2"},
        {kNikon, NikonD4, {beyondExif, {"M:2", {1, 0}}, BytesAt("M:37", 0, "\xC0")}, "D:53", "204800"},
        {"SONY", SonyA7S, {beyondExif, Longs("E:34866", kPropertyTypeLong, {409600})}, "D:53", "409600"},
        {"Panasonic",
         PanasonicS1,
         {Longs("M:209", kPropertyTypeLong, {102400}), {"0:23", {65535}}},
         "D:53",
         "102400"},
        {"Panasonic",
         PanasonicS1,
         {Longs("M:209", kPropertyTypeLong, {0xFFFFFFFF}), {"0:23", {400}}},
         "D:53",
         "400"},
        {"PENTAX",
         PentaxK3Mk3,
         {beyondExif, Longs("M:139", kPropertyTypeLong, {1600000})},
         "D:53",
         "1600000"},
        {"LEICA", LeicaCTyp112, {{"M:3", {3}}}, "D:19", "2"},
        {"LEICA", LeicaQ, {{"M:1034", {1500, 0}}}, "D:23", "1500/1000"},
        {"LEICA", LeicaQ, {{"M:1034", {65535, 0}}}, "D:23", ""},
        {kMinolta, MinoltaA2, {BytesAt("M:3", 12, "\6\x83\0\0"s)}, "D:19", "6"},
        {kMinolta, MinoltaA2, {BytesAt("M:3", 76, "\0\0\4\xE2"s)}, "D:23", "1250/1000"},
        {kMinolta, MinoltaA2, {BytesAt("M:3", 132, "\0\0\0\2"s)}, "D:46", "-1"},
        {"SAMSUNG", SamsungNX100, {{"M:33", {0, 0, 4, 6, 4}}}, "D:46", "2"},
        {"SIGMA", SigmaFP, {{"M:88", "Shade"}}, "D:19", "6"},
        {"SIGMA", SigmaFP, {Longs("M:17", kPropertyTypeSRational, {0xFFFFFFFC, 10})}, "D:46", "-4"},
        {kNikon, NikonZ6, {zLens}, "D:23", "2000/1000"},
        {kOlympus, OlympusEM1, {Longs("M:8272:773", kPropertyTypeRational, {705, 10})}, "D:23", "705/1000"},
        {kNikon,
         NikonZ6,
         {Record("M:176", "0102", 4, Longs("M:0", kPropertyTypeLong, {1, 3, 2}))},
         "D:48",
         "4 0 1 1 2 2 3"},
        {"Panasonic", PanasonicGH5, {{"M:45", {65534}}}, "D:45", "1"},
        {"LEICA", LeicaD, {{"M:45", {2}}}, "D:45", "3"},
        {"LEICA", LeicaDLux7, {{"M:45", {2}}}, "D:45", ""},
        {"LEICA", LeicaDLux7, {{"M:65", {65535}}, {"E:41994", {1}}}, "D:46", "-1"},
    });
}

// LeicaM decodes without a note, and LeicaM10 does not. The aperture value 4 in E:37378 means the
// f-number 2^(4 / 2) = 4, which is written to tag 33437 for LeicaM and stays absent for LeicaM10.
TEST(LeicaMakerNote, MayBeMissingInTheFilesOfOneCamera)
{
    for (const BodyType body : {LeicaM, LeicaM10})
    {
        VYKExifLocal exif;
        VykTest::SetTags(exif, {Longs("E:37378", kPropertyTypeRational, {4, 1})});
        EXPECT_EQ(VYKMakerNoteCodec_Leica(body, exif).Decode(nullptr, nullptr), body == LeicaM);
        EXPECT_EQ(exif.GetTagValueIfPresent<float>({0, 34665, 33437}).value_or(0), body == LeicaM ? 4 : 0);
        // An f-number that is already there must stay as it is, though the aperture value beside
        // it would still give 4.
        VykTest::SetTags(exif, {Longs("E:33437", kPropertyTypeRational, {56, 10})});
        VYKMakerNoteCodec_Leica(body, exif).Decode(nullptr, nullptr);
        EXPECT_EQ(exif.GetTagValueIfPresent<float>({0, 34665, 33437}), 5.6F);
    }
}
