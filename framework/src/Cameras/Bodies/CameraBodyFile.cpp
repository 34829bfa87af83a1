/*
 * Turns the parsed JSON of a camera body into a CameraBodyFileData, with small readers for its
 * sections that ParseCameraBodyFile calls in turn. The readers check sizes and ranges while they
 * convert, and a missing required key, a wrong type or a number out of range leaves as an
 * exception, so a caller gets a complete body or none. Presets and colour ends are looked up by
 * name among the matrices, which therefore have to be read before them. The settings refer to the
 * name and the step lists of the same object, which ties their lifetimes together.
 */
#include "Cameras/Bodies/CameraBodyFile.h"

#include <cmath>
#include <limits>
#include <stdexcept>

#include <nlohmann/json.hpp>

namespace
{

using Json = nlohmann::json;

/// Files may write numbers as booleans.
double ReadNumber(const Json& value) { return value.is_boolean() ? value.get<bool>() : value.get<double>(); }

float ReadFloat(const Json& value) { return static_cast<float>(ReadNumber(value)); }

/// Cuts the fraction off.
template <class T>
T ReadInteger(const Json& value)
{
    // The fraction goes before the check, so 65535.9 becomes 65535 and still fits 16 bits, and
    // -0.5 becomes zero.
    const double number = std::trunc(ReadNumber(value));
    // Converting a double that the integer type cannot hold is undefined in C++, so the bounds are
    // checked first: 70000 throws for 16 bits.
    if (number < std::numeric_limits<T>::min() || number > std::numeric_limits<T>::max())
        throw std::runtime_error("Number out of range: " + value.dump());
    return static_cast<T>(number);
}

// Null, [] and {} count as empty; zero, false and an empty string do not.
bool IsEmpty(const Json& value) { return value.is_null() || (value.is_structured() && value.empty()); }

void Require(bool condition, const char* error)
{
    if (!condition) throw std::runtime_error(error);
}

// Colours

ColorMatrix ReadMatrix(const Json& value)
{
    // Three is a minimum: of a 4 by 4 list, the upper left 3 by 3 part is used and the rest
    // ignored.
    const auto hasThreeElements = [](const Json& part) { return part.is_structured() && part.size() >= 3; };
    const auto check = [&](bool condition) {
        Require(condition, "Invalid color profile matrix from json file");
    };
    check(hasThreeElements(value));
    ColorMatrix matrix;
    for (int row = 0; row < 3; ++row)
    {
        check(hasThreeElements(value.at(row)));
        for (int column = 0; column < 3; ++column)
            matrix(row, column) = ReadFloat(value.at(row).at(column));
    }
    return matrix;
}

using NamedMatrices = std::map<std::string, ColorMatrix>;

// Converts every matrix, so a malformed one rejects the file even if no preset or colour end
// refers to it.
NamedMatrices ReadNamedMatrices(const Json& value)
{
    Require(!IsEmpty(value), "Invalid color profile matrices from json file");
    NamedMatrices matrices;
    for (const auto& [name, matrix] : value.items())
        matrices.emplace(name, ReadMatrix(matrix));
    return matrices;
}

/// Empty when one of the matrices is missing.
std::optional<ColorEnds> FindColorEnds(const NamedMatrices& matrices, const std::string& suffix)
{
    ColorEnds ends;
    // The references let the loop write straight into ends while it walks through the names. The
    // suffix picks the set: with "Fidelity", the first key is "BeforeTCTungstenFidelity".
    const std::pair<const char*, ColorMatrix&> parts[] = {{"BeforeTCTungsten", ends.warm.before},
                                                          {"AfterTCTungsten", ends.warm.after},
                                                          {"BeforeTCDaylight", ends.cool.before},
                                                          {"AfterTCDaylight", ends.cool.after}};
    for (const auto& [name, matrix] : parts)
    {
        const auto found = matrices.find(name + suffix);
        if (found == matrices.end()) return std::nullopt;
        matrix = found->second;
    }
    return ends;
}

/// Blocks of a temperature, the tints with their three scales, and a number that ends them by not being a
/// higher tint. The blocks end in the same way.
LambdaGrid ReadLambdaGrid(const Json& value)
{
    // In the list 3000, -10, r, g, b, 0, r, g, b, -1, 4000 the first block gets the tints -10 and
    // 0. The -1 is not above 0 and closes the block; 4000 is above 3000 and opens the next one.
    std::vector<LambdaGrid::Temperature> temperatures;
    std::size_t i = 0;
    do
    {
        auto& block = temperatures.emplace_back(ReadFloat(value.at(i++)), std::vector<LambdaGrid::Tint>());
        do
        {
            // Each call consumes one number, so the calls must stay in the order of the file.
            // Separate statements and the braces below guarantee that order, which the arguments
            // of a function call would not.
            const auto next = [&] { return ReadFloat(value.at(i++)); };
            const float tint = next();
            const float red = next();
            const float green = next();
            block.tints.push_back({tint, {red, green, next()}});
        } while (ReadFloat(value.at(i)) > block.tints.back().tint);
        // Steps over the number that closed the block. It is required even after the very last
        // tint, because at() throws past the end, whereas the list of blocks may simply stop.
        ++i;
    } while (i < value.size() && ReadFloat(value.at(i)) > temperatures.back().temperature);
    // Temperatures, and the tints within each block, are strictly ascending here, since a number
    // that does not rise ends its list.
    return LambdaGrid(std::move(temperatures));
}

// Takes the default matrix, the tone curve and one more matrix, in this order. Only the daylight
// curve is set; the one for tungsten stays null, which stands for the same curve.
void ReadColorProfile(const Json& value, CameraBodyCalibration& calibration)
{
    Require(value.is_structured() && value.size() >= 3, "Invalid color profile from json file");
    calibration.defaultMatrix = ReadMatrix(value.at(0));

    auto toneCurve = std::make_shared<BodyToneCurve>();
    const Json& levels = value.at(1);
    // The count must match exactly, because the transform below writes through a plain iterator
    // and would run past the array if there were more levels.
    Require(levels.is_structured() && levels.size() == toneCurve->size(),
            "Invalid Lut profile from json file");
    std::ranges::transform(levels, toneCurve->begin(), &ReadInteger<std::uint16_t>);
    calibration.toneCurves.daylight = std::move(toneCurve);
    // Called for its checks alone: it throws unless the third element is a matrix too.
    ReadMatrix(value.at(2));
}

// Entries come sorted by name, not as written, because nlohmann::json keeps object keys in order.
// The normal and the fidelity list thus match index by index when both sections have the same
// keys.
std::vector<CalibratedPreset> ReadPresets(const Json& value, const NamedMatrices& matrices)
{
    std::vector<CalibratedPreset> presets;
    for (const auto& [name, entry] : value.items())
    {
        CalibratedPreset preset{{ICameraBody::StringToStringPresetID(name), ReadFloat(entry.at("Temp")),
                                 ReadFloat(entry.at("Tint"))}};
        // A matrix name that is not found is no error: before stays empty and after keeps its
        // default. The keys themselves must exist.
        const auto before = matrices.find(entry.at("MatrixBefore").get<std::string>());
        const auto after = matrices.find(entry.at("MatrixAfter").get<std::string>());
        if (before != matrices.end()) preset.before = before->second;
        if (after != matrices.end()) preset.after = after->second;
        presets.push_back(preset);
    }
    return presets;
}

// What changes with the ISO speed

/// Without a table, the value is the same for all images.
IsoSteps ReadIsoSteps(const Json& value, std::vector<IsoStep>& steps, float withoutTable,
                      std::optional<float> withoutIso)
{
    // The constant also holds for images without an ISO speed, and steps is left untouched.
    if (IsEmpty(value)) return withoutTable;
    Require(value.size() == 2, "An error occured pasring the coeffScales");
    const float above = ReadFloat(value.at("DefaultScale"));
    for (const Json& step : value.at("Scales"))
    {
        const float scale = ReadFloat(step.at("scale"));
        const Json& iso = step.at("iso");
        // The word "inf" becomes 2147483647, so its step covers every speed up to that number.
        steps.push_back(
            {iso == "inf" ? std::numeric_limits<std::int32_t>::max() : ReadInteger<std::uint32_t>(iso),
             scale});
    }
    // IsoSteps searches with lower_bound, which needs ascending speeds. With 400 giving 1.2 and
    // 100 giving 1, ISO 200 gets 1.2 and ISO 800 gets DefaultScale. Being stable, the sort lets
    // the first of two steps for the same speed win.
    std::ranges::stable_sort(steps, {}, &IsoStep::iso);
    // The result only views steps, so the vector must outlive it and not change afterwards.
    return {steps, above, withoutIso.value_or(above)};
}

// The result is indexed by channel: 0 is red, 1 green and 2 blue. A channel that is not listed
// stays empty.
std::array<std::vector<ISONoiseCoeff>, 3> ParseIsoNoiseCoeffsFromId(const Json& value)
{
    std::array<std::vector<ISONoiseCoeff>, 3> noise;
    for (const Json& block : value)
    {
        const auto name = block.at("Channel").get<std::string>();
        const int channel = name == "red" ? 0 : name == "green" ? 1 : name == "blue" ? 2 : -1;
        if (channel < 0)
            throw std::runtime_error(
                "`anonymous-namespace'::ParseIsoNoiseCoeffsFromId Unknown key for RBG channel " + name);
        std::vector<ISONoiseCoeff> rows;
        for (const Json& row : block.at("NoiseData"))
            rows.push_back(
                {ReadInteger<std::uint32_t>(row.at("iso")),
                 {ReadFloat(row.at("prnu")), ReadFloat(row.at("slope")), ReadFloat(row.at("darkNoise"))}});
        // The first block that has rows for a channel counts; later ones are still checked, then
        // dropped.
        if (noise[channel].empty()) noise[channel] = std::move(rows);
    }
    return noise;
}

RawNoiseTable ReadNoiseTable(const Json& value)
{
    RawNoiseTable table;
    for (const Json& mode : value)
        table.emplace(mode.at("Id").get<std::string>(), ParseIsoNoiseCoeffsFromId(mode.at("Data")));
    return table;
}

// DNG files

std::optional<std::vector<IntMatrix3x3>> ReadIntMatrices(const Json& parameters, const char* name)
{
    // A missing key gives no value, while a key with an empty list gives an empty vector.
    const auto found = parameters.find(name);
    if (found == parameters.end()) return std::nullopt;
    // Each matrix is a flat list of nine integers. The inner loop appends it once in its init part
    // and then fills it.
    std::vector<IntMatrix3x3> matrices;
    for (const Json& value : *found)
        for (IntMatrix3x3& matrix = matrices.emplace_back();
             const std::size_t i : {0, 1, 2, 3, 4, 5, 6, 7, 8})
            matrix[i] = ReadInteger<std::int32_t>(value.at(i));
    return matrices;
}

// Compares the whole spelling, scope included; any other text throws.
BaseExpCalcType ReadBaseExpCalcType(const std::string& name)
{
    if (name == "BaseExpCalcType::kUsingISO") return BaseExpCalcType::kUsingISO;
    Require(name == "BaseExpCalcType::kUsingExif", "An error occured pasring the BaseLineExposureCalcType");
    return BaseExpCalcType::kUsingExif;
}

// ColorMatrices, CameraCalibration and ChromaBlurRadius may be missing; the other keys are
// required. Both tables keep the order of the file.
TagDNGParams ReadDngParameters(const Json& value)
{
    TagDNGParams parameters;
    value.at("UniqueCameraModel").get_to(parameters.UniqueCameraModel);
    value.at("LocalizedName").get_to(parameters.LocalizedName);
    parameters.ColorMatrices = ReadIntMatrices(value, "ColorMatrices");
    parameters.BaseExpCalcType = ReadBaseExpCalcType(value.at("BaseExpCalcType").get<std::string>());
    parameters.BaselineNoise = ReadInteger<std::uint32_t>(value.at("BaselineNoise"));
    parameters.BaselineSharpness = ReadInteger<std::uint32_t>(value.at("BaselineSharpness"));
    parameters.AntiAliasStrength = ReadInteger<std::uint32_t>(value.at("AntiAliasStrength"));
    value.at("SerialNumberID").get_to(parameters.SerialNumberID);
    parameters.CameraCalibration = ReadIntMatrices(value, "CameraCalibration");
    if (const auto radius = value.find("ChromaBlurRadius"); radius != value.end())
        parameters.ChromaBlurRadius = {ReadInteger<std::uint32_t>(radius->at(0)),
                                       ReadInteger<std::uint32_t>(radius->at(1))};
    for (const Json& row : value.at("BaselineExposureTable"))
        parameters.BaselineExposureTable.push_back(
            {ReadInteger<std::int32_t>(row.at("iso")), row.at("be").get<double>()});
    for (const Json& row : value.at("WhiteLevelTable"))
        parameters.WhiteLevelTable.push_back(
            {ReadInteger<std::int32_t>(row.at("iso")), ReadInteger<std::uint32_t>(row.at("wl"))});
    return parameters;
}

// The frame

CropMargins ReadJpegCrop(const Json& document)
{
    // Without the key all margins are zero; with it, all four sides are required.
    const auto crop = document.find("JPEGCrop");
    if (crop == document.end()) return {};
    return {ReadInteger<int>(crop->at("left")), ReadInteger<int>(crop->at("top")),
            ReadInteger<int>(crop->at("right")), ReadInteger<int>(crop->at("bottom"))};
}

Vyk::Rect ReadOpticalBlack(const Json& document)
{
    const auto area = document.find("OPB");
    if (area == document.end() || IsEmpty(*area)) return {};
    const auto read = [&](int i) { return ReadInteger<int>(area->at(i)); };
    return {read(0), read(1), read(2), read(3)};
}

}  // namespace

std::unique_ptr<const CameraBodyFileData> ParseCameraBodyFile(const Json& document)
{
    // On the heap from the start, because the settings will point into this object. Handing on the
    // unique_ptr keeps those addresses, while copying or moving the object itself would not.
    auto data = std::make_unique<CameraBodyFileData>();
    CameraBodySettings& settings = data->settings;
    settings.jpegCrop = ReadJpegCrop(document);
    settings.opticalBlack = ReadOpticalBlack(document);
    RawNoiseTable noise = ReadNoiseTable(document.at("DenoiseRawData"));
    std::string noiseMode = document.value("RawNoiseSelectionMethod", "");
    const Json& transition = document.at("TemperatureTransition");
    const Json& noiseThreshold = document.at("NoiseThreshold");
    const Json& sensorSize = document.at("SensorSize");

    CameraBodyCalibration& calibration = data->calibration;
    const NamedMatrices matrices = ReadNamedMatrices(document.at("ColorProfileMatrices"));
    // The number is not compared with the known types here; CameraBodyFromFileFactory turns down a
    // body whose type is UnknownOrUndefined.
    settings.type = static_cast<BodyType>(ReadInteger<std::int32_t>(document.at("CameraBodyId")));
    document.at("CameraBodyName").get_to(data->name);
    // Points into data->name, which therefore has to be set before and stay unaltered afterwards.
    settings.name = data->name.c_str();
    calibration.lambdaGrid = ReadLambdaGrid(document.at("TemperatureTintToLambda"));
    ReadColorProfile(document.at("ColorProfile"), calibration);
    calibration.presets = ReadPresets(document.at("WBPresets"), matrices);
    calibration.fidelityPresets = ReadPresets(document.at("WBPresetsFidelity"), matrices);
    calibration.colors = FindColorEnds(matrices, "");
    calibration.fidelityColors = FindColorEnds(matrices, "Fidelity");
    settings.colors = {ReadFloat(transition.at("Low")), ReadFloat(transition.at("High"))};
    // This member took its default from colors when data was created, so without the assignment it
    // would keep 3425 and 4600 kelvin.
    settings.fidelityColors = *settings.colors;

    // Without a table the gain is 1. With one, an image of unknown speed gets DefaultScale,
    // whereas the saturation below falls back to 32767.
    settings.coefficient = ReadIsoSteps(document.at("CoeffScales"), data->coefficients, 1, std::nullopt);
    settings.saturation = ReadIsoSteps(document.at("SensorSaturation"), data->saturation, 32767, 32767);
    settings.evBiasToFidelity = ReadFloat(document.at("EvbiasToFidelity"));
    document.at("MustBeProperlyLinearized").get_to(settings.mustBeProperlyLinearized);
    // Needed for every body, because GetDenoiseRawCameraBody dereferences the optional without
    // asking. Both arguments are moved from and must not be used again.
    data->denoiseRawCameraBody.emplace(std::move(noise), std::move(noiseMode));
    document.at("HasDngGainMapSupport").get_to(settings.hasDngGainMapSupport);
    // Files must have the noise threshold, which nothing asks for.
    ReadFloat(noiseThreshold.at("Low"));
    ReadFloat(noiseThreshold.at("High"));
    settings.smallCrfSize = ReadInteger<int>(document.at("SmallCRFSize"));
    settings.crossTalkIntensity = ReadInteger<int>(document.at("CrossTalkIntensityAuto"));
    document.at("CafBodyIdentifier").get_to(data->cafBodyIdentifier);
    data->sensorWidth = ReadFloat(sensorSize.at("Width"));
    data->sensorHeight = ReadFloat(sensorSize.at("Height"));
    data->dngParameters = ReadDngParameters(document.at("DNGParams"));
    return data;
}
