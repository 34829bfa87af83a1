#pragma once

#include <Vyk/Foundation/Export.h>

#include <memory>
#include <string>

namespace Vyk
{

class LiveProfilingThread;

/// Lets a developer profile a running host: in the directory that an environment variable names, a trigger
/// file starts the recording, and its removal writes a report.
class VYK_API LiveProfiler
{
public:
    static std::string GetActivationVarName();
    static std::string GetTriggerFilename();
    static std::string GetReportFilename();

    LiveProfiler();
    LiveProfiler(const LiveProfiler&) = delete;
    LiveProfiler& operator=(const LiveProfiler&) = delete;
    ~LiveProfiler();

    /// Does nothing without the environment variable; false when its directory does not exist.
    bool Start();

    /// Waits for the report of a recording under way.
    void Stop();

private:
    std::unique_ptr<LiveProfilingThread> thread_;
};

class VYK_API AutoStartedLiveProfiler : public LiveProfiler
{
public:
    AutoStartedLiveProfiler() { Start(); }
};

}  // namespace Vyk
