#pragma once

#include <Vyk/Foundation/Export.h>

class VYKImage;

namespace Vyk
{

struct BrushData;

// The thickness of a stroke counts pixels of the image that is painted: scale it for one that is smaller than
// the photograph. All functions log why they fail. They throw std::runtime_error where the strokes need one
// thickness and have several.

/// Paints the strokes with soft stamps into an image of type 32f and layout Y.
VYK_API bool ConvertBrushDataToLabelMaskByStamping(const BrushData& brush, VYKImage& labeledMask);

/// Writes one value inside the strokes and another outside: 8u, 16s or 32f, layout Y.
VYK_API bool ConvertBrushDataToLabeledMask(const BrushData& brush, float maskValue, float outsideMaskValue,
                                           VYKImage& labeledMask);

/// Writes the distance of each pixel to the nearest stroke, half the thickness at most: 32f, layout Y.
/// False without strokes.
VYK_API bool ComputeDistanceTransformToPath(const BrushData& brush, VYKImage& distanceImage);

}  // namespace Vyk
