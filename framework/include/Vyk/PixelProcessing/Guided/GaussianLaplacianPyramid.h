#pragma once

#include <Vyk/PixelProcessing/Guided/MGFFilterBase.h>

class VYKImage;
class VYKImageLocal;

namespace Vyk
{

enum class LaplacianPyramid : std::int32_t
{
    WithLaplacian = 0,
    GaussianOnly = 1,  ///< leaves the list of Laplacian levels alone
};

/// Splits a gray 16s image into the scales of a filter, with that filter's sizes and rectangles. A Gaussian
/// level has pixels in its input rectangle; the first shares those of the input. A Laplacian level is what
/// the next Gaussian level lacks, over the output rectangle and twice the radius around it.
VYK_API bool ComputeGaussianLaplacianPyramid(const VYKImage& inputImage, const std::vector<Size>& sizes,
                                             const LaplacianPyramid& mode, const std::vector<Rect>& inRois,
                                             const std::vector<Rect>& outRois,
                                             const MGFFilterBase::Parameters& parameters,
                                             std::vector<std::unique_ptr<VYKImage>>& gaussian,
                                             std::vector<std::unique_ptr<VYKImageLocal>>& laplacian);

}  // namespace Vyk
