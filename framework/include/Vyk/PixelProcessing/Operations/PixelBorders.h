#pragma once

#include <Vyk/PixelProcessing/Operations/BordersManagementMode.h>

namespace Vyk
{

class PixelData;

// All of these take planar images. Borders are widths in pixels.

/// Rewrites the bands along the edges of the output from the pixels inside them. Input and output have the
/// same size and may be the same image.
VYK_API bool ExtendPixelData(const PixelData& input, PixelData& output, int left, int right, int top,
                             int bottom, BordersManagementMode mode);

/// Copies the bands along the edges and leaves the inside of the output alone.
VYK_API bool CopyPixelDataBorders(const PixelData& input, PixelData& output, int left, int right, int top,
                                  int bottom);

/// Places the input inside an output that is larger by the borders, and extends it.
VYK_API bool AddBorders(const PixelData& input, int left, int right, int top, int bottom, PixelData& output,
                        BordersManagementMode mode);

/// Copies the input without its borders.
VYK_API bool RemoveBorders(const PixelData& input, int left, int right, int top, int bottom,
                           PixelData& output);

}  // namespace Vyk
