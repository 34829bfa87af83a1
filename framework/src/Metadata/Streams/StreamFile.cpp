/*
 * Reads or writes a file through one window in memory, using calls that carry their own file
 * position. An open stream has one mode: when reading, the window caches part of the file, and
 * when writing, it holds bytes that aren't in the file yet. Seek only moves position_; the next
 * Read or Write decides whether the window still serves it. Written data is complete only after
 * Close has succeeded, since that is what flushes the last window.
 */
#include <Vyk/Foundation/Files/PathStrings.h>
#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Foundation/Files/FileKind.h"
#include "Foundation/Files/FileLocks.h"
#include "Foundation/Files/StandardStreams.h"
#include "Foundation/Files/SystemPath.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"

#include <algorithm>
#include <cerrno>
#include <cstring>

#include <fcntl.h>
#include <tl/expected.hpp>
#include <unistd.h>

// The stream keeps its own window of the file, because parsers jump about in it: a jump costs nothing, and
// most reads after one find their bytes in memory.

namespace
{

// Must stay well above kPageSize: FillWindow starts up to 4095 bytes before the position, which
// leaves at least 28673 bytes from there on.
constexpr std::uint64_t kWindowCapacity = 32 * 1024;
constexpr std::uint64_t kPageSize = 4096;

bool LogFailure(const char* operation)
{
    // Saved first, because the calls below may change errno. For the same reason this must
    // directly follow the failed call.
    const int error = errno;
    Vyk::LogDebugFmt("VYKStreamFile::{}() failed with error: {} ({})", operation, error,
                     std::strerror(error));
    return false;
}

/// Reads until the size or the end of the file is reached; negative on failure.
std::int64_t ReadAt(int file, void* buffer, std::uint64_t size, std::uint64_t position)
{
    std::uint64_t done = 0;
    while (done < size)
    {
        const ssize_t count = pread(file, static_cast<std::byte*>(buffer) + done, size - done,
                                    static_cast<off_t>(position + done));
        if (count == 0) break;
        if (count > 0)
            done += static_cast<std::uint64_t>(count);
        else if (errno != EINTR)
            return -1;
    }
    return static_cast<std::int64_t>(done);
}

// Goes on after partial writes and interruptions. A size of 0 succeeds without touching the
// buffer, so Flush may pass a window that was never allocated.
bool WriteAt(int file, const void* buffer, std::uint64_t size, std::uint64_t position)
{
    std::uint64_t done = 0;
    while (done < size)
    {
        const ssize_t count = pwrite(file, static_cast<const std::byte*>(buffer) + done, size - done,
                                     static_cast<off_t>(position + done));
        if (count >= 0)
            done += static_cast<std::uint64_t>(count);
        else if (errno != EINTR)
            return LogFailure("Write");
    }
    return true;
}

}  // namespace

VYKStreamFile::VYKStreamFile(const std::wstring& path, OpenMode mode) { Open(path, mode); }

// The result is lost here, so a writer that must know whether its last bytes were stored has to
// call Close itself.
VYKStreamFile::~VYKStreamFile() { Close(); }

tl::expected<std::unique_ptr<VYKStreamFile>, VYKStream::IOException> VYKStreamFile::OpenFileStream(
    const std::wstring& path, OpenMode mode)
{
    auto stream = std::make_unique<VYKStreamFile>();
    if (stream->Open(path, mode)) return stream;
    Vyk::LogErrorFmt("{}: Failed to open file {} for {}.", VYK_FUNCTION, Vyk::ToFileSystem(path),
                     mode == kRead ? "reading" : "writing");
    return tl::make_unexpected(IOException());
}

bool VYKStreamFile::Open(const std::wstring& path, OpenMode mode)
{
    if (IsReady()) return false;
    // Kept for the message in Close and for GetFolderPath; a failed opening leaves it set too.
    path_ = path;
    if (mode != kRead && mode != kWrite)
        return Vyk::FailFmt("{} - unsupported mode for opening: {}", VYK_FUNCTION, static_cast<int>(mode));
    const std::string name = Vyk::SystemPath(path);
    if (mode == kRead && Vyk::GetFileKind(name) == Vyk::FileKind::Special)
        return Vyk::FailFmt("{} - {} is no regular file", VYK_FUNCTION, name);
    if (mode == kWrite) Vyk::OccupyStandardStreams();
    file_ = open(name.c_str(), (mode == kRead ? O_RDONLY : O_WRONLY | O_CREAT | O_TRUNC) | O_CLOEXEC, 0666);
    if (file_ < 0) return LogFailure("Open");
    if (mode == kRead) Vyk::LockForReading(file_);
    mode_ = mode;
    // Without this, a stream that is opened again could serve or write bytes of the previous file.
    position_ = windowStart_ = windowSize_ = 0;
    return true;
}

bool VYKStreamFile::Close()
{
    if (!IsReady()) return true;
    const bool written = mode_ == kRead || Flush();
    // Closed even if the flush failed, so that the descriptor isn't leaked. A failed close matters
    // as well, since it can report a late write error.
    const bool closed = close(file_) == 0;
    file_ = -1;
    if (written && closed) return true;
    return Vyk::FailFmt("{}: Failed to write data to file {}.", VYK_FUNCTION, Vyk::ToFileSystem(path_));
}

bool VYKStreamFile::Read(void* buffer, std::uint64_t size, std::uint64_t& readCount)
{
    readCount = 0;
    if (!IsReady() || mode_ != kRead) return false;

    auto* destination = static_cast<std::byte*>(buffer);
    while (readCount < size)
    {
        const std::uint64_t missing = size - readCount;
        if (position_ < windowStart_ || position_ >= WindowEnd())
        {
            // Large reads go straight to the caller's buffer, which saves a copy. ReadAt stops
            // short only at the end of the file, so the result is final.
            if (missing >= kWindowCapacity)
            {
                const std::int64_t count = ReadAt(file_, destination + readCount, missing, position_);
                if (count < 0) return LogFailure("Read");
                position_ += static_cast<std::uint64_t>(count);
                readCount += static_cast<std::uint64_t>(count);
                return true;
            }
            if (!FillWindow()) return LogFailure("Read");
            // The fresh window doesn't reach the position, so the file ends here; the count tells
            // the caller how much there was.
            if (position_ >= WindowEnd()) return true;
        }
        const std::uint64_t count = std::min(missing, WindowEnd() - position_);
        // For a read at 5000 the window starts at 4096, so copying begins 904 bytes into it.
        std::memcpy(destination + readCount, window_.get() + (position_ - windowStart_), count);
        position_ += count;
        readCount += count;
    }
    return true;
}

// Leaves position_ and the window alone. A file that ends too early gives false without a log
// entry.
bool VYKStreamFile::ReadExactlyAt(std::uint64_t position, void* buffer, std::uint64_t size)
{
    if (!IsReady() || mode_ != kRead) return false;
    const std::int64_t count = ReadAt(file_, buffer, size, position);
    return count < 0 ? LogFailure("Read") : static_cast<std::uint64_t>(count) == size;
}

bool VYKStreamFile::FillWindow()
{
    if (!window_) window_ = std::make_unique_for_overwrite<std::byte[]>(kWindowCapacity);
    windowStart_ = position_ / kPageSize * kPageSize;
    // Emptied before the read, so that a failure doesn't leave old bytes under the new start.
    windowSize_ = 0;
    const std::int64_t count = ReadAt(file_, window_.get(), kWindowCapacity, windowStart_);
    if (count < 0) return false;
    windowSize_ = static_cast<std::uint64_t>(count);
    return true;
}

bool VYKStreamFile::Write(const void* buffer, std::uint64_t size, std::uint64_t& writtenCount)
{
    writtenCount = 0;
    if (!IsReady() || mode_ != kWrite) return false;

    // Pending bytes may be overwritten or continued, but a gap would put undefined bytes into the
    // file, so it starts a new window.
    const bool joins = position_ >= windowStart_ && position_ <= WindowEnd();
    // With a window from 0 and the position at 30000, 5000 more bytes would end at 35000, beyond
    // 32768. The window is flushed and starts again at 30000.
    if (!joins || position_ - windowStart_ + size > kWindowCapacity)
    {
        if (!Flush()) return false;
        windowStart_ = position_;
    }
    if (size > kWindowCapacity)
    {
        // A size this large has always caused the flush above, so no older pending bytes can later
        // overwrite these.
        if (!WriteAt(file_, buffer, size, position_)) return false;
    }
    else
    {
        if (!window_) window_ = std::make_unique_for_overwrite<std::byte[]>(kWindowCapacity);
        const std::uint64_t offset = position_ - windowStart_;
        std::memcpy(window_.get() + offset, buffer, size);
        windowSize_ = std::max(windowSize_, offset + size);
    }
    position_ += size;
    writtenCount = size;
    return true;
}

bool VYKStreamFile::Flush()
{
    // On failure the window keeps its bytes, so a later Flush writes them again.
    if (!WriteAt(file_, window_.get(), windowSize_, windowStart_)) return false;
    windowSize_ = 0;
    return true;
}

bool VYKStreamFile::Seek(std::int64_t offset, Whence origin)
{
    if (!IsReady()) return false;
    std::int64_t start = 0;
    if (origin == kFromCurrent) start = static_cast<std::int64_t>(position_);
    if (origin == kFromEnd)
    {
        // Pending bytes may reach beyond the present end of the file, so they must be written
        // before it is measured.
        if (mode_ == kWrite && !Flush()) return false;
        // This moves the descriptor's own offset, which does no harm: reads, writes and CopyTo
        // pass their position explicitly.
        start = lseek(file_, 0, SEEK_END);
        if (start < 0) return false;
    }
    std::int64_t target = 0;
    if (__builtin_add_overflow(start, offset, &target) || target < 0) return false;
    position_ = static_cast<std::uint64_t>(target);
    return true;
}

bool VYKStreamFile::Tell(std::uint64_t& position) const
{
    position = position_;
    return IsReady();
}

// Copies within the kernel from position_ to the other file's own offset, which moves along. An
// error and the end of the file both just stop it; position_ matches the returned count, so the
// caller can carry on with Read.
std::uint64_t VYKStreamFile::CopyTo(int file, std::uint64_t size)
{
    constexpr std::uint64_t kLargestStep = 1u << 30;
    std::uint64_t done = 0;
    while (done < size)
    {
        auto position = static_cast<off64_t>(position_);
        const ssize_t count =
            copy_file_range(file_, &position, file, nullptr, std::min(size - done, kLargestStep), 0);
        if (count <= 0) break;
        position_ += static_cast<std::uint64_t>(count);
        done += static_cast<std::uint64_t>(count);
    }
    return done;
}

std::string VYKStreamFile::GetFolderPath(const VYKStream& stream)
{
    if (const auto* file = dynamic_cast<const VYKStreamFile*>(&stream))
        return Vyk::GetFileDirectory(Vyk::ToFileSystem(file->path_));
    Vyk::LogInfoFmt("{}::{} : VYKStreamFile is nullptr", VYK_FUNCTION, __LINE__);
    return {};
}
