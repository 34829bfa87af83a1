/*
 * Applies tables that depend on brightness or position to planar images, row by row. Amplification
 * takes an integer gain from the brightest plane, optionally raised by a reference image, while
 * the gain table takes a float factor from the mean of three planes. In both, the gains of a row
 * are complete before that row is written, so the output may be the input itself. The third
 * function sends float samples through an interpolated table. Arguments are checked before the
 * first pixel changes, because the row loops index without tests.
 */
#include <Vyk/Color/Luts/Lut.h>
#include <Vyk/Color/Luts/LutApplication.h>
#include <Vyk/Core/Pixels/PixelDataChecks.h>

#include "Color/Luts/LutEntries.h"
#include "Color/Luts/LutInterpolation.h"
#include "Foundation/Log/FunctionName.h"
#include "Foundation/Math/SaturateRound.h"
#include "Foundation/System/Vectorized.h"
#include "PixelProcessing/Overlap.h"
#include "PixelProcessing/PixelRows.h"

namespace Vyk
{

namespace
{

// Gains are fixed-point numbers with 10 fraction bits, so 1024 leaves a sample unchanged.
constexpr int kGainBits = 10;

/// Raises each level to the sample at its place.
template <class T>
VYK_VECTORIZED void RaiseLevels(int* levels, const T* samples, int count)
{
    for (int x = 0; x < count; ++x)
        levels[x] = samples[x] > levels[x] ? samples[x] : levels[x];
}

/// Results saturate. The product must hold every sample times every gain.
template <class T, class Product>
VYK_VECTORIZED void MultiplyByGains(const T* from, T* to, const int* gains, int count)
{
    constexpr Product lowest = std::numeric_limits<T>::min(), highest = std::numeric_limits<T>::max();
    // Gain 1536 means 1.5: sample 100 gives 153600 >> 10 = 150, and an 8u sample of 200 gives 300,
    // which is cut to 255. The shift rounds negative products down.
    for (int x = 0; x < count; ++x)
        to[x] = static_cast<T>(std::clamp((Product{from[x]} * gains[x]) >> kGainBits, lowest, highest));
}

template <class T>
void Amplify(const PixelData& input, const PixelData* ref, PixelData& output, const Lut& lut,
             double blendFactor)
{
    constexpr int white = std::numeric_limits<T>::max();
    std::vector<double> weights(blendFactor != 0.0 ? white + 1 : 0);
    // The weight falls from blendFactor at black to 0 at white. A factor of 0 leaves the vector
    // empty, which skips the blending below.
    for (std::size_t level = 0; level < weights.size(); ++level)
        weights[level] = (1.0 - static_cast<double>(level) / white) * blendFactor;

    const auto* entries = lut.BufferAs<std::int32_t>();
    const auto [least, most] = std::minmax_element(entries, entries + lut.Size());
    constexpr int highestGain = std::numeric_limits<int>::max() / (white + 1);
    // Picks 32-bit products when none can overflow. For 16s highestGain is 65535: gain 65536 still
    // fits, as -32768 * 65536 is exactly the lowest int, but -32768 * -65536 would exceed the
    // highest by one. Hence the bounds differ by one.
    const bool isNarrow = *least >= -highestGain && *most <= highestGain + 1;
    const auto multiply = isNarrow ? &MultiplyByGains<T, int> : &MultiplyByGains<T, std::int64_t>;

    const int width = input.Width();
    std::vector<int> brightest(width), raised(width);
    for (int y = 0; y < input.Height(); ++y)
    {
        // Starting from 0 makes rows of negative samples count as black and keeps the later table
        // indices from being negative.
        std::fill(brightest.begin(), brightest.end(), 0);
        for (int plane = 0; plane < input.NumBuffers(); ++plane)
            RaiseLevels<T>(brightest.data(), RowOf<T>(input, plane, y).data(), width);
        // The brightness of the input is kept apart, since the blending needs it with and without
        // the ref.
        raised = brightest;
        if (ref) RaiseLevels<T>(raised.data(), RowOf<T>(*ref, 0, y).data(), width);
        if (!weights.empty())
            for (int x = 0; x < width; ++x)
            {
                const double weight = weights[brightest[x]];
                // Pulls the raised level back towards the input's own brightness, most strongly in
                // the dark. With blendFactor 0.5, brightest 0 and raised 100, the weight is 0.5
                // and the level 50.
                const double level = raised[x] * (1.0 - weight) + brightest[x] * weight;
                // A blendFactor outside [0, 1] can push the level out of range, so it is limited
                // to the table. The comparison also turns NaN into 0.
                raised[x] = level > 0.0 ? static_cast<int>(std::min<double>(level, white)) : 0;
            }
        for (int& level : raised)
            level = entries[level];
        // All planes of a pixel share one gain, which keeps their ratios apart from rounding and
        // saturation.
        for (int plane = 0; plane < input.NumBuffers(); ++plane)
            multiply(RowOf<T>(input, plane, y).data(), RowOf<T>(output, plane, y).data(), raised.data(),
                     width);
    }
}

using Planes = std::array<const std::int16_t*, 3>;

VYK_VECTORIZED void ReadGains(const Planes& rgb, const float* entries, float* gains, int count)
{
    const auto [red, green, blue] = rgb;
    for (int x = 0; x < count; ++x)
    {
        // The sum is formed in int, where three 16s samples cannot overflow. Samples 300, 600 and
        // 900 select entry 600.
        const float mean = static_cast<float>(red[x] + green[x] + blue[x]) * 0.33333334f;
        gains[x] = entries[SaturateRoundNonNegative_T<std::int16_t>(mean)];
    }
}

VYK_VECTORIZED void MultiplyByGains(const std::int16_t* from, std::int16_t* to, const float* gains, int count)
{
    for (int x = 0; x < count; ++x)
        to[x] = SaturateRoundNonNegative_T<std::int16_t>(static_cast<float>(from[x]) * gains[x]);
}

template <class T>
VYK_VECTORIZED void InterpolateRow(const LutInterpolation<T>& curve, const float* from, float* to, int count,
                                   float firstValue, float scale)
{
    for (int x = 0; x < count; ++x)
        to[x] = curve((from[x] - firstValue) * scale);
}

}  // namespace

bool ApplyAmplificationLUT(const PixelData& input, const PixelData* ref, PixelData& output, const Lut& lut,
                           double blendFactor)
{
    const std::string name = VYK_FUNCTION;
    if (!CheckInputAndOutput(input, output) || (ref && ref->IsInvalid()))
        return FailFmt("{}: Sanity Check failed", name);
    if (lut.Type() != kSampleType32s) return FailFmt("{}: amplification lut type shoud be 32s ", name);
    if (!input.IsPlanar()) return FailFmt("{}: Input is not planar", name);
    // Rows of the ref are read between writes to the output, so an output shifted over the ref
    // could overwrite rows that are still to be read.
    if (ref && GetPlacement(output, *ref) > Placement::Exchanged)
        return FailFmt("{}: output lies over the ref", name);
    if (ref && (ref->Width() != output.Width() || ref->Height() != output.Height()))
        return FailFmt("{}: ref width / height differs from output width / height ", name);
    if (ref && ref->SampleType() != input.SampleType())
        return FailFmt("{}: input SampleType differs from ref SampleType ", name);
    const bool isByte = input.SampleType() == kSampleType8u;
    if (!isByte && input.SampleType() != kSampleType16s) return false;
    // Amplify uses levels as indices without a test, so the table needs exactly one entry for each
    // non-negative level of the sample type.
    if (lut.Size() != (isByte ? 256 : kLutSize16s))
        return FailFmt(
            "The Lut size is not coherent with the image pixel type: size id {} for a {} pixel type",
            lut.Size(), isByte ? "8u" : "16s");
    (isByte ? &Amplify<std::uint8_t> : &Amplify<std::int16_t>)(input, ref, output, lut, blendFactor);
    return true;
}

bool ApplyGainLUT(const PixelData& input, const Lut& lut, PixelData& output)
{
    const std::string name = VYK_FUNCTION;
    if (!CheckInputAndOutput(input, output)) return false;
    if (input.NumChannels() != 3) return FailFmt("{}: Unexpected input pixel format (channel number)", name);
    if (input.SampleType() != kSampleType16s)
        return FailFmt("{}: Unexpected input pixel format (sample type)", name);
    if (!input.IsPlanar()) return FailFmt("{}: Unexpected input pixel format (not planar)", name);
    if (lut.Type() != kSampleType32f) return FailFmt("{}: LUT should be 32f", name);
    // The mean is used as a 16s index, which needs kLutSize16s entries. A longer table is accepted
    // and its surplus never read.
    if (lut.Size() < kLutSize16s)
        return FailFmt("{}: LUT is too small (size {} to apply on 16s values)", name, lut.Size());
    const int width = input.Width();
    std::vector<float> gains(width);
    for (int y = 0; y < input.Height(); ++y)
    {
        Planes rgb;
        for (int plane = 0; plane < 3; ++plane)
            rgb[plane] = RowOf<std::int16_t>(input, plane, y).data();
        // Must finish for the whole row before the planes are written, since in place the writes
        // would change the mean.
        ReadGains(rgb, lut.BufferAs<float>(), gains.data(), width);
        for (int plane = 0; plane < 3; ++plane)
            MultiplyByGains(rgb[plane], RowOf<std::int16_t>(output, plane, y).data(), gains.data(), width);
    }
    return true;
}

bool ApplyInterpolationLUT(const PixelData& input, PixelData& output, const Lut& lut, float firstValue,
                           float lastValue)
{
    const std::string name = VYK_FUNCTION;
    if (!CheckInputAndOutput(input, output)) return false;
    if (!input.IsPlanar()) return FailFmt("Interlaced PixelFormat support not yet implemented", name);
    if (input.SampleType() != kSampleType32f) return FailFmt("input must be of type 32f.", name);
    // Refuses NaN limits as well and keeps the divisor of the scale above zero.
    if (!(firstValue < lastValue))
        return FailFmt("{}: last sample value must be greater than first sampling value", name);
    if (!lut.IsInitialized()) return FailFmt("{}: Wrong LUT type", name);
    const float scale = (static_cast<float>(lut.Size()) - 1.0f) / (lastValue - firstValue);
    return SwitchOnLutType<kSampleType8u, kSampleType16s, kSampleType32f>(
        lut.Type(), "{}: Wrong LUT type", name, [&]<class T>() {
            // Built once and shared by all rows.
            const LutInterpolation<T> curve(lut);
            return ForEachRow<float>(
                [&](int, int, auto from, auto to) {
                    InterpolateRow<T>(curve, from.data(), to.data(), static_cast<int>(to.size()), firstValue,
                                      scale);
                    return true;
                },
                input, output);
        });
}

}  // namespace Vyk
