/*
 * Answers questions about calibration modules from a read-only SQLite database. The queries share
 * one pattern: take the class-wide lock, run a statement built by CalibrationQuery, then read the
 * rows that the database object holds. Those rows belong to the last statement, so they must be
 * used up under the same lock and before the next Execute. Identifiers from callers are parsed and
 * normalized before they go into a statement.
 */
#include <Vyk/Core/Calibration/CafList.h>
#include <Vyk/Foundation/Threads/Locks.h>
#include <Vyk/Metadata/Query/BodyTypes.h>

#include "Core/Calibration/CalibrationQuery.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Threads/Forks.h"

#include <algorithm>

namespace Vyk
{

namespace
{

bool IsOfBuiltInBody(const Dictionary& module)
{
    return BodyNameToBodyType(module["bid"].AsCStr()) != UnknownOrUndefined;
}

}  // namespace

// One lock serves every list in the process. It is created on the first call and not deleted, so
// it stays usable while other statics are destroyed. GetRevisions and GetModulesInfos hold it
// while CheckIfDBContainsLensThumb takes it again, so it has to be recursive.
const VYKCriticalSection& CAFList::CriticalSection()
{
    static const auto& section = Vyk::LockOnFork(*new VYKCriticalSection);
    return section;
}

CAFList::CAFList(const std::string& path)
    : database_(std::make_unique<SQLite>(path, SQLite::OpenMode::ReadOnly))
{
}

CAFList::~CAFList() = default;

// The former database is replaced before the new one is checked, so it is gone even when this
// returns false.
bool CAFList::LoadDB(const std::string& path)
{
    const ScopeLocker lock(CriticalSection());
    database_ = std::make_unique<SQLite>(path, SQLite::OpenMode::ReadOnly);
    // The engine opens any file, and reads it only for the first statement.
    return database_->Execute(CalibrationQuery::ForCheckingIfDBIsAnIndex());
}

// Searches every cell of every row, so it does not matter which column holds the name. It runs a
// statement of its own and must therefore come before the statement whose rows the caller wants.
bool CAFList::CheckIfDBContainsLensThumb() const
{
    const ScopeLocker lock(CriticalSection());
    database_->Execute(CalibrationQuery::ForCheckingIfDBContainsLensThumbnails());
    return std::ranges::any_of(database_->GetResults(), [](const SQLite::Row& row) {
        return std::ranges::find(row, "lens_id_thumbnail") != row.end();
    });
}

/// The caller holds the lock.
std::vector<Dictionary> CAFList::GetDescriptions(const SqlStatement& statement, const char* operation) const
{
    database_->Execute(statement);
    const SQLite::Row& head = database_->GetResultHead();
    // An empty head is logged but does not stop the method.
    if (head.empty())
        LogErrorFmt(
            "{}: database error. Probably, the database is old (does not contain the fields used in the SQL "
            "query).",
            operation);
    std::vector<Dictionary> descriptions;
    descriptions.reserve(database_->GetResults().size());
    for (const SQLite::Row& row : database_->GetResults())
    {
        Dictionary& description = descriptions.emplace_back();
        // The head supplies the keys, so each row needs at least as many cells as the head.
        for (std::size_t column = 0; column < head.size(); ++column)
            description.SetValueForKey(head[column], row[column]);
    }
    return descriptions;
}

std::vector<Dictionary> CAFList::GetRevisions(const std::string& id) const
{
    constexpr const char* kOperation = "Vyk::CAFList::GetModuleInfo";
    // With null outputs the parser only checks the form of the identifier. A malformed one ends
    // here, before the database is touched.
    if (!ParseCAFId(id, nullptr, nullptr, nullptr))
    {
        LogErrorFmt("{}: Failed to parse CafId {}.", kOperation, id);
        return {};
    }
    const ScopeLocker lock(CriticalSection());
    return GetDescriptions(
        CalibrationQuery::ForGettingModuleInfo(CheckIfDBContainsLensThumb(), NormalizeCAFId(id)), kOperation);
}

Dictionary CAFList::GetModuleInfo(const std::string& id) const
{
    const std::vector<Dictionary> revisions = GetRevisions(id);
    // Takes the first revision, in the order of the query, whose body has a built-in type. If
    // there is none, the caller gets an empty dictionary, although GetRevisions may have found
    // rows.
    const auto found = std::ranges::find_if(revisions, IsOfBuiltInBody);
    return found != revisions.end() ? *found : Dictionary();
}

std::vector<Dictionary> CAFList::GetModulesInfos() const
{
    const ScopeLocker lock(CriticalSection());
    return GetDescriptions(CalibrationQuery::ForGettingModulesInfo(CheckIfDBContainsLensThumb()),
                           "Vyk::CAFList::GetModulesInfos");
}

bool CAFList::GetAvailableModules(std::vector<std::string>& ids) const
{
    const ScopeLocker lock(CriticalSection());
    database_->Execute(CalibrationQuery::ForGettingAvailableModules());
    // Without rows the caller's list stays as it was.
    if (database_->GetResults().empty()) return false;
    ids.clear();
    for (const SQLite::Row& row : database_->GetResults())
        ids.push_back(NormalizeCAFId(row.front()));
    // Sorting comes after normalizing, because the order depends on the normalized text.
    // Duplicates stay in the list.
    std::ranges::sort(ids);
    return true;
}

bool CAFList::GetMetadata(const std::string& key, std::string& value) const
{
    const ScopeLocker lock(CriticalSection());
    if (!database_->Execute(CalibrationQuery::ForGettingMetadata(key))) return false;
    // A key must have exactly one row. On either failure the caller's value is left unchanged,
    // which is why GetVersion returns an empty string when no version can be read.
    if (database_->GetResults().size() != 1)
        return FailFmt("{}: unexpected result size.", "Vyk::CAFList::GetMetadata");
    value = database_->GetResults().front().front();
    return true;
}

std::string CAFList::GetVersion() const
{
    std::string version;
    GetMetadata("Version", version);
    return version;
}

// Exactly one row means up to date, so no row and several rows both count as out of date. A
// malformed identifier is reported as not out of date.
bool CAFList::IsProfileOutOfDate(const std::string& id) const
{
    if (!ParseCAFId(id, nullptr, nullptr, nullptr)) return false;
    const ScopeLocker lock(CriticalSection());
    database_->Execute(CalibrationQuery::ForCheckingIfProfileIsOutOfDate(NormalizeCAFId(id)));
    return database_->GetResults().size() != 1;
}

}  // namespace Vyk
