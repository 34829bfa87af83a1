/*
 * Turns and mirrors images by describing each orientation as a walk through the bytes of an input
 * plane. Rotate checks the images, builds one Origin from the input's strides and size, and runs
 * the same fill function on every plane. FlipPlane serves orientations that keep rows as rows,
 * TurnPlane the quarter turns, where an output row is read from an input column.
 */
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Foundation/Geometry/Orientation.h>
#include <Vyk/PixelProcessing/Operations/PixelCopy.h>
#include <Vyk/PixelProcessing/Operations/Rotation.h>

#include "Foundation/Errors/Checks.h"
#include "Foundation/Samples/SampleDispatch.h"
#include "PixelProcessing/Operations/RowReversal.h"
#include "PixelProcessing/Overlap.h"
#include "PixelProcessing/PixelRows.h"

#include <algorithm>
#include <cstddef>

namespace Vyk
{

namespace
{

/// Where the output finds its samples, in bytes of an input plane.
struct Origin
{
    // The sample for output pixel (x, y) lies at first + x * perColumn + y * perRow.
    std::ptrdiff_t first = 0;
    std::ptrdiff_t perColumn;
    std::ptrdiff_t perRow;

    Origin(const PixelData& input, OrientationType orientation)
        : perColumn(input.PixelStride()), perRow(input.RowStride())
    {
        using enum OrientationType;
        const bool fromRight = orientation == Turns0FlipH || orientation == Turns2 ||
                               orientation == Turns3FlipH || orientation == Turns3;
        const bool fromBottom = orientation == Turns0FlipV || orientation == Turns2 ||
                                orientation == Turns3FlipH || orientation == Turns1;
        // The reversals count in input columns and rows, so they have to come before the swap. For
        // Turns1 on a 4x3 plane with one byte per pixel and a row stride of 4, first becomes 8,
        // perColumn -4 and perRow 1: the output's top row reads the left input column from the
        // bottom up.
        if (fromRight) Reverse(perColumn, input.Width());
        if (fromBottom) Reverse(perRow, input.Height());
        if (IsQuarterTurn(orientation)) std::swap(perColumn, perRow);
    }

private:
    void Reverse(std::ptrdiff_t& step, int count)
    {
        first += (count - 1) * step;
        step = -step;
    }
};

/// Where rows stay rows.
template <class T>
void FlipPlane(PixelData& output, int plane, const std::byte* input, const Origin& origin)
{
    for (int y = 0; y < output.Height(); ++y)
    {
        // With a negative perColumn, first already points to the last pixel of a row, which is
        // where CopyBackwards begins.
        const auto* const from = reinterpret_cast<const T*>(input + origin.first + y * origin.perRow);
        const std::span<T> to = RowOf<T>(output, plane, y);
        if (origin.perColumn < 0)
            CopyBackwards(from, to.data(), std::ssize(to));
        else
            std::copy_n(from, to.size(), to.begin());
    }
}

template <class T>
void TurnPlane(PixelData& output, int plane, const std::byte* input, const Origin& origin)
{
    // Narrow strips, so that the rows which a column of the input becomes stay in the cache.
    constexpr int kStripWidth = 64;
    for (int left = 0; left < output.Width(); left += kStripWidth)
    {
        const int right = std::min(left + kStripWidth, output.Width());
        for (int y = 0; y < output.Height(); ++y)
        {
            // One step down in the output is one step along a row of the input, so a strip touches
            // at most 64 input rows.
            const std::byte* const from = input + origin.first + y * origin.perRow;
            T* const to = RowOf<T>(output, plane, y).data();
            for (int x = left; x < right; ++x)
                to[x] = *reinterpret_cast<const T*>(from + x * origin.perColumn);
        }
    }
}

bool IsInterlaced(SampleLayout layout) { return IsInterlacedSampleLayout(layout); }

}  // namespace

bool Rotate(const PixelData& input, PixelData& output, OrientationType orientation)
{
    // The fill functions move one sample per pixel, so layouts that store channels side by side
    // are refused.
    VYK_REQUIRE(false, !IsInterlaced(input.SampleLayout()) && !IsInterlaced(output.SampleLayout()));
    VYK_REQUIRE(false, input.SampleLayout() == output.SampleLayout());
    VYK_REQUIRE(false, input.SampleType() == output.SampleType());
    return SwitchOnExplicitType<kSampleType8u, kSampleType16s>(input.SampleType(), [&]<class T>() {
        // A plain copy leaves before the size and overlap checks below, so these do not apply to
        // it.
        if (orientation == OrientationType::Turns0) return ip_ipp::CopyPixelData(input, output);
        const Size size = IsQuarterTurn(orientation) ? input.Size().Rotated() : input.Size();
        VYK_REQUIRE(false, output.Size() == size);
        // Writing would destroy input samples that later output pixels still have to read.
        if (!AreApart(output, input)) return FailFmt("Rotation and flip can not be applied in place");
        const Origin origin(input, orientation);
        const auto fill = IsQuarterTurn(orientation) ? &TurnPlane<T> : &FlipPlane<T>;
        for (int plane = 0; plane < input.NumBuffers(); ++plane)
            fill(output, plane, static_cast<const std::byte*>(input.Buffer(plane)), origin);
        return true;
    });
}

}  // namespace Vyk
