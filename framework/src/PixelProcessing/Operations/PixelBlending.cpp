/*
 * Mixes two images into a third, with weights from an 8-bit alpha image or with fixed integer
 * factors per channel. Both public functions first rule out invalid images, differing formats and
 * an output that lies askew over an input. A dispatch on the sample type then picks Blend or
 * BlendByFactors, which walk the rows of the three images, bring the weights to one per sample and
 * leave the arithmetic to a plain loop. The output may be one of the inputs, since each sample
 * depends only on those at its own index.
 */
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Operations/PixelBlending.h>
#include <Vyk/PixelProcessing/Operations/PixelCopy.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Samples/LayoutInfo.h"
#include "Foundation/Samples/SampleDispatch.h"
#include "Foundation/System/Vectorized.h"
#include "PixelProcessing/Overlap.h"
#include "PixelProcessing/PixelRows.h"

#include <algorithm>
#include <limits>

namespace Vyk
{

namespace
{

/// Sums of products stay exact: 32 bits hold those of the small types, 64 bits the others.
template <class T>
using Sum = std::conditional_t<std::is_same_v<T, std::int32_t>, std::int64_t, std::int32_t>;

template <class T>
[[gnu::always_inline]] inline auto Number(T sample)
{
    // The wrapped type keeps its value in bits; both ways give a signed number, so that
    // differences can be negative.
    if constexpr (std::is_same_v<T, VYKPixel16x>)
        return Sum<T>{sample.bits};
    else
        return Sum<T>{sample};
}

template <class T>
[[gnu::always_inline]] inline T BlendSample(T a, T b, std::uint8_t alpha)
{
    // Floats divide by 255, so weight 0 gives b and 255 gives a up to rounding. They are not
    // limited.
    if constexpr (std::is_same_v<T, float>)
        return (a - b) * static_cast<float>(alpha) / 255.0f + b;
    else if constexpr (std::is_same_v<T, VYKFloat16>)
        return EncodeFloat16(BlendSample(DecodeFloat16(a), DecodeFloat16(b), alpha));
    else
    {
        // Here the divisor is 256, with 128 added to round. For a = 200, b = 100 and weight 128,
        // (12800 + 128) >> 8 = 50 and the result is 150; 255 over 0 at weight 255 gives 254. The
        // result stays between a and b, so it needs no upper limit.
        const auto blended = Number(b) + (((Number(a) - Number(b)) * alpha + 128) >> 8);
        // Between unsigned samples nothing can become negative.
        constexpr bool isSigned = std::is_signed_v<T>;
        const auto bits = isSigned && blended < 0 ? 0 : blended;
        if constexpr (std::is_same_v<T, VYKPixel16x>)
            return {static_cast<std::uint16_t>(bits)};
        else
            return static_cast<T>(bits);
    }
}

template <class T>
VYK_VECTORIZED void BlendRow(const T* a, const T* b, const std::uint8_t* alpha, T* output, std::size_t count)
{
    for (std::size_t i = 0; i < count; ++i)
        output[i] = BlendSample(a[i], b[i], alpha[i]);
}

/// One weight per sample of an interlaced row from one weight per pixel.
void RepeatWeights(std::span<const std::uint8_t> weights, int channels, std::vector<std::uint8_t>& repeated)
{
    // With 3 channels, the weights 10, 20 become 10, 10, 10, 20, 20, 20.
    repeated.resize(weights.size() * channels);
    auto to = repeated.begin();
    for (const std::uint8_t weight : weights)
        to = std::fill_n(to, channels, weight);
}

template <class T>
bool Blend(const PixelData& input1, const PixelData& input2, const PixelData& alpha, PixelData& output)
{
    // An alpha image of one channel serves all planes. Otherwise it has the layout of the images
    // and its samples pair up with theirs.
    const bool shared = alpha.SampleLayout() == kSampleLayoutY;
    // Only interlaced rows have several samples per pixel, so only they need repeated weights.
    const int repeat = shared && !input1.IsPlanar() ? input1.NumChannels() : 1;
    // Kept outside the row function to reuse its memory, which requires that rows are handled one
    // after the other.
    std::vector<std::uint8_t> repeated;
    return ForEachRow<T>(
        [&](int plane, int y, auto a, auto b, auto to) {
            std::span<const std::uint8_t> weights = RowOf<std::uint8_t>(alpha, shared ? 0 : plane, y);
            if (repeat > 1)
            {
                RepeatWeights(weights, repeat, repeated);
                weights = repeated;
            }
            BlendRow<T>(a.data(), b.data(), weights.data(), to.data(), to.size());
            return true;
        },
        input1, input2, output);
}

template <class T>
constexpr std::int64_t kHighest = std::numeric_limits<T>::max();
// The value lies in a 16-bit member, so its limit is given by hand.
template <>
inline constexpr std::int64_t kHighest<VYKPixel16x> = 65535;

template <class T>
VYK_VECTORIZED void BlendRowByFactors(const T* a, const T* b, const int* factors1, const int* factors2,
                                      int shift, T* output, std::size_t count)
{
    if constexpr (std::is_same_v<T, VYKFloat16>)
    {
        // Factors are fixed-point numbers with shift fractional bits, so dividing by 2^shift
        // restores their scale.
        const float scale = 1.0f / static_cast<float>(std::int64_t{1} << shift);
        for (std::size_t i = 0; i < count; ++i)
        {
            const float sum = DecodeFloat16(a[i]) * static_cast<float>(factors1[i]) +
                              DecodeFloat16(b[i]) * static_cast<float>(factors2[i]);
            const float scaled = sum * scale;
            // 65504 is the largest finite half-precision value. Negative sums and NaN fail the
            // comparison and become 0.
            output[i] = EncodeFloat16(scaled > 0.0f ? std::min(scaled, 65504.0f) : 0.0f);
        }
    }
    else
    {
        // Half of the divisor, to round to nearest. A shift of 0 has no fraction to round, and 1
        // << -1 would be undefined.
        const std::int64_t rounding = shift > 0 ? std::int64_t{1} << (shift - 1) : 0;
        for (std::size_t i = 0; i < count; ++i)
        {
            const std::int64_t sum = std::int64_t{Number(a[i])} * factors1[i] +
                                     std::int64_t{Number(b[i])} * factors2[i] + rounding;
            // With shift 8, the factors 192 and 64 weigh 3 to 1: samples 100 and 200 give (19200 +
            // 12800 + 128) >> 8 = 125. Factors may add up to more than 2^shift or be negative, so
            // both ends need a limit; signed types also stop at 0.
            const std::int64_t bits = std::clamp<std::int64_t>(sum >> shift, 0, kHighest<T>);
            if constexpr (std::is_same_v<T, VYKPixel16x>)
                output[i] = {static_cast<std::uint16_t>(bits)};
            else
                output[i] = static_cast<T>(bits);
        }
    }
}

template <class T>
bool BlendByFactors(const PixelData& input1, const PixelData& input2, const std::vector<int>& factors1,
                    const std::vector<int>& factors2, int shift, PixelData& output)
{
    const bool planar = input1.IsPlanar();
    const std::size_t samples = RowOf<T>(input1, 0, 0).size();
    // One factor per sample lets the same loop serve planar and interlaced rows.
    std::vector<int> row1(samples), row2(samples);
    int preparedPlane = -1;
    return ForEachRow<T>(
        [&](int plane, int, auto a, auto b, auto to) {
            // The factors change only with the plane, so they are laid out once for all its rows.
            // The initial -1 matches no plane and forces the first filling.
            if (plane != preparedPlane)
            {
                for (std::size_t i = 0; i < samples; ++i)
                {
                    // In an interlaced row of three channels, the samples take the factors 0, 1,
                    // 2, 0, 1, 2 and so on; in a planar one, all take that of their plane.
                    const std::size_t channel = planar ? plane : i % factors1.size();
                    row1[i] = factors1[channel];
                    row2[i] = factors2[channel];
                }
                preparedPlane = plane;
            }
            BlendRowByFactors<T>(a.data(), b.data(), row1.data(), row2.data(), shift, to.data(), samples);
            return true;
        },
        input1, input2, output);
}

/// The first test that the images fail, as the message that both functions log; null when they fit.
const char* FindValidityProblem(const PixelData& input1, const PixelData& input2, const PixelData& output)
{
    // The braces in the message are left for the caller, which fills in its own name.
    if (input1.IsInvalid()) return "{}: Input1 is invalid";
    if (input2.IsInvalid()) return "{}: Input2 is invalid";
    if (output.IsInvalid()) return "{}: output is invalid";
    return nullptr;
}

const char* FindDifference(const PixelData& input1, const PixelData& input2, const PixelData& output)
{
    // Comparing both others with input1 is enough to make all three equal.
    const auto differ = [&](auto property) {
        return (input2.*property)() != (input1.*property)() || (output.*property)() != (input1.*property)();
    };
    if (differ(&PixelData::SampleLayout)) return "{}: inputs/output SampleLayout are different";
    if (differ(&PixelData::SampleType)) return "{}: inputs/output SampleType are different";
    if (differ(&PixelData::Width)) return "{}: inputs/output Width are different";
    if (differ(&PixelData::Height)) return "{}: inputs/output Height are different";
    // Relies on the order of Placement: all that sorts after Same is refused. An output exactly on
    // an input passes, whereas a shifted one would overwrite samples still to be read.
    if (std::max(GetPlacement(output, input1), GetPlacement(output, input2)) > Placement::Same)
        return "{}: output lies over other pixels of an input";
    return nullptr;
}

bool IsCompatibleAlpha(const PixelData& alpha, const PixelData& image)
{
    // Validity comes first, so that the other properties are read only from a valid image.
    return !alpha.IsInvalid() && alpha.SampleType() == kSampleType8u &&
           (alpha.SampleLayout() == kSampleLayoutY || alpha.SampleLayout() == image.SampleLayout()) &&
           alpha.Height() == image.Height() && alpha.Width() == image.Width();
}

}  // namespace

bool BlendPixelData(const PixelData& input1, const PixelData& input2, const PixelData& alpha,
                    PixelData& output)
{
    constexpr const char* name = "Vyk::BlendPixelData";
    if (const char* problem = FindValidityProblem(input1, input2, output)) return FailFmt(problem, name);
    if (!AreApart(output, alpha)) return FailFmt("{}: alpha and output address are equals", name);
    if (const char* difference = FindDifference(input1, input2, output)) return FailFmt(difference, name);
    // Mixing an image with itself needs no weights, so it is copied before the type and size of
    // alpha are looked at. The test compares the objects, not their buffers.
    if (&input1 == &input2) return ip_ipp::CopyPixelData(input2, output);
    if (!IsCompatibleAlpha(alpha, input1))
        return FailFmt("{}: alpha is not compatible with inputs/output", name);

    return SwitchOnType(input1.SampleType(),
                        [&]<class T>() { return Blend<T>(input1, input2, alpha, output); });
}

bool BlendConstantFactorPixelData(const PixelData& input1, const PixelData& input2,
                                  const std::vector<int>& factors1, const std::vector<int>& factors2,
                                  int shift, PixelData& output)
{
    constexpr const char* name = "Vyk::BlendConstantFactorPixelData";
    if (const char* problem = FindValidityProblem(input1, input2, output)) return FailFmt(problem, name);
    // The factors are meant for the integer sums of BlendRowByFactors, and only 16f has a branch
    // of its own there.
    if (input1.SampleType() == kSampleType32f) return FailFmt("{}: float unsuported", name);
    if (const char* difference = FindDifference(input1, input2, output)) return FailFmt(difference, name);
    if (&input1 == &input2) return ip_ipp::CopyPixelData(input2, output);

    const auto channels = static_cast<std::size_t>(input1.NumChannels());
    // One factor per channel keeps the indices in BlendByFactors within both vectors.
    if (factors1.size() != channels || factors2.size() != channels)
        return FailFmt("{}: alphas Size and inputs NumberOfChannels are different", name);
    if (shift < 0) return FailFmt("{}: shift need to be superior or equal to 0", name);

    // Sums have 64 bits: a larger shift has nothing left to move.
    const int bits = std::min(shift, 62);
    return SwitchOnExplicitType<kSampleType8u, kSampleType16s, kSampleType16u, kSampleType16x, kSampleType16f,
                                kSampleType32s>(input1.SampleType(), [&]<class T>() {
        return BlendByFactors<T>(input1, input2, factors1, factors2, bits, output);
    });
}

}  // namespace Vyk
