/*
 * Interpolates white-balance multipliers in a grid of temperatures, each with its own list of
 * tints. GetScales blends between tints within the two neighbouring temperatures, then blends
 * those two results by temperature. FindNeighbours serves both axes and records in miss what it
 * compared, so that a caller can tell which axis failed. Nothing is extrapolated: a value outside
 * the grid gives no result.
 */
#include "Cameras/Color/LambdaGrid.h"

#include "Foundation/Math/FloatToInt.h"

#include <algorithm>
#include <cmath>

namespace
{

using Miss = LambdaGrid::Miss;
using Scales = LambdaGrid::Scales;

/// The neighbours of a value, and how far it is from the first to the second.
template <class T>
struct Neighbours
{
    const T* low = nullptr;
    const T* high = nullptr;
    float share = 0;
};

/// Empty for a value outside.
template <class T>
std::optional<Neighbours<T>> FindNeighbours(const std::vector<T>& entries, float T::*key, float value,
                                            Miss::Axis axis, Miss& miss)
{
    if (entries.empty()) return std::nullopt;
    // Filled before the range check, so it also changes on success and tells something only after
    // a failure.
    miss = {axis, value, entries.front().*key, entries.back().*key, entries.size()};
    // Negated so that a NaN, which fails both comparisons, is turned away too.
    if (!(value >= miss.first && value <= miss.last)) return std::nullopt;
    const T& high = *std::ranges::lower_bound(entries, value, {}, key);
    if (high.*key == value) return Neighbours<T>{&high, &high, 0};
    // There is an entry before high: the value is above the first key here, as an equal one has
    // returned already.
    const T& low = *(&high - 1);
    // Between 4000 and 5000, a value of 4250 gives a share of 0.25.
    return Neighbours<T>{&low, &high, (value - low.*key) / (high.*key - low.*key)};
}

Scales Blend(const Scales& low, const Scales& high, float share)
{
    Scales blend;
    for (int i = 0; i < 3; ++i)
        blend[i] = (1 - share) * low[i] + share * high[i];
    return blend;
}

std::optional<Scales> GetScalesAt(const LambdaGrid::Temperature& temperature, float tint, Miss::Axis axis,
                                  Miss& miss)
{
    const auto tints = FindNeighbours(temperature.tints, &LambdaGrid::Tint::tint, tint, axis, miss);
    if (!tints) return std::nullopt;
    return Blend(tints->low->scales, tints->high->scales, tints->share);
}

}  // namespace

std::optional<Scales> LambdaGrid::GetScales(float temperature, float tint, Miss& miss) const
{
    const auto found =
        FindNeighbours(temperatures_, &Temperature::temperature, temperature, Miss::Temperatures, miss);
    if (!found) return std::nullopt;
    const auto low = GetScalesAt(*found->low, tint, Miss::LowerTints, miss);
    const auto high = low ? GetScalesAt(*found->high, tint, Miss::HigherTints, miss) : std::nullopt;
    if (!high) return std::nullopt;
    return Blend(*low, *high, found->share);
}

bool LambdaGrid::AddTintRatios(float temperature, std::map<int, std::pair<float, float>>& ratios,
                               Miss& miss) const
{
    const auto found =
        FindNeighbours(temperatures_, &Temperature::temperature, temperature, Miss::Temperatures, miss);
    if (!found) return false;
    const auto& low = found->low->tints;
    const auto& high = found->high->tints;
    // Tints are paired by index, so both temperatures must list the same tints; the key comes from
    // the lower one.
    for (std::size_t i = 0; i < std::min(low.size(), high.size()); ++i)
    {
        const auto [red, green, blue] = Blend(low[i].scales, high[i].scales, found->share);
        ratios[Vyk::TruncateToInt(std::round(low[i].tint))] = {red / green, blue / green};
    }
    return true;
}
