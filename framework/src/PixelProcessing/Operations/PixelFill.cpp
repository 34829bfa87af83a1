/*
 * Writes constant values into whole images, alpha channels or border bands, and splits a Bayer
 * mosaic into four planes. The constant fills take float values, turn them into the image's sample
 * type before touching any sample, and fail if a value is too large, so a refused value leaves the
 * image as it was. Planar and interlaced images take different paths, because a plane holds one
 * value throughout while an interlaced row repeats a pattern. The mosaic split only moves samples
 * and converts nothing.
 */
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Operations/PixelFill.h>

#include "Foundation/Samples/LayoutInfo.h"
#include "Foundation/Samples/SampleDispatch.h"
#include "PixelProcessing/Overlap.h"
#include "PixelProcessing/PixelRows.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <limits>
#include <optional>

namespace Vyk
{

namespace
{

// Slot number that marks alpha in a layout's slots; FindAlpha searches for it.
constexpr int kAlphaSlot = 3;

/// The value as a sample, cut to a whole number; nothing when it is too large for the type.
template <class T>
std::optional<T> MakeSample(float value)
{
    if constexpr (std::is_same_v<T, float> || std::is_same_v<T, VYKFloat16>)
    {
        // Of the floating-point inputs only positive infinity is refused here; NaN and negative
        // values pass through.
        if (value > std::numeric_limits<float>::max()) return std::nullopt;
        if constexpr (std::is_same_v<T, float>)
            return value;
        else
            return EncodeFloat16(value);
    }
    else
    {
        using Integer = std::conditional_t<std::is_same_v<T, VYKPixel16x>, std::uint16_t, T>;
        constexpr double lowest = std::numeric_limits<Integer>::min();
        constexpr double highest = std::numeric_limits<Integer>::max();
        // Too large is an error, too small is not: for 8 bits unsigned, 255.5 is refused, 254.9
        // becomes 254 and -3 becomes 0. NaN is mapped to 0 explicitly, since casting it to an
        // integer is undefined. Working in double keeps the limits of 32-bit integers exact, which
        // float can't.
        if (value > highest) return std::nullopt;
        return T{std::isnan(value) ? Integer{0} : static_cast<Integer>(std::max<double>(value, lowest))};
    }
}

/// The same, with 16x rounded.
template <class T>
std::optional<T> MakeRoundedSample(float value)
{
    // A 16x value of 100.6 becomes 101, while the other integer types cut it to 100. The range is
    // tested before rounding, so 65535.2 is refused rather than rounded down into range.
    if constexpr (std::is_same_v<T, VYKPixel16x>)
        return value > 65535.0f ? std::nullopt : MakeSample<T>(std::min(std::round(value), 65535.0f));
    else
        return MakeSample<T>(value);
}

bool RefuseValue(const char* function)
{
    return FailFmt("{}: value is too big for Image SampleType", function);
}

template <class T>
bool FillImage(PixelData& pixelData, const std::vector<float>& values)
{
    // All values are converted before the first write, so one bad value can't leave the image half
    // filled. They follow the stored channel order, one per channel.
    std::vector<T> samples;
    for (const float value : values)
    {
        const std::optional<T> sample = MakeRoundedSample<T>(value);
        if (!sample) return RefuseValue("`anonymous-namespace'::FillImageWithValue::Call");
        samples.push_back(*sample);
    }
    if (pixelData.IsPlanar())
        return ForEachRow<T>(
            [&](int plane, int, auto row) {
                std::fill(row.begin(), row.end(), samples[plane]);
                return true;
            },
            pixelData);

    // The first row is written pixel by pixel, the others copy it.
    const std::span<T> first = RowOf<T>(pixelData, 0, 0);
    // Lays down one pixel per step: with 3 channels and 4 pixels the pattern is copied to offsets
    // 0, 3, 6 and 9. The row length must be a multiple of the number of values, which
    // FillPixelData ensures by demanding one value per channel.
    for (std::size_t x = 0; x < first.size(); x += samples.size())
        std::copy(samples.begin(), samples.end(), first.begin() + x);
    return ForEachRow<T>(
        [&](int, int y, auto row) {
            // Row 0 is the pattern itself and is skipped, as memcpy must not copy a range onto
            // itself.
            if (y > 0) std::memcpy(row.data(), first.data(), first.size_bytes());
            return true;
        },
        pixelData);
}

template <class T>
bool FillInterlacedAlpha(PixelData& pixelData, float value, int channel)
{
    // Uses the cutting conversion for 16x as well, whereas a planar alpha goes through
    // FillPixelData and is rounded.
    const std::optional<T> sample = MakeSample<T>(value);
    if (!sample) return RefuseValue("`anonymous-namespace'::FillInterlacedAlpha::Call");
    for (int y = 0; y < pixelData.Height(); ++y)
    {
        const ChannelRow<T> row = ChannelRowOf<T>(pixelData, channel, y);
        for (int x = 0; x < row.count; ++x)
            row[x] = *sample;
    }
    return true;
}

/// The position of alpha among the channels, or -1.
int FindAlpha(const LayoutInfo& layout)
{
    // Layouts of other families are reported as having no alpha, whatever their slots contain.
    if (layout.family != LayoutFamily::Gray && layout.family != LayoutFamily::Color) return -1;
    for (int channel = 0; channel < layout.channels; ++channel)
        if (layout.slots[channel] == kAlphaSlot) return channel;
    return -1;
}

struct Bands
{
    int left, right, top, bottom;
};

template <class T>
bool ClearBorders(PixelData& pixelData, const Bands& bands, float value)
{
    constexpr const char* name = "`anonymous-namespace'::ClearPixelDataBordersFunctor::Call";
    if (!pixelData.IsPlanar()) return FailFmt("{} pixel data must be planar", name);
    const std::optional<T> sample = MakeRoundedSample<T>(value);
    if (!sample) return FailFmt("{} The value is out of range", name);
    const int width = pixelData.Width();
    const int height = pixelData.Height();
    // Clamping keeps both fills within the row; negative bands become empty and oversized ones
    // cover the image.
    const int left = std::clamp(bands.left, 0, width);
    const int right = std::clamp(bands.right, 0, width);
    const int top = std::clamp(bands.top, 0, height);
    const int bottom = std::clamp(bands.bottom, 0, height);
    return ForEachRow<T>(
        [&](int, int y, auto row) {
            // A row is filled entirely if it lies in the top or bottom band or if the side bands
            // meet. With width 10, left 2 and right 3 an ordinary row gets columns 0 to 1 and 7 to
            // 9; with left 6 and right 5, 6 >= 5 fills it all. The right fill then just repeats
            // the same value.
            const bool whole = y < top || y >= height - bottom || left >= width - right;
            std::fill_n(row.begin(), whole ? width : left, *sample);
            std::fill_n(row.end() - right, right, *sample);
            return true;
        },
        pixelData);
}

template <class T>
void SplitMosaic(PixelData& output, const std::byte* bayer, BayerLayout layout, std::ptrdiff_t rowStep)
{
    // The order of the phases is the order of the output's planes, and the plane number indexes
    // this array, so the output must have four planes.
    const BayerPhase phases[] = {BayerPhase::R, BayerPhase::Gr, BayerPhase::B, BayerPhase::Gb};
    ForEachRow<T>(
        [&](int plane, int y, auto row) {
            const Point2D_T<int> site = BayerHelper::GetBayerOffsets(layout, phases[plane]);
            // Each plane takes one site of every 2x2 cell. For a site at (1, 0), the plane's
            // sample x = 3, y = 2 comes from mosaic row 4, column 7. rowStep counts bytes, so it's
            // applied before the cast to samples.
            const std::byte* mosaicRow = bayer + (2 * std::ptrdiff_t{y} + site.y) * rowStep;
            const T* from = reinterpret_cast<const T*>(mosaicRow) + site.x;
            for (std::size_t x = 0; x < row.size(); ++x)
                row[x] = from[2 * x];
            return true;
        },
        output);
}

bool RefuseBayer(const char* message) { return FailFmt(message, "Vyk::FillPixelDataFromBayer"); }

}  // namespace

bool FillPixelData(PixelData& pixelData, float value)
{
    return FillPixelData(pixelData, std::vector<float>(pixelData.NumChannels(), value));
}

bool FillPixelData(PixelData& pixelData, std::vector<float> values)
{
    // One value per channel is required; a wrong count fails without a message.
    if (pixelData.IsInvalid() || values.size() != static_cast<std::size_t>(pixelData.NumChannels()))
        return false;
    return SwitchOnType(pixelData.SampleType(), [&]<class T>() { return FillImage<T>(pixelData, values); });
}

bool FillPixelDataAlpha(PixelData& pixelData, float value)
{
    if (pixelData.IsInvalid()) return false;
    // The lookup result is dereferenced directly, so the validity test has to stay ahead of it.
    const int alpha = FindAlpha(*FindLayoutSilently(pixelData.SampleLayout()));
    if (alpha < 0)
        return FailFmt("{}: this Image ({}) don't have Alpha Channel", "Vyk::FillPixelDataAlpha",
                       pixelData.SampleLayout());
    // A planar alpha is filled as a one-channel image through its view, which leaves the other
    // planes alone.
    if (pixelData.IsPlanar()) return FillPixelData(*pixelData.GetChannelView(alpha), value);
    return SwitchOnType(pixelData.SampleType(),
                        [&]<class T>() { return FillInterlacedAlpha<T>(pixelData, value, alpha); });
}

bool ClearPixelDataBorders(PixelData& pixelData, int left, int right, int top, int bottom, float value)
{
    return SwitchOnType(pixelData.SampleType(), [&]<class T>() {
        return ClearBorders<T>(pixelData, {left, right, top, bottom}, value);
    });
}

// Checks what can be known of a mosaic that comes as an image, then passes its samples and stride
// on. A 6x4 mosaic needs an output of 3x2. The two must not share memory, because writing a plane
// would overwrite mosaic sites that later planes still have to read.
bool FillPixelDataFromBayer(PixelData& output, const PixelData& bayer, BayerLayout layout)
{
    if (bayer.SampleLayout() != kSampleLayoutY) return RefuseBayer("{}: Bayer is not grayscale");
    if (output.SampleType() != bayer.SampleType()) return RefuseBayer("{}: sample types mismatch");
    if (bayer.Width() % 2 != 0 || bayer.Height() % 2 != 0)
        return RefuseBayer("{}: bayer does not have even dimensions");
    if (bayer.Width() / 2 != output.Width() || bayer.Height() / 2 != output.Height())
        return RefuseBayer("{}: dimensions mismatch");
    if (!AreApart(output, bayer)) return RefuseBayer("{}: the output lies over the mosaic");
    return FillPixelDataFromBayer(output, bayer.Buffer(0), layout, bayer.RowStride());
}

// With a bare pointer neither size nor overlap can be checked: the caller must supply twice the
// output's height in rows, each twice its width in samples.
bool FillPixelDataFromBayer(PixelData& output, const void* bayer, BayerLayout layout, int rowStep)
{
    if (!bayer) return RefuseBayer("{}: invalid pointer");
    if (output.SampleLayout() != kSampleLayoutRGBG_Planar)
        return RefuseBayer("{}: PixelData is not kSampleLayoutRGBG_Planar");

    // Samples only move, so their size is all that matters.
    const auto* samples = static_cast<const std::byte*>(bayer);
    // A step of 0 or less means tightly packed rows. For an output 100 wide with 16-bit samples
    // that is 2 * 100 * 2 = 400 bytes.
    const std::ptrdiff_t step =
        rowStep > 0 ? rowStep : std::ptrdiff_t{2} * output.Width() * (output.NumBitsPerSample() / 8);
    switch (output.SampleType())
    {
        case kSampleType8u: SplitMosaic<std::uint8_t>(output, samples, layout, step); return true;
        case kSampleType16s:
        case kSampleType16u: SplitMosaic<std::uint16_t>(output, samples, layout, step); return true;
        case kSampleType32f: SplitMosaic<std::uint32_t>(output, samples, layout, step); return true;
        default:
            return FailFmt("{}: unsupported sample type ({})", "Vyk::FillPixelDataFromBayer",
                           output.SampleType());
    }
}

}  // namespace Vyk
