/*
 * Converts planar three-channel images between RGB and YCbCr, in 8-bit unsigned or 16-bit signed
 * samples. Both public functions call ConvertImage with a rule type, ToYCbCr or ToRgb. It checks
 * types, layouts, cover and overlap, then picks the sample type for ConvertBands, which hands out
 * rows in bands to ConvertRow. The rule is a template argument, so the row loop has no branch on
 * the direction.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/PixelProcessing/Buffers/YCbCrConversion.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Threads/RowBands.h"
#include "PixelProcessing/Buffers/Operands.h"
#include "PixelProcessing/Overlap.h"

#include <array>

using namespace Vyk;

namespace
{

using Color = std::array<int, 3>;

// 255 for 8-bit and 32767 for 16-bit samples. It is the upper clamp, and half of it is the zero
// point of both chroma channels.
template <class T>
constexpr float kHighest = std::numeric_limits<T>::max();

// Clamping comes before the added half, so the sum is positive and truncation rounds to the
// nearest: in 8 bits 300 becomes 255.5 and then 255, and -3 becomes 0.5 and then 0.
template <class T>
[[gnu::always_inline]] inline int Round(float value)
{
    return static_cast<int>(std::min(std::max(value, 0.0f), kHighest<T>) + 0.5f);
}

struct ToYCbCr
{
    template <class T>
    [[gnu::always_inline]] static Color Convert(float red, float green, float blue)
    {
        // The chroma terms use the rounded luma. For 8-bit red 255, 0, 0 the luma is 76.245, so
        // 76; cb is -76 * 0.564 + 127.5, so 85; cr reaches 255.127 and is clamped to 255.
        const int luma = Round<T>(0.587f * green + 0.299f * red + 0.114f * blue);
        return {luma, Round<T>((blue - luma) * 0.564f + kHighest<T> / 2),
                Round<T>((red - luma) * 0.713f + kHighest<T> / 2)};
    }
};

struct ToRgb
{
    template <class T>
    [[gnu::always_inline]] static Color Convert(float luma, float cb, float cr)
    {
        // The zero point is 127.5 in 8 bits, so a stored 128 still counts as half a step of
        // colour.
        const float blue = cb - kHighest<T> / 2, red = cr - kHighest<T> / 2;
        return {Round<T>(red * 1.4025246f + luma), Round<T>(luma - red * 0.71440345f - blue * 0.34434012f),
                Round<T>(blue * 1.7730496f + luma)};
    }
};

// All three samples are read before the first is written, so output planes may be the input
// planes, even in another order. A shifted overlap would break the promise made to the vectorizer;
// ConvertImage refuses it beforehand.
template <class Rule, class T>
VYK_VECTORIZED void ConvertRow(std::array<const T*, 3> from, std::array<T*, 3> to, int width)
{
    // In place too, a pixel depends on no other.
#pragma GCC ivdep
    for (int x = 0; x < width; ++x)
    {
        const Color color = Rule::template Convert<T>(from[0][x], from[1][x], from[2][x]);
        to[0][x] = static_cast<T>(color[0]);
        to[1][x] = static_cast<T>(color[1]);
        to[2][x] = static_cast<T>(color[2]);
    }
}

template <class Rule, class T>
bool ConvertBands(const VYKImage& input, VYKImage& output)
{
    // The band count is rounded up: 65 rows give 64 / 32 + 1 = 3 bands.
    constexpr int bandHeight = 32;
    const WorkArea area(input);
    return ProcessRowBands(area.height, (area.height - 1) / bandHeight + 1, [&](int first, int end) {
        for (int y = first; y < end; ++y)
        {
            const auto from = [&](int plane) { return area.Read<T>(input, plane).GetRow(y, area.width); };
            const auto to = [&](int plane) { return area.Write<T>(output, plane).GetRow(y, area.width); };
            ConvertRow<Rule, T>({from(0), from(1), from(2)}, {to(0), to(1), to(2)}, area.width);
        }
        return true;
    });
}

template <class Rule>
bool ConvertImage(const VYKImage& input, VYKImage& output, const char* function)
{
    const SampleType type = input.GetSampleType();
    if ((type != kSampleType8u && type != kSampleType16s) || output.GetSampleType() != type ||
        input.GetSampleLayout() != kSampleLayoutRGB_Planar ||
        output.GetSampleLayout() != kSampleLayoutRGB_Planar)
        return FailFmt("{}:{} : Images type not matching ({} vs {} and {} vs {})", function, __LINE__, type,
                       output.GetSampleType(), input.GetSampleLayout(), output.GetSampleLayout());
    // An empty image succeeds here, so the bands below have at least one row.
    if (input.GetSize().Min() < 1) return true;
    if (!Covers(&output, &input)) return FailFmt("{}: the output does not cover the input", function);
    const WorkArea area(input);
    // Placements are compared by their order, and whatever ranks after Exchanged is refused.
    if (GetPlacement(*area.GetPixels(output), *area.GetPixels(input)) > Placement::Exchanged)
        return FailFmt("{}: the output lies over other pixels of the input", function);
    return type == kSampleType8u ? ConvertBands<Rule, std::uint8_t>(input, output)
                                 : ConvertBands<Rule, std::int16_t>(input, output);
}

}  // namespace

bool RGB2YCbCr(const VYKImage& input, VYKImage& output)
{
    return ConvertImage<ToYCbCr>(input, output, __func__);
}

bool YCbCr2RGB(const VYKImage& input, VYKImage& output)
{
    return ConvertImage<ToRgb>(input, output, __func__);
}
