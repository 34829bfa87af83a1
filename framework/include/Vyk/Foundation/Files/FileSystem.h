#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>
#include <iosfwd>
#include <string>
#include <vector>

namespace Vyk
{

// Narrow paths are UTF-8, or whatever other bytes the names of files hold; wide ones come from
// FromFileSystem. Both "/" and "\" separate.

/// True for everything that exists and is not a directory.
VYK_API bool IsExistingFile(const std::string& path);
VYK_API bool IsExistingFile(const std::wstring& path);
VYK_API bool IsExistingDirectory(const std::string& path);
VYK_API bool IsExistingDirectory(const std::wstring& path);

VYK_API bool GetFileSize(const std::wstring& path, std::uint64_t* size);

/// Makes one level. For a directory that exists the narrow form returns true, the wide one false.
VYK_API bool MakeDirectory(const std::string& path);
VYK_API bool MakeDirectory(const std::wstring& path);

VYK_API bool RemoveFile(const std::string& path);
VYK_API bool RemoveFile(const std::wstring& path);

/// Removes links, but nothing behind them.
VYK_API bool RemoveDirectoryRecursively(const std::wstring& directory);

/// Appends the names of files and directories, sorted without regard to case. False when none has the
/// extension.
VYK_API bool ListFilesInDirectory(const std::wstring& directory, std::vector<std::wstring>& names,
                                  const std::wstring& extension = L"*");

/// Copies over an existing destination.
VYK_API bool DuplicateFile(const std::string& source, const std::string& destination);
VYK_API bool DuplicateFile(const std::wstring& source, const std::wstring& destination);

/// For regular files, as the next two.
VYK_API std::string ReadFileIntoString_throws(const std::string& path);

/// Leaves the contents as they were when the file cannot be read.
VYK_API bool ReadFileIntoString(const std::string& path, std::string& contents);

/// Binary streams that throw std::ios_base::failure on every failure, the end of the file included.
VYK_API std::ifstream MakeInputFileStream_throws(const std::string& path);
VYK_API std::ofstream MakeOutputFileStream_throws(const std::string& path);

/// The running program and its directory, which ends with a separator.
VYK_API std::string GetExePath();
VYK_API std::wstring GetExePathW();
VYK_API std::string GetAppDir();
VYK_API std::wstring GetAppDirW();

VYK_API std::string GetCurrentWorkingDir();
VYK_API std::wstring GetCurrentWorkingDirW();
VYK_API bool SetCurrentWorkingDir(const std::string& directory);
VYK_API bool SetCurrentWorkingDir(const std::wstring& directory);

/// The directory of shared data that the machine's settings name.
VYK_API bool GetCommonDir(std::string& directory);
VYK_API bool GetCommonDirW(std::wstring& directory);

VYK_API std::string GetErrnoMessage();

/// Changes the current directory, for all threads, and changes it back at its end.
class VYK_API ScopedCurrentDirectory
{
public:
    explicit ScopedCurrentDirectory(const std::wstring& directory);
    ScopedCurrentDirectory(const ScopedCurrentDirectory&) = default;
    ScopedCurrentDirectory& operator=(const ScopedCurrentDirectory&) = default;
    ~ScopedCurrentDirectory();

private:
    std::wstring previous_;
};

}  // namespace Vyk
