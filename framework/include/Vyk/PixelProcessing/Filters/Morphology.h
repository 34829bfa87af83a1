#pragma once

#include <Vyk/Foundation/Geometry/Size.h>
#include <Vyk/PixelProcessing/Filters/StructuringElementShape.h>
#include <Vyk/PixelProcessing/Operations/BordersManagementMode.h>

#include <vector>

namespace Vyk
{

class PixelData;

/// Replaces the mask by the cells of a structuring element, row after row: 1 inside and 0 outside.
VYK_API bool CreateMaskMorpho(Size size, std::vector<std::uint8_t>& mask,
                              const StructuringElementShape& shape);

// Each plane of the input is processed on its own. Images are of type 8u or 16s, for the gradient 16s; input
// and output have the same size, type and layout. Opening, closing and the gradient need an odd mask size.
// The border value, which constantBorder puts around the image, must be one of the sample type.

/// For all planar layouts, with replicateEdgesBorder or constantBorder.
namespace ip_ipp
{

/// Writes the smallest pixel in the element around each pixel. The output may be the input.
VYK_API bool ErodeImage(const PixelData& input, PixelData& output, BordersManagementMode mode,
                        const Size& maskSize, int borderValue, const StructuringElementShape& shape);

/// Writes the largest pixel in the element around each pixel. The output may be the input.
VYK_API bool DilateImage(const PixelData& input, PixelData& output, BordersManagementMode mode,
                         const Size& maskSize, int borderValue, const StructuringElementShape& shape);

/// Removes bright details that are smaller than the element: erodes, then dilates.
VYK_API bool OpenImageMorpho(const PixelData& input, PixelData& output, BordersManagementMode mode,
                             const Size& maskSize, int borderValue, const StructuringElementShape& shape);

/// Removes dark details that are smaller than the element: dilates, then erodes.
VYK_API bool CloseImageMorpho(const PixelData& input, PixelData& output, BordersManagementMode mode,
                              const Size& maskSize, int borderValue, const StructuringElementShape& shape);

/// Writes the difference between the largest and the smallest pixel.
VYK_API bool ComputeMorphoGradient(const PixelData& input, PixelData& output, BordersManagementMode mode,
                                   const Size& maskSize, int borderValue,
                                   const StructuringElementShape& shape);

/// Lets the bright parts of the output grow inside those of the input, until nothing changes. For type 8u and
/// the shapes Cross3x3 and Square3x3.
VYK_API bool ReconstructImageByDilation(const PixelData& input, PixelData& output,
                                        StructuringElementShape shape);

}  // namespace ip_ipp

/// For the layouts Y and RGB_Planar, with every border but mirrorXTrans and fullPadding, for which these
/// throw std::runtime_error.
namespace ip_cpp
{

VYK_API bool ErodeImage(const PixelData& input, PixelData& output, BordersManagementMode mode,
                        const Size& maskSize, int borderValue, const StructuringElementShape& shape);
VYK_API bool DilateImage(const PixelData& input, PixelData& output, BordersManagementMode mode,
                         const Size& maskSize, int borderValue, const StructuringElementShape& shape);
VYK_API bool OpenImageMorpho(const PixelData& input, PixelData& output, BordersManagementMode mode,
                             const Size& maskSize, int borderValue, const StructuringElementShape& shape);
VYK_API bool CloseImageMorpho(const PixelData& input, PixelData& output, BordersManagementMode mode,
                              const Size& maskSize, int borderValue, const StructuringElementShape& shape);
VYK_API bool ComputeMorphoGradient(const PixelData& input, PixelData& output, BordersManagementMode mode,
                                   const Size& maskSize, int borderValue,
                                   const StructuringElementShape& shape);

/// Takes every shape, with 3 x 3 pixels.
VYK_API bool ReconstructImageByDilation(const PixelData& input, PixelData& output,
                                        StructuringElementShape shape);

}  // namespace ip_cpp

/// Erodes so many times in a row. The output may be the input.
VYK_API bool ErodeImageMultipleTimes(const PixelData& input, PixelData& output, BordersManagementMode mode,
                                     const Size& maskSize, int borderValue,
                                     const StructuringElementShape& shape, int count);

/// Dilates so many times in a row. The output may be the input.
VYK_API bool DilateImageMultipleTimes(const PixelData& input, PixelData& output, BordersManagementMode mode,
                                      const Size& maskSize, int borderValue,
                                      const StructuringElementShape& shape, int count);

}  // namespace Vyk
