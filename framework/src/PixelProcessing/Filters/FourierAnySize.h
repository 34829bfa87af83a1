#pragma once

#include <opencv2/core.hpp>

namespace Vyk
{

/// Whether OpenCV's transform takes long for a row of so many values: as the square of the length, when it is
/// a large prime number.
bool IsSlowFourierLength(int length);

/// The Fourier transform of a matrix of complex floats in place, fast for every size.
void TransformAnySize(cv::Mat& values);

}  // namespace Vyk
