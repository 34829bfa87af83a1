#pragma once

#include "Platform/JpegDifferences.h"
#include "Support/RawPixels.h"

#include <array>
#include <string>

// How cameras compress their samples.

namespace VykTest
{

/// For samples of 12 bits.
std::string EncodeOlympus(const Mosaic& mosaic);

/// How a mosaic is stored as differences: to the last sample of the same colour, and at the start of a row to
/// the start of the row with the same colours.
struct DifferenceCoding
{
    std::vector<Vyk::DifferenceCode> codes;
    std::array<std::array<int, 2>, 2> starts{};  ///< that the first two rows refer to
    int splitRow = -1;                           ///< from here on other codes hold
    std::vector<Vyk::DifferenceCode> splitCodes = {};
};

/// Throws std::out_of_range for a difference without a code.
std::string EncodeDifferences(const Mosaic& mosaic, const DifferenceCoding& coding);

}  // namespace VykTest
