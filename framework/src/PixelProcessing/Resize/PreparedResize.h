#pragma once

#include <Vyk/PixelProcessing/ImageTools/ImageTools.h>

#include "PixelProcessing/Resize/Resampler.h"

class VYKImageInfo;
struct RescaleImagePreparedData;
struct ResizeImagePreparedData;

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

/// What does all of the step from one image to the other by mixing pixels; null when there is more to it, or
/// when the step is for other images.
const Resampler* FindMixer(const VYKImageInfo& input, const VYKImageInfo& output,
                           const RescaleImagePreparedData& prepared);
const Resampler* FindMixer(const ResizeImagePreparedData& prepared);

}  // namespace Vyk
