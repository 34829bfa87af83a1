#include "Cameras/Noise/RawNoiseTable.h"

#include "Cameras/Noise/MeasuredNoise.h"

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

std::vector<std::uint32_t> ListSpeeds(const MeasuredNoise& noise)
{
    std::vector<std::uint32_t> speeds;
    for (const auto& [first, last, thirds] : noise.speeds)
    {
        speeds.push_back(first);
        auto index = std::ranges::find(kNominalSpeeds, first) - kNominalSpeeds;
        while (speeds.back() < last)
            speeds.push_back(kNominalSpeeds[index += thirds]);
    }
    if (speeds.empty())
        std::ranges::transform(noise.green, std::back_inserter(speeds), &MeasuredNoiseRow::iso);
    return speeds;
}

/// Noise grows with a power of the speed, so that is how it runs between two measurements.
float FindTerm(std::span<const MeasuredNoiseRow> rows, float MeasuredNoiseRow::*term, std::uint32_t iso)
{
    const MeasuredNoiseRow* low = nullptr;
    for (const MeasuredNoiseRow& row : rows)
    {
        if (row.*term == 0) continue;
        if (row.iso == iso) return row.*term;
        if (row.iso < iso)
        {
            low = &row;
            continue;
        }
        if (!low) return 0;
        const float lowIso = static_cast<float>(low->iso);
        const float share =
            std::log(static_cast<float>(iso) / lowIso) / std::log(static_cast<float>(row.iso) / lowIso);
        return low->*term * std::pow(row.*term / low->*term, share);
    }
    return 0;
}

std::vector<ISONoiseCoeff> FillRows(std::span<const MeasuredNoiseRow> measured,
                                    std::span<const std::uint32_t> speeds)
{
    std::vector<ISONoiseCoeff> rows;
    if (measured.empty()) return rows;
    rows.reserve(speeds.size());
    for (const std::uint32_t iso : speeds)
        rows.push_back({iso,
                        {.prnu = FindTerm(measured, &MeasuredNoiseRow::prnu, iso),
                         .slope = FindTerm(measured, &MeasuredNoiseRow::slope, iso),
                         .darkNoise = FindTerm(measured, &MeasuredNoiseRow::darkNoise, iso)}});
    return rows;
}

}  // namespace

RawNoiseTable BuildRawNoiseTableForBody(BodyType body)
{
    RawNoiseTable table;
    for (const MeasuredNoise& noise : GetMeasuredNoise())
    {
        if (std::ranges::find(noise.bodies, body) == noise.bodies.end()) continue;
        const auto speeds = ListSpeeds(noise);
        const auto& blue = noise.blue.size() != 0 ? noise.blue : noise.red;
        table[noise.mode] = {FillRows(noise.red, speeds), FillRows(noise.green, speeds),
                             FillRows(blue, speeds)};
    }
    return table;
}
