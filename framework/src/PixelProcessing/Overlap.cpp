#include "PixelProcessing/Overlap.h"

#include <Vyk/Core/Pixels/PixelDataChecks.h>

#include "Foundation/Log/FrameworkLog.h"

#include <algorithm>
#include <cstdint>

namespace Vyk
{

namespace
{

std::int64_t GetRowSize(const PixelData& pixels)
{
    return std::int64_t{pixels.Width()} * pixels.PixelStride();
}

std::int64_t DivideDown(std::int64_t value, std::int64_t divisor)
{
    return value / divisor - (value % divisor < 0 ? 1 : 0);
}

/// Views of one image interleave in memory without having a sample in common, so rows are compared.
bool DoPlanesOverlap(const PixelData& first, int firstPlane, const PixelData& second, int secondPlane)
{
    const auto address = [](const PixelData& pixels, int plane) {
        return static_cast<std::int64_t>(reinterpret_cast<std::uintptr_t>(pixels.Buffer(plane)));
    };
    const std::int64_t distance = address(second, secondPlane) - address(first, firstPlane);
    const std::int64_t firstRow = GetRowSize(first), secondRow = GetRowSize(second);
    const std::int64_t step = first.Height() > 1 ? first.RowStride() : second.RowStride();
    if (second.Height() > 1 && second.RowStride() != step)
        return distance < (first.Height() - 1) * step + firstRow &&
               -distance < (second.Height() - 1) * std::int64_t{second.RowStride()} + secondRow;
    // So many rows lie between two that meet.
    const std::int64_t least = DivideDown(distance - firstRow, step) + 1;
    const std::int64_t most = DivideDown(distance + secondRow - 1, step);
    return std::max<std::int64_t>(least, 1 - second.Height()) <=
           std::min<std::int64_t>(most, first.Height() - 1);
}

/// Calls test(first plane, second plane) for those that overlap, until one passes.
template <class Test>
bool AnyOverlap(const PixelData& first, const PixelData& second, const Test& test)
{
    if (first.IsInvalid() || second.IsInvalid()) return false;
    for (int i = 0; i < first.NumBuffers(); ++i)
        for (int j = 0; j < second.NumBuffers(); ++j)
            if (DoPlanesOverlap(first, i, second, j) && test(i, j)) return true;
    return false;
}

}  // namespace

bool Overlap(const PixelData& first, const PixelData& second)
{
    return AnyOverlap(first, second, [](int, int) { return true; });
}

bool LiesOverOtherPixels(const PixelData& output, const PixelData& input)
{
    const bool isSameGrid = input.PixelStride() == output.PixelStride() &&
                            (input.RowStride() == output.RowStride() || input.Height() == 1);
    return AnyOverlap(input, output, [&](int from, int to) {
        return !isSameGrid || input.Buffer(from) != output.Buffer(to);
    });
}

bool LiesOverOtherSamples(const PixelData& output, const PixelData& input)
{
    return LiesOverOtherPixels(output, input) ||
           AnyOverlap(input, output, [](int from, int to) { return from != to; });
}

bool CheckInputAndOutput(const PixelData& input, const PixelData& output)
{
    return CheckPixelDataValidAndSameSpecs(input, output, true) &&
           (!LiesOverOtherSamples(output, input) ||
            FailFmt("The output lies over other pixels of the input"));
}

}  // namespace Vyk
