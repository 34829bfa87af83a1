/*
 * Finds samples at the dark and bright ends of the range and makes them visible. MapThreshold
 * turns samples into zero or full scale, and one ClippingBuffer overload inverts those beyond its
 * limits. ClippingBuffer_AlphaPack stores the findings as bits in an alpha channel, from which
 * ClippingBuffer_AlphaMask later inverts the matching samples of an image, so both must agree on
 * the bits that GetShadowFlag assigns. The functions that work by colour go through ForEachColor,
 * which visits red, green and blue in that order however they are stored.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/PixelProcessing/Buffers/Clipping.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Math/FloatToInt.h"
#include "Foundation/Math/SaturateRound.h"
#include "PixelProcessing/Buffers/Operands.h"
#include "PixelProcessing/Overlap.h"
#include "PixelProcessing/PixelRows.h"

#include <optional>
#include <vector>

using namespace Vyk;

namespace
{

// Continues the numbering red 0, green 1, blue 2. It names a channel, not its place in memory,
// which GetPlace works out.
constexpr int kAlpha = 3;
// Highlight flags sit four bits above the shadow flags, so a shadow flag of 4 has 64 as its
// highlight counterpart.
constexpr int kHighlightShift = 4;

// Samples of 16 bits use only the non-negative half of a signed short.
int GetFullScale(const VYKBuffer& buffer) { return HaveDepth(8, &buffer) ? 255 : 32767; }

/// What is no number gives 0.
float ToFraction(float number) { return number > 0 ? std::min(number, 1.0f) : 0.0f; }

// Mirrors a sample within its scale, so 200 becomes 55 for bytes. Clamping first makes negative
// 16-bit samples count as 0, which gives 32767.
template <class T>
T Invert(T sample)
{
    constexpr int kFullScale = sizeof(T) == 1 ? 255 : 32767;
    return static_cast<T>(kFullScale - std::clamp<int>(sample, 0, kFullScale));
}

bool MapThreshold(const VYKBuffer* in, VYKBuffer* out, int threshold, bool inclusive)
{
    if (!HaveSamePlanes(in, out) || in->GetSize() != out->GetSize()) return false;
    if (in->GetSize().Min() == 0) return true;
    if (!Matches(out, in)) return false;
    // Both kinds of comparison become one "at least" test. An exclusive threshold of 255 gives
    // 256, which an int can hold and no byte reaches, so the output is all zero.
    const int first = inclusive ? threshold : threshold + 1;
    return SwitchOnIntegerTypes(*in, *out, [&]<class From, class To>() {
        // Full scale is that of the output, since input and output types may differ.
        const auto full = static_cast<To>(GetFullScale(*out));
        const auto decide = [=](int sample, To& result) { result = sample >= first ? full : To{0}; };
        return ForEachSampleOfPlanes<const From, To>(decide, in, out);
    });
}

bool HasAlpha(const VYKBuffer& image)
{
    return image.GetSampleLayout() == kSampleLayoutBGRA_Interlaced ||
           image.GetSampleLayout() == kSampleLayoutARGB_Interlaced;
}

bool HasColors(const VYKBuffer& image)
{
    return HasPixels(&image) && (HasAlpha(image) || image.GetNbChannels() >= 3);
}

bool Fits(const VYKBuffer& other, const VYKBuffer& image)
{
    return CoversInAnyLayout(&other, &image) && other.GetSize() == image.GetSize();
}

/// Of red, green, blue or alpha, among the channels as they are stored.
int GetPlace(const VYKBuffer& image, int color)
{
    // BGRA stores red at 2, green at 1 and blue at 0. ARGB puts alpha first, so (3 + 1) % 4 gives
    // 0 and red moves to 1. Other layouts keep the order of the numbering.
    if (image.GetSampleLayout() == kSampleLayoutBGRA_Interlaced) return color == kAlpha ? 3 : 2 - color;
    return image.GetSampleLayout() == kSampleLayoutARGB_Interlaced ? (color + 1) % 4 : color;
}

// The flags depend on the layout of the mask: red, green and blue get 2, 4 and 8 for BGRA, and 4,
// 2 and 1 otherwise. A packed mask must therefore be read in the layout in which it was written.
int GetShadowFlag(const VYKBuffer& mask, int color)
{
    return mask.GetSampleLayout() == kSampleLayoutBGRA_Interlaced ? 2 << color : 4 >> color;
}

// Between a channel of interlaced pixels and samples that follow each other, which vectors can take.

template <class T>
VYK_VECTORIZED void Gather(ChannelRow<T> row, std::remove_const_t<T>* samples)
{
    if (row.step == 4)  // the usual one, for which the compiler finds vectors
        for (std::ptrdiff_t x = 0; x < row.count; ++x)
            samples[x] = row.first[4 * x];
    else
        for (int x = 0; x < row.count; ++x)
            samples[x] = row[x];
}

// Writes only at the row's step, so the channels in between keep their values.
template <class T>
void Scatter(const T* samples, ChannelRow<T> row)
{
    for (int x = 0; x < row.count; ++x)
        row[x] = samples[x];
}

/// For red, green and blue in turn, calls operation(colour)(source sample, target sample) for each pixel. An
/// image for which a channel is named gives that one each time, so that each pixel may replace itself.
template <class From, class To, class Operation>
bool ForEachColor(const VYKBuffer& source, std::optional<int> sourceColor, VYKBuffer& target,
                  std::optional<int> targetColor, const WorkArea& area, const Operation& operation)
{
    const auto from = area.GetPixels(source);
    const auto to = area.GetPixels(target);
    const bool isFixed = sourceColor || targetColor;
    // A named channel allows overlap up to Placement::Exchanged, otherwise only up to
    // Placement::Same. Whatever exceeds this fails before a sample is written.
    if (GetPlacement(*to, *from) > (isFixed ? Placement::Exchanged : Placement::Same)) return false;
    // One row of scratch space for each side, reused for all rows and colours.
    std::vector<From> inputs(from->Width());
    std::vector<To> outputs(inputs.size());
    for (int y = 0; y < area.height; ++y)
        for (int color = 0; color < 3; ++color)
        {
            const auto input = ChannelRowOf<From>(*from, GetPlace(source, sourceColor.value_or(color)), y);
            const auto output = ChannelRowOf<To>(*to, GetPlace(target, targetColor.value_or(color)), y);
            // Channels whose samples already follow each other are used where they lie, without
            // the scratch rows.
            const bool hasInputs = input.step == 1, hasOutputs = output.step == 1;
            // A named source channel is gathered once per row, at red, and serves all three
            // colours. Writing to the target in between cannot change it then.
            if (!hasInputs && (color == 0 || !sourceColor)) Gather(input, inputs.data());
            // The target is gathered too, because an operation may build on its old value. A named
            // target is gathered at red, collects the results of the three colours in the scratch
            // row and is written back after blue.
            if (!hasOutputs && (color == 0 || !targetColor)) Gather(output, outputs.data());
            ApplyToRow(input.count, operation(color), hasInputs ? input.first : inputs.data(),
                       hasOutputs ? output.first : outputs.data());
            if (!hasOutputs && (color == 2 || !targetColor)) Scatter(outputs.data(), output);
        }
    return true;
}

}  // namespace

bool ClippingBuffer8u(const VYKBuffer* in, VYKBuffer* out, unsigned char threshold, bool inclusive)
{
    return HaveDepth(8, in, out) && MapThreshold(in, out, threshold, inclusive);
}

bool ClippingBuffer16s(const VYKBuffer* in, VYKBuffer* out, short threshold, bool inclusive)
{
    return HaveDepth(16, in, out) && MapThreshold(in, out, threshold, inclusive);
}

bool ClippingBuffer(const VYKBuffer* in, VYKBuffer* out, bool inclusive, float threshold)
{
    if (!HaveDepth(8, in, out) && !HaveDepth(16, in, out)) return false;
    // A negative threshold asks for the default: 1 when inclusive, so only full-scale samples
    // pass, and 0 otherwise, so all samples above zero pass.
    const float fraction = threshold < 0 ? static_cast<float>(inclusive) : ToFraction(threshold);
    // The product is truncated, so 0.5 becomes 127 for bytes.
    return MapThreshold(in, out, TruncateToInt(fraction * GetFullScale(*in)), inclusive);
}

bool ClippingBuffer(const VYKImage* in, VYKImage* out, const float* low, const float* high)
{
    if (!in || !out) return false;
    if (in->GetSize() != out->GetSize()) return FailFmt("Inconsistent dimensions");
    // These defaults serve only to check the order of the limits. With no low limit, a high of
    // 0.001 is still refused, as it lies below 1/255.
    const float lowFraction = low ? ToFraction(*low) : 1.0f / 255;
    const float highFraction = high ? ToFraction(*high) : 254.0f / 255;
    if (lowFraction > highFraction) return FailFmt("inconsistent threshold values");
    const SampleType type = in->GetSampleType();
    for (const VYKImage* image : {in, static_cast<const VYKImage*>(out)})
        if (image->GetSampleType() != type || (type != kSampleType8u && type != kSampleType16s) ||
            (!HasAlpha(*image) && image->GetSampleLayout() != kSampleLayoutRGB_Planar))
            return FailFmt("unsupported configuration");
    if (!HasPixels(in) || !Fits(*out, *in)) return false;

    using Limits = std::numeric_limits<int>;
    // A missing limit becomes an int that no sample can reach, so that end is left alone. A given
    // low of 0.2 becomes 51 for bytes.
    const int lowest = low ? SaturateRound_T<short>(lowFraction * GetFullScale(*in)) : Limits::min();
    const int highest = high ? SaturateRound_T<short>(highFraction * GetFullScale(*in)) : Limits::max();
    return SwitchOnIntegerType(*in, [&]<class T>() {
        // Only the three colours are written, so an alpha channel in the output keeps its values.
        return ForEachColor<T, T>(*in, {}, *out, {}, WorkArea(*in), [=](int) {
            return [=](T sample, T& result) {
                const bool isClipped = (sample <= lowest) | (sample >= highest);  // without a branch
                result = isClipped ? Invert(sample) : sample;
            };
        });
    });
}

bool ClippingBuffer_AlphaPack(const VYKImage* in, VYKImage* out, float low, float high)
{
    // The input may have 8 or 16 bits, but the flags need an 8-bit output with an alpha channel.
    if (!in || !HaveDepth(8, out) || !HasColors(*in) || !HasAlpha(*out) || !Fits(*out, *in)) return false;
    const int lowest = TruncateToInt(ToFraction(low) * GetFullScale(*in));
    const int highest = TruncateToInt(ToFraction(high) * GetFullScale(*in));
    return SwitchOnIntegerType(*in, [&]<class T>() {
        return ForEachColor<T, std::uint8_t>(*in, {}, *out, kAlpha, WorkArea(*in), [&](int color) {
            // Red clears the old alpha, while green and blue add to it, so the colours must come
            // in this order. In a BGRA output, dark red sets 2 and bright blue sets 8 << 4 = 128,
            // which together give 130.
            const int flag = GetShadowFlag(*out, color), kept = color == 0 ? 0 : 0xFF;
            return [=](int sample, std::uint8_t& flags) {
                flags = static_cast<std::uint8_t>((flags & kept) | (sample <= lowest ? flag : 0) |
                                                  (sample >= highest ? flag << kHighlightShift : 0));
            };
        });
    });
}

bool ClippingBuffer_AlphaMask(VYKImage* image, const VYKImage* mask, bool shadows, bool highlights)
{
    if (!image || !HaveDepth(8, mask) || mask->GetSize() != image->GetSize()) return false;
    // With neither kind wanted there is nothing to mark, so the image stays untouched and the call
    // succeeds.
    if (!shadows && !highlights) return true;
    if (!HasColors(*image) || !HasAlpha(*mask) || !Fits(*mask, *image)) return false;
    return SwitchOnIntegerType(*image, [&]<class T>() {
        return ForEachColor<std::uint8_t, T>(*mask, kAlpha, *image, {}, WorkArea(*image), [&](int color) {
            const int flag = GetShadowFlag(*mask, color);
            // For red in a BGRA mask, asking for both kinds gives 2 | 32 = 34.
            const int wanted = (shadows ? flag : 0) | (highlights ? flag << kHighlightShift : 0);
            // A sample is inverted once even if both of its flags are set. A second call with the
            // same mask restores samples that lie within full scale.
            return [=](int flags, T& sample) { sample = flags & wanted ? Invert(sample) : sample; };
        });
    });
}
