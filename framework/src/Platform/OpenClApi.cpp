#include "Platform/OpenClApi.h"

#include <csignal>
#include <type_traits>
#include <vector>

#include <dlfcn.h>

namespace Vyk
{

namespace
{

template <class Result, class... Arguments>
Result Missing(Arguments...)
{
    if constexpr (std::is_pointer_v<Result>)
        return nullptr;
    else
        return CL_PLATFORM_NOT_FOUND_KHR;
}

template <class Result, class... Arguments>
void Bind(Result (*&entry)(Arguments...), void* loader, const char* name)
{
    void* found = loader ? dlsym(loader, name) : nullptr;
    entry = found ? reinterpret_cast<Result (*)(Arguments...)>(found) : &Missing<Result, Arguments...>;
}

/// Puts back what the process does with signals. Drivers set handlers of their own, with which crashes would
/// go unreported, and divisions by zero unnoticed.
class SignalHandlerGuard
{
public:
    SignalHandlerGuard()
    {
        for (int signal = 1; signal < NSIG; ++signal)
            sigaction(signal, nullptr, &actions_[signal]);
    }
    SignalHandlerGuard(const SignalHandlerGuard&) = delete;
    SignalHandlerGuard& operator=(const SignalHandlerGuard&) = delete;
    ~SignalHandlerGuard()
    {
        struct sigaction current = {};
        for (int signal = 1; signal < NSIG; ++signal)
            // The others stay untouched, since the system would drop a SIGCHLD that the host has still to take.
            if (sigaction(signal, nullptr, &current) == 0 && current.sa_handler != actions_[signal].sa_handler)
                sigaction(signal, &actions_[signal], nullptr);
    }

private:
    struct sigaction actions_[NSIG] = {};
};

/// Drivers start when their devices are first listed, and some crash or find none when two threads do that.
void StartDrivers(const OpenClApi& api)
{
    cl_uint count = 0;
    if (api.clGetPlatformIDs(0, nullptr, &count) != CL_SUCCESS) return;
    std::vector<cl_platform_id> platforms(count);
    if (api.clGetPlatformIDs(count, platforms.data(), nullptr) != CL_SUCCESS) return;
    for (cl_platform_id platform : platforms)
        api.clGetDeviceIDs(platform, CL_DEVICE_TYPE_ALL, 0, nullptr, &count);
}

}  // namespace

OpenClApi OpenOpenClLoader(const char* fileName)
{
    void* loader = dlopen(fileName, RTLD_NOW | RTLD_LOCAL);
    OpenClApi api;
#define VYK_OPENCL_BIND(name) Bind(api.name, loader, #name);
    VYK_OPENCL_FUNCTIONS(VYK_OPENCL_BIND)
#undef VYK_OPENCL_BIND
    return api;
}

OpenClApi& OpenCl()
{
    static OpenClApi api = [] {
        const SignalHandlerGuard guard;
        const OpenClApi opened = OpenOpenClLoader("libOpenCL.so.1");
        StartDrivers(opened);
        return opened;
    }();
    return api;
}

}  // namespace Vyk
