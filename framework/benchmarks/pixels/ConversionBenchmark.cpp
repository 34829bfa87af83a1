/*
 * Compares Vyk's conversions between sample types and channel layouts with those of OpenCV, and
 * its copying of planes with memcpy. For OpenCV, the images are wrapped in matrices that use the
 * same memory, so both sides read the same source and write to the same target. The targets
 * already have the size and type that OpenCV wants, which keeps it from allocating new ones during
 * the timing.
 */
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Conversion/PixelConversion.h>
#include <Vyk/PixelProcessing/Operations/PixelCopy.h>

#include "Support/Ratio.h"

#include <cstring>

#include <opencv2/imgproc.hpp>

using namespace Vyk;

namespace
{

constexpr int kWidth = 6000, kHeight = 4000;

PixelData MakeImage(SampleType type, SampleLayout layout)
{
    PixelData image(type, layout, kWidth, kHeight, "");
    // The byte 0x3C makes 60 in 8 bits, 0x3C3C = 15420 in 16 bits and about 0.0115 as a float, so
    // the filling suits each of the sample types used here.
    for (int plane = 0; plane < image.NumBuffers(); ++plane)
        std::memset(image.Buffer(plane), 0x3C, static_cast<std::size_t>(image.RowStride()) * kHeight);
    return image;
}

// The matrix only borrows the pixels, so the image must outlive it. OpenCV counts the row step in
// bytes.
cv::Mat Wrap(PixelData& image, int cvType, int plane = 0)
{
    return cv::Mat(kHeight, kWidth, cvType, image.Buffer(plane), image.RowStride());
}

std::vector<cv::Mat> WrapPlanes(PixelData& image)
{
    return {Wrap(image, CV_8U, 0), Wrap(image, CV_8U, 1), Wrap(image, CV_8U, 2)};
}

void ConvertType(benchmark::State& state, SampleType from, int cvFrom, SampleType to, int cvTo, double scale)
{
    // Holds OpenCV to one thread. The setting is global and outlasts this benchmark.
    cv::setNumThreads(1);
    PixelData source = MakeImage(from, kSampleLayoutY);
    PixelData target = MakeImage(to, kSampleLayoutY);
    const cv::Mat cvSource = Wrap(source, cvFrom);
    cv::Mat cvTarget = Wrap(target, cvTo);
    // Only OpenCV is told the scale. ConvertPixelData has just the two images to go by.
    CompareTimes(
        state, [&] { ConvertPixelData(source, target); }, [&] { cvSource.convertTo(cvTarget, cvTo, scale); });
}

void MergePlanes(benchmark::State& state)
{
    cv::setNumThreads(1);
    PixelData planar = MakeImage(kSampleType8u, kSampleLayoutRGB_Planar);
    PixelData interlaced = MakeImage(kSampleType8u, kSampleLayoutRGB_Interlaced);
    const std::vector<cv::Mat> planes = WrapPlanes(planar);
    cv::Mat pixels = Wrap(interlaced, CV_8UC3);
    CompareTimes(
        state, [&] { ConvertPixelData(planar, interlaced); }, [&] { cv::merge(planes, pixels); });
}

void SplitPixels(benchmark::State& state)
{
    cv::setNumThreads(1);
    PixelData planar = MakeImage(kSampleType8u, kSampleLayoutRGB_Planar);
    PixelData interlaced = MakeImage(kSampleType8u, kSampleLayoutRGB_Interlaced);
    // cv::split keeps these matrices because they fit its result, and so it writes into the planar
    // image.
    std::vector<cv::Mat> planes = WrapPlanes(planar);
    const cv::Mat pixels = Wrap(interlaced, CV_8UC3);
    CompareTimes(
        state, [&] { ConvertPixelData(interlaced, planar); }, [&] { cv::split(pixels, planes); });
}

void ReorderPixels(benchmark::State& state)
{
    cv::setNumThreads(1);
    PixelData rgb = MakeImage(kSampleType8u, kSampleLayoutRGB_Interlaced);
    PixelData bgra = MakeImage(kSampleType8u, kSampleLayoutBGRA_Interlaced);
    const cv::Mat source = Wrap(rgb, CV_8UC3);
    cv::Mat target = Wrap(bgra, CV_8UC4);
    // The target has a channel more than the source; OpenCV sets it to 255.
    CompareTimes(
        state, [&] { ConvertPixelData(rgb, bgra); },
        [&] { cv::cvtColor(source, target, cv::COLOR_RGB2BGRA); });
}

void CopyPlanes(benchmark::State& state)
{
    PixelData source = MakeImage(kSampleType8u, kSampleLayoutRGB_Planar);
    PixelData target = MakeImage(kSampleType8u, kSampleLayoutRGB_Planar);
    CompareTimes(
        state, [&] { ip_ipp::CopyPixelData(source, target); },
        [&] {
            // Copies each plane as one run of 24,000,000 bytes, which takes rows without padding
            // for granted.
            for (int plane = 0; plane < 3; ++plane)
                std::memcpy(target.Buffer(plane), source.Buffer(plane), std::size_t{kWidth} * kHeight);
        });
}

}  // namespace

#define VYK_COMPARE(...) BENCHMARK_CAPTURE(__VA_ARGS__)->UseManualTime()->Unit(benchmark::kMillisecond)

// The last argument maps the full range of one type to that of the other: 255 * 257 = 65535, and
// the 60 from MakeImage becomes 15420. Floats count from 0 to 1.
VYK_COMPARE(ConvertType, 8u_to_16u, kSampleType8u, CV_8U, kSampleType16u, CV_16U, 257);
VYK_COMPARE(ConvertType, 8u_to_32f, kSampleType8u, CV_8U, kSampleType32f, CV_32F, 1 / 255.0);
VYK_COMPARE(ConvertType, 16u_to_8u, kSampleType16u, CV_16U, kSampleType8u, CV_8U, 1 / 257.0);
VYK_COMPARE(ConvertType, 16u_to_32f, kSampleType16u, CV_16U, kSampleType32f, CV_32F, 1 / 65535.0);
VYK_COMPARE(ConvertType, 32f_to_8u, kSampleType32f, CV_32F, kSampleType8u, CV_8U, 255);
VYK_COMPARE(ConvertType, 32f_to_16u, kSampleType32f, CV_32F, kSampleType16u, CV_16U, 65535);
BENCHMARK(MergePlanes)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(SplitPixels)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(ReorderPixels)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(CopyPlanes)->UseManualTime()->Unit(benchmark::kMillisecond);
