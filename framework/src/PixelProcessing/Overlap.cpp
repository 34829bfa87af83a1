#include "PixelProcessing/Overlap.h"

#include <Vyk/Core/Pixels/PixelDataChecks.h>

#include "Foundation/Log/FrameworkLog.h"
#include "PixelProcessing/PlaneExtent.h"

#include <algorithm>
#include <cstdint>

namespace Vyk
{

namespace
{

std::int64_t DivideDown(std::int64_t value, std::int64_t divisor)
{
    return value / divisor - (value % divisor < 0 ? 1 : 0);
}

PlaneExtent GetExtent(const PixelData& pixels, int plane)
{
    return {pixels.Buffer(plane), std::int64_t{pixels.Width()} * pixels.PixelStride(), pixels.RowStride(),
            pixels.Height()};
}

/// Calls test(first plane, second plane) for those that overlap, until one passes.
template <class Test>
bool AnyOverlap(const PixelData& first, const PixelData& second, const Test& test)
{
    if (first.IsInvalid() || second.IsInvalid()) return false;
    for (int i = 0; i < first.NumBuffers(); ++i)
        for (int j = 0; j < second.NumBuffers(); ++j)
            if (Overlap(GetExtent(first, i), GetExtent(second, j)) && test(i, j)) return true;
    return false;
}

}  // namespace

bool Overlap(const PlaneExtent& first, const PlaneExtent& second)
{
    const auto address = [](const void* sample) {
        return static_cast<std::int64_t>(reinterpret_cast<std::uintptr_t>(sample));
    };
    const std::int64_t distance = address(second.first) - address(first.first);
    const std::int64_t step = first.height > 1 ? first.step : second.step;
    if (second.height > 1 && second.step != step)
        return distance < (first.height - 1) * step + first.rowSize &&
               -distance < (second.height - 1) * second.step + second.rowSize;
    // So many rows lie between two that meet.
    const std::int64_t least = DivideDown(distance - first.rowSize, step) + 1;
    const std::int64_t most = DivideDown(distance + second.rowSize - 1, step);
    return std::max(least, 1 - second.height) <= std::min(most, first.height - 1);
}

bool Overlap(const PixelData& first, const PixelData& second)
{
    return AnyOverlap(first, second, [](int, int) { return true; });
}

bool LiesOverOtherPixels(const PixelData& output, const PixelData& input)
{
    const bool isSameGrid = input.Size() == output.Size() && input.PixelStride() == output.PixelStride() &&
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
