/*
 * Fills a target plane with source samples taken at positions read from two maps, one for x and
 * one for y. RemapPlane checks the planes and turns the interpolation into a window of 1, 2 or 4
 * samples a side, for which RemapRows is compiled. That function cuts rows into runs and passes
 * each through Locate, Fetch and Write in this order, since each step reads what the one before
 * left in the shared Run. Positions outside the source leave the target sample as it was.
 */
#include "PixelProcessing/ImageTools/PlaneRemap.h"

#include "PixelProcessing/Conversion/SampleConversion.h"
#include "PixelProcessing/Resize/ResamplingWeights.h"
#include "PixelProcessing/SampleNumber.h"

#include <array>
#include <cstring>

namespace Vyk
{

namespace
{

/// A run of new samples, each made of taps x taps old ones. Only fetching these is done one by one.
template <class T, int taps>
struct Run
{
    static constexpr int kLength = 256;

    int count;
    std::array<int, kLength> isInside, left, top;
    std::array<float, kLength> fractionX, fractionY;
    T windows[taps][kLength][taps];  ///< row of the window, new sample, column of the window
};

// A position outside is replaced so that left and top become 0: Fetch can then read a window for
// it too, and Write drops the result. With 4 taps, an xMap of 5.25 gives column 5, left 4 and
// fraction 0.25, between the second and third sample of the window.
template <class T, int taps>
VYK_VECTORIZED void Locate(Run<T, taps>& run, const float* xMap, const float* yMap, int width, int height)
{
    // For a single tap, this makes the truncation below round to the nearest sample: 2.6 becomes
    // 3.1 and so column 3.
    constexpr float offset = taps == 1 ? 0.5f : 0.0f;
    constexpr int before = (taps - 1) / 2;
    const auto lastX = static_cast<float>(width - 1), lastY = static_cast<float>(height - 1);
    for (int i = 0, count = run.count; i < count; ++i)
    {
        // NaN fails the comparisons and so counts as outside, which keeps it from the conversion
        // to int. The single & needs no branches.
        const bool isInside = (xMap[i] >= 0) & (xMap[i] <= lastX) & (yMap[i] >= 0) & (yMap[i] <= lastY);
        const float x = isInside ? xMap[i] + offset : before, y = isInside ? yMap[i] + offset : before;
        const int column = static_cast<int>(x), row = static_cast<int>(y);
        run.isInside[i] = isInside;
        run.left[i] = column - before;
        run.top[i] = row - before;
        run.fractionX[i] = x - static_cast<float>(column);
        run.fractionY[i] = y - static_cast<float>(row);
    }
}

/// Samples beyond the edges count as the nearest one inside.
template <class T, int taps>
void Fetch(Run<T, taps>& run, const PlanePair<T> planes)
{
    for (int i = 0, count = run.count; i < count; ++i)
    {
        const int left = run.left[i], top = run.top[i];
        // The sign bit of either number survives the |, so one comparison finds a negative left or
        // top. A plane smaller than the window always takes the other path, as its size minus taps
        // is negative.
        if ((left | top) >= 0 && left <= planes.width - taps && top <= planes.height - taps) [[likely]]
            for (int y = 0; y < taps; ++y)
                std::memcpy(run.windows[y][i], planes.GetSourceRow(top + y) + left, taps * sizeof(T));
        else
            for (int y = 0; y < taps; ++y)
                for (int x = 0; x < taps; ++x)
                    run.windows[y][i][x] = planes.GetSourceRow(
                        std::clamp(top + y, 0, planes.height - 1))[std::clamp(left + x, 0, planes.width - 1)];
    }
}

/// The value between the middle two of the samples. The others may be infinite where they have no weight, but
/// to allow for that costs time.
template <int taps, bool allowsInfinite, class T>
[[gnu::always_inline]] inline float Interpolate(const T* samples, float fraction)
{
    // Zero times infinity is NaN, so a position exactly on a sample returns that sample: index 0
    // of 2, or 1 of 4.
    if (allowsInfinite && fraction == 0) return samples[(taps - 1) / 2];
    if constexpr (taps == 2)
        return (1 - fraction) * samples[0] + fraction * samples[1];
    else
        return OuterCubicWeight<float>(1 + fraction, kCubicSharpness) * samples[0] +
               InnerCubicWeight<float>(fraction, kCubicSharpness) * samples[1] +
               InnerCubicWeight<float>(1 - fraction, kCubicSharpness) * samples[2] +
               OuterCubicWeight<float>(2 - fraction, kCubicSharpness) * samples[3];
}

template <bool allowsInfinite, class T, int taps>
[[gnu::always_inline]] inline T MakeSample(const Run<T, taps>& run, int i)
{
    if constexpr (taps == 1)
        return run.windows[0][i][0];
    else
    {
        float rows[taps];
#pragma GCC unroll 4
        for (int y = 0; y < taps; ++y)
            rows[y] = Interpolate<taps, allowsInfinite>(run.windows[y][i], run.fractionX[i]);
        const float value = Interpolate<taps, allowsInfinite>(rows, run.fractionY[i]);
        if constexpr (std::is_same_v<T, float>)
            return value;
        else
            return SampleRules::Round<T>(value);
    }
}

template <bool allowsInfinite, class T, int taps>
VYK_VECTORIZED void Write(const Run<T, taps>& run, T* __restrict target)
{
    for (int i = 0, count = run.count; i < count; ++i)
    {
        const T sample = MakeSample<allowsInfinite>(run, i), old = target[i];
        target[i] = run.isInside[i] ? sample : old;
    }
}

template <int taps, class T>
bool RemapRows(const PlanePair<T>& planes, const SamplePlane<const float>& xMap,
               const SamplePlane<const float>& yMap)
{
    Run<T, taps> run;
    const int width = planes.width;
    for (int y = 0; y < planes.height; ++y)
        for (int x = 0; x < width; x += run.count)
        {
            // A width of 600 gives runs of 256, 256 and 88.
            run.count = std::min(width - x, run.kLength);
            Locate(run, xMap.GetRow(y, width) + x, yMap.GetRow(y, width) + x, width, planes.height);
            Fetch(run, planes);
            T* const target = planes.GetTargetRow(y) + x;
            Write<false>(run, target);
            // The first pass can turn an infinite neighbour of zero weight into NaN. The run still
            // holds its windows, so the second pass needs no new Fetch.
            if constexpr (std::is_same_v<T, float>)
                if (!AreFinite(target, run.count)) Write<true>(run, target);
        }
    return true;
}

}  // namespace

template <class T>
bool RemapPlane(const PlanePair<T>& planes, const SamplePlane<const float>& xMap,
                const SamplePlane<const float>& yMap, ImageTools::InterpolationType interpolation)
{
    // The planes must be apart because Write changes the target while later runs still read the
    // source. With at least one sample each way, the upper limits of the clamps in Fetch are not
    // negative.
    if (!planes.IsValid() || !planes.HasRoomFor(1, 1) || !xMap.first || !yMap.first) return false;
    switch (interpolation)
    {
        case ImageTools::InterpolationType::Linear: return RemapRows<2>(planes, xMap, yMap);
        case ImageTools::InterpolationType::Cubic: return RemapRows<4>(planes, xMap, yMap);
        default: return RemapRows<1>(planes, xMap, yMap);
    }
}

using Map = SamplePlane<const float>;
// The template is defined only here, so a sample type needs its own instantiation to be linked
// from elsewhere.
template bool RemapPlane(const PlanePair<std::uint8_t>&, const Map&, const Map&,
                         ImageTools::InterpolationType);
template bool RemapPlane(const PlanePair<std::int16_t>&, const Map&, const Map&,
                         ImageTools::InterpolationType);
template bool RemapPlane(const PlanePair<std::uint16_t>&, const Map&, const Map&,
                         ImageTools::InterpolationType);
template bool RemapPlane(const PlanePair<float>&, const Map&, const Map&, ImageTools::InterpolationType);

}  // namespace Vyk
