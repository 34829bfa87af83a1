#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <vector>

namespace Vyk
{

/// Moves samples between planes and interlaced pixels, for 1, 2 or 4 bytes per sample and 2 to 4 channels.
using SplitFunction = void (*)(const std::byte* pixels, std::byte* const* channels, int count);
using MergeFunction = void (*)(const std::byte* const* channels, std::byte* pixels, int count);

SplitFunction GetSplitFunction(int sampleBytes, int channels);
MergeFunction GetMergeFunction(int sampleBytes, int channels);

/// Interlaced pixels with their samples in another order, and with constant samples where the source has
/// none.
class PixelReorder
{
public:
    /// The source position of each target position, or -1 for the constant sample.
    PixelReorder(int sampleBytes, int sourceChannels, const std::vector<int>& sourceOf,
                 const std::byte* constant);

    /// Both may be the same memory when a pixel does not grow.
    void Run(const std::byte* from, std::byte* to, int count) const;

private:
    int sampleBytes_;
    int fromBytes_;  ///< of a pixel
    int toBytes_;
    std::vector<int> sourceOf_;
    std::array<std::byte, 4> constant_{};
    std::array<std::uint8_t, 16> order_{};
    std::array<std::byte, 16> fill_{};
};

}  // namespace Vyk
