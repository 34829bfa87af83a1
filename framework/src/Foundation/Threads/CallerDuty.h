#pragma once

#include <Vyk/Foundation/Threads/Cancellation.h>
#include <Vyk/Foundation/Threads/Semaphore.h>

#include <atomic>
#include <thread>

namespace Vyk
{

/// What a thread does for the host that called it, and goes on doing while it waits for others that help.
/// They must not reach the host's objects: these may take a lock that the host holds during the call.
class CallerDuty
{
public:
    CallerDuty();
    CallerDuty(const CallerDuty&) = delete;
    CallerDuty& operator=(const CallerDuty&) = delete;

    /// Waits, and does now and then what the calling thread has to do.
    static void DoUntil(VYKSemaphore& othersAreDone);

    /// Surrounds a call of the host's code. When that calls the library in turn, it must not be called again.
    class Pause
    {
    public:
        Pause();
        Pause(const Pause&) = delete;
        Pause& operator=(const Pause&) = delete;
        ~Pause();

    private:
        CallerDuty* const innermost_;
    };

protected:
    ~CallerDuty();
    bool IsCaller() const { return std::this_thread::get_id() == caller_; }

private:
    virtual void Do() = 0;

    const std::thread::id caller_ = std::this_thread::get_id();
    CallerDuty* const outer_;
};

/// Asks the host whether to stop, by a test that may be null; one that throws says so, too. Other threads
/// know the last answer.
class CallerTest final : public Testable, CallerDuty
{
public:
    explicit CallerTest(const Testable* host) : host_(host) {}

    /// Remains true once the host has answered so.
    bool Test() const override;

private:
    void Do() override { Test(); }

    const Testable* const host_;
    mutable std::atomic<bool> mustStop_ = false;
};

}  // namespace Vyk
