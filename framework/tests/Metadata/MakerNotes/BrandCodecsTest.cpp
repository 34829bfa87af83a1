/*
 * Decodes maker notes with the codecs of several brands and checks the tags that appear in the
 * store. Some notes are put together in memory from a brand's header and a one-entry directory;
 * others come from sample files, which LoadSample parses as TIFF and then decodes. The remaining
 * tests choose codecs by make and model, move or damage notes to see that decoding copes, and
 * check two value classes on moves. A codec works on the store it was created with, so the note
 * must be in that store before Decode is called.
 */
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/MakerNotes/MakerNote.h>
#include <Vyk/Metadata/MakerNotes/MakerNoteParserProvider.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Tiff/TiffParser.h>

#include "Metadata/MakerNotes/MakerNoteCodecCommon.h"
#include "Metadata/MakerNotes/MakerNoteFactory.h"
#include "Metadata/MakerNotes/PanasonicMakerNote.h"
#include "Metadata/Tiff/TiffBytes.h"
#include "Metadata/Tiff/TiffSamples.h"
#include "Support/LogCapture.h"
#include "Support/RawFiles.h"
#include "Support/Samples.h"

#include <gtest/gtest.h>

using namespace std::string_literals;
using Vyk::kMakerNoteDirectory;

namespace
{

// Asks for the codec by its identifier, so no make or model has to be in the store. Decode writes
// the tags it finds into exif, which therefore has to outlive the codec.
std::unique_ptr<VYKMakerNoteCodec> MakeCodec(EMakerNoteCodecsID id, VYKExif& exif)
{
    Vyk::MakerNoteParserProvider parsers("");
    return parsers.GetCodec(Vyk::MakerNoteIdentifier(exif), BodyType{}, id, exif);
}

/// A sample with its maker note decoded.
VYKExifLocal LoadSample(const std::string& file, BodyType body = {})
{
    // A name that matches no sample gives back an empty store.
    VYKExifLocal exif;
    // The folder is the part of the name before the last slash: "jpeg/nikon/d4s.jpg" searches
    // "jpeg/nikon".
    for (const VykTest::TiffSample& sample : VykTest::TiffSamples(file.substr(0, file.rfind('/'))))
        if (sample.file == file)
        {
            VYKStreamBuffer stream(sample.data.data(), sample.data.size());
            EXPECT_TRUE(TiffParser(stream, exif).ParseTiff());
            EXPECT_TRUE(VYKMakerNote_ParseBuffer(exif, body, nullptr, nullptr, nullptr));
        }
    return exif;
}

}  // namespace

TEST(MakerNoteCodecs, KnowTheHeadersOfTheirBrands)
{
    using Id = EMakerNoteCodecsID;
    // A null error means that the note must decode; otherwise decoding fails and the log contains
    // the text. The s suffix keeps the zeros inside the headers, which a plain C string would be
    // cut at. Nikon's header carries a TIFF header of its own, whose offset 8 leads right behind
    // it, to the appended directory, while 0xFF leads past the end of the short note.
    const std::tuple<Id, std::string, const char*> cases[] = {
        {Id::Olympus, "OLYMP\0\2\0"s, nullptr},
        {Id::Olympus, "OLYMP\0\1\0"s, "header failed"},
        {Id::Olympus, "OLYMPUS\0II\3\0"s, nullptr},
        {Id::Olympus, "OM SYSTEM\0\0\0II\4\0"s, nullptr},
        {Id::Olympus, "OM SYSTEM\0\0\0II\3\0"s, "Unexpected makernote version 3."},
        {Id::Pentax, "AOC\0II"s, nullptr},
        {Id::Pentax, "AOC\0MM"s, nullptr},  // the table was written anew, the mark was not
        {Id::Pentax, "PENTAX \0II"s, nullptr},
        {Id::Pentax, "AOC\0  "s, nullptr},
        {Id::Pentax, "PENTAX \0XY"s, "byte order is invalid."},
        {Id::Pentax, "RICOH\0II"s, nullptr},
        {Id::Pentax, "", nullptr},
        {Id::Samsung, "AOC\0II"s, nullptr},
        {Id::Panasonic, "Panasonic\0\0\0"s, nullptr},
        {Id::Sigma, "SIGMA\0\0\0\1\0"s, nullptr},
        {Id::Sony, "SONY DSC \0\0\0"s, nullptr},
        {Id::Nikon, "Nikon\0\2\0\0\0II*\0\x8\0\0\0"s, nullptr},
        {Id::Nikon, "Nikon\0\2\0\0\0II*\0\xFF\0\0\0"s, "header failed"},
    };
    // One entry: tag 1, type 3 (16 bits), count 1, value 5. The first 8 bytes are the TIFF header
    // and are cut off, since the brand's header takes its place.
    const std::string directory = std::string(VykTest::TiffBytes().Table({{1, 3, 1, 5}})).substr(8);
    for (const auto& [id, header, error] : cases)
    {
        const VykTest::LogCapture log;
        const std::string note = header + directory;
        VYKExifLocal exif;
        ASSERT_TRUE(exif.SetRawTagValue(kMakerNoteDirectory, 7, {note.begin(), note.end()}));
        EXPECT_EQ(MakeCodec(id, exif)->Decode(nullptr, nullptr), error == nullptr) << header;
        // Tag 1 must show up with its 5 after a success and must be absent after a failure, so a
        // refused note leaves no such tag behind.
        EXPECT_EQ(exif.GetTagValueIfPresent<int>(kMakerNoteDirectory + 1),
                  error ? std::nullopt : std::optional(5))
            << header;
        EXPECT_TRUE(!error || log.Contains(error)) << header;
    }
}

TEST(MakerNoteCodecs, AreFoundForEverySpellingOfAKnownCamera)
{
    using Id = EMakerNoteCodecsID;
    // Neither make nor model decides alone: "PENTAX" with "GR II" belongs to Ricoh, and "Nikon"
    // with an unknown model gets no codec. The case of the letters in the make doesn't matter for
    // Pentax.
    const std::tuple<const char*, const char*, Id> cases[] = {
        {"Nikon", "Nikon D850", Id::Nikon},   {"Ravlen", "Ravlen", Id::Vyk},
        {"Hasselblad", "M3E", Id::DJI},       {"PENTAX", "GR II", Id::Ricoh},
        {"pentax", "PENTAX K-3", Id::Pentax}, {"Nikon", "unheard of", Id::None},
    };
    for (const auto& [make, model, id] : cases)
    {
        VYKExifLocal exif;
        VykTest::SetTags(exif, {{"0:271", make}, {"0:272", model}});
        EXPECT_EQ(Vyk::ChooseMakerNoteCodec(Vyk::MakerNoteIdentifier(exif)), id) << make << ' ' << model;
        // A codec must be missing exactly when the choice is None, so the provider and
        // ChooseMakerNoteCodec can't drift apart.
        EXPECT_EQ(Vyk::MakerNoteParserProvider("").GetCodec(Vyk::MakerNoteIdentifier(exif), BodyType{},
                                                            exif) == nullptr,
                  id == Id::None)
            << make << ' ' << model;
    }
}

TEST(MakerNoteCodecs, TellTheFactsOfSamples)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    const VykTest::LogCapture log;
    // The numbers are expected just as the note holds them, with a leading "NO= " or with blanks
    // behind. Trimming them in a codec would fail this test.
    const std::pair<const char*, const char*> serialNumbers[] = {
        {"jpeg/nikon/d4s.jpg", "2004884"},
        {"jpeg/nikon/d70.jpg", "NO= 20025585        "},
        {"jpeg/olympus/e-p3.jpg", "B9V508278                      "},
        {"jpeg/panasonic/dmc-fz5.jpg", "S000501110223"},
        {"jpeg/ricoh/pentax-k-1.jpg", "6350536"},
        {"jpeg/sigma/sd15.jpg", "1001044"},
        {"jpeg/sony/slt-a57.JPG", ""},
    };
    for (const auto& [file, number] : serialNumbers)
    {
        VYKExifLocal exif = LoadSample(file);
        const auto id = VYKMakerNoteCodec::GetMakerNoteCodecID(exif.GetTagValue({0, 271}).AsString(), "");
        // A missing number and an empty one count as the same, which the last row relies on.
        EXPECT_STREQ(MakeCodec(id, exif)->GetSerialNumber().value_or("").c_str(), number) << file;
    }
    VYKExifLocal nikon = LoadSample("jpeg/nikon/d4s.jpg");
    EXPECT_EQ(MakeCodec(EMakerNoteCodecsID::Nikon, nikon)->GetTimezone(),
              (Vyk::Metadata::DateTime::TimeZoneOffset{1, 5, 0}));

    // A section of Panasonic's dump is named "AE".
    VYKExifLocal panasonic = LoadSample("jpeg/panasonic/dmc-fz5.jpg");
    // The section's two letters are read as a little-endian number: 'A' is 0x41 and 'E' is 0x45,
    // which makes 0x4541.
    EXPECT_EQ(panasonic.GetTagValue(kMakerNoteDirectory + VYKPropertyID{33, 0x4541, 0x453C}),
              Vyk::Value(467u));
    // Parsing the note again must not bring back a software tag that was taken out of the store.
    EXPECT_TRUE(panasonic.RemoveTag({0, 305}));
    EXPECT_TRUE(VYKMakerNote_ParseBuffer(panasonic, {}, nullptr, nullptr, nullptr));
    EXPECT_FALSE(panasonic.HasTag({0, 305})) << "software that nobody recorded";
    EXPECT_EQ(LoadSample("jpeg/olympus/e-p3.jpg")
                  .GetTagValueIfPresent<int>(kMakerNoteDirectory + VYKPropertyID{8208, 519}),
              14);

    const VYKExifLocal sony = LoadSample("arw/sony-dslr-a200-head.ARW");
    EXPECT_EQ(sony.GetTagValue(kMakerNoteDirectory + VYKPropertyID{276, 89}), Vyk::Value(2u))
        << "noise reduction";
    EXPECT_EQ(GetMakernoteModelTagValue(UnidentifiedSony, sony), SonyA200);
    EXPECT_EQ(GetMakernoteModelTagValue(UnidentifiedPentax, LoadSample("pef/pentax-k-3-ii-head.pef")),
              PentaxK3II);
}

TEST(MakerNoteCodecs, TellHowPanasonicPacksSensorData)
{
    // The number alone doesn't decide: 5 means uncompressed for PanasonicG9 but not for
    // PanasonicGH5, where 7 does so for PanasonicG9II.
    const std::tuple<int, BodyType, bool> cases[] = {
        {5, PanasonicG9, true}, {7, PanasonicG9II, true}, {6, PanasonicG9, false}, {5, PanasonicGH5, false}};
    for (const auto& [format, body, isUncompressed] : cases)
    {
        VYKExifLocal exif;
        // A 16-bit value as raw bytes with the low byte first, so 5 becomes 05 00.
        const std::vector<signed char> bytes{static_cast<signed char>(format), 0};
        ASSERT_TRUE(exif.SetRawTagValue({0, 45}, kPropertyTypeShort, bytes));
        EXPECT_EQ(IsPanasonicUncompressedRaw(exif, body), isUncompressed) << format << body;
    }
    // Without tag 0:45 the answer is no.
    EXPECT_FALSE(IsPanasonicUncompressedRaw(VYKExifLocal(), PanasonicG9));
}

TEST(MakerNoteCodecs, ReadTheSpeedThatExifCannotHold)
{
    // Exif's speed, the code in the note's tag 20, and the speed expected at {9, 53}. The code
    // counts where Exif says 65535, the largest 16-bit number, or 0. With 400 in Exif the code 45
    // is ignored, and the code 46 yields nothing; both show as 0 here through value_or.
    const std::tuple<int, std::uint16_t, int> cases[] = {
        {65535, 45, 819200}, {0, 259, 70}, {65535, 3200, 3200}, {65535, 46, 0}, {400, 45, 0}};
    for (const auto& [exifSpeed, code, speed] : cases)
    {
        const std::string note =
            "AOC\0II"s + std::string(VykTest::TiffBytes().Table({{20, 3, 1, code}})).substr(8);
        VYKExifLocal exif;
        ASSERT_TRUE(exif.SetTagValue({0, 34665, 34855}, exifSpeed) &&
                    exif.SetRawTagValue(kMakerNoteDirectory, 7, {note.begin(), note.end()}));
        ASSERT_TRUE(MakeCodec(EMakerNoteCodecsID::Pentax, exif)->Decode(nullptr, nullptr));
        EXPECT_EQ(exif.GetTagValueIfPresent<int>({9, 53}).value_or(0), speed) << code;
    }
}

TEST(MakerNoteIdentifier, StaysEqualWhenItIsMoved)
{
    // The make is long because short strings are usually held inside the string object, where a
    // move is a mere copy. With a long one, a move that empties its source would show up in the
    // comparison.
    Vyk::MakerNoteIdentifier source("a make that is not stored inline", "model");
    const Vyk::MakerNoteIdentifier target = std::move(source);
    EXPECT_EQ(source, target);
}

TEST(PanasonicRawTags, KeepTheirValuesWhenAssignedToThemselves)
{
    PanasonicRawTags tags;
    tags.embeddedJpeg = {1, 2, 3};
    // Going through a reference keeps the self-move from being plain to the compiler, which may
    // warn about it. A vector that is moved to itself has no guaranteed content, so the class has
    // to take care of this case.
    PanasonicRawTags& same = tags;
    tags = std::move(same);
    EXPECT_EQ(tags.embeddedJpeg.size(), 3U);
}

TEST(MakerNoteCodecs, FindTheValuesOfNotesThatAnotherProgramMoved)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    constexpr VYKPropertyID kPlace{15, 1, 5};
    const VykTest::LogCapture log;
    const char* const files[] = {"jpeg/pentax/ist-dl.JPG",     "jpeg/minolta/dynax-7d.jpg",
                                 "jpeg/panasonic/dmc-fz5.jpg", "jpeg/sigma/sd15.jpg",
                                 "jpeg/sony/slt-a57.JPG",      "jpeg/sony/ilce-7r.jpg"};
    for (const VykTest::TiffSample& sample : VykTest::TiffSamples("jpeg"))
    {
        if (std::ranges::find(files, sample.file) == std::end(files)) continue;
        // Shifts the recorded place of the note by the distance before decoding, as if another
        // program had moved the note without adjusting the offsets inside. The codec then has to
        // find the true shift by itself.
        const auto decode = [&](int distance) {
            VYKExifLocal exif;
            VYKStreamBuffer stream(sample.data.data(), sample.data.size());
            EXPECT_TRUE(TiffParser(stream, exif).ParseTiff());
            const Vyk::Value place = exif.GetTagValue(kPlace);
            exif.SetTagValue(kPlace, place.AsInt() + distance);
            EXPECT_TRUE(VYKMakerNote_ParseBuffer(exif, BodyType{}, nullptr, nullptr, nullptr));
            // Puts the recorded place back; otherwise the stores would differ in this tag alone
            // and the comparison below would fail.
            exif.SetTagValue(kPlace, place);
            return exif;
        };
        // Distances in both directions, small and large, must give the same store as the note at
        // its own place.
        for (const int distance : {-300, -10, 4, 200})
            EXPECT_TRUE(decode(distance) == decode(0)) << sample.file << distance;
    }
}

TEST(MakerNoteCodecs, SurviveDamage)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    VykTest::LogCapture log(Vyk::LogLevel::Error);
    Vyk::MakerNoteParserProvider parsers("");
    int decodedCount = 0;
    for (const VykTest::TiffSample& sample : VykTest::TiffSamples())
    {
        SCOPED_TRACE(sample.file);
        VYKExifLocal original;
        VYKStreamBuffer stream(sample.data.data(), sample.data.size());
        if (!TiffParser(stream, original).ParseTiff()) continue;
        const Vyk::MakerNoteIdentifier camera(original);
        std::vector<signed char> note = original.GetRawTagValue(kMakerNoteDirectory);
        // Damages at most the first 2048 bytes, at every 13th position. That makes up to 158
        // positions with two kinds of damage each, which keeps the run short for large notes.
        const std::size_t end = std::min<std::size_t>(note.size(), 2048);
        for (std::size_t position = 0; position < end; position += 13)
            for (const bool isCut : {true, false})
            {
                VYKExifLocal exif;
                VYKExifLocal tags;
                // Either the note ends at the position, which makes it empty at position 0, or it
                // keeps its length and one byte is inverted below.
                std::vector<signed char> damaged(note.begin(), isCut ? note.begin() + position : note.end());
                if (!isCut) damaged[position] = static_cast<signed char>(~damaged[position]);
                exif.SetTagValue({0, 271}, camera.make);
                // The codec gets the note's original place, since offsets inside may count from
                // the start of the file.
                exif.SetTagValue({15, 1, 5}, original.GetTagValue({15, 1, 5}));
                exif.SetRawTagValue(kMakerNoteDirectory, kPropertyTypeUndefined, damaged);
                const auto codec = parsers.GetCodec(camera, BodyType{}, exif);
                // Leaves the inner loop alone; the outer one goes on with the next position.
                if (!codec) break;
                // Decode's bool adds 1 for a success and 0 for a failure. Either is fine for a
                // damaged note; the sum is checked at the end.
                decodedCount += codec->Decode(nullptr, nullptr);
                exif.SetTagValue({15, 1, 18}, 100000);  // where it moves to
                const std::size_t encodedSize = VYKMakerNoteCodec_Common::Reencode(*codec).size();
                // A note that isn't strict TIFF must either be given up, with an empty result, or
                // keep its exact size.
                EXPECT_TRUE(codec->IsStrictTiff() || encodedSize == 0 || encodedSize == damaged.size());
                // Runs the processor on whatever was decoded, with the same body for each camera.
                // The result is ignored: it just has to return.
                parsers.GetProcessor(camera, NikonD810, exif, tags, std::nullopt)->ProcessTags();
            }
        log.Clear();
    }
    // Makes sure that the loop did real work; if the codecs refused nearly everything, the checks
    // above would prove little.
    EXPECT_GT(decodedCount, 1000);
}
