/*
 * Compares Vyk's buffer tools with OpenCV: window filters, guided filters, remapping, flips and
 * statistics. Planes creates the input and output through the C-style interface, wraps both in
 * matrices on the same memory and fills the input with noise. Each benchmark makes its planes
 * first and then hands two calls to CompareTimes, one for each side. GuideOnAllScales is the
 * exception in that it measures Vyk's multi-scale filter against Vyk's own GuidedFilter. The rows
 * at the end choose the sample types and sizes.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Buffers/BoxcarGaussian.h>
#include <Vyk/PixelProcessing/Buffers/Flips.h>
#include <Vyk/PixelProcessing/Buffers/PixelStatistics.h>
#include <Vyk/PixelProcessing/Buffers/WindowFilters.h>
#include <Vyk/PixelProcessing/Guided/GuidedFilter.h>
#include <Vyk/PixelProcessing/Guided/MGFFilter.h>

#include "PixelProcessing/OpenCVHelpers.h"
#include "Support/Ratio.h"

#include <opencv2/imgproc.hpp>
#include <opencv2/ximgproc/edge_filter.hpp>

using namespace Vyk;
using enum ImageTools::FilterType;
using enum ImageTools::FlipType;
using enum ImageTools::InterpolationType;

namespace
{

constexpr int kWidth = 3000, kHeight = 2000;

/// A noisy plane and one for the results.
struct Planes
{
    // Relies on the order of the members: input and output are declared before the matrices, so
    // they exist when Create fills them.
    explicit Planes(SampleType type) : from(Create(input, type)), to(Create(output, type))
    {
        cv::setNumThreads(1);
        // The upper bound is excluded, so the noise takes all the byte values from 0 to 255, and
        // no others in wider integer types.
        cv::randu(from, 0, 256);
        to.setTo(0);
    }

    // The matrix refers to the pixels of the image and is valid only as long as they are.
    static cv::Mat Create(VYKImage& image, SampleType type)
    {
        VYKImage_Create(&image, kWidth, kHeight, type, kSampleLayoutY, nullptr, "");
        return OpenCVHelpers::WrapPlane(*image.GetPixelData(), 0);
    }

    const ImageTools* tools = GetImageToolsInstance();
    VYKImage input, output;
    cv::Mat from, to;
};

void FilterWindows(benchmark::State& state, SampleType type, ImageTools::FilterType filter, int size)
{
    Planes planes(type);
    // OpenCV takes the window for minimum and maximum as a matrix of ones. It is made outside the
    // timed call.
    const cv::Mat square = cv::Mat::ones(size, size, CV_8U);
    CompareTimes(
        state, [&] { ApplyFilterBuffer(planes.tools, &planes.input, &planes.output, filter, size); },
        [&] {
            switch (filter)
            {
                // Erosion takes the smallest sample under the window and dilation the largest.
                case Min: return cv::erode(planes.from, planes.to, square);
                case Max: return cv::dilate(planes.from, planes.to, square);
                case Mean: return cv::blur(planes.from, planes.to, {size, size});
                // Stands for Median, the one remaining filter that the rows ask for.
                default: return cv::medianBlur(planes.from, planes.to, size);
            }
        });
}

/// OpenCV has odd sizes only, and large ones for bytes.
void SelectMedians(benchmark::State& state, SampleType type, int size, bool hasAllLevels = false)
{
    // OpenCV works on its own byte planes, whatever type is measured on our side. The times for
    // 16s therefore compare different sample types.
    Planes planes(type), bytes(kSampleType8u);
    // Otherwise even 16-bit planes hold just 256 different values. This spreads them from -32768
    // to 32767.
    if (hasAllLevels) cv::randu(planes.from, -32768, 32768);
    // Setting the lowest bit makes even sizes odd: 4 becomes 5 and 16 becomes 17, while 7 and 255
    // stay as they are.
    CompareTimes(
        state, [&] { ApplyFilterBuffer(planes.tools, &planes.input, &planes.output, Median, size); },
        [&] { cv::medianBlur(bytes.from, bytes.to, size | 1); });
}

void BlurWithBoxes(benchmark::State& state, SampleType type, float radius)
{
    Planes planes(type);
    // The empty size lets OpenCV derive the kernel from sigma, so its kernel grows with the
    // radius.
    CompareTimes(
        state, [&] { GaussianFilterBoxcarApprox(planes.input, radius, planes.output); },
        [&] { cv::GaussianBlur(planes.from, planes.to, {}, radius, radius, cv::BORDER_REPLICATE); });
}

using Guidance = MGFFilterBase::Parameters;
const Guidance kGuidance(Guidance::kDefaultEpsilon, Guidance::kDefaultNScales, Guidance::kDefaultRadius);
constexpr Rect kAll(0, 0, kWidth, kHeight);

// Serves as the measured side in Guide and as the yardstick in GuideOnAllScales.
void FilterWithGuide(Planes& planes, const Planes& guide)
{
    GuidedFilter(planes.input, guide.input, planes.output, kAll, kGuidance.radius, kGuidance.epsilon,
                 nullptr);
}

void Guide(benchmark::State& state, SampleType type, double fullScale, bool isSelfGuided)
{
    Planes planes(type), other(type);
    const Planes& guide = isSelfGuided ? planes : other;
    // Brings the noise from 0 to 255 into the range of the type: a full scale of 255 leaves it
    // alone, and 1 divides it by 255.
    planes.from *= fullScale / 255;
    other.from *= fullScale / 255;
    // OpenCV compares its epsilon with variances of the samples themselves, so it is scaled to
    // their range and then squared. An epsilon of 0.01 at a full scale of 255 would become 2.55
    // and then 6.5025. GuidedFilter gets the unscaled value.
    const double epsilon = kGuidance.epsilon * fullScale;
    CompareTimes(
        state, [&] { FilterWithGuide(planes, guide); },
        [&] {
            // OpenCV takes the guide first and the input second, the other way round than
            // GuidedFilter.
            cv::ximgproc::guidedFilter(guide.from, planes.from, planes.to, kGuidance.radius,
                                       epsilon * epsilon);
        });
}

/// Against our own filter of one scale.
void GuideOnAllScales(benchmark::State& state, bool isSelfGuided)
{
    Planes planes(kSampleType16s), other(kSampleType16s);
    const Planes& guide = isSelfGuided ? planes : other;
    // The filter and its regions depend only on the size of the plane, so they are prepared once
    // and left out of the time.
    const MGFFilter filter(kGuidance, kAll.GetSize());
    const std::vector<Rect> in = filter.ComputeInputROIs(kAll), out = filter.ComputeOutROIs(kAll);
    CompareTimes(
        state, [&] { filter.Apply(planes.input, guide.input, in, out, planes.output); },
        [&] { FilterWithGuide(planes, guide); });
}

/// Undoes the distortion of a lens.
void Remap(benchmark::State& state, SampleType type, ImageTools::InterpolationType kind, int cvKind)
{
    Planes planes(type);
    cv::Mat_<float> xMap(kHeight, kWidth), yMap(kHeight, kWidth);
    for (int y = 0; y < kHeight; ++y)
        for (int x = 0; x < kWidth; ++x)
        {
            // Counted from the centre, which therefore maps to itself.
            const cv::Point2f offset(x - kWidth / 2, y - kHeight / 2);
            // Pulls points inwards, the more the farther out they are. The corner (0, 0) has the
            // offset (-1500, -1000), whose square is 3,250,000, and so the scale 0.9675. It reads
            // from (48.75, 32.5), between the pixels, which gives the interpolation work to do.
            const float scale = 1 - 1e-8f * offset.dot(offset);
            xMap(y, x) = kWidth / 2 + offset.x * scale;
            yMap(y, x) = kHeight / 2 + offset.y * scale;
        }
    // T comes from the target pointer and also picks the type of the source pointer, so both fit
    // the member function passed in. The steps of the matrices count bytes.
    const auto remap = [&]<class T>(auto operation, T* to) {
        (planes.tools->*operation)(planes.from.ptr<T>(), xMap[0], yMap[0], to, kWidth, kHeight, kind,
                                   planes.from.step, xMap.step, yMap.step, planes.to.step);
    };
    CompareTimes(
        state,
        [&] {
            // Just one of the three applies. With a type that is not listed here, nothing would be
            // remapped and the time would be meaningless.
            if (type == kSampleType8u) remap(&ImageTools::ReMap8u, planes.to.ptr<std::uint8_t>());
            if (type == kSampleType16u) remap(&ImageTools::ReMap16u, planes.to.ptr<std::uint16_t>());
            if (type == kSampleType32f) remap(&ImageTools::ReMap32f, planes.to.ptr<float>());
        },
        [&] { cv::remap(planes.from, planes.to, xMap, yMap, cvKind, cv::BORDER_REPLICATE); });
}

void FlipPlanes(benchmark::State& state, SampleType type, ImageTools::FlipType flip, int cvCode)
{
    Planes planes(type);
    CompareTimes(
        state, [&] { FlipImage(planes.tools, &planes.input, &planes.output, flip); },
        [&] { cv::flip(planes.from, planes.to, cvCode); });
}

void MeasureMean(benchmark::State& state, SampleType type)
{
    Planes planes(type);
    float mean = 0;
    CompareTimes(
        state, [&] { MeanPixelsBuffer(planes.tools, &planes.input, &mean); }, [&] { cv::mean(planes.from); });
}

void MeasureVariance(benchmark::State& state, SampleType type)
{
    Planes planes(type);
    float mean = 0, variance = 0;
    cv::Scalar cvMean, deviation;
    // OpenCV returns the standard deviation, the root of the variance.
    CompareTimes(
        state, [&] { MeanVariancePixelsBuffer(planes.tools, &planes.input, &mean, &variance); },
        [&] { cv::meanStdDev(planes.from, cvMean, deviation); });
}

void CountRange(benchmark::State& state)
{
    Planes planes(kSampleType8u);
    unsigned int count = 0;
    CompareTimes(
        state, [&] { CountPixelsInRangeBuffer(planes.tools, &planes.input, 50, 180, &count); },
        [&] {
            // Needs two passes: the first marks the samples from 50 to 180, both included, with
            // 255 in the output plane, and the second counts the marks.
            cv::inRange(planes.from, 50, 180, planes.to);
            cv::countNonZero(planes.to);
        });
}

void CountLevels(benchmark::State& state)
{
    Planes planes(kSampleType8u);
    unsigned int bins[256];
    cv::Mat cvBins;
    CompareTimes(
        state, [&] { HistogrammeBuffer8u(planes.tools, &planes.input, bins); },
        [&] {
            // The upper end of the range is excluded, so 256 bins from 0 to 256 give one bin for
            // each byte value. The vector copies only the header of the matrix.
            cv::calcHist(std::vector{planes.from}, {0}, {}, cvBins, {256}, {0, 256});
        });
}

}  // namespace

// With manual time, the library reports the durations that the benchmark hands to it instead of
// timing the loop itself.
#define ROW(...) BENCHMARK_CAPTURE(__VA_ARGS__)->UseManualTime()->Unit(benchmark::kMillisecond)

ROW(FilterWindows, Min8u, kSampleType8u, Min, 5);
ROW(FilterWindows, Max16s, kSampleType16s, Max, 5);
ROW(FilterWindows, Mean8u, kSampleType8u, Mean, 3);
ROW(FilterWindows, Mean16s, kSampleType16s, Mean, 5);
ROW(FilterWindows, Median8u, kSampleType8u, Median, 3);
ROW(FilterWindows, Median16s, kSampleType16s, Median, 5);
ROW(SelectMedians, 8u_4, kSampleType8u, 4);
ROW(SelectMedians, 8u_16, kSampleType8u, 16);
ROW(SelectMedians, 16s_2, kSampleType16s, 2);
ROW(SelectMedians, 16s_7, kSampleType16s, 7);
ROW(SelectMedians, 16s_31, kSampleType16s, 31);
ROW(SelectMedians, 16s_255, kSampleType16s, 255);
// The same window as in the row above, but with noise over all 65536 levels instead of 256.
ROW(SelectMedians, 16s_255_all_levels, kSampleType16s, 255, true);
ROW(BlurWithBoxes, Narrow8u, kSampleType8u, 1);
ROW(BlurWithBoxes, Wide8u, kSampleType8u, 5);
ROW(BlurWithBoxes, Narrow16s, kSampleType16s, 1);
ROW(BlurWithBoxes, Wide16s, kSampleType16s, 5);
ROW(Guide, Itself8u, kSampleType8u, 255, true);
ROW(Guide, Other8u, kSampleType8u, 255, false);
ROW(Guide, Other32f, kSampleType32f, 1, false);
ROW(GuideOnAllScales, Itself, true);
ROW(GuideOnAllScales, Other, false);
ROW(Remap, Nearest8u, kSampleType8u, Nearest, cv::INTER_NEAREST);
ROW(Remap, Linear8u, kSampleType8u, Linear, cv::INTER_LINEAR);
ROW(Remap, Cubic8u, kSampleType8u, Cubic, cv::INTER_CUBIC);
ROW(Remap, Linear16u, kSampleType16u, Linear, cv::INTER_LINEAR);
ROW(Remap, Cubic32f, kSampleType32f, Cubic, cv::INTER_CUBIC);
// OpenCV's code 0 swaps top and bottom, 1 swaps left and right, and -1 does both.
ROW(FlipPlanes, Vertical8u, kSampleType8u, FlipVertical, 0);
ROW(FlipPlanes, Horizontal8u, kSampleType8u, FlipHorizontal, 1);
ROW(FlipPlanes, Both16s, kSampleType16s, FlipBoth, -1);
ROW(MeasureMean, 8u, kSampleType8u);
ROW(MeasureMean, 16s, kSampleType16s);
ROW(MeasureVariance, 8u, kSampleType8u);
BENCHMARK(CountRange)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(CountLevels)->UseManualTime()->Unit(benchmark::kMillisecond);
