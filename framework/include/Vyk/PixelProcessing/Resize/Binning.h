#pragma once

#include <Vyk/Foundation/Geometry/Rect.h>
#include <Vyk/Foundation/Geometry/Size.h>
#include <Vyk/Foundation/Samples/SampleFormat.h>

class VYKImage;

namespace Vyk
{

// Images of type 32f are reduced in parts: each new pixel is the mean of the area that it covers.

/// The part of the output that a part of the input determines.
VYK_API bool ComputeDownSampleByBinningOutputROI(const Size& inputSize, const Size& outputSize,
                                                 const Rect& inputROI, Rect& outputROI);

namespace ip_ipp
{

/// The part of the input that a part of the output needs.
VYK_API bool ComputeDownSampleByBinningInputROI(SampleType type, const Size& inputSize,
                                                const Size& outputSize, const Rect& outputROI,
                                                Rect& inputROI);

/// Writes one part of the output.
VYK_API bool DownSampleByBinning(const VYKImage& input, VYKImage& output, const Rect& outputROI);

}  // namespace ip_ipp

namespace ip_cpp
{

/// The part of the input that a part of the output needs, for any sample type.
VYK_API bool ComputeDownSampleByBinningInputROI(SampleType type, const Size& inputSize,
                                                const Size& outputSize, const Rect& outputROI,
                                                Rect& inputROI);

/// For images of one plane; throws std::runtime_error for others.
VYK_API bool DownSampleByBinning(const VYKImage& input, VYKImage& output, const Rect& outputROI);

}  // namespace ip_cpp
}  // namespace Vyk
