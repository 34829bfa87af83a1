/*
 * Copies the three planes of a planar RGB image into one interlaced OpenCV matrix. The caller has
 * to bring a matrix that already has the matching size and pixel type, since a difference in
 * either ends in failure before any pixel is written.
 */
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Core/Pixels/PixelDataChecks.h>
#include <Vyk/PixelProcessing/Conversion/OpenCVConversion.h>

#include "Foundation/Errors/Checks.h"
#include "PixelProcessing/OpenCVHelpers.h"

#include <array>

namespace Vyk::OpenCVHelpers
{

template <class T>
bool ConvertPixelDataToCVMat(const PixelData& image, cv::Mat& matrix)
{
    constexpr const char* name = "Vyk::OpenCVHelpers::ConvertPixelDataToCVMat";
    constexpr SampleType type = sizeof(T) == 1 ? kSampleType8u : kSampleType16s;
    // The message quotes the condition, with these blanks.
    // clang-format off
    VYK_REQUIRE(false, Vyk::CheckPixelDataTypesLayouts(image,
        {Vyk::kSampleType16s, Vyk::kSampleType16u, Vyk::kSampleType8u}, {Vyk::kSampleLayoutRGB_Planar}) &&
        "Input must be in 8u, 16s or 16u in RGB Planar format.");
    // clang-format on
    if (image.SampleType() != type) return FailFmt("{}: sample type and conversion type missmatch", name);
    // With the size check below, this keeps cv::merge in the memory the matrix already has. For
    // another size or type it would allocate anew, and memory shared with the caller would stay
    // unwritten.
    if (matrix.type() != GetOpenCVSampleType(type, image.NumChannels()))
        return FailFmt("{}: opencv image type missmatch required pixel type", name);
    if (image.Width() != matrix.cols || image.Height() != matrix.rows)
        return FailFmt("{}: size mismatch", name);
    // An empty matrix that passed the checks has nothing to fill, which counts as success.
    if (!matrix.empty())
        cv::merge(std::array{WrapPlane(image, 0), WrapPlane(image, 1), WrapPlane(image, 2)}, matrix);
    return true;
}

template VYK_API bool ConvertPixelDataToCVMat<std::uint8_t>(const PixelData&, cv::Mat&);
template VYK_API bool ConvertPixelDataToCVMat<std::int16_t>(const PixelData&, cv::Mat&);

}  // namespace Vyk::OpenCVHelpers
