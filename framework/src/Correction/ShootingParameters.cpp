/*
 * Answers questions about a shot, such as its aperture, ISO or focus distance, by evaluating the
 * correction module's common model against the image's EXIF data. Each query builds a short-lived
 * evaluator from the EXIF description and the module's naming, then passes it to the model along
 * with the module's store. Numbers come back through reference parameters and the bool tells
 * whether the query worked, except for the focus range, which is returned as a vector. A null
 * module gives false or an empty vector.
 */
#include <Vyk/Correction/Models/CommonModelQueries.h>
#include <Vyk/Metadata/Exif/ExifStore.h>

#include "Correction/ModuleData.h"
#include "Foundation/Log/FileLog.h"
#include "Metadata/Exif/CalibratedTags.h"

namespace vykCorrection
{

namespace
{

// Functions of the common model.
constexpr int kAperture = -81010000;
constexpr int kIso = -81020000;
constexpr int kSharpen = -81040000;
constexpr int kDigitalZoom = -81060000;

constexpr int kNoiseReductionParameter = 212;

GlobalParamEvaluator ParametersOf(const ModuleData& module, const VYKExif& exif)
{
    return GlobalParamEvaluator(DescribeImage(exif), module.Naming());
}

bool Evaluate(int functionId, const ModuleData* module, const VYKExif& exif, float& value)
{
    if (!module) return false;
    // A model that lacks the function still counts as success, and value keeps what the caller put
    // there, so it has to be preset.
    if (!module->store->GetCommonModel().HasFunction(functionId)) return true;
    const GlobalParamEvaluator parameters = ParametersOf(*module, exif);
    return EvaluateCommonModelFunction(functionId, module->store.get(), &parameters, value);
}

}  // namespace

bool GetAperture(const ModuleData* module, const VYKExif& exif, float& value)
{
    return Evaluate(kAperture, module, exif, value);
}

bool GetIso(const ModuleData* module, const VYKExif& exif, float& value)
{
    return Evaluate(kIso, module, exif, value);
}

bool GetSharpen(const ModuleData* module, const VYKExif& exif, float& value)
{
    return Evaluate(kSharpen, module, exif, value);
}

bool GetDigitalZoom(const ModuleData* module, const VYKExif& exif, float& value)
{
    return Evaluate(kDigitalZoom, module, exif, value);
}

bool GetNoiseReduction(const ModuleData* module, const VYKExif& exif, float& value)
{
    // This reads a global parameter straight from the evaluator, so the module's store is not
    // involved; the null test must come first because ParametersOf needs a module.
    return module && ParametersOf(*module, exif).GetGlobalParamFloat(kNoiseReductionParameter, value);
}

bool GetFocalLengthAmbiguity(const ModuleData* module, const VYKExif& exif, float& min, float& max,
                             float& focal)
{
    if (!module) return false;
    const GlobalParamEvaluator parameters = ParametersOf(*module, exif);
    const float recorded = GetCommonModelFocalLength(module->store.get(), &parameters);
    // Without a focal length it is 0.
    if (recorded == 0) return Vyk::MissFmt("negative focal length");
    // Written as a negation so that NaN, for which recorded > 0 is false, is rejected along with
    // negative numbers.
    if (!(recorded > 0)) return Vyk::FailFmt("negative focal length");
    // Set before the search, so that without a matching triple the caller still gets the recorded
    // length in all three, although the result is false.
    min = max = focal = recorded;

    // Triples: what the lens records, and the ends of the range that this stands for.
    constexpr float kTolerance = 0.1f;
    const std::vector<float> list = GetCommonModelFocalLengthAmbiguities(module->store.get(), &parameters);
    // Adding to i instead of subtracting from the size keeps an empty list from wrapping around,
    // and skips an incomplete triple at the end.
    for (std::size_t i = 0; i + 2 < list.size(); i += 3)
    {
        // With the triple 50, 48, 52, a recorded 50.05 lies within 0.1 of 50 and gives focal 50,
        // min 48 and max 52. The first match wins.
        if (!(list[i] - kTolerance <= recorded && recorded <= list[i] + kTolerance)) continue;
        focal = list[i];
        min = list[i + 1];
        max = list[i + 2];
        return true;
    }
    return false;
}

std::vector<float> GetFocusRange(const ModuleData* module, const VYKExif& exif)
{
    if (!module) return {};
    const GlobalParamEvaluator parameters = ParametersOf(*module, exif);
    return GetCommonModelFocusRange(module->store.get(), &parameters);
}

bool GetImageFocus(const ModuleData* module, const VYKExif& exif, float& distance)
{
    // Cleared first, so that a missing module leaves 0 behind.
    distance = 0;
    if (!module) return Vyk::FailFmt("{}: No module data", "vykCorrection::GetImageFocus");
    const GlobalParamEvaluator parameters = ParametersOf(*module, exif);
    // A nonzero answer means that the distance comes from the EXIF tag, and then success depends
    // on reading that tag; otherwise the model supplies the distance itself.
    if (GetCommonModelFocusFromExif(module->store.get(), &parameters) != 0)
        return exif.GetTagValueAs(Vyk::FindCalibratedTag(exif, Tags::kSubjectDistance), &distance);
    distance = GetCommonModelFocusDistance(module->store.get(), &parameters);
    return true;
}

}  // namespace vykCorrection
