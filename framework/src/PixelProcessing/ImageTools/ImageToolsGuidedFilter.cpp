#include <Vyk/PixelProcessing/ImageTools/ImageTools.h>

#include "PixelProcessing/Filters/WindowSums.h"

#include <algorithm>
#include <vector>

using namespace Vyk;

namespace
{

/// The mean of the samples around each place, up to the radius in each direction and to the edges of the
/// image. Costs the same for every radius.
class BoxMean
{
public:
    BoxMean(int width, int height, int radius)
        : width_(width),
          height_(height),
          radius_(std::min(radius, std::max(width, height))),
          sums_(static_cast<std::size_t>(width + 1) * (height + 1))
    {
    }

    /// getSample(i) tells the samples; they may lie in the output.
    template <class GetSample>
    void Write(float* output, const GetSample& getSample)
    {
        const std::vector<double> windows =
            SumUp(getSample) ? std::vector<double>() : SumEachWindow(getSample);
        for (int y = 0; y < height_; ++y)
        {
            const int top = std::max(0, y - radius_), bottom = std::min(height_, y + radius_ + 1);
            const double *const above = GetSums(top), *const below = GetSums(bottom);
            const double* const window = windows.empty() ? nullptr : &windows[GetPaddedWidth() * y];
            for (int x = 0; x < width_; ++x)
            {
                const int left = std::max(0, x - radius_), right = std::min(width_, x + radius_ + 1);
                const double sum =
                    window ? window[x] : below[right] - below[left] - above[right] + above[left];
                *output++ =
                    static_cast<float>(sum * (1 / (static_cast<double>(right - left) * (bottom - top))));
            }
        }
    }

private:
    /// Those of all samples above row y and left of each column.
    double* GetSums(int y) { return sums_.data() + static_cast<std::size_t>(width_ + 1) * y; }

    /// False when a sample would spoil the sums of windows that it does not lie in.
    template <class GetSample>
    bool SumUp(const GetSample& getSample)
    {
        bool fits = true;
        std::size_t i = 0;
        for (int y = 0; y < height_; ++y)
        {
            const double* const above = GetSums(y);
            double* const sums = GetSums(y + 1);
            double rowSum = 0;
            for (int x = 0; x < width_; ++x)
            {
                const double sample = getSample(i++);
                fits &= FitsRunningSums(sample);
                rowSum += sample;
                sums[x + 1] = above[x + 1] + rowSum;
            }
        }
        return fits;
    }

    std::size_t GetPaddedWidth() const { return std::size_t{1} * width_ + radius_; }

    /// The sum of the window around each sample, without the help of its neighbours.
    template <class GetSample>
    std::vector<double> SumEachWindow(const GetSample& getSample) const
    {
        const std::size_t columns = GetPaddedWidth(), rows = std::size_t{1} * height_ + radius_;
        std::vector<double> windows(columns * rows);
        std::size_t i = 0;
        for (std::size_t y = radius_; y < rows; ++y)
            for (std::size_t x = radius_; x < columns; ++x)
                windows[columns * y + x] = getSample(i++);
        SumWindows(windows.data(), columns, rows, 2 * std::ptrdiff_t{radius_} + 1,
                   2 * std::ptrdiff_t{radius_} + 1);
        return windows;
    }

    int width_;
    int height_;
    int radius_;
    std::vector<double> sums_;  ///< the first row and column are 0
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
