/*
 * Reads the colour tags of a DNG file into matrices, gains and temperatures, with false for a
 * value that is needed but cannot be read. The single-value readers touch their output only after
 * a successful read, or set a neutral default first; those that fill a pair call them twice, so
 * the first half may already be new when the second fails.
 */
#include <Vyk/Metadata/DNG/DngColorTags.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/Exif/ExifStore.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/DNG/DngSampleGains.h"
#include "Metadata/DNG/LightSource.h"

#include <algorithm>

namespace Vyk
{

// Codes with the same temperature share a result, so 10, 19 and 21 all give 6500. Zero marks a
// code without a temperature, and callers have to expect it.
float GetLightSourceTemperature(int lightSource)
{
    switch (lightSource)
    {
        case 1:
        case 4:
        case 9:
        case 18:
        case 20: return 5500;
        case 2:
        case 14: return 4150;
        case 3:
        case 17: return 2850;
        case 10:
        case 19:
        case 21: return 6500;
        case 11:
        case 22: return 7500;
        case 12: return 6400;
        case 13: return 5050;
        case 15: return 3525;
        case 16: return 2925;
        case 23: return 5000;
        case 24: return 3200;
        default: return 0;
    }
}

bool GetColorMatrix(const DngPropertyID& dng, DngTag tag, Matrix33<float>& matrix)
{
    // Reading into a local keeps the caller's matrix intact if the conversion fails.
    Matrix33<float> read;
    if (dng.GetExif().GetTagValueAs(dng.Get(tag), read.values))
    {
        matrix = read;
        return true;
    }
    return FailFmt("{} Error when accessing matrix exif tag", VYK_FUNCTION);
}

bool GetColorMatrices(const DngPropertyID& dng, std::array<Matrix33<float>, 2>& matrices)
{
    return GetColorMatrix(dng, DngTag::ColorMatrix1, matrices[0]) &&
           GetColorMatrix(dng, DngTag::ColorMatrix2, matrices[1]);
}

bool GetForwardMatrices(const DngPropertyID& dng, std::array<Matrix33<float>, 2>& matrices)
{
    return GetColorMatrix(dng, DngTag::ForwardMatrix1, matrices[0]) &&
           GetColorMatrix(dng, DngTag::ForwardMatrix2, matrices[1]);
}

bool GetCameraCalibrationMatrices(const DngPropertyID& dng, std::array<Matrix33<float>, 2>& matrices)
{
    // The reset comes first because both results below are ignored: a calibration that cannot be
    // read is logged and keeps the default, and the function still succeeds.
    matrices = {};
    GetColorMatrix(dng, DngTag::CameraCalibration1, matrices[0]);
    GetColorMatrix(dng, DngTag::CameraCalibration2, matrices[1]);
    return true;
}

bool GetDNGAnalogBalance(const DngPropertyID& dng, Vector3<float>& balance)
{
    // Set before anything can fail, so the balance is 1, 1, 1 both for an absent tag, which is a
    // success, and for an unreadable one, which is not. ReadSampleGains relies on this when it
    // ignores the result.
    balance = {1, 1, 1};
    if (!dng.HasTag(DngTag::AnalogBalance)) return true;
    Vector3<float> read;
    if (dng.GetExif().GetTagValueAs(dng.Get(DngTag::AnalogBalance), read.values))
    {
        balance = read;
        return true;
    }
    return FailFmt("{} DNG raw IDF tag AnalogBalance cannot be converted to array of rationals",
                   VYK_FUNCTION);
}

Vector3<float> ReadSampleGains(const VYKExif& exif)
{
    Vector3<float> gains;
    GetDNGAnalogBalance(DngPropertyID(exif), gains);
    // The middle gain is a divisor below, so a zero, negative or NaN gain makes the whole triple
    // neutral.
    if (!std::ranges::all_of(gains.values, [](float gain) { return gain > 0; })) return {1, 1, 1};
    // Gains are given relative to the middle one: 2, 4, 1 become 0.5, 1, 0.25.
    return {gains[0] / gains[1], 1, gains[2] / gains[1]};
}

bool GetDNGCalibrationIlluminantsAsTemperature(const DngPropertyID& dng, DngTag tag, float& temperature)
{
    short lightSource = 0;
    if (dng.GetExif().GetTagValueAs(dng.Get(tag), &lightSource))
    {
        // An unknown light source still counts as success, with a temperature of 0.
        temperature = GetLightSourceTemperature(lightSource);
        return true;
    }
    return FailFmt("{} Error when getting calibration temperature value or 2 exif tag ", VYK_FUNCTION);
}

bool GetDNGCalibrationIlluminantsAsTemperatures(const DngPropertyID& dng, std::array<float, 2>& temperatures)
{
    if (GetDNGCalibrationIlluminantsAsTemperature(dng, DngTag::CalibrationIlluminant1, temperatures[0]) &&
        GetDNGCalibrationIlluminantsAsTemperature(dng, DngTag::CalibrationIlluminant2, temperatures[1]))
        return true;
    return FailFmt("{} Error in temperature DNG tag CalibrationIlluminant exif tag ", VYK_FUNCTION);
}

// Unlike the other readers, this one logs nothing when the signature cannot be read.
bool GetDNGCameraCalibrationSignature(const DngPropertyID& dng, std::string& signature)
{
    return dng.GetExif().GetTagValueAs(dng.Get(DngTag::CameraCalibrationSignature), &signature);
}

}  // namespace Vyk
