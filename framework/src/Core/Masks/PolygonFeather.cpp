#include "Core/Masks/PolygonFeather.h"

#include "Core/Masks/PolygonRows.h"
#include "Foundation/Math/DivideUp.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include <opencv2/imgproc.hpp>

namespace Vyk
{

namespace
{

// The pixels are counted in square cells, and the cells are blurred. They are single pixels up to a kernel of
// this size, and so large for wider ones that it is not exceeded.
constexpr int kLargestKernel = 61;
/// Fewer rows of cells at a time need less memory.
constexpr int kBandHeight = 256;

cv::Rect Grow(const cv::Rect& rect, int margin)
{
    return rect - cv::Point(margin, margin) + cv::Size(2 * margin, 2 * margin);
}

int DivideDown(int a, int b) { return a / b - (a % b < 0 ? 1 : 0); }

/// The cells that hold the pixels.
cv::Rect FindCells(const cv::Rect& pixels, int length)
{
    const cv::Point last = pixels.br() - cv::Point(1, 1);
    return {cv::Point(DivideDown(pixels.x, length), DivideDown(pixels.y, length)),
            cv::Point(DivideDown(last.x, length) + 1, DivideDown(last.y, length) + 1)};
}

/// How much of each cell lies inside the polygon. The outermost pixels of the image go on beyond it.
void MeasureCells(const std::vector<cv::Point>& vertices, const cv::Rect& image, const cv::Rect& cells,
                  int length, cv::Mat1f& coverage)
{
    const int left = cells.x * length, top = cells.y * length, width = cells.width * length;
    // A span adds pixels to all cells behind its start, and takes them away behind its end.
    std::vector<float> changes(static_cast<std::size_t>(cells.width) + 2);
    const auto change = [&](int x, float sign) {
        const auto cell = static_cast<std::size_t>(x / length);
        const auto inside = static_cast<float>(x % length);
        changes[cell] += sign * (static_cast<float>(length) - inside);
        changes[cell + 1] += sign * inside;
    };
    coverage.create(cells.size());
    PolygonRows polygon(vertices);
    for (int row = 0; row < cells.height; ++row)
    {
        std::ranges::fill(changes, 0.0f);
        for (int y = top + row * length; y < top + (row + 1) * length; ++y)
            for (const auto& [from, to] : polygon.GetSpans(std::clamp(y, image.y, image.br().y - 1)))
            {
                if (to <= image.x || from >= image.br().x) continue;
                change(from <= image.x ? 0 : std::clamp(from - left, 0, width), 1);
                change(to >= image.br().x ? width : std::clamp(to - left, 0, width), -1);
            }
        std::partial_sum(changes.begin(), changes.end() - 2, coverage[row]);
    }
    coverage *= 1.0 / (static_cast<double>(length) * length);
}

/// Where a pixel lies between the centres of two cells.
struct CellPosition
{
    CellPosition(int pixel, int length)
        : first((2 * pixel + 1 - length) / (2 * length)),
          fraction(static_cast<float>((2 * pixel + 1 - length) % (2 * length)) /
                   static_cast<float>(2 * length))
    {
    }

    float Mix(float before, float behind) const { return before + (behind - before) * fraction; }

    int first;
    float fraction;
};

/// The origin is that of the pixels in the cells.
void Interpolate(const cv::Mat1f& cells, int length, const cv::Point& origin, const cv::Mat& pixels)
{
    std::vector<CellPosition> columns;
    for (int x = 0; x < pixels.cols; ++x)
        columns.emplace_back(origin.x + x, length);
    cv::Mat1f mixedCells(1, cells.cols), mixedPixels(1, pixels.cols);
    float *const mixed = mixedCells[0], *const result = mixedPixels[0];
    for (int y = 0; y < pixels.rows; ++y)
    {
        const CellPosition row(origin.y + y, length);
        const float *const above = cells[row.first], *const below = cells[row.first + 1];
        for (int x = 0; x < cells.cols; ++x)
            mixed[x] = row.Mix(above[x], below[x]);
        for (int x = 0; x < pixels.cols; ++x)
            result[x] = columns[x].Mix(mixed[columns[x].first], mixed[columns[x].first + 1]);
        mixedPixels.convertTo(pixels.row(y), pixels.type());
    }
}

/// OpenCV's choice for the kernel, less the blur that cells and interpolation bring.
double GetSigma(int kernelSize, int length)
{
    if (length == 1) return 0;
    const double sigma = (0.3 * ((kernelSize - 1) * 0.5 - 1) + 0.8) / length;
    return std::sqrt(sigma * sigma - 0.25);
}

}  // namespace

void DrawFeatheredPolygon(const std::vector<cv::Point>& vertices, int kernelSize, const cv::Size& imageSize,
                          const cv::Point& origin, const cv::Mat& tile)
{
    const int length = DivideUp(kernelSize, kLargestKernel);
    const int reach = DivideUp(kernelSize / 2, length);
    const double sigma = GetSigma(kernelSize, length);
    const cv::Rect tileRect(origin, tile.size());
    const cv::Rect image = cv::Rect({}, imageSize) | tileRect;
    const cv::Rect changed = Grow(cv::boundingRect(vertices), kernelSize / 2) & tileRect;
    cv::Mat1f coverage, blurred;
    for (int y = changed.y; y < changed.br().y; y += kBandHeight * length)
    {
        const cv::Rect band = changed & cv::Rect(changed.x, y, changed.width, kBandHeight * length);
        // Interpolation needs a neighbour on each side.
        const cv::Rect cells = Grow(FindCells(band, length), 1);
        const cv::Rect seen = Grow(cells, reach) & Grow(FindCells(image, length), 1);
        MeasureCells(vertices, image, seen, length, coverage);
        // The filter reads the coverage around the part that it is given.
        cv::GaussianBlur(coverage(cells - seen.tl()), blurred, {2 * reach + 1, 2 * reach + 1}, sigma, sigma,
                         cv::BORDER_REPLICATE);
        Interpolate(blurred, length, band.tl() - cells.tl() * length, tile(band - origin));
    }
}

}  // namespace Vyk
