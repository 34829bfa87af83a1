#include "Cameras/Noise/FillNoise.h"

#include "Cameras/Bodies/SensorSizes.h"
#include "Cameras/Noise/Inequalities.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <stdexcept>

#include <fmt/format.h>

namespace
{

using namespace NoiseRules;
using Figures = Inequalities::Figures;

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
        const auto* speed = std::ranges::find(kNominalSpeeds, first);
        while (speeds.back() < last)
        {
            if (std::end(kNominalSpeeds) - speed <= thirds)
                throw std::logic_error(fmt::format("The noise of {}: no nominal ISO speeds run from {} to {}",
                                                   BodyNameFromBodyType(*noise.bodies.begin()), first, last));
            speeds.push_back(*(speed += thirds));
        }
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
        default: break;
    }
    const float area = GetSensorWidthForBodyType(body) * GetSensorHeightForBodyType(body) / kFullFrame;
    if (area == 0)
        throw std::logic_error(fmt::format("SensorSizes.cpp lacks {}", BodyNameFromBodyType(body)));
    return area;
}

// The rule for unmeasured noise is fitted to the measured bodies. At 18 % grey, half of them deviate from it
// by less than a factor of 1.17, and nine in ten by less than 1.6. The highest speed tells how modern the
// sensor is.
BodyNoiseRow EstimateNoise(BodyType body, std::uint32_t highestIso)
{
    const float area = GetSensorArea(body);
    const float reach = static_cast<float>(std::clamp(highestIso, 1600U, 204800U)) / 25600;
    return {100, 0.6F * std::pow(area, -0.65F), 19 * std::pow(area, -0.6F) * std::pow(reach, -0.95F)};
}

constexpr std::size_t kR = 0;
constexpr std::size_t kG = 1;
constexpr std::size_t kB = 2;

struct Term
{
    Terms name;
    float BodyNoiseRow::*measured;
    float NoiseData::*filled;
    double growth;      ///< the power of the speed with which it grows in most sensors
    double ofGreen[3];  ///< geometric means of the bodies with three different lists measured in full
    double aboveGreen;  ///< the median where red and blue are alike and exceed green
};

constexpr Term kSlopeTerm{kSlope, &BodyNoiseRow::slope, &NoiseData::slope, 0.9, {1.14, 1, 1.11}, 1.14};
constexpr Term kDarkNoiseTerm{kDarkNoise, &BodyNoiseRow::darkNoise, &NoiseData::darkNoise,
                              1.5,        {1.16, 1, 1.06},          2};
constexpr Term kPrnuTerm{kPrnu, &BodyNoiseRow::prnu, &NoiseData::prnu, 0, {1.41, 1, 1.43}, 1};

constexpr float kTypicalPrnu = 5.7e-5F;

/// By how much a term differs where a rule only says that it does: the first for which the measurements
/// leave room.
constexpr double kSteps[] = {1.02, 1.002, 1.0002};

/// The nearest rows on either side that know a figure, or the one twice when the other side has none.
std::optional<std::pair<std::size_t, std::size_t>> FindNeighbours(std::span<const double> known,
                                                                  std::size_t row)
{
    std::optional<std::size_t> low;
    std::optional<std::size_t> high;
    for (std::size_t i = 0; i < known.size() && !high; ++i)
    {
        if (known[i] == 0) continue;
        if (i <= row) low = i;
        if (i >= row) high = i;
    }
    if (!low && !high) return std::nullopt;
    return std::pair(low ? *low : *high, high ? *high : *low);
}

/// Noise grows with a power of the gain, so that is how it runs between two rows, and beyond them with the
/// given power. None when no row is known.
std::optional<double> Interpolate(std::span<const double> known, const Figures& gains, std::size_t row,
                                  double growth)
{
    const auto neighbours = FindNeighbours(known, row);
    if (!neighbours) return std::nullopt;
    const auto [low, high] = *neighbours;
    if (gains[low] != gains[high])
        growth = std::log(known[high] / known[low]) / std::log(gains[high] / gains[low]);
    return known[low] * std::pow(gains[row] / gains[low], growth);
}

/// Fills the lists of one entry. The figures of a term stand in one vector, colour after colour.
class NoiseFiller
{
public:
    explicit NoiseFiller(const BodyNoise& noise) : noise_(noise), listed_(ListSpeeds(noise))
    {
        // Shared rows may have speeds that this body lacks; they still tell of their neighbours.
        std::vector<std::uint32_t> speeds = listed_;
        for (const BodyNoiseRow& row : noise.green)
            if (std::ranges::count(speeds, row.iso) == 0) speeds.push_back(row.iso);
        std::ranges::sort(speeds);
        speeds_.assign(speeds.begin(), speeds.end());
        BorrowLists();
        ChooseColors();
        FindGains();
    }

    std::optional<RawNoiseTable::mapped_type> Fill() const
    {
        const auto slopes = FillTerm(kSlopeTerm);
        const auto darkNoises = FillTerm(kDarkNoiseTerm);
        if (!slopes || !darkNoises) return std::nullopt;
        const Figures prnus = FillPrnu();

        RawNoiseTable::mapped_type lists;
        for (const std::size_t color : colors_)
            for (const std::uint32_t iso : listed_)
            {
                const std::size_t i = At(color, FindRow(iso));
                lists[color].push_back({iso,
                                        {.prnu = static_cast<float>(prnus[i]),
                                         .slope = static_cast<float>((*slopes)[i]),
                                         .darkNoise = static_cast<float>((*darkNoises)[i])}});
            }
        if (lists[kB].empty()) lists[kB] = lists[kR];
        return lists;
    }

private:
    std::size_t At(std::size_t color, std::size_t row) const { return color * speeds_.size() + row; }
    std::size_t FindRow(std::uint32_t iso) const { return std::ranges::find(speeds_, iso) - speeds_.begin(); }

    std::span<const double> GetColor(const Figures& figures, std::size_t color) const
    {
        return std::span(figures).subspan(At(color, 0), speeds_.size());
    }

    std::span<const BodyNoiseRow> GetRows(std::size_t color) const
    {
        return color == kR ? noise_.red : color == kG ? noise_.green : noise_.blue;
    }

    void BorrowLists()
    {
        for (const NoiseRule& rule : noise_.rules)
        {
            const BodyType body = rule.relation.body;
            if (rule.relation.kind != Relation::kTimesBody || borrowed_.contains(body)) continue;
            const RawNoiseTable table = BuildRawNoiseTableForBody(body);
            borrowed_[body] = table.size() == 1 ? table.begin()->second : table.at(noise_.mode);
        }
    }

    void ChooseColors()
    {
        bool hasRed = !GetRows(kR).empty();
        bool hasBlue = !GetRows(kB).empty();
        for (const NoiseRule& rule : noise_.rules)
        {
            const Relation::Kind kind = rule.relation.kind;
            hasRed |=
                kind == Relation::kTimesGreen || kind == Relation::kOverGreen || kind == Relation::kOwnRed;
            hasBlue |= kind == Relation::kOwnBlue;
            if (kind != Relation::kTimesBody || rule.colors == kGreen) continue;
            const auto& lists = borrowed_.at(rule.relation.body);
            hasRed |= !lists[kR].empty();
            hasBlue |= !std::ranges::equal(lists[kR], lists[kB], [](const auto& red, const auto& blue) {
                return red.noise.slope == blue.noise.slope && red.noise.darkNoise == blue.noise.darkNoise &&
                       red.noise.prnu == blue.noise.prnu;
            });
        }
        colors_ = {kG};
        if (hasRed || hasBlue) colors_.push_back(kR);
        if (hasBlue) colors_.push_back(kB);
    }

    /// Calls visit(relation, color, row) wherever a rule speaks of a term.
    void ForEachRule(const Term& term, auto visit) const
    {
        for (const NoiseRule& rule : noise_.rules)
            for (const std::size_t color : colors_)
            {
                if (!(rule.terms & term.name) || !(rule.colors & 1U << color)) continue;
                for (std::size_t row = rule.relation.rowsBack; row < speeds_.size(); ++row)
                {
                    const auto hasRow = [&](const IsoRange& range) {
                        return range.first <= speeds_[row] && speeds_[row] <= range.last;
                    };
                    if (rule.speeds.size() == 0 || std::ranges::any_of(rule.speeds, hasRow))
                        visit(rule.relation, color, row);
                }
            }
    }

    /// Measured or borrowed figures; 0 where there is none.
    Figures GetGiven(const Term& term) const
    {
        Figures given(At(3, 0));
        for (const std::size_t color : colors_)
            for (const BodyNoiseRow& row : GetRows(color))
                if (const std::size_t i = FindRow(row.iso); i < speeds_.size())
                    given[At(color, i)] = row.*term.measured;
        ForEachRule(term, [&](const Relation& relation, std::size_t color, std::size_t row) {
            if (relation.kind != Relation::kTimesBody || given[At(color, row)] != 0) return;
            const auto& lists = borrowed_.at(relation.body);
            const auto distance = [&](const ISONoiseCoeff& other) {
                return std::abs(other.iso - speeds_[row]);
            };
            const float figure =
                std::ranges::min(lists[lists[color].empty() ? kG : color], {}, distance).noise.*term.filled;
            given[At(color, row)] = figure != 0 ? figure * relation.factor : kNoPrnu;
        });
        return given;
    }

    void FindGains()
    {
        gains_ = speeds_;
        const Figures given = GetGiven(kSlopeTerm);
        const auto slopes = GetColor(given, kG);
        ForEachRule(kSlopeTerm, [&](const Relation& relation, std::size_t color, std::size_t row) {
            if (relation.kind == Relation::kLeastGain) gains_[row] = std::max(gains_[row], relation.factor);
            if (relation.kind != Relation::kLowerGain || color != kG) return;
            const auto before = FindNeighbours(slopes, row - 1);
            if (!before) return;
            const std::size_t low = before->first;
            const std::size_t high = FindNeighbours(slopes, row)->second;
            const double drop = slopes[high] / slopes[low] * gains_[low] / gains_[high];
            for (double& gain : std::span(gains_).subspan(row))
                gain *= std::min(drop, 1.0);
        });
    }

    std::optional<Figures> FillTerm(const Term& term) const
    {
        for (const double step : kSteps)
        {
            const Inequalities conditions = ListConditions(term, step);
            if (auto figures = conditions.Solve(Estimate(term, conditions.FindSettled()))) return figures;
        }
        return std::nullopt;
    }

    Inequalities ListConditions(const Term& term, double step) const
    {
        Figures given = GetGiven(term);
        const std::size_t one = given.size();  // a bound is a multiple of this figure
        given.push_back(1);
        Inequalities conditions(given);
        std::vector<bool> hasStep(one);
        std::vector<bool> followsGreen(one);
        ForEachRule(term, [&](const Relation& relation, std::size_t color, std::size_t row) {
            const std::size_t i = At(color, row);
            if (relation.rowsBack == 1) hasStep[i] = true;
            switch (relation.kind)
            {
                case Relation::kBelowEarlier:
                case Relation::kLowerGain: return conditions.AddAtLeast(i - relation.rowsBack, i, step);
                case Relation::kTimesEarlier:
                    return conditions.AddEqual(i, i - relation.rowsBack, relation.factor);
                case Relation::kTimesGreen:
                    if (color == kG) return;
                    followsGreen[i] = true;
                    return conditions.AddEqual(i, At(kG, row), relation.factor, relation.offset);
                case Relation::kOverGreen:
                    if (color == kG) return;
                    return conditions.AddAtLeast(i, At(kG, row), step);
                case Relation::kLowerBound: return conditions.AddAtLeast(i, one, relation.factor);
                case Relation::kWhole: return conditions.MakeWhole(i);
                case Relation::kLeastGain:
                case Relation::kTimesBody:
                case Relation::kOwnRed:
                case Relation::kOwnBlue: return;
            }
        });
        // Everywhere else a term rises, unless both rows are given or tied to green.
        for (const std::size_t color : colors_)
            for (std::size_t i = At(color, 1); i < At(color + 1, 0); ++i)
                if (!hasStep[i] && !(given[i] != 0 && given[i - 1] != 0) &&
                    !(followsGreen[i] && followsGreen[i - 1]))
                    conditions.AddAtLeast(i, i - 1, step);
        return conditions;
    }

    /// Runs through the settled figures, without regard yet to most rules.
    Figures Estimate(const Term& term, const Figures& settled) const
    {
        Figures figures = settled;
        for (std::size_t row = 0; row < speeds_.size(); ++row)
        {
            const auto known = Interpolate(GetColor(settled, kG), gains_, row, term.growth);
            figures[At(kG, row)] = known ? *known : EstimateFromSensor(term, row);
        }
        // Before red and blue follow, or all three would end up on the bound.
        ForEachRule(term, [&](const Relation& relation, std::size_t color, std::size_t row) {
            if (relation.kind == Relation::kLowerBound && color == kG)
                figures[At(kG, row)] = std::max(figures[At(kG, row)], relation.factor);
        });
        for (const std::size_t color : colors_)
            if (color != kG) EstimateFromGreen(term, settled, color, figures);

        // Rows repeat where the gain has stopped growing, so the first of them tells.
        ForEachRule(term, [&](const Relation& relation, std::size_t color, std::size_t row) {
            if (relation.kind != Relation::kTimesEarlier) return;
            figures[At(color, row)] = figures[At(color, row - relation.rowsBack)] * relation.factor;
        });
        return figures;
    }

    double EstimateFromSensor(const Term& term, std::size_t row) const
    {
        const BodyNoiseRow typical = EstimateNoise(*noise_.bodies.begin(), listed_.back());
        return typical.*term.measured * std::pow(gains_[row] / typical.iso, term.growth);
    }

    /// Red and blue keep the ratio to green that they have where they are known and not tied to it.
    void EstimateFromGreen(const Term& term, const Figures& settled, std::size_t color,
                           Figures& figures) const
    {
        const auto green = GetColor(figures, kG);
        Figures ratios(green.size());
        Figures tied(green.size());
        Figures typical(green.size(), term.ofGreen[color]);
        for (std::size_t row = 0; row < green.size(); ++row)
            ratios[row] = settled[At(color, row)] / green[row];
        ForEachRule(term, [&](const Relation& relation, std::size_t ruled, std::size_t row) {
            if (ruled != color) return;
            if (relation.kind == Relation::kOverGreen) typical[row] *= term.aboveGreen / term.ofGreen[kR];
            if (relation.kind != Relation::kTimesGreen) return;
            tied[row] = green[row] * relation.factor + relation.offset;
            ratios[row] = 0;
        });
        for (std::size_t row = 0; row < green.size(); ++row)
            figures[At(color, row)] =
                tied[row] != 0 ? tied[row]
                               : green[row] * Interpolate(ratios, speeds_, row, 0).value_or(typical[row]);
    }

    /// There is none beyond the rows that have one, nor next to kNoPrnu.
    Figures FillPrnu() const
    {
        const Figures given = GetGiven(kPrnuTerm);
        Figures measured = given;
        std::ranges::replace_if(
            measured, [](double prnu) { return prnu < 0; }, 0);
        Figures prnus(given.size());
        for (const std::size_t color : colors_)
        {
            const bool followsGreen = color != kG && GetRows(color).empty();
            const auto marks = GetColor(given, color);
            const double ofGreen = colors_.size() == 3 ? kPrnuTerm.ofGreen[color] : 1;
            for (std::size_t row = 0; row < speeds_.size(); ++row)
            {
                double& prnu = prnus[At(color, row)];
                const auto run = FindNeighbours(marks, row);
                if (!run && followsGreen) prnu = prnus[At(kG, row)] * ofGreen;
                if (!run || run->first > row || run->second < row) continue;
                if (marks[run->first] == kNoPrnu || marks[run->second] == kNoPrnu) continue;
                const double green =
                    Interpolate(GetColor(measured, kG), speeds_, row, 0).value_or(kTypicalPrnu);
                prnu = Interpolate(GetColor(measured, color), speeds_, row, 0).value_or(green * ofGreen);
            }
        }
        ForEachRule(kPrnuTerm, [&](const Relation& relation, std::size_t color, std::size_t row) {
            if (relation.kind == Relation::kTimesGreen) prnus[At(color, row)] = prnus[At(kG, row)];
        });
        return prnus;
    }

    const BodyNoise& noise_;
    std::vector<std::uint32_t> listed_;
    Figures speeds_;
    Figures gains_;                    ///< the speeds, but for BaseSpeed and kGainDrops
    std::vector<std::size_t> colors_;  ///< those with a list of their own, green first
    std::map<BodyType, RawNoiseTable::mapped_type> borrowed_;
};

}  // namespace

std::optional<RawNoiseTable::mapped_type> FillNoise(const BodyNoise& noise)
{
    return NoiseFiller(noise).Fill();
}
