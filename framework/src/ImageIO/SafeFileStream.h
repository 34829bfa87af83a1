#pragma once

#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Foundation/Files/SafeFileWriter.h"
#include "ImageIO/ByteProgress.h"

#include <string>

namespace Vyk
{

class FileUpdateLock;

/// Writes a file that takes the place of the old one only at Commit.
class SafeFileStream : public VYKStreamFile
{
public:
    /// Tells the progress, which may be null, how much of the expected size is written. Writing fails from
    /// the moment when it is cancelled.
    explicit SafeFileStream(const std::wstring& path, Progress* progress = nullptr,
                            std::uint64_t expectedSize = 0);

    bool Write(const void* buffer, std::uint64_t size, std::uint64_t& writtenCount) override;
    bool Commit();

    /// For a thread that holds the lock of the path already.
    bool Commit(const FileUpdateLock& lock);

private:
    std::wstring path_;
    SafeFileWriter writer_;
    Progress* progress_;
    ByteProgress written_;
};

}  // namespace Vyk
