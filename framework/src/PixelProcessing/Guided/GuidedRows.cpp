#include "PixelProcessing/Guided/GuidedRows.h"

#include "PixelProcessing/Filters/BoxMeans.h"

#include <algorithm>
#include <array>
#include <vector>

namespace Vyk
{

namespace
{

VYK_VECTORIZED void FindOwnCoefficients(const float* means, int width, float epsilon, float* coefficients)
{
    for (std::ptrdiff_t x = 0; x < width; ++x)
    {
        const float mean = means[2 * x], variance = means[2 * x + 1] - mean * mean;
        const float a = variance / (variance + epsilon * epsilon);
        coefficients[2 * x] = a;
        coefficients[2 * x + 1] = (1 - a) * mean;
    }
}

VYK_VECTORIZED void FindCoefficients(const float* means, int width, float epsilon, float* coefficients)
{
    for (std::ptrdiff_t x = 0; x < width; ++x)
    {
        const float input = means[4 * x], guide = means[4 * x + 1];
        const float covariance = means[4 * x + 2] - input * guide;
        const float a = covariance / (means[4 * x + 3] - guide * guide + epsilon * epsilon);
        coefficients[2 * x] = a;
        coefficients[2 * x + 1] = input - a * guide;
    }
}

/// Some rows of a plane that comes row by row.
template <std::size_t count>
class RowGroup
{
public:
    explicit RowGroup(int width) : width_(width), buffer_(count * width) {}

    /// Reads the last row again in place of those beyond it.
    std::array<const float*, count> Read(const GuidedRows::Read& read, int first, int height)
    {
        std::array<const float*, count> rows;
        for (std::size_t i = 0; i < count; ++i)
            rows[i] = read(std::min(first + static_cast<int>(i), height - 1), buffer_.data() + width_ * i);
        return rows;
    }

private:
    std::size_t width_;
    std::vector<float> buffer_;
};

/// With find(means of the samples, width, epsilon, pairs of coefficients).
template <int count, class GetLoad, class Find>
void AverageCoefficientsOf(const GuidedRows& rows, int end, const GetLoad& getLoad, const Find& find,
                           const GuidedRows::Write& write)
{
    using Pair = Lanes<2>::Sums;
    BoxMeans<count> samples(rows.width, rows.height, rows.radius);
    BoxMeans<2> coefficients(rows.width, rows.height, rows.radius);
    const std::size_t length = std::size_t{2} * rows.width;
    std::vector<float> means(std::max(std::size_t{count} * rows.width, length));
    std::vector<float> pairs(length * kRowsAtOnce<2>);
    const auto loadCoefficients = [&](int first) {
        for (int i = 0; i < kRowsAtOnce<2> && first + i < rows.height; ++i)
        {
            samples.WriteRow(first + i, getLoad, means.data());
            find(means.data(), rows.width, rows.epsilon, pairs.data() + length * i);
        }
        return [&pairs, length](int row, std::size_t x, Pair& pair) {
            const float* const from = pairs.data() + length * row + 2 * x;
            pair = Pair{from[0], from[1]};
        };
    };
    for (int y = 0; y < end; ++y)
    {
        coefficients.WriteRow(y, loadCoefficients, means.data());
        write(y, means.data());
    }
}

}  // namespace

void GuidedRows::AverageCoefficients(int end, const Write& write) const
{
    if (readGuide)
    {
        RowGroup<kRowsAtOnce<4>> inputRows(width), guideRows(width);
        const auto load = [&](int first) {
            return
                [inputs = inputRows.Read(readInput, first, height),
                 guides = guideRows.Read(readGuide, first, height)](int row, int x, Lanes<4>::Sums& samples) {
                    const float input = inputs[row][x], guide = guides[row][x];
                    samples = Lanes<4>::Sums{input, guide, guide * input, static_cast<double>(guide) * guide};
                };
        };
        return AverageCoefficientsOf<4>(*this, end, load, FindCoefficients, write);
    }
    RowGroup<kRowsAtOnce<2>> inputRows(width);
    const auto load = [&](int first) {
        return [inputs = inputRows.Read(readInput, first, height)](int row, int x, Lanes<2>::Sums& samples) {
            const double sample = inputs[row][x];
            samples = Lanes<2>::Sums{sample, sample * sample};
        };
    };
    AverageCoefficientsOf<2>(*this, end, load, FindOwnCoefficients, write);
}

VYK_VECTORIZED void GuidedRows::Apply(const float* means, const float* guide, int width, float* output)
{
    for (std::ptrdiff_t x = 0; x < width; ++x)
        output[x] = means[2 * x] * guide[x] + means[2 * x + 1];
}

}  // namespace Vyk
