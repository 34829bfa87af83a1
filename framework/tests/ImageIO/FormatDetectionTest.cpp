/*
 * Checks how a file's format is told from its first bytes, its TIFF tags, its maker note and its
 * extension. Small files are made in memory, either from literal bytes or by writing tags through
 * a TIFF encoder, and handed to the detector as a stream. Later tests go through real paths, where
 * the extension can overrule the content, and through sample files. Several cases differ in one
 * value only, which shows what the decision depends on.
 */
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/ImageIO/FormatDetection.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>
#include <Vyk/Metadata/Tiff/TiffDumper.h>

#include "Support/LogCapture.h"
#include "Support/RawFiles.h"
#include "Support/Samples.h"
#include "Support/TemporaryFolder.h"

#include <gtest/gtest.h>

using namespace std::string_literals;

namespace
{

// Pads short content with zeros to 32 bytes, the least the detector accepts, so that a case can
// consist of its signature alone. Longer content is left as it is.
VYKImageFormats Detect(std::string content)
{
    content.resize(std::max<std::size_t>(content.size(), 32));
    VYKStreamBuffer stream(content.data(), content.size());
    return VYKImage_GetFileFormatFromContent(&stream);
}

TEST(FormatDetection, KnowsTheStartOfEachFormat)
{
    const VykTest::LogCapture log;
    // The suffix s keeps zeros inside a literal; without it "\0MRM" would be an empty string. The
    // box length \x18 stands in a literal of its own because the f of "ftyp" would otherwise be
    // read as another hex digit. The RAF signature includes its final space, so the padded variant
    // without it is unknown.
    const std::pair<std::string, VYKImageFormats> cases[] = {
        {"\xFF\xD8", VYK_FORMAT_JPEG},
        {"anythingIIIICwaR", VYK_FORMAT_TIFF_RAW},
        {"II*\0\x10\0\0\0CR"s, VYK_FORMAT_CR2},
        {"II*\0\xFF\xFF\xFF\xFF"s, VYK_FORMAT_UNKNOWN},
        {"II\x1A\0\0\0HEAPCCDR"s, VYK_FORMAT_CRW},
        {"BM", VYK_FORMAT_BMP},
        {"\x89PNG\r\n\x1A\n", VYK_FORMAT_PNG},
        {"IIRO", VYK_FORMAT_ORF},
        {"\0MRM"s, VYK_FORMAT_MRW},
        {"FUJIFILMCCD-RAW ", VYK_FORMAT_RAF},
        {"FUJIFILMCCD-RAW", VYK_FORMAT_UNKNOWN},
        {" AFC", VYK_FORMAT_CFA},
        {"\0\0\0\x18"s + "ftypcrx ", VYK_FORMAT_CR3},
        {"\0\0\0\x18"s + "ftypheic", VYK_FORMAT_UNKNOWN},
        {"", VYK_FORMAT_UNKNOWN},
    };
    for (const auto& [content, format] : cases)
        EXPECT_EQ(Detect(content), format) << content;

    // Two bytes plus 29 make 31, one short of the minimum, so even a clear JPEG start is not
    // recognised.
    const std::string tooShort = "\xFF\xD8" + std::string(29, ' ');
    VYKStreamBuffer stream(tooShort.data(), tooShort.size());
    EXPECT_EQ(VYKImage_GetFileFormatFromContent(&stream), VYK_FORMAT_UNKNOWN);
}

TEST(FormatDetection, ReadsTheTagsOfTiffFiles)
{
    const VykTest::LogCapture log;
    // All numbers are stored as LONG.
    using Tags = std::vector<std::pair<int, std::uint32_t>>;
    // Writes a TIFF with the given tags on top of a plain image of 60 by 40 with 16 bits, and
    // returns what the detector makes of it. The common tags are set last, so a case that passed
    // one of them would have its value set again.
    const auto detect = [](const char* make, Tags tags) {
        VYKExifLocal exif;
        EXPECT_TRUE(exif.SetTagValue({0, 271}, make));
        tags.insert(tags.end(), {{254, 0}, {256, 60}, {257, 40}, {258, 16}});
        for (const auto& [tag, value] : tags)
        {
            const auto* const bytes = reinterpret_cast<const signed char*>(&value);
            EXPECT_TRUE(exif.SetRawTagValue({0, tag}, kPropertyTypeLong, {bytes, bytes + sizeof(value)}));
        }
        VYKMutableStreamBuffer stream;
        EXPECT_TRUE(TiffDumper(exif, stream, nullptr, true).Dump(true));
        // Starts away from the beginning on purpose: the detector has to look at the start of the
        // data anyway and then put the position back to 3.
        EXPECT_TRUE(stream.Seek(3, VYKStream::kFromStart));
        const VYKImageFormats format = VYKImage_GetFileFormatFromContent(&stream);
        std::uint64_t position = 0;
        EXPECT_TRUE(stream.Tell(position));
        EXPECT_EQ(position, 3u) << "the stream stays where it stood";
        return format;
    };
    EXPECT_EQ(detect("", {}), VYK_FORMAT_TIFF);
    EXPECT_EQ(detect("", {{50706, 1}, {262, 32803}}), VYK_FORMAT_DNG);
    EXPECT_EQ(detect("", {{50706, 1}, {262, 34892}}), VYK_FORMAT_DNG);
    // Tag 50706 alone does not give VYK_FORMAT_DNG. The value of 262 decides: 32803 and 34892
    // qualify, 2 does not.
    EXPECT_EQ(detect("", {{50706, 1}, {262, 2}}), VYK_FORMAT_OTHER_DNG);
    EXPECT_EQ(detect("", {{50706, 1}, {262, 32803}, {50717, 255}}), VYK_FORMAT_OTHER_DNG) << "8 bits";
    EXPECT_EQ(detect("", {{259, 65535}}), VYK_FORMAT_PEF);
    EXPECT_EQ(detect("Hasselblad", {{50728, 1}}), VYK_FORMAT_3FR);
    // The same make and tag 50728 gave 3FR above; with 50706 present the DNG rules win.
    EXPECT_EQ(detect("Hasselblad", {{50728, 1}, {50706, 1}, {262, 2}}), VYK_FORMAT_OTHER_DNG);
    EXPECT_EQ(detect("NIKON CORPORATION", {}), VYK_FORMAT_TIFF);
}

TEST(FormatDetection, KnowsTiffFilesFromTheRawFilesOfTheirCamera)
{
    const VykTest::LogCapture log;
    const auto detect = [](const char* make, const char* model, std::vector<VykTest::RawTag> tags) {
        tags.insert(tags.end(), {{"0:271", make}, {"0:272", model}, {"0:256", {60}}, {"0:257", {40}}});
        return Detect(VykTest::MakeTiff(tags));
    };
    // Make and model stay the same, so the value of tag 262 alone separates the two results.
    const auto detectLeica = [&](std::uint16_t colors) {
        return detect("LEICA CAMERA AG", "LEICA M (Typ 240)", {{"0:262", {colors}}});
    };
    EXPECT_EQ(detectLeica(32803), VYK_FORMAT_OTHER_DNG);
    EXPECT_EQ(detectLeica(1), VYK_FORMAT_TIFF);

    // Two images of 16 bits, and what the camera has behind them.
    constexpr std::size_t kMosaicPosition = 289168;
    std::string file = VykTest::MakeTiff({{"0:271", "Canon"},
                                          {"0:272", "Canon EOS-1DS"},
                                          {"0:256", {60}},
                                          {"1:256", {60}},
                                          {"1:258", {16, 16, 16}}});
    // Fills up with zeros, so that what is appended begins exactly at kMosaicPosition. There a
    // JPEG start marks the raw file, while other bytes leave it a TIFF.
    file.resize(kMosaicPosition);
    EXPECT_EQ(Detect(file + "\xFF\xD8"), VYK_FORMAT_TIFF_RAW);
    EXPECT_EQ(Detect(file + "pixels"), VYK_FORMAT_TIFF);
}

TEST(FormatDetection, AsksTheMakerNoteOfNikonFiles)
{
    const VykTest::LogCapture log;
    const std::pair<const char*, VYKImageFormats> cases[] = {
        {"RAW", VYK_FORMAT_NEF}, {"NRW", VYK_FORMAT_NRW}, {"JPG", VYK_FORMAT_TIFF}};
    // The note is a little-endian TIFF directory: one entry, tag 4, type 2 (text), length 4. The
    // three letters and the first of the five zeros form the value, which fits in the entry
    // itself; the other four zeros say that no directory follows. The remaining tags are equal in
    // all cases, so the quality decides.
    for (const auto& [quality, format] : cases)
    {
        // A directory with the quality only.
        const std::string note = "\1\0\4\0\2\0\4\0\0\0"s + quality + "\0\0\0\0\0"s;
        VYKExifLocal exif;
        EXPECT_TRUE(exif.SetTagValue({0, 271}, "NIKON CORPORATION") && exif.SetTagValue({0, 254}, 0) &&
                    exif.SetTagValue({0, 256}, 60) && exif.SetTagValue({0, 257}, 40) &&
                    exif.SetTagValue({0, 262}, 32803) &&
                    exif.SetRawTagValue(Vyk::kMakerNoteDirectory, kPropertyTypeUndefined,
                                        {note.begin(), note.end()}));
        VYKMutableStreamBuffer stream;
        EXPECT_TRUE(TiffDumper(exif, stream, nullptr, true).Dump(true));
        EXPECT_EQ(VYKImage_GetFileFormatFromContent(&stream), format) << quality;
    }
}

TEST(FormatDetection, TrustsClearExtensions)
{
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    const auto detect = [&](const char* name, const std::string& content) {
        VykTest::WriteFile(folder.File(name), content);
        return VYKImage_GetFileFormat(folder.File(name).c_str());
    };
    // Eight bytes of signature and 32 spaces, enough for detection by content. Content and
    // extension disagree below, so the result shows which of them was used: .JPG and .thm win over
    // the content, in either case of letters, while .Tif and a missing extension leave the
    // decision to it.
    const std::string png = "\x89PNG\r\n\x1A\n" + std::string(32, ' ');
    EXPECT_EQ(detect("a.JPG", png), VYK_FORMAT_JPEG);
    EXPECT_EQ(detect("a.thm", png), VYK_FORMAT_THM);
    EXPECT_EQ(detect("a.Tif", png), VYK_FORMAT_PNG);
    EXPECT_EQ(detect("a.dng", ""), VYK_FORMAT_UNKNOWN);
    EXPECT_EQ(detect("a", png), VYK_FORMAT_PNG);
    // A clear extension does not help a file that is absent.
    EXPECT_EQ(VYKImage_GetFileFormat(folder.File("missing.jpg").c_str()), VYK_FORMAT_UNKNOWN);
    EXPECT_TRUE(log.Contains("does not exist - cannot get format"));
    EXPECT_EQ(VYKImage_GetFileFormatFromExtension(static_cast<const char*>(nullptr)), VYK_FORMAT_UNKNOWN);
}

TEST(FormatDetection, TellsTheSamplesByTheirContent)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    const VykTest::LogCapture log;
    // The folder name sets the expected format for the images inside it.
    const std::pair<const char*, VYKImageFormats> cases[] = {
        {"arw", VYK_FORMAT_ARW}, {"cr2", VYK_FORMAT_CR2}, {"cr3", VYK_FORMAT_CR3}, {"jpeg", VYK_FORMAT_JPEG},
        {"mrw", VYK_FORMAT_MRW}, {"nef", VYK_FORMAT_NEF}, {"orf", VYK_FORMAT_ORF}, {"pef", VYK_FORMAT_PEF},
        {"png", VYK_FORMAT_PNG}, {"raf", VYK_FORMAT_RAF}, {"rw2", VYK_FORMAT_RW2}, {"tiff", VYK_FORMAT_TIFF},
    };
    for (const auto& [folder, format] : cases)
        for (const std::filesystem::path& path : VykTest::SamplesIn(folder))
        {
            // Skips the JSON files, which are not images, and one TIFF that is left out of this
            // comparison.
            if (path.extension() == ".json" || path.filename() == "bigtiff.tif") continue;
            EXPECT_EQ(VYKImage_GetFileFormatFromContent(path.wstring()), format) << path;
        }
    EXPECT_EQ(VYKImage_GetFileFormatFromContent(VykTest::Sample("3fr/hasselblad-cf-22-header.3fr").wstring()),
              VYK_FORMAT_3FR);
    // The DNG samples are named one by one because they fall under two different formats.
    EXPECT_EQ(VYKImage_GetFileFormatFromContent(VykTest::Sample("dng/testcam-32x32.dng").wstring()),
              VYK_FORMAT_DNG);
    EXPECT_EQ(VYKImage_GetFileFormatFromContent(VykTest::Sample("dng/lossy-linear-256x168.dng").wstring()),
              VYK_FORMAT_OTHER_DNG);
}

}  // namespace
