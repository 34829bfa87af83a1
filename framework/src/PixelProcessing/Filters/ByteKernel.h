#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <vector>

namespace Vyk
{

/// Weighs bytes in fixed point, which is twice as fast as floats. Differs from exact sums by less than a
/// fifth of a level, so equal bytes stay as they are.
class ByteKernel
{
public:
    /// Takes an odd number of values that are the same from both ends, none negative, with a sum of 1. None
    /// for others, or when there are so many that rounding adds up.
    static std::optional<ByteKernel> Make(const std::vector<float>& values);

    /// Rounds the weighted sum of the samples at each place of so many rows as there are values.
    void Sum(const std::uint8_t* const* rows, std::ptrdiff_t count, std::uint8_t* sums) const;

private:
    std::size_t size_ = 0;
    std::vector<std::uint16_t> weights_;  ///< of both outermost rows first
};

}  // namespace Vyk
