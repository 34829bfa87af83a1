/*
 * Links sleeping threads into a stack through their own objects, so nothing is allocated. Take
 * cuts off the top as a separate list, which WakeUp then empties.
 */
#include "Foundation/Threads/IdleThreads.h"

#include <utility>

namespace Vyk
{

void IdleThreads::Sleep(PoolThread& caller, std::unique_lock<std::mutex>& lock)
{
    caller.processor_.BeforeSleep();
    caller.next_ = std::exchange(last_, &caller);
    lock.unlock();
    caller.wakeUp_.Wait();
    lock.lock();
}

IdleThreads IdleThreads::Take(int count)
{
    IdleThreads taken;
    if (count <= 0 || !last_) return taken;
    PoolThread* end = last_;
    while (--count > 0 && end->next_)
        end = end->next_;
    // With c, b, a from the top, Take(2) returns c and b and leaves a.
    taken.last_ = std::exchange(last_, std::exchange(end->next_, nullptr));
    return taken;
}

void IdleThreads::WakeUp()
{
    while (last_)
    {
        // Unlinked before the post, since a woken thread may reuse its link or end.
        PoolThread& thread = *std::exchange(last_, last_->next_);
        thread.processor_.WakeOnIdleProcessor();
        thread.wakeUp_.Post(1);
    }
}

}  // namespace Vyk
