#pragma once

#include "ImageIO/RawLoaders/RawBitReader.h"
#include "Platform/JpegDifferences.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <stdexcept>

namespace Vyk
{

/// Decodes a mosaic that is stored as differences: to the sample on the left of the same colour, and at the
/// start of a row to the start of the last row with the same colours.
class DifferenceDecoder
{
public:
    using RowStart = std::array<int, 2>;

    /// Takes what the first two rows start from.
    explicit DifferenceDecoder(std::span<const std::uint8_t> data, const std::array<RowStart, 2>& starts = {})
        : bits_(data), mostBitsLeft_(2 * static_cast<std::int64_t>(data.size())), starts_(starts)
    {
    }

    /// Decodes the row with the number. Each sum of differences becomes toSample(sum). Throws
    /// std::runtime_error for damaged data.
    template <class ToSample>
    void DecodeRow(const JpegDifferenceTable& table, int y, std::span<std::uint16_t> row,
                   const ToSample& toSample)
    {
        // A reader of its own stays in registers.
        RawBitReader bits = bits_;
        const auto readDifference = [&] { return int{static_cast<std::int16_t>(table.Read(bits))}; };
        RowStart& start = starts_[y % 2];
        for (std::size_t x = 0; x < start.size() && x < row.size(); ++x)
            row[x] = toSample(start[x] += readDifference());
        auto [even, odd] = start;
        std::size_t x = start.size();
        for (; x + 1 < row.size(); x += 2)
        {
            row[x] = toSample(even += readDifference());
            row[x + 1] = toSample(odd += readDifference());
        }
        if (x < row.size()) row[x] = toSample(even + readDifference());
        bits_ = bits;
    }

    /// To be called after the last row. Throws std::runtime_error when the data ended before, or much of it
    /// is left: then it is damaged, or has the codes of another camera.
    void CheckEnd() const
    {
        if (bits_.IsPastEnd() || bits_.GetRemainingBits() > mostBitsLeft_)
            throw std::runtime_error("The compressed samples are damaged.");
    }

private:
    RawBitReader bits_;
    std::int64_t mostBitsLeft_;  ///< a quarter
    std::array<RowStart, 2> starts_;
};

}  // namespace Vyk
