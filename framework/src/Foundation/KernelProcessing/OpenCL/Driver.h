#pragma once

#include "Platform/OpenClApi.h"

#include <source_location>
#include <vector>

namespace VykCL
{

using Vyk::OpenCl;

bool ReportFailure(cl_int status, const std::source_location& caller);

/// Library::CheckStatus in the caller's name.
inline bool Check(cl_int status, const std::source_location& caller = std::source_location::current())
{
    return status >= 0 || ReportFailure(status, caller);
}

/// The first 10; none after a failure.
cl_int ListPlatformIds(std::vector<cl_platform_id>& platforms);
cl_int ListDeviceIds(cl_platform_id platform, std::vector<cl_device_id>& devices);

/// A property of fixed size through one of the wrappers' Get...Info; 0 after a failure.
template <class Value, class Object, class Getter>
Value InfoOrZero(const Object& object, Getter get, cl_uint property)
{
    Value value = 0;
    return (object.*get)(property, sizeof value, &value, nullptr) ? value : 0;
}

}  // namespace VykCL
