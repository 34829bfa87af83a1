#include "Cameras/Noise/RawNoiseTable.h"

#include "Cameras/Bodies/SensorSizes.h"
#include "Cameras/Noise/BodyNoise.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <span>

namespace
{

/// In thirds of a stop.
constexpr std::uint32_t kNominalSpeeds[] = {
    6,      8,      10,     12,     16,      20,      25,      32,      40,      50,     64,     80,
    100,    125,    160,    200,    250,     320,     400,     500,     640,     800,    1000,   1250,
    1600,   2000,   2500,   3200,   4000,    5000,    6400,    8000,    10000,   12800,  16000,  20000,
    25600,  32000,  40000,  51200,  64000,   80000,   102400,  128000,  160000,  204800, 256000, 320000,
    409600, 512000, 640000, 819200, 1024000, 1280000, 1638400, 2048000, 2560000, 3276800};

std::vector<std::uint32_t> ListSpeeds(const BodyNoise& noise)
{
    std::vector<std::uint32_t> speeds;
    for (const auto& [first, last, thirds] : noise.speeds)
    {
        speeds.push_back(first);
        auto index = std::ranges::find(kNominalSpeeds, first) - kNominalSpeeds;
        while (speeds.back() < last)
            speeds.push_back(kNominalSpeeds[index += thirds]);
    }
    if (speeds.empty()) std::ranges::transform(noise.green, std::back_inserter(speeds), &BodyNoiseRow::iso);
    return speeds;
}

/// In full-frame sensors.
float GetSensorArea(BodyType body)
{
    constexpr float kFullFrame = 36 * 24;
    switch (body)
    {
        // These have no size in the table because their images record it.
        case CanonS120: return 7.6F * 5.7F / kFullFrame;
        case SonyA5100:
        case SonyA6300: return 23.5F * 15.6F / kFullFrame;
        default: return GetSensorWidthForBodyType(body) * GetSensorHeightForBodyType(body) / kFullFrame;
    }
}

// The rule for unmeasured noise is fitted to the measured bodies. At 18 % grey, half of them deviate from it
// by less than a factor of 1.17, and nine in ten by less than 1.6.
constexpr float kSlopeGrowth = 0.9F;
constexpr float kDarkNoiseGrowth = 1.5F;

/// The highest speed tells how modern the sensor is.
BodyNoiseRow EstimateNoise(BodyType body, std::uint32_t highestIso)
{
    const float area = GetSensorArea(body);
    const float reach = static_cast<float>(std::clamp(highestIso, 1600U, 204800U)) / 25600;
    return {100, 0.6F * std::pow(area, -0.65F), 19 * std::pow(area, -0.6F) * std::pow(reach, -0.95F)};
}

using Term = float BodyNoiseRow::*;

/// The nearest rows on either side that know a term; the same one twice when it has that very speed.
struct Neighbours
{
    const BodyNoiseRow* low = nullptr;
    const BodyNoiseRow* high = nullptr;
};

Neighbours FindNeighbours(std::span<const BodyNoiseRow> rows, Term term, std::uint32_t iso)
{
    Neighbours found;
    for (const BodyNoiseRow& row : rows)
    {
        if (row.*term == 0) continue;
        if (row.iso <= iso) found.low = &row;
        if (row.iso >= iso && !found.high) found.high = &row;
    }
    return found;
}

float GetRatio(std::uint32_t iso, std::uint32_t base)
{
    return static_cast<float>(iso) / static_cast<float>(base);
}

/// Noise grows with a power of the speed, so that is how it runs between two rows.
float Interpolate(const BodyNoiseRow& low, const BodyNoiseRow& high, Term term, std::uint32_t iso)
{
    if (low.iso == high.iso) return low.*term;
    const float share = std::log(GetRatio(iso, low.iso)) / std::log(GetRatio(high.iso, low.iso));
    return low.*term * std::pow(high.*term / low.*term, share);
}

/// Beyond the rows a term grows as in most sensors.
float FindTerm(std::span<const BodyNoiseRow> rows, const BodyNoiseRow& estimate, Term term, float growth,
               std::uint32_t iso)
{
    const auto [low, high] = FindNeighbours(rows, term, iso);
    if (low && high) return Interpolate(*low, *high, term, iso);
    const BodyNoiseRow& nearest = low ? *low : high ? *high : estimate;
    return nearest.*term * std::pow(GetRatio(iso, nearest.iso), growth);
}

/// There is none beyond the rows.
float FindPrnu(std::span<const BodyNoiseRow> rows, std::uint32_t iso)
{
    const auto [low, high] = FindNeighbours(rows, &BodyNoiseRow::prnu, iso);
    if (!low || !high || low->prnu == kNoPrnu || high->prnu == kNoPrnu) return 0;
    return Interpolate(*low, *high, &BodyNoiseRow::prnu, iso);
}

std::vector<ISONoiseCoeff> FillRows(std::span<const BodyNoiseRow> known, const BodyNoiseRow& estimate,
                                    std::span<const std::uint32_t> speeds)
{
    std::vector<ISONoiseCoeff> rows;
    rows.reserve(speeds.size());
    for (const std::uint32_t iso : speeds)
        rows.push_back(
            {iso,
             {.prnu = FindPrnu(known, iso),
              .slope = FindTerm(known, estimate, &BodyNoiseRow::slope, kSlopeGrowth, iso),
              .darkNoise = FindTerm(known, estimate, &BodyNoiseRow::darkNoise, kDarkNoiseGrowth, iso)}});
    return rows;
}

RawNoiseTable::mapped_type FillColors(const BodyNoise& noise)
{
    const auto speeds = ListSpeeds(noise);
    const BodyNoiseRow estimate = EstimateNoise(*noise.bodies.begin(), speeds.back());
    const auto fill = [&](std::span<const BodyNoiseRow> known) { return FillRows(known, estimate, speeds); };
    if (noise.red.size() == 0) return {{{}, fill(noise.green), {}}};
    return {fill(noise.red), fill(noise.green), fill(noise.blue.size() != 0 ? noise.blue : noise.red)};
}

}  // namespace

RawNoiseTable BuildRawNoiseTableForBody(BodyType body)
{
    RawNoiseTable table;
    for (const std::span<const BodyNoise> list : {GetMeasuredNoise(), GetEstimatedNoise()})
        for (const BodyNoise& noise : list)
            if (std::ranges::count(noise.bodies, body) != 0) table[noise.mode] = FillColors(noise);
    return table;
}
