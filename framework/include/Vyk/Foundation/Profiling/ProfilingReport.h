#pragma once

#include <Vyk/Foundation/Profiling/ProfilingEvents.h>

#include <iosfwd>
#include <string>

namespace Vyk
{

enum class ProfilingFormat : int
{
    CSV = 0,   ///< a line for each event
    JSON = 1,  ///< a tree of scopes
};

/// Reads "csv" or "json" in any case.
VYK_API ProfilingFormat FromString(const std::string& text, ProfilingFormat defaultFormat);

/// Writes the line that begins a CSV report.
VYK_API void PrintCSVHeader(const std::string& title, std::ostream& stream);

/// JSON throws when a label is not valid UTF-8.
VYK_API bool SaveProfilingData(ProfilingFormat format, const ProfilingEvents& events, std::ostream& stream);

}  // namespace Vyk
