#pragma once

namespace Vyk
{

/// Gives the calling thread a stack for signal handlers until it ends, unless it has a large one: its own may
/// be what has run out.
void ProvideSignalStack();

}  // namespace Vyk
