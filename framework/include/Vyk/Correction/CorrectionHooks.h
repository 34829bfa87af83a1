#pragma once

#include <Vyk/Foundation/Export.h>

// How the correction agent tells of its steps and asks whether to go on. The hooks serve the whole process:
// set them before corrections run. The caller of a hook defines its record.

/// True stops the correction.
using StopQueryHook = bool (*)(void* record, void* context);
using NotifyHook = void (*)(void* record, void* context);

/// False without a hook.
VYK_API bool CallStopQueryHook(void* record);
VYK_API void CallNotifyHook(void* record);

/// Null removes the hook.
VYK_API void SetStopQueryHook(StopQueryHook hook, void* context);
VYK_API void SetNotifyHook(NotifyHook hook, void* context);
VYK_API void ResetStopQueryHook();
VYK_API void ResetNotifyHook();
