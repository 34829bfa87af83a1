#pragma once

#include <Vyk/PixelProcessing/ImageTools/ImageTools.h>

#include "PixelProcessing/Resize/Resampler.h"

/// What the parts of one resize share.
struct ResizeWithROIPreparedData
{
    Vyk::Size input;
    Vyk::Size output;
    ImageTools::InterpolationType interpolation;
    ImageTools::AntialiasingType antialiasing;
    Vyk::Resampler resampler;
};

namespace Vyk
{

// The resize of the image tools for samples of every type. They log why they refuse.

bool PrepareResize(const ImageTools& tools, const Size& input, const Size& output,
                   ImageTools::InterpolationType interpolation, ImageTools::AntialiasingType antialiasing,
                   std::shared_ptr<const ResizeWithROIPreparedData>& prepared);

bool ComputeResizeInputROI(const Rect& outputROI, const ResizeWithROIPreparedData& prepared, Rect& inputROI);

/// The source holds the input region only.
bool ResizePlane(SampleType type, const SourcePlane& source, const TargetPlane& target, const Rect& inputROI,
                 const Rect& outputROI, const ResizeWithROIPreparedData& prepared);

}  // namespace Vyk
