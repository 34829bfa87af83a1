#pragma once

#include <cstdint>
#include <map>
#include <string>

namespace Vyk
{

class FileUpdateLock;

enum class AppendResult
{
    Done,
    Failed,
    InUse,  ///< somebody reads the file, or has replaced it; nothing was written
};

/// Changes a file without writing it anew. The pieces, by their positions, are what is appended, the pointer
/// that turns the file from its old data to that, and then what becomes of the old data. A failure, or the
/// end of the process at any moment, leaves either the old or the new data whole. The lock was taken before
/// the old data was read.
AppendResult AppendToFile(const std::string& path, const FileUpdateLock& lock,
                          const std::map<std::uint64_t, std::string>& pieces, std::uint64_t pointerPosition);

/// False for what has other names, under which it should stay as it is, and for devices.
bool MayAppendToFile(const std::string& path);

}  // namespace Vyk
