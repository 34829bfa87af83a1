/*
 * Checks which tags come out when the maker note tags of several smaller brands are processed.
 * Most tests pass rows to ExpectProcessedTags: maker, camera model, the tags put in, the path of
 * one tag to look at and the text expected there. Rows with an empty text are counterexamples, in
 * which a different model or unsuitable data must yield nothing. Two tests drive a codec directly
 * over a VYKExifLocal store instead: one encodes a note and decodes it again, the other decodes a
 * note built byte by byte.
 */
#include <Vyk/Foundation/Values/Value.h>

#include "Metadata/MakerNotes/KodakMakerNote.h"
#include "Metadata/MakerNotes/ProcessedTags.h"
#include "Metadata/MakerNotes/RavlenMakerNote.h"
#include "Metadata/Tiff/TiffBytes.h"

#include <gtest/gtest.h>

using VykTest::BytesAt;
using VykTest::Longs;
using VykTest::RawTag;
using namespace std::string_literals;

// What the processors of the smaller brands make of the tags of their cameras.

TEST(AppleMakerNote, IsWorthReadingFromLaterPhones)
{
    // For rationals, Longs takes numerators and denominators in turn, so these eight numbers are
    // the four fractions 4/1 4/1 18/10 18/10. They must reach D:22 unreduced: 9/5 would fail the
    // comparison.
    const RawTag lens = Longs("E:42034", kPropertyTypeRational, {4, 1, 4, 1, 18, 10, 18, 10});
    VykTest::ExpectProcessedTags({
        {"Apple", AppleIPhoneX, {lens, {"E:41987", {1}}}, "D:19", "8"},
        {"Apple", AppleIPhoneX, {lens}, "D:22", "4/1 4/1 18/10 18/10"},
        {"Apple", AppleIPhone6, {lens, {"E:41987", {1}}}, "D:19", ""},
    });
}

TEST(GoProMakerNote, TellsTheFieldOfView)
{
    const RawTag focalLength("E:41989", {15});
    // The s suffix keeps the zero bytes, at which a plain literal would end. Byte 3 decides
    // whether there is a result: 4 gives 33 for E:41989, while 6 gives nothing. The same bytes
    // yield nothing on the two other models, so their meaning depends on the model and not just on
    // the brand.
    VykTest::ExpectProcessedTags({
        {"GoPro", GoProHero4Black, {focalLength, BytesAt("M", 0, "\x8\0\0\4\0\0\0"s)}, "E:41989", "33"},
        {"GoPro", GoProHero4Black, {focalLength, BytesAt("M", 0, "\x8\0\0\4\0\0\0"s)}, "E:37386", "522/100"},
        {"GoPro", GoProHero4Black, {focalLength, BytesAt("M", 0, "\xA\0\0\1\0\0\0"s)}, "E:37386", "237/100"},
        {"GoPro", GoProHero4Black, {focalLength, BytesAt("M", 0, "\x8\0\0\6\0\0\0"s)}, "E:41989", ""},
        {"GoPro", GoProHero4Black, {BytesAt("M", 0, "\x8\0\0\4"s)}, "E:41990", "4"},
        {"GoPro", GoProHero4Silver, {BytesAt("M", 0, "\x8\0\0\4"s)}, "E:41990", ""},
        {"GoPro", GoProHero3, {focalLength, BytesAt("M", 0, "\x8\0\0\4\0\0\0"s)}, "E:37386", ""},
    });
}

TEST(HasselbladMakerNote, TellsTheDistance)
{
    // The bytes are placed from offset 1 on, so focus, the sixth of them, becomes byte 6 of M:24.
    // The rows expect 214/100 for 0, 128/100 for 4 and 67/100 for 10: a larger number means a
    // shorter distance.
    const auto lens = [](char focus) { return BytesAt("M:24", 1, "\5\x37\x37\1\1"s + focus + '\1'); };
    const RawTag rawFile = Longs("D:6", kPropertyTypeLong, {320});
    VykTest::ExpectProcessedTags({
        {"Hasselblad", HasselbladX1DMk2, {lens(10)}, "D:23", "67/100"},
        {"Hasselblad", HasselbladX1DMk2, {lens(0)}, "D:23", "214/100"},
        {"Hasselblad", HasselbladX1D, {lens(4)}, "D:23", "128/100"},
        {"Hasselblad", HasselbladX1DMk2, {{"M:5", {10}}}, "D:19", "2"},
        {"Hasselblad", HasselbladX1DMk2, {{"M:5", {7}}}, "D:19", ""},
        {"Hasselblad", HasselbladX1DMk2, {rawFile}, "D:47", "1028 1028 1028 1028"},
        {"Hasselblad", HasselbladX1DMk2, {}, "D:46", "0"},
    });
}

TEST(RavlenMakerNote, TellsTheGains)
{
    const RawTag gains = Longs("M:3", kPropertyTypeRational, {32, 10, 3, 2});
    // The first fraction, 32/10, times 100 gives the 320 of D:62, and the second passes unchanged
    // to D:61. A tag with just the first fraction gives no D:62. The horizontal resolution 0:282
    // also serves as the vertical one, 0:283.
    VykTest::ExpectProcessedTags({
        {"Vyk", Ravlen, {gains}, "D:62", "320"},
        {"Vyk", Ravlen, {gains}, "D:61", "3/2"},
        {"Vyk", Ravlen, {gains, Longs("0:282", kPropertyTypeRational, {300, 1})}, "0:283", "300/1"},
        {"Vyk", Ravlen, {Longs("M:3", kPropertyTypeRational, {32, 10})}, "D:62", ""},
    });
}

TEST(FujiMakerNote, TellsLensAndPicture)
{
    // The lens tags say 14 mm, but the picture was taken at 10 mm. The focal length of the picture
    // wins, so D:22 starts with 1000/100 twice, while the apertures stay as recorded.
    const std::vector<RawTag> lens14{Longs("M:5124", kPropertyTypeRational, {1400, 100}),
                                     Longs("M:5125", kPropertyTypeRational, {1400, 100}),
                                     Longs("M:5126", kPropertyTypeRational, {280, 100}),
                                     Longs("M:5127", kPropertyTypeRational, {280, 100}),
                                     Longs("E:37386", kPropertyTypeRational, {10, 1})};
    // A zero at the long end means a fixed focal length, so 3500/100 and 140/100 are repeated in
    // its place. A camera with a built-in lens gets D:22 without any tags. The two bytes at 132
    // are read low byte first: 0xE8 + 3 * 256 = 1000. The number 0x84 in M:4097 becomes 5, 3 or 1
    // depending on the model.
    VykTest::ExpectProcessedTags({
        {"FUJIFILM", FujiXT3, lens14, "D:22", "1000/100 1000/100 280/100 280/100"},
        {"FUJIFILM",
         FujiXPro1,
         {Longs("M:5124", kPropertyTypeRational, {3500, 100}),
          Longs("M:5125", kPropertyTypeRational, {0, 100}),
          Longs("M:5126", kPropertyTypeRational, {140, 100}),
          Longs("M:5127", kPropertyTypeRational, {0, 100})},
         "D:22",
         "3500/100 3500/100 140/100 140/100"},
        {"FUJIFILM", FujiX100, {}, "D:22", "230/10 230/10 20/10 20/10"},
        {"FUJIFILM", FujiXT3, {{"E:42036", "XF35mm"}}, "D:52", "XF35mm"},
        {"FUJIFILM", FujiXF10, {BytesAt("M:61456", 132, "\xE8\3"s)}, "D:23", "1000/1000"},
        {"FUJIFILM", FujiXT3, {{"M:4097", {0x84}}}, "D:46", "5"},
        {"FUJIFILM", FujiXA5, {{"M:4097", {0x84}}}, "D:46", "3"},
        {"FUJIFILM", FujiX100, {{"M:4097", {0x84}}}, "D:46", "1"},
        {"FUJIFILM", FujiGFX50S, {{"M:4110", {0x2E0}}}, "D:45", "0"},
        {"FUJIFILM", FujiXT3, {{"M:4110", {0x2E0}}}, "D:45", ""},
        {"FUJIFILM", FujiGFX100, {{"M:4098", {0x200}}}, "D:19", "6"},
        {"FUJIFILM", FujiXT200, {{"M:4098", {0x200}}}, "D:19", "2"},
        {"FUJIFILM", FujiXT3, {{"M:5122", {1}}, {"M:5123", {200}}}, "D:26", "200"},
        {"FUJIFILM", FujiXT3, {{"M:5189", {2}}}, "D:26", "400"},
    });
}

TEST(FujiMakerNote, IsCompletedByTheRawFile)
{
    const RawTag rawFile = Longs("D:6", kPropertyTypeLong, {144});
    // These are pairs of 16-bit numbers, high byte first: 4000 and 6000 for the whole, 10 and 20
    // for the start, 3980 and 5960 for the picture. The margins on the far sides are what is left:
    // 4000 - 10 - 3980 = 10 and 6000 - 20 - 5960 = 20.
    const std::vector<RawTag> crop{BytesAt("13:256", 0, "\x0F\xA0\x17\x70"s),
                                   BytesAt("13:272", 0, "\0\x0A\0\x14"s),
                                   BytesAt("13:273", 0, "\x0F\x8C\x17\x48"s)};
    std::vector<std::uint32_t> cell(36);
    for (std::uint32_t i = 0; i < cell.size(); ++i)
        cell[i] = 1000 + i;
    // Scales are the reference level divided by each level, in millionths: 302 / 604 = 0.5, 302 /
    // 302 = 1 and 302 / 453 = 0.666667. The four black levels change order on the way, as the last
    // two swap places: 1 2 3 4 becomes 1 2 4 3.
    VykTest::ExpectProcessedTags({
        {"FUJIFILM", FujiGFX50S, crop, "D:57", "10 20 10 20"},
        {"FUJIFILM",
         FujiGFX50S,
         {rawFile, Longs("13:61440:61454", kPropertyTypeLong, {302, 604, 453})},
         "D:20",
         "500000/1000000 1000000/1000000 666667/1000000"},
        {"FUJIFILM",
         FujiS100FS,
         {rawFile, BytesAt("13:12272", 0, "\1\0\2\0\1\0\4\0"s)},
         "D:20",
         "500000/1000000 1000000/1000000 250000/1000000"},
        {"FUJIFILM", FujiGFX50S, {{"13:61440:61450", {1, 2, 3, 4}}}, "D:47", "1 2 4 3"},
        {"FUJIFILM", FujiGFX100, {{"13:61440:61450", {1, 2, 3, 4}}}, "D:47", "1 2 4 3"},
    });
}

TEST(LeicaMakerNote, TellsTheLens)
{
    // The number holds a lens code above its two lowest bits: 117 = 29 * 4 + 1 becomes "29 1".
    // Those bits matter for the name, since 116 = 29 * 4 + 0 is another lens.
    const auto code = [](std::uint32_t number) {
        return Longs("M:13312:13317", kPropertyTypeLong, {number});
    };
    // For this code the range comes from the Exif tags. The aperture is an APEX value, so 2/1
    // means 2^(2/2) = f/2, written as 131070/65535.
    const std::vector<RawTag> macroAdapter{code(160), Longs("E:37386", kPropertyTypeRational, {50, 1}),
                                           Longs("E:37381", kPropertyTypeRational, {2, 1})};
    // The last row has nothing but a lens name, from which both ranges are parsed. The comma in
    // "6,3" has to count as a decimal point to give 63/10.
    VykTest::ExpectProcessedTags({
        {"LEICA", LeicaM10, {code(117)}, "D:51", "29 1"},
        {"LEICA", LeicaM10, {code(117)}, "D:52", "Summilux-M 35mm f/1.4 ASPH."},
        {"LEICA", LeicaM10, {code(116)}, "D:52", "Summilux-M 35mm f/1.4 ASPHERICAL"},
        {"LEICA", LeicaM10, {code(117)}, "D:22", "350/10 350/10 14/10 14/10"},
        {"LEICA", LeicaM10, macroAdapter, "D:22", "50/1 50/1 131070/65535 131070/65535"},
        {"LEICA", LeicaM10, {code(0)}, "D:22", ""},
        {"LEICA", LeicaQ2, {}, "D:52", "SUMMILUX 1:1.7/28 ASPH."},
        {"LEICA", LeicaD, {}, "D:22", "109/10 340/10 17/10 28/10"},
        {"LEICA",
         LeicaSL,
         {{"M:771", "VARIO-ELMAR SL 1:5-6,3 / 100-400"}},
         "D:22",
         "1000/10 4000/10 50/10 63/10"},
    });
}

TEST(LeicaMakerNote, TellsTheSettings)
{
    const RawTag macro = Longs("M:1028", kPropertyTypeLong, {0, 1});
    // The f-number from the APEX value 3/1 is 2^(3/2) = 2.828, which must be rounded to the
    // customary 2.8: 2.8 * 65535 = 183498. The distance in M:1034 loses its last digit, so 1234
    // becomes 123/100.
    VykTest::ExpectProcessedTags({
        {"LEICA", LeicaQ2, {macro}, "D:67", "30/1"},
        {"LEICA", LeicaQ2, {}, "D:67", "28/1"},
        {"LEICA", LeicaM10, {{"E:41994", {5}}}, "D:46", "0"},
        {"LEICA", LeicaM10, {{"E:41994", {1}}}, "D:46", "0"},
        {"LEICA", LeicaSL, {BytesAt("M:1030", 3, "\3"s)}, "D:46", "2"},
        {"LEICA", LeicaM10, {Longs("M:772", kPropertyTypeLong, {2500})}, "E:37382", "2500/1000"},
        {"LEICA", LeicaSL2, {{"M:1034", {1234}}}, "E:37382", "123/100"},
        {"LEICA", LeicaM10, {Longs("E:37378", kPropertyTypeRational, {3, 1})}, "E:33437", "183498/65535"},
        {"LEICA", LeicaM10, {Longs("M:12288:12339", kPropertyTypeLong, {3})}, "D:19", "10"},
    });
}

TEST(RavlenMakerNote, IsMadeFromItsTags)
{
    VYKExifLocal exif;
    VykTest::SetTags(exif, {Longs("M:3", kPropertyTypeRational, {32, 10, 3, 2}), {"M:11", {4}}});
    VYKMakerNoteCodec_Vyk codec(Ravlen, exif);
    const std::vector<signed char> note = VYKMakerNoteCodec_Common::Reencode(codec);
    // The header is eight characters, including the zero, and then the number 12 with its low byte
    // first. That equals the length of the header itself.
    EXPECT_EQ(std::string(note.begin(), note.begin() + 12), "RAVLEN \0\x0C\0\0\0"s);

    // Decoding into a new store makes sure that the values compared below come from the bytes of
    // the note and not from the tags set above.
    VYKExifLocal decoded;
    ASSERT_TRUE(decoded.SetRawTagValue(Vyk::kMakerNoteDirectory, kPropertyTypeUndefined, note));
    EXPECT_TRUE(VYKMakerNoteCodec_Vyk(Ravlen, decoded).Decode(nullptr, nullptr));
    for (const char* tag : {"M:3", "M:11"})
        EXPECT_EQ(decoded.GetTagValue(VYKPropertyID(std::string(tag))),
                  exif.GetTagValue(VYKPropertyID(std::string(tag))))
            << tag;
}

TEST(KodakMakerNote, HoldsAnotherDirectory)
{
    // Its offsets count from the start of a file in which it lay at 1000.
    const std::string note = std::string(VykTest::TiffBytes()
                                             .Table({{65280, kPropertyTypeUndefined, 18, 1018}})
                                             .Table({{65030, kPropertyTypeShort, 1, 250}}))
                                 .substr(8);
    VYKExifLocal exif;
    // A directory with one entry takes 2 + 12 + 4 = 18 bytes once substr has cut off the TIFF
    // header. The inner directory therefore lies at 18 in the note, and its offset reads 1000 + 18
    // = 1018. Without the place given here the offset would point far behind the end of the note.
    ASSERT_TRUE(exif.SetRawTagValue(Vyk::kMakerNoteDirectory, 7, {note.begin(), note.end()}) &&
                exif.SetTagValue({15, 1, 5}, 1000));
    EXPECT_TRUE(VYKMakerNoteCodec_Kodak(KodakP880, exif).Decode(nullptr, nullptr));
    EXPECT_EQ(exif.GetTagValue(Vyk::kMakerNoteDirectory + VYKPropertyID{65280, 65030}), Vyk::Value(250U));
}
