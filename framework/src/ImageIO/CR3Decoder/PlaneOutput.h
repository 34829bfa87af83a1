#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

struct XlaseMainHeader;

namespace xlase
{

/// Turns rows of the decoded planes, one plane after the other, into rows of the image: two for each of a
/// mosaic. Throws LaseException for output of another size and for a form that is not supported.
void OutputPlaneRows(const XlaseMainHeader& header, std::span<const std::int16_t> planes, std::size_t width,
                     std::size_t firstRow, std::size_t rowCount, std::span<std::uint8_t> output);

}  // namespace xlase
