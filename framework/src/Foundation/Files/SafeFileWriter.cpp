/*
 * Writes to a temporary file and puts it in the target's place by a rename, so that readers see
 * either the old content or the new. Opening prefers a file without a name and falls back to a
 * named one beside the target; devices and other special files are written directly. Commit copies
 * the permissions, flushes the data, gives an unnamed file a name and renames it, in that order. A
 * failed step goes through Fail, which closes and removes the temporary file, so later writes
 * return false.
 */
#include "Foundation/Files/SafeFileWriter.h"

#include <Vyk/Foundation/Files/PathStrings.h>
#include <Vyk/Foundation/System/SystemInfo.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Foundation/Files/StandardStreams.h"
#include "Foundation/Files/SystemPath.h"
#include "Foundation/Log/FrameworkLog.h"

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <utility>
#include <vector>

#include <fcntl.h>
#include <sys/stat.h>
#include <sys/xattr.h>
#include <unistd.h>

namespace Vyk
{

namespace
{

/// Calls create(path) with names beside the target until one is free. Empty when it fails.
template <class Create>
std::string CreateBeside(const std::string& target, const Create& create)
{
    // Shared by the writers of this process; together with the process number it keeps their names
    // apart.
    static std::atomic<unsigned> count{0};
    do
    {
        std::string path =
            GetFileDirectory(target) + ".vyk-" + std::to_string(getpid()) + "-" + std::to_string(count++);
        // The callback has to leave errno as its system call set it: EEXIST asks for the next
        // number, and another error ends the search.
        if (create(path.c_str())) return path;
    } while (errno == EEXIST);
    return {};
}

/// The file itself, which need not exist yet, from the root: links stay, and another current directory
/// changes nothing.
std::string FollowLinks(const std::string& path, std::error_code& error)
{
    std::filesystem::path target = std::filesystem::absolute(path, error);
    // Ends at the first path that is no link or does not exist. A relative link counts from its
    // own folder: "/a/link" to "b/c" gives "/a/b/c"; an absolute one replaces the whole path.
    for (std::error_code isNone; !isNone;)
        if (const auto next = std::filesystem::read_symlink(target, isNone); !isNone)
            target.replace_filename(next);
    return target;
}

/// Access lists, and what file managers keep there, such as tags.
void CopyExtendedAttributes(const std::string& from, int to)
{
    // Asked with no buffer, the call returns the size that the list needs. The list holds
    // zero-terminated names one behind the other, hence the step by length plus one below.
    const ssize_t needed = listxattr(from.c_str(), nullptr, 0);
    if (needed <= 0) return;
    std::vector<char> names(static_cast<std::size_t>(needed));
    std::vector<char> value(XATTR_SIZE_MAX);
    const ssize_t size = listxattr(from.c_str(), names.data(), names.size());
    for (ssize_t i = 0; i < size; i += static_cast<ssize_t>(std::strlen(&names[i])) + 1)
    {
        const ssize_t length = getxattr(from.c_str(), &names[i], value.data(), value.size());
        if (length >= 0) fsetxattr(to, &names[i], value.data(), static_cast<std::size_t>(length), 0);
    }
}

/// Each of them as far as the system lets this user.
void CopyPermissions(const std::string& from, int to)
{
    struct stat old;
    if (stat(from.c_str(), &old) != 0) return;
    // Changing the owner usually needs privileges, so the group alone is tried next; an owner of
    // -1 leaves the owner as it is.
    [[maybe_unused]] const bool kept =
        fchown(to, old.st_uid, old.st_gid) == 0 || fchown(to, static_cast<uid_t>(-1), old.st_gid) == 0;
    CopyExtendedAttributes(from, to);
    // Comes last, because a change of owner can clear the set-user and set-group bits.
    fchmod(to, old.st_mode & 07777);
}

/// So that the new name survives a power cut too.
void FlushFolder(const std::string& folder)
{
    const int handle = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (handle < 0) return;
    fsync(handle);
    close(handle);
}

}  // namespace

SafeFileWriter::SafeFileWriter(const std::string& path) : target_(SystemPath(path)) { Open(); }
SafeFileWriter::SafeFileWriter(const std::wstring& path) : target_(SystemPath(path)) { Open(); }

SafeFileWriter::~SafeFileWriter() { Discard(); }

// A rename changes the folder and not the file, so the folder's rights decide. With the sticky
// bit, user 1000 may replace their own file in a folder of root, but not one of user 1001.
bool SafeFileWriter::CanReplace(const std::string& path)
{
    std::error_code error;
    const std::string target = FollowLinks(SystemPath(path), error);
    const std::string folder = GetFileDirectory(target);
    if (eaccess(folder.c_str(), W_OK | X_OK) != 0) return false;
    // In folders such as /tmp only the owners may.
    struct stat file, parent;
    const uid_t user = geteuid();
    return user == 0 || stat(target.c_str(), &file) != 0 || stat(folder.c_str(), &parent) != 0 ||
           !(parent.st_mode & S_ISVTX) || file.st_uid == user || parent.st_uid == user;
}

bool SafeFileWriter::Open()
{
    OccupyStandardStreams();
    struct stat old;
    const bool exists = stat(target_.c_str(), &old) == 0;
    if (!exists && errno != ENOENT) return Fail("open");
    if (exists && !S_ISREG(old.st_mode))
    {
        // Equal paths make ReplacesTarget false, so Commit just closes and Discard does not unlink
        // the device.
        temporary_ = target_;
        file_ = open(target_.c_str(), O_WRONLY | O_CLOEXEC);
        return IsOpen() || Fail("open");
    }
    // The rename needs no right to the file itself, so without this check a write-protected file
    // would be replaced.
    if (exists && eaccess(target_.c_str(), W_OK) != 0) return Fail("open");

    std::error_code error;
    // The rename would otherwise replace the link instead of the file it leads to.
    target_ = FollowLinks(target_, error);
    if (error)
    {
        errno = error.value();
        return Fail("open");
    }
    // The owner can read and write while the file is being filled: an old mode of 0060 gives 0660.
    // CopyPermissions restores the exact mode at Commit. For a new file the process's umask lowers
    // 0666.
    const mode_t mode = exists ? (old.st_mode & 0777) | 0600 : 0666;
    if (OpenUnnamed(mode)) return true;
    temporary_ = CreateBeside(target_, [&](const char* path) {
        file_ = open(path, O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, mode);
        return IsOpen();
    });
    return IsOpen() || Fail(exists ? "create a file beside" : "open");
}

bool SafeFileWriter::OpenUnnamed(unsigned int mode)
{
    file_ = open(GetFileDirectory(target_).c_str(), O_WRONLY | O_TMPFILE | O_CLOEXEC, mode);
    if (!IsOpen()) return false;
    // This path lets other code open the file, and linkat name it. Where it does not work, the
    // file is closed again and Open takes a named one.
    temporary_ = "/proc/self/fd/" + std::to_string(file_);
    isUnnamed_ = faccessat(AT_FDCWD, temporary_.c_str(), W_OK, AT_EACCESS) == 0;
    if (!isUnnamed_) close(std::exchange(file_, -1));
    return isUnnamed_;
}

// A link cannot replace an existing file, so the file first gets a free name beside the target,
// and Commit renames that. From then on Discard has a name to remove.
bool SafeFileWriter::GiveName()
{
    std::string name = CreateBeside(target_, [this](const char* path) {
        return linkat(AT_FDCWD, temporary_.c_str(), AT_FDCWD, path, AT_SYMLINK_FOLLOW) == 0;
    });
    if (name.empty()) return false;
    temporary_ = std::move(name);
    isUnnamed_ = false;
    return true;
}

bool SafeFileWriter::Write(const void* data, std::size_t size)
{
    const char* bytes = static_cast<const char*>(data);
    // The system may take fewer bytes than offered, so the loop goes on with the rest, also after
    // a signal.
    while (IsOpen() && size > 0)
    {
        const ssize_t written = write(file_, bytes, size);
        if (written < 0 && errno == EINTR) continue;
        if (written < 0) return Fail("write");
        bytes += written;
        size -= static_cast<std::size_t>(written);
    }
    return IsOpen();
}

// Moves the position for later writes too: after WriteAt(0, data, 8), the next Write starts at
// byte 8.
bool SafeFileWriter::WriteAt(std::uint64_t position, const void* data, std::size_t size)
{
    if (!IsOpen()) return false;
    if (lseek(file_, static_cast<off_t>(position), SEEK_SET) < 0) return Fail("seek");
    return Write(data, size);
}

bool SafeFileWriter::WriteFrom(VYKStream& stream, std::uint64_t size)
{
    if (auto* const file = dynamic_cast<VYKStreamFile*>(&stream); file && IsOpen())
        size -= file->CopyTo(file_, size);
    std::vector<char> block(std::min<std::uint64_t>(size, 1024 * 1024));
    // Not zero, so that the loop starts; a read of zero bytes then means the end of the stream,
    // which is no failure even if fewer bytes came than asked for.
    std::uint64_t count = 1;
    for (; size > 0 && count > 0; size -= count)
    {
        if (!stream.Read(block.data(), std::min<std::uint64_t>(size, block.size()), count))
            return Fail("read the rest for");
        if (!Write(block.data(), count)) return false;
    }
    return IsOpen();
}

bool SafeFileWriter::Commit()
{
    if (!IsOpen()) return false;
    if (!ReplacesTarget()) return close(std::exchange(file_, -1)) == 0 || Fail("close");

    CopyPermissions(target_, file_);
    // The data has to reach the disk before the rename, or a power cut could leave the target's
    // name on an incomplete file.
    if (fsync(file_) != 0) return Fail("flush");
    if ((isUnnamed_ && !GiveName()) || std::rename(temporary_.c_str(), target_.c_str()) != 0)
        return Fail("replace");
    fsync(file_);  // that it has a name
    close(std::exchange(file_, -1));
    FlushFolder(GetFileDirectory(target_));
    return true;
}

bool SafeFileWriter::Fail(const char* action)
{
    // Kept first, because closing and unlinking in Discard may change errno.
    const int error = errno;
    Discard();
    return FailFmt("Vyk::SafeFileWriter: cannot {} '{}' ({}: {})", action, target_, error,
                   GetLastErrorString(error));
}

// Does nothing after Commit or an earlier failure, as the file is closed then. An unnamed file
// vanishes when its last handle closes.
void SafeFileWriter::Discard()
{
    if (!IsOpen()) return;
    close(std::exchange(file_, -1));
    if (ReplacesTarget() && !isUnnamed_) unlink(temporary_.c_str());
}

}  // namespace Vyk
