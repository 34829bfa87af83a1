#pragma once

#include <array>
#include <map>
#include <optional>
#include <utility>
#include <vector>

/// The white-balance multipliers of red, green and blue that a camera body needs for some colour temperatures
/// and tints, and by interpolation for all between them.
class LambdaGrid
{
public:
    using Scales = std::array<float, 3>;

    struct Tint
    {
        float tint = 0;
        Scales scales{};
    };
    struct Temperature
    {
        float temperature = 0;
        std::vector<Tint> tints;  ///< in ascending order
    };

    /// A value that lies outside the grid, and what it was compared with.
    struct Miss
    {
        enum Axis
        {
            Temperatures,
            LowerTints,  ///< of the temperature below the one asked for
            HigherTints,
        } axis = Temperatures;
        float value = 0;
        float first = 0;
        float last = 0;
        std::size_t count = 0;
    };

    /// Knows no temperature.
    LambdaGrid() = default;

    /// The temperatures must be in ascending order.
    explicit LambdaGrid(std::vector<Temperature> temperatures) : temperatures_(std::move(temperatures)) {}

    std::optional<Scales> GetScales(float temperature, float tint, Miss& miss) const;

    /// Adds the ratios red to green and blue to green of each tint of the grid.
    bool AddTintRatios(float temperature, std::map<int, std::pair<float, float>>& ratios, Miss& miss) const;

private:
    std::vector<Temperature> temperatures_;
};
