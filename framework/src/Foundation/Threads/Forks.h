#pragma once

#include <Vyk/Foundation/Threads/Locks.h>

#include <functional>
#include <mutex>

namespace Vyk
{

/// Only the thread that forks goes on in the new process. An object that the others worked with begins anew
/// there: the function makes another one in its place. For an object that has one already, this does nothing.
void OnFork(const void* object, std::function<void()> beginAnew);

// Each fork waits a moment for the lock. So the new process finds it open, and whole what it guards. For what
// all threads share.

std::mutex& LockOnFork(std::mutex& lock);
std::recursive_mutex& LockOnFork(std::recursive_mutex& lock);
VYKCriticalSection& LockOnFork(VYKCriticalSection& lock);

/// Before the object or the lock ends.
void ForgetOnFork(const void* object);

/// Whether this process was forked from one that used the library.
bool IsForkedProcess();

}  // namespace Vyk
