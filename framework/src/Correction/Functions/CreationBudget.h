#pragma once

#include <cstdint>

/// Bounds what a file can ask of one outermost CreateFunction: references may run in a circle, and sixty
/// functions that each name the next one twice make 2^60 evaluators. Every description holds one while it
/// makes its evaluator; those that nest on a thread draw on the same account. Going beyond it throws
/// FunctionEvaluationException 3.
class CreationBudget
{
public:
    static constexpr int kMaxDepth = 200;
    static constexpr std::uint64_t kMaxWork = 1 << 22;

    /// Messages are paid by the character, or a small file could fill the log.
    static constexpr std::uint64_t kWorkOfLogLine = 256;

    /// Pays for one evaluator.
    CreationBudget();
    CreationBudget(const CreationBudget&) = delete;
    ~CreationBudget();

    /// For values that are about to be copied, computed, compared or printed.
    void Spend(std::uint64_t work);

    /// By the last outermost creation on this thread. One evaluation of its function costs no more.
    static std::uint64_t GetSpentWork();
};
