#pragma once

#include <Vyk/Foundation/Export.h>

#include <string>

namespace Vyk
{

/// Keeps every message, whatever the logger's level, until it is cleared. Switching on also moves the origin
/// of the time stamps of recorded calls.
VYK_API void EnableLogsRecording(bool enable);

/// "WARNING [channel] message" and a line feed for each.
VYK_API std::string GetRecordedLogs();
VYK_API void ClearRecordedLogs();
VYK_API bool WriteLogsIntoFile(const std::string& path);

}  // namespace Vyk
