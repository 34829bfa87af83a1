#pragma once

#include <ucontext.h>

namespace Vyk
{

/// A report that one thread of a crashing process makes. It has a stack of its own, since the one on which a
/// signal handler starts may be small. For static objects; safe in signal handlers.
class SingleReport
{
public:
    /// True for the first thread that asks for any report; others wait here for the end of the process. That
    /// thread may begin another one inside the first. False when it comes again: this report has crashed.
    bool Begin();

    /// Calls the function on the report's stack and returns after it.
    void Run(void (*report)());

private:
    bool begun_ = false;
    ucontext_t caller_{};
    ucontext_t own_{};
    alignas(64) char stack_[1 << 18] = {};
};

}  // namespace Vyk
