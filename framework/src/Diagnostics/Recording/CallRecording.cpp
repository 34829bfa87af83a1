/*
 * Turns calls into recordings and offers the collected ones as a list, as text or as a Lua file. A
 * RecordScenarioTrace logs and records its call when it is built, and marks what its thread
 * records during its lifetime as estimation. Counters for each thread keep the scopes, while one
 * recorder is shared by all threads.
 */
#include <Vyk/Diagnostics/Recording/CallRecording.h>
#include <Vyk/Diagnostics/Recording/ScenarioKeys.h>
#include <Vyk/Foundation/Lua/LuaSerializer.h>
#include <Vyk/Foundation/Text/TextFormat.h>
#include <Vyk/Foundation/Threads/ThreadGraph.h>
#include <Vyk/Foundation/Values/ValueArray.h>

#include "Diagnostics/Recording/ScenarioRecorder.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/LogAudience.h"

namespace Vyk
{

namespace
{

// Nothing here is ever destroyed: images and graphs may end after the statics, and after their thread's.
ScenarioRecorder& Recorder()
{
    static ScenarioRecorder& recorder = *new ScenarioRecorder;
    return recorder;
}

// Counts rather than flags, so that the end of an inner scope does not end the outer one.
thread_local int noRecordingScopes = 0;
thread_local int estimationScopes = 0;

void CountScopes(ScopeState state, int change)
{
    if (state == ScopeState::NoRecording) noRecordingScopes += change;
    if (state == ScopeState::Estimation) estimationScopes += change;
}

}  // namespace

RecordScope::RecordScope(ScopeState state) : state_(state) { CountScopes(state_, 1); }

RecordScope::~RecordScope() { CountScopes(state_, -1); }

RecordScenarioTrace::RecordScenarioTrace(const void* instance, const ScenarioAction& action,
                                         const Dictionary& parameters)
{
    ScenarioRecording recording(instance ? Format("%p", instance) : kNullString, action, parameters);
    // Comes before the test for scopes, so a call is logged even where recording is off. The
    // estimation mark is not set yet and is missing from this line.
    if (HasLogAudience(LogLevel::Debug)) LogDebugFmt("{}", recording.AsScenarioLog());
    if (noRecordingScopes == 0)
    {
        const bool isEstimation = estimationScopes > 0 || ThreadGraph::IsRunningCurrentThread();
        recording.parameters.SetValueForKey(kScenarioKeyIsEstimation, isEstimation);
        Recorder().Record(std::move(recording));
    }
    // Raised only after the call's own mark has been decided. An outermost call sees 0 and,
    // outside a running thread graph, is no estimation; a call nested in it sees 1 and is one.
    CountScopes(ScopeState::Estimation, 1);
}

RecordScenarioTrace::~RecordScenarioTrace() { CountScopes(ScopeState::Estimation, -1); }

void EnableScenarioTraces(bool enable) { Recorder().Enable(enable); }

void ClearScenarioTraces(ClearState state) { Recorder().Clear(state); }

std::vector<ScenarioRecording> GetScenarioRecordings() { return Recorder().GetRecords(); }

std::string GetScenarioTraces()
{
    std::string text;
    for (const ScenarioRecording& recording : GetScenarioRecordings())
        text += recording.AsScenarioLog() + '\n';
    return text;
}

bool WriteRecordsIntoFile(const std::string& path)
{
    ValueArray records;
    for (const ScenarioRecording& recording : GetScenarioRecordings())
        records.Append(recording.AsDictionary());
    // The closing SaveScenario entry goes only into the file, not into the recorder, so repeated
    // writes do not pile it up. An empty list gets none, but is still written.
    if (!records.Empty())
        records.Append(
            ScenarioRecording(kNullString, ScenarioAction::FromOther::kSaveScenario, {}).AsDictionary());
    return LuaSerializer::WriteValueInFile(path, records, "ScenarioRecordings");
}

}  // namespace Vyk
