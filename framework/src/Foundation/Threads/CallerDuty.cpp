/*
 * Each thread links its live duties into a chain, innermost first, and while it waits for helpers
 * it runs the whole chain between timed waits of 10 ms. Constructor and destructor push and pop
 * that chain, so duties must end in reverse order on the thread that made them.
 */
#include "Foundation/Threads/CallerDuty.h"

#include "Foundation/Errors/ExceptionBarrier.h"

#include <chrono>
#include <utility>

namespace Vyk
{

namespace
{

thread_local constinit CallerDuty* innermost = nullptr;

}  // namespace

CallerDuty::CallerDuty() : outer_(std::exchange(innermost, this)) {}

CallerDuty::~CallerDuty() { innermost = outer_; }

void CallerDuty::DoUntil(VYKSemaphore& othersAreDone)
{
    constexpr std::chrono::milliseconds kInterval(10);
    if (!innermost)
    {
        othersAreDone.Wait();
        return;
    }
    while (!othersAreDone.TimedWait(kInterval))
        for (CallerDuty* duty = innermost; duty; duty = duty->outer_)
            // An exception would leave the others with what belongs to this thread.
            CallAndLogExceptions("Vyk::CallerDuty::DoUntil", [duty] { duty->Do(); });
}

CallerDuty::Pause::Pause() : innermost_(std::exchange(innermost, nullptr)) {}

CallerDuty::Pause::~Pause() { innermost = innermost_; }

bool CallerTest::Test() const
{
    // Off the calling thread, or once the answer was true, just the stored answer is read.
    if (!host_ || mustStop_ || !IsCaller()) return mustStop_;
    const Pause pause;
    try
    {
        mustStop_ = host_->Test();
    }
    catch (...)
    {
        mustStop_ = true;
    }
    return mustStop_;
}

}  // namespace Vyk
