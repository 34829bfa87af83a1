/*
 * Keeps one call stack for each id under a lock, so that those captured and not yet erased can be
 * counted and logged.
 */
#include <Vyk/Foundation/Crash/CallStack.h>
#include <Vyk/Foundation/Crash/StackRecorder.h>

#include "Foundation/Log/FrameworkLog.h"

namespace Vyk
{

void StackRecorder::Capture(std::uint64_t id)
{
    const std::lock_guard guard(lock_);
    // A second capture with the same id replaces the first stack.
    records_[id] = GetCurrentCallStack();
}

void StackRecorder::Erase(std::uint64_t id)
{
    const std::lock_guard guard(lock_);
    records_.erase(id);
}

std::uint64_t StackRecorder::Count() const
{
    const std::lock_guard guard(lock_);
    return records_.size();
}

void StackRecorder::Log() const
{
    // Held for the whole listing, so no record can change or vanish during the loop.
    const std::lock_guard guard(lock_);
    LogDebugFmt("STACK RECORDS DISPLAY START");
    for (const auto& [id, frames] : records_)
        LogDebugFmt("ID#{0} (0x{0:x}):\n{1}", id, FormatStack(frames, "  |"));
    LogDebugFmt("STACK RECORDS DISPLAY END");
}

}  // namespace Vyk
