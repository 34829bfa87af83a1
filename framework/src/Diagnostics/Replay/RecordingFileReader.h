#pragma once

#include <Vyk/Diagnostics/Recording/ScenarioRecording.h>

#include <string>
#include <vector>

namespace Vyk
{

/// Appends the records of a recording file; those that cannot be understood are logged and left out. False
/// when the file is no recording.
bool BuildRecordingsFromFile(const std::string& path, std::vector<ScenarioRecording>& recordings);

}  // namespace Vyk
