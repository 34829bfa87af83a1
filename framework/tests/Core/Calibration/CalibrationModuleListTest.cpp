/*
 * Covers the bookkeeping of calibration modules in three layers. ModuleFinder decides which loaded
 * modules are available when some cancel others, CalibrationModuleDatabase reads the index, and
 * CalibrationModuleList joins both to describe modules and to match them with an image. Matching
 * loads module files on demand and keeps the results in a cache shared with callers by reference
 * count. The last test spoils modules in different ways and then matches while another thread
 * empties that cache.
 */
#include <Vyk/Core/Calibration/CalibrationModuleList.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Metadata/Query/BodyTypes.h>

#include "Support/CalibrationFiles.h"
#include "Support/CalibrationIndex.h"
#include "Support/LogCapture.h"
#include "Support/Photograph.h"
#include "Support/TemporaryFolder.h"

#include <thread>

#include <gmock/gmock.h>

namespace
{

using namespace Vyk;
using namespace VykTest;
using testing::ElementsAre;
using Texts = std::vector<std::string>;

class CalibrationModuleListTest : public testing::Test
{
protected:
    ScopedFramework framework{1};
    TemporaryFolder folder;
    std::string index = folder.File("index.db");
    LogCapture log;
};

TEST_F(CalibrationModuleListTest, ACancelledModuleCancelsNothing)
{
    ModuleFinder finder;
    // Keeps an id only if its path is the file of the same name, so "old C" would not pass as C.
    // Sorting frees the checks from the order in which the finder lists modules.
    const auto available = [&] {
        Texts ids;
        finder.GetInstalledModules(ids);
        std::erase_if(ids,
                      [&](const std::string& id) { return finder.GetModulePath(id) != folder.File(id); });
        std::ranges::sort(ids);
        return ids;
    };
    // A cancels B, so B's cancelling of C does not count. The second C replaces "old C" together
    // with its claim on A, which leaves A and C. The missing file is logged and does not stop
    // those after it.
    finder.LoadModules({ModuleWriter("A").Cancel("B").Write(folder.File("A")), folder.File("missing"),
                        ModuleWriter("B").Cancel("C").Write(folder.File("B")),
                        ModuleWriter("C").Cancel("A").Write(folder.File("old C")),
                        ModuleWriter("C").Write(folder.File("C"))});
    EXPECT_THAT(available(), ElementsAre("A", "C"));
    EXPECT_TRUE(log.Contains("*** Failed to load module info: " + folder.File("missing")));
    // B is cancelled and so not listed, yet it can still be created by id, here with a revision
    // appended.
    EXPECT_TRUE(vykCorrection::OwnedModule(finder.CreateModuleWithId("B_003")));
    EXPECT_FALSE(vykCorrection::OwnedModule(finder.CreateModuleWithId("D")));

    // With A gone, B is no longer cancelled and its claim on C takes effect.
    finder.UnloadModuleWithPath(folder.File("A"));
    EXPECT_THAT(available(), ElementsAre("B"));
    // B and C now cancel each other. As a cancelled module has no say, neither claim counts and
    // both stay.
    finder.LoadModule(ModuleWriter("C").Cancel("B").Write(folder.File("C")));
    EXPECT_THAT(available(), ElementsAre("B", "C"));
}

TEST_F(CalibrationModuleListTest, DescribesTheRowsOfTheIndex)
{
    using namespace std::string_literals;
    // The last three ids hold path separators or a null character, and their thumbnails are zero,
    // too large for 32 bits or no number. The s suffix keeps the text after \0, where a plain
    // literal would be cut off.
    WriteModuleIndex(index, {{.id = "C12b_003", .body = "NikonD70", .lensName = "Kit"},
                             {.id = "C1a/../../x", .body = "NikonD70", .bridge = true, .thumbnail = "0"},
                             {.id = "C2a\\x", .body = "NikonD70", .thumbnail = "99999999999"},
                             {.id = "C3a\0x"s, .body = "NikonD70", .thumbnail = "none"}});
    CalibrationModuleList list(index);
    EXPECT_FALSE(list.UpdateDatabase(""));
    // The entry that is already there must survive, because GetModuleInfo adds to the dictionary.
    Dictionary info{{"Other", 1}};
    ASSERT_TRUE(list.GetModuleInfo("C12b", info));
    EXPECT_EQ(info, (Dictionary{{"Other", 1},
                                {"ModuleVersion", "b"},
                                {"ModuleRevision", 3u},
                                {"ModuleBodyBrand", "Nikon"},
                                {"ModuleBodyName", "D70"},
                                {"ModuleBodyIdentifier", "NikonD70"},
                                {"ModuleBodyType", int(NikonD70)},
                                {"ModuleLensName", "Kit"},
                                {"ModuleLensThumbnailId", 7u},
                                {"ModuleDescription", "Nikon D70 + Kit"},
                                {"ModuleFileName", "C12b_003.caf"},
                                {"Bridge", false}}));

    std::vector<Dictionary*> infos;
    ASSERT_TRUE(list.GetModulesInfos(infos));
    // The caller owns the dictionaries; they are taken over before the first assertion that could
    // leave the test early.
    const std::vector<std::unique_ptr<Dictionary>> rows(infos.begin(), infos.end());
    ASSERT_EQ(rows.size(), 4u);
    EXPECT_EQ((*rows[0])["ModuleId"], Value("C12b_003"));
    EXPECT_EQ((*rows[1])["Bridge"], Value(true));
    // Such rows are still described, but without a file name or thumbnail id.
    for (int row = 1; row < 4; ++row)
        EXPECT_TRUE(rows[row]->FilterKeys({"ModuleFileName", "ModuleLensThumbnailId"}).Empty()) << *rows[row];

    EXPECT_FALSE(list.UpdateDatabase(folder.File("missing")));
}

TEST_F(CalibrationModuleListTest, NamesTheFilesOfAllRevisionsForAnyBody)
{
    WriteModuleIndex(index, {{"C7a_002", "FutureBody"}, {"C7a_010", "NikonD70"}, {"C7a_001", "NikonD70"}});
    CalibrationModuleDatabase database;
    ASSERT_TRUE(database.Load(index));
    // The highest revision comes first, whatever the order of the rows or the body they name.
    EXPECT_THAT(database.GetModuleFileNames("C7a"), ElementsAre("C7a_010.caf", "C7a_002.caf", "C7a_001.caf"));
    EXPECT_THAT(database.GetModuleFileNames("C8a"), ElementsAre());
}

TEST_F(CalibrationModuleListTest, PassesOverModulesThatCannotBeUsed)
{
    std::vector<IndexedModule> rows;
    for (int number = 1; number <= 6; ++number)
        rows.push_back({CAFList::FormatCAFId(number, 'a', 1), "NikonD70", {}, "48"});
    WriteModuleIndex(index, rows);
    CalibrationModuleList list(index);
    // C1a to C4a each fail for a different reason, C5a gets a row but no module, and only C6a
    // remains usable.
    list.AddModules({ModuleWriter("C1a").Write(folder.File("vanished")),
                     ModuleWriter("C2a").Write(folder.File("cut")),
                     ModuleWriter("C3a", {{600, 400}}).Write(folder.File("other size")),
                     ModuleWriter("C4a").Write(folder.File("cancelled")),
                     ModuleWriter("C6a").Cancel("C4a").Write(folder.File("good"))});
    // The files are spoiled after AddModules, so the list already knows these modules and meets
    // the damage while matching.
    std::filesystem::remove(folder.File("vanished"));
    std::filesystem::resize_file(folder.File("cut"), 300);

    const Exif exif = ExifOfKitLens();
    const auto image = ImageWith(exif);
    std::vector<Ref<CalibrationModule>> modules;
    ASSERT_TRUE(list.GetMatchingProfiles(exif, *image, modules));
    ASSERT_EQ(modules.size(), 1u);
    EXPECT_TRUE(log.Contains("profile loading failed (About C2a)"));
    EXPECT_TRUE(log.Contains("image validation failed (profile: About C3a)"));

    CalibrationModule* cached = nullptr;
    EXPECT_TRUE(list.GetProfile("C6a", cached));
    EXPECT_EQ(cached, modules[0].Get());
    // The cache gives up its reference, leaving the one in modules. GetProfile added none, so
    // cached is valid only as long as modules holds the object.
    list.RemoveModule("C6a");
    EXPECT_FALSE(list.GetProfile("C6a", cached));
    EXPECT_EQ(modules[0]->GetRefCount(), 1);

    // That has made the cancelled module available. Another thread empties the cache meanwhile.
    const std::jthread clearing([&](std::stop_token stop) {
        // The destructor of the jthread requests the stop and joins. Being declared after the
        // list, the thread ends before the list is destroyed, also when an assertion returns
        // early.
        while (!stop.stop_requested())
        {
            list.ClearProfileCache();
            std::this_thread::yield();
        }
    });
    for (int round = 0; round < 20; ++round)
    {
        // Drops the references of the previous round, so that the cache may hold the last one when
        // the other thread clears it.
        modules.clear();
        ASSERT_TRUE(list.GetMatchingProfiles(exif, *image, modules));
        EXPECT_EQ(modules.back()->GetModuleID(), "C4a");
    }
}

}  // namespace
