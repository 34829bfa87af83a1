#pragma once

#include <Vyk/Foundation/Export.h>

namespace Vyk
{

class PixelData;

/// Writes the second differences along the rows and along the columns; the pixels at the edges are repeated
/// outside. Planar images, from 8u to 16s or 32f, or from 16s or 32f to 32f.
VYK_API bool ComputeLaplacians(const PixelData& input, PixelData& horizontal, PixelData& vertical);

}  // namespace Vyk
