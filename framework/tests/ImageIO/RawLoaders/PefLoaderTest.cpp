#include <Vyk/Core/VYKImage.h>
#include <Vyk/Metadata/Model/FileFormats.h>

#include "Metadata/Tiff/TiffBytes.h"
#include "Support/LogCapture.h"
#include "Support/RawEncoders.h"
#include "Support/RawFiles.h"

#include <gtest/gtest.h>

using namespace std::string_literals;
using Vyk::DifferenceCode;
using VykTest::LoadMosaic;
using VykTest::Mosaic;

namespace
{

/// A table of codes as a K-3 II writes it, which begins with that for no bits.
constexpr char kTable[] =
    "\3\0\0\0\x0C\0\0\0\0\0\0\0\0\0\xE0\x0F\xC0\x0F\x80\x0F\0\x0F\0\x0E\0\x0A\0\x0C\0\x08\0\0\0\4\xF0\x0F\xF8"
    "\x0F"
    "\xFC\x0F\xFE\x0F\xFF\x0F\x08\x07\x06\x05\x04\x03\x03\x03\x02\x02\x09\x0A\x0B\x0C\x0C";
const std::vector<DifferenceCode> kCodes = {
    {0xFE, 8, 0},   {0x7E, 7, 1},    {0x3E, 6, 2},    {0x1E, 5, 3},    {0xE, 4, 4},
    {0x5, 3, 5},    {0x6, 3, 6},     {0x4, 3, 7},     {0x0, 2, 8},     {0x1, 2, 9},
    {0x1FE, 9, 10}, {0x3FE, 10, 11}, {0x7FE, 11, 12}, {0xFFE, 12, 13}, {0xFFF, 12, 14},
};

/// Those of cameras that write no table.
const std::vector<DifferenceCode> kUsualCodes = {
    {0x1E, 5, 0}, {0x6, 3, 1},  {0x4, 3, 2},  {0x0, 2, 3},    {0x1, 2, 4},     {0x5, 3, 5},     {0xE, 4, 6},
    {0x3E, 6, 7}, {0x7E, 7, 8}, {0xFE, 8, 9}, {0x1FE, 9, 10}, {0x3FE, 10, 11}, {0x3FF, 10, 12},
};

std::string MakeMakerNote(const std::string& table)
{
    constexpr std::uint32_t kTablePosition = 28;
    const std::string directory = VykTest::TiffBytes().Table(
        {{544, kPropertyTypeUndefined, static_cast<std::uint32_t>(table.size()), kTablePosition}});
    return "PENTAX \0II"s + directory.substr(8) + table;
}

std::string MakeFile(const Mosaic& mosaic, std::uint16_t bits, std::uint16_t compression,
                     const std::vector<std::string>& strips, const std::string& table = {})
{
    std::vector<VykTest::RawTag> tags{{"0:271", "PENTAX"},
                                      {"0:272", "PENTAX K-3 II"},
                                      {"0:256", {static_cast<std::uint16_t>(mosaic.width)}},
                                      {"0:257", {static_cast<std::uint16_t>(mosaic.height)}},
                                      {"0:258", {bits}},
                                      {"0:259", {compression}},
                                      {"0:262", {32803}},
                                      {"0:277", {1}}};
    if (!table.empty()) tags.emplace_back("0:34665:37500", kPropertyTypeUndefined, MakeMakerNote(table));
    return VykTest::MakeTiff(tags, "0", strips);
}

TEST(PefLoader, DecodesCompressedSamples)
{
    const VykTest::LogCapture log;
    const Mosaic mosaic = VykTest::MakeMosaic(301, 120, 14);
    const std::string data = VykTest::EncodeDifferences(mosaic, {kCodes});
    const std::string file = MakeFile(mosaic, 14, 65535, {data}, {kTable, sizeof(kTable) - 1});
    EXPECT_EQ(VykTest::DecodeWithLibRaw(file), mosaic);
    EXPECT_EQ(LoadMosaic(file, VYK_FORMAT_PEF), mosaic);

    const Mosaic old = VykTest::MakeMosaic(300, 121, 12);
    const std::string oldData = VykTest::EncodeDifferences(old, {kUsualCodes});
    const std::string oldFile = MakeFile(old, 12, 65535, {oldData.substr(0, 777), oldData.substr(777)});
    VYKImageLocal image;
    ASSERT_TRUE(VykTest::LoadRaw(oldFile, VYK_FORMAT_PEF, image, ConvertTo16s::Yes));
    EXPECT_EQ(VykTest::GetMosaic(image), VykTest::ScaleMosaic(old, 12));
}

TEST(PefLoader, UnpacksSamples)
{
    const VykTest::LogCapture log;
    const Mosaic mosaic = VykTest::MakeMosaic(300, 120, 12);
    const std::string file = MakeFile(mosaic, 12, 1, {VykTest::PackHighestBitFirst(mosaic.samples, 12)});
    EXPECT_EQ(VykTest::DecodeWithLibRaw(file), mosaic);
    EXPECT_EQ(LoadMosaic(file, VYK_FORMAT_PEF), mosaic);
}

TEST(PefLoader, RefusesDamagedTables)
{
    const VykTest::LogCapture log;
    const Mosaic mosaic = VykTest::MakeMosaic(300, 120, 14);
    const std::string data = VykTest::EncodeDifferences(mosaic, {kCodes});
    const std::string empty(53, '\0');
    EXPECT_EQ(LoadMosaic(MakeFile(mosaic, 14, 65535, {data}, empty), VYK_FORMAT_PEF), Mosaic());
}

TEST(PefLoader, SurvivesDamagedFiles)
{
    const VykTest::LogCapture log(Vyk::LogLevel::Error);
    const Mosaic mosaic = VykTest::MakeMosaic(60, 40, 14);
    const std::string data = VykTest::EncodeDifferences(mosaic, {kCodes});
    VykTest::LoadDamagedCopies(MakeFile(mosaic, 14, 65535, {data}, {kTable, sizeof(kTable) - 1}),
                               VYK_FORMAT_PEF);
}

}  // namespace
