#include "Foundation/Files/FileLocks.h"

#include <Vyk/Foundation/Files/PathStrings.h>

#include "Foundation/Files/SystemPath.h"

#include <cerrno>
#include <chrono>
#include <limits>
#include <thread>

#include <fcntl.h>
#include <linux/magic.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <sys/vfs.h>
#include <unistd.h>

namespace Vyk
{

namespace
{

/// Readers lock a byte that no file has. Such a lock and that of flock don't meet.
constexpr off_t kReadersByte = std::numeric_limits<off_t>::max() - 1;

struct flock DescribeReadersLock(short type)
{
    return {.l_type = type, .l_whence = SEEK_SET, .l_start = kReadersByte, .l_len = 1, .l_pid = 0};
}

bool SetReadersLock(int file, int command, short type)
{
    struct flock lock = DescribeReadersLock(type);
    return TEMP_FAILURE_RETRY(fcntl(file, command, &lock)) == 0;
}

/// Over a network the two kinds of lock do meet, and may even make reading fail.
bool HasLocalLocks(int file)
{
    struct statfs system;
    if (fstatfs(file, &system) != 0) return false;
    const auto type = static_cast<unsigned int>(system.f_type);
    return type != NFS_SUPER_MAGIC && type != CIFS_SUPER_MAGIC && type != SMB2_SUPER_MAGIC;
}

bool IsSameFile(int file, const struct stat& other)
{
    struct stat status;
    return fstat(file, &status) == 0 && status.st_dev == other.st_dev && status.st_ino == other.st_ino;
}

/// Also for a child process that has got a copy of it.
void UnlockAndClose(int file)
{
    flock(file, LOCK_UN);
    close(file);
}

/// Negative when it is not of this type, or cannot be locked.
int OpenAndLock(const std::string& path, mode_t type = S_IFREG)
{
    struct stat named;
    while (stat(path.c_str(), &named) == 0 && (named.st_mode & S_IFMT) == type)
    {
        const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
        if (file < 0) break;
        const bool isLocked = HasLocalLocks(file) && TEMP_FAILURE_RETRY(flock(file, LOCK_EX)) == 0;
        // The one before us may have put another file in its place.
        if (isLocked && stat(path.c_str(), &named) == 0 && IsSameFile(file, named)) return file;
        UnlockAndClose(file);
        if (!isLocked) break;
    }
    return -1;
}

}  // namespace

FileUpdateLock::FileUpdateLock(const std::string& path) : file_(OpenAndLock(SystemPath(path))) {}

FileUpdateLock::FileUpdateLock(const std::wstring& path) : file_(OpenAndLock(SystemPath(path))) {}

FileUpdateLock::~FileUpdateLock()
{
    if (IsHeld()) UnlockAndClose(file_);
}

FileUpdateLock FileUpdateLock::ForFolderOf(const std::string& path)
{
    return FileUpdateLock(OpenAndLock(GetFileDirectory(SystemPath(path)) + '.', S_IFDIR));
}

bool FileUpdateLock::Covers(int file) const
{
    struct stat other;
    return IsHeld() && fstat(file, &other) == 0 && IsSameFile(file_, other);
}

void LockForReading(int file)
{
    if (!HasLocalLocks(file) || SetReadersLock(file, F_OFD_SETLK, F_RDLCK)) return;
    // Another program may keep all of the file locked for as long as it likes.
    struct flock other = DescribeReadersLock(F_RDLCK);
    if (fcntl(file, F_OFD_GETLK, &other) == 0 && other.l_start == kReadersByte)
        SetReadersLock(file, F_OFD_SETLKW, F_RDLCK);
}

ReaderExclusion::ReaderExclusion(int file)
{
    constexpr int kMostTries = 20;
    for (int tries = 1; !SetReadersLock(file, F_OFD_SETLK, F_WRLCK); ++tries)
    {
        if (errno != EAGAIN || tries == kMostTries) return;
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    file_ = file;
}

ReaderExclusion::~ReaderExclusion()
{
    if (IsHeld()) SetReadersLock(file_, F_OFD_SETLK, F_UNLCK);
}

}  // namespace Vyk
