#pragma once

#include <Vyk/Foundation/KernelProcessing/Resource.h>

#include <cstdint>

namespace Vyk::Foundation::KernelProcessing
{

/// Memory of the processor that made it. It holds anything until it is written, also when it is used again.
class VYK_API KernelBuffer : public IResourceNode
{
public:
    /// In bytes.
    virtual std::uint64_t GetSize() const = 0;

protected:
    KernelBuffer() = default;
};

}  // namespace Vyk::Foundation::KernelProcessing
