#include "PixelProcessing/Filters/BoxFilter.h"

#include <Vyk/PixelProcessing/Operations/PixelCopy.h>

#include "PixelProcessing/OpenCVHelpers.h"
#include "PixelProcessing/PixelRows.h"

#include <opencv2/imgproc.hpp>

namespace Vyk
{

bool FilterBox(const PixelData& input, const Size& maskSize, PixelData& output, BordersManagementMode mode)
{
    using enum BordersManagementMode;
    const cv::Size mask = OpenCVHelpers::ConvertVykSizeToCVSize(maskSize);
    if (SharePlane(input, output)) return false;
    if (mask.width < 1 || mask.height < 1) return ip_ipp::CopyPixelData(input, output);
    if (mode != mirrorBorder && mode != replicateEdgesBorder) return false;
    for (int plane = 0; plane < input.NumBuffers(); ++plane)
    {
        cv::Mat means = OpenCVHelpers::WrapPlane(output, plane);
        cv::boxFilter(OpenCVHelpers::WrapPlane(input, plane), means, -1, mask,
                      {(mask.width - 1) / 2, (mask.height - 1) / 2}, true,
                      mode == mirrorBorder ? cv::BORDER_REFLECT_101 : cv::BORDER_REPLICATE);
    }
    return true;
}

}  // namespace Vyk
