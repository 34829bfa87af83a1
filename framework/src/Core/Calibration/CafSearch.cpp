#include <Vyk/Core/Calibration/CafList.h>
#include <Vyk/Foundation/Text/TextTools.h>
#include <Vyk/Foundation/Threads/Locks.h>

#include "Core/Calibration/CalibrationQuery.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Text/AsciiCase.h"

#include <algorithm>
#include <unordered_map>

#include <sqlite3.h>

namespace Vyk
{

namespace
{

/// Tells whether a module's name is LIKE one of many prefixes. SQL would try each of them on each row, and
/// refuses more than a thousand.
class CafIdPrefixCondition
{
public:
    explicit CafIdPrefixCondition(const std::vector<std::string>& prefixes)
    {
        for (const std::string& prefix : prefixes)
        {
            const std::string start = Cut(prefix, "%_");
            startLengths_.insert(start.size());
            patternsByStart_.emplace(ToLowerAscii(start), prefix + '%');
        }
    }

    bool Holds(const std::string& id) const
    {
        return std::ranges::any_of(startLengths_, [&](std::size_t length) {
            const auto [first, last] = patternsByStart_.equal_range(ToLowerAscii(id.substr(0, length)));
            return std::any_of(first, last, [&](const auto& entry) {
                return sqlite3_strlike(entry.second.c_str(), id.c_str(), 0) == 0;
            });
        });
    }

private:
    // The start of a pattern is what stands before its first wildcard.
    std::set<std::size_t> startLengths_;
    std::unordered_multimap<std::string, std::string> patternsByStart_;
};

}  // namespace

/// The first column of the rows whose last column, a module's name, starts with one of the identifiers.
std::set<std::string> CAFList::GetMatchingIdentifiers(const SqlStatement& statement,
                                                      const OptionalIds& ids) const
{
    if (ids && ids->empty()) return {};
    const std::optional<CafIdPrefixCondition> condition(ids);
    const ScopeLocker lock(CriticalSection());
    if (!database_->Execute(statement))
        LogErrorFmt("{} - Failed executing query: {}", "Vyk::CAFList::GetMatchingIdentifiers",
                    statement.text);
    std::set<std::string> found;
    for (const SQLite::Row& row : database_->GetResults())
        if (!condition || condition->Holds(row.back())) found.insert(row.front());
    return found;
}

std::set<std::string> CAFList::GetMatchingBodyIdentifiers(const std::string& search,
                                                          const OptionalIds& ids) const
{
    const std::vector<std::string> words = Split(search, ' ');
    if (words.empty()) return {};
    return GetMatchingIdentifiers(CalibrationQuery::ForGettingMatchingBodyIdentifiers(words, ids.has_value()),
                                  ids);
}

std::set<std::string> CAFList::GetMatchingCAFIDs(const std::string& search, const OptionalIds& ids) const
{
    const std::vector<std::string> words = Split(search, ' ');
    if (words.empty()) return {};
    std::set<std::string> numbers;
    for (const std::string& id :
         GetMatchingIdentifiers(CalibrationQuery::ForGettingMatchingCafIdentifiers(words), ids))
        numbers.insert(NormalizeCAFIdNoVersion(id));
    return numbers;
}

}  // namespace Vyk
