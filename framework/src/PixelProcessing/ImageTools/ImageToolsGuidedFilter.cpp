#include <Vyk/PixelProcessing/ImageTools/ImageTools.h>

#include "Foundation/System/Vectorized.h"
#include "PixelProcessing/Filters/WindowSums.h"

#include <algorithm>
#include <vector>

using namespace Vyk;

namespace
{

template <class GetSample>
VYK_VECTORIZED bool FitRunningSums(std::size_t begin, std::size_t end, GetSample getSample)
{
    bool fit = true;
    for (std::size_t i = begin; i < end; ++i)
        fit &= FitsRunningSums<double>(getSample(i));
    return fit;
}

/// Writes the means of one row from the sums of all samples above its windows, and above their lower edges.
VYK_VECTORIZED void AverageRow(const double* above, const double* below, int windowHeight, int radius,
                               int width, float* output)
{
    const auto average = [=](int x, int left, int right, double factor) {
        output[x] = static_cast<float>((below[right] - below[left] - above[right] + above[left]) * factor);
    };
    const auto averageAtEdge = [=](int x) {
        const int left = std::max(0, x - radius), right = std::min(width, x + radius + 1);
        average(x, left, right, 1 / (static_cast<double>(right - left) * windowHeight));
    };
    const int inside = std::min(radius, width), end = std::max(inside, width - radius);
    const double factor = 1 / ((2.0 * radius + 1) * windowHeight);
    for (int x = 0; x < inside; ++x)
        averageAtEdge(x);
    for (int x = inside; x < end; ++x)
        average(x, x - radius, x + radius + 1, factor);
    for (int x = end; x < width; ++x)
        averageAtEdge(x);
}

/// The mean of the samples around each place, up to the radius in each direction and to the edges of the
/// image. Costs the same for every radius.
class BoxMean
{
public:
    BoxMean(int width, int height, int radius)
        : width_(width),
          height_(height),
          radius_(std::min(radius, std::max(width, height))),
          rowsOfSums_(std::min(2 * std::int64_t{radius_} + 2, std::int64_t{height} + 1)),
          sums_((std::size_t{1} + width) * rowsOfSums_)
    {
    }

    /// getSample(i) tells the samples; they may lie in the output.
    template <class GetSample>
    void Write(float* output, const GetSample& getSample)
    {
        // One that does not fit would spoil the sums of windows that it does not lie in.
        if (!FitRunningSums(0, std::size_t{1} * width_ * height_, getSample))
            return WriteEachWindow(output, getSample);
        std::fill_n(GetSums(0), width_ + 1, 0.0);
        int summed = 0;
        for (int y = 0; y < height_; ++y, output += width_)
        {
            const int top = std::max(0, y - radius_), bottom = std::min(height_, y + radius_ + 1);
            for (; summed < bottom; ++summed)
                SumUp(summed, getSample);
            AverageRow(GetSums(top), GetSums(bottom), bottom - top, radius_, width_, output);
        }
    }

private:
    /// Those of all samples above row y and left of each column. Only the last rows of them are kept.
    double* GetSums(int y) { return sums_.data() + (std::size_t{1} + width_) * (y % rowsOfSums_); }

    template <class GetSample>
    void SumUp(int y, const GetSample& getSample)
    {
        const double* const above = GetSums(y);
        double* const sums = GetSums(y + 1);
        double rowSum = 0;
        std::size_t i = std::size_t{1} * width_ * y;
        for (int x = 0; x < width_; ++x)
        {
            rowSum += getSample(i++);
            sums[x + 1] = above[x + 1] + rowSum;
        }
    }

    /// Sums up each window without the help of its neighbours.
    template <class GetSample>
    void WriteEachWindow(float* output, const GetSample& getSample) const
    {
        const std::size_t columns = std::size_t{1} * width_ + radius_,
                          rows = std::size_t{1} * height_ + radius_;
        std::vector<double> windows(columns * rows);
        std::size_t i = 0;
        for (std::size_t y = radius_; y < rows; ++y)
            for (std::size_t x = radius_; x < columns; ++x)
                windows[columns * y + x] = getSample(i++);
        SumWindows(windows.data(), columns, rows, 2 * std::ptrdiff_t{radius_} + 1,
                   2 * std::ptrdiff_t{radius_} + 1);
        const auto measure = [this](int i, int length) {
            return std::min(length, i + radius_ + 1) - std::max(0, i - radius_);
        };
        for (int y = 0; y < height_; ++y)
            for (int x = 0; x < width_; ++x)
                *output++ =
                    static_cast<float>(windows[columns * y + x] *
                                       (1 / (static_cast<double>(measure(x, width_)) * measure(y, height_))));
    }

    int width_;
    int height_;
    int radius_;
    std::int64_t rowsOfSums_;
    std::vector<double> sums_;  ///< the first column is 0
};

auto SamplesOf(const float* plane)
{
    return [plane](std::size_t i) { return plane[i]; };
}

auto ProductsOf(const float* a, const float* b)
{
    return [a, b](std::size_t i) { return a[i] * b[i]; };
}

auto SquaresOf(const float* plane)
{
    return [plane](std::size_t i) { return static_cast<double>(plane[i]) * plane[i]; };
}

}  // namespace

void ImageTools::SelfGuidedFilterComputeMeans32f(const float* input, float* meanA, float* meanB, int width,
                                                 int height, int radius, float epsilon) const
{
    BoxMean mean(width, height, radius);
    mean.Write(meanB, SamplesOf(input));
    mean.Write(meanA, SquaresOf(input));
    const std::size_t count = static_cast<std::size_t>(width) * height;
    for (std::size_t i = 0; i < count; ++i)
    {
        const float variance = meanA[i] - meanB[i] * meanB[i];
        meanA[i] = variance / (variance + epsilon * epsilon);
        meanB[i] = (1 - meanA[i]) * meanB[i];
    }
    mean.Write(meanA, SamplesOf(meanA));
    mean.Write(meanB, SamplesOf(meanB));
}

void ImageTools::GuidedFilterComputeMeans32f(float* input, const float* guide, float* meanA, float* meanB,
                                             int width, int height, int radius, float epsilon) const
{
    const std::size_t count = static_cast<std::size_t>(width) * height;
    std::vector<float> inputMean(count);
    BoxMean mean(width, height, radius);
    mean.Write(inputMean.data(), SamplesOf(input));
    mean.Write(meanB, SamplesOf(guide));
    mean.Write(meanA, ProductsOf(guide, input));
    mean.Write(input, SquaresOf(guide));
    for (std::size_t i = 0; i < count; ++i)
    {
        const float covariance = meanA[i] - inputMean[i] * meanB[i];
        meanA[i] = covariance / (input[i] - meanB[i] * meanB[i] + epsilon * epsilon);
        meanB[i] = inputMean[i] - meanA[i] * meanB[i];
    }
    mean.Write(meanA, SamplesOf(meanA));
    mean.Write(meanB, SamplesOf(meanB));
}

void ImageTools::GuidedFilterApplyMeans32f(const float* guide, const float* meanA, const float* meanB,
                                           int width, int height, int margin, float* output) const
{
    for (int y = margin; y < height - margin; ++y)
    {
        const std::size_t row = static_cast<std::size_t>(width) * y;
        for (int x = margin; x < width - margin; ++x)
            output[row + x] = meanA[row + x] * guide[row + x] + meanB[row + x];
    }
}

void ImageTools::SelfGuidedFilter32f(const float* input, float* output, int width, int height, int radius,
                                     float epsilon) const
{
    std::vector<float> meanA(static_cast<std::size_t>(width) * height), meanB(meanA.size());
    SelfGuidedFilterComputeMeans32f(input, meanA.data(), meanB.data(), width, height, radius, epsilon);
    GuidedFilterApplyMeans32f(input, meanA.data(), meanB.data(), width, height, 0, output);
}

void ImageTools::GuidedFilter32f(float* input, const float* guide, float* output, int width, int height,
                                 int radius, float epsilon) const
{
    std::vector<float> meanA(static_cast<std::size_t>(width) * height), meanB(meanA.size());
    GuidedFilterComputeMeans32f(input, guide, meanA.data(), meanB.data(), width, height, radius, epsilon);
    GuidedFilterApplyMeans32f(guide, meanA.data(), meanB.data(), width, height, 0, output);
}
