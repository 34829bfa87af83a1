/*
 * Times the framework's masks on a 3000 by 2000 image. Brush strokes and a polygon are drawn into
 * masks and compared with OpenCV calls that draw a similar shape, and the hue and control point
 * masks are weighed pixel by pixel against a gradient mask. Shapes are described in coordinates
 * relative to the image and converted to pixels for OpenCV. Images, paths and masks are built
 * before the comparison, so the drawing or weighing is what gets timed.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Masks/AxialGradientMask.h>
#include <Vyk/Core/Masks/BrushData.h>
#include <Vyk/Core/Masks/BrushRasterization.h>
#include <Vyk/Core/Masks/ControlPointMask.h>
#include <Vyk/Core/Masks/HueMask.h>
#include <Vyk/Core/Masks/PolygonMask.h>

#include "Support/Ratio.h"

#include <cmath>

#include <opencv2/imgproc.hpp>

using namespace Vyk;

namespace
{

constexpr int kWidth = 3000, kHeight = 2000;

VYKImageLocal MakeImage(SampleType type, SampleLayout layout)
{
    VYKImageLocal image;
    VYKImage_Create(&image, kWidth, kHeight, type, layout, nullptr, "");
    return image;
}

/// A wave across the image, as drawn by hand.
BrushData MakeBrush()
{
    std::vector<Point2D_T<float>> path;
    // Gives 201 points with x from 0.1 to 0.9 and y between 0.2 and 0.8, so the path stays inside
    // the image.
    for (int i = 0; i <= 200; ++i)
    {
        const float x = 0.1f + 0.004f * static_cast<float>(i);
        path.push_back({x, 0.5f + 0.3f * std::sin(12 * x)});
    }
    return {{BrushStroke(path, 100.0f)}, 50, false};
}

std::vector<cv::Point> GetPixels(const BrushData& brush)
{
    std::vector<cv::Point> points;
    // Scales the relative coordinates to pixels and drops the fraction: the first point, about
    // (0.1, 0.7796), becomes (300, 1559). Just the first stroke is read, and MakeBrush makes one.
    for (const auto& point : brush.strokes[0].path)
        points.emplace_back(static_cast<int>(point.x * kWidth), static_cast<int>(point.y * kHeight));
    return points;
}

void MarkStroke(benchmark::State& state)
{
    const BrushData brush = MakeBrush();
    const std::vector<cv::Point> path = GetPixels(brush);
    VYKImageLocal mask = MakeImage(kSampleType8u, kSampleLayoutY);
    cv::Mat matrix(kHeight, kWidth, CV_8U);
    CompareTimes(
        state, [&] { ConvertBrushDataToLabeledMask(brush, 1, 0, mask); },
        [&] {
            // The matrix is kept between runs, so it has to be cleared each time, and the clearing
            // is counted.
            matrix = 0;
            cv::polylines(matrix, path, false, 1, 100);
        });
}

void PaintSoftStroke(benchmark::State& state)
{
    const BrushData brush = MakeBrush();
    const std::vector<cv::Point> path = GetPixels(brush);
    VYKImageLocal mask = MakeImage(kSampleType32f, kSampleLayoutY);
    cv::Mat matrix(kHeight, kWidth, CV_32F);
    CompareTimes(
        state, [&] { ConvertBrushDataToLabelMaskByStamping(brush, mask); },
        [&] {
            matrix = 0;
            cv::polylines(matrix, path, false, 1, 75);
            // A sigma of 0 makes OpenCV derive it from the kernel size: 0.3 * ((51 - 1) / 2 - 1) +
            // 0.8 = 8.
            cv::GaussianBlur(matrix, matrix, {51, 51}, 0);
        });
}

void MeasureDistances(benchmark::State& state)
{
    const BrushData brush = MakeBrush();
    const std::vector<cv::Point> path = GetPixels(brush);
    VYKImageLocal distances = MakeImage(kSampleType32f, kSampleLayoutY);
    cv::Mat lines(kHeight, kWidth, CV_8U), matrix;
    CompareTimes(
        state, [&] { ComputeDistanceTransformToPath(brush, distances); },
        [&] {
            // distanceTransform measures the distance to the nearest zero pixel. Hence the
            // background is 1 and the path is drawn with 0, the reverse of the mask benchmarks.
            lines = 1;
            cv::polylines(lines, path, false, 0);
            cv::distanceTransform(lines, matrix, cv::DIST_L2, cv::DIST_MASK_PRECISE);
        });
}

/// Against a blur of the whole image. The feather is a hundredth of the diagonal.
void FeatherPolygon(benchmark::State& state)
{
    // The diagonal is about 3606 pixels, which gives the feather of 36.
    const PolygonData polygon({{0.3f, 0.3f}, {0.6f, 0.4f}, {0.4f, 0.6f}}, 36);
    // The same triangle in pixels: (0.3, 0.3) becomes (900, 600). Change both together, or the two
    // sides draw different shapes.
    const std::vector<std::vector<cv::Point>> contours{{{900, 600}, {1800, 800}, {1200, 1200}}};
    // The blur takes its kernel length from the polygon's own feather, so it follows when the
    // feather changes. GaussianBlur requires an odd length.
    const int length = RadiusToKernelSize(polygon);
    VYKImageLocal mask = MakeImage(kSampleType32f, kSampleLayoutY);
    cv::Mat matrix(kHeight, kWidth, CV_32F);
    CompareTimes(
        state, [&] { ConvertPolygonDataToLabeledMask(polygon, mask); },
        [&] {
            matrix = 0;
            cv::fillPoly(matrix, contours, 1);
            cv::GaussianBlur(matrix, matrix, {length, length}, 0);
        });
}

/// Against a gradient, which looks up no colours.
void Weigh(benchmark::State& state, const MaskInterface& mask)
{
    // Both masks are called through the same interface, 6000000 times per run. The sum uses every
    // weight, and DoNotOptimize keeps the loop from being removed.
    const auto weighAll = [](const MaskInterface& any) {
        float sum = 0;
        for (int y = 0; y < kHeight; ++y)
            for (int x = 0; x < kWidth; ++x)
                sum += any.ComputeWeight({x, y});
        benchmark::DoNotOptimize(sum);
    };
    const AbsoluteGradient gradient(NormalizedGradient({0.2f, 0.1f}, {0.7f, 0.9f}), {kWidth, kHeight});
    CompareTimes(
        state, [&] { weighAll(mask); }, [&] { weighAll(gradient); });
}

void WeighHue(benchmark::State& state)
{
    const auto image = std::make_shared<VYKImageLocal>(MakeImage(kSampleType16s, kSampleLayoutRGB_Planar));
    // The mask is a temporary that lives until Weigh returns, which covers all the runs.
    Weigh(state, HueMask({10, 20, 30, 40}, image, {kWidth, kHeight}));
}

void WeighControlPoint(benchmark::State& state)
{
    const auto image = std::make_shared<VYKImageLocal>(MakeImage(kSampleType16s, kSampleLayoutRGB_Planar));
    DenormalizedControlPointBase point;
    // Centre and radii are in pixels. The circle spans 500 to 1500 both ways and covers about 13
    // percent of the image, so most weights are computed outside it.
    point.center = {1000, 1000};
    point.radius = point.radiusOfSecondAxis = 500;
    point.luminanceFactor = 0.005f;
    point.chrominanceQbFactor = 0.01f;
    Weigh(state, ControlPoint({point}, {}, image, {kWidth, kHeight}, 0));
}

}  // namespace

// No iteration count is given for these, so the library chooses how often to run them.
BENCHMARK(MarkStroke)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(PaintSoftStroke)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(MeasureDistances)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(WeighHue)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(WeighControlPoint)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(FeatherPolygon)->UseManualTime()->Unit(benchmark::kMillisecond);
