/*
 * Stores colors as float channels with a reference to their color space, converts RGB colors
 * between spaces through 16-bit ICC transforms, and translates between RGB and HSL. Convert
 * replaces the channels and the color space together, and only once the transform has succeeded,
 * so the two keep matching. The HSL functions work on plain numbers: they clamp their input to
 * 0..1 and scale hue so that 1 is a full turn. CMYK colors are only stored, read and printed here.
 */
#include <Vyk/Color/Profiles/ColorManagementProfile.h>
#include <Vyk/Color/Profiles/ColorSpace.h>
#include <Vyk/Color/Transforms/IccTransformCache.h>
#include <Vyk/Core/Color.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"

#include <algorithm>
#include <cmath>
#include <ostream>

namespace Vyk
{

namespace
{

// The largest short, so 1.0 becomes the highest sample. For example 0.5 gives 16383.5, which
// rounds to the even 16384 in the default rounding mode and comes back as about 0.500015.
constexpr float kFullScale = 32767;

/// NaN becomes 0.
float ClampToUnit(float value) { return std::min(std::max(0.0f, value), 1.0f); }

// The clamp must come first, since casting a float outside the range of short is undefined.
short ToSample(float value) { return static_cast<short>(std::nearbyint(ClampToUnit(value) * kFullScale)); }

// Each set of channel values has its own object, made on first use. It is never deleted, so
// references to it stay valid even while other statics are destroyed at exit.
template <int red, int green, int blue>
const Color& SRgbColor()
{
    static const Color& color = *new Color(ColorSpace::sRGBColorSpace(), red, green, blue);
    return color;
}

}  // namespace

Color::Color(const ColorSpace& colorSpace, float red, float green, float blue)
    : colorSpace_(&colorSpace), rgb_{red, green, blue}
{
}

Color::Color(const Color& other) = default;
Color& Color::operator=(const Color& other) = default;
Color::~Color() = default;

Ref<const ColorSpace> Color::GetColorSpace() const { return colorSpace_; }

void Color::GetRGB(float& red, float& green, float& blue) const
{
    red = Red();
    green = Green();
    blue = Blue();
}

bool Color::Convert(const ColorSpace& target)
{
    const auto from = colorSpace_->GetVYKColorManagementProfile();
    const auto to = target.GetVYKColorManagementProfile();
    // With equal profiles the channels need no change, and the color keeps the color space object
    // it had.
    if (from && to && from->IsSameAs(*to)) return true;
    const auto transform = ICCTransformCache::GetTransform(
        {from, kSampleType16s, kSampleLayoutRGB_Planar}, {to, kSampleType16s, kSampleLayoutRGB_Planar},
        RenderingIntent::Perceptual, VYKColorManagementTransform::CompensateBlackPoint::No);
    // Without a transform the color stays in its old space and the result is still true. A caller
    // that must know the space has to ask GetColorSpace.
    if (!transform)
    {
        LogDebugFmt("{}::{}: Cannot setup color profile transform, fall back and do nothing", VYK_FUNCTION,
                    __LINE__);
        return true;
    }
    // The transform works on a copy, so rgb_ is untouched if it fails. Channels outside 0..1 are
    // clamped on the way, and all are rounded to 16-bit steps.
    std::array<short, 3> samples;
    std::ranges::transform(rgb_, samples.begin(), ToSample);
    if (!transform->DoTransform(samples[0], samples[1], samples[2])) return false;
    std::ranges::transform(samples, rgb_.begin(), [](short sample) { return sample * (1 / kFullScale); });
    colorSpace_ = Ref<const ColorSpace>(&target);
    return true;
}

// Hue is found in sixths of a turn from the largest channel and the difference of the other two.
// For (1, 0.5, 0) the range is 1, so lightness is 0.5, saturation 1 and hue 0.5 / 6, about 0.083.
void Color::RGBToHSL(float red, float green, float blue, float& hue, float& saturation, float& lightness)
{
    const float r = ClampToUnit(red), g = ClampToUnit(green), b = ClampToUnit(blue);
    const float max = std::max({r, g, b});
    const float min = std::min({r, g, b});
    const float range = max - min;
    lightness = (max + min) * 0.5f;
    hue = saturation = 0;
    // A gray has no hue, and going on would divide by a range at or near 0.
    if (range < 1e-6f) return;
    // The divisor is the largest range possible at this lightness. With max 0.9 and min 0.7 it is
    // 0.4, so the saturation is 0.5.
    saturation = range / (max + min <= 1 ? max + min : 2 - max - min);
    // The 6 keeps hues between magenta and red from being negative: (1, 0, 0.5) gives -0.5 + 6 =
    // 5.5 sixths.
    if (r == max)
        hue = (g - b) / range + (b > g ? 6 : 0);
    else if (g == max)
        hue = (b - r) / range + 2;
    else
        hue = (r - g) / range + 4;
    hue /= 6;
}

std::array<float, 3> Color::RGBToHSL(const std::array<float, 3>& rgb)
{
    std::array<float, 3> hsl;
    RGBToHSL(rgb[0], rgb[1], rgb[2], hsl[0], hsl[1], hsl[2]);
    return hsl;
}

void Color::HSLToRGB(float hue, float saturation, float lightness, float& red, float& green, float& blue)
{
    const std::array<float, 3> rgb = HSLToRGB({hue, saturation, lightness});
    red = rgb[0];
    green = rgb[1];
    blue = rgb[2];
}

std::array<float, 3> Color::HSLToRGB(const std::array<float, 3>& hsl)
{
    const float l = ClampToUnit(hsl[2]);
    const float s = ClampToUnit(hsl[1]);
    if (s == 0) return {l, l, l};

    // The inverse of the saturation formula: high and low are the largest and smallest channel,
    // with lightness halfway between. Lightness 0.5 and saturation 1 give 1 and 0.
    const float high = l <= 0.5f ? l * s + l : s + l - l * s;
    const float low = 2 * l - high;
    float sector = ClampToUnit(hsl[0]) * 6;
    // Hue 1 is the same red as hue 0. Left at 6, it would reach the default case and give magenta.
    if (sector >= 6) sector -= 6;
    const float rising = (sector - std::floor(sector)) * (high - low) + low;
    // In each sector one channel is high, one low, and the third climbs or drops between them.
    // Half a sector into case 0, with high 1 and low 0, the result is (1, 0.5, 0).
    const float falling = low + high - rising;
    switch (static_cast<int>(sector))
    {
        case 0: return {high, rising, low};
        case 1: return {falling, high, low};
        case 2: return {low, high, rising};
        case 3: return {low, falling, high};
        case 4: return {rising, low, high};
        default: return {high, low, falling};
    }
}

const Color& Color::sRGB_Black() { return SRgbColor<0, 0, 0>(); }
const Color& Color::sRGB_White() { return SRgbColor<1, 1, 1>(); }
const Color& Color::sRGB_Red() { return SRgbColor<1, 0, 0>(); }
const Color& Color::sRGB_Green() { return SRgbColor<0, 1, 0>(); }
const Color& Color::sRGB_Blue() { return SRgbColor<0, 0, 1>(); }
const Color& Color::sRGB_Cyan() { return SRgbColor<0, 1, 1>(); }

std::ostream& operator<<(std::ostream& stream, const Color& color)
{
    stream << "rgb=(";
    // The comma after the last channel separates it from the description of the color space.
    for (const float channel : color.rgb_)
        stream << channel << ',';
    return stream << color.colorSpace_->GetDescription() << ')';
}

ColorCMYK::ColorCMYK(const ColorSpace& colorSpace, float cyan, float magenta, float yellow, float black)
    : colorSpace_(&colorSpace), cmyk_{cyan, magenta, yellow, black}
{
}

ColorCMYK::ColorCMYK(const ColorCMYK& other) = default;
ColorCMYK& ColorCMYK::operator=(const ColorCMYK& other) = default;
ColorCMYK::~ColorCMYK() = default;

Ref<const ColorSpace> ColorCMYK::GetColorSpace() const { return colorSpace_; }

void ColorCMYK::GetCMYK(float& cyan, float& magenta, float& yellow, float& black) const
{
    cyan = Cyan();
    magenta = Magenta();
    yellow = Yellow();
    black = Black();
}

std::ostream& operator<<(std::ostream& stream, const ColorCMYK& color)
{
    stream << "cmyk=(";
    for (const float channel : color.cmyk_)
        stream << channel << ',';
    return stream << color.colorSpace_->GetDescription() << ')';
}

}  // namespace Vyk
