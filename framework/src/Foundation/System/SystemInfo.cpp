#include <Vyk/Foundation/System/SystemInfo.h>

#include <cerrno>
#include <cstdio>
#include <cstring>
#include <stdexcept>

#include <sys/sysinfo.h>
#include <sys/utsname.h>

namespace Vyk
{

// The compiler's test also asks whether the system saves the wide registers.
bool HasAVX2() { return __builtin_cpu_supports("avx2"); }
bool HasSSE4() { return __builtin_cpu_supports("sse4.1"); }
bool HasNEON() { return false; }
bool IsRunningOnAppleSilicon() { return false; }

std::uint64_t GetSystemMemoryBytes_throws()
{
    struct sysinfo info;
    if (sysinfo(&info) != 0) throw std::runtime_error("Failed to retrieve memory.");
    return static_cast<std::uint64_t>(info.totalram) * info.mem_unit;
}

std::tuple<int, int, int> GetWindowsVersion_throws()
{
    utsname system;
    int major = 0, minor = 0, build = 0;
    if (uname(&system) != 0 || std::sscanf(system.release, "%d.%d.%d", &major, &minor, &build) < 2)
        throw std::runtime_error("Failed to get OS version");
    return {major, minor, build};
}

}  // namespace Vyk

std::string GetLastErrorString(int code)
{
    const char* text = strerrordesc_np(code);
    return text ? text : "GetLastErrorString Failed.";
}

std::string GetLastErrorString() { return GetLastErrorString(errno); }
