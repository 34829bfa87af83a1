/*
 * Describes for which parameter values a function applies and tests the current values against
 * that. Conditions sit in three maps keyed by parameter id: accepted intervals, accepted string
 * patterns, and ids whose evaluation is expected not to succeed. ContainsCurrentValues needs each
 * entry of a testable type to pass, while the inclusion methods compare stored conditions with
 * each other and ask no evaluator. GetInfo prints the interval and string conditions for messages.
 */
#include <Vyk/Correction/Functions/Range.h>
#include <Vyk/Correction/VykException.h>
#include <Vyk/Foundation/Text/TextTools.h>

#include "Correction/Functions/WorkBudget.h"
#include "Correction/Serialization/StoredLists.h"

#include <algorithm>
#include <cmath>
#include <sstream>
#include <utility>

namespace vykFoundation
{
namespace
{

template <class Entry>
const Entry* FindEntry(const std::map<GenericParamId, Entry>& entries, const GenericParamId& id)
{
    const auto found = entries.find(id);
    return found == entries.end() ? nullptr : &found->second;
}

template <class Entry>
bool CopyEntry(const std::map<GenericParamId, Entry>& entries, const GenericParamId& id, Entry& copy)
{
    const Entry* entry = FindEntry(entries, id);
    // On a miss the caller's copy keeps its old content.
    if (entry) copy = *entry;
    return entry != nullptr;
}

/// By value: the list may be the very one that grows.
template <class T>
void Append(std::map<GenericParamId, std::vector<T>>& lists, const GenericParamId& id, std::vector<T> added)
{
    // An empty list leaves the map without an entry for the id. An entry with an empty list would
    // be something else: no value could pass it.
    for (T& element : added)
        lists[id].push_back(std::move(element));
}

// Ids of other types, such as free variables, pass ContainsCurrentValues untested and are left out
// of the short form of GetInfo.
bool HasValue(const GenericParamId& id)
{
    const unsigned short type = id.GetType();
    return type == GenericParamId::kVKParam || type == GenericParamId::kFunctionRef ||
           type == GenericParamId::kFunctionCall;
}

/// Included bounds are met within a tolerance, since EXIF gives fractions that a float only comes close to.
bool Contains(const Interval& interval, float value)
{
    // With 2.8 as an included maximum, 2.80005 still passes; with 2.8 as an excluded one, 2.8
    // itself does not. NaN fails each comparison and so lies in no interval.
    const auto meets = [value](float bound) { return std::abs(value - bound) < 0.0001; };
    return (interval.GetMinValue() < value && value < interval.GetMaxValue()) ||
           (interval.GetMinIncluded() && meets(interval.GetMinValue())) ||
           (interval.GetMaxIncluded() && meets(interval.GetMaxValue()));
}

/// Stored models may rely on the character before the star being left out.
bool Matches(const std::string& pattern, const std::string& text)
{
    const std::size_t star = pattern.find('*');
    if (star == std::string::npos) return Vyk::CompareStringNoCase(pattern, text) == 0;
    // For "EF-S*" the star is at 4, so 3 characters are compared and "ef-m" matches too. A star in
    // first place matches nothing, and pattern text after the star is ignored.
    return star > 0 && Vyk::CompareStringNoCase(pattern, text, star - 1) == 0;
}

void PrintCondition(std::ostream& text, const GenericParamId& id, const std::vector<Interval>& intervals,
                    const InternalEvaluatorP* evaluator)
{
    if (float value = 0; evaluator && evaluator->GetGenericParamFloat(id, value)) text << '=' << value;
    text << " in ";
    for (const char* separator = ""; const Interval& interval : intervals)
        text << std::exchange(separator, ", ") << (interval.GetMinIncluded() ? '[' : ']')
             << interval.GetMinValue() << ", " << interval.GetMaxValue()
             << (interval.GetMaxIncluded() ? ']' : ')');
}

void PrintCondition(std::ostream& text, const GenericParamId& id, const std::vector<std::string>& patterns,
                    const InternalEvaluatorP* evaluator)
{
    if (std::string value; evaluator && evaluator->GetGlobalParamString(id.GetId(), value))
        text << '=' << value;
    text << " == ";
    for (const char* separator = ""; const std::string& pattern : patterns)
        text << std::exchange(separator, ", ") << pattern;
}

}  // namespace

void Range::AddInterval(const GenericParamId& id, const Interval& interval)
{
    intervals_[id].push_back(interval);
}

void Range::AddIntervalList(const GenericParamId& id, const std::vector<Interval>& intervals)
{
    Append(intervals_, id, intervals);
}

void Range::AddString(const GenericParamId& id, const std::string& pattern)
{
    strings_[id].push_back(pattern);
}

void Range::AddStringList(const GenericParamId& id, const std::vector<std::string>& patterns)
{
    Append(strings_, id, patterns);
}

void Range::SetEvaluationError(const GenericParamId& id) { evaluationErrors_[id] = 1; }

bool Range::GetIntervalList(const GenericParamId& id, std::vector<Interval>& intervals) const
{
    return CopyEntry(intervals_, id, intervals);
}

bool Range::GetStringList(const GenericParamId& id, std::vector<std::string>& patterns) const
{
    return CopyEntry(strings_, id, patterns);
}

// One own interval has to include the other by itself. Neighbours are not joined, so a span
// covered just by two of them together does not count.
bool Range::IsIntervalIncluded(const GenericParamId& id, const Interval& interval) const
{
    const auto* own = FindEntry(intervals_, id);
    return own &&
           std::ranges::any_of(*own, [&](const Interval& i) { return i.IsIntervalIncluded(interval); });
}

// An empty list is included even when the id has no entry here.
bool Range::IsIntervalListIncluded(const GenericParamId& id, const std::vector<Interval>& intervals) const
{
    return std::ranges::all_of(intervals, [&](const Interval& i) { return IsIntervalIncluded(id, i); });
}

bool Range::IsStringIncluded(const GenericParamId& id, const std::string& text) const
{
    const auto* own = FindEntry(strings_, id);
    // An exact comparison: case counts and a star is an ordinary character, unlike in the test of
    // current values.
    return own && std::ranges::find(*own, text) != own->end();
}

bool Range::IsStringListIncluded(const GenericParamId& id, const std::vector<std::string>& texts) const
{
    return std::ranges::all_of(texts, [&](const std::string& text) { return IsStringIncluded(id, text); });
}

// Each interval and string condition of the other range needs its counterpart here. Conditions
// that exist just on this side are not looked at, and neither are evaluation errors.
bool Range::IsRangeIncluded(const Range& other) const
{
    for (const auto& [id, intervals] : other.intervals_)
        if (!IsIntervalListIncluded(id, intervals)) return false;
    for (const auto& [id, texts] : other.strings_)
        if (!IsStringListIncluded(id, texts)) return false;
    return true;
}

bool Range::ContainsCurrentValues(const InternalEvaluatorP* evaluator) const
{
    const auto passes = [&](const auto& entry) {
        return !HasValue(entry.first) || ContainsCurrentValue(entry.first, evaluator);
    };
    // The conditions are joined by "and", so a range without entries contains everything. The
    // tests stop at the first failure, and a value missing further on then throws nothing.
    return std::ranges::all_of(intervals_, passes) && std::ranges::all_of(strings_, passes) &&
           std::ranges::all_of(evaluationErrors_, passes);
}

/// Of several entries of one id, only the first counts.
bool Range::ContainsCurrentValue(const GenericParamId& id, const InternalEvaluatorP* evaluator) const
{
    const RangeException noValue(RangeException::ParameterUnavailable);
    // A missing value is an exception rather than false, so that a switch stops here instead of
    // going on to its next case.
    if (!evaluator) throw noValue;
    // Intervals go before patterns: an id that is in both maps is tested twice by
    // ContainsCurrentValues, both times against its intervals.
    if (const auto* intervals = FindEntry(intervals_, id))
    {
        float value = 0;
        if (!evaluator->GetGenericParamFloat(id, value)) throw noValue;
        return std::ranges::any_of(*intervals, [&](const Interval& i) { return Contains(i, value); });
    }
    if (const auto* patterns = FindEntry(strings_, id))
    {
        std::string text;
        if (!evaluator->GetGlobalParamString(id.GetId(), text)) throw noValue;
        return std::ranges::any_of(*patterns, [&](const std::string& p) { return Matches(p, text); });
    }
    // Just the map of evaluation errors is left, so the condition holds when the evaluation does
    // not succeed.
    return !evaluator->IsConstantGenericParamEvaluationSucceeded(id);
}

// An id that stands in several maps is listed once for each.
std::vector<int> Range::IdsOfType(unsigned short type) const
{
    std::vector<int> ids;
    const auto collect = [&](const auto& entries) {
        for (const auto& [id, entry] : entries)
            if (id.GetType() == type) ids.push_back(id.GetId());
    };
    collect(intervals_);
    collect(strings_);
    collect(evaluationErrors_);
    return ids;
}

std::vector<int> Range::GetVKParamIds() const { return IdsOfType(GenericParamId::kVKParam); }
std::vector<int> Range::GetFunctionRefIds() const { return IdsOfType(GenericParamId::kFunctionRef); }

std::string Range::GetInfo(const InternalEvaluatorP* evaluator, bool allTypes) const
{
    // Every entry may quote the same long comment, or log that there is none.
    WorkBudget budget;
    std::ostringstream text;
    // A new stream takes over the global locale, which could print 2,8 or group the digits; the
    // classic one keeps the text independent of it.
    text.imbue(std::locale::classic());
    const char* separator = "";
    const auto print = [&](const auto& entries) {
        for (const auto& [id, accepted] : entries)
        {
            if (!allTypes && !HasValue(id)) continue;
            const auto start = text.tellp();
            text << std::exchange(separator, " and ") << "{ id: " << id.GetId();
            const std::string comment = evaluator ? evaluator->GetFunctionComment(id.GetId()) : "";
            if (!comment.empty()) text << " (" << comment << ')';
            PrintCondition(text, id, accepted, evaluator);
            text << " }";
            // An entry of 44 characters costs 256 + 44 = 300. It is paid after printing, so the
            // entry that breaks the budget has been built, but no further one is.
            budget.Spend(WorkBudget::kWorkOfLogLine + (text.tellp() - start));
        }
    };
    print(intervals_);
    print(strings_);
    return text.str();
}

// The normalized interval takes no part in the comparison.
bool Range::operator==(const Range& other) const
{
    return evaluationErrors_ == other.evaluationErrors_ && intervals_ == other.intervals_ &&
           strings_ == other.strings_;
}

void Range::Write(OutputStream& stream) const
{
    WriteMap(stream, intervals_);
    WriteMap(stream, strings_);
    WriteMap(stream, evaluationErrors_);
    stream << normalizedInterval_;
}

void Range::Read(InputStream& stream)
{
    ReadMap(stream, intervals_);
    ReadMap(stream, strings_);
    ReadMap(stream, evaluationErrors_);
    stream >> normalizedInterval_;
}

}  // namespace vykFoundation
