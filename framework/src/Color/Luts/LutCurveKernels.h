/*
 * Fills tables that are already allocated with a gamma, a piecewise linear or a sigma-shaped
 * curve. Each function tests its parameters before the first write, so a refusal leaves the table
 * unchanged. T has to be the entry type of the table.
 */
#pragma once

#include <Vyk/Color/Luts/Lut.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Foundation/Math/SaturateRound.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Vyk
{

// All curves are computed in single precision and in the order written, so that every table can be
// reproduced.

template <class T>
bool ComputeLUTGamma_T(Lut& lut, float gamma)
{
    // Written as a negated comparison so that NaN is refused too.
    if (!(gamma > 0.0f))
        return FailFmt("{}: Gamma is {}. Cannot a build a LUT for a such value", VYK_FUNCTION, gamma);
    auto* entries = lut.BufferAs<T>();
    // The last index scales both input and output, so 0 and the last level stay fixed. With 256
    // entries and gamma 2, entry 64 becomes sqrt(64 / 255) * 255, about 127.7 before rounding.
    const float highest = static_cast<float>(lut.Size()) - 1.0f;
    const float exponent = 1.0f / gamma;
    for (unsigned i = 0; i < lut.Size(); ++i)
        entries[i] =
            SaturateRoundNonNegative_T<T>(std::pow(static_cast<float>(i) / highest, exponent) * highest);
    return true;
}

template <class T>
bool ComputePiecewiseLinearLUT_T(Lut& lut, float startPoint, float endPoint)
{
    if (!(startPoint < endPoint))
        return FailFmt("{}: EndPoint must be strictly greater than StartPoint", VYK_FUNCTION);
    if (startPoint < 0.0f || endPoint > 1.0f)
        return FailFmt("{}: StartPoint & EndPoint must be in interval [0,1]", VYK_FUNCTION);
    constexpr T white = std::numeric_limits<T>::max();
    auto* entries = lut.BufferAs<T>();
    const int size = static_cast<int>(lut.Size());
    const float highest = static_cast<float>(size - 1);
    // The points are shares of the last index, rounded to the nearest one. For 256 8u entries, 0.2
    // and 0.6 give 51 and 153; the slope is 204 / 102 = 2, and entry 100 becomes 49 * 2 + 51 =
    // 149.
    const int start = static_cast<int>(highest * startPoint + 0.5f);
    const int end = static_cast<int>(highest * endPoint + 0.5f);
    for (int i = 0; i < start; ++i)
        entries[i] = static_cast<T>(i);
    // When both points round to the same index this divides by zero, but the loop below then has
    // no rounds and the slope goes unused.
    const float slope = static_cast<float>(white - start) / static_cast<float>(end - start);
    for (int i = start; i < end; ++i)
        entries[i] =
            SaturateRoundNonNegative_T<T>(static_cast<float>(i - start) * slope + static_cast<float>(start));
    std::fill(entries + end, entries + size, white);
    return true;
}

/// Two parabolas that meet at the middle level, where the slope depends on the intensity.
template <class T>
bool FillSigmaShapeLut_T(Lut& lut, int intensity)
{
    constexpr const char* name = "`anonymous-namespace'::FillSigmaShapeLut_T";
    constexpr int white = std::numeric_limits<T>::max(), size = white + 1, middle = size / 2;
    if (intensity < -200 || intensity > 200)
        return FailFmt("{} : input intensity must be within range [-200;200] but is {}", name, intensity);
    if (lut.Size() != size)
        return FailFmt("{} : the LUT must have {} entries but has {}", name, size, lut.Size());
    auto* entries = lut.BufferAs<T>();
    constexpr float half = middle;
    // Intensity -200, 0 and 200 give middle slopes 0, 1 and 2; at 1 both parabolas become the
    // identity.
    const float slope = static_cast<float>(intensity) * 0.005f + 1.0f;
    const float steepening = slope - 1.0f;
    const auto fill = [&](int begin, int end, float a, float b, float c) {
        for (int i = begin; i < end; ++i)
        {
            const float value = (static_cast<float>(i) * a + b) * static_cast<float>(i) + c;
            // The cast to int drops the fraction instead of rounding.
            entries[i] = static_cast<T>(std::clamp(static_cast<int>(value), 0, white));
        }
    };
    // Both pieces give half at the middle, with the same slope. For 8u and intensity 100 the slope
    // is 1.5: entry 64 becomes 48 and entry 192 becomes 208, equally far from the middle.
    fill(0, middle, steepening * (1.0f / half), 2.0f - slope, 0.0f);
    const float a = steepening * (-1.0f / half);
    fill(middle, size, a, slope - (a + a) * half, a * half * half - steepening * half);
    return true;
}

}  // namespace Vyk
