#pragma once

#include <cstddef>

namespace Vyk
{

/// Moves samples between planes and interlaced pixels, for 1, 2 or 4 bytes per sample and 2 to 4 channels.
using SplitFunction = void (*)(const std::byte* pixels, std::byte* const* channels, int count);
using MergeFunction = void (*)(const std::byte* const* channels, std::byte* pixels, int count);

SplitFunction GetSplitFunction(int sampleBytes, int channels);
MergeFunction GetMergeFunction(int sampleBytes, int channels);

}  // namespace Vyk
