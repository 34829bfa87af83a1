/*
 * Checks that JSON goes to disk with an indent of two spaces and no final newline, replacing what
 * the file held.
 */
#include <Vyk/Diagnostics/Dumps/DumpManager.h>
#include <Vyk/Diagnostics/Dumps/JsonDump.h>

#include "Support/TemporaryFolder.h"

#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

TEST(JsonDump, ReplacesTheFile)
{
    const VykTest::TemporaryFolder folder;
    const std::string path = folder.File("dump.json");
    // The first document is longer, so any rest of it would show up after the second.
    Vyk::DumpJsonToFile({{"a long text", "that the next document does not have"}}, path);
    Vyk::DumpJsonToFile({{"x", 1}}, path);
    EXPECT_EQ(VykTest::ReadFile(path), "{\n  \"x\": 1\n}");

    Vyk::DumpJsonToFile({{"x", 1}}, folder.File("missing/dump.json"));
    EXPECT_FALSE(std::filesystem::exists(folder.Path() / "missing"));
}

TEST(JsonDump, TakesTheFileNameOfADump)
{
    const VykTest::TemporaryFolder folder;
    // The path is shared by the whole process and is put back before the check.
    const std::string previous = std::exchange(Vyk::DumpManager::pathSaveImage, folder.File("run"));
    Vyk::DumpJson({{"x", 1}}, "geometry");
    Vyk::DumpManager::pathSaveImage = previous;
    EXPECT_EQ(VykTest::ReadFile(folder.File("run_geometry.json")), "{\n  \"x\": 1\n}");
}
