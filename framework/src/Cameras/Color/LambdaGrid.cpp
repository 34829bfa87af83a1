#include "Cameras/Color/LambdaGrid.h"

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Math/FloatToInt.h"

#include <algorithm>
#include <cmath>

namespace
{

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
std::optional<Neighbours<T>> FindNeighbours(const std::vector<T>& entries, float T::*key, float value)
{
    if (entries.empty() || !(value >= entries.front().*key && value <= entries.back().*key))
        return std::nullopt;
    const T& high = *std::ranges::lower_bound(entries, value, {}, key);
    if (high.*key == value) return Neighbours<T>{&high, &high, 0};
    const T& low = *(&high - 1);
    return Neighbours<T>{&low, &high, (value - low.*key) / (high.*key - low.*key)};
}

Scales Blend(const Scales& low, const Scales& high, float share)
{
    Scales blend;
    for (int i = 0; i < 3; ++i)
        blend[i] = (1 - share) * low[i] + share * high[i];
    return blend;
}

std::optional<Scales> GetScalesAt(const LambdaGrid::Temperature& temperature, float tint, const char* caller)
{
    const auto tints = FindNeighbours(temperature.tints, &LambdaGrid::Tint::tint, tint);
    if (tints) return Blend(tints->low->scales, tints->high->scales, tints->share);
    Vyk::LogErrorFmt("{}::{} given tint({}) cannot be interpolated with the current map of size {}", caller,
                     __LINE__, tint, temperature.tints.size());
    return std::nullopt;
}

std::optional<Neighbours<LambdaGrid::Temperature>> FindTemperatures(
    const std::vector<LambdaGrid::Temperature>& temperatures, float temperature, const char* caller)
{
    const auto found = FindNeighbours(temperatures, &LambdaGrid::Temperature::temperature, temperature);
    if (!found)
        Vyk::LogErrorFmt("{} given temperature({}) cannot be interpolated with the current map of size {}",
                         caller, temperature, temperatures.size());
    return found;
}

}  // namespace

std::optional<Scales> LambdaGrid::GetScales(float temperature, float tint, const char* caller) const
{
    const auto found = FindTemperatures(temperatures_, temperature, caller);
    if (!found) return std::nullopt;
    const auto low = GetScalesAt(*found->low, tint, caller);
    const auto high = low ? GetScalesAt(*found->high, tint, caller) : std::nullopt;
    if (!high) return std::nullopt;
    return Blend(*low, *high, found->share);
}

bool LambdaGrid::AddTintRatios(float temperature, std::map<int, std::pair<float, float>>& ratios,
                               const char* caller) const
{
    const auto found = FindTemperatures(temperatures_, temperature, caller);
    if (!found) return false;
    const auto& low = found->low->tints;
    const auto& high = found->high->tints;
    for (std::size_t i = 0; i < std::min(low.size(), high.size()); ++i)
    {
        const auto [red, green, blue] = Blend(low[i].scales, high[i].scales, found->share);
        ratios[Vyk::TruncateToInt(std::round(low[i].tint))] = {red / green, blue / green};
    }
    return true;
}
