#include <Vyk/Foundation/System/InterprocessLock.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Foundation/Text/Utf8Locale.h"

#include <cerrno>
#include <cstdlib>
#include <stdexcept>

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

namespace Vyk
{

namespace
{

/// Only its user can write there, so nobody else can hold a lock or put a link in its place.
bool IsPrivateFolder(const std::string& path)
{
    struct stat status;
    return lstat(path.c_str(), &status) == 0 && S_ISDIR(status.st_mode) && status.st_uid == geteuid() &&
           (status.st_mode & (S_IWGRP | S_IWOTH)) == 0;
}

std::string RuntimeFolder()
{
    const char* const folder = std::getenv("XDG_RUNTIME_DIR");
    if (folder && IsPrivateFolder(folder)) return folder;
    const std::string own = "/tmp/vykframework-" + std::to_string(geteuid());
    mkdir(own.c_str(), S_IRWXU);
    return IsPrivateFolder(own) ? own : std::string();
}

/// The same for all processes, whatever their locales take for letters.
std::string FileNameOf(const std::string& name)
{
    std::string encoded = "vyk-lock-";
    for (const unsigned char c : name)
        encoded +=
            isalnum_l(c, Utf8Locale()) ? std::string(1, static_cast<char>(c)) : fmt::format("%{:02X}", c);
    return encoded;
}

}  // namespace

class InterprocessLockPrivate
{
public:
    explicit InterprocessLockPrivate(const std::string& name)
    {
        const std::string folder = RuntimeFolder();
        const std::string path = folder + '/' + FileNameOf(name);
        if (!folder.empty())
            file_ = open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC | O_NOFOLLOW, S_IRUSR | S_IWUSR);
        if (file_ < 0) throw std::runtime_error("failed creating interprocess mutex");

        if (TEMP_FAILURE_RETRY(flock(file_, LOCK_EX)) == 0) return;
        close(file_);
        throw std::runtime_error("failed locking interprocess mutex");
    }

    ~InterprocessLockPrivate()
    {
        if (flock(file_, LOCK_UN) != 0) LogErrorFmt("{} - Failed unlocking interprocess mutex", VYK_FUNCTION);
        if (close(file_) != 0) LogErrorFmt("{} - Failed closing interprocess mutex", VYK_FUNCTION);
    }

private:
    int file_ = -1;
};

ScopedInterprocessLock::ScopedInterprocessLock(const std::string& name)
    : lock_(std::make_unique<InterprocessLockPrivate>(name))
{
}

ScopedInterprocessLock::~ScopedInterprocessLock() = default;

}  // namespace Vyk
