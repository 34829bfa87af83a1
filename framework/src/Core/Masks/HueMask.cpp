/*
 * Weights mask pixels by the hue of an estimate image, so that a slice of the colour circle is
 * selected with soft edges. The factories read the dictionary and fetch the image; the mask then
 * mixes the samples at each position, turns them into hue and chroma and compares the hue with
 * four thresholds. A slice across 0 degrees is unrolled once in the constructor, and ComputeWeight
 * shifts it back for low hues. The picker returns the hue itself as the weight.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Masks/ConvertedImageData.h>
#include <Vyk/Core/Masks/HueMask.h>

#include "Core/Masks/EstimateInput.h"
#include "Core/Masks/EstimateInterpolation.h"
#include "Core/Masks/LumaXStrength.h"
#include "Core/Masks/MaskFades.h"
#include "Core/Masks/MaskType.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Foundation/Math/SaturateRound.h"

#include <algorithm>
#include <ostream>

namespace Vyk
{

namespace
{

constexpr float kFullCircle = 360;

/// The same angle from 0 to below 360, for angles that are not much larger.
float NormalizeAngle(float angle)
{
    while (angle >= kFullCircle)
        angle -= kFullCircle;
    while (angle < 0)
        angle += kFullCircle;
    // A tiny negative angle plus 360 can round to exactly 360, which has to count as 0.
    return angle < kFullCircle ? angle : 0;
}

/// How far it is around the circle.
float GetDistance(float to, float from) { return NormalizeAngle(NormalizeAngle(to) - NormalizeAngle(from)); }

// Measures the edges forward from the start of the slice, so crossing 0 needs no special case. For
// 350, 10, 30, 50 the length is 60 and the plateau runs from 20 to 40: valid. For 10, 50, 30, 60
// the fade in ends at 40, after the plateau end at 20: invalid.
bool IsValidSlice(const HueMask::HueSlice& slice)
{
    const auto& [inStart, inEnd, outStart, outEnd] = slice;
    const float length = GetDistance(outEnd, inStart);
    const float plateauEnd = GetDistance(outStart, inStart);
    // Start and end coincide. One hard edge is enough then, while two soft fades still have to
    // pass the order check at the end.
    if (length == 0)
    {
        if (GetDistance(outStart, outEnd) == 0 || GetDistance(inStart, inEnd) == 0) return true;
    }
    else if (GetDistance(outEnd, inEnd) > length || plateauEnd > length)
    {
        return false;
    }
    return GetDistance(inEnd, inStart) <= plateauEnd;
}

// Equal start and end mean the whole circle, which also passes 0, unless all four values are the
// same and select a single hue.
bool CrossesZero(const HueMask::HueSlice& slice)
{
    const auto& [inStart, inEnd, outStart, outEnd] = slice;
    return inStart > outEnd || (inStart == outEnd && !(inEnd == inStart && outStart == inStart));
}

// Adds 360 to the values past 0, so that all four rise again: 350, 10, 30, 50 becomes 350, 370,
// 390, 410.
HueMask::HueSlice ContinueBeyondZero(HueMask::HueSlice slice)
{
    // Around the whole circle, a hard start has the hue of the end.
    if (slice.fadeOutEnd >= slice.fadeInEnd && slice.fadeInEnd != slice.fadeInStart)
        slice.fadeInEnd += kFullCircle;
    if (slice.fadeOutEnd >= slice.fadeOutStart) slice.fadeOutStart += kFullCircle;
    slice.fadeOutEnd += kFullCircle;
    return slice;
}

/// In degrees and from 0 to 1. Gray has the hue 0.
std::array<float, 2> ComputeHueAndChroma(const std::array<float, 3>& mixedColor)
{
    // Mixing beyond the edge of the image can leave the range of the samples.
    const float i = SaturateRound_T<std::int16_t>(mixedColor[0]);
    const float qb = SaturateRound_T<std::int16_t>(mixedColor[1]);
    const float qr = SaturateRound_T<std::int16_t>(mixedColor[2]);
    constexpr float kScale = 1.0f / 32767;
    // The green for which the mean of the three unscaled colours is i, when red lies 2 * qr + 1
    // and blue 2 * qb + 1 above it.
    const float plainGreen = (3 * i - 2 * (qb + qr) - 2) / 3;
    const float red = (2 * qr + plainGreen + 1) * kScale;
    const float blue = (2 * qb + plainGreen + 1) * kScale;
    const float green = plainGreen * kScale;

    const float highest = std::max({red, green, blue});
    const float chroma = highest - std::min({red, green, blue});
    if (chroma == 0) return {0, 0};
    // In sixths of the circle, counted from red. Red 0.5, green 0.3 and blue 0.1 give 0.2 / 0.4 =
    // 0.5, so 30 degrees; with green and blue swapped it is -30, which becomes 330.
    const float sector = highest == red     ? (green - blue) / chroma
                         : highest == green ? (blue - red) / chroma + 2
                                            : (red - green) / chroma + 4;
    return {NormalizeAngle(sector * 60), chroma};
}

}  // namespace

// The end -1 is below every hue, so ComputeWeight never shifts a slice that does not cross 0.
HueMask::HueMask(const HueSlice& slice, std::shared_ptr<const VYKImage> image, const Size& size)
    : slice_(CrossesZero(slice) ? ContinueBeyondZero(slice) : slice),
      crossedEnd_(CrossesZero(slice) ? slice.fadeOutEnd : -1),
      estimate_(std::move(image), size),
      size_(size)
{
}

// For the slice 350, 10, 30, 50, the hue 5 is not above the crossed end 50, so the thresholds move
// down to -10, 10, 30, 50 and give 15 / 20 = 0.75. The hue 355 stays unshifted and gets 5 / 20 =
// 0.25. The chroma factor scales both.
[[gnu::flatten]] float HueMask::ComputeWeight(const Point2D_T<int>& position) const
{
    const auto [hue, chroma] = ComputeInterpolatedHueAndChromaAtPos(estimate_.GetPosition(position));
    // Around the whole circle, the last hue is also the first, which a hard start selects.
    const float turn = crossedEnd_ >= hue && slice_.fadeInEnd != hue ? kFullCircle : 0;
    const float inStart = slice_.fadeInStart - turn;
    const float inEnd = slice_.fadeInEnd - turn;
    const float outStart = slice_.fadeOutStart - turn;
    const float outEnd = slice_.fadeOutEnd - turn;

    const float factor = ComputeRegularizedFactor(chroma);
    if ((inStart == hue && inEnd == hue) || (outStart == hue && outEnd == hue) ||
        (inEnd <= hue && hue <= outStart))
        return factor;
    // The strict comparison in each range keeps out fades of length 0, so neither division is by
    // 0.
    if (inStart <= hue && hue < inEnd) return (hue - inStart) / (inEnd - inStart) * factor;
    if (outStart < hue && hue <= outEnd) return (outEnd - hue) / (outEnd - outStart) * factor;
    return 0;
}

float HueMask::ComputeLumaXStrength(const Point2D_T<int>& position) const
{
    return DeriveLumaXStrength(ComputeWeight(position), GetReferenceLuminance());
}

// Samples are mixed before the hue is taken, because averaging hues fails around 0: 350 and 10
// would give 180.
std::array<float, 2> HueMask::ComputeInterpolatedHueAndChromaAtPos(const Point2D_T<float>& position) const
{
    return ComputeHueAndChroma(InterpolateEstimate<3>(*estimate_.GetImage(), position));
}

std::ostream& operator<<(std::ostream& stream, const HueMask::HueSlice& slice)
{
    return stream << "HSLHueSlice(" << slice.fadeInStart << ", " << slice.fadeInEnd << ", "
                  << slice.fadeOutStart << ", " << slice.fadeOutEnd << ')';
}

HueMaskPicker::HueMaskPicker(std::shared_ptr<const VYKImage> image, const Size& size)
    : estimate_(std::move(image), size), size_(size)
{
}

// The hue 90 gives 0.25. Chroma plays no part here, unlike in HueMask.
float HueMaskPicker::ComputeWeight(const Point2D_T<int>& position) const
{
    return ComputeInterpolatedHueAtPos(estimate_.GetPosition(position)) / kFullCircle;
}

float HueMaskPicker::ComputeInterpolatedHueAtPos(const Point2D_T<float>& position) const
{
    return ComputeHueAndChroma(estimate_.InterpolateColor(position))[0];
}

// Lowers the weight near gray, where tiny differences decide the hue. Chroma 1 gives 1, 0.1 about
// 0.96 and 1 / 21 gives 0.5. For 0, t is infinite and the result 0.
float ComputeRegularizedFactor(float chroma)
{
    const float t = (1 - chroma) / (20 * chroma);
    return 1 / (t * t * t * t + 1);
}

// Leaves the slice alone when a value cannot be read, but has already overwritten it when the four
// values do not fit together.
bool ExtractHueMaskFromDictionnary(const Dictionary& dictionary, HueMask::HueSlice& slice)
{
    HueMask::HueSlice read;
    if (!ReadFades(dictionary, 360, "Vyk::ExtractHueMaskFromDictionnary",
                   {&read.fadeInStart, &read.fadeInEnd, &read.fadeOutStart, &read.fadeOutEnd}))
        return false;
    slice = read;
    return IsValidSlice(slice) || FailFmt("{}: Hue slice {} is invalid.", VYK_FUNCTION, slice);
}

bool FormatHueMaskToDictionnary(float fadeInStart, float fadeInEnd, float fadeOutStart, float fadeOutEnd,
                                Dictionary& dictionary)
{
    WriteFades({fadeInStart, fadeInEnd, fadeOutStart, fadeOutEnd}, HueMask::GetTypeName(), dictionary);
    return true;
}

std::string HueMaskSerializationHelpString() { return DescribeFades(360, " ") + "\n"; }

std::shared_ptr<MaskInterface> MaskHueFactory::Create(const Dictionary& dictionary, const Size& size,
                                                      unsigned int) const
{
    if (!IsMaskOfType(dictionary, GetTypeName())) return nullptr;
    HueMask::HueSlice slice;
    if (!ExtractHueMaskFromDictionnary(dictionary, slice))
        return FailFmt<nullptr>("{} failed to extract Hue range list", VYK_FUNCTION);
    const auto data = ReadEstimate(dictionary, {"Vyk::MaskHueFactory::Create", "IQbQr"});
    return data ? std::make_shared<HueMask>(slice, data->image, size) : nullptr;
}

std::string MaskHueFactory::GetTypeName() const { return HueMask::GetTypeName(); }

std::string MaskHueFactory::GetSerializationHelpString() const
{
    return "{ Type = \"" + GetTypeName() + "\", \n\t" + DescribeFades(360, "\n\t") + " }\n";
}

std::shared_ptr<MaskInterface> MaskHuePickerFactory::Create(const Dictionary& dictionary, const Size& size,
                                                            unsigned int) const
{
    if (!IsMaskOfType(dictionary, GetTypeName())) return nullptr;
    const auto data = ReadEstimate(dictionary, {"Vyk::MaskHuePickerFactory::Create", "IQbQr", true});
    return data ? std::make_shared<HueMaskPicker>(data->image, size) : nullptr;
}

std::string MaskHuePickerFactory::GetTypeName() const { return HueMaskPicker::GetTypeName(); }

std::string MaskHuePickerFactory::GetSerializationHelpString() const
{
    return "{ Type = " + GetTypeName() + ". For internal use only. See the use of HueMapActive. }";
}

}  // namespace Vyk
