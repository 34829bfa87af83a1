#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>

namespace VykTest
{

/// An image and how it is stored in lossless JPEG data.
struct LosslessJpegFile
{
    int width = 0;
    int height = 0;
    int components = 1;
    int precision = 16;
    int predictor = 1;
    int rowsPerInterval = 0;  ///< 0 for a scan that never restarts
    bool largestDifferenceHasBits = false;
    std::vector<std::uint16_t> samples{};  ///< interlaced

    std::size_t RowSize() const
    {
        return static_cast<std::size_t>(width) * static_cast<std::size_t>(components);
    }
};

std::string EncodeLosslessJpeg(const LosslessJpegFile& file);

}  // namespace VykTest
