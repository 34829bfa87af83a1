/*
 * Transforms images of one channel into complex spectra and back with OpenCV, or with
 * TransformAnySize when a side has a slow length. A spectrum has one value for each pixel, row by
 * row, and must match the size of the output on the way back. Spectra and float images are
 * wrapped, so that results are written right into them. KernelFourierTransform lays a kernel into
 * a cleared image and uses the forward transform of ip_ipp, since the one of ip_cpp just reports
 * an error.
 */
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Filters/FourierTransform.h>
#include <Vyk/PixelProcessing/Operations/PixelCopy.h>

#include "Foundation/Log/FrameworkLog.h"
#include "PixelProcessing/Filters/FourierAnySize.h"
#include "PixelProcessing/OpenCVHelpers.h"
#include "PixelProcessing/PixelRows.h"

namespace Vyk
{

namespace
{

using Spectrum = std::vector<std::complex<float>>;

bool CheckImage(const PixelData& image, const char* function)
{
    if (image.IsInvalid() || image.SampleLayout() != kSampleLayoutY)
        return FailFmt("{}: invalid PixelData", function);
    if (image.SampleType() != kSampleType32f && image.SampleType() != kSampleType16s)
        return FailFmt("{}: unsupported sample type", function);
    return true;
}

bool IsSlow(const PixelData& image)
{
    return IsSlowFourierLength(image.Width()) || IsSlowFourierLength(image.Height());
}

/// Writes the real part of the inverse transform, not divided by the number of values.
void RestorePixels(const cv::Mat& spectrum, cv::Mat& pixels)
{
    // The transform of the conjugate values gives the conjugate result.
    LargeVector<std::byte> memory;
    cv::Mat values = OpenCVHelpers::CreateMatrix(spectrum.size(), spectrum.type(), memory);
    // The signs change in a copy, as the spectrum of the caller is constant.
    cv::multiply(spectrum, cv::Scalar(1, -1), values);
    TransformAnySize(values);
    cv::extractChannel(values, pixels, 0);
}

/// A matrix on the values, which OpenCV only reads when they are constant.
cv::Mat WrapSpectrum(const Spectrum& spectrum, const PixelData& image)
{
    return cv::Mat(image.Height(), image.Width(), CV_32FC2,
                   const_cast<std::complex<float>*>(spectrum.data()));
}

}  // namespace

namespace ip_ipp
{

bool ForwardFourierTransform(const PixelData& input, Spectrum& spectrum)
{
    if (!CheckImage(input, "Vyk::ip_ipp::ForwardFourierTransform")) return false;
    cv::Mat pixels = OpenCVHelpers::WrapPlane(input, 0);
    // Another type takes new memory, so the input image keeps its samples.
    if (input.SampleType() != kSampleType32f) pixels.convertTo(pixels, CV_32F);
    // This has to come before the vector is wrapped, as resizing may move its values.
    spectrum.resize(static_cast<std::size_t>(input.Width()) * input.Height());
    cv::Mat values = WrapSpectrum(spectrum, input);
    if (IsSlow(input))
    {
        // A reused vector still has old values, and insertChannel sets the real parts alone. The
        // imaginary parts must be 0.
        values = cv::Scalar();
        cv::insertChannel(pixels, values, 0);
        TransformAnySize(values);
    }
    else
        cv::dft(pixels, values, cv::DFT_COMPLEX_OUTPUT);
    return true;
}

bool BackwardFourierTransform(const Spectrum& spectrum, PixelData& output, bool normalize)
{
    constexpr const char* name = "Vyk::ip_ipp::BackwardFourierTransform";
    if (!CheckImage(output, name)) return false;
    if (spectrum.size() != static_cast<std::size_t>(output.Width()) * output.Height())
        return FailFmt("{}: sizes mismatch", name);
    cv::Mat pixels, to = OpenCVHelpers::WrapPlane(output, 0);
    // From here on, pixels shares the memory of a float output, and the result needs no copy. For
    // 16-bit output it stays empty until the transform allocates it.
    if (output.SampleType() == kSampleType32f) pixels = to;
    const cv::Mat values = WrapSpectrum(spectrum, output);
    if (IsSlow(output))
        RestorePixels(values, pixels);
    else
        cv::dft(values, pixels, cv::DFT_INVERSE | cv::DFT_REAL_OUTPUT);
    // Forward and backward together multiply by the number of values. A 4 x 4 image of 3s has 48
    // at (0, 0) of its spectrum, which comes back as 48 everywhere, and 48 / 16 is 3.
    if (normalize) pixels *= 1.0 / static_cast<double>(spectrum.size());
    if (output.SampleType() == kSampleType16s)
    {
        // OpenCV goes through 32-bit integers, which would overflow.
        cv::min(pixels, std::numeric_limits<std::int16_t>::max(), pixels);
        // Without the limit, values beyond 32 bits would turn into the lowest integer and end as
        // -32768. Values that are too low end there anyway, so they need no limit of their own.
        pixels.convertTo(to, CV_16S);
    }
    return true;
}

// Slow lengths have their own path in both transforms, so images need no padding to a better size.
bool FourierTransformNeedsSizeOptimization() { return false; }
int GetFourierTransformOptimalProcessingSize(int size) { return size; }

}  // namespace ip_ipp

namespace ip_cpp
{

bool ForwardFourierTransform(const PixelData&, Spectrum&)
{
    return FailFmt("{}: Cannot use vDSP on non apple machine", "Vyk::ip_cpp::ForwardFourierTransform");
}

bool BackwardFourierTransform(const Spectrum&, PixelData&, bool)
{
    return FailFmt("{}: Cannot use vDSP on non apple machine", "Vyk::ip_cpp::BackwardFourierTransform");
}

bool FourierTransformNeedsSizeOptimization() { return false; }
int GetFourierTransformOptimalProcessingSize(int size) { return size; }

}  // namespace ip_cpp

bool KernelFourierTransform(const float* kernel, int kernelWidth, int kernelHeight, int width, int height,
                            Spectrum& spectrum)
{
    constexpr const char* name = "Vyk::KernelFourierTransform";
    // A kernel that fits also has a place of its own for each value when they wrap round below.
    if (width < kernelWidth || height < kernelHeight)
        return FailFmt("{}: Invalid kernel size. Must me smaller than Fourier transform size.", name);
    PixelData padded(kSampleType32f, kSampleLayoutY, width, height, "");
    if (!ip_ipp::ClearPixelData(padded)) return FailFmt("{}: Failed to clear padded kernel.", name);
    // The centre of the kernel goes to (0, 0); what lies before it, to the opposite edges.
    for (int y = 0; y < kernelHeight; ++y)
    {
        // Rows and columns wrap in the same way. With a size of 8, a kernel of 3 goes to 7, 0 and
        // 1, and a kernel of 4 to 6, 7, 0 and 1, so that its third value is at 0.
        const std::span<float> row = RowOf<float>(padded, 0, (height - kernelHeight / 2 + y) % height);
        for (int x = 0; x < kernelWidth; ++x)
            row[(width - kernelWidth / 2 + x) % width] = *kernel++;
    }
    return ip_ipp::ForwardFourierTransform(padded, spectrum) ||
           FailFmt("{} failed to compute the Fourier transform of the padded kernel.", name);
}

}  // namespace Vyk
