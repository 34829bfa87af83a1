#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>
#include <string>
#include <tuple>

namespace Vyk
{

VYK_API bool HasAVX2();
VYK_API bool HasSSE4();
VYK_API bool HasNEON();
VYK_API bool IsRunningOnAppleSilicon();

/// The machine's physical memory.
VYK_API std::uint64_t GetSystemMemoryBytes_throws();

/// Major, minor and build number of the running system; on Linux those of the kernel.
VYK_API std::tuple<int, int, int> GetWindowsVersion_throws();

}  // namespace Vyk

/// The system's text for an error code, or for the calling thread's last error.
VYK_API std::string GetLastErrorString(int code);
VYK_API std::string GetLastErrorString();
