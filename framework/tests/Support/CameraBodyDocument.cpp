/*
 * Builds a JSON description of a camera body in memory. Most of it comes from one literal that is
 * parsed; the parts that are long or repeated are then derived in code: a second preset table, a
 * tone curve and a colour profile. Those steps read keys of the parsed document, so they must
 * follow the parse. Each call returns a fresh document, so a caller can change its own copy
 * without touching another's.
 */
#include "Support/CameraBodyDocument.h"

nlohmann::json VykTest::MakeCameraBodyDocument()
{
    // The rows of the matrices add up to 1, as in 2 - 1 + 0 or -4 + 5. The preset Cloudy names a
    // matrix that is not among ColorProfileMatrices. A malformed literal makes parse throw.
    auto document = nlohmann::json::parse(R"({
        "CameraBodyId": 1013, "CameraBodyName": "Test 5D", "CafBodyIdentifier": "test",
        "JPEGCrop": {"left": 1, "right": 2, "top": 3, "bottom": 4}, "OPB": [10, 20, 30, 8],
        "DenoiseRawData": [{"Id": "default", "Data": [{"Channel": "green", "NoiseData": [
            {"iso": 100, "prnu": 0, "slope": 1, "darkNoise": 10},
            {"iso": 200, "prnu": 0, "slope": 3, "darkNoise": 30}]}]}],
        "TemperatureTransition": {"Low": 3000, "High": 5000},
        "NoiseThreshold": {"Low": 1, "High": 2}, "SensorSize": {"Width": 36, "Height": 24},
        "ColorProfileMatrices": {
            "BeforeTCTungsten": [[1, 0, 0], [0, 1, 0], [0, 0, 1]],
            "AfterTCTungsten": [[1, 0, 0], [0, 1, 0], [0, 0, 1]],
            "BeforeTCDaylight": [[2, -1, 0], [0, 1, 0], [0, 0, 1]],
            "AfterTCDaylight": [[1, 0, 0], [0, 3, -2], [0, 0, 1]],
            "BeforeTCTungstenFidelity": [[1, 0, 0], [0, 1, 0], [0, 0, 1]],
            "AfterTCTungstenFidelity": [[1, 0, 0], [0, 1, 0], [0, 0, 1]],
            "BeforeTCDaylightFidelity": [[1, 0, 0], [0, 1, 0], [0, -4, 5]],
            "AfterTCDaylightFidelity": [[1, 0, 0], [0, 1, 0], [0, 0, 1]]},
        "TemperatureTintToLambda": [
            2000, -100, 1, 1, 4, 100, 2, 1, 5, 0, 3000, -100, 2, 1, 3, 100, 3, 1, 4, 0,
            6000, -100, 3, 1, 1, 100, 4, 1, 2, 0, 50000, -100, 9, 1, 0.5, 100, 10, 1, 1, 0, 0],
        "WBPresets": {
            "Tungsten": {"Temp": 2500, "Tint": 0, "MatrixBefore": "BeforeTCTungsten", "MatrixAfter": ""},
            "Daylight": {"Temp": 6000, "Tint": 0, "MatrixBefore": "BeforeTCDaylight", "MatrixAfter": ""},
            "Cloudy": {"Temp": 1000, "Tint": 0, "MatrixBefore": "unknown", "MatrixAfter": ""}},
        "CoeffScales": {"DefaultScale": 1, "Scales": [{"iso": 400, "scale": 4}, {"iso": 100, "scale": 2}]},
        "SensorSaturation": {"DefaultScale": 32000, "Scales": [{"iso": 100, "scale": 31000}]},
        "EvbiasToFidelity": 0.5, "MustBeProperlyLinearized": true, "HasDngGainMapSupport": false,
        "SmallCRFSize": 5, "CrossTalkIntensityAuto": 40,
        "DNGParams": {
            "UniqueCameraModel": "Test", "LocalizedName": "", "BaseExpCalcType": "BaseExpCalcType::kUsingISO",
            "ColorMatrices": [[10000, 0, 0, 0, 10000, 0, 0, 0, 10000, 5]],
            "BaselineNoise": 80.9, "BaselineSharpness": 1, "AntiAliasStrength": 100, "SerialNumberID": "",
            "ChromaBlurRadius": [1, 2, 3],
            "BaselineExposureTable": [{"iso": 100, "be": 35}], "WhiteLevelTable": [{"iso": 100, "wl": true}]}
    })");
    document["WBPresetsFidelity"] = document["WBPresets"];
    // An identity curve: entry i holds i, from 0 to 32767.
    auto toneCurve = nlohmann::json::array();
    for (int i = 0; i < 32768; ++i)
        toneCurve.push_back(i);
    // The reference stays valid while ColorProfile is added below, because a json object keeps its
    // members in a map by default. The new array takes copies of the matrix.
    const auto& matrix = document["ColorProfileMatrices"]["BeforeTCDaylight"];
    document["ColorProfile"] = {matrix, toneCurve, matrix};
    return document;
}
