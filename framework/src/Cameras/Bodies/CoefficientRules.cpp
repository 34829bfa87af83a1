/*
 * Chooses the function that works out a body's gain from the metadata of an image.
 * GetCoefficientRule maps the body type to such a rule, or to null when there is none. The rules
 * share one signature with gain passed by reference: some replace it, while those for Fuji and
 * Olympus can keep or scale the value it already holds, so the caller has to set it first.
 */
#include "Cameras/Bodies/CoefficientRules.h"

#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/DNG/DngRenderingTags.h>

#include "Cameras/Bodies/IsoFactors.h"
#include "Cameras/IsoSpeed.h"
#include "Foundation/Log/FrameworkLog.h"

#include <algorithm>
#include <cmath>

namespace
{

bool LookUp(const VYKExif& exif, std::span<const IsoStep> steps, float above, float& gain)
{
    return IsoSteps(steps, above, Unchanged{}).Get(ReadIsoSpeed(exif), gain);
}

/// The lenses have the numbers 0 and 2. Empty, with a logged error, for another one.
std::optional<int> ReadMavic3Lens(const VYKExif& exif, const char* caller)
{
    const auto lens = exif.GetTagValueIfPresent<unsigned char>(Vyk::kPrivateDirectory + 66);
    // An empty optional equals neither number, so a missing tag goes on to the messages below. As
    // 0 is a valid lens, callers must test whether there is a value, not whether it is 0.
    if (lens == 0 || lens == 2) return *lens;
    if (lens)
        Vyk::LogErrorFmt("{}: the lens id {} is incorrect.", caller, static_cast<int>(*lens));
    else
        Vyk::LogErrorFmt("{}: Failed to detect the lens used.", caller);
    return std::nullopt;
}

bool GetMavic3Factor(const VYKExif& exif, float& gain)
{
    static constexpr IsoStep kSteps[] = {{3199, 1}, {6399, 2}};
    const auto lens = ReadMavic3Lens(exif, "CameraBodyDJIMavic3::GetMapCoeffScales");
    if (!lens) return UseEmptyIsoFactors(gain);
    // Only lens 0 has steps; lens 2 passes an empty list and the single factor 1.
    return lens == 0 ? LookUp(exif, kSteps, 4, gain) : LookUp(exif, {}, 1, gain);
}

bool GetMavic3EFactor(const VYKExif& exif, float& gain)
{
    static constexpr IsoStep kSteps[] = {{1599, 1}, {3199, 1.2F}, {6399, 2.5F}};
    // Both lenses share the table, so the lens is read just to make sure that it is a known one.
    return ReadMavic3Lens(exif, "CameraBodyDJIMavic3E::GetMapCoeffScales") ? LookUp(exif, kSteps, 4.4F, gain)
                                                                           : UseEmptyIsoFactors(gain);
}

/// Images of 12 megapixels need none.
bool GetMavicAir2Factor(const VYKExif& exif, float& gain)
{
    static constexpr IsoStep kSteps[] = {{3199, 1}};
    const auto width = exif.GetTagValueIfPresent<int>(Vyk::kPrivateDirectory + 63);
    const auto height = exif.GetTagValueIfPresent<int>(Vyk::kPrivateDirectory + 64);
    // Any other known size counts as large, even a smaller one such as 4000 x 2250. A missing
    // width or height doesn't.
    const bool isLarge = width && height && !(width == 4000 && height == 3000);
    return isLarge ? LookUp(exif, kSteps, 2, gain) : LookUp(exif, {}, 1, gain);
}

/// The camera exposes less to keep highlights.
bool ApplyFujiDynamicRange(const VYKExif& exif, float& gain)
{
    const auto percent = exif.GetTagValueIfPresent<std::uint16_t>(Vyk::kPrivateDirectory + 26);
    // 200 percent doubles the gain and 400 multiplies it by 4. An empty optional compares as less
    // than 100, so a missing tag changes nothing, and neither does a value out of range.
    if (percent >= 100 && percent <= 400) gain = gain * *percent / 100;
    return gain != 0;
}

/// The camera records how sensitive its sensor is; without a gain, that is the reference.
bool GetOlympusFactor(const VYKExif& exif, float& gain, float reference, const char* caller)
{
    constexpr VYKPropertyID kSensorCalibration = Vyk::kMakerNoteDirectory + 8256 + 2053;
    std::array<short, 2> calibration{};
    // With reference 290, a midpoint of 580 gives 0.5. Requiring the midpoint to reach the
    // reference keeps the factor at 1 or below and rules out a division by 0. In the other cases
    // gain keeps its incoming value, and the result is still true.
    if (!exif.GetTagValueAs(kSensorCalibration, calibration))
        Vyk::LogWarningFmt("{}:{} : Cannot find tag {}, ISO value is used instead", caller, __LINE__,
                           kSensorCalibration.ToString());
    else if (const auto middle = static_cast<float>(calibration[1]); middle >= reference)
        gain = reference / middle;
    else
        Vyk::LogWarningFmt("{}:{} : Sensor calibration midpoint = {} is invalid, ISO value is used instead",
                           caller, __LINE__, middle);
    return true;
}

/// For bodies whose gain needs no table.
template <float (*get)(const VYKExif&)>
bool Compute(const VYKExif& exif, float& gain)
{
    // Replaces the incoming gain instead of scaling it.
    gain = get(exif);
    return true;
}

float GetLumia1520Factor(const VYKExif& exif)
{
    const auto iso = static_cast<float>(ReadIsoSpeed(exif).value_or(0));
    // The line meets the constant without a step: 800 gives 0.375 + 0.625 = 1, and 1600 gives
    // 1.375. An unknown speed counts as 0 and gives 1.
    return iso < 800 ? 1 : iso * 0.00046875F + 0.625F;
}

template <int percent>
float GetBaselineGain(const VYKExif& exif)
{
    // Starting at 0 makes the factor percent / 100 unless the tag supplies an exposure: 169 gives
    // 1.69, and 3.38 with an exposure of 1.
    float exposure = 0;
    Vyk::GetDNGBaselineExposure(Vyk::DngPropertyID(exif), exposure);
    return percent / 100.0F * std::exp2(exposure);
}

float GetIPhoneSEFactor(const VYKExif& exif)
{
    // Speeds below 200, or none at all, count as 200 and give 0.65; 400 gives 1.3.
    return 0.65F * static_cast<float>(std::max(ReadIsoSpeed(exif).value_or(0), 200U)) / 200;
}

}  // namespace

CoefficientRule GetCoefficientRule(BodyType body)
{
    switch (body)
    {
        case AppleIPhoneSE: return &Compute<GetIPhoneSEFactor>;
        case AppleIPhone7:
        case AppleIPhone7Plus: return &Compute<GetBaselineGain<169>>;
        case AppleIPhone8:
        case AppleIPhone8Plus:
        case AppleIPhoneX:
        case AppleIPhone11:
        case AppleIPhone11Pro:
        case AppleIPhone11ProMax: return &Compute<GetBaselineGain<135>>;
        case DJIMavic3: return &GetMavic3Factor;
        case DJIMavic3E: return &GetMavic3EFactor;
        case DJIMavicAir2: return &GetMavicAir2Factor;
        case OlympusEM1X:
        case OlympusEM1MkIII:
        case OlympusEM5MkIII:
        case OlympusEM10MkIV:
        case OMSystemOM5:
            // Captures nothing, so it converts to a plain function pointer, and it fixes the
            // reference level and the name for the log.
            return [](const VYKExif& exif, float& gain) {
                return GetOlympusFactor(exif, gain, 290, "CameraBodyCalibratedOlympus::GetCoeffScales");
            };
        case OlympusEP7:
            return [](const VYKExif& exif, float& gain) {
                return GetOlympusFactor(exif, gain, 206, "CameraBodyOlympusEP7::GetCoeffScales");
            };
        case NokiaLumia1520: return &Compute<GetLumia1520Factor>;
        // These have to be listed: otherwise they would reach the default, which picks a rule by
        // maker.
        case FujiX100:
        case FujiXA5:
        case FujiXA7:
        case FujiXT100:
        case FujiXT200: return nullptr;
        default: return IsBodyOfMaker(body, MakerType::Fuji) ? &ApplyFujiDynamicRange : nullptr;
    }
}
