/*
 * Checks the static settings that decide which dumps are made and where they go, and the text and
 * array files that result. A selection is a regular expression searched for in dump names, and
 * pathSaveImage is a prefix to which the file name is appended. These settings are shared by the
 * whole process, so the tests put them back before they end.
 */
#include <Vyk/Core/Pixels/PixelDataImport.h>
#include <Vyk/Diagnostics/Dumps/DumpManager.h>
#include <Vyk/Foundation/Math/Lut3DStorage.h>

#include "Support/LogCapture.h"
#include "Support/TemporaryFolder.h"

#include <gmock/gmock.h>

using namespace Vyk;

TEST(DumpManager, SelectsNamesByAnExpression)
{
    EXPECT_FALSE(DumpManager::IsDumpEnabled());
    EXPECT_FALSE(DumpManager::IsDumpAllowedFor(""));
    DumpManager::SetSelection("^DeriveLUT$");
    EXPECT_TRUE(DumpManager::IsDumpAllowedFor("DeriveLUT"));
    EXPECT_FALSE(DumpManager::IsDumpAllowedFor("Derive2LUT"));
    // The expression may match any part of a name; only anchors, as in the case above, make it
    // exact.
    DumpManager::SetSelection("LUT");
    EXPECT_TRUE(DumpManager::IsDumpAllowedFor("Derive2LUT"));
    const VykTest::LogCapture log;
    // An expression that does not compile is logged and selects nothing, not even names that
    // matched before.
    DumpManager::SetSelection("(");
    EXPECT_THAT(log.Lines(), testing::ElementsAre(testing::EndsWith(" (()")));
    EXPECT_FALSE(DumpManager::IsDumpAllowedFor("Derive2LUT"));
    DumpManager::SetSelection("x*");
    EXPECT_TRUE(DumpManager::IsDumpAllowedFor(""));
    DumpManager::ClearSelection();
    EXPECT_FALSE(DumpManager::IsDumpEnabled());
}

TEST(DumpManager, WritesTextUnderTheFileNameOfADump)
{
    EXPECT_EQ(DumpManager::FormatDumpFileName("DeriveLUT", "TXT"), "./_DeriveLUT.txt");
    DumpManager::useTimeStampInSavedImageNames = true;
    EXPECT_THAT(DumpManager::FormatDumpFileName("Mask", ""), testing::MatchesRegex("\\./_Mask_[0-9]+\\."));
    DumpManager::useTimeStampInSavedImageNames = false;

    EXPECT_EQ(DumpManager::FormatDumpFileName("../../a\\b", "x/y"), "./_.._.._a_b.x_y");

    const VykTest::TemporaryFolder folder;
    // The prefix ends in run, not in a slash, so the dump becomes run_one.txt inside the folder.
    DumpManager::pathSaveImage = folder.File("run");
    DumpManager::SetSelection("one");
    DumpManager::DumpText(42, "one", "txt");
    DumpManager::DumpText(42, "two", "txt");
    DumpManager::ClearSelection();
    DumpManager::pathSaveImage = "./";
    EXPECT_EQ(VykTest::ReadFile(folder.File("run_one.txt")), "42");
    EXPECT_FALSE(std::filesystem::exists(folder.File("run_two.txt")));
}

TEST(DumpManager, WritesArraysThatCanBeReadBack)
{
    const VykTest::TemporaryFolder folder;
    const std::string path = folder.File("dump.npy");
    // The number grows with each call, so guid0 needs that nothing in the process has asked for
    // this name before.
    EXPECT_EQ(DumpManager::GenerateNpyFileName("Lut"), "./_Lut_guid0.npy");
    EXPECT_EQ(DumpManager::GenerateNpyFileName("Lut"), "./_Lut_guid1.npy");

    PixelData image(kSampleType16s, kSampleLayoutRGB_Planar, 5, 3, "");
    // RowStride counts bytes, hence the division by 2 for 16-bit samples. In plane 2, i = 7 lands
    // in row 1, column 2 with the value 207.
    for (int plane = 0; plane < 3; ++plane)
        for (int i = 0; i < 15; ++i)
            static_cast<std::int16_t*>(image.Buffer(plane))[i / 5 * image.RowStride() / 2 + i % 5] =
                std::int16_t(100 * plane + i);
    DumpManager::DumpNumpy(image, path);
    EXPECT_EQ(ToString(ParseNPYToPixelData_throws(path)), ToString(image));
    DumpManager::DumpNumpy(*image.GetSubBuffer({1, 1, 2, 2}), path);
    EXPECT_EQ(ToString(ParseNPYToPixelData_throws(path)), ToString(*image.GetSubBuffer({1, 1, 2, 2})));

    const Lut3D::Storage lut({1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12}, {1, 2, 3}, 2);
    DumpManager::DumpNumpy(lut, path);
    EXPECT_EQ(Lut3D::Storage::LoadFromNumpy(path), lut);

    // Half floats are refused with an exception and leave no file behind.
    const PixelData half(kSampleType16f, kSampleLayoutY, 5, 3, "");
    EXPECT_THROW(DumpManager::DumpNumpy(half, folder.File("half.npy")), std::runtime_error);
    EXPECT_FALSE(std::filesystem::exists(folder.File("half.npy")));
}
