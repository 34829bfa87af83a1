#include <Vyk/Cameras/CameraBodyProvider.h>
#include <Vyk/Cameras/ICameraBody.h>
#include <Vyk/Cameras/Noise/NoiseCurve.h>

#include "Example.h"

#include <cmath>

namespace
{

/// A host takes this from the raw image that it has loaded.
Vyk::Exif ExifOfRawImage(unsigned int iso)
{
    Vyk::Exif exif = MakeExif();
    REQUIRE(exif.SetValue(Vyk::Exif::kMetaDataVykIsRawKey, 1));
    REQUIRE(exif.SetValue(Vyk::Exif::kMetaDataIsoSpeedRatingKey, iso));
    return exif;
}

void BalanceWhite(const ICameraBody& body, const VYKExif& exif)
{
    // The light of a lamp is red, so red needs less gain than by day, and blue more.
    const auto day = body.GetWhiteBalanceInfo(&exif, StringPresetID::Daylight);
    const auto lamp = body.GetWhiteBalanceInfo(&exif, StringPresetID::Tungsten);
    REQUIRE(day && lamp && lamp->temperature < day->temperature);
    REQUIRE(lamp->lambdaScales[0] < day->lambdaScales[0] && lamp->lambdaScales[2] > day->lambdaScales[2]);

    // From the user's sliders to the gains of red, green and blue, and back.
    float gains[3], temperature = 0, tint = 0;
    REQUIRE(body.GetWBLambdaScales(&exif, 4500, 0, gains));
    REQUIRE(body.FindTempTintFromScales(exif, {gains[0], gains[1], gains[2]}, temperature, tint));
    REQUIRE(std::abs(temperature - 4500) < 50 && std::abs(tint) < 2);
}

float NoiseInShadows(unsigned int iso)
{
    NoiseCurve curve;
    REQUIRE(curve.InitFromExif(*ExifOfRawImage(iso).GetInternalExif(), NoiseCurve::kRawNoiseCoefs,
                               Vyk::RGBChannel::G));
    return curve.ComputeSigmaForGrayLevel(1000, 1);
}

void Host()
{
    const Vyk::Exif exif = ExifOfRawImage(200);
    Vyk::CameraBodyProvider& bodies = Vyk::ScopedFramework::GetInstance()->GetCameraBodyProvider();
    const ICameraBody* const body = bodies.GetCameraBody(*exif.GetInternalExif());
    REQUIRE(body && body->GetBodyType() == NikonD700);
    BalanceWhite(*body, *exif.GetInternalExif());
    REQUIRE(NoiseInShadows(3200) > 2 * NoiseInShadows(200));
}

}  // namespace

int main() { return Run(Host); }
