/*
 * Loads a recording file into one ScenarioModels object and gives read access to its parts.
 * LoadFromFile first gathers the recordings in a local vector, through BuildRecordingsFromFile and
 * ReadRecord, and then lets ComputeScenarioModels rebuild the models from them. The getters return
 * references into that same object, so what they show changes with the next load.
 */
#include <Vyk/Diagnostics/Recording/ScenarioKeys.h>
#include <Vyk/Diagnostics/Replay/ScenarioManager.h>
#include <Vyk/Foundation/Files/PathStrings.h>
#include <Vyk/Foundation/Lua/LuaSerializer.h>
#include <Vyk/Foundation/Text/TextTools.h>
#include <Vyk/Foundation/Values/ValueArray.h>

#include "Diagnostics/Replay/ModelBuilder.h"
#include "Foundation/Log/FrameworkLog.h"

#include <optional>

namespace Vyk
{

namespace
{

constexpr const char* kReader = "Vyk::ScenarioManager::BuildRecordingsFromFile";

/// The field, whatever its type.
const Value& CheckValueType(const Dictionary& record, ValueType expected, const std::string& key)
{
    const Value& value = record[key];
    if (!value.IsTypeEqual(expected))
        LogWarningFmt("{}: ValueType is not correct in  \"{}\" field(Actual = {}, Expected = {}) ",
                      "Vyk::CheckValueType", key, value.Type(), expected);
    return value;
}

// The text must be a whole count of nanoseconds, such as "2000000" for 2 ms. Empty means the
// record can't be placed in time, and ReadRecord gives it up.
std::optional<std::chrono::nanoseconds> ReadTime(const Value& text, const char* what, const std::string& key)
{
    long long count = 0;
    if (StringToLL(text.AsCStr(), count)) return std::chrono::nanoseconds(count);
    LogWarningFmt("{}: Can't convert the {} ({})", kReader, what, key);
    return std::nullopt;
}

void ReadRecord(const Dictionary& record, std::vector<ScenarioRecording>& recordings)
{
    const Value& className = CheckValueType(record, ValueType::String, kScenarioKeyClassName);
    const Value& instanceId = CheckValueType(record, ValueType::String, kScenarioKeyInstanceId);
    const Value& actionName = CheckValueType(record, ValueType::String, kScenarioKeyAction);
    const Value& parameters = CheckValueType(record, ValueType::Dictionary, kScenarioKeyParameters);
    const Value& timeText = CheckValueType(record, ValueType::String, kScenarioKeyTimeStamp);
    const Value& absoluteText = CheckValueType(record, ValueType::String, kScenarioKeyAbsoluteTimeStamp);

    // The action is built from the two texts before the times are read, so a record with an
    // unknown action brings just that one warning and none about its times.
    const ScenarioAction action{std::string(className.AsCStr()), std::string(actionName.AsCStr())};
    if (action.GetName() == ScenarioAction::ClassName::Undefined || action.GetActionAsString() == "Undefined")
    {
        LogWarningFmt("{}: An error has occurred when trying to match the value of className or action",
                      kReader);
        return;
    }
    const auto time = ReadTime(timeText, "time stamp", kScenarioKeyTimeStamp);
    if (!time) return;
    const auto absoluteTime = ReadTime(absoluteText, "absolute time stamp", kScenarioKeyAbsoluteTimeStamp);
    if (!absoluteTime) return;
    recordings.emplace_back(instanceId.AsCStr(), action, parameters.AsDictionary(), *time, *absoluteTime);
}

/// Appends the records of a recording file; those that cannot be understood are logged and left out. False
/// when the file is no recording.
bool BuildRecordingsFromFile(const std::string& path, std::vector<ScenarioRecording>& recordings)
{
    if (GetFileExtension(path) != "lua")
        return FailFmt("{} : Input file is not a lua file ({})", kReader, path);
    constexpr const char* kGlobal = "ScenarioRecordings";
    // A global of another type than an array ends the load here, before anything is appended.
    const Value content = LuaSerializer::ReadValueFromFile(path, kGlobal);
    if (!content.IsTypeEqual(ValueType::ValueArray))
        return FailFmt("{}: ValueType is not correct in \"{}\" (Actual = {}, Expected = {})", kReader,
                       kGlobal, content.Type(), ValueType::ValueArray);

    const ValueArray& records = content.AsValueArray();
    // Reserves for the best case, in which no record is dropped, on top of what the vector already
    // holds.
    recordings.reserve(recordings.size() + records.Count());
    for (const Value& record : records)
        ReadRecord(record.AsDictionary(), recordings);
    return true;
}

}  // namespace

// The models exist from the start, so the getters can dereference models_ before the first load;
// the lists are then empty and the save time is zero.
ScenarioManager::ScenarioManager() : models_(std::make_unique<ScenarioModels>()) {}

// Defined here because unique_ptr needs the complete ScenarioModels to delete it, and
// ModelBuilder.h supplies that type.
ScenarioManager::~ScenarioManager() = default;

bool ScenarioManager::LoadFromFile(const std::string& path)
{
    constexpr const char* kName = "Vyk::ScenarioManager::LoadFromFile";
    std::vector<ScenarioRecording> recordings;
    // A file that can't be read as a recording leaves the models of the previous load in place,
    // since they are not touched until the next step.
    if (!BuildRecordingsFromFile(path, recordings))
        return FailFmt("{}: Failed to build Scenario from file [{}]", kName, path);
    // The models are changed in place, so after a false result they no longer have to match the
    // previous load. FailFmt runs only when the computation returned false.
    return ComputeScenarioModels(recordings, *models_) ||
           FailFmt("{}: An error has occurred while computing agent scenario list", kName);
}

// The reference lives as long as the manager, but elements that a caller points to may go when
// another file is loaded.
const std::list<AgentScenario>& ScenarioManager::GetAgentScenarioList() const { return models_->agents; }

const std::list<TargetScenario>& ScenarioManager::GetTargetScenarioList() const { return models_->targets; }

const std::list<ThreadGraphScenario>& ScenarioManager::GetThreadGraphScenarioList() const
{
    return models_->graphs;
}

const Dictionary& ScenarioManager::GetEngineConfigScenario() const { return models_->engineConfig; }

const std::chrono::nanoseconds& ScenarioManager::GetSaveTimeStamp() const { return models_->saveTime; }

}  // namespace Vyk
