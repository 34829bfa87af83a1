#pragma once

#include "ImageIO/RawLoaders/RawBitReader.h"

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

/// Like VYK_VECTORIZED, for loops that also shift by varying numbers of bits.
#if defined(__x86_64__) && !defined(__SANITIZE_THREAD__)
#define XLASE_SHIFTING [[gnu::target_clones("arch=x86-64-v3", "default")]]
#else
#define XLASE_SHIFTING
#endif

namespace xlase
{

/// How the coefficients of a subband are coded.
struct BandCoding
{
    bool isPredictive = false;  ///< as differences to what the coefficients around them let expect
    int rounding = 0;           ///< half the distance of the differences; 0 for exact ones
};

/// Decodes a subband line by line. Throws LaseException for damaged data.
class BandDecoder
{
public:
    BandDecoder(std::span<const std::uint8_t> data, std::size_t width, const BandCoding& coding);

    /// Valid until the next but one line is decoded.
    std::span<const std::int32_t> DecodeLine();

    /// How much the quantisation parameter changes before the next line.
    std::int32_t ReadQuantisationChange();

private:
    template <bool isFirst, bool isRounded>
    XLASE_SHIFTING void DecodePredictiveLine(const std::int32_t* above, std::int32_t* line);
    XLASE_SHIFTING void DecodeContextLine(const std::int32_t* above, std::int32_t* line);

    Vyk::RawBitReader bits_;
    std::size_t width_;
    BandCoding coding_;
    bool isFirstLine_ = true;
    int riceParameter_ = 0;
    int runIndex_ = 0;
    int quantisationRiceParameter_ = 0;

    // Two lines, each after a coefficient that stands for the one on its left.

    std::vector<std::int32_t> above_;
    std::vector<std::int32_t> line_;

    std::vector<std::uint8_t> contexts_;  ///< the Rice parameters that the last line ended up with
};

/// Decodes the quantisation parameters of a tile, row by row.
std::vector<std::int32_t> DecodeQuantisationTable(std::span<const std::uint8_t> data, std::size_t columns,
                                                  std::size_t rows);

}  // namespace xlase
