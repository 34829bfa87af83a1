/*
 * Builds small PNG files in memory and checks which of their texts and profiles are found and how
 * they are decoded. A test packs its data into chunks, MakePng puts these between the header and
 * the end, and PngMetadata::Read or the Exif loader gets the result through a stream. The helpers
 * compute lengths and checksums, so a new case needs only the content of its chunk.
 */
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Foundation/Memory/BigEndian.h"
#include "Metadata/Jpeg/SegmentBlocks.h"
#include "Metadata/Loaders/PngExifLoader.h"
#include "Metadata/Loaders/PngMetadata.h"
#include "Support/LogCapture.h"

#include <random>

#include <fmt/format.h>
#include <gtest/gtest.h>
#include <zlib.h>

using namespace std::string_literals;

namespace
{

std::string Number(std::uint64_t number)
{
    std::vector<signed char> bytes;
    Vyk::AppendBigEndian(number, 4, bytes);
    return {bytes.begin(), bytes.end()};
}

// The length counts the data only, while the checksum covers the type as well. An empty IEND thus
// has the length 0 but a checksum of its four letters.
std::string Chunk(const std::string& type, const std::string& data)
{
    const std::string body = type + data;
    return Number(data.size()) + body +
           Number(crc32(0, reinterpret_cast<const Bytef*>(body.data()), static_cast<uInt>(body.size())));
}

std::string Compress(const std::string& text)
{
    // compressBound gives the worst case, so there is room enough. The size goes in as that room
    // and comes out as the length used; without the cut at the end, zeros would follow the
    // compressed data.
    std::string bytes(compressBound(text.size()), '\0');
    uLongf size = bytes.size();
    compress(reinterpret_cast<Bytef*>(bytes.data()), &size, reinterpret_cast<const Bytef*>(text.data()),
             text.size());
    return bytes.substr(0, size);
}

std::string MakePng(const std::string& chunk)
{
    return "\x89PNG\r\n\x1A\n" + Chunk("IHDR", Number(1) + Number(1) + "\x8\0\0\0\0"s) + chunk +
           Chunk("IEND", "");
}

/// As other programs write it: the length, and lines of 36 bytes.
std::string ToText(const std::string& type, std::size_t size, const std::string& bytes)
{
    std::string text = fmt::format("\n{}\n{:8}", type, size);
    for (std::size_t i = 0; i < bytes.size(); ++i)
        text += fmt::format("{}{:02x}", i % 36 == 0 ? "\n" : "", static_cast<unsigned char>(bytes[i]));
    return text + '\n';
}

}  // namespace

TEST(PngMetadata, ReadsWhatIsWrittenAsText)
{
    const VykTest::LogCapture log;
    const std::string tiff = "II*\0"s + std::string(50, '\xAB');
    const std::string resources = "8BIM\4\4"s;
    const struct
    {
        const char* type;
        std::string bytes;
        // The field that has to receive the profile. The type alone does not decide it: iptc goes
        // to photoshopResources if the bytes start with the Photoshop header, and to iptc
        // otherwise.
        std::string PngMetadata::*place;
        std::string expected;
        // How many bytes more the text announces than it holds. The last case tells 55 but has 54,
        // so the profile is dropped, while the reading as a whole succeeds.
        std::size_t missing = 0;
    } cases[] = {
        {"exif", "Exif\0\0"s + tiff, &PngMetadata::exif, tiff},
        {"exif", tiff, &PngMetadata::exif, tiff},
        {"APP1", "Exif\0\0"s + tiff, &PngMetadata::exif, tiff},
        {"APP1", "http://ns.adobe.com/xap/1.0/\0<x/>"s, &PngMetadata::xmp, "<x/>"},
        {"xmp", "<x/>", &PngMetadata::xmp, "<x/>"},
        {"iptc", "Photoshop 3.0\0"s + resources, &PngMetadata::photoshopResources, resources},
        {"8bim", resources, &PngMetadata::photoshopResources, resources},
        {"iptc", "\x1C\2", &PngMetadata::iptc, "\x1C\2"},
        {"exif", tiff, &PngMetadata::exif, "", 1},
    };
    for (const auto& [type, bytes, place, expected, missing] : cases)
    {
        SCOPED_TRACE(type);
        const std::string keyword = fmt::format("Raw profile type {}", type) + '\0';
        const std::string text = ToText(type, bytes.size() + missing, bytes);
        for (const std::string& chunk :
             {Chunk("tEXt", keyword + text), Chunk("zTXt", keyword + '\0' + Compress(text))})
        {
            const std::string file = MakePng(chunk);
            VYKStreamBuffer stream(file.data(), file.size());
            const auto metadata = PngMetadata::Read(stream);
            ASSERT_TRUE(metadata);
            EXPECT_EQ((*metadata).*place, expected);
        }
    }
}

TEST(PngMetadata, ReadsTextsForPeople)
{
    const VykTest::LogCapture log;
    const std::string latin = "Copyright\0"s;
    // tEXt and zTXt hold Latin-1, where E9 is é. iTXt holds UTF-8, after a compression flag, a
    // method, a language and an empty translated keyword. Of two texts with the same keyword, the
    // first one counts.
    for (const std::string& chunk :
         {Chunk("tEXt", latin + "\xA9 Ren\xE9"), Chunk("zTXt", latin + '\0' + Compress("\xA9 Ren\xE9")),
          Chunk("iTXt", latin + "\0\0fr\0\0"s + "© René") + Chunk("iTXt", latin + "\0\0de\0\0other"s)})
    {
        const std::string file = MakePng(chunk);
        VYKStreamBuffer stream(file.data(), file.size());
        EXPECT_EQ(PngMetadata::Read(stream)->copyright, "© René");
        VYKExifLocal exif;
        stream.Seek(0, VYKStream::kFromStart);
        EXPECT_TRUE(VYKExifLoader_LibPNG().LoadExif(exif, stream, LoadMakernote::No, nullptr, nullptr));
        EXPECT_EQ(exif.GetTagValue({0, 33432}), Vyk::Value("© René"));
    }
}

TEST(PngMetadata, UnpacksOnlyWhatIsMissingAndNotTooMuchInAll)
{
    const VykTest::LogCapture log;
    const std::string longText = Compress(std::string(7'000'000, 'x'));
    std::string chunks;
    for (const char* const profile : {"first", "other"})
        chunks += Chunk("iCCP", "name\0\0"s + Compress(profile));
    // The second Title must not use up the allowance: Title and Author make 14,000,000 bytes, and
    // Comment would raise that to 21,000,000, so it stays empty.
    for (const char* const keyword : {"Title", "Title", "Author", "Comment"})
        chunks += Chunk("zTXt", keyword + "\0\0"s + longText);
    const std::string file = MakePng(chunks);
    VYKStreamBuffer stream(file.data(), file.size());
    const auto metadata = PngMetadata::Read(stream);
    EXPECT_EQ(metadata->colorProfile, "first");
    EXPECT_EQ(metadata->title.size() + metadata->author.size(), 14'000'000);
    EXPECT_EQ(metadata->comment, "");
}

TEST(PngMetadata, ReadsLongTextsOfLargeFiles)
{
    std::string xmp;
    std::minstd_rand random;
    // Random digits keep about two fifths of their size at best, so the file itself is megabytes
    // large, unlike the one in the test before. The default seed gives the same digits in each
    // run.
    while (xmp.size() < 17 * 1024 * 1024)
        xmp += std::to_string(random());
    const std::string file = MakePng(Chunk("iTXt", "XML:com.adobe.xmp\0\1\0\0\0"s + Compress(xmp)));
    VYKStreamBuffer stream(file.data(), file.size());
    EXPECT_TRUE(PngMetadata::Read(stream)->xmp == xmp);
}

TEST(PngMetadata, HasACommentLikeAJpegFile)
{
    const std::string file = MakePng(Chunk("tEXt", "Comment\0Ren\xE9"s));
    VYKStreamBuffer stream(file.data(), file.size());
    VYKExifLocal exif;
    EXPECT_TRUE(VYKExifLoader_LibPNG().LoadExif(exif, stream, LoadMakernote::No, nullptr, nullptr));
    // The Latin-1 text has to arrive as UTF-8, behind the prefix of a JPEG comment segment.
    EXPECT_EQ(GetOtherJpegSegments(exif), OtherJpegSegments{kJpegComment + "René"s});
}
