/*
 * Times the library's resizing of one-plane images, from 6000 pixels in width, against OpenCV on
 * the same pixels. Every benchmark here goes through Compare, which prepares the two images and
 * gives CompareTimes one callable per side. The cv::Mat objects only refer to the memory of the
 * VYKImage objects, so both sides read one source and write one target. The registrations at the
 * end pair each of our methods with an OpenCV one and choose the widths.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/PixelProcessing/Resize/ResizeImage.h>
#include <Vyk/PixelProcessing/Resize/SubSampling.h>

#include "Support/Ratio.h"

#include <memory>

#include <opencv2/imgproc.hpp>

using namespace Vyk;

namespace
{

using Antialiasing = ImageTools::AntialiasingType;
using Interpolation = ImageTools::InterpolationType;

constexpr int kWidth = 6000, kHeight = 4000;

// The height follows from the width at 3:2, rounded down: 6000 gives 4000, and 1000 gives 666.
VYKImage MakeImage(int width, SampleType type)
{
    VYKImage image;
    VYKImage_Create(&image, width, width * 2 / 3, type, kSampleLayoutY, nullptr, "");
    return image;
}

// Copies nothing and owns nothing, so the image must outlive the result. Passing the row size in
// bytes keeps rows right where they have padding. Only channel 0 is wrapped, which suits the
// one-plane images of MakeImage.
cv::Mat Wrap(VYKImage& image, int cvType)
{
    return {image.GetHeight(), image.GetWidth(), cvType, image.GetChannelBufferAddress(0),
            static_cast<std::size_t>(image.GetRowByteSize())};
}

/// From 6000 pixels in width to the benchmark's argument.
template <class Ours>
void Compare(benchmark::State& state, SampleType type, int cvType, int cvInterpolation, const Ours& ours)
{
    cv::setNumThreads(1);
    VYKImage source = MakeImage(kWidth, type), target = MakeImage(static_cast<int>(state.range(0)), type);
    // The sample type and cvType must describe the same memory layout, as kSampleType16s and
    // CV_16S do.
    cv::Mat cvSource = Wrap(source, cvType), cvTarget = Wrap(target, cvType);
    // Writes through the wrapper, so our side sees the same noise. The upper bound is exclusive,
    // and the range stays that of 8 bits for the wider types too.
    cv::randu(cvSource, 0, 255);
    // The target already has the size and type that cv::resize is asked for, so it writes into
    // that memory and allocates no other.
    CompareTimes(
        state, [&] { ours(source, target); },
        [&] { cv::resize(cvSource, cvTarget, cvTarget.size(), 0, 0, cvInterpolation); });
}

void Resize(benchmark::State& state, SampleType type, int cvType, Interpolation interpolation,
            Antialiasing antialiasing, int cvInterpolation)
{
    // Created before Compare, so that making the tools is not part of the timed call.
    const std::unique_ptr<const ImageTools> tools(
        ImageTools::Create(ImageTools::ImplementationType::Portable, false));
    Compare(state, type, cvType, cvInterpolation, [&](const VYKImage& source, VYKImage& target) {
        ResizeImage(tools.get(), &source, &target, interpolation, antialiasing);
    });
}

/// What the loaders do with thumbnails that are too large.
void ReduceThumbnail(benchmark::State& state)
{
    Compare(state, kSampleType8u, CV_8U, cv::INTER_AREA, [&](const VYKImage& source, VYKImage& target) {
        ResizeImage(GetImageToolsInstance(), &source, &target, Interpolation::Linear,
                    Antialiasing::Antialiasing);
    });
}

void AverageBlocks(benchmark::State& state, SampleType type, int cvType)
{
    Compare(state, type, cvType, cv::INTER_AREA,
            [&](const VYKImage& source, VYKImage& target) { SubSampling_Mean(&source, &target, false); });
}

// From 6000 pixels these widths reduce by 6, 2 and 4/3, and 9000 enlarges by 1.5.
void Sizes(benchmark::internal::Benchmark* benchmark)
{
    benchmark->UseManualTime()->Unit(benchmark::kMillisecond)->Arg(1000)->Arg(3000)->Arg(4500)->Arg(9000);
}

// Leaves out 9000, because averaging over an area is meant for making images smaller.
void Reductions(benchmark::internal::Benchmark* benchmark)
{
    benchmark->UseManualTime()->Unit(benchmark::kMillisecond)->Arg(1000)->Arg(3000)->Arg(4500);
}

}  // namespace

// The name becomes text in the reported benchmark name, so it may start with a digit. The other
// arguments follow the state in the order of Resize.
#define VYK_RESIZE(name, ...) BENCHMARK_CAPTURE(Resize, name, __VA_ARGS__)

VYK_RESIZE(8u_nearest, kSampleType8u, CV_8U, Interpolation::Nearest, Antialiasing::None, cv::INTER_NEAREST)
    ->Apply(Sizes);
VYK_RESIZE(8u_linear, kSampleType8u, CV_8U, Interpolation::Linear, Antialiasing::None, cv::INTER_LINEAR)
    ->Apply(Sizes);
VYK_RESIZE(16s_linear, kSampleType16s, CV_16S, Interpolation::Linear, Antialiasing::None, cv::INTER_LINEAR)
    ->Apply(Sizes);
VYK_RESIZE(32f_linear, kSampleType32f, CV_32F, Interpolation::Linear, Antialiasing::None, cv::INTER_LINEAR)
    ->Apply(Sizes);
VYK_RESIZE(8u_cubic, kSampleType8u, CV_8U, Interpolation::Cubic, Antialiasing::None, cv::INTER_CUBIC)
    ->Apply(Sizes);
VYK_RESIZE(8u_area, kSampleType8u, CV_8U, Interpolation::Linear, Antialiasing::Antialiasing, cv::INTER_AREA)
    ->Apply(Reductions);
VYK_RESIZE(16s_area, kSampleType16s, CV_16S, Interpolation::Linear, Antialiasing::Antialiasing,
           cv::INTER_AREA)
    ->Apply(Reductions);
BENCHMARK(ReduceThumbnail)->UseManualTime()->Unit(benchmark::kMillisecond)->Arg(1000);
BENCHMARK_CAPTURE(AverageBlocks, 8u, kSampleType8u, CV_8U)->Apply(Reductions);
BENCHMARK_CAPTURE(AverageBlocks, 16s, kSampleType16s, CV_16S)->Apply(Reductions);
