#pragma once

#include <Vyk/Foundation/Export.h>

namespace Vyk
{

class PixelData;

// Write how far each pixel of a mask (8u, Y) is from the nearest zero, in fifths of a pixel, as 16u. The
// border width must not be negative. It changes nothing: what lies around the mask never counts as zero.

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
