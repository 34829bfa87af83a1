/*
 * Turns histograms of 256 levels into the bounds, levels and widths from which a noise curve is
 * drawn. ComputeLevelBounds cuts the brightness range into bands, MeanLevel finds the brightness
 * that stands for a range, and HalfMaximumWidth reads a noise value from gradient counts.
 * InterpolateNoiseCurve then joins these pairs into one value per level. The functions share no
 * state and work on spans owned by the caller.
 */
#include "Correction/Agent/NoiseLevels.h"

#include <algorithm>
#include <numeric>

namespace
{

constexpr int kLastLevel = kLevelCount - 1;

struct Run
{
    int last;  ///< the level that was added last
    std::int64_t sum;
};

Run AddUpwards(LevelCounts histogram, int first, std::int64_t target)
{
    Run run{first - 1, 0};
    while (run.sum < target && run.last < kLastLevel)
        run.sum += histogram[++run.last];
    // A target of 0 adds nothing and leaves last at first - 1, which is -1 for first = 0; the
    // result must still be a valid level.
    run.last = std::max(run.last, 0);
    return run;
}

/// Leaves level 0 to the dark tail.
Run AddDownwards(LevelCounts histogram, std::int64_t target)
{
    Run run{kLevelCount, 0};
    while (run.sum < target && run.last > 1)
        run.sum += histogram[--run.last];
    run.last = std::min(run.last, kLastLevel);
    return run;
}

std::int64_t Sum(LevelCounts histogram, int first, int count)
{
    return std::accumulate(histogram.begin() + first, histogram.begin() + first + count, std::int64_t{0});
}

}  // namespace

bool ComputeLevelBounds(LevelCounts histogram, std::int64_t pixelCount, int tailPercent, int margin,
                        std::span<unsigned int> bounds)
{
    const auto pixels = static_cast<double>(pixelCount);
    // Rounds to the nearest pixel count: 2 % of 1000 pixels is 2000 * 0.01 + 0.5 = 20.5, cut to
    // 20. The clamp keeps odd percentages between nothing and the whole image.
    const auto tailSize = static_cast<std::int64_t>(
        std::clamp(static_cast<float>(pixels * tailPercent) * 0.01 + 0.5, 0.0, pixels));
    Run dark = AddUpwards(histogram, 0, tailSize);
    if (margin > 0 && dark.last < kLastLevel - margin)
        dark = {dark.last + margin, dark.sum + Sum(histogram, dark.last, margin)};
    Run bright = AddDownwards(histogram, tailSize);
    if (margin > 0 && margin < bright.last)
        bright = {bright.last - margin, bright.sum + Sum(histogram, bright.last - margin + 1, margin)};

    const std::size_t brightBound = bounds.size() - 2;
    bounds.front() = 0;
    bounds[1] = dark.last;
    bounds[brightBound] = bright.last;
    bounds.back() = kLevelCount;

    const std::int64_t inTails = dark.sum + bright.sum;
    const auto levels = static_cast<std::int64_t>(bounds.size() - 3) / 2;
    const std::int64_t perLevel = (pixelCount - inTails) / levels;
    // A share of 0 could not move the bounds forward, so too few pixels fail as well as too large
    // tails.
    if (static_cast<double>(inTails) > 0.8 * pixels || perLevel <= 0) return false;

    // Limits and centres take turns, and each lies one share of the pixels behind the last of its kind.
    const auto after = [&](unsigned int bound, std::int64_t share) {
        return AddUpwards(histogram, static_cast<int>(bound) + 1, share).last;
    };
    // The first centre lies half a share behind the dark bound. With 7 bounds and 800 pixels
    // between the tails there are 2 levels of 400: bounds[2] lies 200 pixels behind bounds[1],
    // bounds[3] lies 400 behind bounds[1], and bounds[4] lies 400 behind bounds[2].
    bounds[2] = after(bounds[1], (pixelCount - inTails) / (2 * levels));
    for (std::size_t k = 3; k < brightBound; ++k)
        bounds[k] = after(bounds[k - 2], perLevel);
    return true;
}

unsigned int MeanLevel(LevelCounts histogram, unsigned int begin, unsigned int end)
{
    std::uint64_t weighted = 0;
    std::uint64_t count = 0;
    // The sums need 64 bits, since a level times its count can exceed 32 bits.
    for (std::uint64_t level = begin; level < end; ++level)
    {
        weighted += level * histogram[level];
        count += histogram[level];
    }
    return count == 0 ? 0 : static_cast<unsigned int>(weighted / count);
}

float HalfMaximumWidth(LevelCounts gradients)
{
    const unsigned int peak = std::ranges::max(gradients);
    // This also catches a histogram without counts. Past this point the peak lies at level 1 or
    // higher, so the search below ends inside the array.
    if (gradients[0] == peak) return 0.0f;
    const unsigned int half = peak / 2;
    if (gradients[1] >= half) return 1.0f;
    int below = 1;
    while (gradients[below + 1] < half)
        ++below;
    // The count at below is under half and the next one is not, so the divisor is positive. Counts
    // 10, 20, 60, 100 have half = 50 and give 1 + (50 - 20) / (60 - 20) = 1.75.
    return static_cast<float>(below) + static_cast<float>(half - gradients[below]) /
                                           static_cast<float>(gradients[below + 1] - gradients[below]);
}

void InterpolateNoiseCurve(std::span<const unsigned int> levels, std::span<const float> noise,
                           std::span<float, kLevelCount> curve)
{
    std::ranges::fill(curve.first(levels.front() + 1), noise.front());
    std::ranges::fill(curve.subspan(levels.back()), noise.back());
    for (std::size_t k = 1; k < levels.size(); ++k)
    {
        // Windows can share a level, and one without pixels reports level 0; skipping these pairs
        // avoids a division by zero.
        if (levels[k] <= levels[k - 1]) continue;
        const auto x0 = static_cast<float>(levels[k - 1]);
        const auto x1 = static_cast<float>(levels[k]);
        const float reciprocal = 1.0f / (x1 - x0);
        const float slope = (noise[k] - noise[k - 1]) * reciprocal;
        const float offset = (x1 * noise[k - 1] - x0 * noise[k]) * reciprocal;
        // Levels 10 and 20 with noise 1 and 3 give slope 0.2 and offset -1, so level 15 gets 2.
        for (unsigned int level = levels[k - 1] + 1; level <= levels[k]; ++level)
            curve[level] = static_cast<float>(level) * slope + offset;
    }
}
