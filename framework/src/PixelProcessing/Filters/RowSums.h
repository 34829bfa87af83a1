#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

namespace Vyk
{

/// The samples that a coefficient weighs, by the column of the pixel.
struct WeighedRow
{
    const float* samples;
    float weight;
};

/// Rows around a middle one, and one more below. The weights, from the middle outwards, serve both sides.
struct SymmetricRows
{
    const float* GetRow(std::ptrdiff_t i) const { return middle[i]; }

    const std::vector<float>& weights;
    const float* const* middle;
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

// The same with fewer steps, for so many pixels from the first.

/// The sums may take the place of the first row, and of the padding after them.
void SumRows(const SymmetricRows& rows, std::ptrdiff_t length, float* sums);

/// The lower sums are around the row after the middle.
void SumTwoRows(const SymmetricRows& rows, std::ptrdiff_t length, std::int16_t* upper, std::int16_t* lower);

}  // namespace Vyk
