/*
 * Examines tone curves and repairs or inverts them. Derivatives, inverses and the search for an
 * inflection point write to separate outputs, while the two Regularize functions change the end of
 * the curve they are given. Public functions settle type, size and aliasing before a template or a
 * raw loop touches the entries. The inflection search applies ComputeDerivativeLUT twice, the
 * second time to its own first result. A boolean return tells whether the work could be done;
 * findings such as a bias or a monotonic curve come back through references.
 */
#include <Vyk/Color/Luts/Lut.h>
#include <Vyk/Color/Luts/ToneCurveAnalysis.h>
#include <Vyk/Diagnostics/Dumps/DumpManager.h>

#include "Color/Luts/LutEntries.h"
#include "Foundation/Errors/Checks.h"
#include "Foundation/Log/FunctionName.h"
#include "Foundation/Math/SaturateRound.h"

#include <algorithm>
#include <cmath>

namespace Vyk
{

// The log names these functions, so they cannot be in a nameless namespace.

template <class T>
bool ComputeDerivativeLUT_T(const Lut& input, Lut& output, int stepsLeft, int stepsRight)
{
    if (!input.IsInitialized() || !output.IsInitialized())
        return FailFmt("{}: Uninitialized lut", VYK_FUNCTION);
    if (output.Type() != kSampleType32f)
        return FailFmt("{}: output derivative lut must be in 32f format", VYK_FUNCTION);
    if (input.Size() != output.Size()) return FailFmt("{}: mismatching lut size", VYK_FUNCTION);
    // 64-bit integers keep the sum of the two step counts from overflowing.
    const std::int64_t size = input.Size(), left = stepsLeft, right = stepsRight;
    if (left < 0 || right < 0 || left + right <= 0)
        return FailFmt("{}: Invalid size for steps left {} right {}, they must be positive", VYK_FUNCTION,
                       left, right);
    // Leaves at least one index with neighbours on both sides, so out[left] and out[end - 1] are
    // computed before the borders copy them.
    if (size <= left + right)
        return FailFmt("{}: Invalid size {} and steps left {} right {}.", VYK_FUNCTION, size, left, right);
    const auto* in = input.BufferAs<T>();
    auto* out = output.BufferAs<float>();
    const std::int64_t end = size - right;
    const float weight = 1.0f / static_cast<float>(left + right);
    // The mean slope between the two neighbours. With 128 steps on each side of 32768 entries,
    // indices 128 to 32639 are computed, each as a difference divided by 256.
    for (std::int64_t i = left; i < end; ++i)
        out[i] = static_cast<float>(in[i + right] - in[i - left]) * weight;
    std::fill(out, out + left, out[left]);
    std::fill(out + end, out + size, out[end - 1]);
    return true;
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
    // Levels of the input become indices of the output, so none may exceed the last one. Together
    // with the test of the first entry and the order checked below, this keeps the writes inside
    // the table.
    if (*std::max_element(in, in + last + 1) > last)
        return FailFmt("Buffer values must be smaller than the Lut size.");
    // Levels below the first entry keep this zero. Entries of a longer output past the input's
    // size are not touched.
    std::fill(out, out + last + 1, T{0});
    for (int i = 0; i < last; ++i)
    {
        const int from = in[i], to = in[i + 1];
        // Found only while filling, so a refusal here leaves the output partly written.
        if (to < from) return FailFmt("The Lut must be strictly growing.");
        // For entries 10 and 20 the middle is 15: levels 10 to 14 get i, and 15 to 19 get i + 1.
        // Equal entries fill nothing, so a level held for several indices inside the table gets
        // the last of them.
        const int middle = (from + 1 + to) / 2;
        std::fill(out + from, out + middle, static_cast<T>(i));
        std::fill(out + middle, out + to, static_cast<T>(i + 1));
    }
    const int top = in[last];
    // The binary search needs a sorted table, which the loop above has just proved.
    const int runStart = static_cast<int>(std::lower_bound(in, in + last, in[last]) - in);
    std::fill(out + top, out + last + 1, static_cast<T>(last));
    // A table of 256 entries that stays at 200 from index 180 on gives level 200 the index (180 +
    // 255) / 2 = 217, while the levels above keep 255.
    if (top < last) out[top] = static_cast<T>((runStart + last) / 2);
    return true;
}

namespace
{

/// The first entry from begin on that passes the test, or the table's size.
template <class Test>
int FindEntry(const Lut& curve, int begin, Test&& test)
{
    // Reads the entries as 16-bit integers, so callers check the type first.
    const auto* entries = curve.BufferAs<std::int16_t>();
    return static_cast<int>(std::find_if(entries + begin, entries + curve.Size(), test) - entries);
}

}  // namespace

bool ComputeDerivativeLUT(const Lut& input, Lut& output, int stepLeft, int stepRight)
{
    // The template reads neighbours on both sides while it writes, so a shared table is read from
    // a copy. The copy has another address, which ends the recursion.
    if (&input == &output) return ComputeDerivativeLUT(Lut(input), output, stepLeft, stepRight);
    return SwitchOnLutType<kSampleType8u, kSampleType16s, kSampleType32f>(
        input.Type(), "{} Unsupported input lut format", VYK_FUNCTION,
        [&]<class T>() { return ComputeDerivativeLUT_T<T>(input, output, stepLeft, stepRight); });
}

// Compares the indices at which the two curves first reach half of the largest level and returns
// their ratio in powers of two. Indices 8000 and 4000 give a bias of 1.
bool ComputeExposureBias(const Lut& inLut1, const Lut& inLut2, float& bias)
{
    VYK_REQUIRE(false, inLut1.IsInitialized() && inLut2.IsInitialized() && "All luts must be initialized");
    VYK_REQUIRE(false, (inLut1.Size() == inLut2.Size()) && "All luts must have the same size");
    VYK_REQUIRE(false, (inLut1.Type() == inLut2.Type()) && "All luts must have the same type");
    VYK_REQUIRE(false, (inLut1.Type() == Vyk::kSampleType16s) && "All luts must be in 16s");
    const auto findMiddle = [](const Lut& curve) {
        const int index = FindEntry(curve, 0, [](int level) { return level >= kMaxDynamic16s / 2; });
        // A curve that never reaches the level reports 0, and the test below refuses that like a
        // curve that reaches it at index 0. The ratio and its logarithm therefore stay finite.
        return index < static_cast<int>(curve.Size()) ? index : 0;
    };
    const int first = findMiddle(inLut1), second = findMiddle(inLut2);
    if (first < 1 || second < 1) return FailFmt("{}: Value must be strictly positive", VYK_FUNCTION);
    bias = std::log2(static_cast<float>(first) / static_cast<float>(second));
    return true;
}

// The return value tells whether the table could be tested; the answer is in the reference, which
// a refused table leaves unset. Equal neighbours count as increasing.
bool IsLUTIncreasing(const Lut& lut, bool& isLUTIncreasing)
{
    if (!lut.IsInitialized()) return FailFmt("{}: LUT not yet initialized", VYK_FUNCTION);
    return SwitchOnLutType<kSampleType8u, kSampleType16s, kSampleType32s, kSampleType32f>(
        lut.Type(), "{}: Unsupported LUT type", VYK_FUNCTION, [&]<class T>() {
            const auto* entries = lut.BufferAs<T>();
            isLUTIncreasing = std::is_sorted(entries, entries + lut.Size());
            return true;
        });
}

bool MakeLUTIncreasing(const Lut& input, Lut& output)
{
    VYK_REQUIRE(false, input.IsInitialized() && "Input Lut must be initialized");
    return SwitchOnLutType<kSampleType8u, kSampleType16s>(
        input.Type(), "{}: Unsupported LUT type", VYK_FUNCTION, [&]<class T>() {
            // The output takes over the input's type and size.
            output = input;
            if (!output.IsInitialized()) return false;
            auto* entries = output.BufferAs<T>();
            // A running maximum: 3, 5, 4, 6 becomes 3, 5, 5, 6.
            for (unsigned i = 1; i < output.Size(); ++i)
                entries[i] = std::max(entries[i - 1], entries[i]);
            return true;
        });
}

bool InverseGrowingLUT(const Lut& input, Lut& output)
{
    // The template clears the output before it reads the entries in turn, so a shared table needs
    // a copy.
    if (&input == &output) return InverseGrowingLUT(Lut(input), output);
    const std::string name = VYK_FUNCTION;
    if (input.Size() == 0) return FailFmt("{}: Invalid lut size", name);
    if (input.Type() != output.Type()) return FailFmt("{} : input and output lut type are different", name);
    if (input.Size() > output.Size()) return FailFmt("{} : output lut is smaller than input lut", name);
    return SwitchOnLutType<kSampleType8u, kSampleType16s>(
        input.Type(), "{}: Wrong LUT type", name,
        [&]<class T>() { return InverseGrowingLUT_T<T>(input, output); });
}

Lut InverseLutAndExtend_throws(const Lut& lut)
{
    VYK_PRECONDITION(lut.Type() == Vyk::kSampleType16s && lut.Size() == kLutSize16s);
    bool isLUTIncreasing = false;
    VYK_CONDITION(Vyk::IsLUTIncreasing(lut, isLUTIncreasing) && isLUTIncreasing);
    Lut result(kSampleType32f, kLutSize16s + 1, Lut::kLutInitNone);
    const auto* in = lut.BufferAs<std::int16_t>();
    auto* out = result.BufferAs<float>();
    // Negative entries would index before the table, so a segment that starts below zero is
    // entered at level 0.
    const auto levelAt = [in](int i) { return std::max<int>(in[i], 0); };
    std::fill(out, out + levelAt(0), 0.0f);
    for (int i = 0; i < kMaxDynamic16s; ++i)
    {
        // Equal entries make the step infinite, but the loop below then has no passes.
        const float step = 1.0f / static_cast<float>(in[i + 1] - in[i]);
        for (int level = levelAt(i); level < in[i + 1]; ++level)
            out[level] = static_cast<float>(level - in[i]) * step + static_cast<float>(i);
    }
    std::fill(out + levelAt(kMaxDynamic16s), out + kLutSize16s, static_cast<float>(kMaxDynamic16s));
    // On a curve that clips early, the fill above would make the top level jump to the last index.
    // It takes the value of the level below instead, as does the extra entry past the end.
    out[kMaxDynamic16s] = out[kLutSize16s] = out[kMaxDynamic16s - 1];
    return result;
}

bool RegularizeBodyToneCurve(Lut& toneCurve, short threshold)
{
    const std::string name = VYK_FUNCTION;
    if (!toneCurve.IsInitialized()) return FailFmt("{} : tone curve is not initialized", name);
    if (toneCurve.Type() != kSampleType16s) return FailFmt("{}: tonecurve is not a 16s LUT", name);
    auto* curve = toneCurve.BufferAs<std::int16_t>();
    const int size = static_cast<int>(toneCurve.Size());
    // Looks for the first entry that reaches the threshold, then for the first that leaves its
    // level. The curve is rebuilt from that second index on; the entries before it stay.
    const int start = FindEntry(toneCurve, 0, [&](int level) { return level >= threshold; });
    const int end =
        start < size ? FindEntry(toneCurve, start, [&](int level) { return level != curve[start]; }) : size;
    // Covers both a threshold that is never reached and a curve that stays flat from there to its
    // end.
    if (end == size) return FailFmt("{}: Invalid tone curve or threshold point", name);
    const float slope = static_cast<float>(curve[end] - curve[start]) / static_cast<float>(end - start);
    if (slope <= 0.0f) return FailFmt("{}: Only positive kSlopes supported", name);

    // A rational curve from the middle of the last step, with its slope, to the upper right corner.
    const auto corner = static_cast<float>(size - 1);
    const float dx = corner - (static_cast<float>(end) - 0.5f);
    const float dy = corner - static_cast<float>(curve[end - 1] + curve[end]) * 0.5f;
    if (dx == 0.0f || dy == 0.0f) return FailFmt("{}: Invalid threshold point", name);
    // With u as the distance from the right edge, the curve is corner - u / (a - u * b). For dx =
    // 100, dy = 50 and slope 1, a is 4 and b is 0.02, so u = 100 gives 100 / 2 = 50 = dy, and u =
    // 0 gives the corner itself.
    const float a = dx * slope * dx / (dy * dy);
    const float b = a / dx - 1.0f / dy;
    for (int i = end; i < size; ++i)
    {
        const float u = corner - static_cast<float>(i);
        curve[i] = SaturateRoundNonNegative_T<std::int16_t>(corner - u / (a - u * b));
    }
    return true;
}

bool RegularizeBodyToneCurveByLinearExtrapolation(Lut& toneCurve, int thresholdX)
{
    VYK_REQUIRE(false, toneCurve.IsInitialized() && "Input lut must be well initialized");
    VYK_REQUIRE(false, toneCurve.Type() == Vyk::kSampleType16s && "Input lut must be in 16s format");
    VYK_REQUIRE(false, toneCurve.Size() == kLutSize16s && "Input lut must have 32768 entries");
    VYK_REQUIRE(false, thresholdX < kMaxDynamic16s && "Input threshold must strictly smaller than 32767");
    constexpr int middle = 16384, window = 128;
    constexpr float tolerance = 0.007f;
    auto* curve = toneCurve.BufferAs<std::int16_t>();
    // Searches downwards for the highest point where the line to the upper right corner continues
    // the curve without a visible kink. Staying above the middle keeps x - window inside the
    // table, and a threshold at or below the middle finds nothing.
    for (int x = thresholdX; x > middle; --x)
    {
        const float line =
            static_cast<float>(kMaxDynamic16s - curve[x]) / static_cast<float>(kMaxDynamic16s - x);
        const float slope = static_cast<float>(curve[x] - curve[x - window]) / window;
        // At x = 30000 with level 31000, the line's slope is 1767 / 2767 = 0.639. If the curve
        // rose by 82 over the last 128 entries, its slope is 0.641, and the difference of 0.002 is
        // accepted.
        if (!(std::abs(line - slope) <= tolerance)) continue;
        // Kept apart because the loop overwrites the entry it starts from. The curve stays
        // unchanged until a point has been accepted.
        const auto y = static_cast<float>(curve[x]);
        for (int i = x; i <= kMaxDynamic16s; ++i)
            curve[i] = SaturateRoundNonNegative_T<std::int16_t>(static_cast<float>(i - x) * line + y);
        return true;
    }
    LogDebugFmt(
        "{}: unable to find a good point that insure the slopes of the ToneCurve and the extrapolated line "
        "are close enough",
        VYK_FUNCTION);
    return false;
}

bool LookForInflectionPointInHighlight(const Lut& toneCurve, int& inflectionPoint, bool& found,
                                       DumpManager& dumpManager)
{
    VYK_REQUIRE(false, toneCurve.IsInitialized() && "Input lut must be well initialized");
    VYK_REQUIRE(false, toneCurve.Type() == Vyk::kSampleType16s && "Input lut must be in 16s format");
    VYK_REQUIRE(false, toneCurve.Size() == kLutSize16s && "Input lut must have 32768 entries");
    // Each derivative spans 256 entries, which smooths out the steps of the integer curve before
    // the second pass.
    constexpr int steps = 128;
    Lut first(kSampleType32f, toneCurve.Size(), Lut::kLutInitNone);
    if (!ComputeDerivativeLUT(toneCurve, first, steps, steps))
        return FailFmt("{}: fails to compute 1st derived tonecurve", VYK_FUNCTION);
    dumpManager.DumpText(first, "DeriveLUT", "txt");
    Lut second(kSampleType32f, toneCurve.Size(), Lut::kLutInitNone);
    if (!ComputeDerivativeLUT(first, second, steps, steps))
        return FailFmt("{}: fails to compute 2nd derived tonecurve", VYK_FUNCTION);
    dumpManager.DumpText(second, "Derive2LUT", "txt");

    // The first stretch of levels where the curve bends up, though hardly.
    constexpr int binSize = 256, enough = 50;
    const auto* bending = second.BufferAs<float>();
    found = false;
    // Goes through the upper half in blocks of 256 levels and stops at the first with at least 50
    // matches.
    for (int bin = kLutSize16s / 2; bin < static_cast<int>(kLutSize16s) && !found; bin += binSize)
    {
        int count = 0, sum = 0;
        for (int level = bin; level < bin + binSize; ++level)
            if (bending[level] > 0.0f && bending[level] < 0.001f) ++count, sum += level;
        found = count >= enough;
        // The mean of the matching levels, rounded down: matches at 20000 to 20059 give 20029.
        // Without a match the caller's value stays as it was, so found has to be read first.
        if (found) inflectionPoint = sum / count;
    }
    // Finding no such point is still a success; false means that a check or a derivative failed.
    return true;
}

}  // namespace Vyk
