#pragma once

#include <cstddef>
#include <optional>
#include <vector>

/// Positive figures, some of them given, and conditions that each say one figure is at least so much of
/// another.
class Inequalities
{
public:
    using Figures = std::vector<double>;

    /// A figure of 0 is not given.
    explicit Inequalities(Figures given);

    /// figure[high] >= figure[low] * factor + offset
    void AddAtLeast(std::size_t high, std::size_t low, double factor, double offset = 0);
    void AddEqual(std::size_t high, std::size_t low, double factor, double offset = 0);
    void MakeWhole(std::size_t figure) { isWhole_[figure] = true; }

    /// Those for which the conditions leave no choice; 0 for the others.
    Figures FindSettled() const;

    /// Figures that meet the conditions, halfway between raising the estimates until they do and lowering
    /// them. None when the conditions contradict each other or what is given.
    std::optional<Figures> Solve(const Figures& estimates) const;

private:
    struct Condition
    {
        std::size_t high;
        std::size_t low;
        double factor;
        double offset;
    };

    Figures GetLeast() const;
    Figures GetGreatest() const;
    Figures Raise(Figures figures) const;
    Figures Lower(Figures figures) const;

    Figures given_;
    std::vector<bool> isWhole_;
    std::vector<Condition> conditions_;
};
