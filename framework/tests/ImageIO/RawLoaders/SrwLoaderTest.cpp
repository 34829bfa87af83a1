/*
 * Builds Samsung SRW files in memory and checks their samples and previews after loading. MakeFile
 * describes the sensor data in the second subdirectory and takes it packed, as plain 16-bit words
 * or as a compressed strip from LrcWriter. That writer emits random but valid codes, so LibRaw
 * supplies the expected samples, while the other forms are compared with the mosaic they were made
 * from. Since its random numbers start from the same seed, two writers with equal size and flags
 * differ just in the pattern in the header, and the tests build on that.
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
#include <array>
#include <random>

#include <gtest/gtest.h>

using VykTest::LoadMosaic;
using VykTest::Mosaic;
using VykTest::RawTag;

namespace
{

// The defaults describe packed samples of 12 bits. Tests name the fields that differ, and MakeFile
// appends the extra tags behind its own.
struct Srw
{
    const char* model = "NX10";
    std::uint16_t bits = 12;
    std::uint16_t compression = 32770;
    std::vector<RawTag> tags{};
};

std::string MakeFile(const Mosaic& mosaic, const Srw& srw, const std::string& data)
{
    // The first subdirectory is marked as a reduced image and the second as the full one, which
    // holds the sensor data. The colour pattern is given with its length because it contains a
    // zero byte.
    std::vector<RawTag> tags{{"0:271", "SAMSUNG"},
                             {"0:272", srw.model},
                             {"0:330:0:254", {1}},
                             {"0:330:1:254", {0}},
                             {"0:330:1:256", {static_cast<std::uint16_t>(mosaic.width)}},
                             {"0:330:1:257", {static_cast<std::uint16_t>(mosaic.height)}},
                             {"0:330:1:258", {srw.bits}},
                             {"0:330:1:259", {srw.compression}},
                             {"0:330:1:262", {32803}},
                             {"0:330:1:277", {1}},
                             {"0:330:1:33421", {2, 2}},
                             {"0:330:1:33422", kPropertyTypeByte, std::string("\1\2\0\1", 4)}};
    tags.insert(tags.end(), srw.tags.begin(), srw.tags.end());
    return VykTest::MakeTiff(tags, "0:330:1", {data});
}

std::string LittleEndian(std::size_t number)
{
    const auto word = static_cast<std::uint32_t>(number);
    return {reinterpret_cast<const char*>(&word), sizeof(word)};
}

// Copies the samples in the byte order of the host, two bytes per sample, whatever their
// precision.
std::string MakeWords(const Mosaic& mosaic)
{
    return {reinterpret_cast<const char*>(mosaic.samples.data()),
            mosaic.samples.size() * sizeof(mosaic.samples[0])};
}

// Exchanges neighbours: 1, 2, 3, 4 becomes 2, 1, 4, 3. The width must be even, or pairs would
// reach across two rows; a single last sample stays in place.
Mosaic SwapPairs(Mosaic mosaic)
{
    for (std::size_t i = 0; i + 1 < mosaic.samples.size(); i += 2)
        std::swap(mosaic.samples[i], mosaic.samples[i + 1]);
    return mosaic;
}

/// A strip of any valid codes, whose samples stay near the middle of their range. Where the flags allow empty
/// blocks, all are empty.
class LrcWriter
{
public:
    explicit LrcWriter(const Mosaic& size, std::uint32_t flags, std::uint32_t pattern)
        : size_(size), flags_(flags)
    {
        // The fields add up to 128 bits, so the header takes 16 bytes and the first row begins at
        // offset 16.
        VykTest::BitWriter header;
        header.Write(22067, 16);
        header.Write(pattern, 4);
        header.Write(13, 4);  // for 14 bits
        header.Write(kScaleInterval, 4);
        header.Write(0, 4);
        header.Write(size.width, 16);
        header.Write(size.height, 16);
        header.Write(0, 20);
        header.Write(flags, 4);
        header.Write(0, 16);
        header.Write(2, 8);
        // The value that samples start from; a strip of empty blocks decodes to 8000 throughout.
        header.Write(8000, 16);
        data_ = header.GetBytes();
    }

    // May be called once per writer, as it appends to the data and the offsets; a second call
    // would add all rows again.
    std::string Write()
    {
        for (int y = 0; y < size_.height; ++y)
        {
            offsets_.push_back(static_cast<std::uint32_t>(data_.size()));
            data_ += MakeRow(y);
            // Rows start at multiples of 16 bytes, so a reader without a table can find the next
            // row by rounding up.
            data_.resize((data_.size() + 15) / 16 * 16);
        }
        data_.resize(data_.size() + 16);
        // The bytes are reversed within 32-bit words. Offsets stay valid, as they are multiples of
        // 16.
        return VykTest::ReverseGroups(data_, 4);
    }

    // Filled by Write and empty before it. The offsets count from the start of the strip, header
    // included.
    const std::vector<std::uint32_t>& GetOffsets() const { return offsets_; }

private:
    static constexpr int kScaleInterval = 4;

    // Gives 0 to count - 1, so count must not be 0.
    std::uint32_t GetRandom(std::uint32_t count)
    {
        return static_cast<std::uint32_t>(random_() >> 8) % count;
    }

    // Writes blocks of 16 samples; columns behind the last full block would get no codes. Flag 4
    // drops the scales, flag 2 shortens the mode to one bit and flag 1 drops the bit that marks
    // empty blocks.
    std::string MakeRow(int y)
    {
        VykTest::BitWriter row;
        std::array<std::uint32_t, 4> bitCounts;
        // The bit counts start afresh in each row, at 7 in the first two rows and at 4 in the
        // others. They must match what a decoder assumes, as the changes below are relative to
        // them.
        bitCounts.fill(y < 2 ? 7 : 4);
        for (int block = 0; block < size_.width / 16; ++block)
        {
            if (!(flags_ & 4) && block % kScaleInterval == 0)
            {
                // The value 3 announces a scale written in full, here 0 to 2 in 12 bits. It comes
                // with every fourth block, so with 20 blocks at 0, 4, 8, 12 and 16.
                row.Write(3, 2);
                row.Write(GetRandom(3), 12);
            }
            if (flags_ & 2)
                row.Write(y < 2 ? 0 : GetRandom(2), 1);
            else
            {
                row.Write(0, 1);
                // Random modes begin with the third row. The first and last block of a row keep
                // mode 7 even there.
                row.Write(y < 2 || block == 0 || block == size_.width / 16 - 1 ? 7 : GetRandom(8), 3);
            }
            if (!(flags_ & 1))
            {
                // A single 1 marks the block as empty, and neither bit counts nor samples may
                // follow.
                row.Write(1, 1);
                continue;
            }
            std::array<std::uint32_t, 4> changes;
            for (std::size_t i = 0; i < changes.size(); ++i)
            {
                // Keeps the counts valid: above 5 a new count is forced, at 0 an increase. A count
                // of 5 can thus grow to 6 but no further, and none falls below 0.
                changes[i] = bitCounts[i] > 5 ? 3 : bitCounts[i] == 0 ? 1 : GetRandom(4);
                row.Write(changes[i], 2);
            }
            // New counts follow after all four changes, so they need a loop of their own. Change 3
            // stores a count of 0 to 5 in 4 bits, 1 adds one, 2 takes one away and 0 keeps the
            // count.
            for (std::size_t i = 0; i < changes.size(); ++i)
            {
                if (changes[i] == 3) row.Write(bitCounts[i] = GetRandom(6), 4);
                if (changes[i] == 1) ++bitCounts[i];
                if (changes[i] == 2) --bitCounts[i];
            }
            // Each count serves four samples, 16 in total. A count of 0 writes no bits.
            for (const std::uint32_t bits : bitCounts)
                for (int i = 0; i < 4; ++i)
                    row.Write(random_() >> 8, static_cast<int>(bits));
        }
        return row.GetBytes();
    }

    Mosaic size_;
    std::uint32_t flags_;
    std::minstd_rand random_;
    std::string data_;
    std::vector<std::uint32_t> offsets_;
};

/// No table tells where the rows begin.
const std::vector<RawTag> kNoRowOffsets{{"0:330:1:40976", kPropertyTypeLong, std::string(4, '\0')},
                                        {"0:330:1:40977", kPropertyTypeLong, std::string(4, '\0')}};

std::string MakeCompressedFile(const Mosaic& size, std::uint32_t flags, std::uint32_t pattern)
{
    const Srw srw{.model = "NX1", .bits = 14, .compression = 32773, .tags = kNoRowOffsets};
    return MakeFile(size, srw, LrcWriter(size, flags, pattern).Write());
}

TEST(SrwLoader, DecodesCompressedSamples)
{
    const VykTest::LogCapture log;
    const Mosaic size{16 * 20, 60};
    // Flag 1 is set in each case, so no block is empty and real differences are decoded; flags 2
    // and 4 are tried in all four combinations.
    for (const std::uint32_t flags : {1, 3, 5, 7})
    {
        const std::string file = MakeCompressedFile(size, flags, 4);
        const Mosaic expected = VykTest::DecodeWithLibRaw(file);
        EXPECT_EQ(LoadMosaic(file, VYK_FORMAT_SRW), expected) << flags;
        // Pattern 0 carries the same codes as pattern 4, but its samples belong to swapped
        // columns.
        EXPECT_EQ(LoadMosaic(MakeCompressedFile(size, flags, 0), VYK_FORMAT_SRW), SwapPairs(expected));
    }
}

TEST(SrwLoader, LeavesEmptyBlocksAsExpected)
{
    const VykTest::LogCapture log;
    // Flag 4 alone leaves out the scales and makes all blocks empty, so the 64 * 10 samples keep
    // the start value of the header.
    const Mosaic mosaic{16 * 4, 10, std::vector<std::uint16_t>(640, 8000)};
    EXPECT_EQ(LoadMosaic(MakeCompressedFile(mosaic, 4, 0), VYK_FORMAT_SRW), mosaic);
}

TEST(SrwLoader, FindsTheRowsThatATableTells)
{
    const VykTest::LogCapture log;
    const Mosaic size{16 * 10, 30};
    LrcWriter writer(size, 1, 0);
    const std::string data = writer.Write();
    const Mosaic expected = LoadMosaic(MakeCompressedFile(size, 1, 0), VYK_FORMAT_SRW);
    ASSERT_EQ(expected.height, size.height);

    // The rows lie elsewhere, and a table behind the data tells where.
    constexpr std::size_t kGap = 64;
    // The gap goes between the 16 bytes of the header and the first row. Rows taken from their
    // usual place would begin with bytes of 0xFF.
    std::string moved = data.substr(0, 16) + std::string(kGap, '\xFF') + data.substr(16);
    std::string table;
    // The first row moves from offset 16 to 80. The table holds one 32-bit number per row, here 30
    // * 4 = 120 bytes.
    for (const std::uint32_t offset : writer.GetOffsets())
        table += LittleEndian(offset + kGap);
    Srw withTable{.model = "NX1", .bits = 14};
    withTable.tags = {{"0:330:1:40977", kPropertyTypeLong, LittleEndian(table.size())},
                      {"0:330:1:40976", kPropertyTypeLong, LittleEndian(0)}};
    // The table follows the file, so its offset is the size of the file. Building it first with
    // offset 0 gives that size, as the value takes four bytes either way. The index 1 relies on
    // the order of the tags above.
    withTable.tags[1].bytes = LittleEndian(MakeFile(size, withTable, moved).size());
    EXPECT_EQ(LoadMosaic(MakeFile(size, withTable, moved) + table, VYK_FORMAT_SRW), expected);
    // Without the table, its offset points to the end of the file, and the image is refused rather
    // than read from the usual places.
    EXPECT_EQ(LoadMosaic(MakeFile(size, withTable, moved), VYK_FORMAT_SRW), Mosaic());
    EXPECT_TRUE(log.Contains("The table of line offsets is too small or out of the file."));
}

TEST(SrwLoader, UnpacksSamples)
{
    const VykTest::LogCapture log;
    const Mosaic mosaic = VykTest::MakeMosaic(214, 121, 12);
    const std::string packed = VykTest::PackHighestBitFirst(mosaic.samples, 12);
    const std::string file = MakeFile(mosaic, {}, packed);
    EXPECT_EQ(VykTest::DecodeWithLibRaw(file), mosaic);
    EXPECT_EQ(LoadMosaic(file, VYK_FORMAT_SRW), mosaic);
    // The same bytes load with swapped neighbours for this model, so the order depends on the
    // camera and not on a tag.
    EXPECT_EQ(LoadMosaic(MakeFile(mosaic, {.model = "NX20"}, packed), VYK_FORMAT_SRW), SwapPairs(mosaic));
    // The samples fill 214 * 121 * 12 / 8 = 38841 bytes exactly, so a single missing byte is
    // enough for a refusal.
    EXPECT_EQ(LoadMosaic(MakeFile(mosaic, {}, packed.substr(1)), VYK_FORMAT_SRW), Mosaic());
}

TEST(SrwLoader, ReadsPlainWords)
{
    const VykTest::LogCapture log;
    const Mosaic mosaic = VykTest::MakeMosaic(214, 121, 12);
    const std::string file = MakeFile(mosaic, {.model = "EX2F"}, MakeWords(mosaic));
    EXPECT_EQ(LoadMosaic(file, VYK_FORMAT_SRW), mosaic);
    VYKImageLocal image;
    ASSERT_TRUE(VykTest::LoadRaw(file, VYK_FORMAT_SRW, image, ConvertTo16s::Yes));
    EXPECT_EQ(VykTest::GetMosaic(image), VykTest::ScaleMosaic(mosaic, 12));
    EXPECT_EQ(LoadMosaic(file.substr(0, file.size() - 1), VYK_FORMAT_SRW), Mosaic());
    EXPECT_TRUE(log.Contains("*** VYKImageLoader_SRW::Load : Raw image buffer truncated"));

    // Without the name of its firmware, an NX200 has the first one.
    Mosaic shifted = mosaic;
    // The words hold 12 bits while the file declares 14, so the loader has to multiply by four:
    // 4095 becomes 16380.
    for (std::uint16_t& sample : shifted.samples)
        sample = static_cast<std::uint16_t>(sample << 2);
    const Srw srw{.model = "NX200", .bits = 14};
    EXPECT_EQ(LoadMosaic(MakeFile(mosaic, srw, MakeWords(mosaic)), VYK_FORMAT_SRW), shifted);
}

TEST(SrwLoader, LoadsThePreviews)
{
    const VykTest::LogCapture log;
    const std::string jpeg = VykTest::EncodeJpeg(VykTest::MakeJpegPixels(60, 40, 3));
    const Mosaic mosaic = VykTest::MakeMosaic(20, 10, 12);
    Srw srw;
    // Two directories name a preview, but just the first gets a real offset below; that of the
    // second stays 0. The preview therefore has to come from the first.
    for (const char* directory : {"0:330:0", "1:330:0"})
    {
        srw.tags.emplace_back((std::string(directory) + ":513").c_str(), kPropertyTypeLong, LittleEndian(0));
        srw.tags.emplace_back((std::string(directory) + ":514").c_str(), kPropertyTypeLong,
                              LittleEndian(jpeg.size()));
    }
    const std::string packed = VykTest::PackHighestBitFirst(mosaic.samples, 12);
    // The JPEG is appended behind the file, so its offset is the size of the file without it.
    // tags[0] is the offset in the first directory.
    srw.tags[0].bytes = LittleEndian(MakeFile(mosaic, srw, packed).size());
    const std::string file = MakeFile(mosaic, srw, packed) + jpeg;
    VYKStreamBuffer stream(file.data(), file.size());
    VYKImageLocal image;
    EXPECT_TRUE(VYKImage_LoadScreennail(&image, &stream, VYK_FORMAT_SRW, nullptr));
    // The size is that of the JPEG; the sensor data would give 20 x 10.
    EXPECT_EQ(image.GetSize(), Vyk::Size(60, 40));
}

TEST(SrwLoader, SurvivesDamagedFiles)
{
    const VykTest::LogCapture log(Vyk::LogLevel::Error);
    VykTest::LoadDamagedCopies(MakeCompressedFile({16 * 4, 30}, 1, 0), VYK_FORMAT_SRW);
    const Mosaic mosaic = VykTest::MakeMosaic(40, 30, 12);
    VykTest::LoadDamagedCopies(MakeFile(mosaic, {}, VykTest::PackHighestBitFirst(mosaic.samples, 12)),
                               VYK_FORMAT_SRW);
    VykTest::LoadDamagedCopies(MakeFile(mosaic, {.model = "EX1"}, MakeWords(mosaic)), VYK_FORMAT_SRW);
}

}  // namespace
