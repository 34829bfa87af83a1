#include "Cameras/Dng/DngParameterDatabase.h"

#include "Cameras/Color/CameraColors.h"
#include "Cameras/Dng/DngBodyData.h"

#include <algorithm>

namespace
{

DngBodyData GetBodyData(BodyType body)
{
    const auto bodies = GetCanonDngData();
    const auto found = std::ranges::find(bodies, body, &DngBodyData::body);
    return found != bodies.end() ? *found : DngBodyData{};
}

}  // namespace

TagDNGParams BuildTagDNGParamsForBody(BodyType body)
{
    TagDNGParams parameters;
    if (!BodyTypeHasDNGParams(body)) return parameters;
    parameters.UniqueCameraModel = GetUniqueCameraModel(body);
    if (const CameraColors* const colors = FindCameraColors(body))
        parameters.ColorMatrices = {colors->standardLightA, colors->d65};

    const DngBodyData data = GetBodyData(body);
    parameters.LocalizedName = data.localizedName;
    parameters.BaselineNoise = data.baselineNoise;
    parameters.BaselineSharpness = data.baselineSharpness;
    parameters.AntiAliasStrength = data.antiAliasStrength;
    parameters.SerialNumberID = data.serialNumber;
    if (const auto [red, green, blue] = data.calibration; green != 0)
        parameters.CameraCalibration = std::vector(2, IntMatrix3x3{red, 0, 0, 0, green, 0, 0, 0, blue});
    parameters.BaselineExposureTable = data.exposures;
    parameters.WhiteLevelTable = data.whiteLevels;
    return parameters;
}
