/*
 * Filters planes of 8-bit, 16-bit and float samples with a square window: minimum, maximum, mean,
 * median, gradient, opening and closing. The filter methods pack their arguments into a PlanePair
 * for a template, which checks the planes, filters, and then rewrites the bands along the borders
 * where the window would leave the plane. Bands get source samples, or 0 for the gradient. A
 * window below 2 or too large for the plane yields a copy, or zeros for the gradient. Opening and
 * closing chain two such filters through a buffer.
 */
#include "Foundation/Log/FrameworkLog.h"
#include "PixelProcessing/Filters/BoxFilter.h"
#include "PixelProcessing/Filters/PlaneMorphology.h"
#include "PixelProcessing/ImageTools/BorderBands.h"
#include "PixelProcessing/ImageTools/ImageToolsIPP.h"
#include "PixelProcessing/ImageTools/PlanePair.h"
#include "PixelProcessing/ImageTools/WindowMedians.h"
#include "PixelProcessing/OpenCVHelpers.h"

#include <opencv2/imgproc.hpp>

using namespace Vyk;
using OpenCVHelpers::WrapPlane;

namespace
{

/// How far a window reaches to the left and up, and to the right and down.
int GetReachBefore(int size) { return (size - 1) / 2; }
// The two reaches and the sample itself add up to the size. A window of 5 reaches 2 both ways, one
// of 4 reaches 1 before and 2 after, so even sizes lean right and down.
int GetReachAfter(int size) { return size / 2; }

template <class T>
bool IsFiltered(const PlanePair<T>& planes, int size)
{
    return size >= 2 && planes.HasRoomFor(size, size);
}

/// Calls filter(), which may write anything into the bands, and copies these.
template <class T, class Filter>
bool FilterInside(const PlanePair<T>& planes, int size, const Filter& filter)
{
    if (!planes.IsValid()) return false;
    if (!IsFiltered(planes, size)) return planes.Copy();
    // The bands have to be written after the filter, which may cover them too. Whatever the filter
    // returns is ignored; the result is that of the border copy.
    filter();
    const auto copy = [&](auto copyBorders) {
        const int before = GetReachBefore(size), after = GetReachAfter(size);
        return copyBorders(planes.src, planes.dst, planes.width, planes.height, before, after, before, after,
                           planes.srcStep, planes.dstStep);
    };
    // The size of a sample picks the function at compile time. Branches not taken are dropped from
    // the template, so the functions for other types need not accept T.
    if constexpr (sizeof(T) == 1)
        return copy(ImageTools_CopyBorders8u);
    else if constexpr (sizeof(T) == 2)
        return copy(ImageTools_CopyBorders16s);
    else
        return copy(ImageTools_CopyBorders32f);
}

// With a kernel of ones the whole square counts: erosion yields its smallest sample, dilation its
// largest and the gradient their difference. Samples beyond the plane repeat the edge, but the
// callers rewrite the bands that depend on them.
template <class T>
void ProcessSquares(const PlanePair<T>& planes, int size, int operation)
{
    PixelData target = planes.WrapTarget();
    ProcessMorphology(planes.WrapSource(), target,
                      {operation, cv::Mat::ones(size, size, CV_8U), cv::BORDER_REPLICATE, 0});
}

template <class T>
bool WriteExtremes(const PlanePair<T>& planes, int size, int operation)
{
    return FilterInside(planes, size, [&] { ProcessSquares(planes, size, operation); });
}

// Unlike FilterInside, this fills the bands with 0, and a plane that is not filtered becomes 0
// throughout. A valid plane without columns counts as done.
template <class T, class FillBorders>
bool WriteGradient(const PlanePair<T>& planes, int size, FillBorders fillBorders)
{
    if (!planes.IsValid()) return false;
    if (planes.width < 1) return true;
    const bool isFiltered = IsFiltered(planes, size);
    if (isFiltered) ProcessSquares(planes, size, cv::MORPH_GRADIENT);
    // Without filtering, the first band is as wide as the plane, which leaves no inside. With 10
    // columns and a size of 12, before is 10 and the fill covers them; a size of 5 that has room
    // gives 2.
    const int before = isFiltered ? GetReachBefore(size) : planes.width, after = GetReachAfter(size);
    return fillBorders(planes.dst, planes.width, planes.height, before, after, before, after, 0,
                       planes.dstStep);
}

template <class T>
bool WriteMeans(const PlanePair<T>& planes, int size)
{
    return FilterInside(planes, size, [&] {
        PixelData target = planes.WrapTarget();
        FilterBox(planes.WrapSource(), Size(size, size), target, BordersManagementMode::replicateEdgesBorder);
    });
}

// The size is checked only where filtering would take place: 7 fails on a plane with room for it,
// while a plane too small for it, or a size of 1, ends in a copy. A failed check returns before
// the target is touched.
template <class T>
bool WriteSmallMeans(const PlanePair<T>& planes, int size)
{
    constexpr const char* name = "`anonymous-namespace'::MeanFilter";
    if (!planes.src || !planes.dst) return FailFmt("{}: Invalid pointer", name);
    if (planes.src == planes.dst) return FailFmt("{}: In place process not supported", name);
    if (IsFiltered(planes, size) && size != 3 && size != 5)
        return FailFmt("{}: Invalid kernel size, only 3 and 5 supported", name);
    return WriteMeans(planes, size);
}

template <class T>
bool WriteTruncatedMeans(const PlanePair<T>& planes, int size)
{
    return FilterInside(planes, size, [&] {
        // Half the distance between two means, so that a whole one does not fall short.
        const double margin = 0.5 / size / size;
        // The cast cuts towards 0, so the margin first moves the mean away from 0. For a size of 3
        // the margin is 0.056: a sum of 27 that comes out as 2.9999999 still gives 3, while a sum
        // of 26, or 2.889, becomes 2.944 and gives 2. Likewise -26 gives -2.
        const auto truncate = [margin](double mean, T& sample) {
            sample = static_cast<T>(mean + (mean < 0 ? -margin : margin));
        };
        const cv::Mat source = WrapPlane(planes.WrapSource(), 0);
        // Just one strip of means is held as doubles at a time. Being at least twice the window, a
        // full strip is more than double the size - 1 extra rows it reads. A size of 3 gives 32
        // rows, one of 41 gives 82.
        const int stripHeight = std::max(32, 2 * size);
        cv::Mat means;
        // The anchor is spelled out because OpenCV's default is size / 2. For a size of 4 that is
        // 2, whereas the bands expect a reach of 1 before the sample.
        for (int top = 0; top < planes.height; top += stripHeight)
        {
            // The filter of a strip sees the rows around it.
            cv::boxFilter(source.rowRange(top, std::min(top + stripHeight, planes.height)), means, CV_64F,
                          {size, size}, {GetReachBefore(size), GetReachBefore(size)}, true,
                          cv::BORDER_REPLICATE);
            // Rows of means count from the top of the strip, and the last strip may be short: 100
            // rows in strips of 32 leave 4. Hence means.rows here and top + y below.
            for (int y = 0; y < means.rows; ++y)
                ApplyToRow(planes.width, truncate, means.ptr<double>(y), planes.GetTargetRow(top + y));
        }
    });
}

// Bytes with odd sizes from 9 to 255 go to medianBlur, other filtered cases to WriteWindowMedians.
// A size of 9 thus takes different ways for bytes and for 16-bit samples.
template <class T>
bool WriteMedians(const PlanePair<T>& planes, int size)
{
    return FilterInside(planes, size, [&] {
        // OpenCV's way for large windows of bytes is faster than ours, but has odd sizes only.
        if (sizeof(T) > 1 || size % 2 == 0 || size < 9 || size > 255) return WriteWindowMedians(planes, size);
        // This has to refer to the target's own memory, as nothing is copied back. OpenCV keeps a
        // result matrix whose size and type already match.
        cv::Mat medians = WrapPlane(planes.WrapTarget(), 0);
        cv::medianBlur(WrapPlane(planes.WrapSource(), 0), medians, size);
    });
}

template <class T>
using Filter = bool (ImageTools::*)(const T*, T*, int, int, int, int, int) const;

// Runs second on the result of first, and only if first succeeded. The caller may lend the buffer
// between them together with its step; otherwise one is allocated here and freed on return.
template <class T>
bool FilterTwice(const ImageTools& tools, Filter<T> first, Filter<T> second, const PlanePair<T>& planes,
                 int size, T* between, int step)
{
    const auto& [src, dst, width, height, srcStep, dstStep] = planes;
    std::unique_ptr<T[]> own;
    if (!between)
    {
        // Negative sides count as 0 instead of turning into huge sizes. A failed allocation raises
        // no exception but leaves between null, which the first filter then receives as its
        // target.
        own.reset(new (std::nothrow) T[std::size_t(std::max(width, 0)) * std::size_t(std::max(height, 0))]);
        between = own.get();
        step = -1;
    }
    return (tools.*first)(src, between, width, height, size, srcStep, step) &&
           (tools.*second)(between, dst, width, height, size, step, dstStep);
}

/// The filters of one sample type; null where it has none.
template <class T>
struct Filters
{
    // Opening and closing have no entry, as Apply composes them from min and max. The ApplyFilter
    // methods fill this by position, so a change of order must be made there too.
    Filter<T> min, max, mean, gradient, median;
};

template <class T>
bool Apply(const ImageTools& tools, const Filters<T>& filters, ImageTools::FilterType type,
           const PlanePair<T>& planes, int size)
{
    using enum ImageTools::FilterType;
    const auto once = [&](Filter<T> filter) {
        return filter && (tools.*filter)(planes.src, planes.dst, planes.width, planes.height, size,
                                         planes.srcStep, planes.dstStep);
    };
    switch (type)
    {
        case Min: return once(filters.min);
        case Max: return once(filters.max);
        case Mean: return once(filters.mean);
        case Gradient: return once(filters.gradient);
        // The template argument is given because T cannot be deduced from nullptr. With no buffer
        // lent, FilterTwice allocates one for the call.
        case Opening: return FilterTwice<T>(tools, filters.min, filters.max, planes, size, nullptr, -1);
        case Closing: return FilterTwice<T>(tools, filters.max, filters.min, planes, size, nullptr, -1);
        case Median: return once(filters.median);
    }
    return false;
}

}  // namespace

bool ImageTools::MinFilter8u(const std::uint8_t* src, std::uint8_t* dst, int width, int height,
                             int kernelSize, int srcStep, int dstStep) const
{
    return WriteExtremes(PlanePair{src, dst, width, height, srcStep, dstStep}, kernelSize, cv::MORPH_ERODE);
}

bool ImageTools::MinFilter16s(const std::int16_t* src, std::int16_t* dst, int width, int height,
                              int kernelSize, int srcStep, int dstStep) const
{
    return WriteExtremes(PlanePair{src, dst, width, height, srcStep, dstStep}, kernelSize, cv::MORPH_ERODE);
}

bool ImageTools::MinFilter32f(const float* src, float* dst, int width, int height, int kernelSize,
                              int srcStep, int dstStep) const
{
    return WriteExtremes(PlanePair{src, dst, width, height, srcStep, dstStep}, kernelSize, cv::MORPH_ERODE);
}

bool ImageTools::MaxFilter8u(const std::uint8_t* src, std::uint8_t* dst, int width, int height,
                             int kernelSize, int srcStep, int dstStep) const
{
    return WriteExtremes(PlanePair{src, dst, width, height, srcStep, dstStep}, kernelSize, cv::MORPH_DILATE);
}

bool ImageTools::MaxFilter16s(const std::int16_t* src, std::int16_t* dst, int width, int height,
                              int kernelSize, int srcStep, int dstStep) const
{
    return WriteExtremes(PlanePair{src, dst, width, height, srcStep, dstStep}, kernelSize, cv::MORPH_DILATE);
}

bool ImageTools::MaxFilter32f(const float* src, float* dst, int width, int height, int kernelSize,
                              int srcStep, int dstStep) const
{
    return WriteExtremes(PlanePair{src, dst, width, height, srcStep, dstStep}, kernelSize, cv::MORPH_DILATE);
}

// Integer means lose their fraction here, whereas ImageToolsIPP::MeanFilter8u leaves the rounding
// to FilterBox.
bool ImageTools::MeanFilter8u(const std::uint8_t* src, std::uint8_t* dst, int width, int height,
                              int kernelSize, int srcStep, int dstStep) const
{
    return WriteTruncatedMeans(PlanePair{src, dst, width, height, srcStep, dstStep}, kernelSize);
}

bool ImageTools::MeanFilter16s(const std::int16_t* src, std::int16_t* dst, int width, int height,
                               int kernelSize, int srcStep, int dstStep) const
{
    return WriteTruncatedMeans(PlanePair{src, dst, width, height, srcStep, dstStep}, kernelSize);
}

bool ImageTools::MeanFilter32f(const float* src, float* dst, int width, int height, int kernelSize,
                               int srcStep, int dstStep) const
{
    return WriteMeans(PlanePair{src, dst, width, height, srcStep, dstStep}, kernelSize);
}

bool ImageTools::MedianFilter8u(const std::uint8_t* src, std::uint8_t* dst, int width, int height,
                                int kernelSize, int srcStep, int dstStep) const
{
    return WriteMedians(PlanePair{src, dst, width, height, srcStep, dstStep}, kernelSize);
}

bool ImageTools::MedianFilter16s(const std::int16_t* src, std::int16_t* dst, int width, int height,
                                 int kernelSize, int srcStep, int dstStep) const
{
    return WriteMedians(PlanePair{src, dst, width, height, srcStep, dstStep}, kernelSize);
}

bool ImageTools::GradientFilter8u(const std::uint8_t* src, std::uint8_t* dst, int width, int height,
                                  int kernelSize, int srcStep, int dstStep) const
{
    return WriteGradient(PlanePair{src, dst, width, height, srcStep, dstStep}, kernelSize,
                         ImageTools_FillBorders8u);
}

bool ImageTools::GradientFilter16s(const std::int16_t* src, std::int16_t* dst, int width, int height,
                                   int kernelSize, int srcStep, int dstStep) const
{
    return WriteGradient(PlanePair{src, dst, width, height, srcStep, dstStep}, kernelSize,
                         ImageTools_FillBorders16s);
}

// The minimum first wipes out bright spots that cannot hold the window, and the maximum then
// restores the larger ones. With a null tmp, tmpStep is ignored.
bool ImageTools::OpeningFilter8u(const std::uint8_t* src, std::uint8_t* dst, std::uint8_t* tmp, int width,
                                 int height, int kernelSize, int srcStep, int dstStep, int tmpStep) const
{
    return FilterTwice(*this, &ImageTools::MinFilter8u, &ImageTools::MaxFilter8u,
                       PlanePair{src, dst, width, height, srcStep, dstStep}, kernelSize, tmp, tmpStep);
}

bool ImageTools::OpeningFilter16s(const std::int16_t* src, std::int16_t* dst, std::int16_t* tmp, int width,
                                  int height, int kernelSize, int srcStep, int dstStep, int tmpStep) const
{
    return FilterTwice(*this, &ImageTools::MinFilter16s, &ImageTools::MaxFilter16s,
                       PlanePair{src, dst, width, height, srcStep, dstStep}, kernelSize, tmp, tmpStep);
}

bool ImageTools::OpeningFilter32f(const float* src, float* dst, float* tmp, int width, int height,
                                  int kernelSize, int srcStep, int dstStep, int tmpStep) const
{
    return FilterTwice(*this, &ImageTools::MinFilter32f, &ImageTools::MaxFilter32f,
                       PlanePair{src, dst, width, height, srcStep, dstStep}, kernelSize, tmp, tmpStep);
}

// The reverse order of opening, so that dark spots too small for the window are filled. tmp and
// tmpStep follow the same rules.
bool ImageTools::ClosingFilter8u(const std::uint8_t* src, std::uint8_t* dst, std::uint8_t* tmp, int width,
                                 int height, int kernelSize, int srcStep, int dstStep, int tmpStep) const
{
    return FilterTwice(*this, &ImageTools::MaxFilter8u, &ImageTools::MinFilter8u,
                       PlanePair{src, dst, width, height, srcStep, dstStep}, kernelSize, tmp, tmpStep);
}

bool ImageTools::ClosingFilter16s(const std::int16_t* src, std::int16_t* dst, std::int16_t* tmp, int width,
                                  int height, int kernelSize, int srcStep, int dstStep, int tmpStep) const
{
    return FilterTwice(*this, &ImageTools::MaxFilter16s, &ImageTools::MinFilter16s,
                       PlanePair{src, dst, width, height, srcStep, dstStep}, kernelSize, tmp, tmpStep);
}

bool ImageTools::ClosingFilter32f(const float* src, float* dst, float* tmp, int width, int height,
                                  int kernelSize, int srcStep, int dstStep, int tmpStep) const
{
    return FilterTwice(*this, &ImageTools::MaxFilter32f, &ImageTools::MinFilter32f,
                       PlanePair{src, dst, width, height, srcStep, dstStep}, kernelSize, tmp, tmpStep);
}

bool ImageTools::ApplyFilter8u(FilterType type, const std::uint8_t* src, std::uint8_t* dst, int width,
                               int height, int kernelSize, int srcStep, int dstStep) const
{
    constexpr Filters<std::uint8_t> filters{&ImageTools::MinFilter8u, &ImageTools::MaxFilter8u,
                                            &ImageTools::MeanFilter8u, &ImageTools::GradientFilter8u,
                                            &ImageTools::MedianFilter8u};
    return Apply(*this, filters, type, PlanePair{src, dst, width, height, srcStep, dstStep}, kernelSize);
}

bool ImageTools::ApplyFilter16s(FilterType type, const std::int16_t* src, std::int16_t* dst, int width,
                                int height, int kernelSize, int srcStep, int dstStep) const
{
    constexpr Filters<std::int16_t> filters{&ImageTools::MinFilter16s, &ImageTools::MaxFilter16s,
                                            &ImageTools::MeanFilter16s, &ImageTools::GradientFilter16s,
                                            &ImageTools::MedianFilter16s};
    return Apply(*this, filters, type, PlanePair{src, dst, width, height, srcStep, dstStep}, kernelSize);
}

bool ImageTools::ApplyFilter32f(FilterType type, const float* src, float* dst, int width, int height,
                                int kernelSize, int srcStep, int dstStep) const
{
    // Floats have no gradient or median, so Apply returns false for these two. Opening and closing
    // still work, as they need just min and max.
    constexpr Filters<float> filters{&ImageTools::MinFilter32f, &ImageTools::MaxFilter32f,
                                     &ImageTools::MeanFilter32f, nullptr, nullptr};
    return Apply(*this, filters, type, PlanePair{src, dst, width, height, srcStep, dstStep}, kernelSize);
}

std::string ImageTools::GetFilterName(FilterType type)
{
    // Names are looked up by the value of the enumerator, so their order must follow that of
    // FilterType.
    constexpr std::array names{"Min", "Max", "Mean", "Gradient", "Opening", "Closing", "Median"};
    const auto index = static_cast<std::size_t>(type);
    return index < names.size() ? names[index] : "Unknown filter";
}

bool ImageToolsIPP::MeanFilter8u(const std::uint8_t* src, std::uint8_t* dst, int width, int height,
                                 int kernelSize, int srcStep, int dstStep) const
{
    return WriteSmallMeans(PlanePair{src, dst, width, height, srcStep, dstStep}, kernelSize);
}

bool ImageToolsIPP::MeanFilter16s(const std::int16_t* src, std::int16_t* dst, int width, int height,
                                  int kernelSize, int srcStep, int dstStep) const
{
    return WriteSmallMeans(PlanePair{src, dst, width, height, srcStep, dstStep}, kernelSize);
}

bool ImageToolsIPP::MeanFilter32f(const float* src, float* dst, int width, int height, int kernelSize,
                                  int srcStep, int dstStep) const
{
    return WriteSmallMeans(PlanePair{src, dst, width, height, srcStep, dstStep}, kernelSize);
}

// An empty plane fails here, while the method of ImageTools returns true for a valid plane without
// columns. The call is qualified because the bare name would call this method again without end.
bool ImageToolsIPP::GradientFilter8u(const std::uint8_t* src, std::uint8_t* dst, int width, int height,
                                     int kernelSize, int srcStep, int dstStep) const
{
    return width > 0 && height > 0 &&
           ImageTools::GradientFilter8u(src, dst, width, height, kernelSize, srcStep, dstStep);
}

bool ImageToolsIPP::GradientFilter16s(const std::int16_t* src, std::int16_t* dst, int width, int height,
                                      int kernelSize, int srcStep, int dstStep) const
{
    return width > 0 && height > 0 &&
           ImageTools::GradientFilter16s(src, dst, width, height, kernelSize, srcStep, dstStep);
}
