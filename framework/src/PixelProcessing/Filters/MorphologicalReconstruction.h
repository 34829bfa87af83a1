#pragma once

#include <cstdint>

namespace Vyk
{

class PixelData;
enum class StructuringElementShape : std::int32_t;

/// Dilates the marker inside the mask until nothing changes, for planar images of type 8u. Marker pixels
/// above the mask are lowered to it first. With Cross3x3 values spread to the four direct neighbours, else to
/// all eight.
void ReconstructByDilation(const PixelData& mask, PixelData& marker, StructuringElementShape shape);

}  // namespace Vyk
