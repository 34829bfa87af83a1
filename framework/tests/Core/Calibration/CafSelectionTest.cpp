/*
 * Checks how a calibration module is chosen for a photograph from an index database and either a
 * folder of modules or one module file. The fixture writes an index with two rows and both module
 * files, and Load reduces the outcome to a path, empty when nothing was accepted. Tests then
 * replace the image, rewrite the index or remove files before loading again, and tell refusals
 * apart by the captured log. The free-standing test builds its own framework on a folder that
 * already holds a camera body description.
 */
#include <Vyk/Core/Calibration/CafSelection.h>
#include <Vyk/Core/Calibration/CalibrationModule.h>
#include <Vyk/Foundation/Framework.h>

#include "Support/CalibrationFiles.h"
#include "Support/CalibrationIndex.h"
#include "Support/CameraBodyDocument.h"
#include "Support/LogCapture.h"
#include "Support/Photograph.h"
#include "Support/TemporaryFolder.h"

#include <gmock/gmock.h>

namespace
{

using namespace Vyk;
using namespace VykTest;

class CafSelectionTest : public testing::Test
{
protected:
    CafSelectionTest()
    {
        WriteModuleIndex(index,
                         {{.id = "C1a_003", .body = "NikonD70", .bridge = true}, {"C2a_001", "SonyA57"}});
        ModuleWriter("C1a").Write(right);
        ModuleWriter("C2a").Write(wrong);
    }

    // Reads the image member at the time of the call, so a test can swap the image first. The
    // SharedPtr owns the returned module, and the path is copied out before it lets go.
    std::string Load(const std::string& database, const std::string& from,
                     ValidateCaf mode = ValidateCaf::Validate)
    {
        const SharedPtr<const CalibrationModule> module(LoadMatchingCafFile(*image, database, from, mode));
        return module ? module->GetPath() : "";
    }

    // Declaration order matters: the paths below are initialised from the folder, and the
    // framework, built first, is destroyed last.
    ScopedFramework framework{1};
    TemporaryFolder folder;
    std::string modules = folder.Path();
    std::string index = folder.File("index.db");
    std::string right = folder.File("C1a_003.caf");
    std::string wrong = folder.File("C2a_001.caf");
    std::string missing = folder.File("missing.caf");
    SharedPtr<Image> image = ImageWith(ExifOfKitLens());
    LogCapture log;
};

TEST_F(CafSelectionTest, LoadsWhatTheIndexConfirmsOrTheCallerTrusts)
{
    EXPECT_EQ(Load(index, modules), right);
    EXPECT_EQ(Load(index, right), right);
    EXPECT_EQ(Load(modules + "\\index.db", modules), right);
    // Trust needs no index and takes even the module that the index gives to another body. It does
    // not make a module of any file, though: the index itself is refused on the next line.
    EXPECT_EQ(Load("", wrong, ValidateCaf::Trust), wrong);
    EXPECT_EQ(Load("", index, ValidateCaf::Trust), "");

    const std::array<std::string, 3> refusals[] = {
        {index, wrong, "does not match with info from CafDB file"},
        {missing, right, "no CafDB file given"},
        {index, missing, "Cannot find the modules directory"},
        {missing, modules, "Cannot find the cafDB file"},
        {right, modules, "Cannot load calibration module database."}};
    for (const auto& [database, from, message] : refusals)
    {
        // Without this, a message left by an earlier round could satisfy the check below.
        log.Clear();
        EXPECT_EQ(Load(database, from), "") << message;
        EXPECT_TRUE(log.Contains(message)) << message;
    }
    // An image 61 wide still matches the index row, but the size check of the module itself turns
    // it down.
    image = ImageWith(ExifOfKitLens(), 61);
    EXPECT_EQ(Load(index, modules), "");
    EXPECT_TRUE(log.Contains("image validation failed (profile: About C1a)"));
}

TEST_F(CafSelectionTest, TakesTheFirstOfSeveralAndReportsAllEvenWhenOneThrows)
{
    WriteModuleIndex(index, {{"C1a_003", "NikonD70", {}, "48"},
                             {"C2a_001", "NikonD70", {}, "48"},
                             {"C3a_001", "NikonD70", {}, "48"}});
    // The report gives the smallest and largest entry, so 50, 45, 55.5 becomes "between 45 and
    // 55.5". A focus list with a single entry is no range and is reported as unknown.
    ModuleWriter("C1a").SetList(kFocalAmbiguities, {50, 45, 55.5f}).SetList(kFocusRange, {3}).Write(right);
    // Reading the broken focus of C2a throws, so the expected report goes straight from C1a to
    // C3a.
    ModuleWriter("C2a").SetBroken(kFocus).Write(wrong);
    ModuleWriter("C3a").SetList(kFocusRange, {0.4f, 3}).Write(folder.File("C3a_001.caf"));
    EXPECT_EQ(Load(index, modules), right);
    EXPECT_TRUE(
        log.Contains("choose one by default.\n"
                     "*** ModuleId C1a\nFocal is ambiguous: Yes\nFocal length: between 45 and 55.5\n"
                     "Focus is unknown: Yes\nFocus distance: unknown\n"
                     "*** ModuleId C3a\nFocal is ambiguous: No\nFocal length: 50\n"
                     "Focus is unknown: Yes\nFocus distance: between 0.4 and 3\n"));
}

TEST_F(CafSelectionTest, TakesTheNewestInstalledRevision)
{
    // Revisions 005 and 004 are listed but have no file, so 003 is the newest one that can be
    // loaded.
    WriteModuleIndex(index, {{"C1a_004", "NikonD70", {}, "48"},
                             {"C1a_003", "NikonD70", {}, "48"},
                             {"C1a_002", "FutureBody"},
                             {"C1a_005", "NikonD70", {}, "48"}});
    ModuleWriter("C1a").Write(folder.File("C1a_002.caf"));
    EXPECT_EQ(Load(index, modules), right);
    // Now only 002 is left. It is taken although its own row names another body, since other rows
    // tie C1a to the NikonD70.
    std::filesystem::remove(right);
    EXPECT_EQ(Load(index, modules), folder.File("C1a_002.caf"));
}

TEST_F(CafSelectionTest, AnswersForImageFiles)
{
    const std::string photo = folder.File("photo.jpg");
    ASSERT_TRUE(image->SaveDeduceFormat(photo, {}, nullptr, nullptr));
    EXPECT_EQ(FindMatchingCafFile(photo, index, modules, ValidateCaf::Validate), right);
    EXPECT_EQ(FindMatchingCafFile(missing, index, modules, ValidateCaf::Validate), "");
    EXPECT_TRUE(HasCalibration(photo, index));
    EXPECT_FALSE(HasCalibration(photo, missing));

    // Each case holds file, database, validate and the expected answer. A .caf file must exist
    // even without validation, and the extension counts in capitals too, while a name ending in
    // .bak is let through although no such file exists.
    const std::tuple<std::string, std::string, bool, bool> cases[] = {
        {right, index, true, true},   {wrong, index, true, false},    {wrong, "", false, true},
        {right, "", true, false},     {missing, index, false, false}, {missing + ".bak", index, true, true},
        {"X.CAF", index, true, false}};
    for (const auto& [file, database, validate, expected] : cases)
        EXPECT_EQ(CanCafBeLoaded(photo, file, database, validate), expected) << file << ' ' << database;
}

TEST(CafSelection, LoadsTheModuleOfABodyThatAFileDescribes)
{
    const TemporaryFolder folder;
    nlohmann::json body = MakeCameraBodyDocument();
    body["CameraBodyId"] = 987654;
    std::filesystem::create_directory(folder.Path() / "CameraBody");
    WriteFile(folder.File("CameraBody/CB_Canon_Test.json"), body.dump());
    // The framework is given the folder once the description is on disk; the index row names the
    // body "test", while the photograph says Canon and Test.
    const ScopedFramework framework(1, folder.Path().string());

    const std::string index = folder.File("index.db");
    WriteModuleIndex(index, {{.id = "C1a_003", .body = "test", .bridge = true}});
    ModuleWriter("C1a").Write(folder.File("C1a_003.caf"));
    Exif exif = ExifOfKitLens();
    exif.SetValue(Exif::kMetaDataMakerKey, "Canon");
    exif.SetValue(Exif::kMetaDataModelKey, "Test");

    const SharedPtr<const CalibrationModule> module(
        LoadMatchingCafFile(*ImageWith(exif), index, folder.Path(), ValidateCaf::Validate));
    ASSERT_TRUE(module);
    EXPECT_EQ(module->GetModuleID(), "C1a");
}

}  // namespace
