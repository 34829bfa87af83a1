/*
 * Corrects RGB colours through a table that gives a hue shift, a saturation scale and a value
 * scale for each cell of hue, saturation and value. A table comes from a camera profile, from
 * plain numbers, from the tags of a file or from mixing two other tables, and it keeps the
 * encoding of its value axis beside it. Execute turns a colour into HSV, looks up the blended
 * delta, applies it and turns the result back. The factories answer bad input with null, while
 * Execute throws on NaN.
 */
#include <Vyk/Metadata/DNG/DngHsvLut.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Platform/DngCameraProfile.h>

#include "Foundation/Errors/ExceptionBarrier.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/Exif/TagValues.h"
#include "Platform/Dng/DngError.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <stdexcept>

namespace Vyk
{

namespace
{

constexpr float kWhite = 32767;
constexpr int kSrgbEncoding = 1;

[[noreturn]] void FailOnUndefinedLevel() { throw dng_exception(dng_error_unknown, "Unexpected NaN or Inf"); }

/// The hue goes from 0 to 6, the others from 0 to 1.
struct Hsv
{
    float hue = 0;
    float saturation = 0;
    float value = 0;
};

// The largest channel picks the sector of the hue, and the other two give the place within it. For
// (0.5, 0, 0.25) the range is 0.5 and red leads, so the hue is -0.5 + 6 = 5.5, with saturation 1
// and value 0.5.
Hsv ToHsv(float r, float g, float b)
{
    Hsv hsv{.value = std::max({r, g, b})};
    const float range = hsv.value - std::min({r, g, b});
    // Greys and black leave here with hue and saturation 0, which also keeps the divisions below
    // from dividing by zero.
    if (range <= 0) return hsv;
    hsv.saturation = range / hsv.value;
    if (r == hsv.value)
        hsv.hue = (g - b) / range + (g < b ? 6 : 0);
    else if (g == hsv.value)
        hsv.hue = 2 + (b - r) / range;
    else
        hsv.hue = 4 + (r - g) / range;
    return hsv;
}

std::array<float, 3> ToRgb(const Hsv& hsv)
{
    const float v = hsv.value;
    if (hsv.saturation <= 0) return {v, v, v};
    // Must come before the cast to int below, which is undefined for NaN.
    if (!std::isfinite(hsv.hue)) FailOnUndefinedLevel();
    // A shift can push the hue below 0 or past 6. The inner fmod and the 6 make it positive, the
    // outer one brings it under 6 again: -0.5 becomes 5.5 and 6.5 becomes 0.5.
    const float hue = std::fmod(std::fmod(hsv.hue, 6.0F) + 6, 6.0F);
    const float fraction = hue - std::floor(hue);
    // p is the lowest channel, q falls and t rises across a sector. Hue 5.5, saturation 1 and
    // value 0.5 give p = 0 and q = 0.25, hence (0.5, 0, 0.25) in the last case.
    const float p = v * (1 - hsv.saturation);
    const float q = v * (1 - fraction * hsv.saturation);
    const float t = v * (1 - (1 - fraction) * hsv.saturation);
    switch (static_cast<int>(hue))
    {
        case 0: return {v, t, p};
        case 1: return {q, v, p};
        case 2: return {p, v, t};
        case 3: return {p, q, v};
        case 4: return {t, p, v};
        default: return {v, p, q};
    }
}

float EncodeSrgb(float v) { return v <= 0.0031308F ? 12.92F * v : 1.055F * std::pow(v, 1 / 2.4F) - 0.055F; }

// The limit is 12.92 * 0.0031308, so both functions change from the straight part to the curve at
// the same point and undo each other.
float DecodeSrgb(float v) { return v <= 0.040449936F ? v / 12.92F : std::pow((v + 0.055F) / 1.055F, 2.4F); }

DNGHSVDelta Mix(const DNGHSVDelta& first, const DNGHSVDelta& second, float shareOfSecond)
{
    const float share = 1 - shareOfSecond;
    return {share * first.fHueShift + shareOfSecond * second.fHueShift,
            share * first.fSatScale + shareOfSecond * second.fSatScale,
            share * first.fValScale + shareOfSecond * second.fValScale};
}

/// Two neighbours on an axis of a table, and how near a colour is to the second.
struct Position
{
    // The first index stops one short of the last, so the top of an axis is the last entry with a
    // full share: coordinate 2 of 3 divisions gives entries 1 and 2 with share 1. An axis with one
    // division uses entry 0 twice. The members must stay in this order, as the later two are
    // computed from first.
    Position(float coordinate, int divisions)
        : first(std::clamp(static_cast<int>(coordinate), 0, std::max(divisions - 2, 0))),
          second(std::min(first + 1, divisions - 1)),
          share(coordinate - static_cast<float>(first))
    {
    }

    int first;
    int second;
    float share;
};

}  // namespace

std::unique_ptr<DNGHSV3DLut> DNGHSV3DLut::Create(const dng_camera_profile& profile, DngTag tag)
{
    // An invalid map in the profile, like a tag that names no table, gives null without a log
    // entry.
    const auto create = [](const dng_hue_sat_map& map, std::uint32_t encoding) {
        return std::unique_ptr<DNGHSV3DLut>(map.IsValid() ? new DNGHSV3DLut(map, static_cast<int>(encoding))
                                                          : nullptr);
    };
    switch (tag)
    {
        case DngTag::ProfileHueSatMapData1:
            return create(profile.illuminants[0].hueSatDeltas, profile.hueSatMapEncoding);
        case DngTag::ProfileHueSatMapData2:
            return create(profile.illuminants[1].hueSatDeltas, profile.hueSatMapEncoding);
        case DngTag::ProfileLookTableData: return create(profile.lookTable, profile.lookTableEncoding);
        default: return nullptr;
    }
}

std::unique_ptr<DNGHSV3DLut> DNGHSV3DLut::Create(int hueDivisions, int satDivisions, int valDivisions,
                                                 const std::vector<float>& data, int encoding)
{
    constexpr const char* kFunction = "Vyk::DNGHSV3DLut::Create";
    if (hueDivisions < 1 || satDivisions < 2 || valDivisions < 0)
        return FailFmt<nullptr>(
            "{}: Too small lut dimensions [hueDivisions x satDivisions x valDivisions] = [{} x {} x {}]",
            kFunction, hueDivisions, satDivisions, valDivisions);
    // Zero value divisions mean a table without a value axis, which is stored as a single layer.
    // 90 x 30 x 0 thus needs 2700 entries, or 8100 floats.
    valDivisions = std::max(valDivisions, 1);
    try
    {
        const dng_hue_sat_map map(static_cast<std::uint32_t>(hueDivisions),
                                  static_cast<std::uint32_t>(satDivisions),
                                  static_cast<std::uint32_t>(valDivisions), data);
        return std::unique_ptr<DNGHSV3DLut>(new DNGHSV3DLut(map, encoding));
    }
    catch (const std::invalid_argument&)
    {
        return FailFmt<nullptr>(
            "{}: Size of the data buffer {} is not matching to the lut dimensions [hueDivisions x "
            "satDivisions x valDivisions] = [{} x {} x {}]",
            kFunction, data.size() / 3, hueDivisions, satDivisions, valDivisions);
    }
}

std::unique_ptr<DNGHSV3DLut> DNGHSV3DLut::Interpolate(const DNGHSV3DLut& first, const DNGHSV3DLut& second,
                                                      double weightOfFirst)
{
    // Different encodings place the value divisions at different brightnesses, so the entries of
    // the two tables don't correspond.
    if (first.encoding_ != second.encoding_) return nullptr;
    try
    {
        const auto map = dng_hue_sat_map::Interpolate(first.map_, second.map_, weightOfFirst);
        return std::unique_ptr<DNGHSV3DLut>(new DNGHSV3DLut(map, first.encoding_));
    }
    catch (const std::exception&)
    {
        return FailFmt<nullptr>("{} exception raised while calling 'dng_hue_sat_map::Interpolate'",
                                "Vyk::DNGHSV3DLut::Interpolate");
    }
}

// Blends the eight cells around the colour, first along hue, then value, then saturation. It
// expects the hue from 0 to 6 and the others from 0 to 1, with the value already in the table's
// encoding.
DNGHSVDelta DNGHSV3DLut::Interpolate(float hue, float saturation, float value) const
{
    const auto hueDivisions = static_cast<int>(map_.HueDivisions());
    const auto satDivisions = static_cast<int>(map_.SatDivisions());
    const auto valDivisions = static_cast<int>(map_.ValDivisions());

    // The hues go round.
    const float hueScale = hueDivisions < 2 ? 0 : static_cast<float>(hueDivisions) / 6;
    // With 12 divisions hue 5.75 falls at 11.5, halfway between entries 11 and 0. Rounding in
    // ToHsv can yield exactly 6; the limit then keeps entry 11 and the share becomes 1, which is
    // entry 0 as it should be.
    const int hue0 = std::min(static_cast<int>(hue * hueScale), hueDivisions - 1);
    const int hue1 = (hue0 + 1) % hueDivisions;
    const float hueShare = hue * hueScale - static_cast<float>(hue0);
    const Position sat(saturation * static_cast<float>(satDivisions - 1), satDivisions);
    const Position val(value * static_cast<float>(valDivisions - 1), valDivisions);

    const std::vector<DNGHSVDelta>& deltas = map_.GetDeltas();
    const auto mixHues = [&](int satIndex, int valIndex) {
        const auto get = [&](int hueIndex) -> const DNGHSVDelta& {
            // Saturation runs fastest, then hue, then value: with 90 hues and 30 saturations,
            // value 1, hue 2 and saturation 3 are at (90 + 2) * 30 + 3 = 2763.
            return deltas[(std::size_t(valIndex) * hueDivisions + hueIndex) * satDivisions + satIndex];
        };
        return Mix(get(hue0), get(hue1), hueShare);
    };
    const auto mixValues = [&](int satIndex) {
        const DNGHSVDelta first = mixHues(satIndex, val.first);
        return valDivisions < 2 ? first : Mix(first, mixHues(satIndex, val.second), val.share);
    };
    return Mix(mixValues(sat.first), mixValues(sat.second), sat.share);
}

void DNGHSV3DLut::Execute(const float* input, float* output) const
{
    const auto normalize = [](float level) {
        // NaN has to be caught here, since it would pass the clamp and reach the casts to table
        // indices. Infinite levels just end up at 0 or 1.
        if (std::isnan(level)) FailOnUndefinedLevel();
        return std::clamp(level / kWhite, 0.0F, 1.0F);
    };
    Hsv hsv = ToHsv(normalize(input[0]), normalize(input[1]), normalize(input[2]));
    // The encoding only tells how the table divides the values, so without divisions it has no meaning.
    const bool isEncoded = encoding_ == kSrgbEncoding && map_.ValDivisions() >= 2;
    if (isEncoded) hsv.value = EncodeSrgb(hsv.value);

    const DNGHSVDelta delta = Interpolate(hsv.hue, hsv.saturation, hsv.value);
    // The table holds degrees, and 60 of them make one unit of hue. The sum may leave the range,
    // as ToRgb wraps it.
    hsv.hue += delta.fHueShift / 60;
    hsv.saturation = std::min(hsv.saturation * delta.fSatScale, 1.0F);
    hsv.value = std::clamp(hsv.value * delta.fValScale, 0.0F, 1.0F);
    // The value scale applies to the encoded value, so decoding has to wait until after it.
    if (isEncoded) hsv.value = DecodeSrgb(hsv.value);

    const std::array<float, 3> rgb = ToRgb(hsv);
    // The input has been read completely by now, so both pointers may name the same three floats.
    std::ranges::transform(rgb, output, [](float level) { return level * kWhite; });
}

// Moves each entry towards no change, which is shift 0 and scales 1. Amount 1 keeps the table and
// 0 makes it neutral; at 0.5 a scale of 1.2 becomes 0.6 + 0.5 = 1.1. The table changes in place,
// so entries handled before an exception stay blended.
bool DNGHSV3DLut::BlendWithIdentity(float amount)
{
    const auto blend = [&] {
        for (std::uint32_t val = 0; val < map_.ValDivisions(); ++val)
            for (std::uint32_t hue = 0; hue < map_.HueDivisions(); ++hue)
                for (std::uint32_t sat = 0; sat < map_.SatDivisions(); ++sat)
                {
                    const DNGHSVDelta delta = map_.GetDelta(hue, sat, val);
                    map_.SetDelta(hue, sat, val,
                                  {delta.fHueShift * amount, delta.fSatScale * amount + 1 - amount,
                                   delta.fValScale * amount + 1 - amount});
                }
    };
    return CallAndLogExceptions("Vyk::DNGHSV3DLut::BlendWithIdentity", blend).has_value();
}

std::optional<DNGHSVDelta> DNGHSV3DLut::GetDelta(int hue, int sat, int val) const
{
    try
    {
        // A negative index turns into a huge unsigned one and so fails the same range check.
        return map_.GetDelta(static_cast<std::uint32_t>(hue), static_cast<std::uint32_t>(sat),
                             static_cast<std::uint32_t>(val));
    }
    catch (const std::out_of_range&)
    {
        return FailFmt<std::nullopt>("{} exception raised while calling 'dng_hue_sat_map::GetDelta'",
                                     VYK_FUNCTION);
    }
}

void DNGHSV3DLut::GetDivisions(int& hueDivisions, int& satDivisions, int& valDivisions) const
{
    hueDivisions = static_cast<int>(map_.HueDivisions());
    satDivisions = static_cast<int>(map_.SatDivisions());
    valDivisions = static_cast<int>(map_.ValDivisions());
}

std::unique_ptr<DNGHSV3DLut> GetDNGHSV3LUT(const DngPropertyID& dng, DngTag dataTag, DngTag dimensionsTag,
                                           DngTag encodingTag)
{
    const auto data = ReadTagValues<float>(dng.GetExif(), dng.Get(dataTag));
    if (data.empty())
        return FailFmt<nullptr>("{}: Failed when extracting the tag {}", VYK_FUNCTION, ToTagID(dataTag));
    std::array<int, 3> divisions;
    if (!dng.GetExif().GetTagValueAs(dng.Get(dimensionsTag), divisions))
        return FailFmt<nullptr>("{}: cannot value the tag {}", VYK_FUNCTION, ToTagID(dimensionsTag));
    // A missing encoding tag counts as 0, which leaves the values unencoded in Execute.
    const int encoding = dng.GetExif().GetTagValueIfPresent<int>(dng.Get(encodingTag)).value_or(0);
    return DNGHSV3DLut::Create(divisions[0], divisions[1], divisions[2], data, encoding);
}

}  // namespace Vyk
