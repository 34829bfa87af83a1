/*
 * Implements a counting semaphore with a mutex and a condition variable. Posting adds units and
 * wakes waiting threads, and a successful wait takes one unit away, all under the same mutex. The
 * exceptions turn their code into a description.
 */
#include <Vyk/Foundation/Threads/Semaphore.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"

#include <algorithm>
#include <cerrno>
#include <limits>

VYKSynchroException::~VYKSynchroException() = default;
VYKSemaphoreException::~VYKSemaphoreException() = default;

std::string VYKSynchroException::GetDescription() const { return "VYKSynchroException::Unknown"; }

std::string VYKSemaphoreException::GetDescription() const
{
    switch (code_)
    {
        case 0: return "VYKSemaphoreException::CreateSemaphore" + message_;
        case 1: return "VYKSemaphoreException::OpenSemaphore" + message_;
        default: return VYKSynchroException::GetDescription();
    }
}

bool VYKSemaphore::Post(int n)
{
    // Woken under the lock: whoever waits may destroy the semaphore as soon as it has the count.
    const std::lock_guard guard(mutex_);
    // Tested before adding, so that the sum cannot overflow: with two units of room left, n = 3 is
    // refused and the count stays as it was.
    if (n < 1 || n > std::numeric_limits<int>::max() - count_)
    {
        const unsigned error = n < 1 ? EINVAL : EOVERFLOW;
        return Vyk::FailFmt("{} Failed calling ReleaseSemaphore (n:{}, GetLastError:{})", VYK_FUNCTION, n,
                            error);
    }
    count_ += n;
    // With n = 5 and two threads waiting, two are woken and the other units stay for later
    // callers.
    for (int i = std::min(n, waiting_); i > 0; --i)
        condition_.notify_one();
    return true;
}

bool VYKSemaphore::Wait()
{
    std::unique_lock lock(mutex_);
    ++waiting_;
    // The condition is tested again after each wake-up, since another thread may have taken the
    // unit first.
    condition_.wait(lock, [this] { return count_ > 0; });
    --waiting_;
    --count_;
    return true;
}

bool VYKSemaphore::TryWait() { return TimedWait(std::chrono::milliseconds(0)); }

bool VYKSemaphore::TimedWait(const std::chrono::milliseconds& timeout)
{
    // A timeout of -1 becomes the largest 32-bit value, which stands for waiting without a limit.
    const auto milliseconds = static_cast<std::uint32_t>(timeout.count());
    if (milliseconds == std::numeric_limits<std::uint32_t>::max()) return Wait();

    std::unique_lock lock(mutex_);
    ++waiting_;
    const bool posted =
        condition_.wait_for(lock, std::chrono::milliseconds(milliseconds), [this] { return count_ > 0; });
    --waiting_;
    if (posted) --count_;
    return posted;
}
