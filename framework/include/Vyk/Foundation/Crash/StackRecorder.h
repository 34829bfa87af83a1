#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>
#include <map>
#include <mutex>
#include <string>
#include <vector>

namespace Vyk
{

/// Remembers call stacks under numbers of the caller's choice, to find where something still alive came from.
class VYK_API StackRecorder
{
public:
    void Capture(std::uint64_t id);
    void Erase(std::uint64_t id);
    std::uint64_t Count() const;

    /// Logs every record at level debug.
    void Log() const;

private:
    std::map<std::uint64_t, std::vector<std::string>> records_;
    mutable std::recursive_mutex lock_;
};

}  // namespace Vyk
