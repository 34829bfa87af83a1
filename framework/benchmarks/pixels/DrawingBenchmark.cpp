/*
 * Compares Vyk's drawing of filled rectangles, thick lines and mask overlays with the nearest
 * OpenCV calls. The matrices share the memory of the Vyk images, so both sides draw into the same
 * pixels. Nothing is reset between runs: each one draws over what the runs before it have left.
 */
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Drawing/LineDrawing.h>
#include <Vyk/PixelProcessing/Drawing/MaskOverlay.h>
#include <Vyk/PixelProcessing/Drawing/RectangleDrawing.h>
#include <Vyk/PixelProcessing/Operations/PixelFill.h>

#include "PixelProcessing/OpenCVHelpers.h"
#include "Support/Ratio.h"

#include <opencv2/imgproc.hpp>

using namespace Vyk;

namespace
{

constexpr int kWidth = 3000, kHeight = 2000;

PixelData MakeImage(SampleType type, SampleLayout layout)
{
    PixelData image(type, layout, kWidth, kHeight, "");
    FillPixelData(image, 100.0f);
    return image;
}

void DrawRectangle(benchmark::State& state, SampleType type, SampleLayout layout)
{
    PixelData image = MakeImage(type, layout);
    // Copying a cv::Mat copies its header only, so the matrix still refers to the pixels of the
    // image.
    cv::Mat matrix = *OpenCVHelpers::WrapImageInMat(image);
    CompareTimes(
        state,
        [&] {
            DrawFilledRect(image, {10, 10, kWidth - 20, kHeight - 20}, {1, 2, 3});
        },
        [&] {
            // Leaves a border of 10 pixels and fills 2980 x 1980.
            cv::rectangle(matrix, cv::Rect(10, 10, kWidth - 20, kHeight - 20), {1, 2, 3}, cv::FILLED);
        });
}

void DrawDiagonalSegment(benchmark::State& state)
{
    PixelData image = MakeImage(kSampleType8u, kSampleLayoutY);
    cv::Mat matrix = OpenCVHelpers::WrapPlane(image, 0);
    CompareTimes(
        state,
        [&] {
            DrawSegment(image, {0, 0}, {kWidth, kHeight}, 10, {1});
        },
        [&] {
            // OpenCV's 20 is the whole thickness of the line, while DrawSegment gets 10. The end
            // point lies just outside the last pixel, (2999, 1999), and cv::line clips the line to
            // the image.
            cv::line(matrix, {0, 0}, {kWidth, kHeight}, 1, 20);
        });
}

/// OpenCV has no such mix; it gets one with the same weight everywhere.
void DrawOverlay(benchmark::State& state)
{
    PixelData image = MakeImage(kSampleType8u, kSampleLayoutRGB_Planar);
    const PixelData mask = MakeImage(kSampleType8u, kSampleLayoutY);
    // The image is source and target at once.
    CompareTimes(
        state, [&] { OverlayPixelData(image, mask, image, OverlayParams("Red"), 2); },
        [&] {
            for (int plane = 0; plane < 3; ++plane)
            {
                cv::Mat matrix = OpenCVHelpers::WrapPlane(image, plane);
                // A sample of 200 under a mask of 100 becomes 0.5 * 200 + 0.5 * 100 = 150. The
                // mask has a single plane, so the colour planes are mixed with it one by one.
                cv::addWeighted(matrix, 0.5, OpenCVHelpers::WrapPlane(mask, 0), 0.5, 0, matrix);
            }
        });
}

}  // namespace

BENCHMARK_CAPTURE(DrawRectangle, 8u_Y, kSampleType8u, kSampleLayoutY)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(DrawRectangle, 8u_RGB, kSampleType8u, kSampleLayoutRGB_Interlaced)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(DrawRectangle, 16s_Y, kSampleType16s, kSampleLayoutY)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK(DrawDiagonalSegment)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(DrawOverlay)->UseManualTime()->Unit(benchmark::kMillisecond);
