#pragma once

#include <cmath>
#include <cstddef>

namespace Vyk
{

/// Whether the others keep their digits when the sample is added to a running sum and taken away again. The
/// sums of a large image are as large as that.
template <class Real>
bool FitsRunningSums(Real sample)
{
    return std::abs(sample) < Real{1 << 24};
}

/// Replaces each sample of a plane by the sum of the window that begins there; beyond the last row and column
/// the samples count as 0. This only adds: a sample that is not finite, or swallows the others, changes only
/// the windows that it lies in. Costs the same for all windows, but more than running sums.
void SumWindows(double* samples, std::ptrdiff_t columns, std::ptrdiff_t rows, std::ptrdiff_t windowWidth,
                std::ptrdiff_t windowHeight);

}  // namespace Vyk
