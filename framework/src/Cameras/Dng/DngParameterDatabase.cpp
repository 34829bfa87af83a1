/*
 * Searches the tables of the brands for a body or a model text and builds the DNG parameters from
 * the row it finds. The rows hold no colours, so these are fetched separately by body, and a body
 * needs both to get parameters. The lookups walk the tables in order and stop at the first match,
 * so the order of brands, rows and cameras decides between equal names.
 */
#include "Cameras/Dng/DngParameterDatabase.h"

#include "Cameras/Color/CameraColors.h"
#include "Cameras/Dng/DngBodyData.h"

namespace
{

// Both pointers are set or both are null, so testing one of them is enough.
struct DngRow
{
    const DngBodyData* data = nullptr;
    const DngCamera* camera = nullptr;
};

/// The first row that has the value; empty when none has.
template <class Value, class Member>
DngRow FindRow(const Value& value, Member member)
{
// Turns each brand into a call with a comma after it; a braced list allows the last comma.
#define VYK_DNG_BRAND(brand) Get##brand##DngData(),
    for (const std::span<const DngBodyData> brand : {VYK_DNG_BRANDS(VYK_DNG_BRAND)})
#undef VYK_DNG_BRAND
        for (const DngBodyData& data : brand)
            for (const DngCamera& camera : data.cameras)
                if (camera.*member == value) return {&data, &camera};
    return {};
}

// Only the diagonal is filled: {9462, 10000, 10310} scales red by 0.9462, green by 1 and blue by
// 1.031.
IntMatrix3x3 ToMatrix(const CalibrationGains& gains)
{
    return {gains.red, 0, 0, 0, gains.green, 0, 0, 0, gains.blue};
}

}  // namespace

// Looks at the rows alone, so a body without colours passes here and still gets empty parameters
// below.
bool BodyTypeHasDNGParams(BodyType body) { return FindRow(body, &DngCamera::body).data; }

BodyType GetBodyTypeFromUniqueCameraModel(const std::string& model)
{
    // The value is a std::string, so the comparison is of texts and not of pointers.
    const DngCamera* const camera = FindRow(model, &DngCamera::model).camera;
    return camera ? camera->body : UnknownOrUndefined;
}

TagDNGParams BuildTagDNGParamsForBody(BodyType body)
{
    const auto [data, camera] = FindRow(body, &DngCamera::body);
    const CameraColors* const colors = FindCameraColors(body);
    if (!data || !colors) return {};

    TagDNGParams parameters;
    parameters.UniqueCameraModel = camera->model;
    parameters.LocalizedName = data->localizedName;
    // Only the first matrix can be borrowed; the second stays the body's own. Without colours for
    // the other body, its own serve for both.
    const CameraColors* const borrowed = FindCameraColors(data->firstColorMatrixOf);
    parameters.ColorMatrices = std::vector<IntMatrix3x3>{(borrowed ? borrowed : colors)->standardLightA};
    if (data->hasSecondColorMatrix) parameters.ColorMatrices->push_back(colors->d65);
    parameters.BaseExpCalcType = data->levelsFrom;
    parameters.BaselineNoise = data->baselineNoise;
    parameters.BaselineSharpness = data->baselineSharpness;
    parameters.AntiAliasStrength = data->antiAliasStrength;
    parameters.SerialNumberID = data->serialNumber;
    // A span has front and back, which an initializer list lacks. With a single entry both are the
    // same, so the two matrices are equal.
    if (const std::span<const CalibrationGains> gains = data->calibrations; !gains.empty())
        parameters.CameraCalibration = {ToMatrix(gains.front()), ToMatrix(gains.back())};
    if (!data->chromaBlurRadius.IsZero()) parameters.ChromaBlurRadius = data->chromaBlurRadius;
    parameters.BaselineExposureTable = data->exposures;
    parameters.WhiteLevelTable = data->whiteLevels;
    return parameters;
}
