#pragma once

#include <cstddef>
#include <cstdint>

namespace Vyk
{

/// One mapping of the process: its addresses, and number and path of the file behind it (0 and "" for none).
struct ProcessMapping
{
    std::uint64_t start;
    std::uint64_t end;
    std::uint64_t fileOffset;
    std::uint64_t file;
    bool readable;
    const char* path;
};

/// Walks the mappings in the order of their addresses. Safe in a signal handler.
class ProcessMaps
{
public:
    ProcessMaps();
    ~ProcessMaps();
    ProcessMaps(const ProcessMaps&) = delete;
    ProcessMaps& operator=(const ProcessMaps&) = delete;

    /// False at the end. The path is valid until the next call.
    bool Next(ProcessMapping& mapping);

private:
    bool ReadLine();

    int file_;
    std::size_t position_ = 0;
    std::size_t size_ = 0;
    char buffer_[4096];
    char line_[4352];
};

}  // namespace Vyk
