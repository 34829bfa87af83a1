#include "Cameras/Bodies/CoefficientRules.h"

#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/DNG/DngRenderingTags.h>

#include "Cameras/IsoSpeed.h"
#include "Foundation/Log/FrameworkLog.h"

#include <algorithm>
#include <cmath>

namespace
{

float GetFactor(const VYKExif& exif, std::span<const IsoStep> steps, float above)
{
    return *IsoSteps(steps, above, 1).At(ReadIsoSpeed(exif));
}

/// The lenses have the numbers 0 and 2. Empty, with a logged error, for another one.
std::optional<int> ReadMavic3Lens(const VYKExif& exif, const char* caller)
{
    const auto lens = exif.GetTagValueIfPresent<unsigned char>(Vyk::kPrivateDirectory + 66);
    if (lens == 0 || lens == 2) return *lens;
    if (lens)
        Vyk::LogErrorFmt("{}: the lens id {} is incorrect.", caller, static_cast<int>(*lens));
    else
        Vyk::LogErrorFmt("{}: Failed to detect the lens used.", caller);
    return std::nullopt;
}

float GetMavic3Factor(const VYKExif& exif, float)
{
    static constexpr IsoStep kSteps[] = {{3199, 1}, {6399, 2}};
    return ReadMavic3Lens(exif, "CameraBodyDJIMavic3::GetMapCoeffScales") == 0 ? GetFactor(exif, kSteps, 4)
                                                                               : 1;
}

float GetMavic3EFactor(const VYKExif& exif, float)
{
    static constexpr IsoStep kSteps[] = {{1599, 1}, {3199, 1.2F}, {6399, 2.5F}};
    return ReadMavic3Lens(exif, "CameraBodyDJIMavic3E::GetMapCoeffScales") ? GetFactor(exif, kSteps, 4.4F)
                                                                           : 1;
}

/// Images of 12 megapixels need none.
float GetMavicAir2Factor(const VYKExif& exif, float)
{
    static constexpr IsoStep kSteps[] = {{3199, 1}};
    const auto width = exif.GetTagValueIfPresent<int>(Vyk::kPrivateDirectory + 63);
    const auto height = exif.GetTagValueIfPresent<int>(Vyk::kPrivateDirectory + 64);
    const bool isLarge = width && height && !(width == 4000 && height == 3000);
    return isLarge ? GetFactor(exif, kSteps, 2) : 1;
}

/// The camera exposes less to keep highlights.
float ApplyFujiDynamicRange(const VYKExif& exif, float coefficient)
{
    const auto percent = exif.GetTagValueIfPresent<std::uint16_t>(Vyk::kPrivateDirectory + 26);
    return percent >= 100 && percent <= 400 ? coefficient * *percent / 100 : coefficient;
}

/// The camera records how sensitive its sensor is; without a gain, that is the reference.
float GetOlympusFactor(const VYKExif& exif, float coefficient, float reference, const char* caller)
{
    constexpr VYKPropertyID kSensorCalibration = Vyk::kMakerNoteDirectory + 8256 + 2053;
    std::array<short, 2> calibration{};
    if (!exif.GetTagValueAs(kSensorCalibration, calibration))
        Vyk::LogWarningFmt("{}:{} : Cannot find tag {}, ISO value is used instead", caller, __LINE__,
                           kSensorCalibration.ToString());
    else if (const auto middle = static_cast<float>(calibration[1]); middle >= reference)
        return reference / middle;
    else
        Vyk::LogWarningFmt("{}:{} : Sensor calibration midpoint = {} is invalid, ISO value is used instead",
                           caller, __LINE__, middle);
    return coefficient;
}

float GetLumia1520Factor(const VYKExif& exif, float)
{
    const auto iso = static_cast<float>(ReadIsoSpeed(exif).value_or(0));
    return iso < 800 ? 1 : iso * 0.00046875F + 0.625F;
}

float GetRecordedGain(const VYKExif& exif, float coefficient)
{
    const auto gain = exif.GetTagValueIfPresent<Vyk::Rational_T<unsigned int>>(Vyk::kPrivateDirectory + 61);
    return gain && !gain->IsZero() ? gain->ToFloat() : coefficient;
}

float GetBaselineGain(const VYKExif& exif)
{
    float exposure = 0;
    Vyk::GetDNGBaselineExposure(Vyk::DngPropertyID(exif), exposure);
    return std::exp2(exposure);
}

float GetIPhoneSEFactor(const VYKExif& exif, float)
{
    return 0.65F * static_cast<float>(std::max(ReadIsoSpeed(exif).value_or(0), 200U)) / 200;
}

}  // namespace

CoefficientRule GetCoefficientRule(BodyType body)
{
    switch (body)
    {
        case AppleIPhoneSE: return &GetIPhoneSEFactor;
        case AppleIPhone7:
        case AppleIPhone7Plus:
            return [](const VYKExif& exif, float) { return 1.69F * GetBaselineGain(exif); };
        case AppleIPhone8:
        case AppleIPhone8Plus:
        case AppleIPhoneX:
        case AppleIPhone11:
        case AppleIPhone11Pro:
        case AppleIPhone11ProMax:
            return [](const VYKExif& exif, float) { return 1.35F * GetBaselineGain(exif); };
        case DJIMavic3: return &GetMavic3Factor;
        case DJIMavic3E: return &GetMavic3EFactor;
        case DJIMavicAir2: return &GetMavicAir2Factor;
        case OlympusEM1X:
        case OlympusEM1MkIII:
        case OlympusEM5MkIII:
        case OlympusEM10MkIV:
        case OMSystemOM5:
            return [](const VYKExif& exif, float coefficient) {
                return GetOlympusFactor(exif, coefficient, 290,
                                        "CameraBodyCalibratedOlympus::GetCoeffScales");
            };
        case OlympusEP7:
            return [](const VYKExif& exif, float coefficient) {
                return GetOlympusFactor(exif, coefficient, 206, "CameraBodyOlympusEP7::GetCoeffScales");
            };
        case NokiaLumia1520: return &GetLumia1520Factor;
        case Ravlen: return &GetRecordedGain;
        case FujiX100:
        case FujiXA5:
        case FujiXA7:
        case FujiXT100:
        case FujiXT200: return nullptr;
        default: return IsBodyOfMaker(body, MakerType::Fuji) ? &ApplyFujiDynamicRange : nullptr;
    }
}
