#pragma once

#include <Vyk/Foundation/Export.h>
#include <Vyk/Foundation/Memory/SelfMovable.h>

#include <vector>

namespace Vyk
{

/// Noise over whole coordinates: the same number each time for a seed and a position. It repeats every 65536
/// positions in both directions.
class VYK_API Noise2d
{
public:
    /// The largest value.
    static constexpr int kMax = 65535;

    explicit Noise2d(int seed);

    int At(int x, int y) const { return permutation_[permutation_[y & kMax] + (x & kMax)]; }

private:
    static constexpr int kSize = kMax + 1;

    SelfMovable<std::vector<int>>
        permutation_;  ///< twice in a row, so that a sum of two indexes stays inside
};

}  // namespace Vyk
