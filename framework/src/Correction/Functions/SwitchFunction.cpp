/*
 * Picks the function whose range contains the current parameter values. CreateFunction tries the
 * cases in stored order, the first match creates the evaluator, and the default steps in when none
 * matches. The cases hold plain pointers that the switch owns, so DeleteCases frees them, both at
 * destruction and before a new read.
 */
#include <Vyk/Correction/Functions/SwitchFunction.h>
#include <Vyk/Correction/VykException.h>

#include "Correction/Functions/WorkBudget.h"
#include "Correction/Serialization/StoredLists.h"
#include "Foundation/Log/FrameworkLog.h"

using vykFoundation::Range;

namespace
{

/// How much there is to compare when the range is tested.
std::uint64_t WorkOfTest(const Range& range)
{
    constexpr std::size_t kCharactersAtOnce = 64;
    // One id with three intervals and another with two patterns of 10 and 130 characters cost 1 +
    // (1 + 3) + (1 + 2 + 0 + 2) = 10.
    std::uint64_t work = 1 + range.GetGPID2EvaluationError().size();
    for (const auto& [id, intervals] : range.GetGPID2IntervalList())
        work += 1 + intervals.size();
    for (const auto& [id, patterns] : range.GetGPID2StringList())
    {
        work += 1 + patterns.size();
        for (const std::string& pattern : patterns)
            work += pattern.size() / kCharactersAtOnce;
    }
    return work;
}

std::vector<int> IdsOfRanges(const std::vector<FunctionData_Switch::Case>& cases,
                             std::vector<int> (Range::*getIds)() const)
{
    std::vector<int> ids;
    for (const FunctionData_Switch::Case& each : cases)
        for (const int id : (each.GetRange().*getIds)())
            ids.push_back(id);
    return ids;
}

}  // namespace

void FunctionData_Switch::Case::Write(OutputStream& stream) const
{
    stream << range_;
    WriteDynObject(stream, function_);
}

void FunctionData_Switch::Case::Read(InputStream& stream)
{
    stream >> range_;
    ReadDynObject(stream, function_);
}

FunctionData_Switch::~FunctionData_Switch() { DeleteCases(); }

void FunctionData_Switch::DeleteCases()
{
    // Clearing the list alone would not free the functions, since a case holds just a plain
    // pointer.
    for (const Case& each : cases_)
        delete each.GetFunctionData();
    cases_.clear();
}

// Takes ownership of the function. The same pointer must not be given to two cases, or it would be
// deleted twice.
void FunctionData_Switch::AddCase(const Range& range, FunctionData* function)
{
    cases_.emplace_back(range, function);
}

void FunctionData_Switch::SetDefaultFunctionData(FunctionData* function)
{
    default_.release();
    default_.reset(function);
}

std::vector<int> FunctionData_Switch::GetVKParamIds() const
{
    return IdsOfRanges(cases_, &Range::GetVKParamIds);
}

std::vector<int> FunctionData_Switch::GetFunctionRefIds() const
{
    return IdsOfRanges(cases_, &Range::GetFunctionRefIds);
}

std::string FunctionData_Switch::GetInfo(const InternalEvaluatorP* params, bool allTypes) const
{
    std::string text;
    for (std::size_t i = 0; i < cases_.size(); ++i)
        text += "\ncase " + std::to_string(i + 1) + ": " + cases_[i].GetRange().GetInfo(params, allTypes);
    return text;
}

Function* FunctionData_Switch::CreateFunction(const InternalEvaluatorP* params, const EvaluatorF* functions,
                                              const Range*) const
{
    WorkBudget budget;
    for (const Case& each : cases_)
    {
        // A case without a function ends the search with null, even if a later case would match.
        if (!each.GetFunctionData()) return nullptr;
        budget.Spend(WorkOfTest(each.GetRange()));
        // Of overlapping ranges the earlier case wins. The matching range goes along because a
        // polynomial may normalise by it. An unavailable value throws from here, and the default
        // is then not tried either.
        if (each.GetRange().ContainsCurrentValues(params))
            return each.GetFunctionData()->CreateFunction(params, functions, &each.GetRange());
    }
    // No range goes along with the default, so a polynomial made here does not normalise.
    if (default_) return default_->CreateFunction(params, functions, nullptr);

    // GetInfo draws on the same budget, so a very long text can end in CreationFailed instead of
    // the mismatch.
    Vyk::LogErrorFmt("{}:{} : Cannot find appropriate range: {}", "FunctionData_Switch::CreateFunction",
                     __LINE__, GetInfo(params, false));
    throw FunctionEvaluationException(FunctionEvaluationException::PropertyValueMismatch);
}

void FunctionData_Switch::Write(OutputStream& stream) const
{
    FunctionData::Write(stream);
    WriteList(stream, cases_);
    WriteDynObject(stream, default_.get());
}

void FunctionData_Switch::Read(InputStream& stream)
{
    FunctionData::Read(stream);

    // Each case is read in its place, so that its function has an owner whatever fails afterwards.
    DeleteCases();
    for (std::uint32_t count = ReadCount(stream); count > 0; --count)
        stream >> cases_.emplace_back();
    ReadDynObject(stream, default_);
}
