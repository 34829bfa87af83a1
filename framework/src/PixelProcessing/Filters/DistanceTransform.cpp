#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Filters/DistanceTransform.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/System/Vectorized.h"
#include "PixelProcessing/OpenCVHelpers.h"
#include "PixelProcessing/Overlap.h"
#include "PixelProcessing/PixelRows.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <vector>

#include <opencv2/imgproc.hpp>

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
    return !Overlap(mask, distances) || FailFmt("{} - input mask and output image overlap", name);
}

bool Check(const PixelData& mask, const PixelData& distances, float borderWidth, const char* function)
{
    if (!CheckInputData(mask, distances)) return false;
    const float largest = static_cast<float>(std::numeric_limits<int>::max() / 4);
    return (borderWidth > -1 && borderWidth < largest) ||
           FailFmt("{} - failed to add borders on the input image", function);
}

/// Distances of one row, with two places beyond each end.
using DistanceRow = std::vector<int>;
constexpr int kMargin = 2;
constexpr int kFar = std::numeric_limits<std::uint16_t>::max();

/// What steps cost: to the side, diagonally, and as a knight moves.
constexpr int kStraight = 5, kDiagonal = 7, kKnight = 11;

/// Reaches each pixel from the row before it and the one before that.
VYK_VECTORIZED void StepFromRows(const int* last, const int* secondLast, int* to, std::ptrdiff_t count)
{
    for (std::ptrdiff_t x = 0; x < count; ++x)
    {
        const int diagonal = std::min(last[x - 1], last[x + 1]) + kDiagonal;
        const int knight =
            std::min(std::min(last[x - 2], last[x + 2]), std::min(secondLast[x - 1], secondLast[x + 1])) +
            kKnight;
        to[x] = std::min(std::min(to[x], last[x] + kStraight), std::min(diagonal, knight));
    }
}

/// Reaches each pixel from the one before it.
template <class Iterator>
void StepAlongRow(Iterator first, Iterator end)
{
    int distance = kFar;
    for (; first != end; ++first)
        *first = distance = std::min(*first, distance + kStraight);
}

/// Two passes, from the top and from the bottom, find all cheapest paths.
class ChamferTransform
{
public:
    explicit ChamferTransform(PixelData& distances) : distances_(distances) {}

    void Run(const PixelData& mask)
    {
        const int height = mask.Height();
        Reset();
        for (int y = 0; y < height; ++y)
        {
            const std::span<const std::uint8_t> row = RowOf<std::uint8_t>(mask, 0, y);
            std::transform(row.begin(), row.end(), rows_[0].begin() + kMargin,
                           [](std::uint8_t sample) { return sample == 0 ? 0 : kFar; });
            MakeRow(y, [](DistanceRow& made) { StepAlongRow(made.begin() + kMargin, made.end() - kMargin); });
        }
        Reset();
        for (int y = height - 1; y >= 0; --y)
        {
            std::ranges::copy(RowOf<std::uint16_t>(distances_, 0, y), rows_[0].begin() + kMargin);
            MakeRow(y,
                    [](DistanceRow& made) { StepAlongRow(made.rbegin() + kMargin, made.rend() - kMargin); });
        }
    }

private:
    void Reset() { rows_.fill(DistanceRow(distances_.Width() + 2 * kMargin, kFar)); }

    template <class Step>
    void MakeRow(int y, const Step& stepAlongRow)
    {
        StepFromRows(&rows_[1][kMargin], &rows_[2][kMargin], &rows_[0][kMargin], distances_.Width());
        stepAlongRow(rows_[0]);
        std::copy_n(rows_[0].begin() + kMargin, distances_.Width(),
                    RowOf<std::uint16_t>(distances_, 0, y).begin());
        std::ranges::rotate(rows_, rows_.end() - 1);
    }

    PixelData& distances_;
    std::array<DistanceRow, 3> rows_;  ///< the one that is made, the last and the one before it
};

}  // namespace

bool ip_ipp::DistanceTransform(const PixelData& mask, PixelData& distances, float borderWidth)
{
    if (!Check(mask, distances, borderWidth, "Vyk::ip_ipp::DistanceTransform")) return false;
    ChamferTransform(distances).Run(mask);
    return true;
}

bool ip_cpp::DistanceTransform(const PixelData& mask, PixelData& distances, float borderWidth)
{
    if (!Check(mask, distances, borderWidth, "Vyk::ip_cpp::DistanceTransform")) return false;
    cv::Mat pixels, fifths = OpenCVHelpers::WrapPlane(distances, 0);
    cv::distanceTransform(OpenCVHelpers::WrapPlane(mask, 0), pixels, cv::DIST_L2, cv::DIST_MASK_5, CV_32F);
    pixels.convertTo(fifths, fifths.type(), 5.0);
    return true;
}

}  // namespace Vyk
