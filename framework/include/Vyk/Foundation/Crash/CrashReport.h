#pragma once

#include <Vyk/Foundation/Export.h>

#include <memory>
#include <string>

namespace Vyk
{

/// Reports crashes of this process to a crash-report service while it lives.
class VYK_API VYKSentry
{
public:
    VYKSentry(const std::string& endpoint, const std::string& name);
    ~VYKSentry();
    VYKSentry(const VYKSentry&) = delete;
    VYKSentry& operator=(const VYKSentry&) { return *this; }
};

/// Starts crash reporting when the environment variable ACTIVATE_SENTRY is defined; otherwise installs the
/// local crash handler and returns null. The name stands for the host application.
VYK_API std::unique_ptr<const VYKSentry> InitFWKSentry(const std::string& name);

/// The machine's name, "unknown" when it cannot be read.
VYK_API std::string GetHostName();

}  // namespace Vyk
