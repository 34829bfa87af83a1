#include "Cameras/Dng/DngParameterDatabase.h"

#include "Cameras/Color/CameraColors.h"
#include "Cameras/Dng/DngBodyData.h"

#include <algorithm>

namespace
{

constexpr std::span<const DngBodyData> (*kBrands[])() = {
    GetAppleDngData,     GetCanonDngData,   GetDJIDngData,    GetFujiDngData,   GetHasselbladDngData,
    GetLeicaDngData,     GetMinoltaDngData, GetNikonDngData,  GetNokiaDngData,  GetOlympusDngData,
    GetPanasonicDngData, GetParrotDngData,  GetPentaxDngData, GetRavlenDngData, GetSamsungDngData,
    GetSigmaDngData,     GetSonyDngData};

const DngBodyData* FindBodyData(BodyType body)
{
    for (const auto getBrand : kBrands)
        for (const DngBodyData& data : getBrand())
            if (std::ranges::count(data.bodies, body) != 0) return &data;
    return nullptr;
}

IntMatrix3x3 ToMatrix(const CalibrationGains& gains)
{
    return {gains.red, 0, 0, 0, gains.green, 0, 0, 0, gains.blue};
}

}  // namespace

TagDNGParams BuildTagDNGParamsForBody(BodyType body)
{
    const DngBodyData* const data = FindBodyData(body);
    const CameraColors* const colors = FindCameraColors(body);
    if (!data || !colors) return {};

    TagDNGParams parameters;
    parameters.UniqueCameraModel = GetUniqueCameraModel(body);
    parameters.LocalizedName = data->localizedName;
    const CameraColors* const borrowed = FindCameraColors(data->firstColorMatrixOf);
    parameters.ColorMatrices = std::vector<IntMatrix3x3>{(borrowed ? borrowed : colors)->standardLightA};
    if (data->hasSecondColorMatrix) parameters.ColorMatrices->push_back(colors->d65);
    parameters.BaseExpCalcType = data->levelsFrom;
    parameters.BaselineNoise = data->baselineNoise;
    parameters.BaselineSharpness = data->baselineSharpness;
    parameters.AntiAliasStrength = data->antiAliasStrength;
    parameters.SerialNumberID = data->serialNumber;
    if (const std::span<const CalibrationGains> gains = data->calibrations; !gains.empty())
        parameters.CameraCalibration = {ToMatrix(gains.front()), ToMatrix(gains.back())};
    if (!data->chromaBlurRadius.IsZero()) parameters.ChromaBlurRadius = data->chromaBlurRadius;
    parameters.BaselineExposureTable = data->exposures;
    parameters.WhiteLevelTable = data->whiteLevels;
    return parameters;
}
