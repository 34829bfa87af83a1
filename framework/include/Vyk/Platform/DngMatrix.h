#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

inline namespace VykDng
{

/// A matrix of a camera profile, which has a row or a column for each colour of the sensor.
class dng_matrix
{
public:
    static constexpr std::uint32_t kLargestSize = 4;

    dng_matrix() = default;

    /// Of zeros. Neither number may be above the largest size.
    dng_matrix(std::uint32_t rows, std::uint32_t cols) : rows_(rows), cols_(cols) {}

    std::uint32_t Rows() const { return rows_; }
    std::uint32_t Cols() const { return cols_; }
    bool IsEmpty() const { return rows_ == 0 || cols_ == 0; }

    double* operator[](std::size_t row) { return values_[row].data(); }
    const double* operator[](std::size_t row) const { return values_[row].data(); }

    bool operator==(const dng_matrix&) const = default;

private:
    std::uint32_t rows_ = 0;
    std::uint32_t cols_ = 0;
    std::array<std::array<double, kLargestSize>, kLargestSize> values_{};
};

}  // namespace VykDng
