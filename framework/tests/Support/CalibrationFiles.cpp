/*
 * Builds calibration files from function descriptions that refer to each other by id. The
 * constructor of ModuleWriter fills the common list with what the tests' modules share: reading
 * parameters from the image, choosing a focus and judging the image. SetLens and SetInRecord
 * collect further functions by defect type. Nothing reaches the disk until Write turns each of
 * these lists into a record and saves them with the header and the common list.
 */
#include "Support/CalibrationFiles.h"

#include <Vyk/Correction/Functions/GridFunction.h>
#include <Vyk/Correction/Functions/InterpolatedFunctions.h>
#include <Vyk/Correction/Functions/Interpolator.h>
#include <Vyk/Correction/Functions/PolynomFunction.h>
#include <Vyk/Correction/Functions/SimpleFunctions.h>
#include <Vyk/Correction/Functions/SwitchFunction.h>
#include <Vyk/Correction/Models/CalDataFile.h>
#include <Vyk/Correction/Models/CalDataStore.h>
#include <Vyk/Correction/Serialization/ClassRegistry.h>

#include <stdexcept>

namespace VykTest
{

namespace
{

// Ids used only within the file. The constructor ties each to a source and a key, as kApertureTag
// to "EXIF" and "33437".
enum Parameter : int
{
    kFocalTag = 1,
    kApertureTag,
    kIsoTag,
    kSoftwareTag,
    kWidthOfImage,
    kHeightOfImage,
    kFocusOfHost,
    kNoiseReductionTag = 212,
};

constexpr int kSizeSwitch = -391;
constexpr int kWidth = -81072000;
constexpr int kHeight = -81073000;
// Coefficient i has the id 5100 + i and its table 5200 + i, so the runs 5100 to 5103 and 5200 to
// 5203 must stay free of other functions.
constexpr int kFirstCoefficient = 5100;
constexpr int kFirstTable = 5200;
// The functions in LensData must answer at least this many values, as they are indexed without a
// check.
constexpr short kCoefficientCount = 4;

GenericParamId Reference(int functionId) { return {GenericParamId::kFunctionRef, functionId}; }

// Answers inRange where the range applies and otherwise what the last argument gives. The new
// switch takes that description over.
FunctionData* Choice(const vykFoundation::Range& range, float inRange, FunctionData* otherwise)
{
    auto* const choice = new FunctionData_Switch;
    choice->AddCase(range, new FunctionData_Constant(inRange));
    choice->SetDefaultFunctionData(otherwise);
    return choice;
}

FunctionData* SizeSwitch(const ModuleWriter::Sizes& sizes)
{
    constexpr float kUnsupportedResolution = -4;
    auto* const choice = new FunctionData_Switch;
    for (const auto& [width, height] : sizes)
    {
        // Width and height share one range, so that sizes are matched as pairs: 60x40 and 90x60 do
        // not admit 90x40.
        vykFoundation::Range range;
        range.AddInterval(Reference(kWidth), Interval(width));
        range.AddInterval(Reference(kHeight), Interval(height));
        choice->AddCase(range, new FunctionData_Constant(1));
    }
    choice->SetDefaultFunctionData(new FunctionData_Constant(kUnsupportedResolution));
    return choice;
}

/// The sum of coefficient i, a function of its own, times the radius to the power of i steps.
FunctionData* RadialPolynomial(short step)
{
    auto* const polynomial = new FunctionData_Polynom;
    std::vector<GenericParamId> variables;
    for (short i = 0; i < kCoefficientCount; ++i)
    {
        variables.push_back(Reference(kFirstCoefficient + i));
        // One exponent for each variable, in the order of the list below: the coefficients, then
        // the radius. For i = 3 and a step of 2 they are 0, 0, 0, 1, 6, which is coefficient 3
        // times r^6.
        std::vector<short> exponents(kCoefficientCount + 1);
        exponents[i] = 1;
        exponents.back() = i * step;
        polynomial->AddMonom(1, exponents);
    }
    // The radius comes last, to match exponents.back().
    variables.emplace_back(GenericParamId::kFreeVariable, 0);
    polynomial->SetGenericParamIdList(variables);
    return polynomial;
}

// One coefficient over the focal length, linear between the measured ones. The table names no
// variable of its own, so its caller has to pass the focal length.
FunctionData* DistortionTable(const LensData& lens, int coefficient)
{
    std::vector<std::vector<float>> points;
    std::vector<float> values;
    for (const float focal : lens.distortionFocals)
    {
        points.push_back({focal});
        values.push_back(lens.distortion(focal)[coefficient]);
    }
    auto* const table = new FunctionData_InterpolationOfValue;
    table->SetDatas(points, values, new Interpolator_Linear);
    return table;
}

FunctionData* VignettingGrid(const LensData& lens, int coefficient)
{
    // In the order of LensData::vignettingAxes. The distance is kChosenFocus, so the grid has a
    // value to work with even if the host sets none.
    constexpr int kAxisFunctions[] = {kFocal, kAperture, kChosenFocus};
    auto* const grid = new FunctionData_XMap(0, 0, Function_XMap::kMultilinear);
    std::vector<GenericParamId> variables;
    for (int axis = 0; axis < 3; ++axis)
    {
        // One node, as the focal length of a prime lens, is nothing to interpolate between.
        if (lens.vignettingAxes[axis].size() < 2) continue;
        variables.push_back(Reference(kAxisFunctions[axis]));
        // Dimensions and variables grow together, so a skipped axis leaves no gap: without the
        // focal length, the aperture becomes dimension 0.
        grid->SetDimensions(grid->GetDimensions() + 1);
        for (const float node : lens.vignettingAxes[axis])
            grid->AddInput(node, grid->GetDimensions() - 1);
    }
    grid->SetGenericParamIdList(variables);
    // Skipped axes take part here with their single node, so one value is added for each grid
    // point: 1 focal length, 3 apertures and 2 distances give 6. The distance runs fastest, the
    // last of the dimensions.
    for (const float focal : lens.vignettingAxes[0])
        for (const float aperture : lens.vignettingAxes[1])
            for (const float distance : lens.vignettingAxes[2])
                grid->AddOutput(lens.vignetting(focal, aperture, distance)[coefficient]);
    return grid;
}

}  // namespace

ModuleWriter::ModuleWriter(const std::string& id, const Sizes& sizes)
    : common_(std::make_shared<FunctionInfoList>())
{
    header_.SetCafID(id);
    header_.SetUIDescription("About " + id);
    header_.SetUIHelp("Help for " + id);

    for (const char* source : {"EXIF", "PrivateTag", "Image"})
        naming_.AddSourceDescriptor(source, 0, 0, 0);
    naming_.SetParamsNamingVect({{kFocalTag, "PrivateTag", "67", ""},
                                 {kApertureTag, "EXIF", "33437", ""},
                                 {kIsoTag, "PrivateTag", "53", ""},
                                 {kSoftwareTag, "EXIF", "305", ""},
                                 {kWidthOfImage, "Image", "0", ""},
                                 {kHeightOfImage, "Image", "1", ""},
                                 {kFocusOfHost, "ExtraData", "0", ""},
                                 {kNoiseReductionTag, "PrivateTag", "45", ""}});
    const std::pair<int, int> parameters[] = {{kFocal, kFocalTag},
                                              {kAperture, kApertureTag},
                                              {kIso, kIsoTag},
                                              {kWidth, kWidthOfImage},
                                              {kHeight, kHeightOfImage}};
    for (const auto& [function, parameter] : parameters)
        Set(function, new FunctionData_VKParamId(parameter));

    vykFoundation::Range withoutFocus, edited;
    // This range applies when the host's focus cannot be evaluated, and the constant 1000 then
    // takes its place.
    withoutFocus.SetEvaluationError({GenericParamId::kVKParam, kFocusOfHost});
    Set(kChosenFocus, Choice(withoutFocus, 1000, new FunctionData_VKParamId(kFocusOfHost)));
    edited.AddString({GenericParamId::kVKParam, kSoftwareTag}, "Editor");
    // Answers -7 for the software "Editor", whatever the size, and otherwise the answer of the
    // size switch: 1 for a listed size, -4 for others.
    Set(kImageMode, Choice(edited, -7, new FunctionData_Ref(kSizeSwitch)));
    Set(kSizeSwitch, SizeSwitch(sizes));

    // For the agent: the module applies, its algorithms are active, and the short side runs from -1 to 1.
    const float aspect = sizes.front()[0] / sizes.front()[1];
    // The first size sets the aspect, so the list must not be empty. The default of 60x40 gives
    // 1.5, and the long side runs from -1.5 to 1.5.
    const std::pair<int, float> constants[] = {{-1001, 1}, {2000, 1}, {2100, -aspect}, {2101, aspect},
                                               {2102, -1}, {2103, 1}, {2104, 0},       {-3003, 0}};
    for (const auto& [function, value] : constants)
        SetConstant(function, value);
}

ModuleWriter& ModuleWriter::Cancel(const std::string& id)
{
    header_.AddCanceledCafId(id);
    return *this;
}

ModuleWriter& ModuleWriter::Set(int functionId, FunctionData* data)
{
    common_->Add(new FunctionInfo(functionId, data, "", true));
    return *this;
}

ModuleWriter& ModuleWriter::SetInRecord(unsigned int defectType, int functionId, FunctionData* data)
{
    // The first function of a defect type finds a null pointer here and creates the list.
    std::shared_ptr<FunctionInfoList>& functions = records_[defectType];
    if (!functions) functions = std::make_shared<FunctionInfoList>();
    functions->Add(new FunctionInfo(functionId, data, "", true));
    return *this;
}

ModuleWriter& ModuleWriter::SetConstant(int functionId, float value)
{
    return Set(functionId, new FunctionData_Constant(value));
}

ModuleWriter& ModuleWriter::SetList(int functionId, const std::vector<float>& values)
{
    auto* const list = new FunctionData_ConstantList;
    for (const float value : values)
        list->AddConstant(value);
    return Set(functionId, list);
}

ModuleWriter& ModuleWriter::SetBroken(int functionId)
{
    // The polynomial is its free argument to the power of 1, so an evaluation without arguments
    // has nothing to put in.
    auto* const needsAnArgument = new FunctionData_Polynom;
    needsAnArgument->AddMonom(1, {1});
    needsAnArgument->SetGenericParamIdList({{GenericParamId::kFreeVariable, 0}});
    return Set(functionId, needsAnArgument);
}

ModuleWriter& ModuleWriter::SetLens(const LensData& lens)
{
    // A step of 1 gives the powers 0 to 3 of the radius, a step of 2 the powers 0, 2, 4 and 6.
    // Both records can use the same ids because each has a list of its own.
    SetInRecord(kDistortion, kRadialFactor, RadialPolynomial(1));
    SetInRecord(kVignetting, kRadialFactor, RadialPolynomial(2));
    for (int i = 0; i < kCoefficientCount; ++i)
    {
        SetInRecord(kDistortion, kFirstTable + i, DistortionTable(lens, i));
        // Passes the focal length to the table. The vignetting grid refers to its variables itself
        // and needs no such call.
        SetInRecord(kDistortion, kFirstCoefficient + i,
                    new FunctionData_Call(kFirstTable + i, {new FunctionData_Ref(kFocal)}));
        SetInRecord(kVignetting, kFirstCoefficient + i, VignettingGrid(lens, i));
    }
    return *this;
}

std::string ModuleWriter::Write(const std::string& path) const
{
    CalDataStoreImpl store;
    store.GetCommonModel().Set(naming_, common_);
    // The map is sorted downwards, so vignetting (4) is stored before distortion (2).
    for (const auto& [defectType, functions] : records_)
    {
        CalAlgoData data;
        // The naming stays empty, as the records get image parameters through common functions
        // such as kFocal.
        data.GetModel().Set(CParamsNaming(), functions);
        OutputMemoryStream bytes;
        // The record gets the serialised bytes and not the model, so data may end with this pass
        // of the loop.
        WriteDynObject(bytes, &data);
        auto* const record = new CalData(defectType, defectType);
        record->SetAlgoDataBytes(bytes.GetMemoryDataObject());
        store.AddCalData(record);
    }
    if (!SaveCalDataFile(path, CalDataFile(header_, &store)))
        throw std::runtime_error("cannot write " + path);
    return path;
}

}  // namespace VykTest
