#pragma once

#include <Vyk/Foundation/Export.h>

#include <memory>
#include <string>

namespace Vyk
{

class InterprocessLockPrivate;

/// Holds a named lock shared by the processes of one user. The system frees it when its owner dies.
class VYK_API ScopedInterprocessLock
{
public:
    /// Waits for the lock. Throws std::runtime_error when it cannot be had.
    explicit ScopedInterprocessLock(const std::string& name);
    ScopedInterprocessLock(const ScopedInterprocessLock&) = delete;
    ScopedInterprocessLock& operator=(const ScopedInterprocessLock&) = delete;
    ~ScopedInterprocessLock();

private:
    std::unique_ptr<InterprocessLockPrivate> lock_;
};

}  // namespace Vyk
