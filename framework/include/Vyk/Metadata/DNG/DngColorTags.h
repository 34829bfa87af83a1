#pragma once

#include <Vyk/Foundation/Export.h>
#include <Vyk/Foundation/Math/Matrix33.h>

#include <array>
#include <cstdint>
#include <string>

namespace Vyk
{

class DngPropertyID;
enum class DngTag : std::int32_t;

// How a DNG file describes the colours of its camera. Where a description counts for two illuminants, the
// first one comes first. False, with a logged error, for a tag that is absent or damaged.

VYK_API bool GetColorMatrix(const DngPropertyID& dng, DngTag tag, Matrix33<float>& matrix);

/// From XYZ to the colours of the camera.
VYK_API bool GetColorMatrices(const DngPropertyID& dng, std::array<Matrix33<float>, 2>& matrices);

/// From white-balanced colours of the camera to XYZ.
VYK_API bool GetForwardMatrices(const DngPropertyID& dng, std::array<Matrix33<float>, 2>& matrices);

/// From the colours of the model to those of this camera; the identity where the file has none.
VYK_API bool GetCameraCalibrationMatrices(const DngPropertyID& dng, std::array<Matrix33<float>, 2>& matrices);

/// The gains that the samples have had already; 1 where the file tells none.
VYK_API bool GetDNGAnalogBalance(const DngPropertyID& dng, Vector3<float>& balance);

/// In kelvin; 0 for an unknown light source.
VYK_API bool GetDNGCalibrationIlluminantsAsTemperature(const DngPropertyID& dng, DngTag tag,
                                                       float& temperature);
VYK_API bool GetDNGCalibrationIlluminantsAsTemperatures(const DngPropertyID& dng,
                                                        std::array<float, 2>& temperatures);

/// Without a message for a file that has none.
VYK_API bool GetDNGCameraCalibrationSignature(const DngPropertyID& dng, std::string& signature);

}  // namespace Vyk
