#pragma once

#include "Platform/JpegDifferences.h"

#include <array>
#include <cstdint>
#include <span>
#include <vector>

namespace Vyk
{

/// Decodes the lossless form of JPEG, in which raw files keep their samples. Every failure is a
/// std::runtime_error.
class LosslessJpegDecoder
{
public:
    using LargestDifference = JpegDifferenceTable::LargestDifference;

    /// Reads the headers. The data may go on after the image; it must outlive the decoder.
    explicit LosslessJpegDecoder(std::span<const std::uint8_t> data,
                                 LargestDifference largestDifference = LargestDifference::HasNoBits);
    LosslessJpegDecoder(const LosslessJpegDecoder&) = delete;

    int GetWidth() const { return width_; }
    int GetHeight() const { return height_; }
    int GetComponentCount() const { return static_cast<int>(components_.size()); }

    /// Bits of a sample.
    int GetPrecision() const { return precision_; }

    /// The samples of the next row, those of a pixel side by side. They last until the next call.
    std::span<const std::uint16_t> ReadRow();

private:
    using Bytes = std::span<const std::uint8_t>;
    struct Component
    {
        std::uint8_t id;
        const JpegDifferenceTable* table;
    };

    void ReadTables(Bytes segment, LargestDifference largestDifference);
    void ReadFrame(Bytes segment);
    void ReadScan(Bytes segment);
    void ReadFirstPixel();
    template <class Predict>
    void ReadOtherPixels(Predict predict);

    int width_ = 0;
    int height_ = 0;
    int precision_ = 0;
    int predictor_ = 0;
    int rowsPerInterval_ = 0;  ///< 0 when the scan never restarts
    int rowCount_ = 0;         ///< rows read so far
    std::vector<Component> components_;
    std::array<JpegDifferenceTable, 4> tables_;
    JpegBitReader bits_;
    std::vector<std::uint16_t> row_;
    std::vector<std::uint16_t> above_;
};

}  // namespace Vyk
