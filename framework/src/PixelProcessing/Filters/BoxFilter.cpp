#include "PixelProcessing/Filters/BoxFilter.h"

#include <Vyk/PixelProcessing/Operations/PixelCopy.h>

#include "PixelProcessing/Filters/WindowSums.h"
#include "PixelProcessing/OpenCVHelpers.h"
#include "PixelProcessing/Overlap.h"
#include "PixelProcessing/PixelRows.h"

#include <bit>

#include <opencv2/imgproc.hpp>

namespace Vyk
{

namespace
{

/// OpenCV keeps so many rows, and counts the cells in an integer.
constexpr int kLargestSide = 1 << 15;

struct Mask
{
    cv::Size size;
    cv::Point anchor;
    int borderType;
};

/// Whether a sample has spoiled the running sums. Each lies in one of the windows looked at, whose mean it
/// makes as large as itself.
bool HasOutlier(const cv::Mat1f& means, const Mask& mask)
{
    for (int y = mask.anchor.y; y < means.rows + mask.size.height - 1; y += mask.size.height)
        for (int x = mask.anchor.x; x < means.cols + mask.size.width - 1; x += mask.size.width)
            if (!FitsRunningSums(means(std::min(y, means.rows - 1), std::min(x, means.cols - 1))))
                return true;
    return false;
}

void WriteMeansOfFloats(const cv::Mat& source, const Mask& mask, cv::Mat& means)
{
    const auto [size, anchor, borderType] = mask;
    cv::Mat1d windows;
    source.convertTo(windows, CV_64F);
    cv::copyMakeBorder(windows, windows, anchor.y, size.height - 1 - anchor.y, anchor.x,
                       size.width - 1 - anchor.x, borderType);
    SumWindows(windows[0], windows.cols, windows.rows, size.width, size.height);
    windows(cv::Rect({}, source.size())).convertTo(means, means.type(), 1.0 / size.area());
}

/// Whether the filter of OpenCV makes means of bytes too large: where it would divide by a power of two.
bool IsRoundedUp(const cv::Size& size)
{
    return size.area() <= 256 && std::has_single_bit(static_cast<unsigned>(size.area()));
}

void WriteMeansOfBytes(const cv::Mat& source, const Mask& mask, cv::Mat& means)
{
    LargeVector<std::byte> memory;
    cv::Mat sums = OpenCVHelpers::CreateMatrix(source.size(), CV_16U, memory);
    cv::boxFilter(source, sums, CV_16U, mask.size, mask.anchor, false, mask.borderType);
    // Less than the distance between a half and the next mean, so that halves are rounded up as elsewhere.
    const double fraction = 1.0 / mask.size.area();
    sums.convertTo(means, means.type(), fraction, fraction / 4);
}

/// For sides up to kLargestSide.
void FilterPlane(const cv::Mat& source, const Mask& mask, cv::Mat& means)
{
    if (source.depth() == CV_8U && IsRoundedUp(mask.size)) return WriteMeansOfBytes(source, mask, means);
    cv::boxFilter(source, means, -1, mask.size, mask.anchor, true, mask.borderType);
    if (source.depth() == CV_32F && HasOutlier(means, mask)) WriteMeansOfFloats(source, mask, means);
}

/// Takes back the means whose windows leave the image.
void RestoreBorders(const cv::Mat& source, const Mask& mask, cv::Mat& means)
{
    const cv::Point first = mask.anchor,
                    end = cv::Point(source.size() - mask.size) + mask.anchor + cv::Point(1, 1);
    cv::Mat inside;
    if (first.x < end.x && first.y < end.y) inside = means(cv::Rect(first, end)).clone();
    source.copyTo(means);
    if (!inside.empty()) inside.copyTo(means(cv::Rect(first, end)));
}

}  // namespace

bool FilterBox(const PixelData& input, const Size& maskSize, PixelData& output, BordersManagementMode mode)
{
    using enum BordersManagementMode;
    const cv::Size size = OpenCVHelpers::ConvertVykSizeToCVSize(maskSize);
    if (!AreApart(output, input)) return false;
    if (size.width < 1 || size.height < 1) return ip_ipp::CopyPixelData(input, output);
    if (mode != mirrorBorder && mode != replicateEdgesBorder) return false;
    if (maskSize.Max() > kLargestSide) return false;
    const Mask mask{size,
                    {(size.width - 1) / 2, (size.height - 1) / 2},
                    mode == mirrorBorder ? cv::BORDER_REFLECT_101 : cv::BORDER_REPLICATE};
    for (int plane = 0; plane < input.NumBuffers(); ++plane)
    {
        cv::Mat means = OpenCVHelpers::WrapPlane(output, plane);
        FilterPlane(OpenCVHelpers::WrapPlane(input, plane), mask, means);
    }
    return true;
}

bool FilterBoxLikeConvolution(const PixelData& input, const Size& maskSize, PixelData& output,
                              BordersManagementMode mode)
{
    using enum BordersManagementMode;
    if (!AreApart(output, input) || maskSize.Min() < 1 || maskSize.Max() > kLargestSide) return false;
    const cv::Size size = OpenCVHelpers::ConvertVykSizeToCVSize(maskSize);
    const Mask mask{size,
                    {size.width / 2, size.height / 2},
                    mode == mirrorBorder  ? cv::BORDER_REFLECT
                    : mode == zeroPadding ? cv::BORDER_CONSTANT
                                          : cv::BORDER_REPLICATE};
    for (int plane = 0; plane < input.NumBuffers(); ++plane)
    {
        const cv::Mat source = OpenCVHelpers::WrapPlane(input, plane);
        cv::Mat means = OpenCVHelpers::WrapPlane(output, plane);
        FilterPlane(source, mask, means);
        if (mode != mirrorBorder && mode != zeroPadding && mode != replicateEdgesBorder)
            RestoreBorders(source, mask, means);
    }
    return true;
}

}  // namespace Vyk
