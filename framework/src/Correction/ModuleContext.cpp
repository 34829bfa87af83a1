/*
 * Builds and manages the state that one correction needs for one image: a copy of its Exif data,
 * extra values with defaults, an evaluator that reads both, and a model for each slot the module
 * has data for. CreateContext fills these in that order and hands the result to the caller, who
 * ends it with DestroyContext. SetFocalLength and writes through GetExtraData change only the
 * inputs. The evaluator keeps its collected values until Recollect runs.
 */
#include <Vyk/Correction/ExtraData.h>
#include <Vyk/Correction/Models/CompositeModel.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/Exif.h>

#include "Correction/ModuleData.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/CalibratedTags.h"

namespace vykCorrection
{

/// Each member refers to those before it.
struct ModuleContext
{
    // Members are destroyed in reverse order, so the models go before the evaluator they point to,
    // and the evaluator before the data its sources read.
    Vyk::Exif exif;
    ExtraData extraData;
    std::unique_ptr<GlobalParamEvaluator> evaluator;
    std::array<std::unique_ptr<CompositeModel>, kSlotDefectTypes.size()> models;
};

namespace
{

// Defaults go in first, so a usable distance from the tags can replace one of them: 2.5 replaces
// 1000, while a missing, zero or negative distance leaves 1000.
void Seed(ExtraData& data, const VYKExif& exif)
{
    constexpr std::pair<unsigned int, float> kDefaults[] = {
        {ExtraData::kFocusDistance, 1000}, {10, 1}, {11, 1}, {12, 0}, {13, 0}, {14, 0}, {15, 0.5f}};
    for (const auto& [key, value] : kDefaults)
        data.SetProperty(key, value);

    const VYKPropertyID tag = Vyk::FindCalibratedTag(exif, Tags::kSubjectDistance);
    if (float distance = 0; exif.GetTagValueAs(tag, &distance) && distance > 0)
        data.SetProperty(ExtraData::kFocusDistance, distance);
    else
        Vyk::LogInfoFmt("{}:{} : No Subject Distance in exif.", "vykCorrection::CreateContext", __LINE__);
}

}  // namespace

ModuleContext* CreateContext(const ModuleData* module, const VYKExif& exif, int width, int height,
                             Vyk::ImageOrientation orientation)
{
    if (!IsDeserialized(module)) return nullptr;
    auto context = std::make_unique<ModuleContext>();
    VYKExif& tags = *context->exif.GetInternalExif();
    // Works on a forced copy, so a later SetFocalLength does not touch the caller's Exif data.
    if (!VYKExif_Copy(&exif, &tags, true)) return nullptr;
    Seed(context->extraData, tags);

    auto sources =
        std::make_unique<PropertySourceCollection>(DescribeImage(tags, width, height), module->Naming());
    // Must come before the evaluator is built, because its constructor collects the values at
    // once.
    sources->AddUserPropertySource(&context->extraData);
    context->evaluator = std::make_unique<GlobalParamEvaluator>(sources.release(), module->Naming());

    for (std::size_t slot = 0; slot < context->models.size(); ++slot)
    {
        // The slot keeps its null model, which GetModuleData then returns.
        if (!module->algoData[slot]) continue;
        context->models[slot] = std::make_unique<CompositeModel>(
            &module->store->GetCommonModel(), &module->algoData[slot]->GetModel(), orientation);
        context->models[slot]->SetGlobalParamEvaluator(context->evaluator.get());
    }
    return context.release();
}

void DestroyContext(ModuleContext* context) { delete context; }

CompositeModel* GetModuleData(ModuleContext* context, int slot)
{
    // A null context, a slot out of range and a slot without data all give null.
    return context && slot >= 0 && slot < std::ssize(context->models) ? context->models[slot].get() : nullptr;
}

ExtraData* GetExtraData(ModuleContext* context) { return context ? &context->extraData : nullptr; }

void SetFocalLength(ModuleContext* context, float focal)
{
    if (!context) return;
    // A calibration file may read either tag.
    for (const char* key : {Vyk::Exif::kMetaDataFocalLengthKey, Vyk::Exif::kMetaDataVykFocalLengthKey})
        context->exif.SetValue(key, focal);
}

void Recollect(ModuleContext* context)
{
    if (context) context->evaluator->CollectGlobalParamValues();
}

}  // namespace vykCorrection
