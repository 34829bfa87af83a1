#pragma once

#include <Vyk/Foundation/Geometry/Size.h>
#include <Vyk/PixelProcessing/Filters/StructuringElementShape.h>
#include <Vyk/PixelProcessing/Operations/BordersManagementMode.h>

#include <opencv2/core.hpp>

namespace Vyk
{

class PixelData;

/// What a caller asks for.
struct MorphologyRequest
{
    BordersManagementMode mode;
    Size maskSize;
    int borderValue;
    StructuringElementShape shape;
};

/// What opening, closing and the gradient demand, as their messages quote it.
constexpr const char* kOddMaskCondition =
    "Vyk::IsOdd(maskSize.GetWidth()) && Vyk::IsOdd(maskSize.GetHeight()) && \"cannot handle even sized "
    "masks\"";
bool HasCenter(const Size& maskSize);

/// The size of the mask without what lies beyond the image wherever the mask is placed.
Size GetUsefulMaskSize(const MorphologyRequest& request, const PixelData& input);

/// One of OpenCV's morphological operations and what it needs to know.
struct MorphologyRule
{
    int operation;
    cv::Mat element;
    int borderType;
    int borderValue;
};

/// Processes all planes of a planar image, which may be the output itself.
void ProcessMorphology(const PixelData& input, PixelData& output, const MorphologyRule& rule);

}  // namespace Vyk
