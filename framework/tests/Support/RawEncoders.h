#pragma once

#include "Support/RawPixels.h"

#include <string>

// How cameras compress their samples.

namespace VykTest
{

/// For samples of 12 bits.
std::string EncodeOlympus(const Mosaic& mosaic);

/// The Huffman code of a number of bits.
struct BitCountCode
{
    std::uint32_t code;
    int length;
    int bitCount;
};

/// Differences to the last sample of the same colour, and at the start of a row to the start of the row with
/// the same colours. Throws
/// std::out_of_range for a difference without a code.
std::string EncodeDifferences(const Mosaic& mosaic, const std::vector<BitCountCode>& codes);

}  // namespace VykTest
