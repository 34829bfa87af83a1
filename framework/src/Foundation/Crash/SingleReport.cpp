/*
 * Lets one thread claim all crash reporting and runs its report functions on a separate stack by
 * switching contexts.
 */
#include "Foundation/Crash/SingleReport.h"

#include <atomic>
#include <utility>

#include <unistd.h>

namespace Vyk
{

namespace
{

constinit std::atomic<int> reportingThread{0};

}  // namespace

bool SingleReport::Begin()
{
    // A failed exchange puts the owner's id into thread, so the owner passes and others pause.
    int thread = 0;
    if (!reportingThread.compare_exchange_strong(thread, gettid()) && thread != gettid())
        while (true)
            pause();
    return !std::exchange(begun_, true);
}

void SingleReport::Run(void (*report)())
{
    if (getcontext(&own_) != 0) return;
    own_.uc_stack.ss_sp = stack_;
    own_.uc_stack.ss_size = sizeof(stack_);
    // When report returns, execution continues in caller_, which swapcontext fills below.
    own_.uc_link = &caller_;
    makecontext(&own_, report, 0);
    swapcontext(&caller_, &own_);
}

}  // namespace Vyk
