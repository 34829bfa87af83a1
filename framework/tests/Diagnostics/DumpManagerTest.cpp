/*
 * Checks which dump names a selection lets through and where dumped text ends up. The selection,
 * the path and the time stamp flag are static and shared by the tests of a process, so each test
 * sets back what it changed before it ends; the first checks need a manager with no selection.
 */
#include <Vyk/Diagnostics/DumpManager.h>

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
    DumpManager::SetSelection("LUT");
    EXPECT_TRUE(DumpManager::IsDumpAllowedFor("Derive2LUT"));
    const VykTest::LogCapture log;
    // A broken expression is logged and replaces the old selection, so names that matched LUT are
    // refused.
    DumpManager::SetSelection("(");
    EXPECT_THAT(log.Lines(), testing::ElementsAre(testing::EndsWith(" (()")));
    EXPECT_FALSE(DumpManager::IsDumpAllowedFor("Derive2LUT"));
    // This expression also matches nothing at all, so the empty name passes.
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

    const VykTest::TemporaryFolder folder;
    // The path is a plain prefix: run and _one.txt join to run_one.txt, with no folder named run.
    DumpManager::pathSaveImage = folder.File("run");
    DumpManager::SetSelection("one");
    DumpManager::DumpText(42, "one", "txt");
    DumpManager::DumpText(42, "two", "txt");
    DumpManager::ClearSelection();
    DumpManager::pathSaveImage = "./";
    EXPECT_EQ(VykTest::ReadFile(folder.File("run_one.txt")), "42");
    EXPECT_FALSE(std::filesystem::exists(folder.File("run_two.txt")));
}
