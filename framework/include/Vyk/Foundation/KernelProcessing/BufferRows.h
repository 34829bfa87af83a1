#pragma once

#include <cstdint>

namespace Vyk::Foundation::KernelProcessing
{

/// The rows that a transfer moves between a buffer and the host's memory, in bytes.
struct BufferRows
{
    std::uint64_t offset;  ///< of the first row in the buffer
    std::uint64_t bufferPitch;
    std::uint64_t hostPitch;
    std::uint64_t length;
    std::uint64_t count;
};

}  // namespace Vyk::Foundation::KernelProcessing
