/*
 * Checks the unpacking of NRW samples, the refusal of unknown or short data and the loading of
 * damaged copies. MakeFile wraps packed samples in a TIFF structure, and the tests vary the camera
 * model, the compression number and the packing, which together decide how the loader has to read
 * the data. No test here sets up a framework.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Metadata/Model/FileFormats.h>

#include "Support/LogCapture.h"
#include "Support/RawFiles.h"
#include "Support/RawPixels.h"

#include <gtest/gtest.h>

using VykTest::LoadMosaic;

namespace
{

// Builds a file whose main directory holds two others: an 8 x 8 preview marked 1 in tag 254, and
// the raw image marked 0, which the loader has to choose. Tag 258 says 12 bits whatever the
// packing of data is. The colour pattern begins with a zero byte, so its string needs the explicit
// length 4.
std::string MakeFile(const VykTest::Mosaic& mosaic, const char* model, std::uint16_t compression,
                     const std::string& data)
{
    return VykTest::MakeTiff({{"0:271", "NIKON"},
                              {"0:272", model},
                              {"0:254", {1}},
                              {"0:330:0:254", {1}},  // a preview
                              {"0:330:0:256", {8}},
                              {"0:330:0:257", {8}},
                              {"0:330:1:254", {0}},
                              {"0:330:1:256", {static_cast<std::uint16_t>(mosaic.width)}},
                              {"0:330:1:257", {static_cast<std::uint16_t>(mosaic.height)}},
                              {"0:330:1:258", {12}},
                              {"0:330:1:259", {compression}},
                              {"0:330:1:262", {32803}},
                              {"0:330:1:277", {1}},
                              {"0:330:1:33421", {2, 2}},
                              {"0:330:1:33422", kPropertyTypeByte, std::string("\0\1\1\2", 4)}},
                             "0:330:1", {data});
}

TEST(NrwLoader, UnpacksTheSamples)
{
    const VykTest::LogCapture log;
    // A row of 214 samples takes 321 bytes, which four does not divide, so the reversed groups of
    // four run across the ends of rows.
    const VykTest::Mosaic mosaic = VykTest::MakeMosaic(214, 121, 12);
    const std::string packed = VykTest::PackHighestBitFirst(mosaic.samples, 12);
    const std::string inWords = MakeFile(mosaic, "COOLPIX P7100", 1, VykTest::ReverseGroups(packed, 4));
    EXPECT_EQ(VykTest::DecodeWithLibRaw(inWords), mosaic);
    EXPECT_EQ(LoadMosaic(inWords, VYK_FORMAT_NRW), mosaic);
    EXPECT_EQ(LoadMosaic(MakeFile(mosaic, "COOLPIX P7100", 34713, packed), VYK_FORMAT_NRW), mosaic);

    // This model keeps each sample in the upper bits of a 16-bit word: 0xABC is stored as the
    // bytes AB C0 and has to come back as 0xABC. Compression and bit count are the same as in the
    // first file.
    std::vector<std::uint16_t> words = mosaic.samples;
    for (std::uint16_t& word : words)
        word = static_cast<std::uint16_t>(word << 4);
    const std::string file = MakeFile(mosaic, "COOLPIX P7800", 1, VykTest::PackHighestBitFirst(words, 16));
    EXPECT_EQ(LoadMosaic(file, VYK_FORMAT_NRW), mosaic);
    VYKImageLocal image;
    ASSERT_TRUE(VykTest::LoadRaw(file, VYK_FORMAT_NRW, image, ConvertTo16s::Yes));
    // The scale follows the 12 bits of the samples, not the 16 bits of the words.
    EXPECT_EQ(VykTest::GetMosaic(image), VykTest::ScaleMosaic(mosaic, 12));
}

TEST(NrwLoader, RefusesUnknownFormsAndShortData)
{
    const VykTest::LogCapture log;
    const VykTest::Mosaic mosaic = VykTest::MakeMosaic(40, 30, 12);
    const std::string packed = VykTest::PackHighestBitFirst(mosaic.samples, 12);
    VYKImageLocal image;
    EXPECT_FALSE(VykTest::LoadRaw(MakeFile(mosaic, "COOLPIX P7100", 7, packed), VYK_FORMAT_NRW, image));
    EXPECT_TRUE(log.Contains("Compression 7 with 12 bits is not supported."));
    // 40 * 30 samples of 12 bits need 14400 bits, which is 1800 bytes, so a single missing byte
    // must be enough for a refusal.
    const std::string tooShort = packed.substr(1);
    EXPECT_FALSE(VykTest::LoadRaw(MakeFile(mosaic, "COOLPIX P7100", 1, tooShort), VYK_FORMAT_NRW, image));
    EXPECT_TRUE(log.Contains("The image needs 14400 bits, but the file holds 1799 bytes."));
}

TEST(NrwLoader, SurvivesDamagedFiles)
{
    const VykTest::LogCapture log(Vyk::LogLevel::Error);
    const VykTest::Mosaic mosaic = VykTest::MakeMosaic(40, 30, 12);
    const std::string packed = VykTest::PackHighestBitFirst(mosaic.samples, 12);
    VykTest::LoadDamagedCopies(MakeFile(mosaic, "COOLPIX P7100", 1, packed), VYK_FORMAT_NRW);
}

}  // namespace
