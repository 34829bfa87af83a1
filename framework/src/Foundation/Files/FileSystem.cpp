/*
 * Answers questions about files and folders, and copies, deletes, lists and reads them through
 * POSIX calls and the standard library. Paths from callers go through SystemPath before they reach
 * the system. Where a system call fails, errno is saved before the message for FailFmt is built,
 * while the functions ending in _throws raise exceptions. The current directory belongs to the
 * whole process; ScopedCurrentDirectory borrows it and gives it back.
 */
#include <Vyk/Foundation/Files/FileSystem.h>
#include <Vyk/Foundation/Files/PathStrings.h>
#include <Vyk/Foundation/System/SystemInfo.h>
#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/Foundation/Text/TextTools.h>

#include "Foundation/Errors/ExceptionBarrier.h"
#include "Foundation/Files/ConfigFolder.h"
#include "Foundation/Files/FileKind.h"
#include "Foundation/Files/SafeFileWriter.h"
#include "Foundation/Files/SystemPath.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Foundation/Text/Utf8Locale.h"

#include <algorithm>
#include <cerrno>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <memory>

#include <dirent.h>
#include <fcntl.h>
#include <fnmatch.h>
#include <sys/stat.h>
#include <unistd.h>

namespace Vyk
{

namespace
{

namespace fs = std::filesystem;

// Pipes and devices count as files here, though OpenRegularFile refuses them.
bool IsFile(const std::string& path)
{
    const FileKind kind = GetFileKind(path);
    return kind != FileKind::Missing && kind != FileKind::Folder;
}

bool CreateDirectory(const std::string& systemPath) { return mkdir(systemPath.c_str(), 0777) == 0; }

bool CopyInPlace(const std::string& source, const std::string& destination)
{
    std::error_code error;
    // Opening the output empties it, so a file copied onto itself would lose its contents.
    if (fs::equivalent(source, destination, error)) return true;
    std::ifstream input(source, std::ios::binary);
    std::ofstream output;
    // The destination is emptied only once the source has turned out to be readable.
    if (input) output.open(destination, std::ios::binary);
    // Inserting a buffer that yields no characters sets failbit on the output, so an empty source
    // has to skip this to count as copied.
    if (input.peek() != std::ifstream::traits_type::eof()) output << input.rdbuf();
    output.close();
    // Without room for all, the output fails only if it took nothing.
    return input && output && input.rdbuf()->sgetc() == std::ifstream::traits_type::eof();
}

bool CopyFileContents(const std::string& source, const std::string& destination)
{
    if (GetFileKind(source) != FileKind::Regular) return false;
    // An existing file that the writer may not replace is overwritten where it is. Otherwise the
    // copy goes to a temporary path first, and the destination keeps its old contents until
    // Commit.
    if (IsFile(destination) && !SafeFileWriter::CanReplace(destination))
        return CopyInPlace(source, destination);
    SafeFileWriter writer(destination);
    std::error_code error;
    // The order matters: a copy that failed halfway stops the chain before Commit.
    return writer.IsOpen() &&
           fs::copy_file(source, writer.TemporaryPath(), fs::copy_options::overwrite_existing, error) &&
           writer.Commit();
}

template <class Stream>
Stream MakeThrowing(Stream stream)
{
    stream.imbue(std::locale::classic());
    // Setting the mask also checks the present state, so a stream that failed to open throws here.
    // From then on, reaching the end of the file throws too.
    stream.exceptions(std::ios::failbit | std::ios::badbit | std::ios::eofbit);
    return stream;
}

/// Names in a directory that end in the extension, where one is given.
std::vector<std::wstring> ReadNames(const std::string& systemPath, const std::wstring& extension,
                                    std::error_code& error)
{
    const bool all = extension.empty() || extension == L"*";
    // For the extension txt the pattern is *.txt, which takes a.txt and A.TXT but not a name
    // without a dot.
    const std::string pattern = "*." + ToFileSystem(extension);
    // fnmatch decodes characters and folds case by the current locale, so this has to outlive the
    // loop.
    const ScopedUtf8Locale locale;
    std::vector<std::wstring> names;
    for (fs::directory_iterator entry(systemPath, error); !error && entry != fs::directory_iterator();
         entry.increment(error))
    {
        const std::string name = entry->path().filename().native();
        if (all || fnmatch(pattern.c_str(), name.c_str(), FNM_CASEFOLD | FNM_NOESCAPE) == 0)
            names.push_back(FromFileSystem(name));
    }
    // A filter that matches nothing is an error, whereas an empty folder listed without a filter
    // is not.
    if (!error && !all && names.empty()) error = std::make_error_code(std::errc::no_such_file_or_directory);
    return names;
}

/// Goes on with the rest where something cannot be removed. Open folders stand for their paths, so that none
/// is too long and no link takes the place of one.
bool RemoveTree(int parent, const char* name, const std::string& path)
{
    // Tried before anything else, so a link to a folder is removed as a link. For a real folder
    // Linux answers EISDIR, which selects the branch below.
    if (unlinkat(parent, name, 0) == 0) return true;
    const bool isDirectory = errno == EISDIR;
    if (isDirectory)
    {
        const int folder = openat(parent, name, O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC);
        // The DIR takes over the descriptor, and closedir closes both. If openat failed, fdopendir
        // gets -1 and returns null, the loop is skipped, and an empty folder without read
        // permission can still be removed below.
        const std::unique_ptr<DIR, int (*)(DIR*)> entries(fdopendir(folder), &closedir);
        // The results for the children are ignored: whatever stays behind has reported itself and
        // makes the removal of this folder fail as well.
        while (const dirent* const entry = entries ? readdir(entries.get()) : nullptr)
            if (const std::string_view child = entry->d_name; child != "." && child != "..")
                RemoveTree(folder, entry->d_name, path + '/' + entry->d_name);
        if (unlinkat(parent, name, AT_REMOVEDIR) == 0) return true;
    }
    const int error = errno;
    return FailFmt("{}: error while deleting(W) the {} {} ({}: {})",
                   isDirectory ? "Vyk::RemoveDirectoryRecursively" : "Vyk::RemoveFile",
                   isDirectory ? "directory" : "file", path, error, GetLastErrorString(error));
}

bool ComesBefore(const std::wstring& left, const std::wstring& right)
{
    // Names that differ only in case fall back to the exact comparison, so A.txt comes before
    // a.txt whatever order the directory gave them in.
    const int order = CompareStringNoCase(left, right);
    return order == 0 ? left < right : order < 0;
}

}  // namespace

bool IsExistingFile(const std::string& path) { return IsFile(path); }
bool IsExistingFile(const std::wstring& path) { return IsFile(SystemPath(path)); }
bool IsExistingDirectory(const std::string& path) { return GetFileKind(path) == FileKind::Folder; }
bool IsExistingDirectory(const std::wstring& path) { return IsExistingDirectory(SystemPath(path)); }

bool GetFileSize(const std::wstring& path, std::uint64_t* size)
{
    if (!size)
        return FailFmt("{}: Error while accessing attributes of file \"{}\". Output pointer is NULL.",
                       VYK_FUNCTION, ToFileSystem(path));
    struct stat entry;
    // A folder gets the same message as a missing file. The output keeps its old value in both
    // cases.
    if (stat(SystemPath(path).c_str(), &entry) != 0 || S_ISDIR(entry.st_mode))
        return FailFmt("{}: Error while accessing attributes of file \"{}\". The file does not exist.",
                       VYK_FUNCTION, ToFileSystem(path));
    *size = static_cast<std::uint64_t>(entry.st_size);
    return true;
}

bool MakeDirectory(const std::string& path)
{
    // A folder that exists already counts as success here, but not in the wide overload, where
    // mkdir fails on it. Neither creates missing parents.
    return IsExistingDirectory(path) || CreateDirectory(SystemPath(path));
}

bool MakeDirectory(const std::wstring& path) { return CreateDirectory(SystemPath(path)); }

bool RemoveFile(const std::string& path) { return RemoveFile(FromFileSystem(path)); }

bool RemoveFile(const std::wstring& path)
{
    if (unlink(SystemPath(path).c_str()) == 0) return true;
    const int error = errno;
    return FailFmt("{}: error while deleting(W) the file {} ({}: {})", VYK_FUNCTION, ToFileSystem(path),
                   error, GetLastErrorString(error));
}

bool RemoveDirectoryRecursively(const std::wstring& directory)
{
    std::vector<std::wstring> names;
    // The names are not used. The call turns down an empty path, a missing folder and one that
    // cannot be listed before anything is deleted.
    if (!ListFilesInDirectory(directory, names)) return false;

    // With a separator at its end, a link would lead to what lies behind it.
    std::string systemPath = SystemPath(directory);
    // The root keeps its only separator, since an empty path would name nothing.
    while (systemPath.size() > 1 && systemPath.back() == '/')
        systemPath.pop_back();
    // AT_FDCWD lets a relative path start at the current directory; deeper levels start at their
    // open parent.
    return RemoveTree(AT_FDCWD, systemPath.c_str(), systemPath);
}

bool ListFilesInDirectory(const std::wstring& directory, std::vector<std::wstring>& names,
                          const std::wstring& extension)
{
    if (directory.empty()) return FailFmt("{}: empty directory", VYK_FUNCTION);
    if (!IsExistingDirectory(directory))
        return FailFmt("{}: directory '{}' does not exist", VYK_FUNCTION, ToFileSystem(directory));
    std::error_code error;
    std::vector<std::wstring> found = ReadNames(SystemPath(directory), extension, error);
    std::sort(found.begin(), found.end(), ComesBefore);
    // What the caller had in the list stays in front and unsorted. Names read before an error are
    // added too, even though the call then fails.
    names.insert(names.end(), std::move_iterator(found.begin()), std::move_iterator(found.end()));
    if (!error) return true;
    return FailFmt("{}: error while opening directory {} ({}: {})", VYK_FUNCTION, ToFileSystem(directory),
                   error.value(), GetLastErrorString(error.value()));
}

bool DuplicateFile(const std::string& source, const std::string& destination)
{
    return CopyFileContents(SystemPath(source), SystemPath(destination));
}

bool DuplicateFile(const std::wstring& source, const std::wstring& destination)
{
    return CopyFileContents(SystemPath(source), SystemPath(destination));
}

std::string ReadFileIntoString_throws(const std::string& path)
{
    std::ifstream stream = MakeInputFileStream_throws(path);
    // Working on the buffer goes round the exception mask of the stream, which would otherwise
    // throw on reaching the end.
    std::filebuf& file = *stream.rdbuf();
    // A file that cannot seek gives -1, which becomes 0; its contents are then gathered by the
    // append below.
    const auto size =
        static_cast<std::size_t>(std::max<std::streamoff>(file.pubseekoff(0, std::ios::end), 0));
    file.pubseekpos(0);
    // The system may promise more than it has, and then ends the process.
    if (size > GetSystemMemoryBytes_throws() / 2) throw std::bad_alloc();
    std::string contents(size, '\0');
    // If 10 bytes were announced and 6 could be read, this cuts the string to 6 instead of leaving
    // zeros at its end.
    contents.resize(
        static_cast<std::size_t>(file.sgetn(contents.data(), static_cast<std::streamsize>(contents.size()))));
    // The system's own files have no size beforehand.
    contents.append(std::istreambuf_iterator<char>(&file), {});
    return contents;
}

bool ReadFileIntoString(const std::string& path, std::string& contents)
{
    try
    {
        // The assignment happens after a complete read, so on failure the caller's string is
        // unchanged.
        contents = ReadFileIntoString_throws(path);
        return true;
    }
    catch (const std::ios_base::failure&)
    {
        // The reason comes from errno, which OpenRegularFile sets for folders, pipes and devices.
        LogErrorFmt("{} - Error when reading file '{}': {}", VYK_FUNCTION, path, GetErrnoMessage());
    }
    catch (...)
    {
        LogErrorFmt("{} - Error when reading file '{}'", VYK_FUNCTION, path);
    }
    return false;
}

std::ifstream MakeInputFileStream_throws(const std::string& path)
{
    return MakeThrowing(OpenRegularFile(path));
}

std::ofstream MakeOutputFileStream_throws(const std::string& path)
{
    // Opening empties a file that exists, before the caller has written anything.
    return MakeThrowing(std::ofstream(SystemPath(path), std::ios::binary));
}

std::string GetExePath()
{
    std::error_code error;
    // On an error the path is empty, and so is the result.
    return fs::read_symlink("/proc/self/exe", error).native();
}

std::wstring GetExePathW() { return FromFileSystem(GetExePath()); }
std::string GetAppDir() { return GetFileDirectory(GetExePath()); }
std::wstring GetAppDirW() { return FromFileSystem(GetAppDir()); }

std::string GetCurrentWorkingDir()
{
    std::error_code error;
    return fs::current_path(error).native();
}

std::wstring GetCurrentWorkingDirW() { return FromFileSystem(GetCurrentWorkingDir()); }

bool SetCurrentWorkingDir(const std::string& directory)
{
    return SetCurrentWorkingDir(FromFileSystem(directory));
}

bool SetCurrentWorkingDir(const std::wstring& directory)
{
    // This moves all threads of the process, and relative paths used elsewhere change their
    // meaning.
    if (chdir(SystemPath(directory).c_str()) == 0) return true;
    const int error = errno;
    return FailFmt("Failed setting current directory (error: {}, dir '{}')", error, ToFileSystem(directory));
}

bool GetCommonDir(std::string& directory)
{
    std::wstring text;
    if (!GetCommonDirW(text)) return false;
    directory = ToFileSystem(text);
    // An empty line counts as failure here, while the wide version accepts it. The output has been
    // overwritten by then.
    return !directory.empty();
}

bool GetCommonDirW(std::wstring& directory)
{
    // The folder is asked for at each call, so a change made through ConfigFolder() takes effect
    // at once. Only the first line of the file counts.
    std::ifstream file(ConfigFolder() + "/CommonPath");
    std::string line;
    if (!std::getline(file, line)) return false;
    directory = FromFileSystem(line);
    return true;
}

// Has to be called before anything else can change errno.
std::string GetErrnoMessage() { return std::generic_category().message(errno); }

ScopedCurrentDirectory::ScopedCurrentDirectory(const std::wstring& directory)
    : previous_(GetCurrentWorkingDirW())
{
    // A failed change is not passed on: the object exists all the same, and the code in its scope
    // runs in the old directory.
    SetCurrentWorkingDir(directory);
}

ScopedCurrentDirectory::~ScopedCurrentDirectory()
{
    // An exception leaving a destructor would end the process, and converting the path allocates
    // memory.
    CallAndLogExceptions("Vyk::ScopedCurrentDirectory::~ScopedCurrentDirectory",
                         [this] { SetCurrentWorkingDir(previous_); });
}

}  // namespace Vyk
