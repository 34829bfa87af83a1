/*
 * Runs a virtual method on a thread of its own, which the owner starts and must wait for before
 * destroying the object. The handle belongs to the owner, while the id is guarded so that other
 * threads can compare themselves with it. After a fork the handle refers to a thread that the
 * child process lacks, so it is checked for that before each use.
 */
#include <Vyk/Foundation/Profiling/Profiling.h>
#include <Vyk/Foundation/Threads/Thread.h>

#include "Foundation/Crash/SignalStack.h"
#include "Foundation/Errors/ExceptionBarrier.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"

#include <mutex>
#include <optional>
#include <string>
#include <thread>
#include <vector>

#include <pthread.h>
#include <unistd.h>

std::uint32_t VYKGetCurrentThreadId() { return static_cast<std::uint32_t>(gettid()); }

namespace Vyk
{

namespace
{

/// The system takes 15 bytes at most; a character of UTF-8 is not cut in two.
void NameCurrentThread(const std::string& name)
{
    // Steps back from the middle of a character: in a longer name with a two-byte character at
    // bytes 14 and 15, the length goes from 15 to 14.
    std::size_t length = std::min<std::size_t>(name.size(), 15);
    while (length > 0 && length < name.size() && (name[length] & 0xC0) == 0x80)
        --length;
    pthread_setname_np(pthread_self(), name.substr(0, length).c_str());
}

}  // namespace

struct Thread::Impl
{
    /// True when the thread ran in the process from which this one was forked. There is nothing to wait for.
    bool ForgetLostThread()
    {
        if (!thread.joinable() || process == getpid()) return false;
        // Overwrites the handle without destroying it, because the destructor of a joinable
        // std::thread ends the process.
        new (&thread) std::thread;
        return true;
    }

    std::mutex mutex;
    pid_t process = 0;
    std::thread thread;  // used by the owner only
    std::thread::id id;  // guarded by the mutex
};

Thread::Thread(const std::string& name) : impl_(std::make_unique<Impl>()), name_(name) {}

Thread::~Thread()
{
    if (impl_->ForgetLostThread() || !impl_->thread.joinable()) return;
    LogErrorFmt("{} - nobody waited for the thread {}", VYK_FUNCTION, name_);
    // A thread cannot join itself, so one that destroys its own object is detached.
    if (IsCurrentThread())
        impl_->thread.detach();
    else
        impl_->thread.join();
}

bool Thread::Start()
{
    impl_->ForgetLostThread();
    if (impl_->thread.joinable()) return FailFmt("{} - thread is already launched", VYK_FUNCTION);
    const int taskId = GetCurrentProfiledTaskId();
    // Held until the id is stored, so that the new thread, asking IsCurrentThread early, waits for
    // the id instead of missing it.
    const std::lock_guard guard(impl_->mutex);
    impl_->thread = std::thread([this, taskId] {
        NameCurrentThread(name_);
        ProvideSignalStack();
        // Declared outside the call that fills it, so that it stays open during Run. If opening it
        // throws, Run is still called.
        std::optional<ProfilingScope> scope;
        CallAndLogExceptions(name_, [&] {
            scope.emplace(std::vector<std::string>{"Thread", "Run", std::to_string(taskId)});
        });
        CallAndLogExceptions(name_, [this] { Run(); });
    });
    impl_->id = impl_->thread.get_id();
    impl_->process = getpid();
    return true;
}

void Thread::WaitFor()
{
    try
    {
        // Joining a thread that was never started throws too; the error is logged and passed on.
        if (!impl_->ForgetLostThread()) impl_->thread.join();
    }
    catch (const std::system_error& error)
    {
        LogErrorFmt("Failed to join thread : {} with {}", name_, error.what());
        throw;
    }
    const std::lock_guard guard(impl_->mutex);
    // The system may give the same id to a later thread, which would then pass for this one.
    impl_->id = {};
}

bool Thread::IsCurrentThread() const
{
    const std::lock_guard guard(impl_->mutex);
    return impl_->id == std::this_thread::get_id();
}

}  // namespace Vyk
