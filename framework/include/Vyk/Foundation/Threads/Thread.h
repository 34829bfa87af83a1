#pragma once

#include <Vyk/Foundation/Threads/Runnable.h>

#include <cstdint>
#include <memory>
#include <string>

/// The system's id of the calling thread.
VYK_API std::uint32_t VYKGetCurrentThreadId();

namespace Vyk
{

/// A named thread; subclasses say in Run what it does.
class VYK_API Thread : protected Runnable
{
public:
    explicit Thread(const std::string& name = "Vyk::Thread");
    Thread(const Thread&) = delete;
    Thread& operator=(const Thread&) = delete;

    /// A subclass waits for its thread before its own members go.
    ~Thread() override;

    /// False when it was started before and not yet waited for.
    bool Start();

    /// Throws std::system_error when there is no thread to wait for.
    void WaitFor();
    bool IsCurrentThread() const;

private:
    struct Impl;
    std::unique_ptr<Impl> impl_;
    std::string name_;
};

}  // namespace Vyk
