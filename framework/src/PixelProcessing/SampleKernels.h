#pragma once

#include <Vyk/Foundation/SampleFormat.h>

#include <cstddef>

namespace Vyk
{

/// Row loops over samples, compiled for the instructions that the processor has.
/// Their arguments need no alignment.
struct SampleKernels
{
    using Convert = void (*)(const std::byte* from, std::byte* to, int count);
    using Split = void (*)(const std::byte* pixels, std::byte* const* channels, int count);
    using Merge = void (*)(const std::byte* const* channels, std::byte* pixels, int count);

    Convert convert[7][7];  ///< by source and target type, each minus one
    Split split[3][3];      ///< by sample size (1, 2, 4 bytes) and channel count (2 to 4)
    Merge merge[3][3];
};

const SampleKernels& GetSampleKernels();

/// Converts contiguous samples.
inline SampleKernels::Convert GetSampleConverter(SampleType from, SampleType to)
{
    return GetSampleKernels().convert[from - 1][to - 1];
}

}  // namespace Vyk
