/*
 * Runs one of OpenCV's morphological operations on each plane of an image, writing straight into
 * the memory of the output. The gradient is put together from an erosion and a dilation, and an
 * image that wraps around is first extended by its opposite edges. GetUsefulMaskSize shrinks huge
 * masks beforehand, which keeps the element and those extensions small.
 */
#include "PixelProcessing/Filters/PlaneMorphology.h"

#include <Vyk/Core/Pixels/PixelData.h>

#include "PixelProcessing/OpenCVHelpers.h"

#include <opencv2/imgproc.hpp>

namespace Vyk
{

namespace
{

void ProcessPlane(const cv::Mat& from, cv::Mat& to, const MorphologyRule& rule, int borderType)
{
    // Even sizes take the place before the middle: 4 gives 1, where OpenCV's default would be 2.
    const cv::Point anchor((rule.element.cols - 1) / 2, (rule.element.rows - 1) / 2);
    const auto process = [&](cv::Mat& result, int operation) {
        cv::morphologyEx(from, result, operation, rule.element, anchor, 1, borderType,
                         cv::Scalar(rule.borderValue));
    };
    if (rule.operation != cv::MORPH_GRADIENT) return process(to, rule.operation);
    LargeVector<std::byte> memory;
    cv::Mat lowest = OpenCVHelpers::CreateMatrix(from.size(), from.type(), memory);
    // The erosion must come first and into its own memory, as the dilation may overwrite the
    // source.
    process(lowest, cv::MORPH_ERODE);
    process(to, cv::MORPH_DILATE);
    // OpenCV saturates here: for 16-bit samples, 32767 minus -1 stays 32767.
    to -= lowest;
}

/// OpenCV filters no image that continues at its opposite edge, but can build one.
void ProcessLoopedPlane(const cv::Mat& from, cv::Mat& to, const MorphologyRule& rule)
{
    // Opening and closing look twice as far as the element.
    const int columns = 2 * rule.element.cols, rows = 2 * rule.element.rows;
    LargeVector<std::byte> memory;
    cv::Mat extended =
        OpenCVHelpers::CreateMatrix({from.cols + 2 * columns, from.rows + 2 * rows}, from.type(), memory);
    // A 10x10 image with a 3x3 element grows to 22x22.
    cv::copyMakeBorder(from, extended, rows, rows, columns, columns, cv::BORDER_WRAP);
    // The replicated edge spoils only the outer margin, which is cut off next.
    ProcessPlane(extended, extended, rule, cv::BORDER_REPLICATE);
    extended({columns, rows, from.cols, from.rows}).copyTo(to);
}

}  // namespace

bool HasCenter(const Size& maskSize) { return maskSize.GetWidth() % 2 != 0 && maskSize.GetHeight() % 2 != 0; }

Size GetUsefulMaskSize(const MorphologyRequest& request, const PixelData& input)
{
    const Size& size = request.maskSize;
    const bool isSquare = size.GetWidth() == size.GetHeight();
    // Each side is limited by itself, which would change the proportions of an ellipse.
    if (request.shape == StructuringElementShape::Disc && !isSquare) return size;
    // Such a mask, even a disc, covers the image and its border from each pixel. Odd sizes stay odd.
    const std::int64_t covering = 2 * (std::int64_t{input.Width()} + input.Height()) + 1;
    // For 100x50 pixels covering is 301, so 1001 becomes 301 and 1000 becomes 302, while 302
    // stays.
    const auto limit = [covering](int side) {
        return side > covering + 1 ? Details::LimitToInt(covering + (side % 2 == 0)) : side;
    };
    return {limit(size.GetWidth()), limit(size.GetHeight())};
}

void ProcessMorphology(const PixelData& input, PixelData& output, const MorphologyRule& rule)
{
    for (int plane = 0; plane < input.NumBuffers(); ++plane)
    {
        const cv::Mat from = OpenCVHelpers::WrapPlane(input, plane);
        cv::Mat to = OpenCVHelpers::WrapPlane(output, plane);
        if (rule.borderType == cv::BORDER_WRAP)
            ProcessLoopedPlane(from, to, rule);
        else
            ProcessPlane(from, to, rule, rule.borderType);
    }
}

}  // namespace Vyk
