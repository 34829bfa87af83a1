#pragma once

#include <cstdint>

namespace Vyk
{

/// The memory of one plane.
struct PlaneExtent
{
    const void* first;
    std::int64_t rowSize;  ///< bytes of a row that hold samples
    std::int64_t step;     ///< bytes from one row to the next
    std::int64_t height;
};

/// Whether two planes have samples in common. Views of one image interleave without that.
bool Overlap(const PlaneExtent& first, const PlaneExtent& second);

}  // namespace Vyk
