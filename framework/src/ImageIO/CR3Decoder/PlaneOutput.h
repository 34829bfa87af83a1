#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>

struct XlaseMainHeader;

namespace xlase
{

/// Stores what a decoder delivers with the bits that samples have.
void StoreRow(std::span<const std::int32_t> values, std::int16_t* row);

/// A row of each of the four planes of a mosaic.
using PlaneRows = std::array<const std::int16_t*, 4>;

/// Makes two rows of a mosaic. Throws LaseException for a form that is not supported.
void OutputMosaicRows(const XlaseMainHeader& header, const PlaneRows& planes, std::size_t cellCount,
                      std::uint16_t* upper, std::uint16_t* lower);

/// Turns rows of the decoded planes, one plane after the other, into rows of the image: two for each of a
/// mosaic. Throws LaseException for output of another size and for a form that is not supported.
void OutputPlaneRows(const XlaseMainHeader& header, std::span<const std::int16_t> planes, std::size_t width,
                     std::size_t firstRow, std::size_t rowCount, std::span<std::uint8_t> output);

}  // namespace xlase
