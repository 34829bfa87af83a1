/*
 * Applies metadata updates to sample files and to hand-made ones, and checks what is on the disk
 * afterwards. The tests over whole sets of samples share one update and let exiftool describe the
 * files, so that another program judges the tags. Other tests build small TIFF and JPEG files byte
 * by byte, with offsets counted by hand, and look for exact bytes in the result. Failed writes are
 * provoked in a child process, because the size limit and the signal would otherwise hit the test
 * program.
 */
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Model/Metadata.h>
#include <Vyk/Metadata/Model/UpdateBuilder.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>
#include <Vyk/Metadata/Tiff/TiffPlacementParser.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>

#include "Metadata/Iptc/IptcBytes.h"
#include "Metadata/Jpeg/JpegMarkerUpdate.h"
#include "Metadata/Tiff/TiffBytes.h"
#include "Metadata/Tiff/TiffImageData.h"
#include "Support/ExifTool.h"
#include "Support/LogCapture.h"
#include "Support/RawFiles.h"
#include "Support/Samples.h"
#include "Support/TemporaryFolder.h"

#include <algorithm>
#include <csignal>
#include <cstdlib>
#include <functional>
#include <iterator>
#include <random>
#include <set>
#include <sstream>

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <nlohmann/json.hpp>
#include <sys/resource.h>
#include <sys/stat.h>

using namespace std::string_literals;
using namespace Vyk::Metadata;
using VykTest::ReadFile;
namespace fs = std::filesystem;

namespace
{

/// Damaged or ambiguous, so that nothing is written.
const std::set<std::string> kRefusedSamples{
    "dng/leica-m10-head.dng",  // only its first part
    "tiff/bigtiff.tif",
};

/// The toolkit gives the old names of its properties the present ones.
constexpr const char* kOldProperties = "extended-xmp/extended-xmp.jpg";

// The values reappear in kNewTags in the form that exiftool prints, so the two have to change
// together. The title is not ASCII to test the encoding, and the first keyword has two levels,
// which gives both "cat" and "animal|cat".
VYKMetadataUpdate MakeUpdate()
{
    return VYKMetadataUpdate()
        .UpdateTag(TagId::Rating, 4)
        .UpdateTag(TagId::StatusTitle, std::string("Été"))
        .UpdateTag(TagId::Keywords, Vyk::HierarchicalKeywords{{"animal", "cat"}, {"red"}})
        .UpdateTag(TagId::UserComment, "at the harbour")
        .UpdateTag(TagId::ShotDateTime, DateTime{2021, 3, 4, 5, 6, 7});
}

/// What a stream has behind its position.
std::string ReadRest(VYKStream& stream)
{
    // Reads from the present position, so after JpegMarkerUpdate::Read it returns what follows the
    // markers. The position must not lie beyond the size, or the unsigned difference would wrap
    // around.
    std::uint64_t position = 0;
    std::uint64_t size = 0;
    EXPECT_TRUE(stream.Tell(position) && stream.Size(size));
    std::string rest(size - position, '\0');
    EXPECT_TRUE(stream.ReadExactly(rest.data(), rest.size()));
    return rest;
}

/// The bytes of all images in the file.
std::string ReadImageData(const std::string& path)
{
    // A JPEG is tried first; there, everything behind the markers counts as image data. Otherwise
    // the stream goes back to the start, as the attempt may have moved it, and the file is read as
    // a TIFF. Its ranges are joined without their offsets, so image data that has merely moved
    // still compares as equal.
    VYKStreamFile stream(fs::path(path).wstring(), VYKStreamFile::kRead);
    if (JpegMarkerUpdate().Read(stream)) return ReadRest(stream);
    stream.Seek(0, VYKStream::kFromStart);
    VYKExifLocal exif;
    EXPECT_TRUE(TiffParserBase(stream, exif).ParseTiff());
    const std::string file = ReadFile(path);
    std::string data;
    const auto ranges = GetAllImageData(exif);
    for (const TiffRange& range : ranges ? *ranges : std::vector<TiffRange>())
        data += file.substr(range.begin, range.end - range.begin);
    return data;
}

using Tags = std::multiset<std::string>;

/// The rating is no tag of the EXIF standard, and the time has no zone. The third is a false alarm for a
/// table at the end.
constexpr std::string_view kExpectedWarnings[] = {
    "[minor] Non-standard IFD0 tag 0x4746 Rating",
    "[minor] IPTC TimeCreated too short (6 bytes; should be 11)",
    "[minor] IPTC TimeCreated too short (6 bytes; should be 11) [x2]",
    "Short directory size for IFD1 (missing 8 bytes)",
};

/// What exiftool finds in each file of a folder, with its warnings.
std::map<std::string, Tags> Describe(const fs::path& folder)
{
    // The keys are paths relative to the folder, such as "before/jpeg/a.jpg". The option -a keeps
    // repeated tags and -G1:4 numbers them as copies, so that they get distinct keys in the JSON
    // object.
    std::map<std::string, Tags> files;
    const std::string output =
        VykTest::RunExifTool("-j -G1:4 -a -n -struct -b -validate -all -r '" + folder.string() + "'");
    for (const nlohmann::json& file : nlohmann::json::parse(output))
    {
        Tags& tags = files[fs::relative(file["SourceFile"].get<std::string>(), folder)];
        for (const auto& [name, value] : file.items())
        {
            const std::string group = name.substr(0, name.find(':'));
            // "SourceFile" has no colon, so the whole name becomes its group. It must be left out
            // here, because substr at the failed rfind below would throw. Paths and file times
            // differ between two copies anyway.
            const bool isOfFile = group == "SourceFile" || group == "System" || group == "File";
            // Texts are taken without quotes and anything else as compact JSON. So a rating
            // becomes 4 and a list becomes ["cat","red"], as kNewTags has them.
            const std::string text = value.is_string() ? value.get<std::string>() : value.dump();
            const bool isExpected = std::ranges::count(kExpectedWarnings, text) > 0;
            // The number of the copy is dropped: "IFD0:Copy1:Rating" with 4 becomes "IFD0:Rating
            // 4". Repeated tags may then be equal, which is why Tags is a multiset.
            if (!isOfFile && !isExpected && !text.empty())
                tags.insert(group + name.substr(name.rfind(':')) + " " + text);
        }
    }
    return files;
}

// Group, name and value as Describe joins them. The test of the sidecars demands just the entries
// that start with XMP, so the groups matter there too.
constexpr const char* kNewTags[] = {
    "IFD0:Rating 4",
    "XMP-xmp:Rating 4",
    "XMP-dc:Title Été",
    "ExifIFD:UserComment at the harbour",
    R"(XMP-dc:Subject ["cat","red"])",
    R"(XMP-lr:HierarchicalSubject ["animal|cat","red"])",
    "ExifIFD:DateTimeOriginal 2021:03:04 05:06:07",
};

// Splits at any white space, so line breaks or double spaces in the lists do no harm.
std::set<std::string> SplitNames(const std::string& text)
{
    std::istringstream stream(text);
    return {std::istream_iterator<std::string>(stream), {}};
}

/// What the update changes, with the places of what has moved.
const std::string kChangedTags =
    "Rating Title ObjectName Subject Keywords HierarchicalSubject DateCreated TimeCreated DateTimeCreated "
    "DateTimeOriginal SubSecTimeOriginal SubSecDateTimeOriginal OffsetTimeOriginal XMPToolkit IPTCDigest "
    "UserComment XPComment XPTitle HasExtendedXMP ThumbnailOffset PreviewImageStart MPImageStart "
    "MPImageLength Validate ";

/// What EXIF wants of each new directory.
const std::string kRequiredTags =
    "ExifVersion FlashpixVersion ComponentsConfiguration ColorSpace ExifImageWidth ExifImageHeight "
    "XResolution "
    "YResolution ResolutionUnit YCbCrPositioning ";

// The lists end with a space because they are joined here; without it, "Validate" and "Warning"
// would become one name. A warning may go but not come, so a new one that Describe does not filter
// out fails the test. The directories' required tags, in turn, may come but not go.
const std::set<std::string> kMayGo = SplitNames(kChangedTags + "Warning");
const std::set<std::string> kMayCome = SplitNames(kChangedTags + kRequiredTags + "CodedCharacterSet");

/// The tags of the left side that the right side has not, but for those with the names.
Tags Subtract(const Tags& left, const Tags& right, const std::set<std::string>& names)
{
    // Both sides are sorted, as set_difference requires, and repeated tags are counted: one that
    // is there twice on the left and once on the right stays once in the result.
    Tags difference;
    std::ranges::set_difference(left, right, std::inserter(difference, difference.end()));
    std::erase_if(difference, [&names](const std::string& tag) {
        // In "IFD0:Rating 4" the name starts at 5 and the space is at 11, which gives the six
        // characters of "Rating". The first colon is that of the group, so colons in the value do
        // not matter.
        const std::size_t colon = tag.find(':') + 1;
        return names.contains(tag.substr(colon, tag.find(' ') - colon));
    });
    return difference;
}

}  // namespace

// Each sample is copied twice and only the copy in "after" is updated. Exiftool then describes
// both folders in a single run, and the tags of each pair are compared in both directions, so that
// neither a lost nor an added tag goes unnoticed.
TEST(FileUpdate, ChangesNothingElseInEachSample)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    VYK_SKIP_WITHOUT_EXIFTOOL();
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    const fs::path before = folder.Path() / "before";
    const fs::path after = folder.Path() / "after";
    for (const fs::path& sample : VykTest::SamplesIn("", {".jpg", ".tif", ".tiff", ".dng"}))
    {
        const std::string name = fs::relative(sample, VykTest::SamplesFolder());
        if (name.starts_with("damaged/")) continue;
        SCOPED_TRACE(name);
        for (const fs::path& copy : {before / name, after / name})
        {
            fs::create_directories(copy.parent_path());
            VykTest::WriteFile(copy, ReadFile(sample));
        }
        if (kRefusedSamples.contains(name))
        {
            // A refusal must leave the file as it was. The copy in "before" is removed because the
            // comparison below goes by the names in that folder and would otherwise look for the
            // new tags in a file without them.
            EXPECT_EQ(MakeUpdate().Apply(after / name), MetadataUpdateStatus::Error);
            EXPECT_EQ(ReadFile(after / name), ReadFile(sample));
            fs::remove(before / name);
        }
        else
        {
            EXPECT_EQ(MakeUpdate().Apply(after / name), MetadataUpdateStatus::Success);
            EXPECT_EQ(ReadImageData(after / name), ReadImageData(sample));
            // ColorSpace is among the tags that may come, so the comparison of the tags would let
            // a wrong added value pass. What the library itself reads as the color space must
            // therefore stay the same.
            const auto readColorSpace = [](const std::string& path) {
                return Metadata::LoadMetadata(path, nullptr)->GetTagItem(TagId::Colorspace);
            };
            EXPECT_EQ(readColorSpace(after / name), readColorSpace(sample));
        }
    }
    const std::map<std::string, Tags> files = Describe(folder.Path());
    // Guards against an empty run: with no files described, the loop below would pass without
    // checking anything.
    EXPECT_GT(files.size(), 140);
    for (const auto& [name, tags] : files)
    {
        if (!name.starts_with("before/") || name.ends_with(kOldProperties)) continue;
        SCOPED_TRACE(name);
        // Seven is the length of "before/". If the partner is missing in the output, at() throws
        // and the test fails.
        const Tags& updated = files.at("after/" + name.substr(7));
        EXPECT_THAT(Subtract(tags, updated, kMayGo), testing::IsEmpty());
        EXPECT_THAT(Subtract(updated, tags, kMayCome), testing::IsEmpty());
        for (const char* expected : kNewTags)
            EXPECT_TRUE(updated.contains(expected)) << expected;
    }
}

// The raw file has to stay byte for byte as it is, so the new tags can go only into a sidecar.
// Each raw copy is removed after its update, which leaves nothing but sidecars for exiftool.
TEST(FileUpdate, WritesTheSidecarOfEachRawSample)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    VYK_SKIP_WITHOUT_EXIFTOOL();
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    std::size_t count = 0;
    for (const fs::path& sample : VykTest::SamplesIn(
             "", {".3fr", ".arw", ".cr2", ".cr3", ".crw", ".mrw", ".nef", ".pef", ".raf", ".rw2"}))
    {
        if (sample.string().find("damaged") != std::string::npos) continue;
        // The copies lie in one folder without their subfolders, so the samples need distinct file
        // names. Two of the same name would share a sidecar and the count below would no longer
        // match.
        const std::string raw = folder.File(sample.filename());
        VykTest::WriteFile(raw, ReadFile(sample));
        EXPECT_EQ(MakeUpdate().Apply(raw), MetadataUpdateStatus::Success) << sample;
        // Compared inside EXPECT_TRUE, since EXPECT_EQ would print the contents of both files on a
        // failure.
        EXPECT_TRUE(ReadFile(raw) == ReadFile(sample)) << sample;
        fs::remove(raw);
        ++count;
    }
    const std::map<std::string, Tags> sidecars = Describe(folder.Path());
    EXPECT_EQ(sidecars.size(), count);
    // Of the expected tags, those in EXIF groups are passed over, as the sidecar holds XMP.
    for (const auto& [name, tags] : sidecars)
        for (const std::string expected : kNewTags)
            EXPECT_TRUE(tags.contains(expected) || !expected.starts_with("XMP")) << name << " " << expected;
}

/// The system ends a process that writes beyond its limit, or lets the write fail.
[[noreturn]] void UpdateWithLimit(const std::string& path, rlim_t fileSize, void (*signalHandler)(int))
{
    // To be called only in the child process of EXPECT_EXIT. The hard limit is lowered as well,
    // which an ordinary process cannot undo, and the function never returns.
    const rlimit limit{fileSize, fileSize};
    setrlimit(RLIMIT_FSIZE, &limit);
    // With SIG_DFL the process dies in the middle of the write, as in a crash. With SIG_IGN the
    // write fails with EFBIG, whose text is "File too large", and the library can react to it.
    std::signal(SIGXFSZ, signalHandler);
    // The status of the update becomes the exit code, which kFailedWrite compares. _Exit skips the
    // clean-up of static objects, which belongs to the parent process.
    std::_Exit(static_cast<int>(MakeUpdate().Apply(path)));
}

const testing::ExitedWithCode kFailedWrite(static_cast<int>(MetadataUpdateStatus::FileIOError));

TEST(FileUpdate, AnInterruptedWriteLeavesTheOldFile)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    for (const char* name : {"jpeg/olympus/c3000z.JPG", "tiff/rgb-16.tiff"})
    {
        const VykTest::TemporaryFolder folder;
        const std::string path = folder.File(fs::path(name).filename());
        const std::string old = ReadFile(VykTest::Sample(name));
        VykTest::WriteFile(path, old);
        // The files must be larger than the limit of 20,000 bytes, or the update would succeed.
        // The process gets no chance to clean up here, so the old file can survive only if it is
        // not overwritten in place.
        EXPECT_EXIT(UpdateWithLimit(path, 20'000, SIG_DFL), testing::KilledBySignal(SIGXFSZ), "");
        EXPECT_EQ(ReadFile(path), old);
        // Now the library sees the error. It has to report FileIOError with the reason on stderr,
        // where EXPECT_EXIT looks for the text.
        EXPECT_EXIT(UpdateWithLimit(path, 20'000, SIG_IGN), kFailedWrite, "File too large");
        EXPECT_EQ(ReadFile(path), old);
        // Counted after both runs, so anything that the killed process left behind and the second
        // did not remove would show up as well.
        EXPECT_EQ(std::distance(fs::directory_iterator(folder.Path()), {}), 1) << "no temporary file is left";

        // Now with a sidecar beside the image: when the update fails, the sidecar must not have
        // changed either.
        const std::string sidecar = ReadFile(VykTest::Sample("xmp/rating-2.xmp"));
        VykTest::WriteFile(path + ".xmp", sidecar);
        EXPECT_EXIT(UpdateWithLimit(path, 20'000, SIG_IGN), kFailedWrite, "File too large");
        EXPECT_EQ(ReadFile(path + ".xmp"), sidecar);
    }
}

TEST(FileUpdate, TakesNoPipeOrDeviceForASidecar)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    const std::string path = folder.File("photo.mrw");
    fs::copy(VykTest::Sample("mrw/konica-minolta-dimage-a2-header.mrw"), path);
    // Opening a pipe without a writer blocks, and /dev/zero never ends, so a program that reads
    // either as a sidecar would hang rather than fail. The two names differ only in case, so the
    // folder needs a file system that tells them apart.
    ASSERT_EQ(mkfifo(folder.File("photo.xmp").c_str(), 0600), 0);
    fs::create_symlink("/dev/zero", folder.File("photo.XMP"));
    EXPECT_EQ(MakeUpdate().Apply(path), MetadataUpdateStatus::Success);
    // As "photo.xmp" is taken by the pipe, the sidecar gets the full name, "photo.mrw.xmp", and
    // the rating is read back through it.
    EXPECT_TRUE(fs::is_regular_file(path + ".xmp"));
    EXPECT_EQ(Metadata::LoadMetadata(path, nullptr)->GetTagItem(TagId::Rating), TagValue(4));
    EXPECT_FALSE(Metadata::LoadMetadata(folder.File("photo.xmp"), nullptr)) << "nor for an image";
}

TEST(FileUpdate, AppendsToALargeTiff)
{
    const VykTest::TemporaryFolder folder;
    const std::string path = folder.File("photo.tif");
    const std::string image(10'000'000, 'x');
    const auto imageSize = static_cast<std::uint32_t>(image.size());
    // The header has 8 bytes and a table of three entries 2 + 3 * 12 + 4 = 42, so the description
    // starts at 50. It has 12 bytes with its final zero, which puts the image at 62.
    const std::string old = VykTest::TiffBytes()
                                .Table({{270, 2, 12, 50}, {273, 4, 1, 62}, {279, 4, 1, imageSize}})
                                .Text("old secret!\0"s + image);
    VykTest::WriteFile(path, old);
    // Leaves room for the old content and 1000 bytes more, so the write gets past the old end of
    // the file before it fails.
    const std::size_t limit = old.size() + 1000;
    EXPECT_EXIT(UpdateWithLimit(path, limit, SIG_IGN), kFailedWrite, "File too large");
    // After a failure that the library can handle, what was appended is gone again.
    EXPECT_TRUE(ReadFile(path) == old);
    EXPECT_EXIT(UpdateWithLimit(path, limit, SIG_DFL), testing::KilledBySignal(SIGXFSZ), "");
    // A killed process may leave bytes at the end, but the old ones must all be intact. They
    // include the offset of the first table in the header, so the file still shows its old tags.
    // The header may therefore change only after everything else is written.
    EXPECT_TRUE(ReadFile(path).starts_with(old));

    const VykTest::LogCapture log;
    // Under its other name, the file may be a backup.
    fs::create_hard_link(path, folder.File("backup.tif"));
    EXPECT_EQ(MakeUpdate().Apply(path), MetadataUpdateStatus::Success);
    // Both names share one content, so appending in place and then changing the header would alter
    // the backup too. Only the start is compared, because the killed run above may have left
    // something at the end.
    EXPECT_TRUE(ReadFile(folder.File("backup.tif")).starts_with(old));

    // Returns the size of the file without the image, which is what the metadata and any unused
    // bytes take up.
    const auto describe = [&](const std::string& text) {
        const auto update = VYKMetadataUpdate().UpdateTag(TagId::ContentDescription, text);
        EXPECT_EQ(update.Apply(path), MetadataUpdateStatus::Success);
        return fs::file_size(path) - image.size();
    };
    // One million characters take more than two million bytes, so the text is stored in more than
    // one place.
    EXPECT_GT(describe(std::string(1'000'000, 'x')), 2'000'000);
    EXPECT_LT(describe("new"), 10'000);  // so much would be lost that the file is written anew
    const std::string updated = ReadFile(path);
    // The image is still at 62 after the file was written anew, and the first description, which
    // had become unused, is gone.
    EXPECT_TRUE(updated.substr(62, image.size()) == image);
    EXPECT_EQ(updated.find("secret"), updated.npos);
    const auto metadata = Metadata::LoadMetadata(path, nullptr);
    EXPECT_EQ(metadata->GetTagItem(TagId::ContentDescription), TagValue("new"));
    // The rating from the earlier update has survived both changes of the description.
    EXPECT_EQ(metadata->GetTagItem(TagId::Rating), TagValue(4));
}

TEST(FileUpdate, KeepsXmpThatItDoesNotChange)
{
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    const std::string path = folder.File("photo.tif");
    const std::string packet = "<x:xmpmeta damaged";
    const auto size = static_cast<std::uint32_t>(packet.size());
    // The table has a single entry and ends at 8 + 18 = 26, where the packet starts. Tag 700 is
    // the one for XMP in a TIFF.
    VykTest::WriteFile(path, VykTest::TiffBytes().Table({{700, 1, size, 26}}).Text(packet));
    // Restricted to EXIF, the update need not understand the packet and has to carry it over as it
    // is.
    EXPECT_EQ(VYKMetadataUpdate().UpdateTag(TagId::Rating, 4).SetLocations({Location::Exif}).Apply(path),
              MetadataUpdateStatus::Success);
    const std::string updated = ReadFile(path);
    EXPECT_NE(updated.find(packet), updated.npos);

    // Without the restriction the rating also belongs into the XMP, which cannot be parsed. The
    // update is refused as a whole, so the EXIF rating stays at 4 too.
    EXPECT_EQ(VYKMetadataUpdate().UpdateTag(TagId::Rating, 5).Apply(path), MetadataUpdateStatus::Error);
    EXPECT_EQ(ReadFile(path), updated);
    EXPECT_TRUE(log.Contains("The XMP packet is damaged. It would be lost."));
}

TEST(FileUpdate, RemovesTextsFromTheXmpOfSubImages)
{
    const VykTest::TemporaryFolder folder;
    const std::string path = folder.File("photo.dng");
    const std::string tight = R"(<x:xmpmeta xmlns:x="adobe:ns:meta/">
<rdf:RDF xmlns:rdf="http://www.w3.org/1999/02/22-rdf-syntax-ns#"><rdf:Description rdf:about=""
 xmlns:photoshop="http://ns.adobe.com/photoshop/1.0/" photoshop:City="Paris" photoshop:Credit="Annie"
 photoshop:Keywords="Seine"/>
</rdf:RDF></x:xmpmeta>)";
    // The first packet has 400 spaces of padding, the second none, so the changed XMP has to fit
    // into a place with room and into one without.
    for (const std::string& packet : {tight + std::string(400, ' '), tight})
    {
        const auto size = static_cast<std::uint32_t>(packet.size());
        // The main table ends at 38, where the offsets 46 and 64 of the two sub-images follow.
        // Each of their tables has 18 bytes, so the packets start at 82 and 82 + size, with the
        // pixels right behind them.
        VykTest::WriteFile(path, VykTest::TiffBytes()
                                     .Table({{271, 2, 2, 'x'}, {330, 4, 2, 38}})
                                     .Numbers<std::uint32_t>({46, 64})
                                     .Table({{700, 1, size, 82}})
                                     .Table({{700, 1, size, 82 + size}})
                                     .Text(packet + packet + "pixels"));
        EXPECT_EQ(VYKMetadataUpdate().RemoveTag(TagId::ImageCity).Apply(path), MetadataUpdateStatus::Success);
        EXPECT_EQ(VYKMetadataUpdate().UpdateTag(TagId::Keywords, Vyk::HierarchicalKeywords()).Apply(path),
                  MetadataUpdateStatus::Success);
        const std::string updated = ReadFile(path);
        for (const char* removed : {"Paris", "Seine"})
            EXPECT_EQ(updated.find(removed), updated.npos);
        // Both packets keep their place and size, since the tables of the sub-images still point
        // there.
        for (const std::uint32_t start : {82u, 82 + size})
        {
            const std::string left = updated.substr(start, size);
            EXPECT_THAT(left, testing::HasSubstr("Annie"));
            // With padding there is room for the xpacket wrapper. The tight packet can be kept
            // valid within its size only without it.
            EXPECT_EQ(left.starts_with("<?xpacket"), size > tight.size()) << "short only where it must be";
            EXPECT_EQ(Vyk::XmpMeta().LoadFromBuffer(left.data(), size, nullptr).code,
                      Vyk::XmpMeta::LoadStatusCode::Success);
        }
        // Nothing was written beyond the second packet.
        EXPECT_EQ(updated.substr(82 + 2 * size, 6), "pixels");
    }
}

// The resources may be in the EXIF block, under tag 34377, and in a segment of their own. After an
// update, all of them have to be in the segment and none in the EXIF block.
TEST(FileUpdate, JoinsTheTwoPlacesOfPhotoshopResourcesInAJpeg)
{
    const std::string url = VykTest::Resource(1035, "photo.example");
    const std::string iptc = VykTest::Resource(1028, VykTest::Dataset(2, 90, "Paris"));
    const std::string newer = VykTest::Resource(1028, VykTest::Dataset(2, 105, "new"));
    const std::string digest = VykTest::Resource(1061, "of older data"), older = iptc + digest;
    const std::string path = VykTest::Resource(2000, "curve", "Path 1");
    struct Case
    {
        std::string inExif;
        std::string inSegment;
        VYKMetadataUpdate update;
        std::string expected;
    };
    const auto rate = VYKMetadataUpdate().UpdateTag(TagId::Rating, 4);
    const auto removeCity = VYKMetadataUpdate().RemoveTag(TagId::ImageCity);
    // The resources of the segment come first, then those of the EXIF block. If both have IPTC,
    // that of the segment wins and the other goes with its digest, as in the second case; in the
    // third, the segment has none and the older one stays. Removing the city empties the IPTC, so
    // its resource disappears from both places.
    const Case cases[] = {
        {path + url, newer, rate, newer + path + url},     {path + older, newer, rate, newer + path},
        {older + path, url, rate, url + older + path},     {iptc + path, url, removeCity, url + path},
        {iptc + path, iptc + url, removeCity, url + path}, {path, "", rate, path},
    };
    for (const auto& [inExif, inSegment, update, expected] : cases)
    {
        const auto size = static_cast<std::uint32_t>(inExif.size());
        const std::string exif =
            VykTest::TiffBytes().Table({{271, 2, 2, 'x'}, {34377, 1, size, 38}}).Text(inExif);
        const VykTest::LogCapture log;
        const VykTest::TemporaryFolder folder;
        const std::string file = folder.File("photo.jpg");
        std::string segment = "Photoshop 3.0\0"s + inSegment;
        // The length of a segment counts its own two bytes, and for EXIF also the six of the
        // identifier, hence 8 and 2. Just the low byte is filled in, so each segment has to stay
        // below 256 bytes.
        VykTest::WriteFile(file, "\xFF\xD8\xFF\xE1\0"s + static_cast<char>(exif.size() + 8) + "Exif\0\0"s +
                                     exif + "\xFF\xED\0"s + static_cast<char>(segment.size() + 2) + segment +
                                     "\xFF\xDA pixels");
        EXPECT_EQ(update.Apply(file), MetadataUpdateStatus::Success);
        VYKStreamFile stream(fs::path(file).wstring(), VYKStreamFile::kRead);
        JpegMarkerUpdate markers;
        ASSERT_TRUE(markers.Read(stream));
        EXPECT_THAT(markers.GetMultipleMarkerData(JpegMarkerId::Photoshop), testing::ElementsAre(expected));
        // Each Photoshop resource starts with "8BIM", so none may be left in the EXIF block.
        EXPECT_THAT(markers.GetMultipleMarkerData(JpegMarkerId::Exif),
                    testing::ElementsAre(testing::Not(testing::HasSubstr("8BIM"))));
    }
}

TEST(FileUpdate, PutsMisplacedXmpOfAJpegIntoItsSegment)
{
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    const std::string path = folder.File("photo.jpg");
    const std::string packet = "<x:xmpmeta xmlns:x='adobe:ns:meta/'/>";
    const auto size = static_cast<std::uint32_t>(packet.size());
    // Two entries end the table at 38, where the packet starts.
    const std::string exif = VykTest::TiffBytes().Table({{271, 2, 2, 'x'}, {700, 1, size, 38}}).Text(packet);
    VykTest::WriteFile(path, "\xFF\xD8\xFF\xE1\0"s + static_cast<char>(exif.size() + 8) + "Exif\0\0"s + exif +
                                 "\xFF\xDA pixels");
    EXPECT_EQ(VYKMetadataUpdate().UpdateTag(TagId::Rating, 4).SetLocations({Location::Exif}).Apply(path),
              MetadataUpdateStatus::Success);
    VYKStreamFile stream(fs::path(path).wstring(), VYKStreamFile::kRead);
    JpegMarkerUpdate markers;
    ASSERT_TRUE(markers.Read(stream));
    // The packet moves unchanged and without the rating, as the update is restricted to EXIF.
    EXPECT_THAT(markers.GetMultipleMarkerData(JpegMarkerId::Xmp), testing::ElementsAre(packet));
    EXPECT_THAT(markers.GetMultipleMarkerData(JpegMarkerId::Exif),
                testing::ElementsAre(testing::Not(testing::HasSubstr(packet))));
}

TEST(FileUpdate, FindsWhatACameraHasAppendedToAJpeg)
{
    // Offsets in EXIF count from the TIFF header, which is at 12 in the file: 2 bytes for the
    // start marker, 4 for marker and length of the segment, 6 for the identifier.
    constexpr std::uint32_t kExifStart = 12;
    // Makes a table that names the preview twice, as data of 7 bytes, the length of the word, and
    // as a plain number. The TIFF header is cut off, because a maker note starts with its table or
    // its own signature.
    const auto makeTable = [](std::uint16_t tag, std::uint32_t preview) {
        return std::string(VykTest::TiffBytes().Table({{129, 7, 7, preview}, {tag, 4, 1, preview}}))
            .substr(8);
    };
    const std::function<std::string(std::uint32_t)> makeNotes[] = {
        [&](std::uint32_t preview) { return makeTable(136, preview); },
        [&](std::uint32_t preview) { return "OLYMP\0\1\0"s + makeTable(4150, preview); },
        [&](std::uint32_t preview) {  // counts from the start of the file
            return std::string(
                       VykTest::TiffBytes().Text("STMN0100").Numbers<std::uint32_t>({preview + kExifStart}))
                .substr(8);
        },
    };
    for (const auto& makeNote : makeNotes)
    {
        // Wherever the EXIF block tells the place of the preview.
        const auto makeExif = [&](std::uint32_t preview) {
            const std::string note = makeNote(preview);
            // The first table ends at 50, which is given as the place of the next one; that ends
            // at 80 and the EXIF table at 98. The make takes 18 bytes, so the note starts at 116.
            return std::string(VykTest::TiffBytes()
                                   .Table({{271, 2, 18, 98}, {34665, 4, 1, 80}, {50000, 7, 7, preview}}, 50)
                                   .Table({{513, 4, 1, preview}, {514, 4, 1, 7}})
                                   .Table({{37500, 7, static_cast<std::uint32_t>(note.size()), 116}})
                                   .Text("Minolta Co., Ltd.\0"s + note));
        };
        const std::string pixels = "\xFF\xDA pixels \xFF\xD9";
        // The size does not depend on the offset, so a first call with 0 tells where the preview
        // will be: behind the block and the pixels, counted from the TIFF header.
        const auto size = static_cast<std::uint32_t>(makeExif(0).size());
        const VykTest::TemporaryFolder folder;
        const std::string path = folder.File("photo.jpg");
        VykTest::WriteFile(path, "\xFF\xD8\xFF\xE1\0"s + static_cast<char>(size + 8) + "Exif\0\0"s +
                                     makeExif(size + static_cast<std::uint32_t>(pixels.size())) + pixels +
                                     "preview");
        const VykTest::LogCapture log;
        EXPECT_EQ(MakeUpdate().Apply(path), MetadataUpdateStatus::Success);
        const std::string updated = ReadFile(path);
        // The update makes the EXIF block larger, so the preview has moved. Each offset that led
        // to it must now hold this new place.
        const auto place = static_cast<std::uint32_t>(updated.find("preview") - kExifStart);
        EXPECT_THAT(updated, testing::HasSubstr(makeNote(place)));
        for (const TiffField& entry : {TiffField{50000, 7, 7, place}, TiffField{513, 4, 1, place}})
            EXPECT_THAT(updated,
                        testing::HasSubstr(std::string(VykTest::TiffBytes().Table({entry})).substr(10, 12)));
    }
}

TEST(FileUpdate, LeavesAMakerNoteOfAnotherByteOrderAsItIs)
{
    // Programs that copy metadata make them. Read the wrong way, its table would never end.
    std::string values;
    for (int i = 0; i < 100; ++i)
        values += "\0\2"s;
    // The note will start at 62 and its table has 18 bytes, so its values are at 80. Its count of
    // one entry, read in the wrong byte order, would be 256, and the values behind it would pass
    // for entries.
    const std::string note =
        std::string(VykTest::TiffBytes().Table({{1, 3, 100, 80}}).Text(values)).substr(8);
    // The argument gives the block the other byte order than the note. The tables end at 38 and
    // 56, and the make takes the six bytes up to 62.
    const std::string exif = VykTest::TiffBytes(false)
                                 .Table({{271, 2, 6, 56}, {34665, 4, 1, 38}})
                                 .Table({{37500, 7, static_cast<std::uint32_t>(note.size()), 62}})
                                 .Text("Canon\0"s + note);
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    const std::string path = folder.File("photo.jpg");
    VykTest::WriteFile(path, VykTest::MakeJpeg(exif));
    EXPECT_EQ(MakeUpdate().Apply(path), MetadataUpdateStatus::Success);
    EXPECT_NE(ReadFile(path).find(note), std::string::npos);
}

TEST(FileUpdate, ChangesExifThatSpansSeveralSegments)
{
    // A segment holds at most 65,533 bytes, so this text needs at least three.
    const std::string text(150'001, 'd');
    const std::string exif =
        VykTest::MakeTiff({{"0:270", text.c_str()}, {"0:271", "Canon"}, {"0:305", "a program"}});
    // The first 100 bytes merely serve to get a JPEG with an EXIF segment. The split block then
    // replaces them, and ReadRest adds what follows the markers.
    const std::string file = VykTest::MakeJpeg(exif.substr(0, 100));
    VYKStreamBuffer stream(file.data(), file.size());
    JpegMarkerUpdate markers;
    ASSERT_TRUE(markers.Read(stream));
    markers.SetMultipleMarkerData(JpegMarkerId::Exif, SplitIntoJpegSegments(JpegMarkerId::Exif, exif));
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    const std::string path = folder.File("photo.jpg");
    VykTest::WriteFile(path, markers.Serialize() + ReadRest(stream));
    std::uintmax_t size = 0;
    for (const int rating : {1, 2, 3})
    {
        EXPECT_EQ(VYKMetadataUpdate()
                      .UpdateTag(TagId::Rating, rating)
                      .UpdateTag(TagId::ShotDateTime, DateTime{2021, 3, 4, 5, 6, 7})
                      .Apply(path),
                  MetadataUpdateStatus::Success);
        // The first update may still add tags and rearrange the block. From then on only the digit
        // of the rating changes, so the file must not grow with each update.
        if (rating == 2) size = fs::file_size(path);
    }
    EXPECT_EQ(fs::file_size(path), size);
    const auto metadata = Metadata::LoadMetadata(path, nullptr);
    ASSERT_TRUE(metadata);
    EXPECT_TRUE(metadata->GetTagItem(TagId::ContentDescription) == TagValue(text));

    // Many programs read no further than the first segment.
    VYKStreamFile updated(fs::path(path).wstring(), VYKStreamFile::kRead);
    ASSERT_TRUE(markers.Read(updated));
    const std::string_view first = markers.GetMultipleMarkerData(JpegMarkerId::Exif).front();
    VYKStreamBuffer block(first.data(), first.size());
    VYKExifLocal tags;
    // The result is not checked, since the block breaks off at the end of the first segment. The
    // short tags must be found in it nevertheless, so the long text has to come after them.
    TiffParserBase(block, tags, TiffSource::ExifBlock).ParseTiff();
    EXPECT_STREQ(tags.GetTagValue({0, 305}).AsCStr(), "a program");
    // 18246 is 0x4746, the rating.
    EXPECT_EQ(tags.GetTagValue({0, 18246}).AsInt(), 3);
}

TEST(FileUpdate, RefusesMoreExifThanAJpegCanHold)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    const std::string path = folder.File("photo.jpg");
    const std::string old = ReadFile(VykTest::Sample("jpeg/orientation/landscape-1.jpg"));
    VykTest::WriteFile(path, old);
    const auto comment = [&path](std::size_t length) {
        return VYKMetadataUpdate().UpdateTag(TagId::UserComment, std::string(length, 'x')).Apply(path);
    };
    // The comment alone exceeds the 65,533 bytes of a segment. The status names this reason, and
    // the file stays as it is.
    EXPECT_EQ(comment(70'000), MetadataUpdateStatus::JpegSizeLimitError);
    EXPECT_TRUE(ReadFile(path) == old);
    EXPECT_EQ(comment(60'000), MetadataUpdateStatus::Success);

    // XMP still has room for a text.
    const std::string text(10'000, 'd');
    EXPECT_EQ(VYKMetadataUpdate().UpdateTag(TagId::ContentDescription, text).Apply(path),
              MetadataUpdateStatus::Success);
    EXPECT_EQ(Metadata::LoadMetadata(path, nullptr)->GetTagItem(TagId::ContentDescription), TagValue(text));

    // And for a rating, when the block has not even room for that.
    std::size_t length = 60'000;
    // Fills the block with ever smaller steps. If 64,123 characters were the most that fit, the
    // length would go to 64,000, 64,100, 64,120 and 64,122. A failed attempt leaves the file
    // alone, so the last comment that fits stays in it, with less room left than the 12 bytes of
    // an entry for the rating.
    for (const std::size_t step : {1000, 100, 10, 2})
        while (comment(length + step) == MetadataUpdateStatus::Success)
            length += step;
    EXPECT_EQ(VYKMetadataUpdate().UpdateTag(TagId::Rating, 4).Apply(path), MetadataUpdateStatus::Success);
    EXPECT_EQ(Metadata::LoadMetadata(path, nullptr)->GetTagItem(TagId::Rating), TagValue(4));
}

TEST(FileUpdate, GivesUpThePaddingOfAFullExifBlockButNotAPreview)
{
    const fs::path source = VykTest::Sample("../cases/odd/nikon-d60-padded-exif.jpg");
    if (source.empty()) GTEST_SKIP() << "The odd files are not present.";
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    const std::string path = folder.File("photo.jpg");
    const std::string preview = "\xFF\xD8\xFF\xDB a preview \xFF\xD9";
    constexpr std::size_t kInThePadding = 40'000;
    // Replaces as many bytes as it inserts, so the offsets in the file stay valid. The text begins
    // and ends like a JPEG, and no tag is added that would point to it.
    VykTest::WriteFile(path, ReadFile(source).replace(kInThePadding, preview.size(), preview));
    EXPECT_EQ(MakeUpdate().Apply(path), MetadataUpdateStatus::Success);
    // The update may use the padding for its new tags, but has to leave the preview at exactly the
    // same place.
    EXPECT_EQ(ReadFile(path).find(preview), kInThePadding);
}

/// With what follows the table as further entries, readers would not find the exposure any more.
TEST(FileUpdate, LeavesExifThatClaimsFarTooManyTags)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    const std::string path = folder.File("photo.jpg");
    std::string content = ReadFile(VykTest::Sample("jpeg/canon/eos-1d-mark-iii.jpg"));
    // The identifier, then the header of a little-endian TIFF whose first table is at 8. The
    // number of entries therefore follows directly.
    const std::string start = "Exif\0\0II*\0\x08\0\0\0"s;
    const std::size_t position = content.find(start);
    ASSERT_NE(position, std::string::npos);
    // This is the high byte of that number, so the table claims 256 entries more: 10 would become
    // 266.
    content[position + start.size() + 1] = 1;
    VykTest::WriteFile(path, content);
    EXPECT_NE(MakeUpdate().Apply(path), MetadataUpdateStatus::Success);
    EXPECT_EQ(ReadFile(path), content);
}

/// Worth a run with the sanitizers.
TEST(FileUpdate, ChangesOrLeavesDamagedFiles)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    const VykTest::LogCapture log(Vyk::LogLevel::Error);
    const VykTest::TemporaryFolder folder;
    // Has its default seed, so each run over the same samples makes the same damage and a failure
    // can be repeated.
    std::minstd_rand random;
    int changedCount = 0;
    int leftCount = 0;
    for (const fs::path& sample : VykTest::SamplesIn("", {".jpg", ".tif", ".tiff", ".dng"}))
    {
        std::string content = ReadFile(sample);
        const std::string path = folder.File("photo" + sample.extension().string());
        // The damage adds up over the four rounds, since the content is not read again. Samples of
        // 100,000 bytes or more are left out, as the size never changes.
        for (int i = 0; i < 4 && content.size() < 100'000; ++i)
        {
            // Hits just the first 4096 bytes, where headers and tables usually are; damage to the
            // pixels would test little.
            for (int count = 0; count < 2; ++count)
                content[random() % std::min<std::size_t>(content.size(), 4096)] = static_cast<char>(random());
            VykTest::WriteFile(path, content);
            const bool isChanged = MakeUpdate().Apply(path) == MetadataUpdateStatus::Success;
            // There is no third outcome: an update that does not succeed must not have touched the
            // file.
            EXPECT_TRUE(isChanged || ReadFile(path) == content) << sample;
            ++(isChanged ? changedCount : leftCount);
        }
    }
    // Both outcomes have to be frequent. Otherwise the damage would be too slight or too heavy to
    // test anything.
    EXPECT_GT(changedCount, 50);
    EXPECT_GT(leftCount, 40);
}
