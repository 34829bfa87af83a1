#pragma once

#include <Vyk/Cameras/Noise/NoiseData.h>
#include <Vyk/Foundation/Samples/ColorFilterArray.h>

#include <cstdint>

class NoiseCurve;
class VYKExif;

/// The noise of a camera body at one ISO speed.
struct ISONoiseCoeff
{
    std::uint32_t iso = 0;
    NoiseData noise;
};

/// What a raw denoiser needs to know of a camera body: its noise, and settings that only the denoiser
/// interprets. Bodies never change and any thread may ask them.
///
/// Hosts call the virtual functions by position: never move, insert or remove one.
///
/// Results are written only by functions that answer true.
class VYK_API IDenoiseRawCameraBody
{
public:
    virtual ~IDenoiseRawCameraBody() = default;

    // The noise at some ISO speeds, in ascending order. It lives as long as the body.

    virtual bool GetRawNoiseCurveCoeffTable(const ISONoiseCoeff*& rows, unsigned& count,
                                            Vyk::RGBChannel channel) const = 0;
    virtual bool GetDefaultRawNoiseCurveCoeffTable(const ISONoiseCoeff*& rows, unsigned& count) const = 0;

    /// The noise at an ISO speed; 0 stands for that of the image.
    virtual bool GetRawNoiseCurveCoeffs(const VYKExif* exif, NoiseData& noise, Vyk::RGBChannel channel,
                                        unsigned iso) const = 0;
    virtual bool GetNewRawNoiseCurveCoeffs(const VYKExif* exif, NoiseData& noise, Vyk::RGBChannel channel,
                                           unsigned iso) const = 0;

    /// The ISO speed of the sensor.
    virtual bool GetRAWDenoisingISO(const VYKExif* exif, unsigned& iso) const = 0;

    virtual bool GetDenoiseBounds(float& low, float& high) const = 0;
    virtual bool GetDenoiseLevelCount(const VYKExif* exif, int& count) const = 0;
    virtual bool GetDenoiseExtraFactor(float& factor) const = 0;
    virtual bool GetHCoeff(const VYKExif* exif, const NoiseCurve& curve, float& h) const = 0;
    virtual bool GetDenoiseBlockSize(const VYKExif* exif, int& size) const = 0;
    virtual bool GetMeanSize(const VYKExif* exif, const NoiseCurve& curve, unsigned& width,
                             unsigned& height) const = 0;
    virtual bool GetDenoiseCount(int& count) const = 0;
    virtual bool GetIsoFactor(const VYKExif* exif, float& factor) const = 0;
    virtual bool GetADPParameters(const VYKExif* exif, float x, float& noiseCurveThreshold,
                                  float& toneCurveThreshold, bool& flag) const = 0;
    virtual bool GetPowerLawCoefficients(const VYKExif* exif, float& p1, float& p2, float& p3, float& p4,
                                         float& p5, const float& in1, const float& in2,
                                         const float& in3) const = 0;
    virtual bool GetLinearCoefficients(const VYKExif* exif, float& p1, float& p2, float& p3, float& p4,
                                       float& p5, const float& in1, const float& in2,
                                       const float& in3) const = 0;
    virtual bool GetDenoiseGain(const VYKExif* exif, float level, float& gain) const = 0;
    virtual int GetSensorKind() const = 0;
    virtual int GetDenoiseLimit() const = 0;
    virtual int GetSensorSubKind() const = 0;
    virtual int GetDenoiseUpperValue(const VYKExif* exif) const = 0;
    virtual int GetDenoiseLowerValue(const VYKExif* exif) const = 0;
    virtual bool IsDenoiseApplicable() const = 0;
};

/// The noise model of the camera body that took the image; null when there is none. It lives to the end of
/// the process.
VYK_API const IDenoiseRawCameraBody* DenoiseRawCameraBodyCreate(const VYKExif* exif);

/// Settings for an unknown camera, without its noise.
VYK_API const IDenoiseRawCameraBody* DenoiseRawCameraBodyCreateDefault();
