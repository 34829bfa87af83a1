#pragma once

#include <cstdint>

#include <ucontext.h>

namespace Vyk
{

/// Why a thread stopped: the signal with its code, and the address it concerns.
struct MiniDumpException
{
    std::uint32_t signal;
    std::uint32_t code;
    std::uint64_t address;
};

/// Writes a minidump of this process into the open, empty file: system, modules, and the calling thread with
/// its stack. The exception may be null. Safe in a signal handler. False when the file cannot be written.
bool WriteMiniDump(int file, const ucontext_t& context, const MiniDumpException* exception);

}  // namespace Vyk
