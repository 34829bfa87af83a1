/*
 * Exercises the maker note codecs from choice to decoding and encoding, using a made-up brand on
 * top of the common codec. Notes are built as byte blocks, stored as tag 7 of the maker note
 * directory, decoded into "M:" tags and then listed as text for comparison. Further tests put them
 * back into a TIFF file, damage them or leave them without a codec. The last ones cover two
 * questions about the camera that decide how raw files are treated.
 */
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/MakerNotes/MakerNote.h>
#include <Vyk/Metadata/MakerNotes/MakerNoteParserProvider.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Tiff/TiffDumper.h>
#include <Vyk/Metadata/Tiff/TiffParser.h>

#include "Metadata/MakerNotes/MakerNoteCodecCommon.h"
#include "Metadata/Tiff/TiffBytes.h"
#include "Metadata/Tiff/TiffSamples.h"
#include "Support/LogCapture.h"
#include "Support/Samples.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace std::string_literals;
using testing::ElementsAre;
using VykTest::TiffBytes;

namespace
{

/// A brand whose maker note has a header, and a directory behind tag 9.
class TestCodec : public VYKMakerNoteCodec_Common
{
public:
    // Without a header the directory begins at the first byte of the note.
    explicit TestCodec(VYKExif& exif, std::string header = "")
        : VYKMakerNoteCodec_Common(BodyType{}, exif), header_(std::move(header))
    {
    }

    bool CanEncode() const override { return true; }
    bool MustBeReencoded() const override { return true; }
    // Lets Decode work out by how much the stored offsets are off, which the tests with offsets
    // above 1000 depend on.
    bool NeedsOffsetCorrection() const override { return true; }
    bool GetHeader(VYKStream& stream) const override
    {
        return stream.WriteExactly(header_.data(), header_.size());
    }
    // The value of tag 9 is taken as the offset of another directory, whose tags then appear as
    // "M:9:...".
    bool IsSubIFD(const VYKPropertyID& tag) const override { return tag.GetTag() == 9; }

protected:
    bool ReadAndCheckHeader() override
    {
        // A match also moves the stream past the header, so that the directory is read from the
        // right place.
        return header_.empty() ||
               CompareAndMoveCurrent(header_.data(), static_cast<unsigned int>(header_.size()));
    }

private:
    std::string header_;
};

/// Without the TIFF header that the builder begins with.
std::string Block(const TiffBytes& bytes) { return std::string(bytes).substr(8); }

void SetMakerNote(VYKExif& exif, const std::string& block)
{
    // A failed assertion leaves only this helper, not the test that called it.
    ASSERT_TRUE(exif.SetRawTagValue(Vyk::kMakerNoteDirectory, 7, {block.begin(), block.end()}));
}

// Lists the decoded tags as "path=value" in the order of enumeration, which the tests rely on when
// they compare by position.
std::vector<std::string> MakerNoteTags(const VYKExif& exif)
{
    std::vector<std::string> tags;
    exif.EnumerateTags(VYKExif::kMakerNoteTags, [&](const VYKPropertyID& path, const VYKExif&) {
        tags.push_back(path.ToString() + "=" + exif.GetTagValue(path).StringRepr());
        return true;
    });
    return tags;
}

}  // namespace

TEST(MakerNoteCodec, IsChosenByTheNameOfTheCamera)
{
    // The make is trimmed before the comparison, but its case matters. Where a make covers several
    // brands the model decides: "L1D-20c " from Hasselblad is a DJI camera, and a PENTAX from
    // Ricoh keeps the Pentax codec.
    const std::tuple<const char*, const char*, EMakerNoteCodecsID> cases[] = {
        {" Canon\r\n", "any", EMakerNoteCodecsID::Canon},
        {"canon", "any", EMakerNoteCodecsID::None},
        {"", "", EMakerNoteCodecsID::None},
        {"Hasselblad", "L1D-20c ", EMakerNoteCodecsID::DJI},
        {"Hasselblad", "X1D", EMakerNoteCodecsID::Hasselblad},
        {"LEICA CAMERA AG", "LEICA Q2", EMakerNoteCodecsID::Leica},
        {"RICOH IMAGING COMPANY, LTD.", "GR II", EMakerNoteCodecsID::Ricoh},
        {"RICOH IMAGING COMPANY, LTD.", "PENTAX K-3", EMakerNoteCodecsID::Pentax},
    };
    for (const auto& [make, model, id] : cases)
        EXPECT_EQ(VYKMakerNoteCodec::GetMakerNoteCodecID(make, model), id) << make << " " << model;
}

TEST(MakerNoteCodec, DecodesADirectoryWhoseOffsetsCountFromElsewhere)
{
    for (const bool littleEndian : {true, false})
    {
        SCOPED_TRACE(littleEndian);
        // Values lie at 42 behind the header; the note says 1042.
        const std::string block =
            "BRAND\0"s + Block(TiffBytes(littleEndian)
                                   .Table({{1, 2, 6, 1042}, {2, 4, 1, 7}, {3, 2, 500, 1042}})
                                   .Text("value\0"s));
        const VykTest::LogCapture log;
        VYKExifLocal exif;
        SetMakerNote(exif, block);
        // Starts at 1 so that the 0 expected below must have been written by Decode.
        unsigned int result = 1;
        EXPECT_TRUE(TestCodec(exif, "BRAND\0"s).Decode(&result, nullptr));
        EXPECT_EQ(result, 0u);
        // Tag 3 claims 500 characters, more than the block holds. It is dropped without spoiling
        // the other two, and its path is noted in {15, 1, 99}.
        EXPECT_THAT(MakerNoteTags(exif), ElementsAre("M:1=\"value\"", "M:2=7"));
        // The byte order is kept as the TIFF mark, "II" or "MM".
        EXPECT_EQ(exif.GetTagValue({15, 1, 10}), Vyk::Value(littleEndian ? 0x4949u : 0x4D4Du));
        // The directory takes 2 + 3 * 12 + 4 = 42 bytes, so the first value lies at 42. The note
        // says 1042, and the difference is the correction.
        EXPECT_EQ(exif.GetTagValue({15, 1, 18}), Vyk::Value(1000));
        EXPECT_STREQ(exif.GetTagValue({15, 1, 99}).AsCStr(), "M:3");

        EXPECT_FALSE(TestCodec(exif, "OTHER\0"s).Decode(nullptr, nullptr));
        EXPECT_TRUE(log.Contains("checking the makernote header failed."));
    }
}

TEST(MakerNoteCodec, EncodesWhatItDecodes)
{
    const std::string header = "BRAND\0"s;
    // All offsets are 1000 too high. The first directory takes 2 + 2 * 12 + 4 = 30 bytes, the text
    // ends at 36 where the second directory begins, and that one takes 18, which puts the rational
    // 1/3 at 54.
    const std::string block = header + Block(TiffBytes()
                                                 .Table({{1, 2, 6, 1030}, {9, 4, 1, 1036}})
                                                 .Text("value\0"s)
                                                 .Table({{4, 5, 1, 1054}})
                                                 .Numbers<std::uint32_t>({1, 3}));
    VYKExifLocal exif;
    SetMakerNote(exif, block);
    TestCodec codec(exif, header);
    ASSERT_TRUE(codec.Decode(nullptr, nullptr));
    const std::vector<std::string> tags = MakerNoteTags(exif);
    EXPECT_THAT(tags,
                ElementsAre("M:1=\"value\"", testing::StartsWith("M:9="), testing::StartsWith("M:9:4=")));
    const std::vector<signed char> encoded = VYKMakerNoteCodec_Common::Reencode(codec);
    // Equal bytes mean that the header, the layout and even the shift of 1000 are restored.
    EXPECT_EQ(std::string(encoded.begin(), encoded.end()), block);

    // In a file, its offsets count from the TIFF header.
    ASSERT_TRUE(exif.SetTagValue({0, 271}, "maker"));
    VYKMutableStreamBuffer stream;
    // The codec is passed along so that the note is written anew for its place in the file.
    ASSERT_TRUE(TiffDumper(exif, stream, &codec).Dump(true));
    VYKExifLocal parsed;
    // The stream stands at its end after writing and must be rewound before the parser can read
    // it.
    ASSERT_TRUE(stream.Seek(0, VYKStream::kFromStart) && TiffParser(stream, parsed).ParseTiff());
    EXPECT_EQ(parsed.GetTagBytesCount(Vyk::kMakerNoteDirectory), block.size());
    ASSERT_TRUE(TestCodec(parsed, header).Decode(nullptr, nullptr));
    EXPECT_EQ(MakerNoteTags(parsed)[0], tags[0]);
    // M:9 is not compared, because its value is an offset and changes with the position of the
    // note.
    EXPECT_EQ(MakerNoteTags(parsed)[2], tags[2]);
}

TEST(MakerNoteCodec, FindsTheMakerNoteOfConvertedFiles)
{
    // In big-endian order a short fills the first two of the four value bytes, hence the shift by
    // 16.
    const std::string block = Block(TiffBytes(false).Table({{1, 3, 1, 5 << 16}}));
    // The length 0x18 covers two bytes of byte order, four bytes for the original offset and the
    // block of 2 + 12 + 4 = 18 bytes. The loop also tries the block without this wrapping.
    const std::string privateData = "Adobe\0MakN\0\0\0\x18MM\0\0\0\0"s + block;
    for (const std::string& data : {privateData, block})
    {
        VYKExifLocal exif;
        EXPECT_TRUE(exif.SetRawTagValue({0, 50740}, 1, {data.begin(), data.end()}));
        EXPECT_TRUE(TestCodec(exif).Decode(nullptr, nullptr));
        EXPECT_THAT(MakerNoteTags(exif), ElementsAre("M:1=5"));
        // Only the block itself is stored as the maker note; the wrapping is left behind.
        EXPECT_EQ(exif.GetTagBytesCount(Vyk::kMakerNoteDirectory), block.size());
    }
}

TEST(MakerNoteCodec, SurvivesDamage)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    VykTest::LogCapture log(Vyk::LogLevel::Error);
    int decodedCount = 0;
    for (const VykTest::TiffSample& sample : VykTest::TiffSamples("jpeg"))
    {
        SCOPED_TRACE(sample.file);
        VYKExifLocal exif;
        VYKStreamBuffer stream(sample.data.data(), sample.data.size());
        ASSERT_TRUE(TiffParser(stream, exif).ParseTiff());
        std::vector<signed char> block = exif.GetRawTagValue(Vyk::kMakerNoteDirectory);
        // Limits the work to 256 positions in each sample. An absent note gives 0, and the loop is
        // skipped.
        const std::size_t end = std::min<std::size_t>(block.size(), 4096);
        // Each position is tried twice: cut off just before it, and at full length with the byte
        // inverted.
        for (std::size_t position = 0; position < end; position += 16)
            for (const bool isCut : {true, false})
            {
                block[position] = static_cast<signed char>(~block[position]);
                VYKExifLocal decoded;
                TestCodec codec(decoded);
                // Adds 1 for a successful decode. The result of a single attempt does not matter,
                // as long as the call returns.
                decodedCount += codec.DecodeBuffer(block.data(),
                                                   static_cast<unsigned int>(isCut ? position : block.size()),
                                                   Vyk::kMakerNoteDirectory, nullptr);
                VYKMakerNoteCodec_Common::Reencode(codec);
                // Inverting again restores the byte, so each attempt has one damaged place and not
                // a growing number.
                block[position] = static_cast<signed char>(~block[position]);
            }
        // Damaged notes log a lot, so the messages of one sample are dropped before the next.
        log.Clear();
    }
    // Makes sure that the damage often leaves something to decode; if all notes were rejected at
    // once, the loop would test little.
    EXPECT_GT(decodedCount, 1000);
}

TEST(MakerNoteCodec, StopsAtDirectoriesThatPointToEachOther)
{
    // Tag 9 points to offset 0, which is the directory it stands in. Following it without a check
    // would never end, so the tag is kept as a plain value and gets no tags below it.
    const std::string block = Block(TiffBytes().Table({{2, 2, 6, 30}, {9, 4, 1, 0}}).Text("value\0"s));
    VYKExifLocal exif;
    SetMakerNote(exif, block);
    EXPECT_TRUE(TestCodec(exif).Decode(nullptr, nullptr));
    EXPECT_THAT(MakerNoteTags(exif), ElementsAre("M:2=\"value\"", "M:9=0"));
}

TEST(MakerNote, IsKeptAsItIsWithoutACodec)
{
    const VykTest::LogCapture log;
    VYKExifLocal exif;
    ASSERT_TRUE(exif.SetTagValue({0, 271}, "Casio"));
    SetMakerNote(exif, "bytes");
    // The make has no codec, and the body Canon5D passed along does not make up for that. The call
    // fails, but the five bytes of the note stay.
    EXPECT_FALSE(VYKMakerNote_ParseBuffer(exif, Canon5D, nullptr, nullptr, nullptr));
    EXPECT_FALSE(exif.GetTagValue({15, 1, 7}).IsTrue());
    EXPECT_EQ(exif.GetTagBytesCount(Vyk::kMakerNoteDirectory), 5u);
    EXPECT_TRUE(log.Contains("No makernote codec found for body 1013"));
    EXPECT_EQ(GetMakernoteModelTagValue(UnidentifiedCanon, exif), UnidentifiedCanon);
    EXPECT_EQ(VYKMakerNoteCodec::FindMakerNoteInterpretationTable(Canon5D, exif), nullptr);
}

TEST(MakerNote, TellsWhichDngFilesNeedTheirOwnCrop)
{
    Vyk::MakerNoteParserProvider provider("");
    for (const auto& [body, isNeeded] : {std::pair(13012u, true), std::pair(13011u, false)})
    {
        VYKExifLocal exif;
        // The body is given only through the private tag {9, 24}, as no make or model is set.
        ASSERT_TRUE(exif.SetTagValue({9, 24}, body));
        EXPECT_EQ(provider.IsCustomDNGCropNeeded(exif), isNeeded);
    }
}

TEST(MakerNote, TellsRawFilesOfSamsungCameras)
{
    // Three things have to come together: a Samsung body, subfile type 0 and compression 32770.
    // Each row after the first breaks one of them.
    const std::tuple<BodyType, unsigned int, unsigned int, bool> cases[] = {{SamsungNX10, 0, 32770, true},
                                                                            {SamsungNX10, 1, 32770, false},
                                                                            {SamsungNX10, 0, 1, false},
                                                                            {Canon5D, 0, 32770, false}};
    for (const auto& [body, subfileType, compression, isSrw] : cases)
    {
        VYKExifLocal exif;
        // Both tags belong to the first directory below tag 330, not to the main one.
        ASSERT_TRUE(exif.SetTagValue({0, 330, 1, 254}, subfileType) &&
                    exif.SetTagValue({0, 330, 1, 259}, compression));
        EXPECT_EQ(IsSrwImage(body, exif), isSrw);
    }
    // The body alone is not enough when the tags are absent.
    EXPECT_FALSE(IsSrwImage(SamsungNX10, VYKExifLocal()));
}
