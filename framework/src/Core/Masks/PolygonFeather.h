#pragma once

#include <vector>

#include <opencv2/core.hpp>

namespace Vyk
{

/// Draws a polygon that was blurred in the whole image. The tile holds zeros and lies at the origin in the
/// image; the kernel has an odd size. The time does not grow with it.
void DrawFeatheredPolygon(const std::vector<cv::Point>& vertices, int kernelSize, const cv::Size& imageSize,
                          const cv::Point& origin, const cv::Mat& tile);

}  // namespace Vyk
