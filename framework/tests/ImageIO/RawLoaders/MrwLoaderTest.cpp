/*
 * Writes MRW files byte by byte and checks that the loader unpacks their 12 bit samples, insists
 * on the exact amount of data and finds the preview through the maker note. MakeFile puts the
 * blocks together with BigEndian and Block and appends the packed samples. MakeMetadata builds the
 * TIFF structure inside one of the blocks, with the preview at its end.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/ImageIO/LoadFunctions.h>
#include <Vyk/Metadata/Model/FileFormats.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Support/JpegFile.h"
#include "Support/LogCapture.h"
#include "Support/RawFiles.h"
#include "Support/RawPixels.h"

#include <cstring>

#include <gtest/gtest.h>

using namespace std::string_literals;
using VykTest::LoadMosaic;
using VykTest::Mosaic;

namespace
{

// Writes the highest byte first and drops what does not fit: BigEndian(41, 2) gives the bytes 0
// and 41.
std::string BigEndian(std::size_t number, int bytes)
{
    std::string text;
    while (bytes-- > 0)
        text += static_cast<char>(number >> 8 * bytes);
    return text;
}

// A block is a zero byte, its name, the length of the content in four bytes, and the content. The
// length leaves out the eight bytes before the content.
std::string Block(const char* name, const std::string& content)
{
    return '\0' + std::string(name) + BigEndian(content.size(), 4) + content;
}

/// A TIFF structure with a preview that the maker note tells.
std::string MakeMetadata(std::string preview)
{
    const auto make = [&](std::uint32_t offset) {
        const auto size = static_cast<std::uint32_t>(preview.size());
        // A directory of two entries of 12 bytes each. The letters hold the places of the values:
        // the offset of the preview at byte 10 and its size at byte 22. The s suffix keeps the
        // zero bytes in the string.
        std::string note = "\2\0\x88\0\4\0\1\0\0\0oooo\x89\0\4\0\1\0\0\0ssss\0\0\0\0"s;
        std::memcpy(&note[10], &offset, sizeof(offset));
        std::memcpy(&note[22], &size, sizeof(size));
        return VykTest::MakeTiff({{"0:271", "KONICA MINOLTA"},
                                  {"0:272", "DYNAX 7D"},
                                  {"0:34665:37500", kPropertyTypeUndefined, note}});
    };
    // The offset counts from the start of the TIFF structure, not of the file. It takes four bytes
    // whatever its value, so the length measured here stays right.
    const auto offset = static_cast<std::uint32_t>(make(0).size());
    // Replaces the first byte of the JPEG, which the loader has to put right before it can decode
    // the preview.
    if (!preview.empty()) preview[0] = '\2';
    return make(offset) + preview;
}

std::string MakeFile(const Mosaic& mosaic, const std::string& preview = {})
{
    // The height comes before the width. The description holds the pair twice.
    const std::string size = BigEndian(mosaic.height, 2) + BigEndian(mosaic.width, 2);
    const std::string description = "27820001" + size + size + "\x0C\x0C\x59\0\0\0\0\1"s;
    const std::string header = Block("PRD", description) + Block("TTW", MakeMetadata(preview));
    // The length covers the blocks alone, and the samples follow them directly.
    return "\0MRM"s + BigEndian(header.size(), 4) + header + VykTest::PackHighestBitFirst(mosaic.samples, 12);
}

TEST(MrwLoader, UnpacksTheSamples)
{
    const VykTest::LogCapture log;
    const Mosaic mosaic = VykTest::MakeMosaic(62, 41, 12);
    const std::string file = MakeFile(mosaic);
    EXPECT_EQ(VykTest::DecodeWithLibRaw(file), mosaic);
    EXPECT_EQ(LoadMosaic(file, VYK_FORMAT_MRW), mosaic);
    VYKImageLocal image;
    ASSERT_TRUE(VykTest::LoadRaw(file, VYK_FORMAT_MRW, image, ConvertTo16s::Yes));
    EXPECT_EQ(VykTest::GetMosaic(image), VykTest::ScaleMosaic(mosaic, 12));
}

TEST(MrwLoader, RefusesDataOfAnotherSize)
{
    const VykTest::LogCapture log;
    const std::string file = MakeFile(VykTest::MakeMosaic(62, 41, 12));
    // A single byte too many is refused just like one too few.
    EXPECT_EQ(LoadMosaic(file + '\0', VYK_FORMAT_MRW), Mosaic());
    EXPECT_EQ(LoadMosaic(file.substr(0, file.size() - 1), VYK_FORMAT_MRW), Mosaic());
    // 62 x 41 samples of 12 bits are 30504 bits or 3813 bytes. One byte less leaves 30496 bits.
    EXPECT_TRUE(log.Contains("Corrupted image data (expected 30504 bits but found: 30496 bits)"));
}

TEST(MrwLoader, LoadsThePreviewOfTheMakerNote)
{
    const VykTest::LogCapture log;
    const auto load = [](const std::string& preview) {
        const std::string file = MakeFile(VykTest::MakeMosaic(62, 41, 12), preview);
        VYKStreamBuffer stream(file.data(), file.size());
        VYKImageLocal image;
        return VYKImage_LoadThumbnail(&image, &stream, VYK_FORMAT_MRW, nullptr) ? image.GetSize()
                                                                                : Vyk::Size();
    };
    const std::string jpeg = VykTest::EncodeJpeg(VykTest::MakeJpegPixels(64, 48, 3));
    EXPECT_EQ(load(jpeg), Vyk::Size(64, 48));
    EXPECT_EQ(load(""), Vyk::Size());
    // The maker note tells the cut size of 100 bytes as well, so the entry is consistent and the
    // JPEG itself is what fails.
    EXPECT_EQ(load(jpeg.substr(0, 100)), Vyk::Size());
}

TEST(MrwLoader, SurvivesDamagedFiles)
{
    const VykTest::LogCapture log(Vyk::LogLevel::Error);
    VykTest::LoadDamagedCopies(MakeFile(VykTest::MakeMosaic(62, 41, 12)), VYK_FORMAT_MRW);
}

}  // namespace
