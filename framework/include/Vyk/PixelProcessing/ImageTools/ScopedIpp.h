#pragma once

#include <Vyk/Foundation/Export.h>

#include <string>

namespace Vyk
{

/// Initialises the vector functions, once in a process. Throws std::runtime_error when that fails.
class VYK_API ScopedIpp
{
public:
    ScopedIpp();
    ~ScopedIpp();
};

/// Name and version of the vector functions in use.
VYK_API std::string GetIPPVersion();

/// What a status of the vector functions means, for messages. Never null.
VYK_API const char* GetIppStatusErrorMessage(int status);

}  // namespace Vyk
