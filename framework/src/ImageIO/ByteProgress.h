#pragma once

#include "Foundation/Threads/CallerDuty.h"

#include <atomic>
#include <cstdint>

namespace Vyk
{

class Progress;

/// Reports how much of a file was read or written, in steps that are worth a call. The last of the progress
/// is left to what follows. Any thread may add; the one that made this reports.
class ByteProgress final : CallerDuty
{
public:
    /// Without a progress, or when no bytes are expected, nothing is reported.
    ByteProgress(Progress* progress, std::uint64_t expectedBytes);

    void Add(std::uint64_t byteCount);

private:
    void Do() override;

    Progress* progress_;
    std::uint64_t expectedBytes_;
    std::atomic<std::uint64_t> byteCount_ = 0;
    double reported_ = 0;
};

}  // namespace Vyk
