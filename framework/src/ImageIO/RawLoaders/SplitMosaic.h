#pragma once

#include <Vyk/Foundation/Samples/ColorFilterArray.h>

#include <array>

namespace Vyk
{

/// A split mosaic has a plane for each site of its 2x2 cell: red, the green of the first row, blue, the green
/// of the second row. Answers the planes of the cell, row by row.
std::array<std::array<int, 2>, 2> GetSplitPlanes(BayerLayout layout);

}  // namespace Vyk
