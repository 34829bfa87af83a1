/*
 * Fills, combines, applies and converts tone curves held as tables, where the index is the input
 * level and the entry the output. The public functions check their arguments and then run a
 * template for the entry type; curves through control points come from ComputeSpline and are only
 * clamped, scaled and stored here. Reading between entries goes through LutInterpolation, which
 * the hue-preserving mapping uses for the largest and the smallest channel. No state is kept
 * between calls, but some functions can fail after they have begun to write their output.
 */
#include <Vyk/Color/Luts/ToneCurve.h>

#include "Color/Luts/LutEntries.h"
#include "Color/Luts/LutInterpolation.h"
#include "Color/Luts/LutSplineKernel.h"
#include "Foundation/Errors/Checks.h"
#include "Foundation/Log/FunctionName.h"
#include "Foundation/Math/FloatToInt.h"
#include "Foundation/Math/SaturateRound.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <numeric>

namespace Vyk
{

// All curves are computed in single precision and in the order written, so that every table can be
// reproduced.

// The log names the first two functions, so they cannot be in a nameless namespace.

template <class T>
bool ComputeLUTGamma_T(Lut& lut, float gamma)
{
    // Written as a negation so that NaN is refused along with zero and negative values.
    if (!(gamma > 0.0f))
        return FailFmt("{}: Gamma is {}. Cannot a build a LUT for a such value", VYK_FUNCTION, gamma);
    auto* entries = lut.BufferAs<T>();
    const float highest = static_cast<float>(lut.Size()) - 1.0f;
    const float exponent = 1.0f / gamma;
    // Levels are scaled to 0..1, raised to 1/gamma and scaled back, so both ends stay fixed and a
    // gamma above 1 brightens. With 256 entries and gamma 2, entry 64 is sqrt(64 / 255) * 255 =
    // 127.75, stored as 128.
    for (unsigned i = 0; i < lut.Size(); ++i)
        entries[i] =
            SaturateRoundNonNegative_T<T>(std::pow(static_cast<float>(i) / highest, exponent) * highest);
    return true;
}

// Keeps the identity below the start point, climbs in a straight line to the type's largest value
// at the end point and stays there. Both points are fractions of the highest index.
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
    // For 256 byte entries and points 0.2 and 0.8, start is 51 and end 204, the slope is 204 / 153
    // = 1.333, and entry 102 becomes 51 * 1.333 + 51 = 119.
    const int start = static_cast<int>(highest * startPoint + 0.5f);
    const int end = static_cast<int>(highest * endPoint + 0.5f);
    for (int i = 0; i < start; ++i)
        entries[i] = static_cast<T>(i);
    // Close points can round to the same index. The slope is then infinite, but the loop that uses
    // it has no passes.
    const float slope = static_cast<float>(white - start) / static_cast<float>(end - start);
    for (int i = start; i < end; ++i)
        entries[i] =
            SaturateRoundNonNegative_T<T>(static_cast<float>(i - start) * slope + static_cast<float>(start));
    // The end index is at most size - 1, so the last entry is always white.
    std::fill(entries + end, entries + size, white);
    return true;
}

namespace
{

/// Two parabolas that meet at the middle level, where the slope depends on the intensity.
template <class T>
bool FillSigmaShapeLut_T(Lut& lut, int intensity)
{
    constexpr const char* name = "`anonymous-namespace'::FillSigmaShapeLut_T";
    // The parabolas are laid out for exactly one entry per non-negative value of the type, 256 for
    // bytes and 32768 for 16 bits, hence the size check below.
    constexpr int white = std::numeric_limits<T>::max(), size = white + 1, middle = size / 2;
    if (intensity < -200 || intensity > 200)
        return FailFmt("{} : input intensity must be within range [-200;200] but is {}", name, intensity);
    if (lut.Size() != size)
        return FailFmt("{} : the LUT must have {} entries but has {}", name, size, lut.Size());
    auto* entries = lut.BufferAs<T>();
    constexpr float half = middle;
    // Intensity -200 to 200 becomes a middle slope of 0 to 2. Zero gives slope 1, where the
    // quadratic terms vanish and the table is the identity.
    const float slope = static_cast<float>(intensity) * 0.005f + 1.0f;
    const float steepening = slope - 1.0f;
    const auto fill = [&](int begin, int end, float a, float b, float c) {
        for (int i = begin; i < end; ++i)
        {
            const float value = (static_cast<float>(i) * a + b) * static_cast<float>(i) + c;
            // Truncated, not rounded. The clamp comes before the narrowing cast, which would
            // otherwise wrap around.
            entries[i] = static_cast<T>(std::clamp(static_cast<int>(value), 0, white));
        }
    };
    // The lower half starts at 0 with slope 2 - slope and reaches the middle level with the wanted
    // slope. For bytes and intensity 100, entry 64 is (64 * 0.5 / 128 + 0.5) * 64 = 48.
    fill(0, middle, steepening * (1.0f / half), 2.0f - slope, 0.0f);
    const float a = steepening * (-1.0f / half);
    // The lower half turned by 180 degrees about the middle, so value and slope agree where both
    // meet. In the same example entry 192 becomes 1.75 * 192 - 128 = 208, which is 256 - 48.
    fill(middle, size, a, slope - (a + a) * half, a * half * half - steepening * half);
    return true;
}

// A weight of 1 gives the first table and 0 the second; levels 200 and 100 with weight 0.25 give
// 125. Each entry is read before it is written, so the output may be one of the inputs. The
// difference is taken in a wider type and may be negative.
template <class T>
void BlendLUTs_T(const Lut& first, const Lut& second, float weight, Lut& output)
{
    const auto *a = first.BufferAs<T>(), *b = second.BufferAs<T>();
    auto* out = output.BufferAs<T>();
    for (unsigned i = 0; i < output.Size(); ++i)
        out[i] = SaturateRound_T<T>(static_cast<float>(a[i] - b[i]) * weight + static_cast<float>(b[i]));
}

// Narrower than what SwitchOnEntryType can dispatch: 32-bit integer tables are refused here.
bool IsReadableCurve(const Lut& lut)
{
    const SampleType type = lut.Type();
    return lut.IsInitialized() && (type == kSampleType8u || type == kSampleType16s || type == kSampleType32f);
}

/// Maps the largest, the middle and the smallest level of a pixel.
bool ApplyToneCurveOnMaxMedMin(const Lut& lut, float inMax, float inMed, float inMin, float& outMax,
                               float& outMed, float& outMin)
{
    VYK_REQUIRE(false, inMax >= inMed && inMed >= inMin && "Input must be in the right order!");
    // The inputs are copies, so writing a result cannot disturb them, even if the caller's input
    // and output are the same array.
    outMax = ApplyToneCurveToFloat(lut, inMax);
    outMin = ApplyToneCurveToFloat(lut, inMin);
    // The middle level keeps its relative place between the other two, which preserves the hue.
    // Inputs 200, 150 and 100 whose ends map to 240 and 80 give 160 * 50 / 100 + 80 = 160. Equal
    // ends would divide by zero and are handled apart.
    outMed = inMax == inMin ? outMax : (outMax - outMin) * (inMed - inMin) / (inMax - inMin) + outMin;
    return true;
}

/// The positions of the largest, the middle and the smallest value.
std::array<int, 3> Rank(float a, float b, float c)
{
    // Every path returns each position once, so each output channel gets written. Equal values may
    // come in either order, as the check on the sorted levels accepts ties.
    if (a >= b)
    {
        if (b >= c) return {0, 1, 2};
        return a < c ? std::array{2, 0, 1} : std::array{0, 2, 1};
    }
    if (a >= c) return {1, 0, 2};
    return b < c ? std::array{2, 1, 0} : std::array{1, 2, 0};
}

// Establishes what ComputeSpline relies on: at least two points and positions that stay inside the
// table. The count and the pointers come first, since the later checks read the first and the last
// point.
bool AreControlPointsValid(const Lut& lut, const int* x, const int* y, unsigned count, float gamma,
                           const std::string& name)
{
    if (count < 2) return FailFmt("{}: The number of control points can't be less than 2.", name);
    if (!x || !y) return FailFmt("{}: One or both control points array is NULL.", name);
    if (lut.Size() < count) return FailFmt("{}: There can't be more control points than the Lut size.", name);
    const auto refuse = [&](fmt::string_view message, const auto&... values) {
        return FailFmt(message, name, values...);
    };
    // The negation refuses NaN as well. The lower bound is a double, and 0.05f lies slightly above
    // it, so that value passes.
    if (!(gamma >= 0.05 && gamma <= 6.0f))
        return refuse("{}: Gamma must be between 0.05 and 6 included, value is: {}.", gamma);
    if (x[0] < 0 || y[0] < 0)
        return refuse("{}: Control points array first value can't be below 0, value are: X = {}, Y = {}.",
                      x[0], y[0]);
    const std::int64_t highest = std::int64_t{lut.Size()} - 1;
    const unsigned last = count - 1;
    // Together with the lower bound on the first point and the order checked in the loop, this
    // keeps every x between 0 and the highest index.
    if (x[last] > highest || y[last] > highest)
        return refuse(
            "{}: Control points array last value can't be greater than the pixel max value, value are: X = "
            "{}, Y = {} and max value is: {}.",
            x[last], y[last], highest);
    for (unsigned i = 0; i < count; ++i)
    {
        // Equal neighbours pass; only a step backwards is refused. ComputeSpline copes with a
        // shared x by keeping the larger value.
        if (i > 0 && x[i - 1] > x[i])
            return refuse("{}: Control X points array should be strictly growing: X[{}]={} and X[{}]={}. ",
                          i - 1, x[i - 1], i, x[i]);
        if (y[i] < 0 || y[i] > highest)
            return refuse(
                "{}: Control Y points array should be strictly between 0 and pixel's max value: Y[{}]={} and "
                "max value is {}. ",
                i, y[i], highest);
    }
    return true;
}

}  // namespace

// Positions are clamped to the table by the interpolation. The 0 returned for an unreadable table
// looks like an ordinary level, so callers who must tell them apart have to check the table first.
float ApplyToneCurveToFloat(const Lut& lut, float x)
{
    if (!IsReadableCurve(lut))
    {
        FailFmt("{}: Wrong LUT type", VYK_FUNCTION);
        return 0.0f;
    }
    float result = 0.0f;
    SwitchOnEntryType(lut.Type(), [&]<class T>() {
        result = LutInterpolation<T>(lut)(x);
        return true;
    });
    return result;
}

bool ApplyToneCurvePreserveHue(const Lut& lut, const float* input, float* output)
{
    if (!IsReadableCurve(lut)) return FailFmt("{}: Wrong LUT type", VYK_FUNCTION);
    // The ranks serve as indices for input and output alike, so each mapped level returns to the
    // channel it came from.
    const auto [max, med, min] = Rank(input[0], input[1], input[2]);
    return ApplyToneCurveOnMaxMedMin(lut, input[max], input[med], input[min], output[max], output[med],
                                     output[min]);
}

bool BlendLUTs(const Lut& inLut1, const Lut& inLut2, float weight, Lut& outLut)
{
    VYK_REQUIRE(false, inLut1.IsInitialized() && inLut2.IsInitialized() && outLut.IsInitialized() &&
                           "All luts must be initialized");
    VYK_REQUIRE(false, (inLut1.Size() == inLut2.Size()) && (inLut2.Size() == outLut.Size()) &&
                           "All luts must have the same size");
    VYK_REQUIRE(false, (inLut1.Type() == inLut2.Type()) && (inLut2.Type() == outLut.Type()) &&
                           "All luts must have the same type");
    return SwitchOnLutType<kSampleType8u, kSampleType16s>(outLut.Type(), "{}: Unsupported LUT type",
                                                          VYK_FUNCTION, [&]<class T>() {
                                                              BlendLUTs_T<T>(inLut1, inLut2, weight, outLut);
                                                              return true;
                                                          });
}

// Every table is compared with the first, so one pass proves that they agree in type and size. The
// message gives the position of the first that does not.
bool CheckLutVector(const std::vector<std::reference_wrapper<const Lut>>& luts)
{
    if (luts.empty()) return FailFmt("{}:{}: LUT is empty", VYK_FUNCTION, __LINE__);
    for (std::size_t i = 0; i < luts.size(); ++i)
    {
        const Lut &lut = luts[i], &first = luts[0];
        const char* const message =
            !lut.IsInitialized()         ? "{}: Invalid Lut pointer at {}."
            : lut.Size() != first.Size() ? "{}: The Lut at position: {} has a different size from the others."
            : lut.Type() != first.Type() ? "{}: The Lut at position: {} has a different type from the others."
                                         : nullptr;
        if (!message) continue;
        return FailFmt(message, VYK_FUNCTION, i);
    }
    return true;
}

bool Compose2LUT(const Lut& outer, const Lut& inner, Lut& output)
{
    const std::string name = VYK_FUNCTION;
    // Writing into the outer table would change entries that later lookups still need.
    if (&output == &outer || &output == &inner) return FailFmt("{}: no in place", name);
    if (outer.Type() != output.Type() || inner.Type() != output.Type())
        return FailFmt("{}: input and output lut type are different", name);
    if (outer.Size() != output.Size() || inner.Size() != output.Size())
        return FailFmt("{}: input and output lut sizes are different", name);
    return SwitchOnLutType<kSampleType8u, kSampleType16s>(
        output.Type(), "{}: Wrong LUT type", name, [&]<class T>() {
            const auto *first = inner.BufferAs<T>(), *second = outer.BufferAs<T>();
            auto* out = output.BufferAs<T>();
            const int size = static_cast<int>(output.Size());
            const auto isLevel = [size](int value) { return value >= 0 && value < size; };
            for (int i = 0; i < size; ++i)
            {
                // The inner level is tested before it serves as an index. As i visits the whole
                // table, each outer entry is tested too, even one that no inner level selects. A
                // failure returns without a message and leaves the entries before i written.
                if (!isLevel(first[i]) || !isLevel(second[i])) return false;
                // The inner curve is applied first: inner[10] = 20 and outer[20] = 35 give
                // output[10] = 35.
                out[i] = second[first[i]];
            }
            return true;
        });
}

bool ComputeLUTGamma(Lut& lut, float gamma)
{
    return SwitchOnLutType<kSampleType8u, kSampleType16s>(
        lut.Type(), "{}: Wrong LUT type", VYK_FUNCTION,
        [&]<class T>() { return ComputeLUTGamma_T<T>(lut, gamma); });
}

bool ComputeLUTSpline(Lut& lut, const int* x, const int* y, unsigned count, float gamma, bool normalize)
{
    const std::string name = VYK_FUNCTION;
    if (!AreControlPointsValid(lut, x, y, count, gamma, name)) return false;
    if (EntryWidth(lut.Type()) == 0) return FailFmt("{}: Wrong LUT type", name);
    const std::vector<float> curve = ComputeSpline(x, y, count, gamma, lut.Size());
    const auto highest = static_cast<float>(lut.Size() - 1);
    // Normalising maps the highest index to 1, which suits float tables. With 1024 entries, a
    // curve value of 511.5 is stored as 0.5.
    const float scale = normalize ? 1.0f / highest : 1.0f;
    return SwitchOnEntryType(lut.Type(), [&]<class T>() {
        std::transform(curve.begin(), curve.end(), lut.BufferAs<T>(), [&](float value) {
            // The spline can overshoot its points, so values are limited to 0..highest before the
            // cast. Integer entries are truncated: 127.9 becomes 127.
            return static_cast<T>(value > 0.0f ? std::min(value, highest) * scale : 0.0f);
        });
        return true;
    });
}

bool ComputePiecewiseLinearLUT(Lut& lut, float startPoint, float endPoint)
{
    return SwitchOnLutType<kSampleType8u, kSampleType16s>(
        lut.Type(), "{}: Unsupported LUT type", VYK_FUNCTION,
        [&]<class T>() { return ComputePiecewiseLinearLUT_T<T>(lut, startPoint, endPoint); });
}

bool FillSigmaShapeLut(Lut& lut, int intensity)
{
    return SwitchOnLutType<kSampleType8u, kSampleType16s>(
        lut.Type(), "{}: Unsupported LUT type", VYK_FUNCTION,
        [&]<class T>() { return FillSigmaShapeLut_T<T>(lut, intensity); });
}

bool ConvertLUT_FloatToInt(const Lut& input, Lut& output)
{
    const std::string name = VYK_FUNCTION;
    if (input.Type() != kSampleType32f) return FailFmt("{}: InputLUT is not a float LUT", name);
    if (output.Type() != kSampleType32s) return FailFmt("{}: InputLUT is not a int LUT", name);
    if (input.Size() != output.Size()) return FailFmt("{}: Input and output LUT's don't have the size", name);
    // The output holds gains, not levels: each entry divided by its index, in units of 1/1024.
    // Level 100 mapped to 150 gives 1.5 * 1024 = 1536, and the cap of 64 limits entries from index
    // 1 on to 65536.
    constexpr float unit = 1024.0f, highestGain = 64.0f;
    const auto* in = input.BufferAs<float>();
    auto* out = output.BufferAs<std::int32_t>();
    // Index 0 has no ratio, so its entry is scaled directly, without the division and the cap.
    out[0] = TruncateToInt(in[0] * unit);
    for (unsigned i = 1; i < input.Size(); ++i)
        out[i] = TruncateToInt(std::min(in[i] / static_cast<float>(i), highestGain) * unit);
    return true;
}

Lut ConvertLutToFloatAndExtend_throws(const Lut& lut)
{
    VYK_PRECONDITION(lut.Type() == kSampleType16s);
    Lut result(kSampleType32f, lut.Size() + 1, Lut::kLutInitNone);
    const auto* in = lut.BufferAs<std::int16_t>();
    auto* out = result.BufferAs<float>();
    std::copy(in, in + lut.Size(), out);
    // The repeated last entry lets a reader that takes entries i and i + 1 work at the top level
    // without a test of its own. The source must not be empty.
    out[lut.Size()] = out[lut.Size() - 1];
    return result;
}

// Replaces each run of neighbouring entries by its mean. From 1024 to 256 entries a run has 4, so
// entries 0, 1, 2 and 3 become the single entry 1.5.
bool ReduceLUT(const Lut& input, unsigned long long outputSize, Lut& output)
{
    const std::string name = VYK_FUNCTION;
    if (!input.IsInitialized()) return FailFmt("{}: Empty inputLUT", name);
    if (input.Type() != kSampleType32f) return FailFmt("{}: Wrong LUT type", name);
    // Must come before the remainder below, which would divide by zero.
    if (outputSize == 0) return FailFmt("{}: Invalid outputSize {}.", name, outputSize);
    if (outputSize > input.Size())
        return FailFmt("{} - trying to expand rather than reduce lut: in size {} out size {}", name,
                       input.Size(), outputSize);
    if (input.Size() % outputSize != 0)
        return FailFmt("{} - output lut size must be a divisor of the input lut size", name);
    Lut reduced;  // the output may be the input
    if (!reduced.SetTo(kSampleType32f, static_cast<unsigned>(outputSize), Lut::kLutInitNone)) return false;
    const std::size_t run = input.Size() / outputSize;
    const auto* in = input.BufferAs<float>();
    auto* out = reduced.BufferAs<float>();
    // The start value 0.0 makes the sum a double, so long runs do not lose precision; the mean
    // returns to float at the end.
    for (std::size_t i = 0; i < outputSize; ++i)
        out[i] = static_cast<float>(std::accumulate(in + i * run, in + (i + 1) * run, 0.0) *
                                    (1.0 / static_cast<double>(run)));
    output = std::move(reduced);
    return true;
}

}  // namespace Vyk
