#pragma once

#include <Vyk/Foundation/Geometry/Rect.h>
#include <Vyk/Foundation/Samples/SampleFormat.h>

#include "Foundation/Memory/LargeMemory.h"

#include <cstddef>
#include <optional>

#include <opencv2/core.hpp>

namespace Vyk
{

class PixelData;
enum class BordersManagementMode : std::int32_t;
enum class StructuringElementShape : std::int32_t;

/// What OpenCV needs to work on the pixels of the framework, without copies.
namespace OpenCVHelpers
{

cv::Size ConvertVykSizeToCVSize(const Size& size);

// These throw std::runtime_error for what OpenCV does not have.

int GetOpenCVSampleType(SampleType type, int channelCount);
int GetOpenCVBorderType(BordersManagementMode mode);

/// A matrix on the pixels of a Y or RGB_Interlaced image.
std::optional<cv::Mat> WrapImageInMat(PixelData& image);

/// A matrix on one plane of a planar image. Nothing may be written through that of a constant image.
cv::Mat WrapPlane(const PixelData& image, int plane);

/// A matrix in our memory for OpenCV to write into, which would take that of the host's heap.
cv::Mat CreateMatrix(const cv::Size& size, int type, LargeVector<std::byte>& memory);

/// Empty, with a logged error, for a disc that is not as wide as high.
std::optional<cv::Mat> GetStructuringElement(const StructuringElementShape& shape, const Size& size);
cv::Mat MakeDiscKernel(int diameter);

/// The smallest rectangle of whole pixels around the scaled one.
Rect RescaleROI(const Rect& rect, double factorX, double factorY);

/// Resizes a part of one plane into a part of another. Strides count bytes; the type is OpenCV's.
void ResizeRegion(const void* input, void* output, const Rect& inputRegion, const Rect& outputRegion,
                  int interpolation, std::size_t inputStride, std::size_t outputStride, int type);

/// Resizes an image of one plane, of type 8u, 16s or 32f.
bool ResizePixelData(const PixelData& input, PixelData& output, int interpolation, int type);

}  // namespace OpenCVHelpers
}  // namespace Vyk
