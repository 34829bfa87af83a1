/*
 * Finds for each pixel the distance to the nearest pixel whose mask is 0, in fifths of a pixel.
 * ChamferTransform goes through the image from the top and then from the bottom, with three rows
 * at hand. The results of its first pass rest in rows that the caller provides, and the second
 * pass starts from them. ip_ipp counts in whole fifths and keeps both passes in the output, while
 * ip_cpp uses finer costs in a 32-bit image and rounds once at the end.
 */
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Filters/DistanceTransform.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/System/Vectorized.h"
#include "PixelProcessing/Overlap.h"
#include "PixelProcessing/PixelRows.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <vector>

namespace Vyk
{

namespace
{

bool CheckInputData(const PixelData& mask, const PixelData& distances)
{
    constexpr const char* name = "Vyk::CheckInputData";
    if (mask.IsInvalid() || distances.IsInvalid()) return FailFmt("{} - input pixel data is invalid", name);
    if (mask.SampleLayout() != kSampleLayoutY || distances.SampleLayout() != kSampleLayoutY)
        return FailFmt("{} - input pixel data is expected to have a one channel layout", name);
    if (mask.SampleType() != kSampleType8u) return FailFmt("{} - input mask image should be 8U", name);
    if (distances.SampleType() != kSampleType16u)
        return FailFmt("{} - output distance image should be 16U", name);
    if (mask.Size() != distances.Size())
        return FailFmt("{} - input mask and output image are expected to have the same size", name);
    // In ip_ipp, distances are written before the whole mask has been read, so shared memory would
    // change rows that are still to come.
    return AreApart(distances, mask) || FailFmt("{} - input mask and output image overlap", name);
}

bool Check(const PixelData& mask, const PixelData& distances, float borderWidth, const char* function)
{
    if (!CheckInputData(mask, distances)) return false;
    const float largest = static_cast<float>(std::numeric_limits<int>::max() / 4);
    // Both comparisons are false for NaN, which therefore fails.
    return (borderWidth > -1 && borderWidth < largest) ||
           FailFmt("{} - failed to add borders on the input image", function);
}

/// Distances of one row, with two places beyond each end.
using DistanceRow = std::vector<int>;
// A knight step goes up to two columns to the side, so StepFromRows reads last[-2] and last[count
// + 1]. The margins keep the value far, as results are written between them, and so no path from
// outside the image is cheaper.
constexpr int kMargin = 2;

/// What steps cost: to the side, diagonally, and as a knight moves.
struct StepCosts
{
    int straight;
    int diagonal;
    int knight;
    int far;  ///< no pixel is further away
};

/// Reaches each pixel from the row before it and the one before that.
VYK_VECTORIZED void StepFromRows(const StepCosts& costs, const int* last, const int* secondLast, int* to,
                                 std::ptrdiff_t count)
{
    const auto [straight, diagonal, knight, far] = costs;
    for (std::ptrdiff_t x = 0; x < count; ++x)
    {
        const int diagonalWay = std::min(last[x - 1], last[x + 1]) + diagonal;
        const int knightWay =
            std::min(std::min(last[x - 2], last[x + 2]), std::min(secondLast[x - 1], secondLast[x + 1])) +
            knight;
        to[x] = std::min(std::min(to[x], last[x] + straight), std::min(diagonalWay, knightWay));
    }
}

/// Reaches each pixel from the one before it.
template <class Iterator>
void StepAlongRow(const StepCosts& costs, Iterator first, Iterator end)
{
    // Starting with far, the first pixel keeps its own value. Each value depends on the one just
    // made, which is why this loop is apart from the vectorized one in StepFromRows.
    int distance = costs.far;
    for (; first != end; ++first)
        *first = distance = std::min(*first, distance + costs.straight);
}

/// Two passes, from the top and from the bottom, find all cheapest paths.
class ChamferTransform
{
public:
    explicit ChamferTransform(const StepCosts& costs) : costs_(costs) {}

    /// Keeps the distances of the first pass in getRow(y), and gives the final ones to write(row, y).
    template <class GetRow, class Write>
    void Run(const PixelData& mask, const GetRow& getRow, const Write& write)
    {
        const int width = mask.Width(), height = mask.Height();
        Reset(width);
        for (int y = 0; y < height; ++y)
        {
            const std::span<const std::uint8_t> row = RowOf<std::uint8_t>(mask, 0, y);
            std::transform(row.begin(), row.end(), rows_[0].begin() + kMargin,
                           [far = costs_.far](std::uint8_t sample) { return sample == 0 ? 0 : far; });
            StepFromRows(costs_, &rows_[1][kMargin], &rows_[2][kMargin], &rows_[0][kMargin], width);
            StepAlongRow(costs_, rows_[0].begin() + kMargin, rows_[0].end() - kMargin);
            std::copy_n(rows_[0].begin() + kMargin, width, getRow(y));
            // The finished row becomes rows_[1] and the one before it rows_[2]. The oldest comes
            // to the front, where the next row overwrites it.
            std::ranges::rotate(rows_, rows_.end() - 1);
        }
        // Otherwise the last rows of the first pass would count as rows below the image.
        Reset(width);
        for (int y = height - 1; y >= 0; --y)
        {
            // The row is read before write replaces it, so getRow and write may use the same
            // memory. For a single row with the mask 255 255 0 255 and a straight cost of 5, the
            // first pass leaves far far 0 5, and this one makes 10 5 0 5 of it.
            std::copy_n(getRow(y), width, rows_[0].begin() + kMargin);
            StepFromRows(costs_, &rows_[1][kMargin], &rows_[2][kMargin], &rows_[0][kMargin], width);
            StepAlongRow(costs_, rows_[0].rbegin() + kMargin, rows_[0].rend() - kMargin);
            write(&rows_[0][kMargin], y);
            std::ranges::rotate(rows_, rows_.end() - 1);
        }
    }

private:
    void Reset(int width) { rows_.fill(DistanceRow(width + 2 * kMargin, costs_.far)); }

    StepCosts costs_;
    std::array<DistanceRow, 3> rows_;  ///< the one that is made, the last and the one before it
};

/// The costs that OpenCV has, in parts of a pixel. They come close to straight distances.
constexpr int kParts = 65536;
// The last value, far, is 2^29, so an int has room for it with a knight step added.
constexpr StepCosts kCloseCosts{kParts, 91750, 143976, 8192 * kParts};

// Paths are added up in fine parts and rounded once, so errors do not grow with their length. A
// diagonal step of 91750 parts becomes 7 fifths; 40 knight steps are 439.38 and become 439, where
// a cost of 11 would make 440. A mask without any 0 gives 8192 * 5 = 40960.
VYK_VECTORIZED void ConvertToFifths(const int* distances, std::uint16_t* fifths, std::ptrdiff_t count)
{
    for (std::ptrdiff_t x = 0; x < count; ++x)
        fifths[x] = static_cast<std::uint16_t>(
            static_cast<int>(std::rint(static_cast<float>(distances[x]) * (1.0f / kParts) * 5.0f)));
}

}  // namespace

bool ip_ipp::DistanceTransform(const PixelData& mask, PixelData& distances, float borderWidth)
{
    if (!Check(mask, distances, borderWidth, "Vyk::ip_ipp::DistanceTransform")) return false;
    const auto getRow = [&](int y) { return RowOf<std::uint16_t>(distances, 0, y).begin(); };
    // No distance exceeds far, the largest 16-bit value, so the output itself can hold the first
    // pass. A mask without any 0 fills it with 65535.
    ChamferTransform({5, 7, 11, std::numeric_limits<std::uint16_t>::max()})
        .Run(mask, getRow, [&](const int* row, int y) { std::copy_n(row, mask.Width(), getRow(y)); });
    return true;
}

bool ip_cpp::DistanceTransform(const PixelData& mask, PixelData& distances, float borderWidth)
{
    if (!Check(mask, distances, borderWidth, "Vyk::ip_cpp::DistanceTransform")) return false;
    // Distances in parts of a pixel have no room in the 16 bits of the output.
    PixelData precise(kSampleType32s, kSampleLayoutY, mask.Size(), "");
    ChamferTransform(kCloseCosts)
        .Run(
            mask, [&](int y) { return RowOf<std::int32_t>(precise, 0, y).begin(); },
            [&](const int* row, int y) {
                ConvertToFifths(row, RowOf<std::uint16_t>(distances, 0, y).data(), mask.Width());
            });
    return true;
}

}  // namespace Vyk
