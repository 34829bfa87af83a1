/*
 * Holds one callback for the whole process, which any thread may set or read, and asks it when an
 * allocation fails; without a callback the answer is false.
 */
#include <Vyk/Foundation/Memory/AllocationFailure.h>

#include <atomic>

namespace Vyk::Foundation::Utils
{

namespace
{

constinit std::atomic<VYKMemoryAllocationFailureCallBack::Callback> currentCallback{nullptr};

}  // namespace

void VYKMemoryAllocationFailureCallBack::Set(Callback callback) { currentCallback = callback; }

VYKMemoryAllocationFailureCallBack::Callback VYKMemoryAllocationFailureCallBack::Get()
{
    return currentCallback;
}

bool VYKMemoryAllocationFailure::AllocationFailed(bool option, MemoryTypeFailed type)
{
    // Read once, so that the pointer tested is also the one called, even if Set runs in between.
    const VYKMemoryAllocationFailureCallBack::Callback callback = currentCallback;
    return callback && callback(option, type);
}

}  // namespace Vyk::Foundation::Utils
