#pragma once

#include <cstddef>
#include <vector>

namespace Vyk
{

/// The samples that a coefficient weighs, by the column of the pixel.
struct WeighedRow
{
    const float* samples;
    float weight;
};

/// This many samples beyond the end must be readable.
constexpr int kRowSumsPadding = 64;

/// Writes the weighted sums for the pixels from begin to end. For integer samples they are rounded, and must
/// be numbers; sums that are written as floats nevertheless must lie in the range of the samples.
template <class Sample, class To>
void SumRows(const std::vector<WeighedRow>& rows, std::ptrdiff_t begin, std::ptrdiff_t end, To* sums);

}  // namespace Vyk
