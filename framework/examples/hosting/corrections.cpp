#include <Vyk/Core/Calibration/CafSelection.h>
#include <Vyk/Core/Calibration/CalibrationModuleContext.h>
#include <Vyk/Correction/Agent/CorAgent.h>
#include <Vyk/Correction/Functions/Function.h>
#include <Vyk/Correction/Functions/FunctionInfo.h>
#include <Vyk/Correction/Functions/PolynomFunction.h>
#include <Vyk/Correction/Functions/SimpleFunctions.h>
#include <Vyk/Correction/Models/CalDataFile.h>
#include <Vyk/Correction/Properties/ApiImageFiles.h>
#include <Vyk/Correction/Properties/ParamsNaming.h>
#include <Vyk/Correction/Serialization/ClassRegistry.h>
#include <Vyk/Foundation/Values/Dictionary.h>

#include "Example.h"

#include <algorithm>
#include <cmath>
#include <memory>

namespace
{

constexpr unsigned int kVignetting = 4;  ///< the defect type, which here is the id of its algorithm too
constexpr int kLight = 5000;             ///< of the radius; module and algorithm agree on this number

/// The work of a calibration tool: a lens that leaves 1 - r^2 / 8 of the light.
void WriteModule(const std::string& path)
{
    // The module applies to every image, its algorithms are active, and the sensor spans 3 x 2 units.
    const std::pair<int, float> constants[] = {{-1001, 1}, {-1003, 1}, {2000, 1}, {2100, -1.5}, {2101, 1.5},
                                               {2102, -1}, {2103, 1},  {2104, 0}, {-3003, 0}};
    const auto common = std::make_shared<FunctionInfoList>();
    for (const auto& [id, value] : constants)
        common->Add(new FunctionInfo(id, new FunctionData_Constant(value), "", true));

    auto* const light = new FunctionData_Polynom;
    light->AddMonom(1, {0});
    light->AddMonom(-0.125f, {2});
    light->SetGenericParamIdList({{GenericParamId::kFreeVariable, 0}});
    const auto functions = std::make_shared<FunctionInfoList>();
    functions->Add(new FunctionInfo(kLight, light, "", true));

    CalAlgoData data;
    data.GetModel().Set(CParamsNaming(), functions);
    OutputMemoryStream bytes;
    WriteDynObject(bytes, &data);
    auto* const record = new CalData(kVignetting, kVignetting);
    record->SetAlgoDataBytes(bytes.GetMemoryDataObject());

    CalDataStoreImpl store;
    store.GetCommonModel().Set(CParamsNaming(), common);
    store.AddCalData(record);
    CafInfo header;
    header.SetCafID("C1a");
    REQUIRE(SaveCalDataFile(path, CalDataFile(header, &store)));
}

/// The first way: ask the models, and correct in a pipeline of the host's own.
void EvaluateModel(const Vyk::Image& image)
{
    const Vyk::SharedPtr module(Vyk::LoadCafFile("lens.caf"));
    REQUIRE(module && module->ValidateImage(*image.GetExif(), image));
    const auto context = module->CreateContext(image, *image.GetExif());
    REQUIRE(context);
    const CompositeModel* const model = context->GetModuleData(Vyk::ProfileCorrection::Vignetting);
    REQUIRE(model);
    const std::unique_ptr<const Function> light(model->CreateFunction(kLight));
    REQUIRE(light->Eval(0.f) == 1 && light->Eval(1.f) == 0.875f);
}

/// Whether the colours lie in one plane or in three.
std::uint8_t& SampleAt(VYKImage& image, int x, int y, int color)
{
    const int step = image.GetNbInterlacingChannels();
    auto* const plane = static_cast<std::uint8_t*>(image.GetChannelBufferAddress(color / step));
    return plane[std::ptrdiff_t{y} * image.GetRowByteSize() + x * step + color % step];
}

/// For RGB images of 8 bits.
class Devignetting : public CCorAlgoBase
{
public:
    ~Devignetting() override { delete output_; }

private:
    /// With true, the output has memory for the region only. Its pixels keep their places in the whole image.
    bool IsVFRSupported() const override { return true; }

    bool Prepare(CompositeModel& model, const VYKImageInfo* info) override
    {
        light_.reset(model.CreateFunction(kLight));
        return CCorAlgoBase::Prepare(model, info);
    }

    bool Correct(VYKImage* input, VYKImage*& output, const Vyk::Rect* region) override
    {
        AllocateOutputImage(output_, *input, region, region);
        if (!output_) return false;
        const Vyk::Rect rect = region ? *region : input->GetValidRect();
        for (int y = rect.GetTop(); y <= rect.GetBottom(); ++y)
            for (int x = rect.GetLeft(); x <= rect.GetRight(); ++x)
            {
                float u, v;
                GetConversionPixelUniteCapteur().GetCapteurXY(x + 0.5f, y + 0.5f, u, v);
                const float gain = 1 / light_->Eval(std::hypot(u, v));
                for (int color = 0; color < 3; ++color)
                    SampleAt(*output_, x, y, color) = static_cast<std::uint8_t>(
                        std::clamp(SampleAt(*input, x, y, color) * gain + 0.5f, 0.f, 255.f));
            }
        output = output_;
        return true;
    }

    std::unique_ptr<const Function> light_;
    VYKImage* output_ = nullptr;
};

/// Blue was 100 everywhere. In the corner r^2 is 3.225, which leaves 0.597 of the light.
int BlueInCorner(VYKImageBase& image) { return SampleAt(*image.GetVYKImagePointer(), 0, 0, 2); }

/// The second way: an agent runs the host's algorithm for each record of the module.
void RunAgent()
{
    const std::unique_ptr<const CalDataStore> store(LoadCalDataStore("lens.caf"));
    VYKImageBase* loaded = nullptr;
    REQUIRE(store && LoadAPIImage(&loaded, "photo.tif"));
    const APIImagePtr image(loaded);

    CorAgent agent([](unsigned int id) -> CorAlgo* { return id == kVignetting ? new Devignetting : nullptr; },
                   false);
    REQUIRE(agent.SetProfile(store.get()));
    VYKImageBase* output = nullptr;
    CorUserPref corrected;
    VYKColorSpace colorSpace{};

    // For the part of an image that a window shows: prepare once, then run for each tile.
    REQUIRE(agent.Init(loaded, nullptr) == kCorrectionDone);
    REQUIRE(agent.Prepare(loaded, nullptr, nullptr, nullptr) == kCorrectionDone);
    const Vyk::Rect tile(0, 0, 64, 64);
    Vyk::Rect needed;  // the part of the image that the algorithms read for it
    REQUIRE(agent.PrepareROI(loaded, nullptr, &tile, needed));
    REQUIRE(agent.Execute(loaded, &output, nullptr, &corrected, colorSpace) == kCorrectionDone);
    const APIImagePtr part(output);
    REQUIRE(part->GetVYKImagePointer()->GetValidRect() == tile && BlueInCorner(*part) == 168);

    // The whole image in one call.
    REQUIRE(agent.Correct(loaded, nullptr, &output, &corrected, colorSpace, nullptr, nullptr) ==
            kCorrectionDone);
    const APIImagePtr whole(output);
    REQUIRE(BlueInCorner(*whole) == 168);
}

void Host()
{
    WriteModule("lens.caf");
    const auto image = MakePhotograph();
    REQUIRE(image->SaveDeduceFormat("photo.tif", {}, nullptr, nullptr));
    EvaluateModel(*image);
    RunAgent();
}

}  // namespace

int main() { return Run(Host); }
