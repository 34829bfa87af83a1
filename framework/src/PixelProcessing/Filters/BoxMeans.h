#pragma once

#include "Foundation/System/Vectorized.h"

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <vector>

namespace Vyk
{

/// Four floats or eight, wherever they lie. Only references go in and out of functions, as registers for
/// eight are not there for all processors.
typedef float Four __attribute__((vector_size(16), aligned(alignof(float)), may_alias));
typedef float Eight __attribute__((vector_size(32), aligned(alignof(float)), may_alias));

/// What belongs to one sample lies together, so that one addition serves all of it.
template <int count>
struct Lanes
{
    typedef double Sums
        __attribute__((vector_size(count * sizeof(double)), aligned(alignof(double)), may_alias));
};

template <>
struct Lanes<1>
{
    using Sums = double;
};

/// Several rows at once, as each addition waits for the one before it in its row.
template <int count>
constexpr int kRowsAtOnce = count < 4 ? 4 : 2;

/// So many neighbours are loaded together: no more than the registers can hold.
template <int count>
constexpr int kSummedAtOnce = count < 4 ? 2 : 4;

/// So many are averaged together.
constexpr int kAveragedAtOnce = 8;

/// Sets the sums of all samples above the lower edge of each row and left of each column.
template <int count, class Load>
VYK_VECTORIZED static void SumUpRows(const double* above, double* const* sums, int width, Load load)
{
    using Sums = Lanes<count>::Sums;
    constexpr int rows = kRowsAtOnce<count>, columns = kSummedAtOnce<count>;
    Sums rowSums[rows] = {};
    for (std::ptrdiff_t x = 0; x < width; x += columns)
    {
        Sums samples[rows][columns];
        for (int row = 0; row < rows; ++row)
            load(row, x, samples[row]);
        for (int j = 0; j < columns; ++j)
        {
            const std::ptrdiff_t i = count * (x + j + 1);
            Sums total = reinterpret_cast<const Sums&>(above[i]);
            for (int row = 0; row < rows; ++row)
            {
                rowSums[row] += samples[row][j];
                total += rowSums[row];
                reinterpret_cast<Sums&>(sums[row][i]) = total;
            }
        }
    }
}

/// Calls use(x, means) for eight samples at a time, with their means one after the other. Those beyond the
/// end are of no use.
template <int count, class Use>
VYK_VECTORIZED static void AverageRow(const double* above, const double* below, int windowHeight, int radius,
                                      int width, Use use)
{
    // A vector as a template's argument would forget that it need not be aligned.
    const auto average = [=]<int lanes>(std::ptrdiff_t left, std::ptrdiff_t right, double factor,
                                        float* means) {
        using Sums = Lanes<lanes>::Sums;
        const auto at = [](const double* sums, std::ptrdiff_t i) -> const Sums& {
            return reinterpret_cast<const Sums&>(sums[i]);
        };
        const Sums own = (at(below, right) - at(below, left) - at(above, right) + at(above, left)) * factor;
        if constexpr (lanes == 4)
            reinterpret_cast<Four&>(*means) = Four{static_cast<float>(own[0]), static_cast<float>(own[1]),
                                                   static_cast<float>(own[2]), static_cast<float>(own[3])};
        else
            for (int lane = 0; lane < lanes; ++lane)
                means[lane] = static_cast<float>(reinterpret_cast<const double*>(&own)[lane]);
    };
    const double factor = 1 / ((2.0 * radius + 1) * windowHeight);
    for (std::ptrdiff_t first = 0; first < width; first += kAveragedAtOnce)
    {
        // Each way has its own call, so that the usual one keeps the means in registers.
        float means[count * kAveragedAtOnce];
        if (first >= radius && first + kAveragedAtOnce + radius <= width)
        {
#pragma GCC unroll 8
            for (int i = 0; i < count * kAveragedAtOnce; i += 4)
                average.template operator()<4>(count * (first - radius) + i, count * (first + radius + 1) + i,
                                               factor, means + i);
            use(first, means);
            continue;
        }
        for (int i = 0; i < kAveragedAtOnce; ++i)
        {
            const std::ptrdiff_t x = std::min<std::ptrdiff_t>(first + i, width - 1);
            const std::ptrdiff_t left = std::max<std::ptrdiff_t>(x - radius, 0);
            const std::ptrdiff_t right = std::min<std::ptrdiff_t>(x + radius + 1, width);
            average.template operator()<count>(count * left, count * right,
                                               1 / (static_cast<double>(right - left) * windowHeight),
                                               means + count * i);
        }
        use(first, means);
    }
}

/// The means around each sample. Costs the same for every radius.
template <int count>
class BoxMeans
{
public:
    static constexpr int kRows = kRowsAtOnce<count>;

    BoxMeans(int width, int height, int radius)
        : width_(width),
          height_(height),
          radius_(std::min(radius, std::max(width, height))),
          keptRows_(std::min(2 * std::int64_t{radius_} + 1, std::int64_t{height}) + kRows),
          sums_(count * (std::size_t{1} + width + kSummedAtOnce<count>)*keptRows_ / std::size(Line().sums) +
                1)
    {
    }

    /// For each row in turn. Beyond the last row, anything will do for getLoad(first row).
    template <class GetLoad, class Use>
    void AverageRow(int y, const GetLoad& getLoad, const Use& use)
    {
        const int top = std::max(0, y - radius_), bottom = std::min(height_, y + radius_ + 1);
        for (; summedRows_ < bottom; summedRows_ += kRows)
        {
            double* sums[kRows];
            for (int row = 0; row < kRows; ++row)
                sums[row] = GetSums(summedRows_ + row + 1);
            SumUpRows<count>(GetSums(summedRows_), sums, width_, getLoad(summedRows_));
        }
        Vyk::AverageRow<count>(GetSums(top), GetSums(bottom), bottom - top, radius_, width_, use);
    }

private:
    /// Loads that reach into a second line of the cache take twice as long.
    struct alignas(64) Line
    {
        double sums[8];
    };

    double* GetSums(int y)
    {
        return sums_.data()->sums + count * (std::size_t{1} + width_ + kSummedAtOnce<count>)*(y % keptRows_);
    }

    int width_;
    int height_;
    int radius_;
    std::int64_t keptRows_;
    int summedRows_ = 0;
    std::vector<Line> sums_;  ///< the first column is 0
};

}  // namespace Vyk
