/*
 * Lets a user profile a running process by creating and removing a file. When an environment
 * variable names a directory, a background thread watches it for the trigger file, records while
 * that file exists, then writes the report beside it and waits for the next one.
 */
#include <Vyk/Foundation/Files/FileSystem.h>
#include <Vyk/Foundation/Files/PathStrings.h>
#include <Vyk/Foundation/Profiling/LiveProfiler.h>
#include <Vyk/Foundation/Profiling/Profiling.h>
#include <Vyk/Foundation/Profiling/ProfilingReport.h>
#include <Vyk/Foundation/Threads/Thread.h>

#include "Foundation/Files/SystemPath.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"

#include <atomic>
#include <chrono>
#include <cstdlib>
#include <fstream>
#include <thread>

namespace Vyk
{

class LiveProfilingThread final : public Thread
{
public:
    explicit LiveProfilingThread(const std::string& directory)
        : triggerPath_(MakePath(directory, LiveProfiler::GetTriggerFilename(), {})),
          reportPath_(MakePath(directory, LiveProfiler::GetReportFilename(), {}))
    {
        // Comes last, as the new thread reads the paths and the stop flag at once.
        Start();
    }

    ~LiveProfilingThread() override
    {
        // Must happen in this destructor: Run uses members that are gone by the time the base
        // class is destroyed.
        isStopRequested_ = true;
        WaitFor();
    }

private:
    void Run() override
    {
        while (WaitForTrigger(true))
            Record();
    }

    /// Waits until the trigger is there, or is gone. False when a stop was requested.
    bool WaitForTrigger(bool present) const
    {
        // Looks every 50 ms, so a trigger that comes and goes between two looks is missed, and a
        // stop may take that long to be noticed.
        while (!isStopRequested_ && IsExistingFile(triggerPath_) != present)
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
        return !isStopRequested_;
    }

    void Record() const
    {
        LogDebugFmt("Live profiling - Start recording");
        StartProfiling();
        // The answer is not needed: a requested stop ends the recording too, and the report is
        // still written.
        WaitForTrigger(false);
        StopProfiling();

        // Opening truncates, so each recording replaces the report of the one before.
        std::ofstream report(SystemPath(reportPath_));
        if (!SaveProfilingData(ProfilingFormat::CSV, GetProfilingEvents(), report) || !report.flush())
            LogErrorFmt("{} - failed saving profiling events to: {}", VYK_FUNCTION, reportPath_);
        ClearProfilingEvents();
        LogDebugFmt("Live profiling - Stop recording");
    }

    const std::string triggerPath_;
    const std::string reportPath_;
    std::atomic<bool> isStopRequested_{false};
};

std::string LiveProfiler::GetActivationVarName() { return "VYK_LIVEPROFILING_DIR"; }
std::string LiveProfiler::GetTriggerFilename() { return "trigger"; }
std::string LiveProfiler::GetReportFilename() { return "report.csv"; }

LiveProfiler::LiveProfiler() = default;
LiveProfiler::~LiveProfiler() = default;

bool LiveProfiler::Start()
{
    const char* directory = std::getenv(GetActivationVarName().c_str());
    // Without the variable there is nothing to do, which counts as success.
    if (!directory) return true;
    if (!IsExistingDirectory(directory))
        return FailFmt("Live profiling directory '{}' does not exist", directory);
    LogDebugFmt("Live profiling directory found : {}", directory);
    // The old thread has to end first, else two would watch the same trigger and write the same
    // report for a while.
    Stop();
    thread_ = std::make_unique<LiveProfilingThread>(directory);
    return true;
}

void LiveProfiler::Stop() { thread_.reset(); }

}  // namespace Vyk
