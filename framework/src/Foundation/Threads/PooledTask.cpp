/*
 * Remembers per thread which pooled task is running. A nested task replaces the outer one and puts
 * it back at the end, so each has its own request to run again.
 */
#include "Foundation/Threads/PooledTask.h"

#include <Vyk/Foundation/Profiling/Profiling.h>
#include <Vyk/Foundation/Threads/Runnable.h>

#include "Foundation/Log/FrameworkLog.h"

#include <utility>

namespace Vyk
{

namespace
{

thread_local constinit PooledTask currentTask;

}  // namespace

const PooledTask& CurrentPooledTask() { return currentTask; }

bool RunPooledTask(const PooledTask& task, int profiledTaskId, Runnable& runnable)
{
    const PooledTask outer = std::exchange(currentTask, task);
    try
    {
        const ProfilingScope scope(profiledTaskId, {"ThreadPool", "RunTask"});
        runnable.Run();
    }
    catch (const std::exception& exception)
    {
        LogErrorFmt("standard exception catch in ThreadPool : {}", exception.what());
    }
    catch (...)
    {
        LogErrorFmt("unknown exception catch in ThreadPool!");
    }
    // Also reached after a logged exception, so a task that asked before it threw still runs
    // again.
    return std::exchange(currentTask, outer).runAgain;
}

void AskToRunAgain() { currentTask.runAgain = true; }

}  // namespace Vyk
