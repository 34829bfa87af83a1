/*
 * Smooths a float image by fitting output = a * guide + b around each sample, where the guide is
 * another image or the input itself. GuidedRows does this row by row when the samples are within
 * its limit. Otherwise ComputeCoefficients derives a and b for the whole plane from window means,
 * and AverageCoefficients averages both again and hands the rows on, to be stored or put into the
 * formula. The fit flags passed along spare BoxMean its own check of whether running sums may be
 * used. Planes have no gaps between rows.
 */
#include <Vyk/PixelProcessing/ImageTools/ImageTools.h>

#include "Foundation/Memory/LargeMemory.h"
#include "PixelProcessing/Filters/BoxMeans.h"
#include "PixelProcessing/Filters/WindowSums.h"
#include "PixelProcessing/Guided/GuidedRows.h"

#include <algorithm>
#include <array>
#include <memory>
#include <optional>
#include <vector>

using namespace Vyk;

namespace
{

// Goes through the whole range without an early exit, which keeps the loop free of branches and so
// fit for vector instructions. An empty range gives true.
template <class GetSample>
VYK_VECTORIZED bool FitRunningSums(std::size_t count, GetSample getSample)
{
    bool fit = true;
    for (std::size_t i = 0; i < count; ++i)
        fit &= FitsRunningSums<double>(getSample(i));
    return fit;
}

/// The mean of the samples around each place, up to the radius in each direction and to the edges of the
/// image. Costs the same for every radius.
template <class GetSample>
class BoxMean
{
public:
    /// getSample(i) tells the samples. They are checked unless they are known to fit running sums.
    BoxMean(int width, int height, int radius, const GetSample& getSample, bool fit)
        : width_(width),
          height_(height),
          radius_(std::min(radius, std::max(width, height))),
          getSample_(getSample)
    {
        // One that does not fit would spoil the sums of windows that it does not lie in.
        if (!fit && !FitRunningSums(std::size_t{1} * width * height, getSample))
            SumEachWindow();
        else
            running_.emplace(width, height, radius);
    }

    /// For each row in turn, which may then be overwritten.
    void WriteRow(int y, float* output)
    {
        // The window is cut at the edges: with a height of 10 and a radius of 2, row 0 averages 3
        // rows and row 5 averages 5.
        const int top = std::max(0, y - radius_), bottom = std::min(height_, y + radius_ + 1);
        if (!running_) return AverageWindows(&windows_[GetPaddedWidth() * y], bottom - top, output);
        running_->AverageRow(
            y, [this](int first) { return LoadFrom(first); },
            [output, end = width_](std::ptrdiff_t x, const float* means) {
                // Means come in blocks of fixed length, and the last block may reach past the row,
                // so it is cut at the width.
                std::copy_n(means, std::min<std::ptrdiff_t>(end - x, kAveragedAtOnce), output + x);
            });
    }

private:
    auto LoadFrom(int first) const
    {
        // Rows past the end repeat the last one, and the reader below does the same with columns,
        // so blocks of fixed size stay inside the image. From row 8 of 10 the rows are 8, 9, 9 and
        // so on.
        std::array<std::size_t, kRowsAtOnce<1>> starts;
        for (std::size_t& start : starts)
            start = std::size_t{1} * width_ * std::min(first++, height_ - 1);
        return
            [starts, last = width_ - 1, getSample = getSample_](int row, std::ptrdiff_t x, double* samples) {
                for (int i = 0; i < kSummedAtOnce<1>; ++i)
                    samples[i] = getSample(starts[row] + std::min<std::ptrdiff_t>(x + i, last));
            };
    }

    std::size_t GetPaddedWidth() const { return std::size_t{1} * width_ + radius_; }

    /// The sum of the window around each sample, without the help of its neighbours.
    void SumEachWindow()
    {
        // The samples are shifted right and down by the radius, behind zeros from resize(). A
        // window of 2 * radius + 1 that starts at (x, y) here is therefore centred on sample (x,
        // y) of the image, and that is where WriteRow reads its sum. With a radius of 2, the
        // window of sample 0 starts at column 0 and holds two zeros first.
        const std::size_t columns = GetPaddedWidth(), rows = std::size_t{1} * height_ + radius_;
        windows_.resize(columns * rows);
        std::size_t i = 0;
        for (std::size_t y = radius_; y < rows; ++y)
            for (std::size_t x = radius_; x < columns; ++x)
                windows_[columns * y + x] = getSample_(i++);
        SumWindows(windows_.data(), columns, rows, 2 * std::ptrdiff_t{radius_} + 1,
                   2 * std::ptrdiff_t{radius_} + 1);
    }

    void AverageWindows(const double* sums, int windowHeight, float* output) const
    {
        for (int x = 0; x < width_; ++x)
        {
            // Counts the samples really present, so edges are not darkened by the zeros of the
            // padding. With a radius of 2, a corner divides by 3 * 3 = 9. The product is taken in
            // double, where it cannot overflow an int.
            const int windowWidth = std::min(width_, x + radius_ + 1) - std::max(0, x - radius_);
            output[x] = static_cast<float>(sums[x] * (1 / (static_cast<double>(windowWidth) * windowHeight)));
        }
    }

    int width_;
    int height_;
    // Limited to the longer side, from where a window already covers the whole image. This also
    // bounds the padding of windows_, which grows with the radius.
    int radius_;
    GetSample getSample_;
    // Empty if a sample does not fit; WriteRow then reads windows_.
    std::optional<BoxMeans<1>> running_;
    std::vector<double> windows_;  ///< in place of it
};

auto SamplesOf(const float* plane)
{
    return [plane](std::size_t i) { return plane[i]; };
}

auto ProductsOf(const float* a, const float* b)
{
    return [a, b](std::size_t i) { return a[i] * b[i]; };
}

// Squares in double, since a float such as 1e30 would have an infinite square in float.
auto SquaresOf(const float* plane)
{
    return [plane](std::size_t i) { return static_cast<double>(plane[i]) * plane[i]; };
}

/// Calls operation(first sample, mean of A, mean of B) for each row, which may then be overwritten.
template <class Operation>
void AverageCoefficients(const float* a, const float* b, bool fit, int width, int height, int radius,
                         const Operation& operation)
{
    BoxMean meanA(width, height, radius, SamplesOf(a), fit), meanB(width, height, radius, SamplesOf(b), fit);
    std::vector<float> rows(std::size_t{2} * width);
    float *const rowA = rows.data(), *const rowB = rowA + width;
    for (int y = 0; y < height; ++y)
    {
        // Both means of the row are finished before operation runs, which lets AverageInPlace
        // write them over the very rows of a and b they came from.
        meanA.WriteRow(y, rowA);
        meanB.WriteRow(y, rowB);
        operation(std::size_t{1} * width * y, rowA, rowB);
    }
}

/// Whether the samples and their products with others of this kind fit.
bool FitProducts(const float* plane, int width, int height)
{
    // Squares are enough to check, as a product is no larger than the greater of the two squares:
    // 3 * 5 = 15 is below 25.
    return FitRunningSums(std::size_t{1} * width * height, SquaresOf(plane));
}

/// Tells whether the coefficients are known to fit.
bool ComputeCoefficients(const float* input, float* a, float* b, int width, int height, int radius,
                         float epsilon)
{
    const bool fit = FitProducts(input, width, height);
    BoxMean mean(width, height, radius, SamplesOf(input), fit);
    BoxMean square(width, height, radius, SquaresOf(input), fit);
    bool coefficientsFit = true;
    for (int y = 0; y < height; ++y, a += width, b += width)
    {
        // The output rows double as storage for the means: b holds the mean and a the mean of
        // squares until the loop replaces them.
        mean.WriteRow(y, b);
        square.WriteRow(y, a);
        for (int x = 0; x < width; ++x)
        {
            // With a mean of 4, a mean of squares of 25 and an epsilon of 3, the variance is 9, a
            // is 9 / 18 = 0.5 and b is 2. The line for b needs the new a and the old b, so it
            // comes last.
            const float variance = a[x] - b[x] * b[x];
            a[x] = variance / (variance + epsilon * epsilon);
            b[x] = (1 - a[x]) * b[x];
        }
        coefficientsFit &= FitRunningSums(width, SamplesOf(a)) && FitRunningSums(width, SamplesOf(b));
    }
    return coefficientsFit;
}

bool ComputeCoefficients(const float* input, const float* guide, float* a, float* b, int width, int height,
                         int radius, float epsilon)
{
    const bool fit = FitProducts(input, width, height) && FitProducts(guide, width, height);
    BoxMean inputMean(width, height, radius, SamplesOf(input), fit);
    BoxMean guideMean(width, height, radius, SamplesOf(guide), fit);
    BoxMean product(width, height, radius, ProductsOf(guide, input), fit);
    BoxMean square(width, height, radius, SquaresOf(guide), fit);
    bool coefficientsFit = true;
    std::vector<float> rows(std::size_t{2} * width);
    float *const inputs = rows.data(), *const squares = inputs + width;
    for (int y = 0; y < height; ++y, a += width, b += width)
    {
        inputMean.WriteRow(y, inputs);
        guideMean.WriteRow(y, b);
        product.WriteRow(y, a);
        square.WriteRow(y, squares);
        for (int x = 0; x < width; ++x)
        {
            // Here a still holds the mean product and b the mean of the guide. With an input mean
            // of 3, guide mean 2, product 8, squares 5 and epsilon 1, the covariance is 2, a is 2
            // / (1 + 1) = 1 and b is 3 - 2 = 1.
            const float covariance = a[x] - inputs[x] * b[x];
            a[x] = covariance / (squares[x] - b[x] * b[x] + epsilon * epsilon);
            b[x] = inputs[x] - a[x] * b[x];
        }
        coefficientsFit &= FitRunningSums(width, SamplesOf(a)) && FitRunningSums(width, SamplesOf(b));
    }
    return coefficientsFit;
}

void AverageInPlace(float* a, float* b, bool fit, int width, int height, int radius)
{
    AverageCoefficients(a, b, fit, width, height, radius,
                        [=](std::size_t i, const float* meanA, const float* meanB) {
                            std::copy_n(meanA, width, a + i);
                            std::copy_n(meanB, width, b + i);
                        });
}

void ApplyCoefficients(const float* a, const float* b, bool fit, const float* guide, float* output, int width,
                       int height, int radius)
{
    AverageCoefficients(a, b, fit, width, height, radius,
                        [=](std::size_t i, const float* meanA, const float* meanB) {
                            for (int x = 0; x < width; ++x)
                                output[i + x] = meanA[x] * guide[i + x] + meanB[x];
                        });
}

// Hands out pointers into the plane itself, so the buffer argument stays unused and the plane must
// outlive the reader.
GuidedRows::Read RowsOf(const float* plane, int width)
{
    return [plane, length = std::size_t{1} * width](int y, float*) { return plane + length * y; };
}

/// The filter by rows for whole planes. No guide stands for the input. None for samples that could spoil
/// running sums.
std::optional<GuidedRows> GetRows(const float* input, const float* guide, int width, int height, int radius,
                                  float epsilon)
{
    const std::size_t length = width, count = length * height;
    if (!GuidedRows::AreWithinLimit(input, count, epsilon) ||
        (guide && !GuidedRows::AreWithinLimit(guide, count, epsilon)))
        return std::nullopt;
    return GuidedRows{width,
                      height,
                      radius,
                      epsilon,
                      RowsOf(input, width),
                      guide ? RowsOf(guide, width) : GuidedRows::Read()};
}

// Returns false before anything is written if the samples exceed the limit, and the caller then
// takes the way over whole planes.
bool FilterByRows(const float* input, const float* guide, float* output, int width, int height, int radius,
                  float epsilon)
{
    const auto rows = GetRows(input, guide, width, height, radius, epsilon);
    if (!rows) return false;
    rows->Filter(0, height, RowsOf(guide ? guide : input, width), [=](int y, const float* row) {
        std::copy_n(row, width, output + std::size_t{1} * width * y);
    });
    return true;
}

bool ComputeMeansByRows(const float* input, const float* guide, float* meanA, float* meanB, int width,
                        int height, int radius, float epsilon)
{
    const auto rows = GetRows(input, guide, width, height, radius, epsilon);
    if (!rows) return false;
    rows->AverageCoefficients(0, height, [=](int y, const float* a, const float* b) {
        std::copy_n(a, width, meanA + std::size_t{1} * width * y);
        std::copy_n(b, width, meanB + std::size_t{1} * width * y);
    });
    return true;
}

}  // namespace

void ImageTools::SelfGuidedFilterComputeMeans32f(const float* input, float* meanA, float* meanB, int width,
                                                 int height, int radius, float epsilon) const
{
    if (ComputeMeansByRows(input, nullptr, meanA, meanB, width, height, radius, epsilon)) return;
    // The result planes hold the coefficients first and are then replaced by their means, so no
    // further planes are needed.
    const bool fit = ComputeCoefficients(input, meanA, meanB, width, height, radius, epsilon);
    AverageInPlace(meanA, meanB, fit, width, height, radius);
}

void ImageTools::GuidedFilterComputeMeans32f(float* input, const float* guide, float* meanA, float* meanB,
                                             int width, int height, int radius, float epsilon) const
{
    if (ComputeMeansByRows(input, guide, meanA, meanB, width, height, radius, epsilon)) return;
    const bool fit = ComputeCoefficients(input, guide, meanA, meanB, width, height, radius, epsilon);
    AverageInPlace(meanA, meanB, fit, width, height, radius);
}

// Applies the final formula to means that are already averaged. A border of margin samples is left
// untouched in the output: with a width of 10 and a margin of 2, columns 2 to 7 are written.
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
    if (FilterByRows(input, nullptr, output, width, height, radius, epsilon)) return;
    // These two planes are allocated only when the way by rows was refused.
    LargeVector<float> a(static_cast<std::size_t>(width) * height), b(a.size());
    const bool fit = ComputeCoefficients(input, a.data(), b.data(), width, height, radius, epsilon);
    ApplyCoefficients(a.data(), b.data(), fit, input, output, width, height, radius);
}

void ImageTools::GuidedFilter32f(float* input, const float* guide, float* output, int width, int height,
                                 int radius, float epsilon) const
{
    if (FilterByRows(input, guide, output, width, height, radius, epsilon)) return;
    LargeVector<float> a(static_cast<std::size_t>(width) * height), b(a.size());
    const bool fit = ComputeCoefficients(input, guide, a.data(), b.data(), width, height, radius, epsilon);
    ApplyCoefficients(a.data(), b.data(), fit, guide, output, width, height, radius);
}
