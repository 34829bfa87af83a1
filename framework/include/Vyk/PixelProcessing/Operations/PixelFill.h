#pragma once

#include <Vyk/Foundation/Export.h>
#include <Vyk/Foundation/Samples/ColorFilterArray.h>

#include <vector>

namespace Vyk
{

class PixelData;

/// Sets every channel of every pixel to one value, in the numbers of the sample type.
VYK_API bool FillPixelData(PixelData& pixelData, float value);

/// The same with a value for each channel in storage order.
VYK_API bool FillPixelData(PixelData& pixelData, std::vector<float> values);

/// Sets the alpha channel only.
VYK_API bool FillPixelDataAlpha(PixelData& pixelData, float value);

/// Sets bands of columns and rows along the edges of every plane of a planar image.
VYK_API bool ClearPixelDataBorders(PixelData& pixelData, int left, int right, int top, int bottom,
                                   float value);

/// Makes each 2x2 cell of a mosaic one pixel of a planar RGBG image of half its size.
VYK_API bool FillPixelDataFromBayer(PixelData& output, const PixelData& bayer, BayerLayout layout);

/// The same for a mosaic in plain memory; a row step of 0 stands for rows without gaps.
VYK_API bool FillPixelDataFromBayer(PixelData& output, const void* bayer, BayerLayout layout, int rowStep);

}  // namespace Vyk
