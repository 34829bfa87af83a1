#pragma once

#include <Vyk/Foundation/Export.h>

namespace Vyk
{

class PixelData;

// Write how far each pixel of a mask (8u, Y) is from the nearest zero, in fifths of a pixel, as 16u. A border
// of non-zero pixels is put around the mask for the calculation; its width is rounded up.

/// Counts the cheapest path of steps to a neighbour (5), diagonally (7) or as a knight moves (11).
namespace ip_ipp
{
VYK_API bool DistanceTransform(const PixelData& mask, PixelData& distances, float borderWidth);
}

/// Approximates the straight distance more closely.
namespace ip_cpp
{
VYK_API bool DistanceTransform(const PixelData& mask, PixelData& distances, float borderWidth);
}

}  // namespace Vyk
