#pragma once

#include "PixelProcessing/Resize/ResamplingWeights.h"

namespace Vyk
{

/// Whether the two pixels between any two neighbours follow from just those, with the same weights all along
/// the row: the enlargement by two, whose first and last pixel differ.
bool AreDoubling(const ResamplingWeights& weights);

// Make pixels of a row that doubles, from the two on that follow from the first two floats. They return how
// many they have made, as they leave some to those who can make any.

/// For samples of type 8u, 16s, 16u or 32f.
template <class T>
int DoubleRow(const ResamplingWeights& weights, const float* from, T* to, int count);

/// Adds what the original has more than a coarser row that doubles, too.
int DoubleRowWithDetail(const ResamplingWeights& weights, const float* from, const float* coarser,
                        const std::int16_t* original, std::int16_t* to, int count);

}  // namespace Vyk
