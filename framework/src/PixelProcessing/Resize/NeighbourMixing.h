#pragma once

#include <cstddef>

namespace Vyk
{

/// How some pixels of a row follow from those of another.
struct NeighbourWeights
{
    int count;             ///< pixels to make
    int taps;              ///< pixels that make one
    const int* first;      ///< where those begin; never before those of the pixel on the left
    const float* weights;  ///< of the first tap for each pixel
    std::ptrdiff_t step;   ///< from there to those of the next tap
};

/// This many samples beyond the last neighbour must be readable.
constexpr int kNeighbourPadding = 16;

/// Writes the weighted sums of neighbours.
void MixNeighbours(const NeighbourWeights& weights, const float* from, float* to);

}  // namespace Vyk
