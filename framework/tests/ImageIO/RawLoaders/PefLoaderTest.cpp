/*
 * Checks the decoding of PEF samples, compressed with the file's own code table or with the usual
 * codes, and of plainly packed ones. EncodeDifferences and MakePef build the files; 65535 goes
 * with compressed data and 1 with packed data. The codes used for encoding must match the table
 * put into the file, or the usual ones when no table is given.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Metadata/Model/FileFormats.h>

#include "Support/LogCapture.h"
#include "Support/RawFormats.h"

#include <gtest/gtest.h>

using namespace std::string_literals;
using Vyk::DifferenceCode;
using VykTest::LoadMosaic;
using VykTest::MakePef;
using VykTest::Mosaic;

namespace
{

/// Those of cameras that write no table.
const std::vector<DifferenceCode> kUsualCodes = {
    {0x1E, 5, 0}, {0x6, 3, 1},  {0x4, 3, 2},  {0x0, 2, 3},    {0x1, 2, 4},     {0x5, 3, 5},     {0xE, 4, 6},
    {0x3E, 6, 7}, {0x7E, 7, 8}, {0xFE, 8, 9}, {0x1FE, 9, 10}, {0x3FE, 10, 11}, {0x3FF, 10, 12},
};

TEST(PefLoader, DecodesCompressedSamples)
{
    const VykTest::LogCapture log;
    // An odd width here and an odd height in the second mosaic below cover images that do not
    // consist of whole 2 x 2 cells.
    const Mosaic mosaic = VykTest::MakeMosaic(301, 120, 14);
    const std::string data = VykTest::EncodeDifferences(mosaic, {VykTest::GetPefCodes()});
    const std::string file = MakePef(mosaic, 14, 65535, {data}, VykTest::GetPefTable());
    EXPECT_EQ(VykTest::DecodeWithLibRaw(file), mosaic);
    EXPECT_EQ(LoadMosaic(file, VYK_FORMAT_PEF), mosaic);

    const Mosaic old = VykTest::MakeMosaic(300, 121, 12);
    const std::string oldData = VykTest::EncodeDifferences(old, {kUsualCodes});
    // No table is passed, so the loader has to fall back on the usual codes. The data is cut after
    // 777 bytes without regard to codes or rows, so the two strips must be read as one run of
    // bits.
    const std::string oldFile = MakePef(old, 12, 65535, {oldData.substr(0, 777), oldData.substr(777)});
    VYKImageLocal image;
    ASSERT_TRUE(VykTest::LoadRaw(oldFile, VYK_FORMAT_PEF, image, ConvertTo16s::Yes));
    EXPECT_EQ(VykTest::GetMosaic(image), VykTest::ScaleMosaic(old, 12));
}

TEST(PefLoader, UnpacksSamples)
{
    const VykTest::LogCapture log;
    const Mosaic mosaic = VykTest::MakeMosaic(300, 120, 12);
    const std::string file = MakePef(mosaic, 12, 1, {VykTest::PackHighestBitFirst(mosaic.samples, 12)});
    EXPECT_EQ(VykTest::DecodeWithLibRaw(file), mosaic);
    EXPECT_EQ(LoadMosaic(file, VYK_FORMAT_PEF), mosaic);
}

TEST(PefLoader, RefusesDamagedTables)
{
    const VykTest::LogCapture log;
    const Mosaic mosaic = VykTest::MakeMosaic(300, 120, 14);
    const std::string data = VykTest::EncodeDifferences(mosaic, {VykTest::GetPefCodes()});
    // The samples are coded as in the test that succeeds, so the table of zeros is what the loader
    // has to refuse.
    const std::string empty(53, '\0');
    EXPECT_EQ(LoadMosaic(MakePef(mosaic, 14, 65535, {data}, empty), VYK_FORMAT_PEF), Mosaic());
}

TEST(PefLoader, SurvivesDamagedFiles)
{
    const VykTest::LogCapture log(Vyk::LogLevel::Error);
    const Mosaic mosaic = VykTest::MakeMosaic(60, 40, 14);
    const std::string data = VykTest::EncodeDifferences(mosaic, {VykTest::GetPefCodes()});
    VykTest::LoadDamagedCopies(MakePef(mosaic, 14, 65535, {data}, VykTest::GetPefTable()), VYK_FORMAT_PEF);
}

}  // namespace
