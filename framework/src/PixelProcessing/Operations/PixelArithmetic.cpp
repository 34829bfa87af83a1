/*
 * Adds, subtracts, clamps, rescales and bends samples over whole images, or keeps the greater or
 * smaller of two, row by row. The ip_ipp and ip_cpp functions are thin: they pass an operation and
 * a Wording to CombineThree, AddInPlace, SelectInPlace or ClampImage, which finish their checks
 * before they touch a pixel. Both sets thus run the same loops; besides the texts, they part over
 * clamp bounds that are not finite. Their refusals come back as the bool result, whereas the
 * functions ending in _throws raise std::runtime_error when the images' specs do not fit.
 */
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Core/Pixels/PixelDataChecks.h>
#include <Vyk/PixelProcessing/Operations/PixelArithmetic.h>

#include "Foundation/Errors/Checks.h"
#include "Foundation/Samples/SampleDispatch.h"
#include "Foundation/System/Vectorized.h"
#include "PixelProcessing/Overlap.h"
#include "PixelProcessing/PixelRows.h"
#include "PixelProcessing/Preconditions.h"

#include <algorithm>
#include <limits>

namespace Vyk
{

namespace
{

enum class Operation
{
    Add,
    Subtract,
    Max,
    Min,
};

template <Operation operation, class T>
[[gnu::always_inline]] inline T Combine(T a, T b)
{
    // A comparison with NaN is false, so b is the result when either sample is NaN. SelectInPlace
    // passes the image it changes as a.
    if constexpr (operation == Operation::Max) return a > b ? a : b;
    if constexpr (operation == Operation::Min) return a < b ? a : b;
    if constexpr (std::is_same_v<T, float>)
        return operation == Operation::Add ? a + b : a - b;
    else
    {
        // Small samples are summed in int, which cannot overflow, and then saturate: 30000 + 10000
        // = 40000 becomes 32767 in 16s.
        const int result = operation == Operation::Add ? a + b : a - b;
        return static_cast<T>(
            std::clamp<int>(result, std::numeric_limits<T>::min(), std::numeric_limits<T>::max()));
    }
}

template <Operation operation, class T>
VYK_VECTORIZED void CombineRow(const T* a, const T* b, T* result, std::size_t count)
{
    // The result may be the same row as a, as in the in-place functions, because each step reads
    // index i before writing it.
    for (std::size_t i = 0; i < count; ++i)
        result[i] = Combine<operation>(a[i], b[i]);
}

/// Writes operation(first, second). The images have passed their checks.
template <Operation operation, SampleType... types>
bool CombineImages(const PixelData& first, const PixelData& second, PixelData& result)
{
    // The type of the result picks the loop for all three images, so the inputs must already be
    // known to have the same one.
    return SwitchOnExplicitType<types...>(result.SampleType(), [&]<class T>() {
        return ForEachRow<T>(
            [](int, int, auto a, auto b, auto to) {
                CombineRow<operation, T>(a.data(), b.data(), to.data(), to.size());
                return true;
            },
            first, second, result);
    });
}

using Combination = bool (*)(const PixelData&, const PixelData&, PixelData&);

// The types listed here have to cover those that CheckSumTypes lets through.
constexpr Combination kAdd = &CombineImages<Operation::Add, kSampleType16s, kSampleType32f>;
constexpr Combination kSubtract = &CombineImages<Operation::Subtract, kSampleType16s, kSampleType32f>;
// Comparing cannot overflow, so 32s can be listed here; the sums above are formed in int, which
// 32s samples could exceed.
constexpr Combination kMax =
    &CombineImages<Operation::Max, kSampleType8u, kSampleType16s, kSampleType32s, kSampleType32f>;
constexpr Combination kMin =
    &CombineImages<Operation::Min, kSampleType8u, kSampleType16s, kSampleType32s, kSampleType32f>;

/// The two sets of functions share their work and differ in how they word a refusal.
struct Wording
{
    const char* space;          ///< inside the braces of a list
    const char* limitFunction;  ///< named when a bound does not fit the type
    const char* unsupportedType;
};

// Both sets are handed on by reference down to Clamp, which recognises kCpp by its address. A copy
// of it would not count as kCpp.
constexpr Wording kIpp = {"", "`anonymous-namespace'::ClampPixelDataFunctor::Call", nullptr};
constexpr Wording kCpp = {" ", "Vyk::ip_cpp::ClampPixelData", "{} unsupported sample type"};

/// An operand as the conditions name it.
struct Operand
{
    // Only a reference, so an operand must not outlive its image.
    const PixelData& pixels;
    const char* name;
    // Read from the operand that is only read, to begin the message; for the written one it is not
    // used.
    const char* role;
};

bool CheckSameSpecs(const Operand& written, const Operand& read, bool inParentheses,
                    const std::string& function)
{
    // The text quotes a condition, for example: CheckPixelDataValidAndSameSpecs(dst, src1) &&
    // "Source1 and Destination must have the same spec". It is put together even when the check
    // holds.
    const std::string check = fmt::format("CheckPixelDataValidAndSameSpecs({}, {})", written.name, read.name);
    return Holds(CheckInputAndOutput(written.pixels, read.pixels), function, __LINE__,
                 fmt::format("{} && \"{} and Destination must have the same spec\"",
                             inParentheses ? "(" + check + ")" : check, read.role));
}

bool CheckSumTypes(const Operand& written, const Wording& wording, const std::string& function)
{
    // Looking at the written image is enough, since the callers have compared the specs of the
    // others with it before. In the format string, doubled braces print one brace, {0} is the name
    // and {1} the blank of the wording.
    return Holds(CheckPixelDataTypesLayouts(written.pixels, {kSampleType16s, kSampleType32f},
                                            {kSampleLayoutRGB_Planar, kSampleLayoutY}, true),
                 function, __LINE__,
                 fmt::format("CheckPixelDataTypesLayouts({0}, {{{1}kSampleType16s, kSampleType32f{1}}}, "
                             "{{{1}kSampleLayoutRGB_Planar, kSampleLayoutY{1}}})",
                             written.name, wording.space));
}

bool CombineThree(Combination combination, const PixelData& src1, const PixelData& src2, PixelData& dst,
                  const Wording& wording, const std::string& function)
{
    const Operand written{dst, "dst", ""};
    // The chain stops at the first check that fails, so one refusal is reported and dst stays as
    // it was.
    return CheckSameSpecs(written, {src1, "src1", "Source1"}, false, function) &&
           CheckSameSpecs(written, {src2, "src2", "Source2"}, false, function) &&
           CheckSumTypes(written, wording, function) && combination(src1, src2, dst);
}

bool AddInPlace(const PixelData& src, PixelData& srcdst, const Wording& wording, const std::string& function)
{
    const Operand written{srcdst, "srcdst", ""};
    // The image that is changed is also the first summand, so its old samples are read before the
    // sums replace them.
    return CheckSameSpecs(written, {src, "src", "Source"}, false, function) &&
           CheckSumTypes(written, wording, function) && kAdd(srcdst, src, srcdst);
}

bool SelectInPlace(Combination combination, const PixelData& src, PixelData& srcDst, const Wording& wording,
                   const std::string& function)
{
    const Operand written{srcDst, "srcDst", ""};
    // The specs come first, because the type check below looks at srcDst alone and speaks for src
    // only if both agree.
    if (!CheckSameSpecs(written, {src, "src", "Source"}, true, function)) return false;
    const bool supported =
        CheckPixelDataTypesLayouts(srcDst, {kSampleType8u, kSampleType16s, kSampleType32s, kSampleType32f},
                                   {kSampleLayoutRGB_Planar, kSampleLayoutY}, true);
    return Holds(supported, function, __LINE__,
                 fmt::format("CheckPixelDataTypesLayouts(srcDst, {{{0}kSampleType8u, kSampleType16s, "
                             "kSampleType32s, kSampleType32f{0}}}, {{{0}kSampleLayoutRGB_Planar, "
                             "kSampleLayoutY{0}}})",
                             wording.space)) &&
           combination(srcDst, src, srcDst);
}

template <class T>
VYK_VECTORIZED void ClampRow(T* samples, std::size_t count, T lowest, T highest)
{
    for (std::size_t i = 0; i < count; ++i)
    {
        // Both comparisons are false for NaN, so a NaN sample stays NaN.
        const T raised = samples[i] < lowest ? lowest : samples[i];
        samples[i] = raised > highest ? highest : raised;
    }
}

template <class T>
T Round(float value)
{
    // The cast cuts towards zero, so adding half with the sign of the value rounds halves away
    // from zero: 2.5 gives 3 and -2.5 gives -3.
    return static_cast<T>(value < 0.0f ? value - 0.5f : value + 0.5f);
}

template <class T>
bool Clamp(PixelData& pixels, float lowest, float highest, const Wording& wording)
{
    constexpr bool real = std::is_same_v<T, float>;
    // One limit per bound is enough, as ClampImage has made sure that lowest is not above highest.
    // Bounds outside the type are refused and not cut: 0 to 300 fails for 8u. A NaN bound fails
    // here too.
    const bool inRange = lowest >= static_cast<float>(std::numeric_limits<T>::lowest()) &&
                         highest <= static_cast<float>(std::numeric_limits<T>::max());
    // Each finite float passes the test above, so this matters for infinite bounds, which leave
    // that side open, and for NaN.
    const bool acceptsInfinity = real && &wording == &kCpp;
    if (!inRange && !acceptsInfinity) return FailFmt("{} out of range clamp value", wording.limitFunction);
    // Float bounds skip Round, which would move 0.25 to 0.75.
    const T low = real ? static_cast<T>(lowest) : Round<T>(lowest);
    const T high = real ? static_cast<T>(highest) : Round<T>(highest);
    return ForEachRow<T>(
        [&](int, int, auto row) {
            ClampRow<T>(row.data(), row.size(), low, high);
            return true;
        },
        pixels);
}

bool ClampImage(PixelData& pixels, float lowest, float highest, const Wording& wording,
                const std::string& function)
{
    if (!pixels.IsPlanar()) return FailFmt("{} interlaced PixelData not supported", function);
    // Equal bounds are allowed and give a constant image.
    if (lowest > highest) return FailFmt("{} invalid clamp values", function);
    const SampleType type = pixels.SampleType();
    const bool supported = type == kSampleType8u || type == kSampleType16s || type == kSampleType32f;
    // Without a text of its own for this case, a wording leaves other types to the dispatch below.
    if (!supported && wording.unsupportedType) return FailFmt(wording.unsupportedType, function);
    return SwitchOnExplicitType<kSampleType8u, kSampleType16s, kSampleType32f>(
        type, [&]<class T>() { return Clamp<T>(pixels, lowest, highest, wording); });
}

template <class T>
VYK_VECTORIZED void TransformRow(T* samples, std::size_t count, float offset, float scale)
{
    constexpr float lowest = std::numeric_limits<T>::min();
    constexpr float highest = std::numeric_limits<T>::max();
    for (std::size_t i = 0; i < count; ++i)
    {
        const float value = (static_cast<float>(samples[i]) - offset) * scale;
        // NaN, as from 0 times an infinite scale, fails this comparison and becomes the lowest
        // value.
        const float raised = value > lowest ? value : lowest;
        const float limited = raised < highest ? raised : highest;
        // Limiting comes before rounding, so the conversion to int stays in range: 255 + 0.5 is
        // cut back to 255. For 8u with offset 16 and scale 1.5, a sample of 17 gives 1.5 and is
        // stored as 2, while 200 gives 276 and is stored as 255.
        samples[i] = static_cast<T>(static_cast<int>(limited + (limited < 0.0f ? -0.5f : 0.5f)));
    }
}

/// Applies curve(sample, factor, maximum) to three planes of 16s samples.
template <class Curve>
void ApplyCurve(const PixelData& inputPixelData, PixelData& outputPixelData,
                const std::array<float, 3>& factors, float maximum, Curve&& curve)
{
    const int numChannels = inputPixelData.NumChannels();
    // The rows below index factors by plane, which holds just three.
    VYK_PRECONDITION(numChannels == 3);
    if (!CheckInputAndOutput(inputPixelData, outputPixelData))
        throw std::runtime_error(
            "CheckPixelDataValidAndSameSpecs(inputPixelData, outputPixelData) ; precondition "
            "failed.");
    VYK_PRECONDITION(
        CheckPixelDataTypesLayouts(inputPixelData, {kSampleType16s}, {kSampleLayoutRGB_Planar}, true));
    constexpr float lowest = std::numeric_limits<std::int16_t>::min();
    // The result never exceeds maximum, even where 16s could hold more.
    const float highest = std::min(static_cast<float>(std::numeric_limits<std::int16_t>::max()), maximum);
    ForEachRow<std::int16_t>(
        [&](int plane, int, auto from, auto to) {
            for (std::size_t x = 0; x < to.size(); ++x)
            {
                const float value = curve(static_cast<float>(from[x]), factors[plane], maximum);
                // Written so that NaN, as from 0 / 0, ends at highest. The cast then drops the
                // fraction without rounding.
                to[x] = static_cast<std::int16_t>(std::max(highest > value ? value : highest, lowest));
            }
            return true;
        },
        inputPixelData, outputPixelData);
}

}  // namespace

bool ip_ipp::AddPixelData(const PixelData& src1, const PixelData& src2, PixelData& dst)
{
    // VYK_FUNCTION is taken in each public function and handed on, so that messages name it and
    // not the shared helper.
    return CombineThree(kAdd, src1, src2, dst, kIpp, VYK_FUNCTION);
}

bool ip_ipp::AddPixelData(const PixelData& src, PixelData& srcdst)
{
    return AddInPlace(src, srcdst, kIpp, VYK_FUNCTION);
}

bool ip_ipp::SubtractPixelData(const PixelData& src1, const PixelData& src2, PixelData& dst)
{
    // The order matters here: dst is src1 - src2.
    return CombineThree(kSubtract, src1, src2, dst, kIpp, VYK_FUNCTION);
}

bool ip_ipp::MaxPixelData(const PixelData& src, PixelData& srcDst)
{
    return SelectInPlace(kMax, src, srcDst, kIpp, VYK_FUNCTION);
}

bool ip_ipp::MinPixelData(const PixelData& src, PixelData& srcDst)
{
    return SelectInPlace(kMin, src, srcDst, kIpp, VYK_FUNCTION);
}

bool ip_ipp::ClampPixelData(PixelData& srcDst, float clampMin, float clampMax)
{
    return ClampImage(srcDst, clampMin, clampMax, kIpp, VYK_FUNCTION);
}

bool ip_cpp::AddPixelData(const PixelData& src1, const PixelData& src2, PixelData& dst)
{
    return CombineThree(kAdd, src1, src2, dst, kCpp, VYK_FUNCTION);
}

bool ip_cpp::AddPixelData(const PixelData& src, PixelData& srcdst)
{
    return AddInPlace(src, srcdst, kCpp, VYK_FUNCTION);
}

bool ip_cpp::SubtractPixelData(const PixelData& src1, const PixelData& src2, PixelData& dst)
{
    return CombineThree(kSubtract, src1, src2, dst, kCpp, VYK_FUNCTION);
}

bool ip_cpp::MaxPixelData(const PixelData& src, PixelData& srcDst)
{
    return SelectInPlace(kMax, src, srcDst, kCpp, VYK_FUNCTION);
}

bool ip_cpp::MinPixelData(const PixelData& src, PixelData& srcDst)
{
    return SelectInPlace(kMin, src, srcDst, kCpp, VYK_FUNCTION);
}

bool ip_cpp::ClampPixelData(PixelData& srcDst, float clampMin, float clampMax)
{
    return ClampImage(srcDst, clampMin, clampMax, kCpp, VYK_FUNCTION);
}

void ApplyLinearTransformOnPixelData_throws(PixelData& pixelData, float offset, float scale)
{
    const bool supported = CheckPixelDataTypesLayouts(pixelData, {kSampleType8u, kSampleType16s},
                                                      {kSampleLayoutRGB_Planar, kSampleLayoutY}, true);
    if (!supported)
        throw std::runtime_error(
            "CheckPixelDataTypesLayouts(pixelData, { kSampleType8u, kSampleType16s }, { "
            "kSampleLayoutRGB_Planar, kSampleLayoutY }) ; precondition failed.");
    // The list repeats the types that the check above admits, so each image that gets here has its
    // loop.
    SwitchOnExplicitType<kSampleType8u, kSampleType16s>(pixelData.SampleType(), [&]<class T>() {
        return ForEachRow<T>(
            [&](int, int, auto row) {
                TransformRow<T>(row.data(), row.size(), offset, scale);
                return true;
            },
            pixelData);
    });
}

void ApplyNakaRushton_throws(const PixelData& inputPixelData, PixelData& outputPixelData,
                             const std::array<float, 3>& factors, float maximum)
{
    // Keeps 0 and m in place and bends the values between. With a = 2 and m = 1000, x = 500 gives
    // 1000 / 1.5 = 666.7, stored as 666, and x = 1000 gives 2000 / 2 = 1000. A factor of 1 changes
    // nothing.
    ApplyCurve(inputPixelData, outputPixelData, factors, maximum,
               [](float x, float a, float m) { return x * a / (1.0f - (1.0f - a) / m * x); });
}

void ApplyNakaRushton_throws(const PixelData& inputPixelData, PixelData& outputPixelData, float factor,
                             float maximum)
{
    // Three values in braces fit only the array, so this reaches the other overload and does not
    // call itself.
    ApplyNakaRushton_throws(inputPixelData, outputPixelData, {factor, factor, factor}, maximum);
}

void UnapplyNakaRushton_throws(const PixelData& inputPixelData, PixelData& outputPixelData,
                               const std::array<float, 3>& factors, float maximum)
{
    // The curve above solved for x, so it needs the same factors and maximum. The dropped
    // fractions remain lost: with a = 2 and m = 1000, the stored 666 gives 666 / 1.334 = 499.25
    // and thus 499, not 500.
    ApplyCurve(inputPixelData, outputPixelData, factors, maximum,
               [](float y, float a, float m) { return y / ((1.0f - a) / m * y + a); });
}

}  // namespace Vyk
