/*
 * Counts work and nesting depth in one account per thread. The outermost budget refills it, inner
 * ones pay from what is left, and the destructor gives back depth but not work.
 */
#include "Correction/Functions/WorkBudget.h"

#include "Correction/Functions/Fail.h"

namespace
{

[[noreturn]] void FailCreation()
{
    throw FunctionEvaluationException(FunctionEvaluationException::CreationFailed);
}

}  // namespace

thread_local constinit WorkBudget::Account WorkBudget::accountOfThread_;

/// Nothing is left after a failure, so that an evaluator which swallows the exception cannot go on.
bool WorkBudget::Account::TryToSpend(std::uint64_t work)
{
    const bool isEnough = work <= remainingWork;
    remainingWork = isEnough ? remainingWork - work : 0;
    return isEnough;
}

bool WorkBudget::Account::TryToEnter(std::uint64_t work)
{
    if (depth == 0) remainingWork = kMaxWork;
    // Emptied first, so that the payment below fails: 200 budgets may nest, the next one may not.
    // The depth then stays as it is, because no destructor runs for a constructor that throws.
    if (depth == kMaxDepth) remainingWork = 0;
    if (!TryToSpend(work)) return false;
    ++depth;
    return true;
}

WorkBudget::WorkBudget() : account_(accountOfThread_)
{
    if (!account_.TryToEnter(1)) FailCreation();
}

WorkBudget::WorkBudget(std::size_t argumentCount) : account_(accountOfThread_)
{
    if (!account_.TryToEnter(1 + argumentCount)) Fail(FunctionException::EvaluationFailed);
}

void WorkBudget::Spend(std::uint64_t work)
{
    if (!account_.TryToSpend(work)) FailCreation();
}

std::uint64_t WorkBudget::GetSpentWork() { return kMaxWork - accountOfThread_.remainingWork; }
