#pragma once

#include "Foundation/Math/DivideUp.h"

#include <cstddef>
#include <cstdint>
#include <optional>
#include <vector>

namespace Vyk
{

/// Weighs bytes in fixed point, which is twice as fast as floats. Sums next to a half may be rounded the
/// other way: down in rows and up in columns, so that both together are never off by more than one.
class ByteKernel
{
public:
    /// This many samples beyond the end of rows must be readable.
    static constexpr int kPadding = 32;

    /// Takes an odd number of values that are the same from both ends, none negative, with a sum of 1. None
    /// for others, or when there are so many that rounding adds up.
    static std::optional<ByteKernel> Make(const std::vector<float>& values);

    // Both write the weighted sum for each place of so many rows of samples as there are values. First come
    // the rows of an image, each with its neighbours as those, then its columns.

    /// The sums may take the place of the first row, and of the padding after them.
    void SumRow(const std::uint8_t* const* rows, std::ptrdiff_t count, std::uint8_t* sums) const
    {
        low_.Sum(rows, DivideUp(count, kPadding) * kPadding, sums);
    }

    void SumColumn(const std::uint8_t* const* rows, std::ptrdiff_t count, std::uint8_t* sums) const
    {
        high_.Sum(rows, count, sums);
    }

private:
    /// A row and the one as far from the other end, which have the same weight.
    struct Pair
    {
        std::uint16_t row;
        std::uint16_t weight;
    };

    struct Weights
    {
        void Sum(const std::uint8_t* const* rows, std::ptrdiff_t count, std::uint8_t* sums) const;

        std::size_t lastRow;
        std::uint16_t first;  ///< what sums begin with
        std::vector<Pair> pairs;
    };

    Weights low_;
    Weights high_;
};

}  // namespace Vyk
