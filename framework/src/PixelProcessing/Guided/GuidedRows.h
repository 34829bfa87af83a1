#pragma once

#include <algorithm>
#include <functional>

namespace Vyk
{

/// The guided filter for planes that come row by row: it keeps just the rows that its windows reach, and so
/// needs no memory as large as the image.
struct GuidedRows
{
    /// May use the buffer for the row. Rows are read in turn.
    using Read = std::function<const float*(int y, float* buffer)>;

    using Write = std::function<void(int y, const float* means)>;

    int width;
    int height;
    int radius;
    float epsilon;
    Read readInput;
    Read readGuide;  ///< none when the input guides itself

    /// Up to which absolute value the samples, and so the coefficients, cannot make a sum lose its digits.
    static float GetLimit(float epsilon) { return std::min(100.0f, 256 * epsilon); }

    /// Gives the means of the coefficients to each row in turn, up to the end: a pair for each sample. The
    /// rows up to that one may be overwritten then.
    void AverageCoefficients(int end, const Write& write) const;

    /// Makes a row of the result, which may replace that of the guide.
    static void Apply(const float* means, const float* guide, int width, float* output);
};

}  // namespace Vyk
