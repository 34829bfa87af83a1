#pragma once

#include <Vyk/Metadata/Query/BodyTypes.h>

#include <cstdint>
#include <initializer_list>
#include <span>

/// A term of 0 is not known at this speed. Where a camera lowers its gain at high speeds, the rows around
/// that step are estimates.
struct BodyNoiseRow
{
    std::uint32_t iso;
    float slope;
    float darkNoise;
    float prnu = 0;
};

/// Known to be 0, although the speeds on either side have one.
inline constexpr float kNoPrnu = -1;

/// One speed, or those from the first to the last in steps of some thirds of a stop.
struct IsoRange
{
    std::uint32_t first;
    std::uint32_t last = 0;
    int thirds = 1;
};

inline constexpr int kWholeStops = 3;

/// What is known of the noise of some bodies in a sensor mode. Red without rows has those of green, blue
/// those of red.
struct BodyNoise
{
    std::initializer_list<BodyType> bodies;
    const char* mode;
    std::initializer_list<IsoRange> speeds;  ///< empty when green has a row for every speed
    std::initializer_list<BodyNoiseRow> green = {};
    std::initializer_list<BodyNoiseRow> red = {};
    std::initializer_list<BodyNoiseRow> blue = {};
};

/// Bodies with rows for at least their lowest and their highest speed.
std::span<const BodyNoise> GetMeasuredNoise();

/// The others. A term that no row has follows from the sensor of the first of the bodies.
std::span<const BodyNoise> GetEstimatedNoise();
