#pragma once

#include <Vyk/Metadata/Query/BodyTypes.h>

#include <cstdint>
#include <initializer_list>
#include <span>

/// A term of 0 is not known at this speed. Where a camera lowers its gain at high speeds, the rows around
/// that step are estimates.
struct MeasuredNoiseRow
{
    std::uint32_t iso;
    float slope;
    float darkNoise;
    float prnu = 0;
};

/// One speed, or those from the first to the last in steps of some thirds of a stop.
struct IsoRange
{
    std::uint32_t first;
    std::uint32_t last = 0;
    int thirds = 1;
};

/// The noise of some bodies in a sensor mode. Red without rows has those of green, blue those of red.
struct MeasuredNoise
{
    std::initializer_list<BodyType> bodies;
    const char* mode;
    std::initializer_list<IsoRange> speeds;  ///< empty when every speed was measured
    std::initializer_list<MeasuredNoiseRow> green;
    std::initializer_list<MeasuredNoiseRow> red = {};
    std::initializer_list<MeasuredNoiseRow> blue = {};
};

std::span<const MeasuredNoise> GetMeasuredNoise();
