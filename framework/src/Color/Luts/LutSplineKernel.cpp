/*
 * Turns control points into one float per table level. Two points give a straight line; more give
 * Catmull-Rom segments in which x and y are separate cubics of one parameter. For each level the x
 * cubic is solved for that parameter, which then goes into the y cubic. A gamma bend is added
 * last, and the levels outside the points take the first or last y. Callers must check the points
 * beforehand, since they index the table directly.
 */
#include "Color/Luts/LutSplineKernel.h"

#include <algorithm>
#include <cmath>

namespace Vyk
{

namespace
{

struct Cubic
{
    float a, b, c, d;

    float operator()(float t) const { return ((a * t + b) * t + c) * t + d; }
};

/// The Catmull-Rom segment from point i to the next, with one neighbour on each side.
Cubic MakeSegment(const int* points, unsigned previous, unsigned i, unsigned next)
{
    const auto p0 = static_cast<float>(points[previous]), p1 = static_cast<float>(points[i]);
    const auto p2 = static_cast<float>(points[i + 1]), p3 = static_cast<float>(points[next]);
    return {((1.5f * p1 - 0.5f * p0) - 1.5f * p2) + 0.5f * p3, ((p0 - 2.5f * p1) + 2.0f * p2) - 0.5f * p3,
            static_cast<float>(points[i + 1] - points[previous]) * 0.5f, p1};
}

/// The parameter from 0 to 1 at which the cubic comes near the target.
float SolveCubicForValue(const Cubic& cubic, float target, float tolerance)
{
    float low = 0.0f, high = 0.0f, atLow = 0.0f, atHigh = 0.0f;
    // Walks from 0 in equal steps until the cubic's values at both ends of a step enclose the
    // target, whether it rises or falls there. On failure high returns to 0, so the next, finer
    // walk starts afresh.
    const auto findInterval = [&](float step) {
        do
        {
            low = high;
            high = low + step;
            atLow = cubic(low);
            atHigh = cubic(high);
            if ((atLow >= target && target >= atHigh) || (target >= atLow && atHigh >= target)) return true;
        } while (high < 1.0f);
        high = 0.0f;
        return false;
    };
    for (float step = 0.1f; !findInterval(step); step *= 0.5f)
        if (step < 1e-4f) return 1.0f;  // rounding keeps the segment from reaching the target at its end

    for (int attempt = 0;; ++attempt)
    {
        // The tolerance doubles every ten attempts and the 50th result is taken as it is, so the
        // loop ends even where convergence is slow.
        if (attempt != 0 && attempt % 10 == 0) tolerance *= 2.0f;
        // Where the chord between both ends crosses the target: values 10 and 20 at 0.2 and 0.3
        // give 0.24 for target 14.
        const float t = (target - atLow) / ((atHigh - atLow) / (high - low)) + low;
        const float reached = cubic(t), error = reached - target;
        if (std::abs(error) <= tolerance || attempt == 49) return t;
        // The new point replaces the end on its own side of the target, so the two ends keep
        // enclosing it.
        const bool isLow = (error < 0.0f) == (atLow < target);
        (isLow ? low : high) = t;
        (isLow ? atLow : atHigh) = reached;
    }
}

}  // namespace

std::vector<float> ComputeSpline(const int* x, const int* y, unsigned count, float gamma, unsigned size)
{
    const unsigned last = count - 1;
    const auto firstX = static_cast<float>(x[0]), rise = static_cast<float>(y[last] - y[0]);
    const float inverseRange = 1.0f / static_cast<float>(x[last] - x[0]);
    const float slope = rise * inverseRange;
    const bool bent = std::abs(gamma - 1.0f) >= 0.01f;
    // Adds the difference between a gamma curve and the straight line through the first and the last point.
    const auto bend = [&](float value, float level) {
        if (!bent) return value;
        const float offset = level - firstX;
        // For points (0, 0) and (100, 100) and gamma 2, level 25 gives 0.5 * 100 + 25 - 25 = 50.
        // At both end points the correction is zero, so they stay in place.
        return (std::pow(offset * inverseRange, 1.0f / gamma) * rise + value) - offset * slope;
    };

    std::vector<float> curve(size);
    std::fill_n(curve.begin(), x[0] + 1, static_cast<float>(y[0]));
    if (count == 2)
        for (int level = x[0]; level <= x[1]; ++level)
        {
            const auto position = static_cast<float>(level);
            curve[level] = bend((position - firstX) * slope + static_cast<float>(y[0]), position);
        }
    for (unsigned i = 0; count > 2 && i < last; ++i)
    {
        const unsigned previous = i == 0 ? 0 : i - 1, next = std::min(i + 2, last);
        const Cubic segmentX = MakeSegment(x, previous, i, next),
                    segmentY = MakeSegment(y, previous, i, next);
        // Two points at the same x still get one pass, for that single level.
        for (int level = x[i]; level < std::max(x[i + 1], x[i] + 1); ++level)
        {
            const auto position = static_cast<float>(level);
            const float value = bend(segmentY(SolveCubicForValue(segmentX, position, 0.1f)), position);
            // Points that share a level leave the largest value there. As the table starts at
            // zero, an undershoot below zero is cut off too.
            curve[level] = curve[level] > value ? curve[level] : value;
        }
    }
    std::fill(curve.begin() + x[last], curve.end(), static_cast<float>(y[last]));
    return curve;
}

}  // namespace Vyk
