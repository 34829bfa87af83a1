#pragma once

#include "Foundation/System/Vectorized.h"

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <vector>

namespace Vyk
{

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

/// Sets the sums of all samples above the lower edge of each row and left of each column.
template <int count, class Load>
VYK_VECTORIZED static void SumUpRows(const double* above, double* const* sums, int width, Load load)
{
    using Sums = Lanes<count>::Sums;
    Sums rowSums[kRowsAtOnce<count>] = {};
    for (int x = 0; x < width; ++x)
    {
        const std::ptrdiff_t i = std::ptrdiff_t{count} * (x + 1);
        Sums total = reinterpret_cast<const Sums&>(above[i]);
        for (int row = 0; row < kRowsAtOnce<count>; ++row)
        {
            Sums samples;
            load(row, x, samples);
            rowSums[row] += samples;
            total += rowSums[row];
            reinterpret_cast<Sums&>(sums[row][i]) = total;
        }
    }
}

template <int count>
VYK_VECTORIZED static void AverageRow(const double* above, const double* below, int windowHeight, int radius,
                                      int width, float* means)
{
    const auto average = [=](std::ptrdiff_t first, std::ptrdiff_t last, std::ptrdiff_t toLeft,
                             std::ptrdiff_t toRight, double factor) {
        for (std::ptrdiff_t i = count * first; i < count * last; ++i)
        {
            const std::ptrdiff_t left = i - count * toLeft, right = i + count * toRight;
            means[i] = static_cast<float>((below[right] - below[left] - above[right] + above[left]) * factor);
        }
    };
    const auto averageAtEdge = [=](int x) {
        const int toLeft = std::min(x, radius), toRight = std::min(width - x, radius + 1);
        average(x, x + 1, toLeft, toRight, 1 / (static_cast<double>(toLeft + toRight) * windowHeight));
    };
    const int inside = std::min(radius, width), end = std::max(inside, width - radius);
    for (int x = 0; x < inside; ++x)
        averageAtEdge(x);
    average(inside, end, radius, radius + 1, 1 / ((2.0 * radius + 1) * windowHeight));
    for (int x = end; x < width; ++x)
        averageAtEdge(x);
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
          sums_(std::size_t{count} * (std::size_t{1} + width) * keptRows_)
    {
    }

    /// For each row in turn. Beyond the last row, anything will do for getLoad(first row).
    template <class GetLoad>
    void WriteRow(int y, const GetLoad& getLoad, float* means)
    {
        const int top = std::max(0, y - radius_), bottom = std::min(height_, y + radius_ + 1);
        for (; summedRows_ < bottom; summedRows_ += kRows)
        {
            double* sums[kRows];
            for (int row = 0; row < kRows; ++row)
                sums[row] = GetSums(summedRows_ + row + 1);
            SumUpRows<count>(GetSums(summedRows_), sums, width_, getLoad(summedRows_));
        }
        AverageRow<count>(GetSums(top), GetSums(bottom), bottom - top, radius_, width_, means);
    }

private:
    double* GetSums(int y) { return sums_.data() + count * (std::size_t{1} + width_) * (y % keptRows_); }

    int width_;
    int height_;
    int radius_;
    std::int64_t keptRows_;
    int summedRows_ = 0;
    std::vector<double> sums_;  ///< the first column is 0
};

}  // namespace Vyk
