/*
 * Writes metadata into JPEG files of one gray pixel and reads it back, to see what survives, what
 * is dropped and what changes its place. Most tests chain Save and Load and compare single keys;
 * some search the bytes of the file, where the loader would hide a difference. Save follows the
 * order that libjpeg demands, with the metadata between the start of compression and the first
 * row. Later tests patch such files or build maker notes by hand, with offsets that depend on the
 * exact layout.
 */
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/IccTags.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Metadata/Jpeg/JpegMetadataReader.h"
#include "Metadata/Loaders/JpegExifLoader.h"
#include "Metadata/Loaders/JpegExifSaver.h"
#include "Metadata/Loaders/TiffExifSaver.h"
#include "Metadata/Tiff/TiffBytes.h"
#include "Support/LogCapture.h"
#include "Support/Samples.h"
#include "Support/TemporaryFolder.h"

#include <cstring>
#include <set>

#include <gtest/gtest.h>

using namespace std::string_literals;

namespace
{

struct Options
{
    ExifSave exif = ExifSave::Yes;
    ColorProfileSave profile = ColorProfileSave::Yes;
    JpegAutoRotation rotation = JpegAutoRotation::No;
    std::vector<signed char> thumbnail{};
};

/// A gray pixel with the metadata.
std::string Save(const VYKExif& source, const Options& options = {})
{
    VYKExifLocal output;
    BinaryBuffers buffers;
    // Gathers in output and buffers what SaveMetaData writes further down, so both have to live
    // until then.
    EXPECT_TRUE(VYKExifSaver_LibJpeg::PrepareForOutput(source, options.exif, options.profile,
                                                       options.rotation, options.thumbnail, output, buffers));
    VYKMutableStreamBuffer stream;
    jpeg_compress_struct compressor;
    EXPECT_TRUE(ExifIO_LibJpeg::Open(compressor, stream));
    EXPECT_TRUE(ExifIO_LibJpeg::RunGuarded(compressor, [&] {
        compressor.image_width = compressor.image_height = compressor.input_components = 1;
        compressor.in_color_space = JCS_GRAYSCALE;
        jpeg_set_defaults(&compressor);
        // Has to come after jpeg_set_defaults, which would switch it on again, and before the
        // start, which writes the header. The JFIF segment in the finished file comes from
        // SaveMetaData.
        compressor.write_JFIF_header = FALSE;
        jpeg_start_compress(&compressor, TRUE);
    }));
    // Markers can be written only after jpeg_start_compress and before the first scanline.
    EXPECT_TRUE(ExifIO_LibJpeg::SaveMetaData(output, buffers, GetBodyType(&source), compressor));
    EXPECT_TRUE(ExifIO_LibJpeg::RunGuarded(compressor, [&] {
        JSAMPLE sample = 0;
        JSAMPROW row = &sample;
        jpeg_write_scanlines(&compressor, &row, 1);
        jpeg_finish_compress(&compressor);
    }));
    ExifIO_LibJpeg::Close(compressor);
    // Copies the bytes, since the stream ends with this function.
    return {static_cast<const char*>(stream.GetBuffer()), stream.GetSize()};
}

Vyk::Exif Load(const std::string& file)
{
    Vyk::Exif exif;
    VYKStreamBuffer stream(file.data(), file.size());
    EXPECT_TRUE(VYKExifLoader_LibJpeg().LoadExif(*exif.GetInternalExif(), stream, LoadMakernote::Yes, nullptr,
                                                 nullptr));
    return exif;
}

Vyk::Value GetXmp(const Vyk::Exif& exif, const Vyk::URI& ns, const std::string& path)
{
    Vyk::Value value;
    Vyk::XmpMeta::CreateFromExifOrEmpty(*exif.GetInternalExif())
        ->GetProperty(ns, path, Vyk::ValueType::String, value);
    return value;
}

/// The tags that say something about the photograph, and not about pixels, colours and places in the file.
std::set<std::string> ListDescription(const Vyk::Exif& exif)
{
    // Includes the pointers to other directories and the blocks that are rebuilt on saving, whose
    // values may rightly differ.
    static const std::set<std::string> kOthers{
        "0:256",   "0:257",   "0:258",   "0:259",   "0:262",   "0:277",   "0:318",   "0:319",
        "0:529",   "0:531",   "0:700",   "0:34377", "0:34665", "0:34675", "0:34853", "E:37500",
        "E:40961", "E:40965", "E:42240", "D:9",     "D:63",    "D:64"};
    std::set<std::string> keys;
    exif.GetAllKeys(keys);
    std::erase_if(keys, [](const std::string& key) {
        const bool isMain = key.starts_with("0:") || key.starts_with("E:") || key.starts_with("D:");
        // Resources below 34377 have keys of their own, which the set cannot name one by one.
        return !isMain || kOthers.contains(key) || key.starts_with("0:34377:");
    });
    return keys;
}

TEST(JpegExifSaver, KeepsTheMetadataOfTheSamples)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    const VykTest::LogCapture log;
    for (const std::filesystem::path& path : VykTest::SamplesIn("jpeg", {".jpg"}))
    {
        SCOPED_TRACE(path);
        const Vyk::Exif source = Load(VykTest::ReadFile(path));
        const Vyk::Exif saved = Load(Save(*source.GetInternalExif()));
        // Checks one direction only: a key that the saver adds goes unnoticed.
        for (const std::string& key : ListDescription(source))
            EXPECT_EQ(saved.GetValue(key), source.GetValue(key)) << key;
    }
}

TEST(JpegExifSaver, LeavesOutWhatIsNotAsked)
{
    const VykTest::LogCapture log;
    Vyk::Exif source;
    source.SetValue("0:271", "Maker");
    source.SetValue("0:274", 6);
    source.SetValue("0:256", 4000);
    source.SetValue("0:50706", 1);
    source.SetValue("E:33437", 2.8);
    VYKExif_SetICCProfile_adobeRGB(source.GetInternalExif());
    Vyk::XmpMeta packet;
    packet.SetProperty(Vyk::XmpNamespace::kTiff, "Orientation", 6);
    packet.SetProperty(Vyk::XmpNamespace::kExif, "PixelXDimension", 4000);
    // Even an empty list of thumbnails has to disappear from the packet.
    packet.CreateEmptyArray(Vyk::XmpNamespace::kXmp, "Thumbnails", Vyk::XmpMeta::AggregateType::Alternative);
    packet.SaveToExif(source);

    const Vyk::Exif all = Load(Save(*source.GetInternalExif()));
    EXPECT_EQ(all.GetValue("0:271"), Vyk::Value("Maker"));
    EXPECT_EQ(all.GetValue("0:274"), Vyk::Value(6u));
    EXPECT_EQ(all.GetValue("D:9"), Vyk::Value(9u));
    // The size, the DNG version and the thumbnail directory describe another file than the one
    // written.
    EXPECT_FALSE(all.HasKey("0:256") || all.HasKey("0:50706") || all.HasKey("1"));
    EXPECT_EQ(GetXmp(all, Vyk::XmpNamespace::kTiff, "Orientation"), Vyk::Value("6"));
    const auto saved = Vyk::XmpMeta::CreateFromExifOrEmpty(*all.GetInternalExif());
    EXPECT_FALSE(saved->DoesPropertyExist(Vyk::XmpNamespace::kExif, "PixelXDimension"));
    EXPECT_FALSE(saved->DoesPropertyExist(Vyk::XmpNamespace::kXmp, "Thumbnails"));

    const Vyk::Exif little =
        Load(Save(*source.GetInternalExif(), {.exif = ExifSave::No, .profile = ColorProfileSave::No}));
    EXPECT_EQ(little.GetValue("0:274"), Vyk::Value(6u)) << "without it the image would lie on its side";
    // Without the profile nothing tells the colour space, while the full save above gives 9.
    EXPECT_EQ(little.GetValue("D:9"), Vyk::Value(0u));
    EXPECT_FALSE(little.HasKey("0:271") || little.HasKey("E:33437") || little.HasKey("0:700"));

    const Vyk::Exif upright = Load(Save(*source.GetInternalExif(), {.rotation = JpegAutoRotation::Yes}));
    // Turned pixels need an orientation of 1 in both Exif and XMP, or a program would turn them
    // once more.
    EXPECT_EQ(upright.GetValue("0:274"), Vyk::Value(1u));
    EXPECT_EQ(GetXmp(upright, Vyk::XmpNamespace::kTiff, "Orientation"), Vyk::Value("1"));
}

TEST(JpegExifSaver, KeepsTheResolutionOfAFileWithoutExif)
{
    const struct
    {
        // The densities are big-endian: 01 2C is 300 and 00 76 is 118. JFIF counts inches as 1 and
        // centimetres as 2, Exif as 2 and 3. Unit 0 gives just a ratio, so the usual 72 per inch
        // is expected.
        std::string jfif;  ///< the unit, then both densities
        unsigned int resolution;
        unsigned int unit;
    } cases[] = {{"\1\1\x2C\1\x2C"s, 300, 2}, {"\2\0\x76\0\x76"s, 118, 3}, {"\0\0\1\0\1"s, 72, 2}};
    for (const auto& [jfif, resolution, unit] : cases)
    {
        std::string file = Save(VYKExifLocal());
        const std::size_t segment = file.find("JFIF\0"s);
        ASSERT_NE(segment, file.npos);
        // Nothing but the header, and the image.
        file.replace(segment + 7, jfif.size(), jfif);
        // Changing one letter hides the Exif segment from the loader and leaves all lengths
        // intact. Each pass spoils the match that it found, so the loop ends.
        for (std::size_t exif; (exif = file.find("Exif\0"s)) != file.npos;)
            file[exif] = '-';
        const Vyk::Exif source = Load(file);
        // Makes sure that the resolution can come from the JFIF header alone.
        ASSERT_FALSE(source.HasKey("0:282"));
        for (const ExifSave exifSave : {ExifSave::Yes, ExifSave::No})
        {
            const Vyk::Exif saved = Load(Save(*source.GetInternalExif(), {.exif = exifSave}));
            EXPECT_EQ(saved.GetValue("0:282").AsUnsignedInt(), resolution);
            EXPECT_EQ(saved.GetValue("0:296").AsUnsignedInt(), unit);
        }
    }
}

TEST(JpegExifSaver, PutsIptcDataWhereProgramsLook)
{
    // The length is given because the text contains a zero: five bytes of header and five of
    // "hello".
    const std::string keyword("\x1C\2\x19\0\5hello", 10);
    const std::vector<signed char> data(keyword.begin(), keyword.end());
    VYKExifLocal source;
    source.SetRawTagValue({0, 33723}, kPropertyTypeUndefined, data);
    const Vyk::Exif saved = Load(Save(source));
    // In a JPEG the data belongs into resource 1028 of tag 34377, and in a TIFF into tag 33723.
    // The test goes from one to the other and back.
    EXPECT_EQ(saved.GetInternalExif()->GetRawTagValue({0, 34377, 1028}), data);
    EXPECT_FALSE(saved.HasKey("0:33723"));

    VYKExifLocal tiff;
    EXPECT_TRUE(VYKExifSaver_LibTiff::PrepareOutputExif(*saved.GetInternalExif(), ExifSave::Yes,
                                                        ColorProfileSave::Yes,
                                                        VYKExifSaver_LibTiff::TiffType::Ordinary, tiff));
    EXPECT_EQ(tiff.GetRawTagValue({0, 33723}), data);
    EXPECT_FALSE(Load(Save(tiff)).HasKey("0:33723"));
}

TEST(JpegExifSaver, EmbedsTheThumbnail)
{
    // As signed bytes, -1, -40 and -1, -39 are FF D8 and FF D9, the start and end of a JPEG.
    const std::vector<signed char> thumbnail{-1, -40, 0, 0, -1, -39};
    const std::string file = Save(VYKExifLocal(), {.thumbnail = thumbnail});
    // Loader and stream stay alive because the thumbnail is read later through the decompressor.
    VYKExifLoader_LibJpeg loader;
    VYKStreamBuffer stream(file.data(), file.size());
    VYKExifLocal exif;
    ASSERT_TRUE(loader.LoadExif(exif, stream, LoadMakernote::No, nullptr, nullptr));
    const auto offset = exif.GetTagValueIfPresent<unsigned int>({1, 513}).value_or(0);
    EXPECT_EQ(exif.GetTagValue({1, 514}), Vyk::Value(6u));
    // The capture is local, so the message about the bad length does not reach the output of the
    // test.
    const auto extract = [&](std::uint32_t length) {
        const VykTest::LogCapture log;
        return ExifIO_LibJpeg::ExtractThumbnailStreamBuffer(loader.GetDecompressor(), offset, length, exif);
    };
    ASSERT_TRUE(extract(6));
    EXPECT_EQ(std::memcmp(extract(6)->GetBuffer(), thumbnail.data(), 6), 0);
    // The length reaches far beyond the file, and added to the offset it would overflow 32 bits.
    EXPECT_FALSE(extract(0xFFFFFFFF));
}

TEST(JpegExifSaver, SpreadsLongMetadataOverSegments)
{
    const VykTest::LogCapture log;
    // More than the 65533 bytes that fit into a segment, so each block of this size has to be
    // split or left out.
    constexpr std::size_t kLong = 100'000;
    Vyk::Exif source;
    source.SetValue("0:271", "Maker");
    source.GetInternalExif()->SetRawTagValue(Vyk::kMakerNoteDirectory, kPropertyTypeUndefined,
                                             std::vector<signed char>(kLong));
    const std::vector<signed char> profile(kLong, 7);
    source.GetInternalExif()->SetRawTagValue({0, 34675}, kPropertyTypeUndefined, profile);
    source.SetValue("D:9", 9u);
    Vyk::XmpMeta packet;
    packet.SetProperty(Vyk::XmpNamespace::kPhotoshop, "Headline", "short");
    // The long property must not take the short one with it: both are expected back, this one in
    // full.
    packet.SetProperty(Vyk::XmpNamespace::kPhotoshop, "History", std::string(2 * kLong, 'x'));
    packet.SaveToExif(source);
    // The header of resource 10000 (27 10) has an empty name and the size 00 01 86 A0, which is
    // 100000.
    const std::string resource = std::string("8BIM\x27\x10\0\0\0\1\x86\xA0", 12) + std::string(kLong, 'p');
    source.GetInternalExif()->SetRawTagValue({0, 34377}, kPropertyTypeByte,
                                             {resource.begin(), resource.end()});
    source.GetInternalExif()->SetRawTagValue({0, 65000}, kPropertyTypeUndefined,
                                             std::vector<signed char>(kLong));

    const Vyk::Exif saved =
        Load(Save(*source.GetInternalExif(), {.thumbnail = std::vector<signed char>(kLong)}));
    EXPECT_EQ(saved.GetValue("0:271"), Vyk::Value("Maker"));
    // Exif has a single segment. Maker note, thumbnail and the unknown tag are too long for it and
    // go, while the make stays; profile, XMP and resources can be spread.
    EXPECT_FALSE(saved.HasKey("1") || saved.HasKey("E:37500") || saved.HasKey("0:65000"))
        << "they do not fit";
    EXPECT_EQ(saved.GetInternalExif()->GetRawTagValue({0, 34675}), profile);
    EXPECT_EQ(GetXmp(saved, Vyk::XmpNamespace::kPhotoshop, "Headline"), Vyk::Value("short"));
    EXPECT_EQ(GetXmp(saved, Vyk::XmpNamespace::kPhotoshop, "History").AsString().size(), 2 * kLong);
    EXPECT_EQ(saved.GetInternalExif()->GetTagBytesCount({0, 34377, 10000}), kLong);
}

}  // namespace

TEST(JpegExifSaver, KeepsCommentsAndWhatCamerasTellBesideExif)
{
    const auto makeSegment = [](const std::string& marker, const std::string& data) {
        // The length counts its own two bytes but not the marker. Its high byte is fixed at 0, so
        // the data may have at most 253 bytes.
        return "\xFF" + marker + '\0' + static_cast<char>(data.size() + 2) + data;
    };
    const std::string kept[] = {makeSegment("\xFE", "Grandma at the lake, 1956"),
                                makeSegment("\xFE", "Ren\xE9"), makeSegment("\xE5", "RMETA\0MM"s),
                                makeSegment("\xE6", "GoPro\0DEVC"s)};
    // The same kind of marker is on both sides, so the contents decide and not the marker alone.
    // Both arrays need the same number of elements, or the loop below could not list pointers to
    // them together.
    const std::string left[] = {makeSegment("\xE2", "MPF\0II*\0"s), makeSegment("\xE2", "\xFF\xD8preview"),
                                makeSegment("\xE3", "temperatures"), makeSegment("\xE5", "other")};
    std::string file = Save(VYKExifLocal());
    for (const auto* segments : {&kept, &left})
        for (const std::string& segment : *segments)
            file.insert(2, segment);

    const std::string saved = Save(*Load(file).GetInternalExif());
    // Compared byte for byte, which means that the comment in Latin-1 must not be converted.
    for (const std::string& segment : kept)
        EXPECT_NE(saved.find(segment), saved.npos) << segment;
    for (const std::string& segment : left)
        EXPECT_EQ(saved.find(segment), saved.npos) << segment;
    // Saving once more changes nothing, so segments are neither doubled nor reordered.
    EXPECT_EQ(Save(*Load(saved).GetInternalExif()), saved);
    const std::string plain = Save(*Load(file).GetInternalExif(), {.exif = ExifSave::No});
    EXPECT_EQ(plain.find("Grandma"), plain.npos);
}

namespace
{

/// With a maker note whose offsets count from its start.
VYKExifLocal MakePentax(const std::vector<TiffField>& entries, const std::string& values)
{
    // The callers give offsets as numbers, and these have to fit the layout. The table starts at
    // 10, after the name and "II". Three entries take 2 + 3 * 12 + 4 = 42 bytes, so the values
    // begin at 52; another number of entries moves them.
    const std::string tiff = VykTest::TiffBytes().Table(entries).Text(values);
    // Cuts off the TIFF header of eight bytes, which the ten bytes of the note's own header
    // replace.
    const std::string note = "PENTAX \0II"s + tiff.substr(8);
    VYKExifLocal exif;
    exif.SetTagValue({0, 271}, "PENTAX");
    exif.SetTagValue({0, 272}, "PENTAX K-3 II");
    exif.SetRawTagValue(Vyk::kMakerNoteDirectory, kPropertyTypeUndefined, {note.begin(), note.end()});
    return exif;
}

}  // namespace

TEST(JpegExifSaver, KeepsWhatFitsOfALongMakerNote)
{
    const VykTest::LogCapture log;
    constexpr std::uint32_t kLong = 50'000;
    // The text fills 52 to 59, the first block starts at 60 and the second right behind it. One
    // block of 50000 bytes fits into the segment, two do not.
    const VYKExifLocal source = MakePentax({{5, kPropertyTypeAscii, 8, 52},
                                            {1029, kPropertyTypeUndefined, kLong, 60},
                                            {1030, kPropertyTypeUndefined, kLong, 60 + kLong}},
                                           "a value\0"s + std::string(2 * kLong, 'x'));
    const Vyk::Exif saved = Load(Save(source));
    EXPECT_EQ(saved.GetValue("M:5"), Vyk::Value("a value"));
    // The note has been written anew without the last entry, and the rest is still readable.
    EXPECT_EQ(saved.GetInternalExif()->GetTagBytesCount(Vyk::kMakerNoteDirectory + 1029), kLong);
    EXPECT_FALSE(saved.HasKey("M:1030"));
}

TEST(JpegExifSaver, LeavesThePreviewOfTheOldImageOutOfTheMakerNote)
{
    // Entry 3 is the length of the preview and entry 4 its place: seven bytes at 52, followed by
    // the text at 59.
    const VYKExifLocal source = MakePentax(
        {{3, kPropertyTypeLong, 1, 7}, {4, kPropertyTypeLong, 1, 52}, {5, kPropertyTypeAscii, 8, 59}},
        "old onea value\0"s);
    const std::string file = Save(source);
    // Looks at the raw bytes, since the old preview could remain in the file without any entry
    // leading to it.
    EXPECT_EQ(file.find("old one"), file.npos);
    // The entry stays, with a length of 0.
    EXPECT_EQ(Load(file).GetValue("M:3"), Vyk::Value(0U));
    EXPECT_EQ(Load(file).GetValue("M:5"), Vyk::Value("a value"));
}

TEST(JpegExifSaver, TakesAnUnknownMakerNoteOutOfTheDataOfADngFile)
{
    // The length 0x0C covers the byte order (2), the old offset 0x0102 (4) and the note (6). What
    // follows belongs to another block and must not be taken along.
    const std::string data = "Adobe\0MakN\0\0\0\x0CMM\0\0\1\x02note..other block"s;
    VYKExifLocal source;
    source.SetTagValue({0, 271}, "CASIO");
    // The version marks the source as a DNG.
    source.SetRawTagValue({0, 50706}, kPropertyTypeByte, {1, 4, 0, 0});
    source.SetRawTagValue({0, 50740}, kPropertyTypeByte, {data.begin(), data.end()});
    const std::string file = Save(source);
    const std::vector<signed char> note =
        Load(file).GetInternalExif()->GetRawTagValue(Vyk::kMakerNoteDirectory);
    EXPECT_EQ(std::string(note.begin(), note.end()), "note..");
    // The entries of an unknown note cannot be adjusted, so it has to lie as far from the TIFF
    // header as it once did. That header is big-endian too, like the block said.
    EXPECT_EQ(file.find("note.."), file.find("MM\0*"s) + 0x102) << "its offsets count from there";
}
