/*
 * Translates the framework's sizes, sample types and border modes into OpenCV's terms and puts
 * cv::Mat headers on memory that already exists. The matrices from WrapImageInMat, WrapPlane and
 * CreateMatrix do not own their pixels, so the image or vector behind them has to outlive them and
 * must not be reallocated meanwhile. The kernels are the exception, as they hold memory of their
 * own. ResizePixelData hands whole images to ResizeRegion, which wraps both regions and lets
 * cv::resize write straight into the target.
 */
#include "PixelProcessing/OpenCVHelpers.h"

#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Core/Pixels/PixelDataChecks.h>
#include <Vyk/PixelProcessing/Filters/StructuringElementShape.h>
#include <Vyk/PixelProcessing/Operations/BordersManagementMode.h>

#include "Foundation/Errors/Checks.h"
#include "Foundation/Samples/SampleDispatch.h"

#include <cmath>

#include <opencv2/imgproc.hpp>

namespace Vyk::OpenCVHelpers
{

cv::Size ConvertVykSizeToCVSize(const Size& size) { return {size.GetWidth(), size.GetHeight()}; }

int GetOpenCVSampleType(SampleType type, int channelCount)
{
    // The macros pack depth and channel count into one int: 16u with 3 channels is 2 + ((3 - 1) <<
    // 3) = 18.
    switch (type)
    {
        case kSampleType8u: return CV_8UC(channelCount);
        case kSampleType16s: return CV_16SC(channelCount);
        case kSampleType16u: return CV_16UC(channelCount);
        case kSampleType32f: return CV_32FC(channelCount);
        default: throw std::runtime_error("Unsupported sample type");
    }
}

int GetOpenCVBorderType(BordersManagementMode mode)
{
    switch (mode)
    {
        // A flag that keeps OpenCV from reading pixels around a submatrix. Alone it goes with
        // BORDER_CONSTANT, whose value is 0.
        case BordersManagementMode::isolatedBorder: return cv::BORDER_ISOLATED;
        // BORDER_REFLECT repeats the edge pixel, as in cba|abcd, while BORDER_REFLECT_101 below
        // leaves it out, as in dcb|abcd.
        case BordersManagementMode::mirrorBorder: return cv::BORDER_REFLECT;
        case BordersManagementMode::mirrorAroundEdge: return cv::BORDER_REFLECT_101;
        case BordersManagementMode::mirrorXTrans:
            throw std::runtime_error("xtrans border management is not supported");
        case BordersManagementMode::replicateEdgesBorder: return cv::BORDER_REPLICATE;
        case BordersManagementMode::loopImage: return cv::BORDER_WRAP;
        // Both share one constant that carries no colour. The fill value is a separate argument of
        // the OpenCV call, so zeroPadding needs a zero there.
        case BordersManagementMode::zeroPadding:
        case BordersManagementMode::constantBorder: return cv::BORDER_CONSTANT;
        default: throw std::runtime_error("unsupported border type");
    }
}

std::optional<cv::Mat> WrapImageInMat(PixelData& image)
{
    // The message quotes the condition, with these blanks.
    // clang-format off
    VYK_PRECONDITION(Vyk::CheckPixelDataTypesLayouts(image,
        {Vyk::kSampleType16s, Vyk::kSampleType16u, Vyk::kSampleType8u, Vyk::kSampleType32f},
        {Vyk::kSampleLayoutY, Vyk::kSampleLayoutRGB_Interlaced}) &&
        "Input must be in 8u, 16s, 16u, 32f in RGB interlaced or LayoutY format.");
    // clang-format on
    return cv::Mat(image.Height(), image.Width(),
                   GetOpenCVSampleType(image.SampleType(), image.NumChannels()), image.Buffer(0),
                   image.RowStride());
}

cv::Mat WrapPlane(const PixelData& image, int plane)
{
    // cv::Mat takes no pointer to constant pixels, hence the cast.
    return cv::Mat(image.Height(), image.Width(), GetOpenCVSampleType(image.SampleType(), 1),
                   const_cast<void*>(image.Buffer(plane)), image.RowStride());
}

std::optional<cv::Mat> GetStructuringElement(const StructuringElementShape& shape, const Size& size)
{
    switch (shape)
    {
        case StructuringElementShape::Cross3x3:
        case StructuringElementShape::Square3x3:
            // The two fixed shapes ignore the size: a request for 5x5 gets a warning and a 3x3
            // kernel.
            if (size != Size(3, 3))
                LogWarningFmt("structuring element will be resized from {}x{} to 3x3", size.GetWidth(),
                              size.GetHeight());
            return cv::getStructuringElement(
                shape == StructuringElementShape::Cross3x3 ? cv::MORPH_CROSS : cv::MORPH_RECT, {3, 3});
        case StructuringElementShape::Rectangle:
            return cv::getStructuringElement(cv::MORPH_RECT, ConvertVykSizeToCVSize(size));
        case StructuringElementShape::Disc:
            if (size.GetWidth() == size.GetHeight()) return MakeDiscKernel(size.GetWidth());
            return FailFmt<std::nullopt>("kernel of disc-shaped structuring element must be a square");
    }
    return FailFmt<std::nullopt>("unsupported structuring element");
}

cv::Mat CreateMatrix(const cv::Size& size, int type, LargeVector<std::byte>& memory)
{
    // Starting with a std::size_t keeps the product out of int, which 40000 x 40000 pixels of 4
    // bytes would overflow.
    memory.resize(std::size_t{1} * size.width * size.height * CV_ELEM_SIZE(type));
    return cv::Mat(size, type, memory.data());
}

cv::Mat MakeDiscKernel(int diameter)
{
    cv::Mat kernel = cv::Mat::zeros(diameter, diameter, CV_8U);
    const float radius = static_cast<float>(diameter) / 2;
    // Pixel centres lie at whole coordinates, so the middle of 4 pixels is 1.5. With radius 2, the
    // corner is at squared distance 4.5 and stays 0, while its neighbour at 2.5 becomes 1. For
    // diameter 3 even the corners are inside, 2 < 2.25.
    const float center = radius - 0.5f;
    for (int y = 0; y < diameter; ++y)
        for (int x = 0; x < diameter; ++x)
        {
            const float dx = static_cast<float>(x) - center, dy = static_cast<float>(y) - center;
            kernel.at<std::uint8_t>(y, x) = dx * dx + dy * dy < radius * radius;
        }
    return kernel;
}

Rect RescaleROI(const Rect& rect, double factorX, double factorY)
{
    const auto first = [](int position, double factor) {
        return static_cast<int>(std::floor(position * factor));
    };
    const auto last = [](int position, int length, double factor) {
        // The last pixel is inclusive, hence the - 1. Position 3 and length 5 at factor 0.5 span
        // 1.5 to 4.0, which gives the pixels 1 to 3.
        return static_cast<int>(std::ceil((static_cast<double>(position) + length) * factor)) - 1;
    };
    return Rect::FromPoints(
        {first(rect.GetX(), factorX), first(rect.GetY(), factorY)},
        {last(rect.GetX(), rect.GetWidth(), factorX), last(rect.GetY(), rect.GetHeight(), factorY)});
}

void ResizeRegion(const void* input, void* output, const Rect& inputRegion, const Rect& outputRegion,
                  int interpolation, std::size_t inputStride, std::size_t outputStride, int type)
{
    VYK_PRECONDITION(input && "Input buffer cannot be nullptr");
    VYK_PRECONDITION(output && "Output buffer cannot be nullptr");
    const auto wrap = [type](void* plane, const Rect& region, std::size_t stride) {
        // Strides turn signed before the product, so that a negative coordinate steps back instead
        // of wrapping to a huge offset.
        auto* first = static_cast<std::byte*>(plane) + region.GetY() * static_cast<std::ptrdiff_t>(stride) +
                      region.GetX() * static_cast<std::ptrdiff_t>(CV_ELEM_SIZE1(type));
        return cv::Mat(region.GetHeight(), region.GetWidth(), type, first, stride);
    };
    cv::Mat resized = wrap(output, outputRegion, outputStride);
    // The target already has the requested size and type, so cv::resize keeps its memory and the
    // result lands in the output buffer. With both factors 0, the scale follows from the two
    // sizes.
    cv::resize(wrap(const_cast<void*>(input), inputRegion, inputStride), resized, resized.size(), 0, 0,
               interpolation);
}

bool ResizePixelData(const PixelData& input, PixelData& output, int interpolation, int type)
{
    VYK_PRECONDITION(input.SampleType() == output.SampleType());
    VYK_PRECONDITION(input.NumBuffers() == 1 && output.NumBuffers() == 1);
    return SwitchOnExplicitType<kSampleType8u, kSampleType16s, kSampleType32f>(
        input.SampleType(), [&]<class>() {
            // The dispatch only restricts the sample types. The element size comes from type,
            // which the caller has to choose to match the samples.
            ResizeRegion(input.Buffer(0), output.Buffer(0), {0, 0, input.Width(), input.Height()},
                         {0, 0, output.Width(), output.Height()}, interpolation, input.RowStride(),
                         output.RowStride(), type);
            return true;
        });
}

}  // namespace Vyk::OpenCVHelpers
