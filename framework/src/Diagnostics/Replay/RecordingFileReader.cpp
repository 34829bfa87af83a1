/*
 * Turns the Lua array ScenarioRecordings of a file into ScenarioRecording entries.
 * BuildRecordingsFromFile judges the file as a whole and alone can fail; it hands each element to
 * ReadRecord, which appends one recording or none. A field of the wrong type only causes a
 * warning, while an unknown class or action, or a time that is no number, drops the record.
 */
#include "Diagnostics/Replay/RecordingFileReader.h"

#include <Vyk/Diagnostics/Recording/ScenarioKeys.h>
#include <Vyk/Foundation/Files/PathStrings.h>
#include <Vyk/Foundation/Lua/LuaSerializer.h>
#include <Vyk/Foundation/Text/TextTools.h>
#include <Vyk/Foundation/Values/ValueArray.h>

#include "Foundation/Log/FrameworkLog.h"

#include <optional>

namespace Vyk
{

namespace
{

constexpr const char* kName = "Vyk::ScenarioManager::BuildRecordingsFromFile";

/// The field, whatever its type.
const Value& CheckValueType(const Dictionary& record, ValueType expected, const std::string& key)
{
    const Value& value = record[key];
    if (!value.IsTypeEqual(expected))
        LogWarningFmt("{}: ValueType is not correct in  \"{}\" field(Actual = {}, Expected = {}) ",
                      "Vyk::CheckValueType", key, value.Type(), expected);
    return value;
}

// Times are stored as text holding a count of nanoseconds, so "1500" becomes 1500 ns. An empty
// result tells ReadRecord to drop the record; what and key only serve the warning.
std::optional<std::chrono::nanoseconds> ReadTime(const Value& text, const char* what, const std::string& key)
{
    long long count = 0;
    if (StringToLL(text.AsCStr(), count)) return std::chrono::nanoseconds(count);
    LogWarningFmt("{}: Can't convert the {} ({})", kName, what, key);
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

    const ScenarioAction action{std::string(className.AsCStr()), std::string(actionName.AsCStr())};
    // Both tests are needed: a known class can still come with an action that it doesn't have.
    if (action.GetName() == ScenarioAction::ClassName::Undefined || action.GetActionAsString() == "Undefined")
    {
        LogWarningFmt("{}: An error has occurred when trying to match the value of className or action",
                      kName);
        return;
    }
    const auto time = ReadTime(timeText, "time stamp", kScenarioKeyTimeStamp);
    if (!time) return;
    const auto absoluteTime = ReadTime(absoluteText, "absolute time stamp", kScenarioKeyAbsoluteTimeStamp);
    if (!absoluteTime) return;
    // Reached only when both times could be read, so the two dereferences are valid.
    recordings.emplace_back(instanceId.AsCStr(), action, parameters.AsDictionary(), *time, *absoluteTime);
}

}  // namespace

bool BuildRecordingsFromFile(const std::string& path, std::vector<ScenarioRecording>& recordings)
{
    if (GetFileExtension(path) != "lua")
        return FailFmt("{} : Input file is not a lua file ({})", kName, path);
    constexpr const char* kGlobal = "ScenarioRecordings";
    const Value content = LuaSerializer::ReadValueFromFile(path, kGlobal);
    if (!content.IsTypeEqual(ValueType::ValueArray))
        return FailFmt("{}: ValueType is not correct in \"{}\" (Actual = {}, Expected = {})", kName, kGlobal,
                       content.Type(), ValueType::ValueArray);

    const ValueArray& records = content.AsValueArray();
    // Earlier entries stay, so their number counts too: 3 present and 5 records reserve 8. Dropped
    // records merely leave spare room.
    recordings.reserve(recordings.size() + records.Count());
    for (const Value& record : records)
        ReadRecord(record.AsDictionary(), recordings);
    // Also true when the array is empty or every record was dropped; callers that need recordings
    // must look at the vector.
    return true;
}

}  // namespace Vyk
