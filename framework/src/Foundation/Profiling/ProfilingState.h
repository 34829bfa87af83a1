#pragma once

namespace Vyk
{

/// Ask before building costly labels.
bool IsProfilingEnabled();

}  // namespace Vyk
