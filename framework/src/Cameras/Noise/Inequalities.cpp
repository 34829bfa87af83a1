/*
 * Finds figures that meet conditions of the form high >= low * factor + offset, where some figures
 * are given and 0 marks an unknown one. Raise lifts unknown figures until the conditions hold, and
 * Lower brings them down instead. Run on the given figures alone, they yield the bounds that
 * FindSettled compares and into which Solve moves its estimates. Conditions have to be added
 * before either is called.
 */
#include "Cameras/Noise/Inequalities.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <ranges>
#include <utility>

namespace
{

/// Keeps rounding from driving two equal figures upwards.
constexpr double kRounding = 1 + 1e-12;

/// Given figures may have only six digits.
constexpr double kTolerance = 1 + 1e-5;

}  // namespace

// The size is read from given_ because the parameter has been moved from by then, so given_ must
// be declared before isWhole_.
Inequalities::Inequalities(Figures given) : given_(std::move(given)), isWhole_(given_.size()) {}

void Inequalities::AddAtLeast(std::size_t high, std::size_t low, double factor, double offset)
{
    conditions_.push_back({high, low, factor, offset});
}

void Inequalities::AddEqual(std::size_t high, std::size_t low, double factor, double offset)
{
    AddAtLeast(high, low, factor, offset);
    // The same relation solved for low, so factor must not be 0. With factor 2 and offset 4, low 3
    // asks for high 10, and 10 / 2 - 4 / 2 gives 3 again.
    AddAtLeast(low, high, 1 / factor, -offset / factor);
}

Inequalities::Figures Inequalities::FindSettled() const
{
    Figures settled = GetLeast();
    const Figures greatest = GetGreatest();
    // A figure is settled when its bounds meet; one with room left goes back to 0, unknown.
    for (std::size_t i = 0; i < settled.size(); ++i)
        if (greatest[i] > settled[i] * kTolerance) settled[i] = 0;
    return settled;
}

std::optional<Inequalities::Figures> Inequalities::Solve(const Figures& estimates) const
{
    // From within these bounds, neither raising nor lowering runs into a given figure.
    Figures figures = GetLeast();
    const Figures greatest = GetGreatest();
    for (std::size_t i = 0; i < figures.size(); ++i)
        figures[i] = std::max(figures[i], std::min(estimates[i], greatest[i]));

    const Figures raised = Raise(figures);
    const Figures lowered = Lower(figures);
    for (std::size_t i = 0; i < figures.size(); ++i)
    {
        // Meets halfway in ratio. If a figure of 1 must reach one of 4, raising gives 4 and 4,
        // lowering 1 and 1, and both become 2.
        if (raised[i] != lowered[i]) figures[i] = std::sqrt(raised[i] * lowered[i]);
        if (isWhole_[i] && given_[i] == 0) figures[i] = std::round(figures[i]);
    }
    // Rounding to whole numbers may have broken a condition again.
    figures = Raise(std::move(figures));

    const auto holds = [&](const Condition& c) {
        return figures[c.high] * kTolerance >= figures[c.low] * c.factor + c.offset;
    };
    // Given figures never move, so contradictions between them show up only here.
    if (!std::ranges::all_of(conditions_, holds)) return std::nullopt;
    return figures;
}

Inequalities::Figures Inequalities::GetLeast() const { return Raise(given_); }

Inequalities::Figures Inequalities::GetGreatest() const
{
    Figures figures = given_;
    // Unknown figures start at infinity, since Lower could not bring down a 0.
    std::ranges::replace(figures, 0, std::numeric_limits<double>::infinity());
    return Lower(std::move(figures));
}

// No chain of conditions is longer than there are figures: what still moves after so many passes runs in a
// circle.
Inequalities::Figures Inequalities::Raise(Figures figures) const
{
    bool hasMoved = true;
    for (std::size_t pass = 0; pass < figures.size() && std::exchange(hasMoved, false); ++pass)
        for (const auto& [high, low, factor, offset] : conditions_)
        {
            const double least = figures[low] * factor + offset;
            if (given_[high] != 0 || figures[high] * kRounding >= least) continue;
            // Dividing first keeps 3.0000000000001 at 3 rather than 4, while 3.2 still becomes 4.
            figures[high] = isWhole_[high] ? std::ceil(least / kRounding) : least;
            hasMoved = true;
        }
    return figures;
}

Inequalities::Figures Inequalities::Lower(Figures figures) const
{
    bool hasMoved = true;
    // Backwards, a chain that was added from low to high settles in one pass.
    for (std::size_t pass = 0; pass < figures.size() && std::exchange(hasMoved, false); ++pass)
        for (const auto& [high, low, factor, offset] : conditions_ | std::views::reverse)
        {
            const double most = (figures[high] - offset) / factor;
            if (given_[low] != 0 || figures[low] <= most * kRounding) continue;
            figures[low] = isWhole_[low] ? std::floor(most * kRounding) : most;
            hasMoved = true;
        }
    return figures;
}
