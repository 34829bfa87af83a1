/*
 * Checks the values that the brands' processors derive from decoded maker notes, above all the
 * lens. One test loads whole sample files; the others use Process, which puts hand-made tags into
 * a source store, runs the processor for the make and body, and returns a separate store with its
 * results. DescribeLens turns such a store into one line of text, so that a lens can be compared
 * with a single string. The last test checks the list of Pentax lenses itself.
 */
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/PhotoValues.h>
#include <Vyk/Metadata/Loaders/ExifLoader.h>
#include <Vyk/Metadata/MakerNotes/MakerNoteParserProvider.h>
#include <Vyk/Metadata/Model/FileFormats.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Metadata/MakerNotes/PentaxMakerNote.h"
#include "Support/LogCapture.h"
#include "Support/Samples.h"

#include <algorithm>
#include <cmath>

#include <gtest/gtest.h>

using Vyk::kExifDirectory;
using Vyk::kMakerNoteDirectory;

namespace
{

/// Identifier, name and ranges of the lens: "3 20|a lens|350 800 40 56", the ranges in tenths.
std::string DescribeLens(const VYKExif& exif)
{
    std::string text =
        exif.GetTagValue({9, 51}).AsString() + '|' + exif.GetTagValue({9, 52}).AsString() + '|';
    LensInfo ranges;
    // Without ranges the text ends with its second bar, so a store without any lens gives "||".
    // That is how the cases state that nothing was found.
    if (exif.HasTag({9, 22}) && exif.GetTagValueAs({9, 22}, ranges))
        for (const auto& value : ranges)
            text += (text.back() == '|' ? "" : " ") + std::to_string(std::lround(value.ToFloat() * 10));
    return text;
}

// A tag as raw bytes, so that a test can state types and contents just as a decoded file would
// hold them.
struct Tag
{
    VYKPropertyID path;
    std::uint16_t type;
    std::vector<signed char> bytes;
};

template <class Number>
Tag Numbers(const VYKPropertyID& path, std::uint16_t type, const std::vector<Number>& numbers)
{
    // Copies the numbers as they lie in memory, in the byte order of the machine: on a
    // little-endian one 0x400E becomes 0E 40.
    const auto* bytes = reinterpret_cast<const signed char*>(numbers.data());
    return {path, type, {bytes, bytes + numbers.size() * sizeof(Number)}};
}

Tag Short(const VYKPropertyID& path, std::uint16_t number)
{
    return Numbers<std::uint16_t>(path, kPropertyTypeShort, {number});
}

Tag Text(const VYKPropertyID& path, const std::string& text)
{
    // No terminating zero is added; the bytes are just the characters.
    return {path, kPropertyTypeAscii, {text.begin(), text.end()}};
}

// Each value becomes a fraction over 10, so {140, 240, 28, 28} stands for 14 to 24 mm at f/2.8.
// DescribeLens prints tenths too, which lets input and expected text use the same numbers.
Tag Tenths(const VYKPropertyID& path, const std::vector<std::uint32_t>& values)
{
    std::vector<std::uint32_t> rationals;
    for (const std::uint32_t value : values)
        rationals.insert(rationals.end(), {value, 10});
    return Numbers(path, kPropertyTypeRational, rationals);
}

/// A tag of the maker note that is 0 but for its start and a number of 16 bits.
Tag NumberAt(int tag, std::size_t position, std::uint16_t number, const std::string& start = {})
{
    // The buffer ends right behind the number. The start has to fit into position + 2 bytes, as it
    // is copied without a check, and the number is written last, so it would win over an
    // overlapping start.
    std::vector<signed char> bytes(position + 2);
    std::ranges::copy(start, bytes.begin());
    // Low byte first: 23 at position 48 is stored as 17 00.
    bytes[position] = static_cast<signed char>(number);
    bytes[position + 1] = static_cast<signed char>(number >> 8);
    return {kMakerNoteDirectory + tag, kPropertyTypeUndefined, bytes};
}

/// What the processor of the brand makes of the tags.
VYKExifLocal Process(const std::string& make, BodyType body, const std::vector<Tag>& tags)
{
    VYKExifLocal source;
    // The make has to be in the source before the processor is requested, because
    // MakerNoteIdentifier reads the camera from there. The model stays unset; the body is passed
    // by itself.
    EXPECT_TRUE(source.SetTagValue({0, 271}, make));
    for (const Tag& tag : tags)
        EXPECT_TRUE(source.SetRawTagValue(tag.path, tag.type, tag.bytes)) << tag.path;
    // A store of its own, so that what the tests read from it was written by the processor and
    // isn't just an input tag.
    VYKExifLocal destination;
    Vyk::MakerNoteParserProvider parsers("");
    const auto processor =
        parsers.GetProcessor(Vyk::MakerNoteIdentifier(source), body, source, destination, std::nullopt);
    EXPECT_TRUE(processor && processor->ProcessTags());
    return destination;
}

}  // namespace

TEST(MakerNoteProcessors, FindTheLensesOfSamples)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    const VykTest::LogCapture log;
    // The parts are identifier, name and ranges in tenths, and each may be empty: "65535||70 210 0
    // 0" is a lens without a name, from 7 to 21 mm, with no apertures known.
    const std::pair<const char*, const char*> cases[] = {
        {"jpeg/canon/eos-5d-mark-iii.jpg", "10|EF50mm f/2.5 Compact Macro +LSC|700 700 35 35"},
        {"cr2/canon-eos-5d-head.CR2", "198|EF50mm f/1.4 USM|500 500 14 14"},
        {"cr3/canon-eos-r6-pruned.CR3", "61182|RF70-200mm F2.8 L IS USM|700 2000 28 28"},
        {"crw/canon-powershot-g2.CRW", "65535||70 210 0 0"},
        {"jpeg/fujifilm/x-t3-rating-3.jpg", "|XF50mmF2 R WR|500 500 20 20"},
        {"jpeg/leica/m9.jpg", "30 2|Summicron-M 35mm f/2 ASPH.|350 350 20 20"},
        {"jpeg/minolta/dynax-7d.jpg", "38|Minolta AF 17-35mm F2.8-4 (D)|170 350 28 40"},
        {"jpeg/nikon/d4s.jpg", "B3 4C 62 62 14 14 B5 06||850 850 18 18"},
        {"jpeg/nikon/d70.jpg", "7F 40 2D 5C 2C 34 84 06||180 700 35 45"},
        {"nef/nikon-d1.NEF", "||200 200 28 28"},
        {"jpeg/olympus/e-p3.jpg", "0 13 10|OLYMPUS M.14-42mm F3.5-5.6 II R|140 420 35 56"},
        {"jpeg/panasonic/dmc-gh3.jpg", "|LUMIX G VARIO 12-35/F2.8|120 350 28 28"},
        {"rw2/panasonic-dmc-lx3-header.rw2", "||51 128 20 28"},
        {"jpeg/pentax/ist-dl.JPG", "3 20|smc PENTAX-F 35-80mm F4-5.6|350 800 40 56"},
        {"jpeg/pentax/k10d.jpg", "3 44|Sigma or Tamron Lens (3 44)|0 0 0 0"},
        {"pef/pentax-k-3-ii-head.pef", "8 242|smc PENTAX-DA* 16-50mm F2.8 ED AL [IF] SDM|160 500 28 28"},
        {"jpeg/sony/slt-a57.JPG", "57|Sony DT 50mm F1.8 SAM (SAL50F18)|500 500 18 18"},
        {"arw/sony-dslr-a200-head.ARW", "129|Tamron 70-300mm F4-5.6 LD|700 3000 40 56"},
        {"arw/sony-zv-e10-head.arw", "|E PZ 16-50mm F3.5-5.6 OSS|160 500 35 56"},
    };
    for (const auto& [file, lens] : cases)
    {
        const std::filesystem::path path = VykTest::Sample(file);
        VYKExifLocal exif;
        VYKStreamFile stream(path.wstring(), VYKStreamFile::kRead);
        const auto format = VYKImageFormatsToVYKExifFormats(
            VYKImage_GetFileFormatFromExtensionOnly(path.extension().wstring().substr(1)));
        // The format is checked before it is dereferenced. A file that can't be loaded ends the
        // test, while a wrong lens is reported and the next file follows.
        ASSERT_TRUE(format && VYKExif_PartialLoad(&exif, &stream, *format, LoadMakernote::Yes, nullptr));
        EXPECT_EQ(DescribeLens(exif), lens) << file;
    }
}

TEST(MakerNoteProcessors, FindLenses)
{
    const VykTest::LogCapture log;
    // The focal length at which the picture was taken helps to tell lenses that share a number. If
    // no such lens fits, as for number 21 at 28 mm, the number stays but name and ranges are
    // empty: "21||".
    const VYKPropertyID kFocal = kExifDirectory + 37386;
    // Exif gives this aperture in APEX units, where the f-number is 2 to the power of half the
    // value. So 3.0 is f/2.8, and 1.7 is about f/1.8, which fits the Canon EF 50mm f/1.8 below.
    const VYKPropertyID kMaxAperture = kExifDirectory + 37381;
    const VYKPropertyID kSpecification = kExifDirectory + 42034;
    // A name from Exif is kept, but "----" counts as no name.
    const VYKPropertyID kLensModel = kExifDirectory + 42036;
    const VYKPropertyID kNikonType = kMakerNoteDirectory + 131;
    // With a converter "TCON" and a focal length of 50 mm, the range 6.0 to 64.3 mm is multiplied
    // by 1.7 to 10.2 to 109.3 mm. A focal length of 7 mm lies below 10.2 mm, so the plain range is
    // expected although the tag names a converter.
    const VYKPropertyID kOlympusConverter{0, 34665, 37500, 8208, 1027};
    const VYKPropertyID kPanasonicWhiteBalance = kMakerNoteDirectory + 3;
    // The type may carry a mark in its upper part: 0xEF01 gives the identifier 1 and 0x4900 + 2345
    // gives 2345. With 0xFFFF it names no lens, and the number at position 7159 of tag 0x9401 is
    // used where it helps, as 33077 does for a lens with a teleconverter.
    const VYKPropertyID kSonyType = kMakerNoteDirectory + 45095;
    struct Case
    {
        const char* make;
        BodyType body;
        std::vector<Tag> tags;
        // The expected text in the form that DescribeLens gives.
        const char* lens;
    };
    // Twelve characters of version and filling, then the seven lens bytes from position 12 on. The
    // type from kNikonType is appended as the eighth, which gives "4A 48 24 24 24 0C 4D 02".
    const std::string samyang = "0204........\x4A\x48\x24\x24\x24\x0C\x4D";
    // Some rows come in pairs that differ in one detail. Number 23 on NikonZ6 is accepted with
    // ranges of 14 to 24 mm, but dropped with 14 to 30 mm at f/4, where just the recorded ranges
    // remain. For Panasonic, a name with "MC-20" doubles the focal lengths, 100 to 400 becoming
    // 200 to 800 mm, and the 16-bit number 0x0023 is printed low byte first, as "23 00". Bodies
    // without any tags, such as OlympusTG5, get the ranges of their fixed lens.
    const Case cases[] = {
        {"NIKON CORPORATION",
         NikonD850,
         {NumberAt(152, 30, 0, samyang), Short(kNikonType, 2), Tenths(kFocal, {100})},
         "4A 48 24 24 24 0C 4D 02|Samyang 10mm 1:2.8 ED AS NCS CS|100 100 28 28"},
        {"NIKON CORPORATION",
         NikonZ6,
         {NumberAt(152, 48, 23, "0800"), Short(kNikonType, 0), Tenths(kSpecification, {140, 240, 28, 28})},
         "23||140 240 28 28"},
        {"NIKON CORPORATION",
         NikonZ6,
         {NumberAt(152, 48, 23, "0800"), Short(kNikonType, 0), Tenths(kSpecification, {140, 300, 40, 40})},
         "||140 300 40 40"},
        {"OLYMPUS CORPORATION", OlympusTG5, {}, "||45 180 20 49"},
        {"OLYMPUS CORPORATION",
         OlympusStylus1,
         {Text(kOlympusConverter, "TCON"), Tenths(kFocal, {500})},
         "||102 1093 28 28"},
        {"OLYMPUS CORPORATION",
         OlympusStylus1,
         {Text(kOlympusConverter, "TCON"), Tenths(kFocal, {70})},
         "||60 643 28 28"},
        {"SAMSUNG",
         SamsungNX10,
         {Text({0, 305}, "01.40"), Text(kMakerNoteDirectory, "note"), NumberAt(128, 10279, 11)},
         "11|Samsung NX 45mm F1.8 2D/3D|450 450 18 18"},
        {"SAMSUNG",
         SamsungNX10,
         {Text({0, 305}, "01.20"), Text(kMakerNoteDirectory, "note"), NumberAt(128, 10451, 2),
          Tenths(kFocal, {600})},
         "||"},
        {"SAMSUNG",
         SamsungNX1,
         {Short(kMakerNoteDirectory + 40963, 3), Tenths(kSpecification, {500, 2000, 40, 56})},
         "3|Samsung NX 50-200mm F4-5.6 ED OIS|500 2000 40 56"},
        {"SAMSUNG", SamsungEX2, {}, "65535||52 173 14 27"},
        {"SAMSUNG",
         SamsungGX20,
         {{kMakerNoteDirectory + 63, kPropertyTypeByte, {8, 61}}},
         "8 61|HD PENTAX-D FA 28-105mm F3.5-5.6 ED DC WR|280 1050 35 56"},
        {"SIGMA", UnidentifiedSigma, {Text(kMakerNoteDirectory + 39, "4103")}, "||300 300 28 28"},
        // 0x583 and 0x512; the last would be another lens if it was decimal.
        {"SIGMA", UnidentifiedSigma, {Text(kMakerNoteDirectory + 39, "583")}, "||170 500 28 28"},
        {"SIGMA", UnidentifiedSigma, {Text(kMakerNoteDirectory + 39, "512")}, "||150 300 35 45"},
        {"SIGMA", UnidentifiedSigma, {Text(kMakerNoteDirectory + 39, "5A8")}, "||700 3000 40 56"},
        {"SIGMA", SigmaFP, {Short(kMakerNoteDirectory + 39, 0x400E)}, "||500 500 18 18"},
        {"SIGMA",
         UnidentifiedSigma,
         {Text(kMakerNoteDirectory + 39, "0x129"), Tenths(kSpecification, {180, 350, 18, 18})},
         "||180 350 18 18"},
        {"Parrot", ParrotAnafi, {}, "||200 700 24 24"},
        {"Nokia", NokiaLumia1520, {}, "||260 260 24 24"},
        {"Panasonic", PanasonicLX100, {Short(kPanasonicWhiteBalance, 1)}, "||109 340 17 28"},
        {"Panasonic",
         PanasonicGH5,
         {Short(kPanasonicWhiteBalance, 1), Text(kMakerNoteDirectory + 81, "M.100-400mm F5.0-6.3 + MC-20")},
         "|M.100-400mm F5.0-6.3 + MC-20|2000 8000 102 130"},
        {"Panasonic",
         PanasonicG9,
         {Short(kPanasonicWhiteBalance, 1), Text(kMakerNoteDirectory + 81, "OLYMPUS DIGITAL 14-42mm Lens"),
          Short(kMakerNoteDirectory + 196, 0), Short(kMakerNoteDirectory + 197, 0x0023)},
         "0 23 00|OLYMPUS DIGITAL 14-42mm Lens|140 420 35 56"},
        // The name of an ordinary lens stays, and a converter gives three lenses one number.
        {"SONY",
         SonyA7RV,
         {Short(kSonyType, 0xFFFF), NumberAt(0x9401, 7159, 32808), Text(kLensModel, "FE 55mm")},
         "|FE 55mm|"},
        {"SONY",
         SonyA7,
         {Short(kSonyType, 0x4900 + 2345), Tenths(kFocal, {300}), Tenths(kMaxAperture, {30}),
          Tenths(kSpecification, {300, 300, 28, 28})},
         "2345|Sigma 30mm F2.8 DN | A|300 300 28 28"},
        // A lens of Canon behind an adapter, a number that three lenses have, a teleconverter, and an unknown
        // lens.
        {"SONY",
         SonyA7,
         {Short(kSonyType, 0xEF01), Tenths(kFocal, {500}), Tenths(kMaxAperture, {17})},
         "1|Canon EF 50mm f/1.8|500 500 18 18"},
        {"SONY",
         SonyA900,
         {Short(kSonyType, 7), Tenths(kFocal, {3500}), Tenths(kMaxAperture, {53})},
         "7|Minolta AF 100-400mm F4.5-6.7 APO|1000 4000 45 67"},
        // The numbers 25501 and 45851 without their last digit, one of three digits, and a manual lens.
        {"SONY",
         SonyA7,
         {Short(kSonyType, 2550), Tenths(kFocal, {500}), Tenths(kMaxAperture, {15})},
         "2550|Minolta AF 50mm F1.7|500 500 17 17"},
        {"KONICA MINOLTA",
         Minolta5D,
         {Short(kMakerNoteDirectory + 268, 4585), Tenths(kFocal, {3000}), Tenths(kMaxAperture, {30})},
         "4585|Tamron SP AF 300mm F2.8 LD IF|3000 3000 28 28"},
        {"SONY", SonyA900, {Short(kSonyType, 21), Tenths(kFocal, {280}), Tenths(kMaxAperture, {40})}, "21||"},
        {"SONY", SonyA7, {Short(kSonyType, 0xFFFF), Text(kLensModel, "----")}, "||"},
        {"OLYMPUS CORPORATION", OlympusEP1, {Text({0, 34665, 37500, 8208, 515}, "None")}, "||"},
        // A file of ours names the lens, but the camera has recorded no ranges.
        {"SONY",
         SonyA200,
         {Short(kSonyType, 40), Tenths(kFocal, {300}), Tenths(kMaxAperture, {40}),
          Text(kLensModel, "Minolta/Sony AF DT 18-70mm F3.5-5.6 (D)")},
         "40|Minolta/Sony AF DT 18-70mm F3.5-5.6 (D)|180 700 35 56"},
        {"SONY",
         SonyA7RV,
         {Short(kSonyType, 0xFFFF), NumberAt(0x9401, 7159, 33077), Text(kLensModel, "FE 100-400mm")},
         "33077|Sony FE 100-400mm F4.5-5.6 GM OSS + 1.4X Teleconverter|"},
        {"SONY",
         SonyA77,
         {Short(kSonyType, 0xFFFF), NumberAt(0x9050, 200, 1), Text(kLensModel, "a lens")},
         "|a lens|"},
    };
    for (const Case& test : cases)
        EXPECT_EQ(DescribeLens(Process(test.make, test.body, test.tags)), test.lens) << test.make;
}

TEST(MakerNoteProcessors, ReadTheSharpeningOfNikonBodies)
{
    const VykTest::LogCapture log;
    // Stands for a missing tag. It can't be 0, because 0 is a level that some rows expect.
    constexpr int kNone = -1;
    // Body, tag, position in the tag, raw number and expected level. The tag and the position
    // depend on the body: 189 for NikonP7800 but 35 for the others, and positions from 49 to 57.
    // On NikonD810 and NikonD3400 at position 51 the results fit quarter steps above 128: 136
    // gives 8 / 4 = 2 and 148 gives 20 / 4 = 5, while 129 gives nothing.
    const std::tuple<BodyType, int, std::size_t, int, int> cases[] = {
        {NikonD810, 35, 51, 0, 4},        {NikonD810, 35, 51, 129, kNone}, {NikonD810, 35, 51, 136, 2},
        {NikonD3400, 35, 51, 148, 5},     {NikonD610, 35, 50, 131, 3},     {NikonP7800, 189, 50, 133, 4},
        {NikonZ7, 35, 57, 116, 0},        {NikonZ7, 35, 57, 200, 6},       {Nikon1J4, 35, 50, 0, 3},
        {NikonZ7II, 35, 57, 100, 0},      {NikonZFC, 35, 57, 121, 1},      {NikonD3, 35, 51, 131, kNone},
        {NikonD3400, 35, 49, 131, kNone}, {NikonZ5, 35, 55, 130, 4},       {NikonZ5, 35, 55, 120, 0},
    };
    for (const auto& [body, tag, position, raw, expected] : cases)
    {
        const VYKExifLocal exif =
            Process("NIKON CORPORATION", body, {NumberAt(tag, position, static_cast<std::uint16_t>(raw))});
        EXPECT_EQ(exif.GetTagValueIfPresent<int>({9, 46}).value_or(kNone), expected) << body << " " << raw;
    }
    // The raw number 100 fits this message if 116 is the zero point, as the row with 116 and level
    // 0 suggests: 100 - 116 = -16. Such a number is logged and still yields level 0 instead of a
    // missing tag.
    EXPECT_TRUE(log.Contains("value -16 is not within the range [0; 48]"));
}

TEST(PentaxMakerNote, ListsItsLenses)
{
    std::vector<unsigned int> types;
    VYKMakerNoteCodec_Pentax::EnumerateKnownPentaxLensInfos(
        [&](unsigned int type, const Vyk::SLensInfo&) { types.push_back(type); });
    // The exact count changes with each lens that is added to or removed from the table, so this
    // number has to be adjusted along with it.
    EXPECT_EQ(types.size(), 262U);
    // Equal neighbours pass this check, which matters because one type may stand for several
    // lenses; GetLensInfos returns a list for that reason.
    EXPECT_TRUE(std::ranges::is_sorted(types));
    // at(0) throws on an empty list, so a lost entry fails the test in a defined way. The number
    // right after it is unknown and must give an empty list, not the nearest lens.
    EXPECT_EQ(VYKMakerNoteCodec_Pentax::GetLensInfos(7937).at(0).get().name, "GR Lens");
    EXPECT_TRUE(VYKMakerNoteCodec_Pentax::GetLensInfos(7938).empty());
}
