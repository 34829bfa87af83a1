#pragma once

#include <Vyk/Foundation/Export.h>

namespace cv
{
class Mat;
}

namespace Vyk
{

class PixelData;

namespace OpenCVHelpers
{

/// Copies a planar RGB image into a matrix of three channels that has its size and sample type. T is that of
/// the samples: std::uint8_t or std::int16_t.
template <class T>
VYK_API bool ConvertPixelDataToCVMat(const PixelData& image, cv::Mat& matrix);

}  // namespace OpenCVHelpers
}  // namespace Vyk
