#pragma once

#include "Foundation/Text/FixedText.h"

#include <array>
#include <cstddef>
#include <cstdint>

namespace Vyk
{

struct StackAddresses
{
    std::array<std::uintptr_t, 128> values{};
    std::size_t count = 0;
};

using FrameText = FixedText<4096>;

/// Once this has run, the functions below may be called in a signal handler.
void LoadStackSymbols();

/// The calling thread's frames, beginning with the caller's. A damaged stack may crash this; what was read by
/// then is in the list.
void CaptureStack(StackAddresses& addresses);

enum class SymbolNames
{
    Raw,
    Readable,
};

/// Symbol and source line of the frame. Readable names allocate memory.
void DescribeFrame(std::uintptr_t address, SymbolNames names, FrameText& text);

}  // namespace Vyk
