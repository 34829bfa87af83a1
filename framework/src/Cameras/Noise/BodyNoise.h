#pragma once

#include <Vyk/Metadata/Query/BodyTypes.h>

#include <cstdint>
#include <initializer_list>
#include <span>

/// Measured figures, which are used as they stand. A term of 0 is not known at this speed.
struct BodyNoiseRow
{
    std::uint32_t iso;
    float slope;
    float darkNoise;
    float prnu = 0;
};

/// Known to be 0, although the speeds on either side have one.
inline constexpr float kNoPrnu = -1;

/// Known not to be 0. It is taken from the nearest row that has one, else from green or from most sensors.
inline constexpr float kSomePrnu = -2;

/// For the ends of a run of speeds where a sensor is known to respond unevenly, but not by how much.
constexpr BodyNoiseRow TypicalPrnu(std::uint32_t iso) { return {iso, 0, 0, kSomePrnu}; }

/// One speed, or those from the first to the last in steps of some thirds of a stop. So in a list of them
/// {100, 400} are two speeds and {{100, 400}} are seven.
struct IsoRange
{
    constexpr IsoRange(std::uint32_t from, std::uint32_t to = 0, int step = 1)
        : first(from), last(to != 0 ? to : from), thirds(step)
    {
    }

    std::uint32_t first;
    std::uint32_t last;
    int thirds;
};

inline constexpr int kWholeStops = 3;

namespace NoiseRules
{

enum Terms : unsigned
{
    kSlope = 1,
    kDarkNoise = 2,
    kBothTerms = kSlope | kDarkNoise,
    kPrnu = 4,  ///< only for kAsGreen and As
    kAllTerms = kBothTerms | kPrnu
};

enum Colors : unsigned
{
    kRed = 1,
    kGreen = 2,
    kBlue = 4,
    kRedAndBlue = kRed | kBlue,
    kAllColors = kRedAndBlue | kGreen
};

/// Made by the functions and constants below, which tell what each kind means.
struct Relation
{
    enum Kind
    {
        kBelowEarlier,
        kTimesEarlier,
        kLowerGain,
        kLeastGain,
        kTimesGreen,
        kOverGreen,
        kTimesBody,
        kLowerBound,
        kWhole,
        kOwnRed,
        kOwnBlue
    };

    Kind kind;
    double factor = 1;  ///< or the bound
    double offset = 0;
    unsigned rowsBack = 0;
    BodyType body = UnknownOrUndefined;
};

// Along a list. Where no rule names the row before, a term rises from it.
constexpr Relation BelowEarlier(unsigned rows) { return {.kind = Relation::kBelowEarlier, .rowsBack = rows}; }
constexpr Relation TimesEarlier(double factor, unsigned rows)
{
    return {.kind = Relation::kTimesEarlier, .factor = factor, .rowsBack = rows};
}
inline constexpr Relation kFalls = BelowEarlier(1);
inline constexpr Relation kRepeats = TimesEarlier(1, 1);
/// Falls, as the camera lowers its gain by all that the measured slopes on either side lag behind the speed.
inline constexpr Relation kGainDrops{.kind = Relation::kLowerGain, .rowsBack = 1};
/// Lower speeds are only longer exposures at the gain of this one. It shows in a first slope that is about
/// twice as high as the last one lets expect.
constexpr Relation BaseSpeed(double iso) { return {Relation::kLeastGain, iso}; }

// Red and blue against green. Each of these gives the body three lists.
constexpr Relation TimesGreen(double factor, double plus = 0)
{
    return {Relation::kTimesGreen, factor, plus};
}
inline constexpr Relation kAsGreen = TimesGreen(1);
/// As in the top rows of many bodies, where dark noise is about twice that of green.
inline constexpr Relation kAboveGreen{Relation::kOverGreen};
/// Red and blue are alike, and differ from green where no other rule ties them.
inline constexpr Relation kTwoLists{Relation::kOwnRed};
/// Blue differs from red, and both from green where no other rule ties them.
inline constexpr Relation kThreeLists{Relation::kOwnBlue};

/// The figures of another body at its nearest speed, where none were measured. Its lists of red and blue
/// come with them.
constexpr Relation As(BodyType body, double factor = 1)
{
    return {.kind = Relation::kTimesBody, .factor = factor, .body = body};
}

/// Known to have figures of its own, although nothing that the estimates go by tells it from that body.
constexpr Relation Unlike(BodyType body) { return As(body, 1.02); }

// Figures by themselves.
constexpr Relation AtLeast(float value) { return {Relation::kLowerBound, value}; }
inline constexpr Relation kWholeNumbers{Relation::kWhole};

}  // namespace NoiseRules

/// What is known of figures that were not measured. Estimates move until they meet it.
struct NoiseRule
{
    NoiseRules::Relation relation;
    unsigned terms = NoiseRules::kBothTerms;
    std::initializer_list<IsoRange> speeds = {};  ///< a range is all the rows within it; none is every row
    unsigned colors = NoiseRules::kAllColors;
};

/// What is known of the noise of some bodies in a sensor mode. Unless rows or rules tell them apart, green
/// serves for red, and red for blue. A list of its own without rows has the prnu of green.
struct BodyNoise
{
    std::initializer_list<BodyType> bodies;
    const char* mode;
    std::initializer_list<IsoRange> speeds;  ///< empty when green has a row for every speed
    std::initializer_list<BodyNoiseRow> green = {};
    std::initializer_list<NoiseRule> rules = {};
    std::initializer_list<BodyNoiseRow> red = {};
    std::initializer_list<BodyNoiseRow> blue = {};
};

/// Bodies with rows, their own or borrowed ones, for at least their lowest and their highest speed.
std::span<const BodyNoise> GetMeasuredNoise();

/// The others. A term that no row has follows from the sensor of the first of the bodies.
std::span<const BodyNoise> GetEstimatedNoise();
