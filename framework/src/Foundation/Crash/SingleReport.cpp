#include "Foundation/Crash/SingleReport.h"

#include <unistd.h>

namespace Vyk
{

bool SingleReport::Begin()
{
    int owner = 0;
    if (owner_.compare_exchange_strong(owner, gettid())) return true;
    if (owner == gettid()) return false;
    while (true)
        pause();
}

void SingleReport::Run(void (*report)())
{
    if (getcontext(&own_) != 0) return;
    own_.uc_stack.ss_sp = stack_;
    own_.uc_stack.ss_size = sizeof(stack_);
    own_.uc_link = &caller_;
    makecontext(&own_, report, 0);
    swapcontext(&caller_, &own_);
}

}  // namespace Vyk
