#pragma once

#include <condition_variable>
#include <cstdint>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>
#include <vector>

namespace Vyk::Threading
{

/// One thread for each hardware thread, and one more whenever all of them sleep while work waits.
class GrowingThreads
{
public:
    /// Never destroyed: its work may go on while the process ends.
    static GrowingThreads& Instance();

    /// The function must not throw. It runs on this thread when the system refuses to start any other.
    void Run(std::function<void()> function);

private:
    GrowingThreads();

    /// False when the system refuses.
    bool StartThread();
    void Work();
    void Supervise();
    bool AllThreadsSleep() const;

    std::mutex mutex_;
    std::condition_variable work_;
    std::condition_variable allBusy_;
    std::deque<std::function<void()>> queue_;
    std::vector<std::thread> threads_;
    std::vector<std::uint32_t> threadIds_;
    std::size_t sleeping_ = 0;
    std::size_t begun_ = 0;
    std::thread supervisor_;
};

}  // namespace Vyk::Threading
