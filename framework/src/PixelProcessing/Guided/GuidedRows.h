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

    using Write = std::function<void(int y, const float* row)>;
    using WriteMeans = std::function<void(int y, const float* meanA, const float* meanB)>;

    int width;
    int height;
    int radius;
    float epsilon;
    Read readInput;
    Read readGuide;  ///< none when the input guides itself

    /// Up to which absolute value the samples, and so the coefficients, cannot make a sum lose its digits.
    static float GetLimit(float epsilon) { return std::min(100.0f, 256 * epsilon); }
    static bool AreWithinLimit(const float* samples, std::size_t count, float epsilon);

    // Both write each row from begin to end in turn. What was read of that row is not needed any more.

    /// Asks for the rows of the guide, or of the input that guides itself, once more.
    void Filter(int begin, int end, const Read& readGuideAgain, const Write& write) const;

    /// Gives the means of the coefficients instead.
    void AverageCoefficients(int begin, int end, const WriteMeans& write) const;
};

}  // namespace Vyk
