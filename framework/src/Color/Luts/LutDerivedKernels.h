/*
 * Derives new tables from finished ones: a smoothed slope, a weighted mix and an inverse. The
 * results go into tables that the caller has allocated. Only the derivative compares sizes and
 * types itself; for the other two, the caller must supply tables with entry type T and matching
 * sizes.
 */
#pragma once

#include "Color/Luts/LutCurveKernels.h"

namespace Vyk
{

template <class T>
bool ComputeDerivativeLUT_T(const Lut& input, Lut& output, int stepsLeft, int stepsRight)
{
    if (!input.IsInitialized() || !output.IsInitialized())
        return FailFmt("{}: Uninitialized lut", VYK_FUNCTION);
    if (output.Type() != kSampleType32f)
        return FailFmt("{}: output derivative lut must be in 32f format", VYK_FUNCTION);
    if (input.Size() != output.Size()) return FailFmt("{}: mismatching lut size", VYK_FUNCTION);
    // In 64 bits the sum of two int step counts cannot overflow.
    const std::int64_t size = input.Size(), left = stepsLeft, right = stepsRight;
    if (left < 0 || right < 0 || left + right <= 0)
        return FailFmt("{}: Invalid size for steps left {} right {}, they must be positive", VYK_FUNCTION,
                       left, right);
    // Leaves at least one level with neighbours on both sides, which the border fills below rely
    // on.
    if (size <= left + right)
        return FailFmt("{}: Invalid size {} and steps left {} right {}.", VYK_FUNCTION, size, left, right);
    const auto* in = input.BufferAs<T>();
    auto* out = output.BufferAs<float>();
    const std::int64_t end = size - right;
    const float weight = 1.0f / static_cast<float>(left + right);
    for (std::int64_t i = left; i < end; ++i)
        out[i] = static_cast<float>(in[i + right] - in[i - left]) * weight;
    // Levels too close to an end repeat the nearest slope that could be computed.
    std::fill(out, out + left, out[left]);
    std::fill(out + end, out + size, out[end - 1]);
    return true;
}

template <class T>
void BlendLUTs_T(const Lut& first, const Lut& second, float weight, Lut& output)
{
    const auto *a = first.BufferAs<T>(), *b = second.BufferAs<T>();
    auto* out = output.BufferAs<T>();
    for (unsigned i = 0; i < output.Size(); ++i)
        out[i] = SaturateRound_T<T>(static_cast<float>(a[i] - b[i]) * weight + static_cast<float>(b[i]));
}

/// Gives each level the index whose entry is nearest, the upper one of two. The last level of a table that
/// ends flat gets the middle of that run.
template <class T>
bool InverseGrowingLUT_T(const Lut& input, Lut& output)
{
    const auto* in = input.BufferAs<T>();
    auto* out = output.BufferAs<T>();
    const int last = static_cast<int>(input.Size()) - 1;
    if (in[0] < 0) return FailFmt("Buffer first value can't be negative.");
    // With the test above and the growth test in the loop, this keeps every written index inside
    // the table.
    if (*std::max_element(in, in + last + 1) > last)
        return FailFmt("Buffer values must be smaller than the Lut size.");
    // Levels below the first entry keep this 0.
    std::fill(out, out + last + 1, T{0});
    for (int i = 0; i < last; ++i)
    {
        const int from = in[i], to = in[i + 1];
        // Equal neighbours pass and write nothing. A falling pair ends the work with output partly
        // filled.
        if (to < from) return FailFmt("The Lut must be strictly growing.");
        // From 10 to 14 the middle is 12: levels 10 and 11 get i, 12 and 13 get i + 1. Level 14 is
        // left to the next pair or to the fill after the loop.
        const int middle = (from + 1 + to) / 2;
        std::fill(out + from, out + middle, static_cast<T>(i));
        std::fill(out + middle, out + to, static_cast<T>(i + 1));
    }
    const int top = in[last];
    // The binary search needs the sorted order that the loop has just confirmed.
    const int runStart = static_cast<int>(std::lower_bound(in, in + last, in[last]) - in);
    std::fill(out + top, out + last + 1, static_cast<T>(last));
    // If entries 200 to 255 of 256 all hold 180, level 180 gets (200 + 255) / 2 = 227 and the
    // levels above it get 255.
    if (top < last) out[top] = static_cast<T>((runStart + last) / 2);
    return true;
}

}  // namespace Vyk
