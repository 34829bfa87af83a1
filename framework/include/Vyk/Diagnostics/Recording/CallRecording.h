#pragma once

#include <Vyk/Diagnostics/Recording/ScenarioRecording.h>

#include <chrono>
#include <string>
#include <vector>

namespace Vyk
{

enum class ScopeState : int
{
    NoRecording = 0,  ///< calls are ignored, those that create and destroy objects too
    Estimation = 1,   ///< calls get "isEstimation"
};

/// While it lives, its state holds for the calls that this thread records.
class VYK_API RecordScope
{
public:
    explicit RecordScope(ScopeState state);
    RecordScope(const RecordScope&) = delete;
    RecordScope& operator=(const RecordScope&) = delete;
    ~RecordScope();

private:
    ScopeState state_;
};

/// Records a call and logs it at DEBUG. Calls that this thread records while it lives are estimations, like
/// those of a graph's tasks.
///
/// The instance may be null. Parameters name other objects by the text Format("%p", object): a file does not
/// keep a pointer Value.
class VYK_API RecordScenarioTrace
{
public:
    RecordScenarioTrace(const void* instance, const ScenarioAction& action, const Dictionary& parameters);
    RecordScenarioTrace(const RecordScenarioTrace&) = delete;
    RecordScenarioTrace& operator=(const RecordScenarioTrace&) = delete;
    ~RecordScenarioTrace();
};

/// Even while it is off, the recorder remembers the calls that created and set up the objects that still
/// live, without those that later ones made void. Switching on adds what is missing of them, and sets the
/// time stamps of all calls so far to 0.
VYK_API void EnableScenarioTraces(bool enable);

enum class ClearState : int
{
    RecordingsOnly = 0,
    All = 1,  ///< also forgets the objects that live
};

VYK_API void ClearScenarioTraces(ClearState state);

VYK_API std::vector<ScenarioRecording> GetScenarioRecordings();

/// One line for each call.
VYK_API std::string GetScenarioTraces();

/// Writes the calls as the Lua global "ScenarioRecordings", followed by a "SaveScenario" unless there are
/// none. ScenarioManager reads the file if its name ends in ".lua", with "/" for each backslash.
VYK_API bool WriteRecordsIntoFile(const std::string& path);

/// The origin is the moment when calls or logs were last switched on.
VYK_API std::chrono::nanoseconds ComputeTimePointSinceRecordOrigin();

}  // namespace Vyk
