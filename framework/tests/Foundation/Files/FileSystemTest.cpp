/*
 * Runs the file helpers against real files in a temporary folder, through both their narrow and
 * wide string forms, and compares results, file contents and logged lines. Failures are provoked
 * with real means: missing paths, read-only folders, a file size limit, devices and pipes. Tests
 * that depend on permissions run their steps through ActAsUser, since root would not be held back.
 * Those that change process-wide state, such as the user id, limits or config folder, put it back
 * afterwards.
 */
#include <Vyk/Foundation/Files/FileSystem.h>
#include <Vyk/Foundation/Text/TextEncoding.h>

#include "Foundation/Files/ConfigFolder.h"
#include "Support/LogCapture.h"
#include "Support/TemporaryFolder.h"

#include <csignal>
#include <fstream>

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <unistd.h>

using namespace Vyk;
using testing::ElementsAre;
using testing::HasSubstr;
using VykTest::ReadFile;
using VykTest::WriteFile;
namespace fs = std::filesystem;

namespace
{

class FileSystem : public testing::Test
{
protected:
    std::wstring Wide(const std::string& name) const { return FromFileSystem(folder_.File(name)); }

    /// Nothing is protected from root.
    template <class Act>
    void ActAsUser(const Act& act) const
    {
        // Opens the folder to others first, since the id used below may not be its owner.
        fs::permissions(folder_.Path(), fs::perms::all);
        const uid_t user = geteuid();
        // Root switches to another effective id; for other users this sets the id they already
        // have. The real id stays root, which is what lets the last line switch back.
        ASSERT_EQ(seteuid(user == 0 ? 65534 : user), 0);
        // A failed ASSERT inside act returns from that lambda alone, so the id is still restored.
        act();
        ASSERT_EQ(seteuid(user), 0);
    }

    VykTest::TemporaryFolder folder_;
    VykTest::LogCapture log_;
};

}  // namespace

TEST_F(FileSystem, TellsFilesFromDirectories)
{
    WriteFile(folder_.File("a\xC3\xA9"), "12345");
    EXPECT_TRUE(MakeDirectory(folder_.File("sub")));
    // The narrow form accepts a folder that already exists, while the wide form below reports
    // false for the same one.
    EXPECT_TRUE(MakeDirectory(folder_.File("sub")));
    EXPECT_FALSE(MakeDirectory(Wide("sub")));
    EXPECT_FALSE(MakeDirectory(folder_.File("missing/sub")));

    // A backslash in a narrow path is taken as a separator.
    EXPECT_TRUE(IsExistingFile(folder_.Path().string() + "\\a\xC3\xA9"));
    EXPECT_FALSE(IsExistingFile(Wide("sub")));
    EXPECT_TRUE(IsExistingDirectory(Wide("sub")));
    EXPECT_FALSE(IsExistingDirectory(folder_.File("a\xC3\xA9")));

    std::uint64_t size = 0;
    EXPECT_TRUE(GetFileSize(Wide("a\xC3\xA9"), &size));
    EXPECT_EQ(size, 5u);
    EXPECT_FALSE(GetFileSize(Wide("sub"), &size));
    EXPECT_TRUE(log_.Contains("\". The file does not exist."));
}

TEST_F(FileSystem, ListsNamesInOrderAndByExtension)
{
    // Mixed case tests the sorting and the filter. The lone byte E9 is not valid UTF-8, so that
    // name must survive conversion to wide characters and back.
    for (const char* name : {"b.JPG", "a.txt", "C.jpg", "odd\xE9.jpg"})
        WriteFile(folder_.File(name), "");
    fs::create_directory(folder_.File("sub"));

    std::vector<std::wstring> names{L"before"};
    EXPECT_TRUE(ListFilesInDirectory(Wide(""), names));
    const std::wstring odd = FromFileSystem("odd\xE9.jpg");
    // Names are appended after what the list already holds, and sorted without regard to case: by
    // byte value, "C.jpg" would come first. Folders are listed too.
    EXPECT_THAT(names, ElementsAre(L"before", L"a.txt", L"b.JPG", L"C.jpg", odd, L"sub"));

    names.clear();
    EXPECT_TRUE(ListFilesInDirectory(Wide(""), names, L"jpg"));
    EXPECT_THAT(names, ElementsAre(L"b.JPG", L"C.jpg", odd));
    EXPECT_TRUE(IsExistingFile(Wide("") + odd));

    // A filter that matches nothing counts as failure and is logged, whereas listing an empty
    // folder without a filter succeeds.
    EXPECT_FALSE(ListFilesInDirectory(Wide(""), names, L"png"));
    EXPECT_TRUE(ListFilesInDirectory(Wide("sub"), names));
    EXPECT_FALSE(ListFilesInDirectory(L"", names));
    EXPECT_FALSE(ListFilesInDirectory(Wide("missing"), names));
    EXPECT_THAT(log_.Lines(),
                ElementsAre(HasSubstr("error while opening directory " + folder_.File("") + " (2: "),
                            "ERROR Vyk::ListFilesInDirectory: empty directory",
                            HasSubstr("missing' does not exist")));
}

TEST_F(FileSystem, RemovesATreeButNothingBehindLinks)
{
    fs::create_directories(folder_.File("tree/sub"));
    fs::create_directories(folder_.File("kept"));
    WriteFile(folder_.File("kept/photo"), "once");
    // On Linux this is a single file name containing backslashes. If they were turned into
    // slashes, the path would lead to kept/photo and delete the wrong file.
    WriteFile(folder_.File("tree/sub/..\\..\\kept\\photo"), "a name, not a path");
    fs::create_directory_symlink(folder_.File("kept"), folder_.File("tree/link"));
    fs::create_directory_symlink(folder_.File("kept"), folder_.File("top"));

    EXPECT_TRUE(RemoveDirectoryRecursively(Wide("tree")));
    // With a trailing slash the system would follow the link to the folder behind it; only the
    // link may go.
    EXPECT_TRUE(RemoveDirectoryRecursively(Wide("top/")));
    EXPECT_FALSE(fs::exists(folder_.File("tree")));
    EXPECT_FALSE(fs::is_symlink(folder_.File("top")));
    EXPECT_EQ(ReadFile(folder_.File("kept/photo")), "once");

    EXPECT_FALSE(RemoveFile(folder_.File("tree")));
    EXPECT_TRUE(log_.Contains("Vyk::RemoveFile: error while deleting(W) the file " + folder_.File("tree") +
                              " (2: No such file or directory)"));
}

TEST_F(FileSystem, RemovesTheRestOfATree)
{
    ActAsUser([&] {
        for (const char* name : {"tree/a/b", "tree/kept", "tree/z"})
        {
            fs::create_directories(folder_.File(name));
            WriteFile(folder_.File(name) + "/photo", "");
        }
        // Without write permission on the folder, the photo in it cannot be deleted. Its siblings
        // a and z must go all the same.
        fs::permissions(folder_.File("tree/kept"), fs::perms(0555));
        EXPECT_FALSE(RemoveDirectoryRecursively(Wide("tree")));
    });
    // What remains is tree/kept and the photo inside it.
    EXPECT_EQ(std::distance(fs::recursive_directory_iterator(folder_.File("tree")), {}), 2);
    EXPECT_TRUE(log_.Contains("deleting(W) the file " + folder_.File("tree/kept/photo") +
                              " (13: Permission denied)"));
}

TEST_F(FileSystem, CopiesThroughLinksAndOverAFileInAProtectedFolder)
{
    ActAsUser([&] {
        fs::create_directory(folder_.File("sub"));
        ASSERT_EQ(mkfifo(folder_.File("pipe").c_str(), 0600), 0);
        WriteFile(folder_.File("a"), "new");
        WriteFile(folder_.File("sub/b"), "old text");
        fs::create_symlink("sub/b", folder_.File("link"));
        // Points to a file that does not exist yet; copying to the link creates sub/c. This has to
        // happen before sub becomes read-only.
        fs::create_symlink("sub/c", folder_.File("dangling"));
        EXPECT_TRUE(DuplicateFile(folder_.File("a"), folder_.File("dangling")));
        fs::permissions(folder_.File("sub"), fs::perms(0555));
        // No new file can be created in sub now, so the existing target behind the link must be
        // overwritten in place.
        EXPECT_TRUE(DuplicateFile(folder_.File("a"), folder_.File("link")));
        // Source and target are the same file here; emptying the target before reading would lose
        // the contents.
        EXPECT_TRUE(DuplicateFile(folder_.File("link"), folder_.File("sub/b")));
        EXPECT_FALSE(DuplicateFile(folder_.File("a"), folder_.File("sub/d")));
        // A pipe is refused as a source; opening one for reading normally blocks until a writer
        // appears. The target must keep its text.
        EXPECT_FALSE(DuplicateFile(folder_.File("pipe"), folder_.File("sub/b")));
    });
    EXPECT_EQ(ReadFile(folder_.File("sub/b")), "new");
    EXPECT_EQ(ReadFile(folder_.File("sub/c")), "new");
}

TEST_F(FileSystem, ReportsACopyInPlaceThatIsCutShort)
{
    ActAsUser([&] {
        fs::create_directory(folder_.File("sub"));
        WriteFile(folder_.File("a"), std::string(100000, 'a'));
        WriteFile(folder_.File("sub/b"), "");
        // Forces the copy to write into the existing file, as in the test before.
        fs::permissions(folder_.File("sub"), fs::perms(0555));
        // Going over the size limit raises this signal, which would end the process; when it is
        // ignored, the write fails with an error instead.
        std::signal(SIGXFSZ, SIG_IGN);
        rlimit usual;
        getrlimit(RLIMIT_FSIZE, &usual);
        // Lowers just the soft limit to half of the 100000 bytes. The hard limit stays, so that
        // the old value can be set again without privileges.
        const rlimit full{50000, usual.rlim_max};
        setrlimit(RLIMIT_FSIZE, &full);
        EXPECT_FALSE(DuplicateFile(folder_.File("a"), folder_.File("sub/b")));
        setrlimit(RLIMIT_FSIZE, &usual);
        std::signal(SIGXFSZ, SIG_DFL);
    });
}

TEST_F(FileSystem, CopiesOverAnExistingFile)
{
    WriteFile(folder_.File("a"), "new");
    WriteFile(folder_.File("b"), "old text");
    EXPECT_TRUE(DuplicateFile(folder_.File("a"), folder_.File("b")));
    EXPECT_EQ(ReadFile(folder_.File("b")), "new");
    // A missing source must leave the existing target untouched, and this failure is not logged.
    EXPECT_FALSE(DuplicateFile(Wide("missing"), Wide("b")));
    EXPECT_EQ(ReadFile(folder_.File("b")), "new");
    EXPECT_THAT(log_.Lines(), testing::IsEmpty());
}

TEST_F(FileSystem, ReadsWholeFiles)
{
    // The explicit length keeps the zero byte in the string. Line ends and control bytes must come
    // back unchanged.
    const std::string bytes("a\r\n\0\x1A\xFF", 6);
    WriteFile(folder_.File("bytes"), bytes);
    std::string contents;
    EXPECT_TRUE(ReadFileIntoString(folder_.File("bytes"), contents));
    EXPECT_EQ(contents, bytes);
    // Files in /proc report a size of 0, so the reader cannot take the reported size as the
    // length.
    EXPECT_FALSE(ReadFileIntoString_throws("/proc/self/status").empty());

    EXPECT_FALSE(ReadFileIntoString(folder_.File("missing"), contents));
    EXPECT_FALSE(ReadFileIntoString(folder_.File(""), contents));
    // Reading this device would never reach an end, so it has to be refused.
    fs::create_symlink("/dev/zero", folder_.File("endless"));
    EXPECT_FALSE(ReadFileIntoString(folder_.File("endless"), contents));
    WriteFile(folder_.File("sparse"), "");
    // Gives the file an apparent size of 8 TiB without filling the disk.
    fs::resize_file(folder_.File("sparse"), std::uintmax_t{1} << 43);
    EXPECT_FALSE(ReadFileIntoString(folder_.File("sparse"), contents));
    // None of the four failed reads may have touched the string.
    EXPECT_EQ(contents, bytes);
    EXPECT_THAT(log_.Lines(), ElementsAre("ERROR Vyk::ReadFileIntoString - Error when reading file '" +
                                              folder_.File("missing") + "': No such file or directory",
                                          HasSubstr("Is a directory"), HasSubstr("Operation not supported"),
                                          HasSubstr("sparse'")));
}

TEST_F(FileSystem, StreamsThrowOnEveryFailure)
{
    // The temporary stream closes at the end of the statement, so the digits are on disk before
    // the next line opens the file.
    MakeOutputFileStream_throws(folder_.File("number")) << "12";
    std::ifstream stream = MakeInputFileStream_throws(folder_.File("number"));
    int number = 0;
    // The number itself parses, but reading it reaches the end of the file, and that alone already
    // throws.
    EXPECT_THROW(stream >> number, std::ios_base::failure);
    EXPECT_THROW(MakeOutputFileStream_throws(folder_.File("missing/file")), std::ios_base::failure);
}

TEST_F(FileSystem, ScopesChangeTheCurrentDirectory)
{
    const std::wstring before = GetCurrentWorkingDirW();
    {
        const ScopedCurrentDirectory scope(Wide(""));
        // Compared in canonical form, because the temporary path may itself run through links.
        EXPECT_EQ(fs::path(GetCurrentWorkingDir()), fs::canonical(folder_.Path()));
    }
    EXPECT_EQ(GetCurrentWorkingDirW(), before);
    {
        // A failed change is logged, not thrown, and the current directory stays as it was.
        const ScopedCurrentDirectory scope(L"/missing");
        EXPECT_EQ(GetCurrentWorkingDirW(), before);
    }
    EXPECT_THAT(log_.Lines(),
                ElementsAre("ERROR Failed setting current directory (error: 2, dir '/missing')"));
}

TEST_F(FileSystem, KnowsTheProgramAndTheCommonDirectory)
{
    EXPECT_EQ(GetAppDir() + "FoundationTests", GetExePath());

    // Redirects the config folder to the temporary one; the old value is put back at the end of
    // the test.
    const std::string previous = std::exchange(ConfigFolder(), folder_.Path().string());
    std::string directory = "as before";
    // Without the CommonPath file the call fails and leaves its argument alone.
    EXPECT_FALSE(GetCommonDir(directory));
    EXPECT_EQ(directory, "as before");
    WriteFile(folder_.File("CommonPath"), "/srv/common\nmore");
    EXPECT_TRUE(GetCommonDir(directory));
    // Just the first line of the file counts.
    EXPECT_EQ(directory, "/srv/common");
    WriteFile(folder_.File("CommonPath"), "\n");
    EXPECT_FALSE(GetCommonDir(directory));
    std::wstring wide = L"as before";
    // On an empty first line the two forms differ: the narrow one fails, the wide one reports
    // success and overwrites its argument.
    EXPECT_TRUE(GetCommonDirW(wide));
    EXPECT_EQ(wide, L"");
    ConfigFolder() = previous;
}
