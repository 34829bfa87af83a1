#include "Foundation/Crash/SignalStack.h"

#include <csignal>

#include <sys/mman.h>

namespace Vyk
{

namespace
{

constexpr std::size_t kSize = 1 << 16;
constexpr std::size_t kLeastSize = 1 << 14;  ///< for a report

class SignalStack
{
public:
    SignalStack()
    {
        if (sigaltstack(nullptr, &previous_) != 0) return;
        if (!(previous_.ss_flags & SS_DISABLE) && previous_.ss_size >= kLeastSize) return;
        memory_ = mmap(nullptr, kSize, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
        if (memory_ == MAP_FAILED) return;
        stack_t own{};
        own.ss_sp = memory_;
        own.ss_size = kSize;
        sigaltstack(&own, nullptr);
    }
    SignalStack(const SignalStack&) = delete;

    ~SignalStack()
    {
        if (memory_ == MAP_FAILED) return;
        // Refused while a handler runs on it.
        if (sigaltstack(&previous_, nullptr) == 0) munmap(memory_, kSize);
    }

private:
    stack_t previous_{};
    void* memory_ = MAP_FAILED;
};

}  // namespace

void ProvideSignalStack() { thread_local const SignalStack stack; }

}  // namespace Vyk
