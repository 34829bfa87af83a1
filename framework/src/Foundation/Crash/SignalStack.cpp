#include "Foundation/Crash/SignalStack.h"

#include <csignal>
#include <cstddef>

#include <limits.h>
#include <pthread.h>
#include <sys/mman.h>

namespace Vyk
{

namespace
{

constexpr std::size_t kLeastSize = 1 << 14;  ///< for a report

struct SignalStack
{
    stack_t previous;
    alignas(64) std::byte memory[1 << 16];
};

void Free(SignalStack* stack) { munmap(stack, sizeof(*stack)); }

void TakeBack(void* own)
{
    auto* const stack = static_cast<SignalStack*>(own);
    // Refused while a handler runs on it.
    if (sigaltstack(&stack->previous, nullptr) == 0) Free(stack);
}

/// A thread_local object that needs a destructor would end the process when no memory is left.
pthread_key_t Key()
{
    static const pthread_key_t key = [] {
        pthread_key_t created = PTHREAD_KEYS_MAX;
        pthread_key_create(&created, TakeBack);
        return created;
    }();
    return key;
}

}  // namespace

void ProvideSignalStack()
{
    stack_t previous;
    if (pthread_getspecific(Key()) || sigaltstack(nullptr, &previous) != 0) return;
    if (!(previous.ss_flags & SS_DISABLE) && previous.ss_size >= kLeastSize) return;
    void* const memory =
        mmap(nullptr, sizeof(SignalStack), PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    if (memory == MAP_FAILED) return;
    auto* const stack = static_cast<SignalStack*>(memory);
    stack->previous = previous;
    const stack_t own{stack->memory, 0, sizeof(stack->memory)};
    if (pthread_setspecific(Key(), stack) != 0)
        Free(stack);
    else
        sigaltstack(&own, nullptr);
}

}  // namespace Vyk
