/*
 * Gives the DNG parameters of a body and turns its white level into a number on a fixed scale of
 * 15 bits. Whether a body has parameters is asked of the database, but the parameters themselves
 * come through the running framework. GetAdobeWhiteLevelFromCalibration uses both, then subtracts
 * the black level and fits the rest into a signed 16-bit number.
 */
#include <Vyk/Cameras/CameraBodyProvider.h>
#include <Vyk/Cameras/Dng/BodyDngParameters.h>
#include <Vyk/Cameras/ICameraBody.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Metadata/DNG/DngImageKind.h>
#include <Vyk/Metadata/Exif/BlackLevels.h>

#include "Cameras/Dng/DngParameterDatabase.h"
#include "Cameras/Dng/WhiteLevel.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/DNG/DngSampleGains.h"
#include "Metadata/MakerNotes/PhoneCameras.h"

#include <cmath>
#include <limits>

namespace Vyk
{

// Needs no framework, so it can be true while GetDNGParamsForBody still returns empty parameters.
bool HasBodyDNGParams(BodyType body) { return BodyTypeHasDNGParams(body); }

TagDNGParams GetDNGParamsForBody(BodyType body)
{
    ScopedFramework* const framework = ScopedFramework::GetInstance();
    if (!framework || body == UnknownOrUndefined || body == UncalibratedDNG) return {};
    const ICameraBody* const camera = framework->GetCameraBodyProvider().GetCameraBody(body);
    return camera ? camera->GetDNGParams(body) : TagDNGParams();
}

std::string GetBodyUniqueName(BodyType body, LensType lens)
{
    // The phone name goes first because it depends on the lens too, which the DNG parameters don't
    // know.
    const std::string name = GetPhoneCameraName(body, lens);
    return name.empty() ? GetDNGParamsForBody(body).UniqueCameraModel : name;
}

std::optional<double> GetWhiteLevelOf15Bits(TagDNGParams parameters, const VYKExif& exif)
{
    constexpr int kPrecision = 15;
    // Where other programs scaled the samples, only the file tells their level.
    if (ReadSampleGains(exif) != Vector3<float>(1, 1, 1))
        parameters.BaseExpCalcType = BaseExpCalcType::kUsingExif;
    // The parameters are a copy, so the switch to the file's tags stays local. After it, a file
    // without a white level gives none, even if the table has one.
    const auto level = parameters.GetWhiteLevel(exif);
    if (!level) return std::nullopt;
    // Shifts by the missing bits: 16383, if estimated as 14 bits, becomes 32766. 65535 in 16 bits
    // becomes 32767.5, hence the double.
    return std::ldexp(*level, kPrecision - EstimateRawPrecisionFromWhiteLevel(*level));
}

bool GetAdobeWhiteLevelFromCalibration(const VYKExif& exif, BodyType body, std::int16_t& whiteLevel)
{
    constexpr const char* kFunction = "Vyk::GetAdobeWhiteLevelFromCalibration";
    if (!HasBodyDNGParams(body))
        return FailFmt("{}: Camera body {} has no DNG params.", kFunction, static_cast<int>(body));
    const auto white = GetWhiteLevelOf15Bits(GetDNGParamsForBody(body), exif);
    if (!white)
    {
        LogWarningFmt("{}: Camera Body {} has no Whitelevel Calibrated value", kFunction,
                      static_cast<int>(body));
        return false;
    }

    short black = 0;
    if (!GetBlackLevel(exif, black)) return FailFmt("{}: Failed to retrieve black level.", kFunction);
    // Equal levels fail too, as they would leave a range of 0.
    if (black >= *white)
        return FailFmt("{}: BlackLevel tag value ({}) >= adobeSaturationRescale ({}).", kFunction, black,
                       *white);
    const double level = *white - black;
    // A negative black level can push the difference past 32767, and the cast below would then be
    // undefined.
    if (level > std::numeric_limits<std::int16_t>::max())
        return FailFmt("{}: WhiteLevel calculation failed. Observed value {} exceeds int16 max.", kFunction,
                       level);
    // The cast drops a half: 32767.5 - 1024 = 31743.5 gives 31743. The output is written only
    // here, so a failure leaves the caller's value as it was.
    whiteLevel = static_cast<std::int16_t>(level);
    return true;
}

}  // namespace Vyk
