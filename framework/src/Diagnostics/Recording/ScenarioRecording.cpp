/*
 * Holds one recorded call with its time stamps and turns it into a dictionary or a line of log
 * text. The short constructor reads the steady clock itself, while the long one takes both times
 * as given. AsDictionary keeps the parameters as values, and AsScenarioLog flattens them to text
 * with the two helpers.
 */
#include <Vyk/Diagnostics/Recording/CallRecording.h>
#include <Vyk/Diagnostics/Recording/ScenarioKeys.h>
#include <Vyk/Diagnostics/Recording/ScenarioRecording.h>
#include <Vyk/Foundation/Text/TextFormat.h>

#include "Diagnostics/Recording/RecordOrigin.h"

namespace Vyk
{

namespace
{

std::string ParameterText(const Value& value)
{
    switch (value.Type())
    {
        case ValueType::Pointer: return Format("%p", value.AsPointer());
        case ValueType::String: return value.AsCStr();
        default: return value.StringRepr();
    }
}

std::string ParametersText(const Dictionary& parameters)
{
    if (parameters.Empty()) return kNullString;
    std::string text;
    // The separator goes before each pair except the first, as in "a = x, b = y".
    for (const std::string& key : parameters.GetKeys())
        text += (text.empty() ? "" : ", ") + key + " = " + ParameterText(parameters[key]);
    return text;
}

}  // namespace

ScenarioRecording::ScenarioRecording(const std::string& instanceId, const ScenarioAction& action,
                                     const Dictionary& parameters)
    : ScenarioRecording(instanceId, action, parameters, {}, ReadSteadyClock())
{
    // Set in the body, because a delegating constructor can't have other member initializers.
    timeStamp = ComputeTimePointSinceRecordOrigin();
}

ScenarioRecording::ScenarioRecording(const std::string& instanceId, const ScenarioAction& action,
                                     const Dictionary& parameters, std::chrono::nanoseconds timeStamp,
                                     std::chrono::nanoseconds absoluteTimeStamp)
    : instanceId(instanceId),
      action(action),
      parameters(parameters),
      absoluteTimeStamp(absoluteTimeStamp),
      timeStamp(timeStamp)
{
}

Dictionary ScenarioRecording::AsDictionary() const
{
    // The times are nanoseconds as decimal text, which keeps all digits; a double is exact for
    // whole numbers up to 2^53, about 104 days.
    return {
        {kScenarioKeyClassName, action.GetNameAsString()},
        {kScenarioKeyInstanceId, instanceId},
        {kScenarioKeyAction, action.GetActionAsString()},
        {kScenarioKeyParameters, parameters},
        {kScenarioKeyTimeStamp, std::to_string(timeStamp.count())},
        {kScenarioKeyAbsoluteTimeStamp, std::to_string(absoluteTimeStamp.count())},
    };
}

std::string ScenarioRecording::AsScenarioLog() const
{
    return "ScenarioTrace " + action.GetNameAsString() + " \"" + instanceId + "\" " +
           action.GetActionAsString() + "(" + ParametersText(parameters) + ")";
}

}  // namespace Vyk
