/*
 * Checks that the 6 by 6 colour pattern of an X-Trans sensor is read in its right position,
 * wherever it starts. The helpers write a small RAF or DNG whose samples have one level for each
 * colour, so a misplaced pattern shows both in the layout from CameraBodyInfo and in the colours
 * measured in the image. The first test goes through the 36 possible starts in both formats. The
 * second measures the fields of a gray ramp in a sample file and is skipped where that file is
 * absent.
 */
#include <Vyk/Cameras/CameraBodyInfo.h>
#include <Vyk/Core/Color.h>
#include <Vyk/Core/Image.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/ImageIO/LoadImage.h>
#include <Vyk/Metadata/Exif/BlackLevels.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>

#include "Metadata/Tiff/TiffBytes.h"
#include "Support/LogCapture.h"
#include "Support/RawFiles.h"
#include "Support/Samples.h"
#include "Support/TemporaryFolder.h"

#include <gtest/gtest.h>

using namespace std::string_literals;
using namespace Vyk;

namespace
{

// Both sides are multiples of 6, which makes 10 by 8 whole cells. They must stay below 256,
// because MakeRaf writes each as a single low byte after a zero.
constexpr int kWidth = 60;
constexpr int kHeight = 48;

/// The colours of the cell, row by row: 0 red, 1 green, 2 blue.
using Cell = std::array<std::uint8_t, 36>;

// The place x, y has the index y * 6 + x. There are 20 green, 8 red and 8 blue places.
constexpr Cell kCell = {1, 1, 0, 1, 1, 2, 1, 1, 2, 1, 1, 0, 2, 0, 1, 0, 2, 1,
                        1, 1, 2, 1, 1, 0, 1, 1, 0, 1, 1, 2, 0, 2, 1, 2, 0, 1};

/// A level of its own for each colour, on the scale of 14 bits.
constexpr std::array<std::uint16_t, 3> kLevels = {3000, 6000, 9000};

// Repeats the cell over the sensor. At x = 8, y = 7 the index is 1 * 6 + 2 = 8, which is blue in
// kCell and gives 9000.
std::vector<std::uint16_t> MakeSamples(const Cell& cell)
{
    std::vector<std::uint16_t> samples;
    for (int y = 0; y < kHeight; ++y)
        for (int x = 0; x < kWidth; ++x)
            samples.push_back(kLevels[cell[y % 6 * 6 + x % 6]]);
    return samples;
}

std::string MakeRaf(const Cell& cell)
{
    const std::vector<std::uint16_t> samples = MakeSamples(cell);
    // The samples follow the two tables: 8 bytes of header, 2 + 12 + 4 = 18 for the table with one
    // entry, which puts the second at 26, and 2 + 5 * 12 + 4 = 66 for that one. A new entry in
    // either table moves this position.
    constexpr std::uint32_t kSamplesPosition = 92;
    const std::string tiff =
        VykTest::TiffBytes()
            .Table({{61440, kPropertyTypeIfd, 1, 26}})
            .Table({{61441, kPropertyTypeShort, 1, kWidth},
                    {61442, kPropertyTypeShort, 1, kHeight},
                    {61443, kPropertyTypeShort, 1, 14},
                    {61447, kPropertyTypeLong, 1, kSamplesPosition},
                    {61448, kPropertyTypeLong, 1, static_cast<std::uint32_t>(samples.size() * 2)}})
            .Numbers(samples);
    // A record is a tag and a length, two bytes each with the high byte first, and then its data.
    // Here the height comes before the width. The suffix s keeps the zero bytes, at which a plain
    // literal would end.
    const std::string size = "\1\0\0\4\0"s + static_cast<char>(kHeight) + '\0' + static_cast<char>(kWidth);
    // The pattern is stored from its last place to its first, 36 (hexadecimal 24) bytes in all.
    const std::string pattern = "\1\x31\0\x24"s + std::string(cell.rbegin(), cell.rend());
    // The leading four bytes count the records, so they have to change with the number of records.
    const std::string records = "\0\0\0\3"s + size + pattern + "\x2F\xF0\0\10\1\0\2\0\1\0\2\0"s;
    const std::string note = "FUJIFILM\x0C\0\0\0\1\0\2\x10\3\0\1\0\0\0\0\0\0\0\0\0\0\0"s;
    const std::string exif = VykTest::MakeTiff({{"0:271", "FUJIFILM"},
                                                {"0:272", "X-T2"},
                                                {"E:34855", {800}},
                                                {"E:37500", kPropertyTypeUndefined, note}});
    return VykTest::MakeRaf(VykTest::MakeJpeg(exif), records, tiff);
}

/// The pattern begins in the active area.
std::string MakeDng(const Cell& cell)
{
    // The samples follow the cell from the corner of the sensor, but the stored pattern is counted
    // from the corner of the active area, so it is shifted by this origin. The active area lists y
    // before x: 3, 2, 48, 60.
    constexpr Point2D_T<int> kOrigin(2, 3);
    const Cell pattern = ShiftXtransPattern(cell, {kOrigin.x, kOrigin.y});
    const std::vector<std::uint16_t> samples = MakeSamples(cell);
    return VykTest::MakeTiff(
        {{"0:254", {0}},
         {"0:256", {kWidth}},
         {"0:257", {kHeight}},
         {"0:258", {16}},
         {"0:259", {1}},
         {"0:262", {32803}},
         {"0:271", "FUJIFILM"},
         {"0:272", "X-T2"},
         {"0:277", {1}},
         {"0:33421", {6, 6}},
         {"0:33422", kPropertyTypeByte, std::string(pattern.begin(), pattern.end())},
         {"0:50706", kPropertyTypeByte, "\1\4\0\0"s},
         {"0:50717", {16383}},
         {"0:50728", kPropertyTypeRational, "\1\0\0\0\2\0\0\0\1\0\0\0\1\0\0\0\1\0\0\0\2\0\0\0"s},
         {"0:50829", {kOrigin.y, kOrigin.x, kHeight, kWidth}},
         {"E:34855", {800}}},
        "0", {{reinterpret_cast<const char*>(samples.data()), samples.size() * 2}});
}

}  // namespace

TEST(XtransMosaic, HasItsColoursWhereverItStarts)
{
    const VykTest::LogCapture log;
    const ScopedFramework framework;
    const VykTest::TemporaryFolder folder;
    for (int start = 0; start < 36; ++start)
        for (const bool isDng : {false, true})
        {
            // The start 8, for example, shifts the pattern by 2 across and 1 down.
            const Cell cell = ShiftXtransPattern(kCell, {start % 6, start / 6});
            const std::string path = folder.File(isDng ? "photo.dng" : "photo.raf");
            SCOPED_TRACE(path + " " + std::to_string(start));
            VykTest::WriteFile(path, isDng ? MakeDng(cell) : MakeRaf(cell));
            const SharedPtr<const Image> image(
                LoadFullImage(path, ExifLoadingOptionsFull(), nullptr, nullptr));
            ASSERT_TRUE(image);
            const auto info = CameraBodyInfo::Create(image->GetExif());
            Cell found;
            for (int i = 0; i < 36; ++i)
                found[i] = static_cast<std::uint8_t>(
                    LayoutHelpers::GetRGBChannelAtXY_throws(*info->cfaLayout, i % 6, i / 6));
            // The layout has to match the cell as counted from the corner of the samples, for the
            // DNG too, in spite of its active area.
            EXPECT_EQ(found, cell);
            for (const auto& [x, y, radius] : {std::tuple{1.5F, 1.5F, 1.5F}, {3, 2, 2}, {19.5F, 17, 9}})
            {
                // White is far from the expected values, so a colour that was never filled in
                // would be noticed.
                Color color = Color::sRGB_White();
                EXPECT_GT(image->GetColorAtPoint(x, y, radius, color), 0U);
                // The levels are on a scale of 14 bits and the colour is scaled to 15 bits, hence
                // the factor 2: red is expected at 6000, green at 12000 and blue at 18000.
                for (int i = 0; i < 3; ++i)
                    EXPECT_NEAR(color.AsArray()[i] * 32767, 2 * kLevels[i], 4) << i;
            }
        }
}

TEST(XtransMosaic, IsGrayWhereThePhotographIs)
{
    const std::filesystem::path path = VykTest::Sample("../cases/odd/fujifilm-x-t3-gray.dng");
    if (path.empty()) GTEST_SKIP() << "The gray ramp is not present.";
    const VykTest::LogCapture log;
    const ScopedFramework framework;
    const SharedPtr<const Image> image(
        LoadFullImage(path.string(), ExifLoadingOptionsFull(), nullptr, nullptr));
    ASSERT_TRUE(image);
    const auto scales = CameraBodyInfo::Create(image->GetExif())->asShotColorInfo->whiteBalance.lambdaScales;
    constexpr int kFieldWidth = 18;
    constexpr int kFields = 13;  // the brightest ones saturate the sensor
    for (int field = 0; field < kFields; ++field)
    {
        // The middle of the field: 9 for the first and 225 for the last. The radius of 5 keeps the
        // measurement inside the field, which reaches 9 to either side.
        const float x = kFieldWidth * (static_cast<float>(field) + 0.5F);
        Color color = Color::sRGB_White();
        EXPECT_GT(image->GetColorAtPoint(x, 80, 5, color), 0U);
        const auto [red, green, blue] = color.AsArray();
        // Gray means that red and green are equal once each is multiplied by its scale. Dividing
        // by green makes the tolerance the same for dark and bright fields.
        EXPECT_NEAR(red * scales[0] / green, scales[1], 0.01) << x;
        EXPECT_NEAR(blue * scales[2] / green, scales[1], 0.01) << x;
    }
}
