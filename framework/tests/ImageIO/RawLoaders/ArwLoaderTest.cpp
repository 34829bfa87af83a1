/*
 * Builds small ARW files in memory and loads them as mosaics, one storage type at a time. MakeFile
 * wraps encoded samples in TIFF tags, and its type argument selects the decoder: 3 for columns of
 * differences, 2 for blocks, 0 and 1 for uncompressed samples. EncodeColumns and the packing
 * helpers are the reverse of what the loader does, so a test can compare the result with the
 * mosaic it began with. Blocks are made at random instead, and LibRaw supplies the expected
 * samples. A failed load shows as an empty Mosaic.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/ImageIO/LoadFunctions.h>
#include <Vyk/Metadata/Model/FileFormats.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Support/BitWriter.h"
#include "Support/JpegFile.h"
#include "Support/LogCapture.h"
#include "Support/RawFiles.h"
#include "Support/RawPixels.h"

#include <algorithm>
#include <bit>
#include <cstdlib>
#include <random>

#include <gtest/gtest.h>

using VykTest::LoadMosaic;
using VykTest::Mosaic;
using VykTest::RawTag;

namespace
{

// Copies the bytes as they lie in memory, which is little-endian on a little-endian host. Numbers
// are cut to 32 bits, so the result has four bytes whatever the value.
std::string LittleEndian(std::size_t number)
{
    const auto word = static_cast<std::uint32_t>(number);
    return {reinterpret_cast<const char*>(&word), sizeof(word)};
}

// Describes the raw image in the directory 0:330:0, which also receives the data. Types 0 and 1
// are marked with compression 1, the TIFF value for uncompressed data, and higher types with
// 32767. Further tags can be added at the end.
std::string MakeFile(const Mosaic& mosaic, std::uint16_t type, std::uint16_t bits, const std::string& data,
                     const std::vector<RawTag>& moreTags = {})
{
    std::vector<RawTag> tags{{"0:271", "SONY"},
                             {"0:272", "DSLR-A350"},
                             {"0:330:0:254", {0}},
                             {"0:330:0:256", {static_cast<std::uint16_t>(mosaic.width)}},
                             {"0:330:0:257", {static_cast<std::uint16_t>(mosaic.height)}},
                             {"0:330:0:258", {bits}},
                             {"0:330:0:259", {static_cast<std::uint16_t>(type < 2 ? 1 : 32767)}},
                             {"0:330:0:262", {32803}},
                             {"0:330:0:277", {1}},
                             {"0:330:0:28672", {type}},
                             {"0:330:0:28688", {8000, 10400, 12900, 14100}}};
    tags.insert(tags.end(), moreTags.begin(), moreTags.end());
    return VykTest::MakeTiff(tags, "0:330:0", {data});
}

/// Column by column from the right, the even rows first.
std::string EncodeColumns(const Mosaic& mosaic)
{
    VykTest::BitWriter bits;
    // Not reset between columns: the first sample of a column is coded against the last one of the
    // column to its right.
    int last = 0;
    for (int x = mosaic.width - 1; x >= 0; --x)
        for (int i = 0; i < mosaic.height; ++i)
        {
            // With a height of 4, i runs through 0, 1, 2, 3 and y through 0, 2, 1, 3. This works
            // for even heights only; with a height of 3 the last step would give row 2 again and
            // miss row 1.
            const int y = 2 * i < mosaic.height ? 2 * i : 2 * i + 1 - mosaic.height;
            const int sample = mosaic.samples[std::size_t(y) * mosaic.width + x];
            const int difference = sample - last;
            last = sample;
            // The number of bits in the magnitude: 0 for no difference, 3 for 5 or -5. It is coded
            // first, so that the decoder knows how many bits follow.
            const int count = std::bit_width(static_cast<unsigned int>(std::abs(difference)));
            // The codes are 011 for 0 bits, 11 for 1, 10 for 2 and 010 for 3. From 4 on, count - 2
            // zeros precede a one, as in 001 for 4 and 0001 for 5. No code begins another, so they
            // need no separators.
            if (count == 0)
                bits.Write(3, 3);
            else if (count < 3)
                bits.Write(4 - count, 2);
            else if (count == 3)
                bits.Write(2, 3);
            else
                bits.Write(1, count - 1);
            // A negative difference is lowered by one, which inverts its low bits: 5 is written as
            // 101 and -5 as 010. A leading 0 thus marks a negative number. Nothing is written for
            // a count of 0.
            bits.Write(difference < 0 ? difference - 1 : difference, count);
        }
    return bits.GetBytes();
}

/// Any blocks whose extremes lie in different places.
std::string MakeBlocks(const Mosaic& size)
{
    // The generator keeps its default seed, so a failure can be repeated with the same blocks.
    std::minstd_rand random;
    const auto next = [&](std::uint32_t count) { return static_cast<std::uint32_t>(random() >> 8) % count; };
    std::string data;
    // One block holds 16 samples in 16 bytes: 14 differences of 7 bits, two places of 4 bits and
    // two extremes of 11 bits make 128 bits. The mosaic should have a multiple of 16 samples.
    for (int i = 0; i < size.width * size.height / 16; ++i)
    {
        const std::uint32_t lowest = next(1500);
        const std::uint32_t place = next(16);
        VykTest::BitWriter bits;
        for (int delta = 0; delta < 14; ++delta)
            bits.Write(next(128), 7);
        // Adding 1 to 15 and wrapping at 16 reaches any place but the other one. With place 14 and
        // a random 3, it is 18 % 16 = 2.
        bits.Write((place + 1 + next(15)) % 16, 4);
        bits.Write(place, 4);
        bits.Write(lowest, 11);
        // The highest value lies between the lowest one and 2047, the largest number that 11 bits
        // hold. Both may be equal.
        bits.Write(lowest + next(2048 - lowest), 11);
        // The fields are written from the last to the first, and reversing the 16 bytes puts them
        // in the order of the file.
        data += VykTest::ReverseGroups(bits.GetBytes(), 16);
    }
    return data;
}

TEST(ArwLoader, DecodesColumnsOfDifferences)
{
    const VykTest::LogCapture log;
    const Mosaic mosaic = VykTest::MakeMosaic(214, 122, 12);
    const std::string data = EncodeColumns(mosaic);
    const std::string file = MakeFile(mosaic, 3, 12, data);
    EXPECT_EQ(LoadMosaic(file, VYK_FORMAT_ARW), mosaic);
    VYKImageLocal image;
    ASSERT_TRUE(VykTest::LoadRaw(file, VYK_FORMAT_ARW, image, ConvertTo16s::Yes));
    EXPECT_EQ(VykTest::GetMosaic(image), VykTest::ScaleMosaic(mosaic, 12));
    // The missing 20 bytes affect only the end of the data, yet no partly decoded mosaic may come
    // back.
    EXPECT_EQ(LoadMosaic(MakeFile(mosaic, 3, 12, data.substr(0, data.size() - 20)), VYK_FORMAT_ARW),
              Mosaic());
}

TEST(ArwLoader, DecodesBlocks)
{
    const VykTest::LogCapture log;
    // Only the size is given here. The samples are known once LibRaw has decoded the file.
    const Mosaic size{32 * 7, 300};
    const std::string file = MakeFile(size, 2, 8, MakeBlocks(size));
    Mosaic expected = VykTest::DecodeWithLibRaw(file);
    // The loader is expected to stop at 16383, the largest 14-bit number, so higher samples from
    // LibRaw are lowered before the comparison.
    for (std::uint16_t& sample : expected.samples)
        sample = std::min<std::uint16_t>(sample, 16383);
    EXPECT_EQ(LoadMosaic(file, VYK_FORMAT_ARW), expected);
}

TEST(ArwLoader, ReadsUncompressedSamples)
{
    const VykTest::LogCapture log;
    const Mosaic mosaic12 = VykTest::MakeMosaic(214, 122, 12);
    const std::string packed = VykTest::PackLowestBitFirst(mosaic12.samples, 12);
    EXPECT_EQ(LoadMosaic(MakeFile(mosaic12, 1, 12, packed), VYK_FORMAT_ARW), mosaic12);
    EXPECT_EQ(LoadMosaic(MakeFile(mosaic12, 1, 12, packed.substr(1)), VYK_FORMAT_ARW), Mosaic());

    const Mosaic mosaic14 = VykTest::MakeMosaic(214, 122, 14);
    // The samples of 14 bits take 16-bit words. They are packed with the high byte first, and
    // swapping the bytes in groups of two makes them little-endian.
    const std::string words = VykTest::ReverseGroups(VykTest::PackHighestBitFirst(mosaic14.samples, 16), 2);
    EXPECT_EQ(LoadMosaic(MakeFile(mosaic14, 0, 14, words), VYK_FORMAT_ARW), mosaic14);
    // The same data loads as type 0 above, so the unknown type is the only reason for the refusal.
    EXPECT_EQ(LoadMosaic(MakeFile(mosaic14, 5, 14, words), VYK_FORMAT_ARW), Mosaic());
    EXPECT_TRUE(log.Contains("failed to interpret raw file type 5. It is unknown."));
}

TEST(ArwLoader, FindsThePreviews)
{
    const VykTest::LogCapture log;
    const std::string jpeg = VykTest::EncodeJpeg(VykTest::MakeJpegPixels(60, 40, 3));
    const Mosaic mosaic = VykTest::MakeMosaic(20, 10, 12);
    const auto make = [&](std::size_t position) {
        // The thumbnail lies 64 KiB further on than the file tells.
        return MakeFile(mosaic, 3, 12, EncodeColumns(mosaic),
                        {{"0:513", kPropertyTypeLong, LittleEndian(position)},
                         {"1:513", kPropertyTypeLong, LittleEndian(position + jpeg.size())}});
    };
    // The first call only measures the file. Positions take four bytes whatever their value, so
    // the second call gives a file of equal size whose end is where the first JPEG is appended.
    std::string file = make(make(0).size()) + jpeg;
    // The gap moves the second JPEG 65536 bytes behind the position in its tag, where the loader
    // still has to find it.
    file.resize(file.size() + 65536);
    file += jpeg;
    VYKStreamBuffer stream(file.data(), file.size());
    VYKImageLocal screennail;
    EXPECT_TRUE(VYKImage_LoadScreennail(&screennail, &stream, VYK_FORMAT_ARW, nullptr));
    EXPECT_EQ(screennail.GetSize(), Vyk::Size(60, 40));
    // Both loads share the stream, so it is wound back after the first one.
    stream.Seek(0, VYKStream::kFromStart);
    VYKImageLocal thumbnail;
    EXPECT_TRUE(VYKImage_LoadThumbnail(&thumbnail, &stream, VYK_FORMAT_ARW, nullptr));
    EXPECT_EQ(thumbnail.GetSize(), Vyk::Size(60, 40));
}

TEST(ArwLoader, SurvivesDamagedFiles)
{
    const VykTest::LogCapture log(Vyk::LogLevel::Error);
    const Mosaic mosaic = VykTest::MakeMosaic(64, 50, 12);
    // The two compressed types have decoders of their own, so both get damaged. The 64 * 50
    // samples make exactly 200 blocks for the second file.
    VykTest::LoadDamagedCopies(MakeFile(mosaic, 3, 12, EncodeColumns(mosaic)), VYK_FORMAT_ARW);
    VykTest::LoadDamagedCopies(MakeFile(mosaic, 2, 8, MakeBlocks(mosaic)), VYK_FORMAT_ARW);
}

}  // namespace
