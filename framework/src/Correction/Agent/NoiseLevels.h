#pragma once

#include <cstdint>
#include <span>

// The arithmetic of the noise measurement on histograms.

inline constexpr int kLevelCount = 256;
using LevelCounts = std::span<const unsigned int, kLevelCount>;

/// Cuts both tails off and splits the rest into bands with equally many pixels. There is an odd number of
/// bounds, at least 5. False when the tails hold more than 80 % of the pixels.
bool ComputeLevelBounds(LevelCounts histogram, std::int64_t pixelCount, int tailPercent, int margin,
                        std::span<unsigned int> bounds);

/// Of the levels from begin up to end; 0 when they hold no pixels.
unsigned int MeanLevel(LevelCounts histogram, unsigned int begin, unsigned int end);

/// The gradient at which the counts rise to half of their peak.
float HalfMaximumWidth(LevelCounts gradients);

/// Straight between the levels, of which there is at least one, and flat outside of them.
void InterpolateNoiseCurve(std::span<const unsigned int> levels, std::span<const float> noise,
                           std::span<float, kLevelCount> curve);
