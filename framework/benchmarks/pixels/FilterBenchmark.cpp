/*
 * Compares Vyk's filters and transforms of whole planes with their OpenCV counterparts. Images
 * provides the noisy input, the output and OpenCV's views of both, and all benchmarks but
 * TransformAnyWidth build on it. Both sides read the same noise, and usually write to the same
 * output. What a filter needs besides, such as a kernel or a second result, is mostly made before
 * the timing.
 */
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Foundation/Geometry/Orientation.h>
#include <Vyk/PixelProcessing/Filters/BilateralFilter.h>
#include <Vyk/PixelProcessing/Filters/Convolution.h>
#include <Vyk/PixelProcessing/Filters/DistanceTransform.h>
#include <Vyk/PixelProcessing/Filters/FourierTransform.h>
#include <Vyk/PixelProcessing/Filters/GaussianFilter.h>
#include <Vyk/PixelProcessing/Filters/IntegralImage.h>
#include <Vyk/PixelProcessing/Filters/Laplacians.h>
#include <Vyk/PixelProcessing/Filters/Morphology.h>
#include <Vyk/PixelProcessing/Operations/Rotation.h>

#include "PixelProcessing/OpenCVHelpers.h"
#include "Support/Ratio.h"

#include <array>

#include <opencv2/imgproc.hpp>

using namespace Vyk;
using OpenCVHelpers::WrapPlane;

namespace
{

/// A noisy image of 24 megapixels and one for the results.
struct Images
{
    explicit Images(SampleType type) : Images(type, type, 0) {}
    // The output may have another sample type than the input and be larger by some rows and
    // columns.
    Images(SampleType inputType, SampleType outputType, int growth)
        : input(inputType, kSampleLayoutY, 6000, 4000, ""),
          output(outputType, kSampleLayoutY, 6000 + growth, 4000 + growth, "")
    {
        cv::setNumThreads(1);
        // The upper bound is excluded, so integer samples run from 0 to 254.
        cv::randu(from, 0, 255);
        to.setTo(0);
    }

    PixelData input, output;
    // Declared after the pixel data because they are views of it, and members are built in this
    // order.
    cv::Mat from = WrapPlane(input, 0), to = WrapPlane(output, 0);
};

void Convolve(benchmark::State& state, SampleType type)
{
    Images images(type);
    // The weights add up to 2.2 - 4 * 0.1 - 4 * 0.2 = 1, so even areas keep their value. The
    // kernel is symmetric, so it makes no difference that cv::filter2D does not turn it round as a
    // true convolution does.
    std::array<float, 9> kernel{-0.1f, -0.2f, -0.1f, -0.2f, 2.2f, -0.2f, -0.1f, -0.2f, -0.1f};
    // Uses the memory of the array, which must outlive it.
    const cv::Mat cvKernel(3, 3, CV_32F, kernel.data());
    CompareTimes(
        state,
        [&] {
            ip_ipp::ApplyConvolution(images.input, kernel.data(), 3, 3, images.output,
                                     BordersManagementMode::mirrorBorder);
        },
        [&] {
            // The depth -1 keeps the type of the source, and the anchor {-1, -1} is the centre of
            // the kernel.
            cv::filter2D(images.from, images.to, -1, cvKernel, {-1, -1}, 0, cv::BORDER_REFLECT);
        });
}

void SmoothGaussian(benchmark::State& state, SampleType type)
{
    Images images(type);
    CompareTimes(
        state,
        [&] {
            GaussianFilter(images.input, 1.0f, images.output, BordersManagementMode::replicateEdgesBorder);
        },
        [&] {
            // Seven pixels reach three sigmas to each side: 2 * 3 + 1.
            cv::GaussianBlur(images.from, images.to, {7, 7}, 1, 1, cv::BORDER_REPLICATE);
        });
}

// The caller must pass an orientation and an OpenCV code that mean the same flip.
void Flip(benchmark::State& state, SampleType type, OrientationType orientation, int cvCode)
{
    Images images(type);
    CompareTimes(
        state, [&] { Rotate(images.input, images.output, orientation); },
        [&] { cv::flip(images.from, images.to, cvCode); });
}

void SmoothBilateral(benchmark::State& state)
{
    // cv::bilateralFilter takes only bytes and floats.
    Images images(kSampleType32f);
    CompareTimes(
        state,
        [&] {
            // Mind the order: 1.5 and 20 here, but in OpenCV first 20 for the colours and then 1.5
            // for the distance.
            ApplyBilateralFilter(images.input, images.output, 5, 1.5f, 20,
                                 BordersManagementMode::replicateEdgesBorder);
        },
        [&] { cv::bilateralFilter(images.from, images.to, 5, 20, 1.5, cv::BORDER_REPLICATE); });
}

void Erode(benchmark::State& state)
{
    Images images(kSampleType8u);
    const cv::Mat element = cv::getStructuringElement(cv::MORPH_RECT, {5, 5});
    CompareTimes(
        state,
        [&] {
            ip_ipp::ErodeImage(images.input, images.output, BordersManagementMode::replicateEdgesBorder,
                               Size(5, 5), 0, StructuringElementShape::Rectangle);
        },
        [&] {
            cv::erode(images.from, images.to, element, {-1, -1}, 1, cv::BORDER_REPLICATE);
        });
}

/// The second differences in both directions, which OpenCV finds one after the other.
void FindEdges(benchmark::State& state)
{
    // The second differences of bytes reach from 0 - 2 * 255 + 0 = -510 to 255 - 0 + 255 = 510,
    // which takes signed samples of 16 bits.
    Images images(kSampleType8u, kSampleType16s, 0);
    PixelData vertical(kSampleType16s, kSampleLayoutY, 6000, 4000, "");
    cv::Mat cvVertical = WrapPlane(vertical, 0);
    CompareTimes(
        state, [&] { ComputeLaplacians(images.input, images.output, vertical); },
        [&] {
            const cv::Mat differences = (cv::Mat_<float>(1, 3) << 1, -2, 1),
                          one = (cv::Mat_<float>(1, 1) << 1);
            // The first kernel runs along the rows and the second along the columns; the kernel
            // with the single 1 changes nothing in its direction. The neighbours 10, 50, 20 give
            // 10 - 100 + 20 = -70.
            cv::sepFilter2D(images.from, images.to, CV_16S, differences, one);
            cv::sepFilter2D(images.from, cvVertical, CV_16S, one, differences);
        });
}

void MeasureDistances(benchmark::State& state)
{
    Images images(kSampleType8u, kSampleType16u, 0);
    // OpenCV delivers floats here, which do not fit the 16-bit output. The matrix is allocated in
    // the first call and used again in the later ones.
    cv::Mat distances;
    // OpenCV measures the way to the nearest zero sample. About one in 255 samples of the noise is
    // zero.
    CompareTimes(
        state, [&] { ip_ipp::DistanceTransform(images.input, images.output, 0); },
        [&] { cv::distanceTransform(images.from, distances, cv::DIST_L2, cv::DIST_MASK_5); });
}

/// With a width that is a prime number.
void TransformAnyWidth(benchmark::State& state)
{
    cv::setNumThreads(1);
    // A length of 2003 cannot be split into smaller factors, as fast Fourier transforms like to
    // do.
    PixelData image(kSampleType32f, kSampleLayoutY, 2003, 1000, "");
    const cv::Mat pixels = WrapPlane(image, 0);
    // The const protects only the header of the matrix, not the samples, which are filled here.
    cv::randu(pixels, 0, 255);
    std::vector<std::complex<float>> spectrum;
    cv::Mat values;
    CompareTimes(
        state, [&] { ip_ipp::ForwardFourierTransform(image, spectrum); },
        [&] { cv::dft(pixels, values, cv::DFT_COMPLEX_OUTPUT); });
}

void Integrate(benchmark::State& state)
{
    // cv::integral puts a row and a column of zeros before the sums, so its result is 6001 x 4001.
    Images images(kSampleType32f, kSampleType32f, 1);
    CompareTimes(
        state, [&] { ip_ipp::ComputeIntegralImage(images.input, images.output); },
        [&] { cv::integral(images.from, images.to, CV_32F); });
}

}  // namespace

BENCHMARK_CAPTURE(Convolve, 8u, kSampleType8u)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Convolve, 16s, kSampleType16s)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Convolve, 32f, kSampleType32f)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(SmoothGaussian, 8u, kSampleType8u)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(SmoothGaussian, 16s, kSampleType16s)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(SmoothGaussian, 32f, kSampleType32f)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Flip, 8u_mirror, kSampleType8u, OrientationType::Turns0FlipH, 1)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);
// The code -1 flips both axes, which is the same as half a turn.
BENCHMARK_CAPTURE(Flip, 16s_half_turn, kSampleType16s, OrientationType::Turns2, -1)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK(SmoothBilateral)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(Erode)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(FindEdges)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(MeasureDistances)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(TransformAnyWidth)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(Integrate)->UseManualTime()->Unit(benchmark::kMillisecond);
