#pragma once

#include <Vyk/Foundation/Export.h>

namespace Vyk::Foundation::Utils
{

enum class MemoryTypeFailed
{
    SystemMemory,
    GraphicsMemory,
};

/// Holds the function that code of the host asks when memory runs out. The library itself never does.
class VYK_API VYKMemoryAllocationFailureCallBack
{
public:
    using Callback = bool (*)(bool, MemoryTypeFailed);

    VYKMemoryAllocationFailureCallBack() = default;
    VYKMemoryAllocationFailureCallBack(const VYKMemoryAllocationFailureCallBack&) = default;
    VYKMemoryAllocationFailureCallBack& operator=(const VYKMemoryAllocationFailureCallBack&) = default;

    /// Null removes the callback.
    static void Set(Callback callback);
    static Callback Get();

protected:
    virtual ~VYKMemoryAllocationFailureCallBack() = default;
};

class VYK_API VYKMemoryAllocationFailure
{
public:
    VYKMemoryAllocationFailure() = default;
    VYKMemoryAllocationFailure(const VYKMemoryAllocationFailure&) = default;
    VYKMemoryAllocationFailure& operator=(const VYKMemoryAllocationFailure&) = default;

    /// Asks the host's callback and returns its answer, false without one.
    static bool AllocationFailed(bool option, MemoryTypeFailed type);

protected:
    virtual ~VYKMemoryAllocationFailure() = default;
};

}  // namespace Vyk::Foundation::Utils
