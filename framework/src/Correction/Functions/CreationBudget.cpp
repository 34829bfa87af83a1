#include "Correction/Functions/CreationBudget.h"

#include <Vyk/Correction/VykException.h>

namespace
{

thread_local int depth = 0;
thread_local std::uint64_t remainingWork = 0;

/// Nothing is left afterwards, so that an evaluator which swallows the exception cannot go on.
[[noreturn]] void GiveUp()
{
    remainingWork = 0;
    throw FunctionEvaluationException(FunctionEvaluationException::CreationFailed);
}

}  // namespace

CreationBudget::CreationBudget()
{
    if (depth == 0) remainingWork = kMaxWork;
    if (depth == kMaxDepth) GiveUp();
    Spend(1);
    ++depth;
}

CreationBudget::~CreationBudget() { --depth; }

void CreationBudget::Spend(std::uint64_t work)
{
    if (work > remainingWork) GiveUp();
    remainingWork -= work;
}

std::uint64_t CreationBudget::GetSpentWork() { return kMaxWork - remainingWork; }
