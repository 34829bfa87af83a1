/*
 * Times a search for the module that fits a photo's metadata in an index of 100,000 modules. The
 * index is written to a temporary folder first, then opened once by CAFList and once by SQLite
 * itself. Both stay open over the rounds, so opening is not measured.
 */
#include <Vyk/Core/Calibration/CafList.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Query/BodyTypes.h>

#include "Support/CalibrationIndex.h"
#include "Support/Ratio.h"
#include "Support/TemporaryFolder.h"

#include <sqlite3.h>

namespace
{

using namespace Vyk;

/// Matching by lens name runs two statements. The yardstick is one bare scan of the modules for each.
void MatchAmong100000Modules(benchmark::State& state)
{
    // Each of 200 lens names has 500 modules, one of them for SonyA57. "Lens 77" covers the
    // numbers 38500 to 38999, and with that body only 38500 is left.
    std::vector<VykTest::IndexedModule> modules;
    for (int number = 0; number < 100'000; ++number)
        modules.push_back({.id = CAFList::FormatCAFId(number, 'a', 1),
                           .body = number % 500 == 0 ? "SonyA57" : "Body" + std::to_string(number % 500),
                           .ranges = {18, 55, 3.5, 5.6},
                           .lensName = "Lens " + std::to_string(number / 500)});
    const VykTest::TemporaryFolder folder;
    const std::string path = folder.File("index.db");
    VykTest::WriteModuleIndex(path, modules);

    Exif exif;
    exif.SetValue(Exif::kMetaDataVykBodyTypeKey, static_cast<unsigned int>(SonyA57));
    exif.SetValue(Exif::kMetaDataFocalLengthKey, 50.0);
    exif.SetValue(Exif::kMetaDataApertureKey, 8.0);
    exif.SetValue(Exif::kMetaDataLensNameKey, "Lens 77");

    const CAFList list(path);
    sqlite3* database = nullptr;
    sqlite3_open(path.c_str(), &database);
    CompareTimes(
        state,
        [&] {
            std::vector<std::string> ids;
            if (!list.GetMatchingModules(exif, ids)) state.SkipWithError("no module matches");
        },
        [&] {
            // Without a callback the rows are stepped through and dropped, so no strings are
            // gathered on this side.
            for (int statement = 0; statement < 2; ++statement)
                sqlite3_exec(database, "SELECT cid FROM Module WHERE body = 1", nullptr, nullptr, nullptr);
        });
    sqlite3_close(database);
}
BENCHMARK(MatchAmong100000Modules)->UseManualTime()->Iterations(30)->Unit(benchmark::kMillisecond);

}  // namespace
