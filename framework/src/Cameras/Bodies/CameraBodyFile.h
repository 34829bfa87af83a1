#pragma once

#include <Vyk/Cameras/Dng/DngParameters.h>

#include "Cameras/Bodies/CameraBodyCalibrated.h"
#include "Cameras/Noise/DenoiseRawCameraBodyCalibrated.h"

#include <nlohmann/json_fwd.hpp>

/// A camera body as a file describes it.
struct CameraBodyFileData
{
    std::string name;
    std::string cafBodyIdentifier;
    std::vector<IsoStep> saturation;
    std::vector<IsoStep> coefficients;
    CameraBodySettings settings;  ///< refers to the members above
    CameraBodyCalibration calibration;
    std::optional<DenoiseRawCameraBodyFromFile> denoiseRawCameraBody;
    float sensorWidth = 0;  ///< millimetres
    float sensorHeight = 0;
    TagDNGParams dngParameters;
};

/// Throws for a document that lacks something or says what cannot be.
std::unique_ptr<const CameraBodyFileData> ParseCameraBodyFile(const nlohmann::json& document);
