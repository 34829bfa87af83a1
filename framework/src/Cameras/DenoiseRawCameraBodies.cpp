/*
 * Chooses the object that supplies raw noise coefficients for a file. One that the camera body
 * brings itself goes first, then the measured tables for one phone, then an estimate computed from
 * the ISO value. The objects made here are function-local statics, so callers share them, must not
 * delete them and may keep the pointers.
 */
#include <Vyk/Cameras/CameraBodyProvider.h>
#include <Vyk/Cameras/ICameraBody.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Metadata/Exif/ExifStore.h>

#include "Cameras/DenoiseRawCameraBodyBase.h"
#include "Cameras/DngParameterDatabase.h"
#include "Foundation/FrameworkLog.h"
#include "Metadata/MakerNotes/PhoneCameras.h"

namespace
{

/// Serves the bodies whose noise has not been measured with that of a typical sensor.
class DenoiseRawCameraBodyEstimated : public DenoiseRawCameraBodyBase
{
public:
    bool GetRawNoiseCurveCoeffs(const VYKExif* exif, NoiseData& noise, Vyk::RGBChannel,
                                unsigned iso) const override
    {
        // An ISO of zero asks for the one in the metadata. The parameter is a copy, so the caller
        // does not see the value that was read.
        if (iso == 0 && !GetRAWDenoisingISO(exif, iso))
        {
            Vyk::LogErrorFmt("{}: Failed to get ISO value.",
                             "DenoiseRawCameraBodyEstimated::GetRawNoiseCurveCoeffs");
            return false;
        }
        // Converted before the division, as whole numbers would turn ISO 250 into 2 instead of
        // 2.5.
        const float gain = static_cast<float>(iso) / 100;
        // The second coefficient grows with the gain and the third with its square. ISO 100 gives
        // 1.03 and 54.9, ISO 400 gives 4.13 and 878.9. The channel plays no part.
        noise = {0, gain * 1.0315142F, gain * gain * 54.932365F};
        return true;
    }
};

/// The phone has two cameras.
class DenoiseRawCameraBodyAppleIPhoneX : public DenoiseRawCameraBodyBase
{
public:
    bool GetRawNoiseCurveCoeffs(const VYKExif* exif, NoiseData& noise, Vyk::RGBChannel,
                                unsigned iso) const override
    {
        // Dereferences exif, so unlike DenoiseRawCameraBodyCreate this method must not be called
        // with null.
        const bool isTelephoto =
            Vyk::GetPhoneCameraModule(*exif, AppleIPhoneX) == static_cast<int>(Vyk::LensType::Telephoto);
        // The tables differ in length. In the conditional below, two plain arrays would decay to
        // pointers and lose their sizes; with one side a span, the other is converted to a span as
        // well.
        const std::span<const ISONoiseCoeff> telephotoNoise = kTelephotoNoise;
        return GetNoiseFromTable(exif, isTelephoto ? telephotoNoise : kWideNoise, noise, iso);
    }

private:
    // By ascending ISO, as is the other table. This one has rows for 32, 40 and 2000 that the
    // telephoto one lacks.
    static constexpr ISONoiseCoeff kWideNoise[] = {
        {25, {0, 3.7636416F, 290.34634F}},  {32, {0, 4.683457F, 353.66577F}},
        {40, {0, 5.7190566F, 383.9155F}},   {50, {0, 7.1003704F, 590.45294F}},
        {64, {0, 9.008144F, 724.7576F}},    {80, {0, 11.105769F, 956.5865F}},
        {100, {0, 13.730495F, 1106.7522F}}, {125, {0, 16.965794F, 1476.1445F}},
        {160, {0, 21.608173F, 2319.543F}},  {200, {0, 23.98993F, 2843.1238F}},
        {250, {0, 23.920444F, 2846.5356F}}, {320, {0, 24.112207F, 2861.014F}},
        {400, {0, 28.75196F, 3125.1672F}},  {500, {0, 28.85897F, 3115.526F}},
        {640, {0, 28.952797F, 3117.3662F}}, {800, {0, 28.856401F, 3120.55F}},
        {1000, {0, 28.700083F, 3119.174F}}, {1250, {0, 33.721134F, 3622.0647F}},
        {1600, {0, 33.759686F, 3624.581F}}, {2000, {0, 33.759686F, 3624.581F}},
    };
    static constexpr ISONoiseCoeff kTelephotoNoise[] = {
        {25, {0, 4.03418F, 255.00865F}},    {50, {0, 9.96859F, 68.99421F}},
        {64, {0, 12.34831F, 177.5216F}},    {80, {0, 15.22405F, 113.86178F}},
        {100, {0, 18.19699F, 1454.1959F}},  {125, {0, 20.9416F, 1766.2324F}},
        {160, {0, 27.46807F, 2855.04F}},    {200, {0, 31.16493F, 3215.3628F}},
        {250, {0, 32.05022F, 3595.1606F}},  {320, {0, 31.37619F, 3352.3784F}},
        {400, {0, 31.06457F, 3285.5315F}},  {500, {0, 29.06282F, 3383.998F}},
        {640, {0, 31.12366F, 3324.3616F}},  {800, {0, 32.10287F, 3724.3616F}},
        {1000, {0, 33.63952F, 4124.3613F}}, {1250, {0, 33.63952F, 5085.838F}},
        {1600, {0, 33.63952F, 5585.838F}},
    };
};

}  // namespace

const IDenoiseRawCameraBody* DenoiseRawCameraBodyCreate(const VYKExif* exif)
{
    static const DenoiseRawCameraBodyEstimated estimated;
    static const DenoiseRawCameraBodyAppleIPhoneX iPhoneX;
    if (!exif) return nullptr;

    Vyk::ScopedFramework* const framework = Vyk::ScopedFramework::GetInstance();
    // Without a framework instance there is no body to ask, and the choice goes on by type alone.
    const ICameraBody* const body =
        framework ? framework->GetCameraBodyProvider().GetCameraBody(*exif) : nullptr;
    if (const IDenoiseRawCameraBody* const own = body ? body->GetDenoiseRawCameraBody() : nullptr) return own;

    const BodyType type = GetBodyType(exif);
    if (type == AppleIPhoneX) return &iPhoneX;
    // A null result means that nothing is known for the body, so callers must check for it.
    return BodyTypeHasDNGParams(type) ? &estimated : nullptr;
}

// Never null, in contrast to DenoiseRawCameraBodyCreate. It returns the plain base class, without
// the estimate or the tables above.
const IDenoiseRawCameraBody* DenoiseRawCameraBodyCreateDefault()
{
    static const DenoiseRawCameraBodyBase body;
    return &body;
}
