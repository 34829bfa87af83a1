/*
 * Converts RGB images to HLS, HSV, YCbCr, YUV and an intensity with two colour differences. Each
 * public function checks its images and then has ConvertRows run a kernel row by row. The kernels
 * see only three contiguous channel rows; ChannelRows provides these, either directly in a planar
 * image or through a buffer for an interlaced one. The ip_cpp and ip_ipp variants calculate the
 * same and differ only in what their error messages say.
 */
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Core/Pixels/PixelDataChecks.h>
#include <Vyk/PixelProcessing/Conversion/PixelConversion.h>
#include <Vyk/PixelProcessing/Conversion/RgbConversion.h>

#include "Foundation/Log/FunctionName.h"
#include "Foundation/Samples/SampleDispatch.h"
#include "Foundation/System/Vectorized.h"
#include "PixelProcessing/Conversion/PixelShuffles.h"
#include "PixelProcessing/Overlap.h"
#include "PixelProcessing/PixelRows.h"
#include "PixelProcessing/Preconditions.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <memory>
#include <vector>

namespace Vyk
{

namespace
{

template <class T>
using Rows = std::array<T*, 3>;

/// The three channels of one row after the other, each contiguous whatever the layout.
template <class T>
class ChannelRows
{
public:
    // The layout and width are taken from this image, so later calls must pass images that agree
    // in both. Planar images need no buffer.
    explicit ChannelRows(const PixelData& pixels) : planar_(pixels.IsPlanar())
    {
        if (!planar_) buffer_.resize(3 * static_cast<std::size_t>(pixels.Width()));
    }

    // For an interlaced image the result points into the buffer and holds only until the next
    // Read. For a planar one it points into the image itself.
    Rows<const T> Read(const PixelData& pixels, int y)
    {
        // Find needs a mutable image, but here it only computes addresses, and the rows are handed
        // out as const.
        const Rows<T> rows = Find(const_cast<PixelData&>(pixels), y);
        if (!planar_)
        {
            std::byte* planes[] = {AsBytes(rows[0]), AsBytes(rows[1]), AsBytes(rows[2])};
            GetSplitFunction(sizeof(T), 3)(AsBytes(RowOf<T>(pixels, 0, y).data()), planes, pixels.Width());
        }
        return {rows[0], rows[1], rows[2]};
    }

    /// Where to write the row; Store then puts it into the image.
    Rows<T> Find(PixelData& pixels, int y)
    {
        if (planar_)
            return {RowOf<T>(pixels, 0, y).data(), RowOf<T>(pixels, 1, y).data(),
                    RowOf<T>(pixels, 2, y).data()};
        // The buffer holds the channels one after another: for 100 pixels they start at samples 0,
        // 100 and 200.
        const std::size_t width = buffer_.size() / 3;
        return {buffer_.data(), buffer_.data() + width, buffer_.data() + 2 * width};
    }

    // Must follow the kernel for each row, else an interlaced output never receives it. Planar
    // rows were written in place, so nothing is left to do.
    void Store(PixelData& pixels, int y)
    {
        if (planar_) return;
        const Rows<T> rows = Find(pixels, y);
        const std::byte* planes[] = {AsBytes(rows[0]), AsBytes(rows[1]), AsBytes(rows[2])};
        GetMergeFunction(sizeof(T), 3)(planes, AsBytes(RowOf<T>(pixels, 0, y).data()), pixels.Width());
    }

private:
    static std::byte* AsBytes(T* samples) { return reinterpret_cast<std::byte*>(samples); }
    static const std::byte* AsBytes(const T* samples) { return reinterpret_cast<const std::byte*>(samples); }

    bool planar_;
    std::vector<T> buffer_;
};

template <class T>
using Kernel = void (*)(const Rows<const T>& rgb, const Rows<T>& result, int width);

// Input and output may differ in layout, as each has its own ChannelRows. The kernels load all
// three samples of a pixel before writing any, so an output that is exactly the input works too.
// The output needs at least the input's size, which the callers check.
template <class T>
void ConvertRows(const PixelData& input, PixelData& output, Kernel<T> kernel)
{
    ChannelRows<T> from(input);
    ChannelRows<T> to(output);
    for (int y = 0; y < input.Height(); ++y)
    {
        kernel(from.Read(input, y), to.Find(output, y), input.Width());
        to.Store(output, y);
    }
}

/// The hue as a fraction of a turn. The difference is not 0.
[[gnu::always_inline]] inline float Hue(float r, float g, float b, float highest, float difference)
{
    // Each branch measures from its own primary: red at 0, green at 2, blue at 4, in sixths of a
    // turn. When two channels tie for the highest, both formulas agree: for magenta, blue gives 5
    // / 6 and red gives -1 / 6, which becomes 5 / 6 below.
    const float hue = highest == b   ? (r - g) / difference + 4.0f
                      : highest == g ? (b - r) / difference + 2.0f
                                     : (g - b) / difference;
    const float turn = hue / 6.0f;
    // Reds leaning towards blue come out negative: r = 1, g = 0, b = 0.5 gives -0.5 / 6, which
    // wraps to about 0.917.
    return turn < 0.0f ? turn + 1.0f : turn;
}

// Works for both types by mapping the full range to 0..1 and back. In 8u, pure red (255, 0, 0)
// becomes hue 0, lightness 127 and saturation 255.
template <class T>
VYK_VECTORIZED void ToHLS(const Rows<const T>& rgb, const Rows<T>& hls, int width)
{
    constexpr float lowest = std::numeric_limits<T>::min();
    constexpr float span = static_cast<float>(std::numeric_limits<T>::max()) - lowest;
    // Fraction 0 becomes the type's lowest value and 1 its highest, so in 16s a hue of 0 is stored
    // as -32768. Rounding is downwards.
    const auto store = [](float fraction) { return static_cast<T>(std::floor(fraction * span + lowest)); };
    for (int x = 0; x < width; ++x)
    {
        const float r = (rgb[0][x] - lowest) / span;
        const float g = (rgb[1][x] - lowest) / span;
        const float b = (rgb[2][x] - lowest) / span;
        const float high = std::max(std::max(r, g), b);
        const float low = std::min(std::min(r, g), b);
        const float difference = high - low;
        const float lightness = (high + low) * 0.5f;
        float hue = 0.0f, saturation = 0.0f;
        // Gray pixels keep hue and saturation at fraction 0, and Hue does not divide by 0. A
        // difference above 0 also means that the lightness lies strictly between 0 and 1, so
        // neither divisor of the saturation can be 0.
        if (difference > 0.0f)
        {
            saturation = difference / (lightness < 0.5f ? high + low : 2.0f - high - low);
            hue = Hue(r, g, b, high, difference);
        }
        hls[0][x] = store(hue);
        hls[1][x] = store(lightness);
        hls[2][x] = store(saturation);
    }
}

VYK_VECTORIZED void ToHSV(const Rows<const std::uint8_t>& rgb, const Rows<std::uint8_t>& hsv, int width)
{
    // Rounds down, so a saturation of one half is stored as 127.
    const auto store = [](float fraction) {
        return static_cast<std::uint8_t>(std::floor(fraction * 255.0f));
    };
    for (int x = 0; x < width; ++x)
    {
        const float r = rgb[0][x] / 255.0f;
        const float g = rgb[1][x] / 255.0f;
        const float b = rgb[2][x] / 255.0f;
        const float high = std::max(std::max(r, g), b);
        const float difference = high - std::min(std::min(r, g), b);
        // Gray has no hue and black no saturation; both tests also keep the divisions from having
        // 0 below.
        hsv[0][x] = difference > 0.0f ? store(Hue(r, g, b, high, difference)) : 0;
        hsv[1][x] = high > 0.0f ? store(difference / high) : 0;
        hsv[2][x] = store(high);
    }
}

// Cuts off the fraction before limiting, so callers that want rounding add 0.5 themselves.
[[gnu::always_inline]] inline std::uint8_t Saturate(float value)
{
    return static_cast<std::uint8_t>(std::clamp(static_cast<int>(value), 0, 255));
}

VYK_VECTORIZED void ToYCbCr(const Rows<const std::uint8_t>& rgb, const Rows<std::uint8_t>& result, int width)
{
    for (int x = 0; x < width; ++x)
    {
        const float r = rgb[0][x], g = rgb[1][x], b = rgb[2][x];
        // The constants are the offsets 16 and 128 plus 0.5 for rounding. Black gives (16, 128,
        // 128) and white (235, 128, 128), because the weights of each difference add up to 0.
        result[0][x] = Saturate(0.504f * g + 0.257f * r + 0.098f * b + 16.5f);
        result[1][x] = Saturate(-0.148f * r - 0.291f * g + 0.439f * b + 128.5f);
        result[2][x] = Saturate(0.439f * r - 0.368f * g - 0.071f * b + 128.5f);
    }
}

VYK_VECTORIZED void ToYUV(const Rows<const std::uint8_t>& rgb, const Rows<std::uint8_t>& result, int width)
{
    for (int x = 0; x < width; ++x)
    {
        const float r = rgb[0][x], g = rgb[1][x], b = rgb[2][x];
        // The unrounded luma goes into both differences. Pure red has 76.245, which gives 76 and
        // 90 in the first two channels; the third would be 284 and is limited to 255.
        const float luma = 0.299f * r + 0.587f * g + 0.114f * b;
        result[0][x] = Saturate(luma);
        result[1][x] = Saturate((b - luma) * 0.492f + 128.0f);
        result[2][x] = Saturate((r - luma) * 0.877f + 128.0f);
    }
}

template <class T>
VYK_VECTORIZED void ToIQbQr(const Rows<const T>& rgb, const Rows<T>& result, int width)
{
    // Differences are moved so that they fill the type's range.
    constexpr int shift = std::numeric_limits<T>::min() == 0 ? 255 : -1;
    // The cast cuts towards 0, so half is added away from 0: 10.67 becomes 11 and -0.5 becomes -1.
    const auto round = [](float value) {
        return static_cast<T>(static_cast<int>(value + (value < 0 ? -0.5f : 0.5f)));
    };
    for (int x = 0; x < width; ++x)
    {
        const int r = rgb[0][x], g = rgb[1][x], b = rgb[2][x];
        result[0][x] = round(static_cast<float>(r + g + b) / 3.0f);
        // In 8u, b - g + 255 runs from 0 to 510, so half of it fits 0 to 255 and equal channels
        // give 128. In 16s, b - g - 1 runs from -65536 to 65534, and half of that is exactly the
        // range -32768 to 32767, with -1 for equal channels.
        result[1][x] = round(static_cast<float>(b - g + shift) * 0.5f);
        result[2][x] = round(static_cast<float>(r - g + shift) * 0.5f);
    }
}

// The type message is a format string that receives the function name, so it needs one
// placeholder. The layout test looks at the input, so HLS and HSV refuse interlaced sources
// although ConvertRows could read them.
bool SanityCheck(const PixelData& input, const PixelData& output, bool accepts16s, const char* typeMessage,
                 const char* function)
{
    if (!CheckInputAndOutput(input, output)) return false;
    const SampleType type = input.SampleType();
    if (type != kSampleType8u && !(accepts16s && type == kSampleType16s))
        return FailFmt(typeMessage, function);
    if (input.NumChannels() != 3) return FailFmt("{} Support only 3 channels image", function);
    if (!input.IsPlanar()) return FailFmt("{} Support only planar image", function);
    return true;
}

bool ConvertToHLS(const PixelData& input, PixelData& output, const std::string& function)
{
    if (!SanityCheck(input, output, true, "{} Support only 8u, 16s formats", "Vyk::SanityCheckDataHLS"))
        return FailFmt("{} Wrong in input/output", function);
    // Only the two listed types are instantiated, the same ones SanityCheck lets through.
    return SwitchOnExplicitType<kSampleType8u, kSampleType16s>(input.SampleType(), [&]<class T>() {
        ConvertRows<T>(input, output, &ToHLS<T>);
        return true;
    });
}

bool ConvertToHSV(const PixelData& input, PixelData& output, const std::string& function)
{
    if (!SanityCheck(input, output, false, "{} Support only 8u format", "Vyk::SanityCheckDataHSV"))
        return FailFmt("{} Wrong in input/output", function);
    ConvertRows<std::uint8_t>(input, output, &ToHSV);
    return true;
}

/// The conditions as the messages quote them.
struct Conditions
{
    const char* input;
    const char* output;
    const char* both;
};

// These and kIppConditions quote the same checks and differ only in their blanks, so each family
// of functions keeps its own message text. A change to the checks in ConvertTo8u has to be
// repeated in both.
constexpr Conditions kCppConditions = {
    "CheckPixelDataTypesLayouts(input, { kSampleType8u, kSampleType16s, kSampleType32f }, { "
    "kSampleLayoutRGB_Planar, "
    "kSampleLayoutRGB_Interlaced })",
    "CheckPixelDataTypesLayouts(output, { kSampleType8u }, { kSampleLayoutRGB_Planar, "
    "kSampleLayoutRGB_Interlaced })",
    "(CheckPixelDataValidAndSameSizes(input, output)) && \"Input and Output must have the same size\""};

constexpr Conditions kIppConditions = {
    "CheckPixelDataTypesLayouts(input, {kSampleType8u, kSampleType16s, kSampleType32f }, "
    "{kSampleLayoutRGB_Planar, "
    "kSampleLayoutRGB_Interlaced})",
    "CheckPixelDataTypesLayouts(output, {kSampleType8u}, {kSampleLayoutRGB_Planar, "
    "kSampleLayoutRGB_Interlaced})",
    "(CheckPixelDataValidAndSameSizes(input, output)) && \"Input and Output must have the same size\""};

constexpr Conditions kIQbQrConditions = {
    "CheckPixelDataTypesLayouts(input, { kSampleType8u, kSampleType16s }, { kSampleLayoutRGB_Planar, "
    "kSampleLayoutRGB_Interlaced })",
    "CheckPixelDataTypesLayouts(output, { kSampleType8u, kSampleType16s }, { kSampleLayoutRGB_Planar, "
    "kSampleLayoutRGB_Interlaced })",
    "(CheckPixelDataValidAndSameSpecs(input, output)) && \"Input and Output must have the same spec\""};

bool CheckRgb(const PixelData& image, std::initializer_list<SampleType> types)
{
    return CheckPixelDataTypesLayouts(image, types, {kSampleLayoutRGB_Planar, kSampleLayoutRGB_Interlaced},
                                      true);
}

// Shared path for YCbCr and YUV, whose kernels know only 8u. The checks run in order and stop at
// the first that fails, each with its own quoted condition.
bool ConvertTo8u(const PixelData& input, PixelData& output, Kernel<std::uint8_t> kernel,
                 const Conditions& conditions, const std::string& function)
{
    if (!Holds(CheckRgb(input, {kSampleType8u, kSampleType16s, kSampleType32f}), function, __LINE__,
               conditions.input) ||
        !Holds(CheckRgb(output, {kSampleType8u}), function, __LINE__, conditions.output) ||
        !Holds(CheckPixelDataValidAndSameSizes(input, output, true), function, __LINE__, conditions.both))
        return false;
    // An 8u input is used through a view, while 16s and 32f are first converted into an image of
    // their own.
    const std::unique_ptr<const PixelData> source = PixelDataViewAs(input, kSampleType8u);
    if (!source) return FailFmt("{} Cannot convert input image to 8u type", function);
    // Tested against the 8u source and not the input, since after a conversion the kernel no
    // longer reads the input's memory. For a view, an output shifted against the input would
    // overwrite rows or samples before they are read.
    if (GetPlacement(output, *source) > Placement::Exchanged)
        return FailFmt("{} The output lies over other pixels of the input", function);
    ConvertRows<std::uint8_t>(*source, output, kernel);
    return true;
}

// Both ip_ipp functions for YCbCr and YUV report this name, so their messages do not tell which
// one was called.
constexpr const char* kIppFunction = "Vyk::ip_ipp::`anonymous-namespace'::RGB2Colorspace";

}  // namespace

bool ip_cpp::RGB2HLS(const PixelData& input, PixelData& output)
{
    return ConvertToHLS(input, output, VYK_FUNCTION);
}
bool ip_ipp::RGB2HLS(const PixelData& input, PixelData& output)
{
    return ConvertToHLS(input, output, VYK_FUNCTION);
}
bool ip_cpp::RGB2HSV(const PixelData& input, PixelData& output)
{
    return ConvertToHSV(input, output, VYK_FUNCTION);
}
bool ip_ipp::RGB2HSV(const PixelData& input, PixelData& output)
{
    return ConvertToHSV(input, output, VYK_FUNCTION);
}

bool ip_cpp::RGB2YCbCr(const PixelData& input, PixelData& output)
{
    return ConvertTo8u(input, output, &ToYCbCr, kCppConditions, VYK_FUNCTION);
}

bool ip_ipp::RGB2YCbCr(const PixelData& input, PixelData& output)
{
    return ConvertTo8u(input, output, &ToYCbCr, kIppConditions, kIppFunction);
}

bool ip_cpp::RGB2YUV(const PixelData& input, PixelData& output)
{
    return ConvertTo8u(input, output, &ToYUV, kCppConditions, VYK_FUNCTION);
}

bool ip_ipp::RGB2YUV(const PixelData& input, PixelData& output)
{
    return ConvertTo8u(input, output, &ToYUV, kIppConditions, kIppFunction);
}

// Takes planar and interlaced images but converts no types: the input's type selects the kernel
// for both images, so the output must have the same one.
bool RGB2IQbQr(const PixelData& input, PixelData& output)
{
    const std::string function = VYK_FUNCTION;
    if (!Holds(CheckRgb(input, {kSampleType8u, kSampleType16s}), function, __LINE__,
               kIQbQrConditions.input) ||
        !Holds(CheckRgb(output, {kSampleType8u, kSampleType16s}), function, __LINE__,
               kIQbQrConditions.output) ||
        !Holds(CheckInputAndOutput(input, output), function, __LINE__, kIQbQrConditions.both))
        return false;
    return SwitchOnExplicitType<kSampleType8u, kSampleType16s>(input.SampleType(), [&]<class T>() {
        ConvertRows<T>(input, output, &ToIQbQr<T>);
        return true;
    });
}

}  // namespace Vyk
