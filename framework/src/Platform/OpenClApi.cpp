#include "Platform/OpenClApi.h"

#include <type_traits>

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
    static OpenClApi api = OpenOpenClLoader("libOpenCL.so.1");
    return api;
}

}  // namespace Vyk
