/*
 * Writes SQLite databases for tests. WriteModuleIndex collects the statements for a whole new
 * index and runs them in one transaction, while ChangeDatabase gives each statement a transaction
 * of its own, so those before a failing one stay in effect.
 */
#include "Support/CalibrationIndex.h"

#include "Core/Calibration/SQLite.h"

#include <algorithm>
#include <filesystem>
#include <map>
#include <stdexcept>

namespace VykTest
{

namespace
{

void Run(const std::string& path, const std::vector<Vyk::SqlStatement>& statements)
{
    Vyk::SQLite database(path, Vyk::SQLite::OpenMode::ReadWriteCreate);
    bool done = database.Execute({"PRAGMA synchronous = OFF"}) && database.Execute({"BEGIN"});
    for (const Vyk::SqlStatement& statement : statements)
        done = done && database.Execute(statement);
    if (!done || !database.Execute({"COMMIT"})) throw std::runtime_error("cannot write " + path);
}

}  // namespace

void WriteModuleIndex(const std::string& path, const std::vector<IndexedModule>& modules)
{
    std::vector<Vyk::SqlStatement> statements = {
        {"CREATE TABLE Module (cid TEXT, name TEXT, body INTEGER, bridge INTEGER, raw_only INTEGER, "
         "rgb_only INTEGER, fmin REAL, fmax REAL, amin REAL, amax REAL, lens_id TEXT, lens_name TEXT, "
         "lens_id_thumbnail INTEGER)"},
        {"CREATE TABLE Body (id INTEGER PRIMARY KEY, identifier TEXT, maker INTEGER, model TEXT)"},
        {"CREATE TABLE Maker (id INTEGER PRIMARY KEY, name TEXT)"},
        {"CREATE TABLE Metadata (key TEXT, value TEXT)"},
        {"INSERT INTO Metadata VALUES ('Version', '42')"}};
    std::map<std::string, int> bodies;
    for (const IndexedModule& module : modules)
    {
        // The size is taken before the insertion, so bodies are numbered from 1. A body seen
        // before keeps its number and adds no rows.
        const auto [entry, isNew] = bodies.emplace(module.body, int(bodies.size()) + 1);
        const auto& [body, bodyId] = *entry;
        if (isNew)
        {
            // The model starts at the first character after the initial that sorts before 'a',
            // such as a capital or a digit: "SonyA57" splits at index 4. The body must not be
            // empty.
            const auto model = std::find_if(body.begin() + 1, body.end(), [](char c) { return c < 'a'; });
            // Each body gets a maker row of its own under the negative id, so body 1 has maker -1,
            // even if two makers share a name.
            statements.push_back(
                {"INSERT INTO Maker VALUES (?, ?)", {-bodyId, std::string(body.begin(), model)}});
            statements.push_back({"INSERT INTO Body VALUES (?, ?, ?, ?)",
                                  {bodyId, body, -bodyId, std::string(model, body.end())}});
        }
        const auto [fmin, fmax, amin, amax] = module.ranges;
        statements.push_back({"INSERT INTO Module VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)",
                              {module.id, module.lensName, bodyId, int(module.bridge), int(module.rawOnly),
                               int(module.rgbOnly), fmin, fmax, amin, amax, module.lensId, module.lensName,
                               module.thumbnail}});
    }
    // Tables left from an earlier file would make CREATE TABLE fail. A missing file is no error
    // here.
    std::filesystem::remove(path);
    Run(path, statements);
}

void ChangeDatabase(const std::string& path, const std::vector<std::string>& statements)
{
    for (const std::string& statement : statements)
        Run(path, {{statement}});
}

}  // namespace VykTest
