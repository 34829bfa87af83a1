#include <Vyk/Foundation/Threads/WaitableCounter.h>

namespace Vyk
{

void WaitableCounter::Inc()
{
    const ScopeLocker locker(section_);
    ++count_;
    condition_.Signal();
}

void WaitableCounter::Wait(int target)
{
    const ScopeLocker locker(section_);
    while (count_ < target)
        condition_.Wait(section_);
}

}  // namespace Vyk
