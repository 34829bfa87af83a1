#include "Correction/Functions/WorkBudget.h"

#include <Vyk/Correction/VykException.h>

namespace
{

thread_local int depth = 0;
thread_local std::uint64_t remainingWork = 0;

/// Nothing is left after a failure, so that an evaluator which swallows the exception cannot go on.
bool TryToSpend(std::uint64_t work)
{
    const bool isEnough = work <= remainingWork;
    remainingWork = isEnough ? remainingWork - work : 0;
    return isEnough;
}

bool TryToEnter(std::uint64_t work)
{
    if (depth == 0) remainingWork = WorkBudget::kMaxWork;
    if (depth == WorkBudget::kMaxDepth) remainingWork = 0;
    if (!TryToSpend(work)) return false;
    ++depth;
    return true;
}

[[noreturn]] void FailCreation()
{
    throw FunctionEvaluationException(FunctionEvaluationException::CreationFailed);
}

}  // namespace

WorkBudget::WorkBudget()
{
    if (!TryToEnter(1)) FailCreation();
}

WorkBudget::WorkBudget(std::size_t argumentCount)
{
    if (!TryToEnter(1 + argumentCount)) throw FunctionException(FunctionException::EvaluationFailed);
}

WorkBudget::~WorkBudget() { --depth; }

void WorkBudget::Spend(std::uint64_t work)
{
    if (!TryToSpend(work)) FailCreation();
}

std::uint64_t WorkBudget::GetSpentWork() { return kMaxWork - remainingWork; }
