/*
 * Runs queued functions, oldest first, on worker threads that never end. Run wakes a sleeping
 * worker or starts a new one up to the number of hardware threads; beyond that it alerts the
 * supervisor, which adds a worker when the queue stands still and all of them sleep. One mutex
 * guards the shared state and is released while a function runs.
 */
#include "Foundation/Threads/GrowingThreads.h"

#include <Vyk/Foundation/Threads/Thread.h>

#include "Foundation/Crash/SignalStack.h"
#include "Foundation/Threads/Forks.h"

#include <algorithm>
#include <chrono>
#include <fstream>
#include <iterator>
#include <new>
#include <string>
#include <utility>

namespace Vyk::Threading
{

namespace
{

/// Time without new work after which the threads may be waiting for what is in the queue.
constexpr std::chrono::milliseconds kStuckAfter(10);

/// Whether a thread of this process waits for something, going by the letter behind its name in brackets.
bool IsAsleep(std::uint32_t threadId)
{
    std::ifstream file("/proc/self/task/" + std::to_string(threadId) + "/stat");
    const std::string status((std::istreambuf_iterator<char>(file)), {});
    // "7 (name) S 1" counts as asleep, "7 (name) R 1" does not. A file that cannot be read gives
    // an empty text and counts as asleep.
    return status.find(") R ") == std::string::npos;
}

}  // namespace

GrowingThreads& GrowingThreads::Instance()
{
    static GrowingThreads& threads = *new GrowingThreads;
    return threads;
}

GrowingThreads::GrowingThreads()
{
    // The child has none of these threads. The old object is overwritten, not destroyed, as
    // destroying a joinable std::thread would end the process.
    OnFork(this, [this] { new (this) GrowingThreads; });
}

void GrowingThreads::Run(std::function<void()> function)
{
    std::unique_lock lock(mutex_);
    queue_.push_back(std::move(function));
    // A worker that was notified still counts as sleeping until it gets the lock, so the whole
    // queue is compared: one sleeper and two entries call for another thread.
    if (sleeping_ >= queue_.size())
        work_.notify_one();
    else if (threads_.size() >= std::max(1u, std::thread::hardware_concurrency()) || !StartThread())
        allBusy_.notify_one();
    if (!threads_.empty()) return;
    // The lock has been held since the push, so the last entry is still this call's function.
    function = std::move(queue_.back());
    queue_.pop_back();
    lock.unlock();
    function();
}

bool GrowingThreads::StartThread()
{
    try
    {
        if (!supervisor_.joinable()) supervisor_ = std::thread([this] { Supervise(); });
        // Makes room beforehand, so that the new thread's push_back needs no memory and cannot
        // throw where nobody would catch it.
        threadIds_.reserve(threads_.size() + 1);
        threads_.emplace_back([this] { Work(); });
        return true;
    }
    catch (const std::exception&)
    {
        return false;
    }
}

void GrowingThreads::Work()
{
    ProvideSignalStack();
    std::unique_lock lock(mutex_);
    threadIds_.push_back(VYKGetCurrentThreadId());
    while (true)
    {
        ++sleeping_;
        work_.wait(lock, [this] { return !queue_.empty(); });
        --sleeping_;
        const std::function<void()> function = std::move(queue_.front());
        queue_.pop_front();
        ++begun_;
        lock.unlock();
        function();
        lock.lock();
    }
}

void GrowingThreads::Supervise()
{
    std::unique_lock lock(mutex_);
    while (true)
    {
        allBusy_.wait(lock, [this] { return !queue_.empty(); });
        const std::size_t begun = begun_;
        lock.unlock();
        std::this_thread::sleep_for(kStuckAfter);
        lock.lock();
        // An unchanged count means that no worker took anything during the pause. While that
        // lasts, the loop adds one thread per round.
        if (!queue_.empty() && begun_ == begun && AllThreadsSleep()) StartThread();
    }
}

bool GrowingThreads::AllThreadsSleep() const
{
    try
    {
        return std::all_of(threadIds_.begin(), threadIds_.end(), IsAsleep);
    }
    catch (const std::bad_alloc&)
    {
        return false;
    }
}

}  // namespace Vyk::Threading
