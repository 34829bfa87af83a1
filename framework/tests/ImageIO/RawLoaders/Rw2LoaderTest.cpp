/*
 * Builds Panasonic raw files in memory and checks how they load as RW2 and RWL. MakeFile puts a
 * TIFF directory before data from one of three encoders: random compressed groups, packed samples
 * or two strips of differences, and SplitBlocks reorders the data where the camera stores it in
 * split blocks. Packed samples and strips must load as the mosaic they were made from, whereas
 * compressed groups come from no mosaic, so LibRaw or a range of values gives what to expect.
 * Further tests feed the difference decoder bit by bit, and cut or damage the same files.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/ImageIO/RawLoaders/FlexDiffDecoder.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Model/FileFormats.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "ImageIO/RawLoaders/RawLoaders.h"
#include "ImageIO/RawLoaders/RealHeader.h"
#include "Support/BitWriter.h"
#include "Support/LogCapture.h"
#include "Support/RawFiles.h"
#include "Support/RawPixels.h"
#include "Support/Samples.h"
#include "Support/TemporaryFolder.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstdlib>
#include <random>

#include <gtest/gtest.h>

using VykTest::LoadMosaic;
using VykTest::Mosaic;
using VykTest::RawTag;

namespace
{

constexpr std::size_t kBlockSize = 16384;

// Low bytes come first on a little-endian host, so callers get a 16-bit number by keeping the
// first two bytes.
std::string LittleEndian(std::uint32_t number)
{
    return {reinterpret_cast<const char*>(&number), sizeof(number)};
}

// The defaults describe 12-bit compressed data. Tests name just the fields that differ, and
// MakeFile appends the extra tags behind its own.
struct Rw2
{
    const char* model = "DMC-LX3";
    std::uint16_t bits = 12;
    std::uint16_t compression = 34316;
    std::uint16_t format = 4;
    std::vector<RawTag> tags{};
};

std::string MakeFile(const Mosaic& mosaic, const Rw2& rw2, const std::string& data)
{
    const auto width = static_cast<std::uint16_t>(mosaic.width);
    const auto height = static_cast<std::uint16_t>(mosaic.height);
    // The offset of the data has to stay the first tag, since it is set through tags[0] below.
    // Tags 4 to 7 span the whole mosaic, so no border is cut off.
    std::vector<RawTag> tags{{"0:280", kPropertyTypeLong, LittleEndian(0)},
                             {"0:1", kPropertyTypeUndefined, "0300"},
                             {"0:271", "Panasonic"},
                             {"0:272", rw2.model},
                             {"0:2", {width}},
                             {"0:3", {height}},
                             {"0:4", {0}},
                             {"0:5", {0}},
                             {"0:6", {height}},
                             {"0:7", {width}},
                             {"0:9", {1}},
                             {"0:10", {rw2.bits}},
                             {"0:11", {rw2.compression}},
                             {"0:45", {rw2.format}}};
    tags.insert(tags.end(), rw2.tags.begin(), rw2.tags.end());
    // The directory is built twice: with an offset of 0 to learn its size, then with that size as
    // the offset. This works because both offsets take four bytes, so the size does not change.
    const std::size_t size = VykTest::MakeTiff(tags).size();
    tags[0].bytes = LittleEndian(static_cast<std::uint32_t>(size));
    std::string file = VykTest::MakeTiff(tags) + data;
    // Replaces the 42 of a TIFF header, which stands behind the two letters of the byte order,
    // with the U that marks an RW2 file.
    file[2] = 'U';
    return file;
}

/// Full blocks, which begin with their end.
std::string SplitBlocks(std::string data)
{
    // Rounds up to whole blocks, as the loop below must land exactly on the end: 21600 bytes
    // become 32768. Empty data stays empty.
    data.resize((data.size() + kBlockSize - 1) / kBlockSize * kBlockSize);
    // Moves the last 8184 bytes of a block to its front. Byte 8200 lands at position 0 and byte 0
    // at position 8184.
    for (auto block = data.begin(); block != data.end(); block += kBlockSize)
        std::rotate(block, block + 8200, block + kBlockSize);
    return data;
}

/// Any groups of samples that stay between 0 and the highest one.
std::string MakeCompressedData(const Mosaic& mosaic, int bits)
{
    // A group fills 16 bytes. With 12 bits, 14 samples take 2 * 12 + 12 * 8 bits and four 2-bit
    // fields, 128 in total. With 14 bits, 11 samples take 2 * 14 + 9 * 10 bits, three 2-bit fields
    // and 4 bits of padding, again 128. The number of samples has to be a multiple of the group
    // length, or the last group is incomplete. Only the size of the mosaic is read, not its
    // samples.
    const int groupLength = bits == 14 ? 11 : 14;
    // The default seed makes the same data on every run, so two calls with equal arguments agree.
    std::minstd_rand random;
    VykTest::BitWriter writer;
    for (int i = 0; i < mosaic.width * mosaic.height; ++i)
    {
        const int place = i % groupLength;
        if (place % 3 == 2) writer.Write(random() >> 8, 2);
        const std::uint32_t noise = random() >> 8;
        // The first two samples of a group are stored in full, starting at the middle of the
        // range: 2048 to 2247 for 12 bits. The others are differences around half of their own
        // range, 121 to 135 of 256, or 0 for about one in 16.
        if (place < 2)
            writer.Write((1U << (bits - 1)) + noise % 200, bits);
        else
            writer.Write(noise % 16 == 0 ? 0 : (1U << (bits - 5)) - 8 + noise % 16, bits - 4);
        if (bits == 14 && place == 10) writer.Write(0, 4);
    }
    // The groups were written from their first bit on, but are stored with their 16 bytes in
    // reverse order.
    return VykTest::ReverseGroups(writer.GetBytes(), 16);
}

/// Each row starts with a group.
std::string MakePackedData(const Mosaic& mosaic, int bits)
{
    // Ten samples of 12 bits take 15 bytes and nine of 14 bits take 126 bits, so either group fits
    // into 16 bytes. The width must be a multiple of the group length; with an incomplete last
    // group, first + groupLength would pass the end of the samples.
    const int groupLength = bits == 14 ? 9 : 10;
    std::string data;
    for (std::size_t i = 0; i < mosaic.samples.size(); i += groupLength)
    {
        const auto first = mosaic.samples.begin() + i;
        data += VykTest::PackLowestBitFirst({first, first + groupLength}, bits);
        // Fills the group up to 16 bytes; for 12 bits this adds one zero byte.
        data.resize((data.size() + 15) / 16 * 16);
    }
    return data;
}

/// The samples of a cell, row by row.
using Cell = std::array<std::uint16_t, 4>;

/// The code of a number of bits is so many ones and a zero.
std::string EncodeStrip(const Mosaic& mosaic, int left, int width, const Cell& start)
{
    // Coordinates beyond the last row or the last column of the strip give the nearest sample
    // inside, so cells at an odd edge are still complete. The result is an int because differences
    // may be negative.
    const auto at = [&](int x, int y) {
        return int{mosaic.samples[std::size_t(std::min(y, mosaic.height - 1)) * mosaic.width +
                                  std::min(x, left + width - 1)]};
    };
    VykTest::BitWriter writer;
    for (int y = 0; y < mosaic.height; y += 2)
        for (int x = left; x < left + width; x += 2)
            for (int i = 0; i < 4; ++i)
            {
                // A cell is coded column by column: (0, 0), (0, 1), (1, 0), (1, 1) as column and
                // row.
                const int column = x + i / 2;
                const int row = y + i % 2;
                // The base is the same place in the cell to the left, at the left edge of the
                // strip in the cell above, and for the very first cell in start. As start is
                // ordered by rows, i = 1 maps to start[2] and i = 2 to start[1].
                const int last = x > left ? at(column - 2, row)
                                 : y > 0  ? at(column, row - 2)
                                          : start[i % 2 * 2 + i / 2];
                const int difference = at(column, row) - last;
                const int bits = std::bit_width(static_cast<unsigned int>(std::abs(difference)));
                // For 2 bits this writes 110, for 0 bits a single 0. For 16 bits the code would
                // need 17 digits, so it is limited to sixteen ones, which no shorter code begins
                // with.
                writer.Write(std::min((2U << bits) - 2, 0xFFFFU), std::min(bits + 1, 16));
                // The low bits of a negative difference less one start with 0, those of a positive
                // one with 1, which tells the sign. With 2 bits, 3 becomes 11 and -3 becomes 00. A
                // difference of 0 writes nothing.
                writer.Write(difference < 0 ? difference - 1 : difference, bits);
            }
    std::string data = writer.GetBytes();
    // The decoder reads the lowest bit of a byte first, while the writer starts with the highest,
    // so the bits are mirrored within each byte.
    for (char& byte : data)
    {
        char reversed = 0;
        for (int bit = 0; bit < 8; ++bit)
            reversed = static_cast<char>(reversed << 1 | (byte >> bit & 1));
        byte = reversed;
    }
    return data;
}

// Places two strips side by side in the image and one behind the other in the file, from byte 1000
// on. A smaller codeCount leaves the wide differences without a code, although the strips still
// use them.
std::string MakeFlexDiffFile(const Mosaic& mosaic, int firstWidth, std::uint32_t codeCount = 16,
                             const Cell& start = {})
{
    constexpr std::uint32_t kStart = 1000;
    const std::string first = EncodeStrip(mosaic, 0, firstWidth, start);
    const std::string second = EncodeStrip(mosaic, firstWidth, mosaic.width - firstWidth, start);
    std::string codes = LittleEndian(codeCount).substr(0, 2);
    // An entry holds the length of a code in its low 16 bits and the code above them; its index is
    // the number of bits that follow. Entry 2 has length 3 and code 6, binary 110. Entry 16 is the
    // code of sixteen ones.
    for (std::uint32_t bits = 0; bits < codeCount; ++bits)
        codes += LittleEndian(bits < 16 ? (bits + 1) | ((2U << bits) - 2) << 16 : 0xFFFF0010);
    // A 16-bit count is followed by the 32-bit offset of each strip from the start of the file.
    const std::string offsets = LittleEndian(2).substr(0, 2) + LittleEndian(kStart) +
                                LittleEndian(static_cast<std::uint32_t>(kStart + first.size()));
    // Count and widths are 16-bit numbers, so the last two of the eight bytes are cut off below.
    const std::string widths = LittleEndian(2 | firstWidth << 16) + LittleEndian(mosaic.width - firstWidth);
    std::vector<RawTag> tags{{"0:64", kPropertyTypeUndefined, codes},
                             {"0:68", kPropertyTypeUndefined, offsets},
                             {"0:71", kPropertyTypeUndefined, widths.substr(0, 6)}};
    if (start != Cell())
        tags.insert(tags.end(),
                    {{"0:60", {start[0]}}, {"0:61", {start[1]}}, {"0:62", {start[2]}}, {"0:63", {start[3]}}});
    std::string file = MakeFile(mosaic, {.model = "DC-S5M2", .bits = 14, .format = 8, .tags = tags}, "");
    // A larger directory would be cut by the resize, and the strips would no longer start at the
    // offsets in the tags.
    EXPECT_LE(file.size(), kStart);
    file.resize(kStart);
    return file + first + second;
}

TEST(Rw2Loader, DecodesCompressedSamples)
{
    const VykTest::LogCapture log;
    // The sizes give 21600 and 1280000 bytes, thus 2 and 79 blocks, so the order of blocks matters
    // in both.
    for (const Mosaic& size : {Mosaic{14 * 9, 150}, Mosaic{14 * 100, 800}})
    {
        const std::string file = MakeFile(size, {}, SplitBlocks(MakeCompressedData(size, 12)));
        const Mosaic expected = VykTest::DecodeWithLibRaw(file);
        EXPECT_EQ(expected.width, size.width);
        EXPECT_EQ(LoadMosaic(file, VYK_FORMAT_RW2), expected);
        EXPECT_EQ(LoadMosaic(file, VYK_FORMAT_RWL), expected);

        VYKImageLocal image;
        ASSERT_TRUE(VykTest::LoadRaw(file, VYK_FORMAT_RW2, image, ConvertTo16s::Yes));
        EXPECT_EQ(VykTest::GetMosaic(image), VykTest::ScaleMosaic(expected, 12));
    }
}

TEST(Rw2Loader, DecodesSamplesBehindARealHeader)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    const std::string header =
        VykTest::ReadFile(VykTest::Sample("rw2/panasonic-dmc-lx3-header.rw2")).substr(0, 12322);
    VykTest::ExpectLoadsLikeLibRaw(header + SplitBlocks(MakeCompressedData({3724, 2754}, 12)), "photo.rw2",
                                   {3724, 2754}, 12);
}

TEST(Rw2Loader, DecodesCompressedSamplesOf14Bits)
{
    const VykTest::LogCapture log;
    const Mosaic size{11 * 20, 100};
    const std::string data = MakeCompressedData(size, 14);
    const std::string file = MakeFile(size, {.model = "DC-S1", .bits = 14, .format = 6}, data);
    const Mosaic mosaic = LoadMosaic(file, VYK_FORMAT_RW2);
    // Older cameras split the blocks.
    const Rw2 older{.model = "DC-GH5S", .bits = 14, .format = 6};
    // The same groups must decode alike whether or not their blocks are split; the model decides
    // which of the two is expected.
    EXPECT_EQ(LoadMosaic(MakeFile(size, older, SplitBlocks(data)), VYK_FORMAT_RW2), mosaic);
    ASSERT_EQ(mosaic.samples.size(), 22000U);
    // Groups start between 8192 and 8391 and their differences are small, so a wrong bit position
    // would soon leave this range.
    for (const std::uint16_t sample : mosaic.samples)
        ASSERT_NEAR(sample, 1 << 13, 2000);
}

TEST(Rw2Loader, UnpacksSamples)
{
    const VykTest::LogCapture log;
    const Mosaic mosaic12 = VykTest::MakeMosaic(10 * 27, 121, 12);
    const std::string packed12 = MakePackedData(mosaic12, 12);
    const Mosaic mosaic14 = VykTest::MakeMosaic(9 * 28, 121, 14);
    const std::string packed14 = MakePackedData(mosaic14, 14);
    const std::string file = MakeFile(mosaic12, {.model = "DC-G9", .format = 5}, SplitBlocks(packed12));
    EXPECT_EQ(VykTest::DecodeWithLibRaw(file), mosaic12);
    EXPECT_EQ(LoadMosaic(file, VYK_FORMAT_RW2), mosaic12);
    EXPECT_EQ(LoadMosaic(MakeFile(mosaic12, {.model = "DC-S1", .format = 7}, SplitBlocks(packed12)),
                         VYK_FORMAT_RW2),
              mosaic12);
    EXPECT_EQ(
        LoadMosaic(MakeFile(mosaic14, {.model = "DC-S1", .bits = 14, .format = 7}, packed14), VYK_FORMAT_RW2),
        mosaic14);
    // With compression 1 the samples have 12 bits although the tag for the precision says 14, and
    // the blocks are not split.
    EXPECT_EQ(LoadMosaic(
                  MakeFile(mosaic12, {.model = "DC-S1", .bits = 14, .compression = 1, .format = 7}, packed12),
                  VYK_FORMAT_RW2),
              mosaic12);
}

TEST(Rw2Loader, DecodesStripsOfDifferences)
{
    const VykTest::LogCapture log;
    // Both sides are odd, so the second strip of 85 columns and the last row end in half a cell.
    const Mosaic mosaic = VykTest::MakeMosaic(205, 99, 14);
    EXPECT_EQ(LoadMosaic(MakeFlexDiffFile(mosaic, 120), VYK_FORMAT_RW2), mosaic);
    EXPECT_EQ(LoadMosaic(MakeFlexDiffFile(mosaic, 120, 16, {512, 600, 700, 16383}), VYK_FORMAT_RW2), mosaic);
    // Three codes cover differences of up to 2 bits; the first wider one has no entry, and the
    // whole image is refused.
    EXPECT_EQ(LoadMosaic(MakeFlexDiffFile(mosaic, 120, 3), VYK_FORMAT_RW2), Mosaic());
    EXPECT_TRUE(log.Contains("damaged sample"));

    Mosaic spot{8, 2, std::vector<std::uint16_t>(16, 3000)};
    // The step from 3000 to 40000 is 37000, which takes 16 bits and therefore the 17th code.
    spot.samples[2] = 40000;
    EXPECT_EQ(LoadMosaic(MakeFlexDiffFile(spot, 6, 17), VYK_FORMAT_RW2), spot);
}

TEST(Rw2Loader, ReadsDifferencesOneByOne)
{
    VYKExifLocal exif;
    const std::string tag = LittleEndian(3).substr(0, 2) + LittleEndian(1 << 16 | 2) + LittleEndian(1) +
                            LittleEndian(1 << 16 | 1);  // 01, 0 and 1 for 0, 1 and 2 bits
    ASSERT_TRUE(exif.SetRawTagValue({0, 64}, kPropertyTypeUndefined, {tag.begin(), tag.end()}));
    std::vector<CodeInfo> codes = ReadCtrlCodesSorted(exif);
    ASSERT_EQ(codes.size(), 3U);
    // Sorting puts the longest code last. A CodeInfo lists the length, the code and the number of
    // bits that follow, so this is 01 for 0 bits.
    EXPECT_EQ(codes[2], CodeInfo(2, 1, 0));
    codes = {{1, 0, 0}, {2, 2, 1}, {2, 3, 2}};
    // Read from the lowest bit on: 10 and 1 give 1, 0 gives no difference, 11 and 00 give -3, and
    // so do the next four bits. Four zero bits remain.
    const char data[] = {0b00110101, 0b00000011};  // 101 0 1100 11...
    VYKStreamBuffer stream(data, sizeof(data));
    FlexDiffDecoder decoder(stream, codes);
    EXPECT_EQ(decoder.ReadNextPixelDiff_throws(), 1);
    EXPECT_EQ(decoder.ReadNextPixelDiff_throws(), std::nullopt);
    // A copy reads on from the same place without moving the original. With a shared position, the
    // original would find just one more -3.
    EXPECT_EQ(FlexDiffDecoder(decoder).ReadNextPixelDiff_throws(), -3);
    EXPECT_EQ(decoder.ReadNextPixelDiff_throws(), -3);
    EXPECT_EQ(decoder.ReadNextPixelDiff_throws(), -3);
    EXPECT_THROW(while (true) decoder.ReadNextPixelDiff_throws(), std::runtime_error);
}

TEST(Rw2Loader, RefusesFilesThatEndTooEarly)
{
    const VykTest::LogCapture log;
    const Mosaic mosaic = VykTest::MakeMosaic(140, 100, 12);
    // The first file lacks part of its only block, the second the last 100 bytes of its second
    // strip. Each ends in a message of its own.
    for (std::string file :
         {MakeFile(mosaic, {}, SplitBlocks(MakeCompressedData(mosaic, 12))).substr(0, 16384),
          MakeFlexDiffFile(mosaic, 80)})
    {
        file.resize(file.size() - 100);
        EXPECT_EQ(LoadMosaic(file, VYK_FORMAT_RW2), Mosaic());
    }
    EXPECT_TRUE(log.Contains("which the file does not hold"));
    EXPECT_TRUE(log.Contains("The data of a strip ends too early."));
}

TEST(Rw2Loader, SurvivesDamagedFiles)
{
    const VykTest::LogCapture log(Vyk::LogLevel::Error);
    // A width of 70 is a multiple of 14 and of 10, so rows hold whole groups in both the
    // compressed and the packed form.
    const Mosaic mosaic = VykTest::MakeMosaic(70, 50, 12);
    VykTest::LoadDamagedCopies(MakeFile(mosaic, {}, SplitBlocks(MakeCompressedData(mosaic, 12))),
                               VYK_FORMAT_RW2);
    VykTest::LoadDamagedCopies(MakeFile(mosaic, {.model = "DC-G9", .format = 5}, MakePackedData(mosaic, 12)),
                               VYK_FORMAT_RW2);
    VykTest::LoadDamagedCopies(MakeFlexDiffFile(mosaic, 40), VYK_FORMAT_RW2);
}

TEST(Rw2Loader, TellsThePrecisionOfAGH5S)
{
    const auto find = [](const std::vector<RawTag>& tags) {
        VYKExifLocal exif;
        VykTest::SetTags(exif, tags);
        return GetGH5SOffsetCase(exif);
    };
    const RawTag body{"D:24", kPropertyTypeLong, LittleEndian(5048)};
    // A missing body tag gives 2, and so does a maker note without the precision. The body alone
    // gives 1. With all three tags, 12 bits give 0 and 14 bits give 1.
    const RawTag hasMakerNote{"P:1:7", {1}};
    EXPECT_EQ(find({hasMakerNote}), 2);
    EXPECT_EQ(find({body}), 1);
    EXPECT_EQ(find({body, hasMakerNote}), 2);
    EXPECT_EQ(find({body, hasMakerNote, {"M:33:17729:1618", {12}}}), 0);
    EXPECT_EQ(find({body, hasMakerNote, {"M:33:17729:1618", {14}}}), 1);
}

}  // namespace
