/*
 * Moves maker notes from file to file and checks that their values can still be read. Most tests
 * follow one path: Load fills a store from a photo or from bytes laid out by hand, SaveElsewhere
 * writes that store as a new TIFF behind a text of chosen length, and the result is read again.
 * The sample tests compare what ExifTool lists before and after, through ReadTags and
 * ExpectSameTags. The tests with handmade files count positions exactly, so a changed table or
 * text there shifts each offset behind it. SaveElsewhere changes the store it is given, so a
 * second save starts from the result of the first.
 */
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Metadata/Loaders/ExifLoader.h>
#include <Vyk/Metadata/MakerNotes/MakerNoteParserProvider.h>
#include <Vyk/Metadata/Model/FileFormats.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>
#include <Vyk/Metadata/Tiff/TiffDumper.h>

#include "Metadata/Loaders/DngExifSaver.h"
#include "Metadata/Loaders/ImageStructure.h"
#include "Metadata/MakerNotes/MovableMakerNote.h"
#include "Metadata/Tiff/TiffBytes.h"
#include "Metadata/Tiff/TiffValues.h"
#include "Support/ExifTool.h"
#include "Support/LogCapture.h"
#include "Support/RawFiles.h"
#include "Support/Samples.h"
#include "Support/TemporaryFolder.h"

#include <algorithm>
#include <map>
#include <set>
#include <sstream>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace
{

// The format comes from the extension alone, so a file must be named after its content. A failed
// assertion leaves only this helper: the test that called it goes on with whatever the store then
// holds.
void Load(const std::filesystem::path& path, VYKExif& exif, LoadMakernote loadMakernote = LoadMakernote::Yes)
{
    VYKStreamFile stream(path.wstring(), VYKStreamFile::kRead);
    // The extension starts with a dot, which substr(1) drops. A path without an extension would
    // make it throw.
    const auto format = VYKImageFormatsToVYKExifFormats(
        VYKImage_GetFileFormatFromExtensionOnly(path.extension().wstring().substr(1)));
    ASSERT_TRUE(format && VYKExif_PartialLoad(&exif, &stream, *format, loadMakernote, nullptr));
}

/// Writes the metadata behind a long text, so that nothing stays where it was. The maker note keeps its place
/// if there is one for it.
std::string SaveElsewhere(VYKExif& exif, std::size_t textSize, bool hasPlace = false)
{
    // A TIFF header keeps the offset of its first directory in bytes 4 to 7, and DumpIFD gets this
    // position as its link.
    constexpr std::uint64_t kLinkPosition = 4;
    RemoveImageStructure(exif);
    // Tag 270 is the image description. Its length sets how far the values behind it are pushed,
    // and each further save replaces it rather than adding to it.
    EXPECT_TRUE(exif.SetTagValue({0, 270}, std::string(textSize, 'x')));
    // The codec is chosen from the store as it is now, so a test that changes the maker or removes
    // a tag must do so before it calls this.
    const auto codec = GetMakerNoteEncoder(Vyk::MakerNoteIdentifier(exif), GetBodyType(&exif), exif);
    EXPECT_TRUE(codec->PrepareForTIFFSave(exif));
    VYKMutableStreamBuffer stream;
    // The dumper gets a bare pointer to the codec, which therefore has to outlive it and must be
    // the same one that was prepared above.
    TiffDumper dumper(exif, stream, codec.get());
    std::uint64_t link = kLinkPosition;
    // With a place, Dump writes the file as a whole. Without one, the header and the directories
    // are written by separate calls, and the second runs only if the first succeeded.
    EXPECT_TRUE(hasPlace ? dumper.Dump(false) : dumper.DumpHeader() && dumper.DumpIFD({0}, 0, link, false));
    return {static_cast<const char*>(stream.GetBuffer()), stream.GetSize()};
}

using Tags = std::set<std::string>;

/// What another program reads of the maker notes of files, as far as it lies in them: not the tags of raw
/// files, and not some previews. It shows one tag only in JPEG files, and empty ones that have no value.
std::map<std::string, Tags> ReadTags(const std::string& arguments)
{
    // Lines are dropped when they contain one of these texts anywhere, so the entries with a
    // bracket leave out whole groups of that prefix and the others leave out tags by name.
    static constexpr const char* kOthers[] = {"[SR2", "[MinoltaRaw", "[PanasonicRaw", "PreviewImage",
                                              "WBBracketingSteps"};
    // Numbers are asked for instead of texts (-n), with duplicates (-a), unknown tags (-u) and the
    // group in brackets in front (-G1). Lines compare as a whole, so a changed value counts as one
    // lost and one added tag.
    std::istringstream text(VykTest::RunExifTool("-a -u -G1 -s -n -MakerNotes:all " + arguments));
    std::map<std::string, Tags> tags;
    // Points into the map, whose elements stay where they are when others are added. It is null
    // until the first file is named, and lines before that are ignored.
    Tags* current = nullptr;
    // ExifTool names each of several files in a line with eight equals signs and a space, hence
    // substr(9). The stem is the key, so that photo.jpg and its copy photo.tif meet under "photo".
    // A file that is named but has no tags still gets an empty set.
    for (std::string line; std::getline(text, line);)
        if (line.starts_with("======== "))
            current = &tags[std::filesystem::path(line.substr(9)).stem()];
        else if (current && line.starts_with('[') && !line.ends_with(": ") &&
                 std::ranges::none_of(kOthers,
                                      [&](const char* name) { return line.find(name) != line.npos; }))
            current->insert(line);
    return tags;
}

/// Tags of Canon that are not true of the new image, and one that a camera writes twice.
bool IsLeftOut(const std::string& line)
{
    static constexpr const char* kNames[] = {"CanonImageSize",
                                             "Canon_0x0000",
                                             "Canon_0x4014",
                                             "ColorSpace",
                                             "ColorTemperature",
                                             "DigitalGain",
                                             "PictureStyle",
                                             "Quality",
                                             "SensorBlueLevel",
                                             "SensorRedLevel",
                                             "Sharpness",
                                             "ToneCurve",
                                             "WBShiftAB",
                                             "WBShiftGM",
                                             "WhiteBalanceBlue",
                                             "WhiteBalanceRed",
                                             "OriginalDecisionDataOffset"};
    // The space in front ties the match to the start of a word, but not to its end: "Sharpness"
    // also leaves out longer names that begin with it. Groups such as [CanonCustom] are compared
    // in full.
    return line.starts_with("[Canon]") && std::ranges::any_of(kNames, [&](const std::string& name) {
               return line.find(' ' + name) != line.npos;
           });
}

// Takes copies, because both sets are thinned out before they are compared.
void ExpectSameTags(Tags expected, Tags found)
{
    std::erase_if(expected, IsLeftOut);
    std::erase_if(found, IsLeftOut);
    // Two differences are taken, one each way, so that a failure shows which tags vanished and
    // which appeared. Both need sorted input, which the sets give.
    Tags lost, added;
    std::ranges::set_difference(expected, found, std::inserter(lost, lost.end()));
    std::ranges::set_difference(found, expected, std::inserter(added, added.end()));
    EXPECT_THAT(lost, testing::IsEmpty());
    EXPECT_THAT(added, testing::IsEmpty());
}

}  // namespace

// Each sample is saved twice from one store, behind a short and a long text, and both copies must
// list the same tags as the photo.
TEST(MakerNote, IsReadTheSameAfterItMoved)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    VYK_SKIP_WITHOUT_EXIFTOOL();
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder near;
    const VykTest::TemporaryFolder far;
    std::string originals;
    for (const char* brand :
         {"jpeg/apple",  "jpeg/canon", "jpeg/dji",     "jpeg/fujifilm", "jpeg/gopro",   "jpeg/hasselblad",
          "jpeg/kodak",  "jpeg/leica", "jpeg/minolta", "jpeg/nikon",    "jpeg/olympus", "jpeg/panasonic",
          "jpeg/pentax", "jpeg/ricoh", "jpeg/samsung", "jpeg/sigma",    "jpeg/sony",    "3fr",
          "arw",         "cr2",        "mrw",          "nef",           "pef",          "raf",
          "rw2"})
        for (const std::filesystem::path& path : VykTest::SamplesIn(brand))
        {
            // The sample folders hold JSON files beside the photos, which are not to be loaded.
            if (path.extension() == ".json") continue;
            VYKExifLocal exif;
            Load(path, exif);
            // The second time it starts from what the first left in the store.
            VykTest::WriteFile(near.Path() / path.stem().concat(".tif"), SaveElsewhere(exif, 3001));
            // With 100000 characters in front, the note lies beyond what a 16-bit offset could
            // reach.
            VykTest::WriteFile(far.Path() / path.stem().concat(".tif"), SaveElsewhere(exif, 100000));
            originals += "'" + path.string() + "' ";
        }
    // Other programs have moved two of them without their offsets, which the option sets right.
    const std::map<std::string, Tags> expected = ReadTags("-F " + originals);
    // Without this, a run in which ExifTool listed nothing would pass, since the loops below would
    // have nothing to compare.
    EXPECT_GT(expected.size(), 40U);
    for (const auto* folder : {&near, &far})
    {
        // Not const, because found[file] makes an empty set for a copy that is not listed. All its
        // tags then show up as lost.
        std::map<std::string, Tags> found = ReadTags(folder->Path());
        for (const auto& [file, tags] : expected)
        {
            SCOPED_TRACE(file);
            ExpectSameTags(tags, found[file]);
        }
    }
}

// Saves each file once with a place for its note and, except for the Kodak, once more without one.
TEST(MakerNote, SurvivesWholeWhereverItsValuesLie)
{
    VYK_SKIP_WITHOUT_EXIFTOOL();
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder near;
    const VykTest::TemporaryFolder moved;
    std::string originals;
    // Far behind the note, behind a gap, below unknown pointers, in the format of another brand, counted from
    // somewhere in the note, and under the value of another tag.
    for (const char* file :
         {"_Other/OlympusE-20.jpg", "_Other/OlympusX-2.jpg", "_Other/PB280100.JPG", "FLIR/FLIR_b40.jpg",
          "FLIR/FLIR_i5.jpg", "Kodak/KodakV1233Zoom.jpg", "Leica/LeicaR9-DigitalBackDMR.jpg",
          "Sony/SonyDSC-S730.jpg", "Pentax/PentaxOptio60.jpg", "GE/GE_A730.jpg",
          "Kyocera/KyoceraCONTAXi4R.jpg", "Vivitar/VivitarViviCam3705.jpg", "../samples/jpeg/sigma/sd15.jpg",
          "Casio/CasioQV-3500EX.jpg", "Canon/CanonEOS_D30-short-note.jpg", "Nikon/NikonCOOLSCAN_VED.jpg"})
    {
        const std::filesystem::path path = VykTest::Sample(std::string("../collection/") + file);
        if (path.empty()) GTEST_SKIP() << "The collection is not present.";
        originals += "'" + path.string() + "' ";
        VYKExifLocal exif;
        Load(path, exif);
        // This save has to come first: the next one replaces the description of 10 characters by
        // one of 3001 in the same store.
        VykTest::WriteFile(near.Path() / path.stem().concat(".tif"), SaveElsewhere(exif, 10, true));
        // The name is tested with its folder, "Kodak/...". Such a file gets no copy in the moved
        // folder.
        const bool hasOwnOrigins = std::string_view(file).starts_with("Kodak");
        if (!hasOwnOrigins)
            VykTest::WriteFile(moved.Path() / path.stem().concat(".tif"), SaveElsewhere(exif, 3001));
    }
    const std::map<std::string, Tags> expected = ReadTags(originals);
    // Goes through the copies and not the originals, as the moved folder holds one file fewer. A
    // stem that no original has makes at() throw.
    for (const auto* folder : {&near, &moved})
        for (const auto& [file, tags] : ReadTags(folder->Path()))
        {
            SCOPED_TRACE(file);
            // A copy without tags gets a message of its own here, besides the list of lost ones.
            EXPECT_FALSE(tags.empty());
            ExpectSameTags(expected.at(file), tags);
        }
}

// The note takes two steps: from the photo into the private data of a DNG file, and from there,
// after loading that file, into a TIFF. Both results are held against the photo, so a failure
// tells which step lost a tag.
TEST(MakerNote, IsReadTheSameThroughADngFile)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    VYK_SKIP_WITHOUT_EXIFTOOL();
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder converted;
    const VykTest::TemporaryFolder saved;
    std::string originals;
    for (const char* file :
         {"arw/sony-zv-e10-head.arw", "jpeg/sony/ilce-7r.jpg", "jpeg/sony/slt-a57.JPG", "jpeg/nikon/d70.jpg",
          "jpeg/olympus/e-1.jpg", "jpeg/panasonic/dmc-fz5.jpg", "jpeg/pentax/k10d.jpg",
          "../collection/_Other/IMGP0055.JPG"})  // which another program has moved
    {
        const std::filesystem::path path = VykTest::Sample(file);
        if (path.empty()) GTEST_SKIP() << "The collection is not present.";
        originals += "'" + path.string() + "' ";
        VYKExifLocal exif;
        Load(path, exif);
        // The block is dereferenced below, so the test must stop here if there is none.
        const auto block = VYKExifSaver_DNG::GetMakernoteItem(exif, ExifSave::Yes);
        ASSERT_TRUE(block) << file;
        const std::filesystem::path dng = converted.Path() / path.stem().concat(".dng");
        VykTest::WriteFile(
            dng,
            VykTest::MakeTiff({{"0:271", exif.GetTagValue({0, 271}).AsCStr()},
                               {"0:272", exif.GetTagValue({0, 272}).AsCStr()},
                               {"0:50706", kPropertyTypeByte, std::string("\1\4\0\0", 4)},
                               {"0:50740", kPropertyTypeByte, {block->data.begin(), block->data.end()}}}));
        // A fresh store, so that the copy can only hold what the DNG file brought along.
        VYKExifLocal copy;
        Load(dng, copy);
        VykTest::WriteFile(saved.Path() / path.stem().concat(".tif"), SaveElsewhere(copy, 3001));
    }
    const std::map<std::string, Tags> expected = ReadTags(originals);
    for (const auto* folder : {&converted, &saved})
    {
        std::map<std::string, Tags> found = ReadTags(folder->Path());
        for (const auto& [file, tags] : expected)
        {
            SCOPED_TRACE(file);
            ExpectSameTags(tags, found[file]);
        }
    }
}

// Offsets in a note may count from the file, from the note or from somewhere else. Each case
// builds a note, saves it elsewhere and follows the offset of its third entry to the text "its
// own", which it finds only if the right origin was used.
TEST(MakerNote, KeepsTheOriginThatHasMostValuesInside)
{
    using namespace std::string_literals;
    // The header takes 8 bytes, the first table of three entries 2 + 3 * 12 + 4 = 42, and the
    // second, with one entry, 18: 8 + 42 + 18 = 68.
    constexpr std::uint32_t kPlace = 68;
    // Gives a TIFF structure of 58 bytes: header, a table that ends at 50, and eight bytes of
    // text. Without the header, by substr(8), the table starts at 0 and the text at 42, which is
    // kPlace + 42 = 110 in the file.
    const auto makeNote = [](std::uint32_t offset, std::uint32_t otherOffset = 0,
                             std::uint32_t otherSize = 1) {
        return std::string(VykTest::TiffBytes()
                               .Table({{257, 3, 1, 5}, {258, 2, otherSize, otherOffset}, {259, 2, 8, offset}})
                               .Text("its own\0"s));
    };
    const struct
    {
        const char* name;
        std::string note;
        // Bytes of the note that the file does not count. With 4 of them, the stated size of 46
        // ends in the middle of the text at 42 to 50.
        std::uint32_t missingSize;
        // Where the table starts in the note: 18 is a prefix of 10 bytes and a TIFF header of 8,
        // while 14 is a header of 14 bytes alone.
        std::uint32_t table;
        std::optional<std::uint32_t> origin;  // in the note; none when it is that of the file
    } cases[] = {
        {"The stated size lacks the link.", makeNote(kPlace + 42).substr(8), 4, 0, std::nullopt},
        {"It holds a TIFF structure.", "SONY note\0"s + makeNote(50), 0, 18, 10},
        {"Another program lets that structure count from the start of the file.",
         "SONY note\0"s + makeNote(kPlace + 60), 0, 18, std::nullopt},
        {"One of its values is damaged.", makeNote(42, 48, 30).substr(8), 0, 0, 0},
        {"A value begins in the table, and a preview follows.",
         makeNote(kPlace + 42, kPlace + 30, 20).substr(8) + std::string(200, 'p'), 0, 0, std::nullopt},
        {"Another program has moved it by 30 bytes, and a preview follows.",
         makeNote(kPlace + 12, kPlace + 50, 20).substr(8) + std::string(200, 'p'), 0, 0, 30 - kPlace},
        {"Another program has moved it by four bytes.", makeNote(kPlace + 46).substr(8), 0, 0, std::nullopt},
        {"Its header looks like a table.", "\x10"s + std::string(13, '\0') + makeNote(kPlace + 56).substr(8),
         0, 14, std::nullopt},
    };
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    for (const auto& [name, note, missingSize, table, origin] : cases)
    {
        SCOPED_TRACE(name);
        // Only the stated size shrinks. The bytes themselves are all written, so the missing ones
        // still follow the note in the file.
        const auto size = static_cast<std::uint32_t>(note.size()) - missingSize;
        // The value 0x594E4F53 is "SONY" in little-endian order. Its four bytes fit into the entry
        // itself and need no room behind the table.
        const std::string tiff = VykTest::TiffBytes()
                                     .Table({{271, 2, 4, 0x594E4F53}, {272, 2, 1, 0}, {34665, 4, 1, 50}})
                                     .Table({{37500, kPropertyTypeUndefined, size, kPlace}})
                                     .Text(note);
        VykTest::WriteFile(folder.File("photo.jpg"), VykTest::MakeJpeg(tiff));
        VYKExifLocal exif;
        Load(folder.File("photo.jpg"), exif);
        const std::string saved = SaveElsewhere(exif, 3001);
        VykTest::WriteFile(folder.File("copy.tif"), saved);
        VYKExifLocal copy;
        Load(folder.File("copy.tif"), copy);
        // The position of the note in the copy. The fallback of 0 fails the next check, as does a
        // note that lies before the end of the long text.
        const auto place = copy.GetTagValueIfPresent<std::uint32_t>({15, 1, 5}).value_or(0);
        ASSERT_GT(place, 3001U);
        const std::span bytes(reinterpret_cast<const std::uint8_t*>(saved.data()), saved.size());
        const std::vector<TiffField> entries = ReadTiffTable(bytes, place + table, true);
        ASSERT_EQ(entries.size(), 3U);
        // An origin below the note wraps around as an unsigned number, and the sum wraps back. For
        // the note moved by 30 bytes, the entry says 80 and the origin is 30 - 68, so 80 + place -
        // 38 = place + 42, where the text lies.
        const std::uint32_t offset = entries[2].valueOrOffset + (origin ? place + *origin : 0);
        // substr throws for a start beyond the end, so a wrong offset is capped and gives a failed
        // comparison instead.
        EXPECT_EQ(saved.substr(std::min<std::size_t>(offset, saved.size()), entries[2].count), "its own\0"s);
    }
}

TEST(MakerNote, OfASonyIsReadWithoutTheLinkThatAnotherProgramLeftOut)
{
    using namespace std::string_literals;
    // Here the model follows the two tables at 68 and takes 12 bytes with its padding, so the note
    // starts at 80.
    constexpr std::uint32_t kPlace = 80;
    // The offsets are right for the note after the erasure below: its entries end at 2 + 2 * 12 =
    // 26, where the first value starts, and the text follows at 34. The four zeros that begin the
    // first value stand where a link would be.
    std::string note =
        VykTest::TiffBytes()
            .Table({{4096, kPropertyTypeUndefined, 8, kPlace + 26}, {0xB020, 2, 6, kPlace + 34}})
            .Text("\0\0\0\0dataVivid\0"s);
    // Takes out the link behind the entries. The 8 is the TIFF header, which is cut off later.
    note.erase(8 + 26, 4);
    const auto size = static_cast<std::uint32_t>(note.size() - 8);
    const std::string tiff = VykTest::TiffBytes()
                                 .Table({{271, 2, 4, 0x594E4F53}, {272, 2, 10, 68}, {34665, 4, 1, 50}})
                                 .Table({{37500, kPropertyTypeUndefined, size, kPlace}})
                                 .Text("DSLR-A200\0\0\0"s + note.substr(8) + std::string(200, 'x'));
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    VykTest::WriteFile(folder.File("photo.jpg"), VykTest::MakeJpeg(tiff));
    VYKExifLocal exif;
    Load(folder.File("photo.jpg"), exif);
    EXPECT_EQ(exif.GetTagValue(Vyk::kMakerNoteDirectory + 0xB020), Vyk::Value("Vivid"));
}

// The note spans 68 to 122, and its entries point to 142 (its own text), 150 (the artist) and 160
// (an image). After saving, the first must still be found, and the other two must be gone.
TEST(MakerNote, TakesNoTextsOfOthersAndNoPictureOfTheCameraAlong)
{
    using namespace std::string_literals;
    // Its entries name three values far behind it: one of its own, the artist and an image.
    const std::string tiff =
        VykTest::TiffBytes()
            .Table({{271, 2, 4, 0x454D4341}, {315, 2, 10, 150}, {34665, 4, 1, 50}})
            .Table({{37500, kPropertyTypeUndefined, 54, 68}})
            .Table({{1, 3, 1, 5}, {2, 2, 8, 142}, {3, 2, 10, 150}, {4, kPropertyTypeUndefined, 8, 160}})
            .Text(std::string(20, '\0') + "its own\0Jane Doe\0\0\xFF\xD8\xFF\xE0JPEG"s);
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    VykTest::WriteFile(folder.File("photo.jpg"), VykTest::MakeJpeg(tiff));
    VYKExifLocal exif;
    Load(folder.File("photo.jpg"), exif);
    // The artist is removed from the store, so if the name still appeared in the saved file, the
    // note would have carried it along.
    exif.RemoveTag({0, 315});
    // The cast to a reference throws if the note got another kind of codec. SaveElsewhere makes a
    // codec of its own, so the removal reaches the saved file by way of the store.
    dynamic_cast<VYKMakerNoteCodec_Movable&>(
        *GetMakerNoteEncoder(Vyk::MakerNoteIdentifier(exif), GetBodyType(&exif), exif))
        .RemovePreviews();
    const std::string saved = SaveElsewhere(exif, 10, true);
    EXPECT_THAT(saved, testing::Not(testing::HasSubstr("Jane")));
    EXPECT_THAT(saved, testing::Not(testing::HasSubstr("\xFF\xD8\xFF")));
    ASSERT_GT(saved.size(), 150U);
    // The note kept its place at 68, so its text is still at 142, as its unchanged offset says.
    EXPECT_EQ(saved.substr(142, 8), "its own\0"s);
    const std::span note(reinterpret_cast<const std::uint8_t*>(saved.data()), saved.size());
    std::vector<std::uint32_t> counts;
    for (const TiffField& entry : ReadTiffTable(note, 68, true))
        counts.push_back(entry.count);
    // The entries of the artist and the image stay in the table with a count of 0, so the table
    // keeps its length.
    EXPECT_EQ(counts, (std::vector{1U, 8U, 0U, 0U}));
}

// The note lies at 30000 behind zeros. As it has a TIFF header of its own, its offsets do not
// depend on where it lies, and keeping its place would only fill the new file with 30000 useless
// bytes.
TEST(MakerNote, LeavesNoGapBeforeItWhenItCountsFromItself)
{
    using namespace std::string_literals;
    // Ten bytes of the maker's own and a TIFF header of eight. With the table of 42 bytes that
    // makes the stated 60.
    const std::string header = "Nikon\0\2\x10\0\0II*\0\x8\0\0\0"s;
    const std::string tiff = VykTest::TiffBytes()
                                 .Table({{271, 2, 6, 38}, {34665, 4, 1, 44}})
                                 .Text("NIKON\0"s)
                                 .Table({{37500, kPropertyTypeUndefined, 60, 30000}})
                                 .Text(std::string(30000 - 62, '\0') + header)
                                 .Table({{1, 3, 1, 5}, {2, 3, 1, 6}, {3, 3, 1, 7}});
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    VykTest::WriteFile(folder.File("photo.jpg"), VykTest::MakeJpeg(tiff));
    VYKExifLocal exif;
    Load(folder.File("photo.jpg"), exif);
    const std::string saved = SaveElsewhere(exif, 10, true);
    EXPECT_THAT(saved, testing::HasSubstr(header));
    EXPECT_LT(saved.size(), 1000U);
}

TEST(MakerNote, LosesThePictureOfTheCameraInAnyFormat)
{
    using namespace std::string_literals;
    // A complete small JPEG of 614 bytes: start, a table segment, the start of the scan, data and
    // end. The lengths 4 and 2 count their own two bytes, so the first segment carries just "ab"
    // and the second nothing.
    const std::string image = "\xFF\xD8\xFF\xDB\0\4ab\xFF\xDA\0\2"s + std::string(600, 'p') + "\xFF\xD9";
    const auto save = [](const std::string& note) {
        VYKExifLocal exif;
        exif.SetRawTagValue(Vyk::kMakerNoteDirectory, kPropertyTypeUndefined, {note.begin(), note.end()});
        VYKMakerNoteCodec_Any(UnknownOrUndefined, exif).RemovePreviews();
        const auto saved = exif.GetRawTagValue(Vyk::kMakerNoteDirectory);
        return std::string(saved.begin(), saved.end());
    };
    // Where something follows the image, it is overwritten with as many zeros, so that what lies
    // behind keeps its position.
    EXPECT_EQ(save("model " + image + " serial"), "model " + std::string(image.size(), '\0') + " serial");
    // Where only zeros follow, the note is cut off before the image instead.
    EXPECT_EQ(save("model " + image + std::string(9, '\0')), "model ");
    EXPECT_EQ(save(image), "");
    // Begins like an image but has no segments after that, so it must stay untouched.
    const std::string other = "\xFF\xD8\xFFserial\0"s;
    EXPECT_EQ(save(other), other);

    const auto size = static_cast<std::uint32_t>(image.size());
    const auto makeTable = [](std::uint32_t length) {
        return std::string(VykTest::TiffBytes().Table({{1, 3, 1, 5}, {513, 4, 1, 50}, {514, 4, 1, length}}));
    };
    // The length in entry 514 becomes 0. The table ends at 50, and its link, four zeros, goes with
    // the image, which leaves 46 bytes; the zeros of the last entry stay because they belong to
    // it.
    EXPECT_EQ(save(makeTable(size) + image), makeTable(0).substr(0, 46));

    // Its first bytes stand in the end of a value.
    const std::string value = VykTest::TiffBytes()
                                  .Table({{1, 3, 1, 5}, {2, 3, 1, 6}, {3, kPropertyTypeUndefined, 8, 50}})
                                  .Text("value");
    // The third entry claims 50 to 58, but "value" ends at 55. The three bytes it shares with the
    // image are zeroed and kept, so that the entry does not reach beyond the note.
    EXPECT_EQ(save(value + image), value + std::string(3, '\0'));
}

TEST(MakerNote, HoldsNoTextOfOthersUnderAValueThatGoesOnBehindIt)
{
    using namespace std::string_literals;
    // The note is stated as 68 to 122, but its third value runs from 118 to 138, across the artist
    // at 122 to 132.
    const std::string tiff = VykTest::TiffBytes()
                                 .Table({{271, 2, 4, 0x454D4341}, {315, 2, 10, 122}, {34665, 4, 1, 50}})
                                 .Table({{37500, kPropertyTypeUndefined, 54, 68}})
                                 .Table({{1, 3, 1, 5}, {2, 3, 1, 6}, {3, kPropertyTypeUndefined, 20, 118}})
                                 .Text("12345678own.Jane Doe\0\0rest.."s);
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    VykTest::WriteFile(folder.File("photo.jpg"), VykTest::MakeJpeg(tiff));
    VYKExifLocal exif;
    Load(folder.File("photo.jpg"), exif);
    const auto note = exif.GetRawTagValue(Vyk::kMakerNoteDirectory);
    // The note is read up to the end of that value: 138 - 68 = 70 bytes.
    ASSERT_EQ(note.size(), 70U);
    // The value starts at 118 - 68 = 50. The ten bytes of the artist are zeros, while those on
    // both sides of it are kept.
    EXPECT_EQ(std::string(note.begin() + 50, note.end()), "own.\0\0\0\0\0\0\0\0\0\0rest.."s);
}

TEST(MakerNote, OfTheFirstSonyTakesMinoltasAlong)
{
    using namespace std::string_literals;
    // The factors are big-endian: 256, 384, 512 and 256. Relative to green, red gives 256 / 512 =
    // 0.5 and blue 256 / 384 = 2 / 3, which the test expects below.
    const std::string balance = std::string(174, '\0') + "\1\0\1\x80\2\0\1\0"s;  // green, blue, red, green
    const std::string settings = std::string(22, '\0') + "\0\4"s;                // tungsten
    // Entry 0xB028 points to a second table at 44, whose values follow at 74 and at 74 + 182 =
    // 256. That table and its values have to move together with the first. The offsets count from
    // 8 bytes before the note, as its header is cut off.
    const std::string note =
        VykTest::TiffBytes()
            .Table({{0xB020, kPropertyTypeAscii, 6, 38}, {0xB028, kPropertyTypeLong, 1, 44}})
            .Text("Vivid\0"s)
            .Table({{32, kPropertyTypeUndefined, 182, 74}, {276, kPropertyTypeUndefined, 24, 256}})
            .Text(balance + settings);
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    std::string tiff = VykTest::MakeTiff(
        {{"0:271", "SONY "}, {"0:272", "DSLR-A100"}, {"E:37500", kPropertyTypeUndefined, note.substr(8)}});
    // The second round loads what the first one saved, so the same values must come out of the
    // original and of the moved note.
    for (const char* file : {"first.jpg", "moved.jpg"})
    {
        SCOPED_TRACE(file);
        VykTest::WriteFile(folder.File(file), VykTest::MakeJpeg(tiff));
        VYKExifLocal exif;
        Load(folder.File(file), exif);
        EXPECT_EQ(exif.GetTagValue({9, 19}), Vyk::Value(3U));
        const Vyk::ValueArray scales = exif.GetTagValue({9, 20}).AsValueArray();
        ASSERT_EQ(scales.Count(), 3);
        EXPECT_NEAR(scales[0].AsDouble(), 0.5, 1e-5);
        EXPECT_NEAR(scales[2].AsDouble(), 2.0 / 3, 1e-5);
        tiff = SaveElsewhere(exif, 3001);
    }
}

TEST(MakerNote, IsMadeAnewWhereItIsNotInOnePiece)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    VYK_SKIP_WITHOUT_EXIFTOOL();
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    // Two raw files, and a JPEG that is loaded with LoadMakernote::No. For each, one tag that
    // ExifTool must find in the saved copy stands for the whole note.
    const std::tuple<const char*, LoadMakernote, const char*> cases[] = {
        {"crw/canon-powershot-g2.CRW", LoadMakernote::Yes, "CanonImageType: CRW:High definition CCD image"},
        {"cr3/canon-eos-m50-header.cr3", LoadMakernote::Yes, "ColorDataVersion: 16"},
        {"jpeg/canon/eos-5d-mark-iii.jpg", LoadMakernote::No, "CanonImageType: Canon EOS 5D Mark III"},
    };
    for (const auto& [file, loadMakernote, tag] : cases)
    {
        VYKExifLocal exif;
        Load(VykTest::Sample(file), exif, loadMakernote);
        const std::string copy = folder.File("copy.tif");
        VykTest::WriteFile(copy, SaveElsewhere(exif, 3001));
        EXPECT_THAT(VykTest::RunExifTool("-s2 -n -Canon:all " + copy), testing::HasSubstr(tag)) << file;
    }
}

TEST(MakerNote, OfOlympusFirstCompactsIsMovedToo)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    VYK_SKIP_WITHOUT_EXIFTOOL();
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    VYKExifLocal exif;
    Load(VykTest::Sample("jpeg/olympus/c3000z.JPG"), exif);
    // The maker is changed after loading, so the note has to be recognised under this name when it
    // is saved.
    ASSERT_TRUE(exif.SetTagValue({0, 271}, "OLYMPUS CORPORATION"));
    const std::string copy = folder.File("copy.tif");
    VykTest::WriteFile(copy, SaveElsewhere(exif, 3001));
    // With -s3 only the value is printed. Just its start is compared, so characters behind it do
    // not matter.
    EXPECT_THAT(VykTest::RunExifTool("-s3 -CameraID " + copy), testing::StartsWith("OLYMPUS DIGITAL CAMERA"));
}

TEST(MakerNote, OfCanonIsReadBackWhenAnotherTagIsSortedFirst)
{
    const std::filesystem::path path = VykTest::Sample("../cases/odd/canon-powershot-g2.jpg");
    if (path.empty()) GTEST_SKIP() << "The odd files are not present.";
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    VYKExifLocal exif;
    Load(path, exif);
    const Vyk::Value shot = exif.GetTagValue(Vyk::kMakerNoteDirectory + 4);
    const Vyk::Value lens = exif.GetTagValue({9, 22});
    // Two values that are both missing could compare as equal, so the test first makes sure that
    // the original has them.
    ASSERT_TRUE(shot.IsValid() && lens.IsValid());
    VykTest::WriteFile(folder.File("copy.tif"), SaveElsewhere(exif, 3001));
    VYKExifLocal copy;
    Load(folder.File("copy.tif"), copy);
    EXPECT_EQ(copy.GetTagValue(Vyk::kMakerNoteDirectory + 4), shot);
    EXPECT_EQ(copy.GetTagValue({9, 22}), lens);
}

TEST(MakerNote, KeepsWhatLiesBehindItsStatedSize)
{
    using namespace std::string_literals;
    // Entry 17 points to a table at 26, whose resolution lies at 44 as 300 / 1. The structure has
    // 52 bytes, and 62 with the ten in front.
    const std::string inner = VykTest::TiffBytes()
                                  .Table({{17, kPropertyTypeLong, 1, 26}})
                                  .Table({{282, kPropertyTypeRational, 1, 44}})
                                  .Numbers<std::uint32_t>({300, 1});
    const std::string note = "Nikon\0\2\x10\0\0"s + inner;
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    // Of the 62 bytes, 54 or 42 are stated. The first number cuts off exactly the resolution; the
    // second also ends 6 bytes into the inner table.
    for (const std::uint32_t missing : {8, 20})  // the value, and a part of the table that has it
    {
        SCOPED_TRACE(missing);
        const auto size = static_cast<std::uint32_t>(note.size()) - missing;
        VykTest::WriteFile(folder.File("photo.jpg"),
                           VykTest::MakeJpeg(VykTest::TiffBytes()
                                                 .Table({{271, 2, 18, 56}, {34665, 4, 1, 38}})
                                                 .Table({{37500, kPropertyTypeUndefined, size, 74}})
                                                 .Text("NIKON CORPORATION\0"s + note)));
        VYKExifLocal exif;
        Load(folder.File("photo.jpg"), exif);
        VykTest::WriteFile(folder.File("saved.jpg"), VykTest::MakeJpeg(SaveElsewhere(exif, 3001)));
        VYKExifLocal saved;
        Load(folder.File("saved.jpg"), saved);
        // The path leads through entry 17 to tag 282 in the table behind it, so both the pointer
        // and the value must have survived.
        EXPECT_EQ(saved.GetTagValue(Vyk::kMakerNoteDirectory + 17 + 282).AsDouble(), 300);
    }
}

TEST(MakerNote, DoesNotGrowFromFileToFile)
{
    using namespace std::string_literals;
    // For this body, 100 bytes more are read than the file states.
    const std::string table =
        VykTest::TiffBytes().Table({{0xB020, kPropertyTypeAscii, 6, 18}}).Text("Vivid\0"s);
    // Without the TIFF header the text lies at 18, as the entry says, so this note of 24 bytes
    // counts from itself.
    const std::string note = table.substr(8);
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    std::string tiff = VykTest::MakeTiff(
        {{"0:271", "SONY "}, {"0:272", "DSLR-A200"}, {"E:37500", kPropertyTypeUndefined, note}});
    for (int generation = 0; generation < 3; ++generation)
    {
        // The zeros make sure that there are 100 bytes to read behind the note in each round.
        VykTest::WriteFile(folder.File("photo.jpg"), VykTest::MakeJpeg(tiff + std::string(200, '\0')));
        VYKExifLocal exif;
        Load(folder.File("photo.jpg"), exif);
        // 24 + 100 = 124 in each round. If the extra bytes were saved as part of the note, the
        // second round would find 224.
        EXPECT_EQ(exif.GetTagBytesCount(Vyk::kMakerNoteDirectory), note.size() + 100);
        EXPECT_EQ(exif.GetTagValue(Vyk::kMakerNoteDirectory + 0xB020), Vyk::Value("Vivid"));
        tiff = SaveElsewhere(exif, 3001);
    }
}

TEST(MakerNote, TakesItsPreviewAlong)
{
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    // The second one was built by the maker of the first.
    for (const char* file : {"pentax/PentaxK-7.jpg", "samsung/SamsungGX20.jpg"})
    {
        const std::filesystem::path path = VykTest::Sample("../cases/bodies/" + std::string(file));
        if (path.empty()) GTEST_SKIP() << "The files of the bodies are not present.";
        VYKExifLocal exif;
        Load(path, exif);
        const std::string saved = SaveElsewhere(exif, 3001);
        VykTest::WriteFile(folder.File("copy.tif"), saved);
        VYKExifLocal copy;
        Load(folder.File("copy.tif"), copy);
        // The offset counts from the start of the copy. If the tag is missing, 0 passes the bounds
        // check but leads to the TIFF header, which does not look like a JPEG, so the last check
        // fails.
        const auto offset = copy.GetTagValueIfPresent<unsigned int>(Vyk::kMakerNoteDirectory + 4).value_or(0);
        ASSERT_LT(offset, saved.size()) << file;
        EXPECT_TRUE(saved.substr(offset).starts_with("\xFF\xD8\xFF")) << file;
    }
}
