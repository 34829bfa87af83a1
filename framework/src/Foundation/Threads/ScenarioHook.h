#pragma once

#include <memory>

namespace Vyk
{

/// Records a call of an object by its action, and holds its scope open until the result is released.
using ScenarioHook = std::shared_ptr<void> (*)(const void* object, const char* action);

/// Set by the recorder while the library loads; unset, nothing is recorded.
inline constinit ScenarioHook scenarioHook = nullptr;

inline std::shared_ptr<void> TraceScenario(const void* object, const char* action)
{
    return scenarioHook ? scenarioHook(object, action) : nullptr;
}

}  // namespace Vyk
