/*
 * Offers calibration files to callers as modules that are created, queried and destroyed through
 * free functions. CreateModule reads the whole store and the list of valid image sizes but leaves
 * the algorithm data encoded; DeserializeAlgoData decodes it later and fills the module's slots.
 * LoadModuleInfo needs no module and reads only the header. Failures are logged within the scope
 * of the file and reported as false or null.
 */
#include <Vyk/Correction/Functions/FunctionInfo.h>
#include <Vyk/Correction/Functions/SwitchFunction.h>
#include <Vyk/Correction/Models/CalDataFile.h>
#include <Vyk/Correction/ModuleApi.h>
#include <Vyk/Correction/Serialization/Streams.h>

#include "Correction/ModuleData.h"
#include "Correction/ToInteger.h"
#include "Foundation/Errors/ExceptionBarrier.h"
#include "Foundation/Log/FileLog.h"

#include <algorithm>
#include <optional>

namespace vykCorrection
{

using namespace Vyk;

namespace
{

constexpr const char* kUnusableStream = "InputFileStream not usable";
constexpr const char* kUnexpectedException = "An unexpected exception occurred during deserialization";

std::string Explain(const StreamException& exception)
{
    switch (exception.GetError())
    {
        case StreamException::Unspecified: return "An unspecified exception occurred during deserialization";
        case StreamException::InputUnexpectedEof:
        case StreamException::InputCannotRead:
        case StreamException::CannotCreateSerializer:
        case StreamException::UnexpectedModel:
            return "An exception occurred during deserialization. Error " + exception.GetDescription();
        case StreamException::VersionNotSupported:
            return "The CalAlgoData version of the .caf is no more supported";
        case StreamException::DynObjectMismatching: return "Dynobject mismatching";
        case StreamException::CannotCreateDynObject: return "Cannot create a dynobject";
        default: return kUnexpectedException;
    }
}

std::unique_ptr<CalDataStoreImpl> ReadStore(InputStream& stream)
{
    try
    {
        // The file does not delete its store, so it may go out of scope once the unique_ptr has
        // taken over. The cast holds because loading always creates a CalDataStoreImpl.
        if (CalDataFile file; file.Load_throws(stream))
            return std::unique_ptr<CalDataStoreImpl>(static_cast<CalDataStoreImpl*>(file.GetCalDataStore()));
    }
    catch (const StreamException& exception)
    {
        LogErrorFmt("{}", Explain(exception));
    }
    catch (...)
    {
        LogErrorFmt(kUnexpectedException);
    }
    // Also reached after either catch, so an exception leaves two log entries: its cause and this
    // one.
    return FailFmt<nullptr>("couldn't load CalDataFile");
}

/// The one value that the range allows for a function.
std::optional<int> SingleValue(const vykFoundation::Range& range, int functionId)
{
    std::vector<Interval> intervals;
    range.GetIntervalList(GenericParamId(GenericParamId::kFunctionRef, functionId), intervals);
    // Only one interval with equal ends names a single value. A true span or several intervals
    // give nothing.
    if (intervals.size() != 1 || intervals[0].GetMinValue() != intervals[0].GetMaxValue()) return {};
    // Adding a half rounds to the nearest integer: 3999.8 becomes 4000.3 and gives 4000.
    return ToInteger(intervals[0].GetMinValue() + 0.5f);
}

/// The sizes are the cases of a switch over width and height.
std::optional<std::vector<ModuleData::Size>> ReadValidSizes(const Model& model)
{
    constexpr int kSizeSwitch = -391;
    constexpr int kImageWidth = -81072000;
    constexpr int kImageHeight = -81073000;
    const FunctionInfoList* const functions = model.GetFunctionInfoList();
    const FunctionInfo* const info = functions ? functions->Find(kSizeSwitch) : nullptr;
    const auto* const choice =
        info ? dynamic_cast<const FunctionData_Switch*>(info->GetFunctionData()) : nullptr;
    // No result means that the model has no such switch, which differs from a switch without
    // cases.
    if (!choice) return {};

    std::vector<ModuleData::Size> sizes;
    for (const FunctionData_Switch::Case& size : choice->GetCaseList())
    {
        const std::optional<int> width = SingleValue(size.GetRange(), kImageWidth);
        const std::optional<int> height = SingleValue(size.GetRange(), kImageHeight);
        // One case without an exact width and height discards all sizes, so a partial list is not
        // mistaken for the full one.
        if (!width || !height) return {};
        sizes.push_back({*width, *height});
    }
    return sizes;
}

}  // namespace

bool LoadModuleInfo(const std::string& path, std::string& cafId, std::vector<std::string>& canceledIds,
                    std::string& description, std::string& help)
{
    const FileLogScope log(path);
    InputFileStream stream(path);
    if (!stream.IsUsable()) return FailFmt(kUnusableStream);
    try
    {
        CafInfo header;
        stream >> header;
        // The outputs are assigned only after the header has been read, so a stream error leaves
        // them as they were.
        cafId = header.GetCafId();
        canceledIds = header.GetCanceledCafId();
        description = header.GetUIDescription();
        help = header.GetUIHelp();
        return true;
    }
    catch (const StreamException& exception)
    {
        return FailFmt("Stream exception while loading CAF: error {}", exception.GetDescription());
    }
    catch (const std::exception& exception)
    {
        return FailFmt("Exception while loading CAF: {}", exception.what());
    }
}

ModuleData* CreateModule(const std::string& path)
{
    const FileLogScope log(path);
    InputFileStream stream(path);
    if (!stream.IsUsable()) return FailFmt<nullptr>(kUnusableStream);
    auto module = std::make_unique<ModuleData>();
    module->store = ReadStore(stream);
    if (!module->store) return nullptr;

    // Missing sizes are no reason to fail: the module is returned all the same and reports 0 valid
    // sizes.
    if (auto sizes = ReadValidSizes(module->store->GetCommonModel()))
        module->validSizes = *std::move(sizes);
    else
        LogDebugFmt("{}: Unable to get valid sizes from caf '{}'", "vykCorrection::CreateModule", path);
    // The caller now owns the module and gives it back through DestroyModule.
    return module.release();
}

void DestroyModule(ModuleData* module) { delete module; }

bool DeserializeAlgoData(ModuleData* module)
{
    if (!module) return false;
    for (CalData* const record : module->store->GetCalDataVector())
    {
        const auto slot = std::ranges::find(kSlotDefectTypes, record->GetDefectType());
        // Records whose defect type has no slot stay encoded.
        if (slot == kSlotDefectTypes.end()) continue;
        const auto decode = [&] { return record->DeserializeAlgoData(); };
        // The slot only borrows the object, which belongs to the record in the module's store. A
        // failed decoding leaves the slot alone; of two records with the same type, the later one
        // that decodes wins.
        if (const auto* data =
                CallAndLogExceptions("vykCorrection::DeserializeAlgoData", decode).value_or(nullptr))
            module->algoData[slot - kSlotDefectTypes.begin()] = data;
    }
    // Set even if some records could not be decoded, so it tells that decoding has run, not that
    // each slot is filled.
    module->isDeserialized = true;
    return true;
}

bool IsDeserialized(const ModuleData* module) { return module && module->isDeserialized; }

int GetNumberOfValidSizes(const ModuleData* module)
{
    return module ? static_cast<int>(module->validSizes.size()) : 0;
}

bool GetValidSizeAt(const ModuleData* module, int index, int& width, int& height)
{
    // A null module has 0 sizes, so this check rejects it as well, before anything is
    // dereferenced. The outputs then stay unchanged.
    if (index < 0 || index >= GetNumberOfValidSizes(module)) return false;
    width = module->validSizes[index].width;
    height = module->validSizes[index].height;
    return true;
}

}  // namespace vykCorrection
