/*
 * Places stamps at even steps along a path of straight lines and keeps those inside a circle. It
 * walks the path line by line and carries the distance to the next stamp over each corner, so the
 * spacing doesn't restart there. For each line it works out which stamp numbers fall inside the
 * circle, without visiting the ones outside. GetBrushSamplingPoints runs the same search with an
 * endless circle, which keeps every stamp.
 */
#include "Core/Masks/BrushSamples.h"

#include <Vyk/Core/Masks/BrushStamp.h>

#include "Foundation/Errors/Checks.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Vyk
{

namespace
{

/// A thin brush on a long path would have billions of stamps. In a mask, a few for each pixel look the same.
double GetFinestStep(const std::vector<Point2D_T<float>>& path, const Circle& circle)
{
    constexpr double kCoarsest = 1.0 / 4;
    // Without a real circle the lower limit is tiny, but still above 0 because the step is used as
    // a divisor.
    const double finest = std::isfinite(circle.radius) ? 1.0 / 64 : std::numeric_limits<float>::min();
    double length = 0;
    for (std::size_t i = 1; i < path.size(); ++i)
        length += std::min(std::hypot(static_cast<double>(path[i].x) - path[i - 1].x,
                                      static_cast<double>(path[i].y) - path[i - 1].y),
                           circle.radius);
    // Divides the length by 2^22 and keeps the result within the limits. For a finite circle, a
    // length of 65536 gives 1/64 and one of 1048576 gives 1/4.
    return std::clamp(std::ldexp(length, -22), finest, kCoarsest);
}

}  // namespace

// On entry, residual is the distance from the start of the path to the first stamp; on success it
// is the distance from the end to the next one, so a following path can carry on. An empty path
// succeeds and leaves it unchanged.
bool FindBrushSamples(const std::vector<Point2D_T<float>>& path, float radius, float feather,
                      const Circle& circle, float& residual, std::vector<std::vector<Point2D_T<float>>>& runs)
{
    VYK_REQUIRE(false, radius > 0);
    runs.clear();
    if (path.empty()) return true;
    float spacing = 0;
    if (!ComputeSpacingForBrushStamping(radius, feather, spacing))
        return FailFmt("{}: failed to compute the spacing between two consecutves stamps.", VYK_FUNCTION);
    // A single point gets its stamp whatever the residual or the circle.
    if (path.size() == 1)
    {
        runs = {path};
        residual = spacing;
        return true;
    }

    const double step = std::min<double>(std::max<double>(spacing, GetFinestStep(path, circle)),
                                         std::numeric_limits<float>::max());
    // True while the latest stamp found was also kept, so that the next line may add to the same
    // run.
    bool isRunOpen = false;
    double distance = std::max(0.0f, residual);
    for (std::size_t i = 1; i < path.size(); ++i)
    {
        const Point2D_T<double> start(path[i - 1].x, path[i - 1].y);
        const double dx = path[i].x - start.x, dy = path[i].y - start.y, length = std::hypot(dx, dy);
        if (!std::isfinite(length)) return FailFmt("{}: the path has no finite length.", VYK_FUNCTION);
        // Counts the stamps on this line. A length of 10, a distance of 1 and a step of 4 give
        // floor(2.25) + 1 = 3, at 1, 5 and 9, and leave 1 + 12 - 10 = 3 for the next line.
        const double count = std::floor((length - distance) / step) + 1;
        if (count <= 0)
        {
            distance -= length;
            continue;
        }

        // The stamps from where the line enters the circle to where it leaves it.
        const double x = length > 0 ? dx / length : 0, y = length > 0 ? dy / length : 0;
        const double toCenterX = circle.center.x - start.x, toCenterY = circle.center.y - start.y;
        const double middle = toCenterX * x + toCenterY * y, aside = toCenterX * y - toCenterY * x;
        // Half the part of the line inside the circle. The limit of 0 avoids the root of a
        // negative number when the line misses the circle.
        const double reach = std::sqrt(std::max(0.0, circle.radius * circle.radius - aside * aside));
        // In the example above, a middle of 6 and a reach of 2 give first = ceil(0.75) = 1 and end
        // = floor(1.75) + 1 = 2, which keeps the stamp at 5.
        const double first = std::clamp(std::ceil((middle - reach - distance) / step), 0.0, count);
        const double end = std::clamp(std::floor((middle + reach - distance) / step) + 1, first, count);
        if (first < end && (first > 0 || !isRunOpen)) runs.emplace_back();
        for (int stamp = 0; stamp < end - first; ++stamp)
        {
            // Worked out from the stamp's number, so rounding errors don't add up along the line.
            const double position = distance + (first + stamp) * step;
            runs.back().push_back(
                {static_cast<float>(start.x + position * x), static_cast<float>(start.y + position * y)});
        }
        isRunOpen = first < end && end == count;
        distance = std::clamp(distance + count * step - length, 0.0, step);
    }
    residual = static_cast<float>(distance);
    return true;
}

bool GetBrushSamplingPoints(const std::vector<Point2D_T<float>>& path, float radius, float feather,
                            float& residual, std::vector<Point2D_T<float>>& samples)
{
    const Circle everywhere{{}, std::numeric_limits<double>::infinity()};
    std::vector<std::vector<Point2D_T<float>>> runs;
    samples.clear();
    if (!FindBrushSamples(path, radius, feather, everywhere, residual, runs)) return false;
    // With an endless circle no stamp is skipped, so there is at most one run and the first holds
    // them all.
    if (!runs.empty()) samples = std::move(runs.front());
    return true;
}

}  // namespace Vyk
