#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

struct XlaseMainHeader;

namespace xlase
{

// A row of each of the four planes makes two rows of a mosaic. Throw LaseException for a form that is not
// supported.

/// Fills every second sample with a row of a plane.
void OutputMosaicRow(const XlaseMainHeader& header, std::span<const std::int16_t> row,
                     std::uint16_t* samples);

/// Computes the colours in two rows that hold all planes, where these depend on each other.
void FinishMosaicRows(const XlaseMainHeader& header, std::size_t cellCount, std::uint16_t* upper,
                      std::uint16_t* lower);

/// Turns rows of the decoded planes, one plane after the other, into rows of the image: two for each of a
/// mosaic. Throws LaseException for output of another size and for a form that is not supported.
void OutputPlaneRows(const XlaseMainHeader& header, std::span<const std::int16_t> planes, std::size_t width,
                     std::size_t firstRow, std::size_t rowCount, std::span<std::uint8_t> output);

}  // namespace xlase
