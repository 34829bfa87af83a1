#pragma once

#include <Vyk/Foundation/Crash/CrashHandler.h>

#include "Foundation/Text/FixedText.h"

namespace Vyk
{

using CrashText = FixedText<8192>;

/// Writes the whole text to standard error. Safe in a signal handler, as is all that follows.
void PrintCrashText(const CrashText& text);

/// Writes a minidump into the working folder and tells so on standard error. False on failure.
bool WriteCrashDump(const SignalPointers* pointers, CrashText& path);

/// Signal handlers cannot ask for the local time: they use the offset that was true at this call.
void RememberLocalTimeOffset();

}  // namespace Vyk
