#include "Foundation/Crash/SignalStack.h"

#include <csignal>

#include <sys/mman.h>

namespace Vyk
{

namespace
{

constexpr std::size_t kSize = 1 << 16;

class SignalStack
{
public:
    SignalStack()
    {
        stack_t current{};
        if (sigaltstack(nullptr, &current) != 0 || !(current.ss_flags & SS_DISABLE)) return;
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
        stack_t none{};
        none.ss_flags = SS_DISABLE;
        // Refused while a handler runs on it.
        if (sigaltstack(&none, nullptr) == 0) munmap(memory_, kSize);
    }

private:
    void* memory_ = MAP_FAILED;
};

}  // namespace

void ProvideSignalStack() { thread_local const SignalStack stack; }

}  // namespace Vyk
