#include <Vyk/Core/PixelData.h>
#include <Vyk/PixelProcessing/Convolution.h>
#include <Vyk/PixelProcessing/GaussianFilter.h>
#include <Vyk/PixelProcessing/IntegralImage.h>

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
    Images(SampleType inputType, SampleType outputType, int growth)
        : input(inputType, kSampleLayoutY, 6000, 4000, ""),
          output(outputType, kSampleLayoutY, 6000 + growth, 4000 + growth, "")
    {
        cv::setNumThreads(1);
        cv::randu(from, 0, 255);
        to.setTo(0);
    }

    PixelData input, output;
    cv::Mat from = WrapPlane(input, 0), to = WrapPlane(output, 0);
};

void Convolve(benchmark::State& state, SampleType type)
{
    Images images(type);
    std::array<float, 9> kernel{-0.1f, -0.2f, -0.1f, -0.2f, 2.2f, -0.2f, -0.1f, -0.2f, -0.1f};
    const cv::Mat cvKernel(3, 3, CV_32F, kernel.data());
    CompareTimes(
        state,
        [&] {
            ip_ipp::ApplyConvolution(images.input, kernel.data(), 3, 3, images.output,
                                     BordersManagementMode::mirrorBorder);
        },
        [&] {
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
            cv::GaussianBlur(images.from, images.to, {7, 7}, 1, 1, cv::BORDER_REPLICATE);
        });
}

void Integrate(benchmark::State& state)
{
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
BENCHMARK(Integrate)->UseManualTime()->Unit(benchmark::kMillisecond);
