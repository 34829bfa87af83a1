#pragma once

#include <Vyk/Foundation/Export.h>

#include <optional>
#include <string>

namespace Vyk
{

/// The two pointers that the system gives to a signal handler.
struct SignalPointers
{
    const void* information;
    const void* context;
};

/// Reports crashes of this process: what happened and the call stack on standard error, and a minidump in the
/// working folder. Then the callback is called, if there is one, and the process ends. A stack overflow is
/// reported on the threads of the library, and on those of the host that have called this.
VYK_API void ActivateCrashHandler(void (*callback)());

/// Writes a minidump into the working folder and returns its path, or nothing on failure. The argument points
/// to the SignalPointers of a crash, or is null.
VYK_API std::optional<std::string> CreateMiniDump(const void* signalPointers);

}  // namespace Vyk
