#pragma once

#include <cstddef>
#include <cstdint>

/// Bounds what a file can ask of one outermost CreateFunction or Eval: references may run in a circle, and
/// sixty functions that each name the next one twice make 2^60 evaluators. Every description holds one while
/// it makes its evaluator; those that nest on a thread draw on the same account.
class WorkBudget
{
public:
    static constexpr int kMaxDepth = 200;
    static constexpr std::uint64_t kMaxWork = 1 << 22;

    /// Messages are paid by the character, or a small file could fill the log.
    static constexpr std::uint64_t kWorkOfLogLine = 256;

    /// Pays for one evaluator. Going beyond the budget throws FunctionEvaluationException 3.
    WorkBudget();

    /// Pays for an evaluation that copies its arguments for others. Going beyond the budget throws
    /// FunctionException 0.
    explicit WorkBudget(std::size_t argumentCount);
    WorkBudget(const WorkBudget&) = delete;
    ~WorkBudget() { --account_.depth; }

    /// For values that are about to be copied, computed, compared or printed while an evaluator is made.
    void Spend(std::uint64_t work);

    /// By the last outermost budget on this thread. Besides its copies, one evaluation of a function costs no
    /// more than its creation.
    static std::uint64_t GetSpentWork();

private:
    struct Account
    {
        bool TryToEnter(std::uint64_t work);
        bool TryToSpend(std::uint64_t work);

        int depth = 0;
        std::uint64_t remainingWork = 0;
    };

    static thread_local Account accountOfThread_;

    Account& account_;
};
