#pragma once

#include <Vyk/Foundation/Threads/Locks.h>

namespace Vyk
{

class VYK_API WaitableCounter
{
public:
    void Inc();

    /// Waits until the count has reached the target.
    void Wait(int target);

private:
    int count_ = 0;
    VYKCriticalSection section_;
    VYKConditionLock condition_;
};

}  // namespace Vyk
