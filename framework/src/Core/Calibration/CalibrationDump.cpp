/*
 * Writes a JSON report that sets a calibration module's answers beside the matching tags of an
 * image. DumpCafInfoIntoFile adds the focus, the focal length and then the parameters of a table,
 * each through AddEntry. Every question runs behind its own exception barrier, so one failure does
 * not lose the rest. The file is opened only once the whole document has been built.
 */
#include <Vyk/Core/Calibration/CalibrationModule.h>
#include <Vyk/Foundation/Threads/Locks.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Exif/TagNames.h>

#include "Foundation/Errors/ExceptionBarrier.h"
#include "Foundation/Files/SafeFileWriter.h"
#include "Foundation/Log/FrameworkLog.h"

#include <nlohmann/json.hpp>

namespace Vyk
{

namespace
{

using Json = nlohmann::json;

constexpr const char* kOperation = "Vyk::CalibrationModule::DumpCafInfoIntoFile";

// The key selects the tag and also names the entry. All functions must share the signature of
// GetIso, whose type the table uses.
constexpr std::pair<const char*, decltype(&vykCorrection::GetIso)> kParameters[] = {
    {Exif::kMetaDataApertureKey, vykCorrection::GetAperture},
    {Exif::kMetaDataIsoSpeedRatingKey, vykCorrection::GetIso},
    {Exif::kMetaDataVykSharpenKey, vykCorrection::GetSharpen},
    {Exif::kMetaDataVykNoiseReductionKey, vykCorrection::GetNoiseReduction},
    {Exif::kMetaDataExifDigitalZoomRatioKey, vykCorrection::GetDigitalZoom}};

/// Puts what the module answers beside the value of the tag. A function that fails has the value null: the
/// dump is wanted most when something is wrong.
template <class Ask>
void AddEntry(Json& document, const Exif& exif, const char* key, Ask askModule, double unit = 1)
{
    // The answer must be a JSON object, because the tag's value is added to it as a further
    // member.
    Json entry = CallAndLogExceptions(kOperation, askModule).value_or(Json{{"CafValue", nullptr}});
    bool known = false;
    const float value = exif.GetValue(key).As<float>(&known);
    // Dividing by the unit makes the two values comparable: a focus tag of 250 centimetres is
    // written as 2.5 metres. A missing tag is written as null, not as zero.
    entry["ExifValue"] = known ? Json(value / unit) : Json();
    document[FindTagName(VYKPropertyID(std::string(key)), IFDNames)] = std::move(entry);
}

// The member's name tells a reader what was found: CafValue for a known focus, CafRange for a
// range. With neither, the object is empty and the entry shows only the tag's value.
Json DescribeFocus(const CalibrationModule& module, const Exif& exif)
{
    if (!module.IsFocusUnknown(exif)) return {{"CafValue", module.GetFocus(exif)}};
    if (std::vector<float> range; module.GetFocusRange(exif, range)) return {{"CafRange", range}};
    LogWarningFmt("{}::{} : Cannot get focus range from CAF: {}", kOperation, __LINE__, module.GetPath());
    return Json::object();
}

Json DescribeFocalLength(const CalibrationModule& module, const Exif& exif)
{
    float min = -1, max = -1;
    const float focal = module.GetFocalLength(exif, min, max);
    // The limits mean something only when the module calls the focal length ambiguous, so
    // otherwise they are left out.
    if (module.IsFocalAmbiguous(exif)) return {{"IsAmbiguous", true}, {"CafRange", {min, max}}};
    return {{"IsAmbiguous", false}, {"CafValue", focal}};
}

}  // namespace

bool CalibrationModule::DumpCafInfoIntoFile(const Exif& exif, const std::string& path) const
{
    constexpr double kCentimetresPerMetre = 100;
    Json document = {{"ModuleID", moduleId_}};
    AddEntry(
        document, exif, Exif::kMetaDataVykFocusingDistanceKey, [&] { return DescribeFocus(*this, exif); },
        kCentimetresPerMetre);
    AddEntry(document, exif, Exif::kMetaDataFocalLengthKey, [&] { return DescribeFocalLength(*this, exif); });
    for (const auto& parameter : kParameters)
        AddEntry(document, exif, parameter.first, [&] {
            // This reads the module's data directly and needs the lock, whereas the two questions
            // above go through methods that take it themselves.
            const ScopeLocker lock(CriticalSection());
            float value = -1;
            const bool known = parameter.second(moduleData_.get(), *exif.GetInternalExif(), value);
            // The initial -1 does not reach the file, because a value is written only if the
            // function reports success.
            return Json{{"CafValue", known ? Json(value) : Json()}};
        });

    // The identifier comes from the file and need not be UTF-8.
    const std::string text = document.dump(2, ' ', false, Json::error_handler_t::replace);
    SafeFileWriter file(path);
    if (!file.IsOpen())
        return FailFmt("{}::{} : Cannot open file for writing: {}", kOperation, __LINE__, path);
    // The file is committed only after a complete write, and a failure of either step is returned
    // to the caller.
    return file.Write(text.data(), text.size()) && file.Commit();
}

}  // namespace Vyk
