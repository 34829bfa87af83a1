#include <Vyk/Diagnostics/Dumps/Noise2d.h>

#include <cstdint>
#include <limits>
#include <numeric>
#include <utility>

namespace Vyk
{

Noise2d::Noise2d(int seed) : permutation_(2 * kSize)
{
    const auto middle = permutation_.begin() + kSize;
    std::iota(permutation_.begin(), middle, 0);
    // Random numbers of our own, since those of the standard library differ between systems.
    auto state = static_cast<std::uint32_t>(seed);
    for (std::uint32_t i = 0; i < kMax; ++i)
    {
        state = state * 1664525u + 1013904223u;
        const std::uint32_t range = std::numeric_limits<std::uint32_t>::max() / (kSize - i) + 1;
        std::swap(permutation_[i], permutation_[i + state / range]);
    }
    std::copy(permutation_.begin(), middle, middle);
}

}  // namespace Vyk
