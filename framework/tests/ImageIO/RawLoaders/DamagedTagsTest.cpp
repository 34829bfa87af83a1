/*
 * Makes sure that raw loaders refuse a file rather than return a wrong picture when a tag is
 * damaged, when the samples are not stored the way a tag claims, or when compressed data ends
 * early. Each test builds files of several formats in memory. Most tests first load the sound
 * file, or check its size, so that an empty mosaic afterwards can be put down to the change that
 * was made.
 */
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Metadata/Model/FileFormats.h>

#include "ImageIO/RawLoaders/NefHuffman.h"
#include "Support/DngFile.h"
#include "Support/LogCapture.h"
#include "Support/RawFormats.h"
#include "Support/RawPixels.h"

#include <gtest/gtest.h>

using VykTest::LoadMosaic;
using VykTest::Mosaic;

namespace
{

/// Gives the tag an unknown type. Its entry is the first one with the number and the old type.
std::string WithDamage(std::string file, std::uint16_t tag, char type)
{
    // A TIFF entry starts with the tag and the type, two bytes each, lowest byte first. Tag 272 as
    // text is thus 10 01 02 00 in hexadecimal.
    const std::string entry{static_cast<char>(tag), static_cast<char>(tag >> 8), type, 0};
    const std::size_t position = file.find(entry);
    EXPECT_NE(position, std::string::npos) << tag;
    // Overwrites the low byte of the type. The file came in by value, so the caller's copy stays
    // sound for the next tag.
    file[position + 2] = 99;
    return file;
}

/// The usual value of an absent tag gives another picture.
TEST(RawLoaders, TakeNoDamagedTagForAnAbsentOne)
{
    const VykTest::LogCapture log;
    const Vyk::ScopedFramework framework;
    constexpr char kByte = 1, kAscii = 2, kShort = 3, kLong = 4, kUndefined = 7;
    const Mosaic mosaic = VykTest::MakeMosaic(300, 120, 14);
    const Mosaic smaller = VykTest::MakeMosaic(300, 120, 12);
    const std::string packed = VykTest::PackHighestBitFirst(smaller.samples, 12);
    // The paths lead to a nested directory, here the first one under tag 330, where this format
    // keeps the description of its samples.
    const std::vector<VykTest::RawTag> arw{{"0:271", "SONY"},
                                           {"0:272", "DSLR-A350"},
                                           {"0:330:0:254", {0}},
                                           {"0:330:0:256", {300}},
                                           {"0:330:0:257", {120}},
                                           {"0:330:0:258", {12}},
                                           {"0:330:0:259", {1}},
                                           {"0:330:0:262", {32803}},
                                           {"0:330:0:28672", {1}},
                                           {"0:330:0:33421", {2, 2}},
                                           {"0:330:0:33422", 1, std::string("\0\1\1\2", 4)}};
    const VykTest::Cr2 cr2{.slices = {100, 100, 100}};
    const VykTest::DngImage dng{
        .width = 300, .height = 120, .samples = mosaic.samples, .tags = {{50717, kLong, {16383}}}};
    // Each case names a sound file and the tags to damage one at a time. The type next to a tag
    // must be the one the file really uses, or WithDamage does not find the entry and the test
    // fails there.
    const struct
    {
        VYKImageFormats format;
        std::string file;
        std::vector<std::pair<std::uint16_t, char>> tags;
    } cases[] = {
        {VYK_FORMAT_DNG, VykTest::EncodeDng({dng}), {{33421, kShort}, {33422, kByte}, {50717, kLong}}},
        {VYK_FORMAT_NEF,
         VykTest::MakeNef(smaller, {.nefCompression = 5}, VykTest::ReverseGroups(packed, 4)),
         {{272, kAscii}, {147, kShort}, {259, kShort}, {33422, kByte}}},
        {VYK_FORMAT_PEF,
         VykTest::MakePef(mosaic, 14, 65535, {VykTest::EncodeDifferences(mosaic, {VykTest::GetPefCodes()})},
                          VykTest::GetPefTable()),
         {{272, kAscii}, {544, kUndefined}, {259, kShort}}},
        {VYK_FORMAT_CR2,
         VykTest::MakeCr2(mosaic, cr2, VykTest::EncodeCr2(mosaic, cr2)),
         {{272, kAscii}, {50752, kShort}}},
        {VYK_FORMAT_ARW,
         VykTest::MakeTiff(arw, "0:330:0", {VykTest::PackLowestBitFirst(smaller.samples, 12)}),
         {{272, kAscii}, {28672, kShort}, {33422, kByte}}},
    };
    for (const auto& [format, file, tags] : cases)
    {
        // Without this check, a file that never loads would pass the tests below.
        ASSERT_NE(LoadMosaic(file, format), Mosaic()) << format;
        for (const auto& [tag, type] : tags)
            EXPECT_EQ(LoadMosaic(WithDamage(file, tag, type), format), Mosaic()) << format << ", " << tag;
    }
}

/// Their size tells that they are compressed, whatever the tag says.
TEST(RawLoaders, UnpackNoCompressedSamples)
{
    const VykTest::LogCapture log;
    const Vyk::ScopedFramework framework;
    const Mosaic mosaic = VykTest::MakeMosaic(300, 120, 12);
    const std::string data = VykTest::EncodeDifferences(mosaic, {VykTest::GetPefCodes()});
    // 36000 samples of 12 bits fill 54000 bytes when packed. The test makes sense only if the
    // encoded data is shorter than that, since its size is what gives it away.
    ASSERT_LT(data.size(), mosaic.samples.size() * 3 / 2);
    // The value 1 declares the samples as uncompressed, although they are encoded differences.
    // Unpacking them would give noise.
    EXPECT_EQ(LoadMosaic(VykTest::MakeNef(mosaic, {.compression = 1}, data), VYK_FORMAT_NEF), Mosaic());
    EXPECT_EQ(LoadMosaic(VykTest::MakePef(mosaic, 12, 1, {data}), VYK_FORMAT_PEF), Mosaic());
}

TEST(RawLoaders, NoticeWhereCompressedSamplesEnd)
{
    const VykTest::LogCapture log;
    const Vyk::ScopedFramework framework;
    const Mosaic mosaic = VykTest::MakeMosaic(300, 120, 14);
    const std::string data = VykTest::EncodeDifferences(mosaic, {VykTest::GetPefCodes()});
    const std::string table = VykTest::GetPefTable();
    // Varies the samples and the code table separately, so each refusal has one cause.
    const auto load = [&](const std::string& samples, const std::string& codes) {
        return LoadMosaic(VykTest::MakePef(mosaic, 14, 65535, {samples}, codes), VYK_FORMAT_PEF);
    };
    EXPECT_EQ(load(data, table), mosaic);
    // Ten bytes are a small part of the data, so the decoder has to notice even a late end.
    EXPECT_EQ(load(data.substr(0, data.size() - 10), table), Mosaic());
    // Without a table in the file the loader cannot use the codes that the data was written with,
    // and it has to refuse the result.
    EXPECT_EQ(load(data, ""), Mosaic()) << "with the codes of another camera";

    const std::string orf = VykTest::EncodeOlympus(mosaic);
    // The sound file comes first here too, then the same one ten bytes shorter.
    EXPECT_EQ(LoadMosaic(VykTest::MakeOrf(mosaic, 16, orf), VYK_FORMAT_ORF), mosaic);
    EXPECT_EQ(LoadMosaic(VykTest::MakeOrf(mosaic, 16, orf.substr(0, orf.size() - 10)), VYK_FORMAT_ORF),
              Mosaic());
}

}  // namespace
