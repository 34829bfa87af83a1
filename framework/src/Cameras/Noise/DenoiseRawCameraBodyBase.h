/*
 * Declares the default denoising settings that classes for single cameras build on, and the
 * interpolation of noise between ISO speeds. There is no table of noise here, so requests for
 * noise fail until a derived class supplies one or overrides the request itself. Most methods
 * return false on failure and pass their result through a reference, which callers should read
 * only after true. The class has no data members, and its methods are const.
 */
#pragma once

#include <Vyk/Cameras/Noise/IDenoiseRawCameraBody.h>

#include <optional>
#include <span>

/// Between two ISO speeds the noise changes evenly; outside, the nearest one counts. Empty without rows and
/// for speeds that are not in ascending order.
std::optional<NoiseData> InterpolateNoise(std::span<const ISONoiseCoeff> rows, unsigned iso);

/// The settings of most camera bodies, and no noise.
class DenoiseRawCameraBodyBase : public IDenoiseRawCameraBody
{
public:
    // Override this one if the channels have different tables, and the next one if they share a
    // table.
    bool GetRawNoiseCurveCoeffTable(const ISONoiseCoeff*& rows, unsigned& count,
                                    Vyk::RGBChannel channel) const override;
    bool GetDefaultRawNoiseCurveCoeffTable(const ISONoiseCoeff*& rows, unsigned& count) const override;
    // An ISO of 0 asks for the speed of the image when the noise comes from a table.
    bool GetRawNoiseCurveCoeffs(const VYKExif* exif, NoiseData& noise, Vyk::RGBChannel channel,
                                unsigned iso) const override;
    bool GetNewRawNoiseCurveCoeffs(const VYKExif* exif, NoiseData& noise, Vyk::RGBChannel channel,
                                   unsigned iso) const override;
    bool GetRAWDenoisingISO(const VYKExif* exif, unsigned& iso) const override;
    bool GetDenoiseBounds(float& low, float& high) const override;
    bool GetDenoiseLevelCount(const VYKExif* exif, int& count) const override;
    // False means that there is no extra factor, not that something went wrong.
    bool GetDenoiseExtraFactor(float&) const override { return false; }
    bool GetHCoeff(const VYKExif* exif, const NoiseCurve& curve, float& h) const override;
    bool GetDenoiseBlockSize(const VYKExif* exif, int& size) const override;
    // The default GetHCoeff calls this and accepts only widths of 5 and 9.
    bool GetMeanSize(const VYKExif* exif, const NoiseCurve& curve, unsigned& width,
                     unsigned& height) const override;
    bool GetDenoiseCount(int& count) const override;
    bool GetIsoFactor(const VYKExif* exif, float& factor) const override;
    bool GetADPParameters(const VYKExif* exif, float x, float& noiseCurveThreshold, float& toneCurveThreshold,
                          bool& flag) const override;
    bool GetPowerLawCoefficients(const VYKExif* exif, float& p1, float& p2, float& p3, float& p4, float& p5,
                                 const float& in1, const float& in2, const float& in3) const override;
    bool GetLinearCoefficients(const VYKExif* exif, float& p1, float& p2, float& p3, float& p4, float& p5,
                               const float& in1, const float& in2, const float& in3) const override;
    // The default is the same for every level; a derived class may choose the gain by level.
    bool GetDenoiseGain(const VYKExif* exif, float level, float& gain) const override;
    int GetSensorKind() const override { return 0; }
    int GetDenoiseLimit() const override { return 100; }
    int GetSensorSubKind() const override { return 0; }
    int GetDenoiseUpperValue(const VYKExif*) const override { return 60; }
    int GetDenoiseLowerValue(const VYKExif*) const override { return 20; }
    bool IsDenoiseApplicable() const override { return true; }

protected:
    /// From rows of the body; an ISO of 0 stands for that of the image.
    bool GetNoiseFromTable(const VYKExif* exif, std::span<const ISONoiseCoeff> rows, NoiseData& noise,
                           unsigned iso) const;
};
