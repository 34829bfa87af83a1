/*
 * Updates a file in place so that one small write, the pointer, switches it from old data to new.
 * The new bytes go behind the old end and are flushed, then the pointer is written and flushed,
 * and only then are the other pieces inside the old file overwritten. Each step relies on the one
 * before having reached the disk, so the order must stay.
 */
#include "Metadata/AppendToFile.h"

#include <Vyk/Foundation/System/SystemInfo.h>

#include "Foundation/Files/FileLocks.h"
#include "Foundation/Files/StandardStreams.h"
#include "Foundation/Files/SystemPath.h"
#include "Foundation/Log/FrameworkLog.h"

#include <algorithm>
#include <cerrno>
#include <iterator>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace Vyk
{

namespace
{

using Piece = std::pair<const std::uint64_t, std::string>;

class OpenFile
{
public:
    explicit OpenFile(const std::string& path)
    {
        // This comes before open, which hands out the lowest free number and could otherwise give
        // the file that of a closed standard stream.
        OccupyStandardStreams();
        handle_ = open(SystemPath(path).c_str(), O_RDWR | O_CLOEXEC);
    }
    OpenFile(const OpenFile&) = delete;
    ~OpenFile()
    {
        if (handle_ >= 0) close(handle_);
    }

    int GetHandle() const { return handle_; }

    /// Negative when it is not open.
    off_t GetSize() const
    {
        struct stat status;
        return fstat(handle_, &status) == 0 ? status.st_size : -1;
    }
    bool Flush() const { return fdatasync(handle_) == 0; }
    void Truncate(off_t size) const { [[maybe_unused]] const int result = ftruncate(handle_, size); }

    bool Read(Piece& piece) const
    {
        // The caller sets the size of the bytes beforehand, as that is how much is read; a shorter
        // read counts as a failure.
        auto& [position, bytes] = piece;
        return pread(handle_, bytes.data(), bytes.size(), static_cast<off_t>(position)) ==
               static_cast<ssize_t>(bytes.size());
    }

    bool Write(const Piece& piece) const
    {
        const auto& [position, bytes] = piece;
        for (std::size_t done = 0; done < bytes.size();)
        {
            // One call may write less than asked, so the loop goes on from what is done. After an
            // interruption the count is raised from -1 to 0 and the same part is tried again.
            const ssize_t count = pwrite(handle_, bytes.data() + done, bytes.size() - done,
                                         static_cast<off_t>(position + done));
            if (count < 0 && errno != EINTR) return false;
            done += static_cast<std::size_t>(std::max<ssize_t>(count, 0));
        }
        return true;
    }

private:
    int handle_;
};

AppendResult Fail(const char* action, const std::string& path)
{
    // Taken first, because logging may itself change errno.
    const int error = errno;
    LogErrorFmt("Vyk::AppendToFile: cannot {} '{}' ({}: {})", action, path, error, GetLastErrorString(error));
    return AppendResult::Failed;
}

}  // namespace

AppendResult AppendToFile(const std::string& path, const FileUpdateLock& lock,
                          const std::map<std::uint64_t, std::string>& pieces, std::uint64_t pointerPosition)
{
    const OpenFile file(path);
    const off_t oldSize = file.GetSize();
    if (oldSize < 0) return Fail("open", path);
    // Declared after the file, so it is destroyed before the handle is closed.
    const ReaderExclusion exclusion(file.GetHandle());
    if (!exclusion.IsHeld() || !lock.Covers(file.GetHandle())) return AppendResult::InUse;

    const auto write = [&file](const Piece& piece) { return file.Write(piece); };
    // Splits the pieces at the old end. With an old size of 1000 and pieces at 8, 200, 1000 and
    // 1400, the last two are appended.
    const auto appended = pieces.lower_bound(static_cast<std::uint64_t>(oldSize));
    if (!std::all_of(appended, pieces.end(), write) || !file.Flush())
    {
        Fail("append to", path);
        file.Truncate(oldSize);
        return AppendResult::Failed;
    }
    // The pieces must hold an entry at this position, and it must lie before the old end, or the
    // ranges below would not be valid.
    const auto pointer = pieces.find(pointerPosition);
    Piece oldPointer(pointerPosition, pointer->second);
    if (!file.Read(oldPointer)) return Fail("read", path);
    if (!file.Write(*pointer) || !file.Flush())
    {
        Fail("change", path);
        // What was appended stays unless the disk surely has the old pointer.
        if (file.Write(oldPointer) && file.Flush()) file.Truncate(oldSize);
        return AppendResult::Failed;
    }
    // The new data is in force by now, so a failed write here does not change the result.
    std::for_each(pieces.begin(), pointer, write);
    std::for_each(std::next(pointer), appended, write);
    return AppendResult::Done;
}

bool MayAppendToFile(const std::string& path)
{
    struct stat status;
    return stat(SystemPath(path).c_str(), &status) == 0 && S_ISREG(status.st_mode) && status.st_nlink == 1;
}

}  // namespace Vyk
