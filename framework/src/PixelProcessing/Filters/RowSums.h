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
constexpr int kRowSumsPadding = 32;

// Both write the weighted sums for the pixels from begin to end. For integer samples they are rounded, and
// must be numbers. The order of the rows is that of the sums.

/// Sums that are written as floats nevertheless must lie in the range of the samples.
template <class Sample, class To>
void SumRows(const std::vector<WeighedRow>& rows, std::ptrdiff_t begin, std::ptrdiff_t end, To* sums);

/// Writes two rows at once, which loads what they share only once. The lower sums begin with the first row,
/// the upper ones with the row at the shift and the first weight again; the last rows have no weight of their
/// own.
template <class Sample>
void SumTwoRows(const std::vector<WeighedRow>& rows, std::size_t shift, std::ptrdiff_t begin,
                std::ptrdiff_t end, Sample* upper, Sample* lower);

}  // namespace Vyk
