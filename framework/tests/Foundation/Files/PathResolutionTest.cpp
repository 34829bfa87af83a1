/*
 * Checks how paths are recognised as absolute, cleaned of detours, made relative to a base and
 * resolved against one. Tables mix Windows and POSIX spellings. Results that had to be rebuilt use
 * forward slashes, while a path handed back untouched keeps its own spelling.
 */
#include <Vyk/Foundation/Files/FileSystem.h>
#include <Vyk/Foundation/Files/PathResolution.h>

#include "Support/LogCapture.h"
#include "Support/TemporaryFolder.h"

#include <gtest/gtest.h>

using namespace Vyk;

TEST(PathResolution, KnowsAbsolutePaths)
{
    // A letter and a colon suffice, so c:x counts as absolute although Windows resolves it against
    // the drive's current directory.
    for (const wchar_t* path : {L"/x", L"\\x", L"C:\\x", L"c:x", L"\\\\server\\share", L"//server/share"})
        EXPECT_TRUE(IsAbsolutePath(path)) << path;
    for (const wchar_t* path : {L"", L"x/y", L"./x", L"..", L"1:2.jpg"})
        EXPECT_FALSE(IsAbsolutePath(path)) << path;
}

TEST(PathResolution, CanonicalNamesHaveNoDetours)
{
    // At a root, .. has nothing to remove and is dropped; the server name belongs to that root. In
    // ../x it must stay, or another file would be named.
    const std::pair<const wchar_t*, const wchar_t*> cases[] = {
        {L"/a//b/./c/../d", L"/a/b/d"},
        {L"/../../a/", L"/a/"},
        {L"/a/..", L"/"},
        {L"C:\\a\\..\\..\\b", L"C:/b"},
        {L"\\\\server\\..\\share", L"//server/share"},
        {L"sub\\../file.txt", L"file.txt"},
        {L"../x", L"../x"},
    };
    for (const auto& [path, name] : cases)
        EXPECT_EQ(GetPathCanonicalName(path), name) << path;
}

TEST(PathResolution, WithoutACurrentDirectoryThePathStays)
{
    const VykTest::TemporaryFolder folder;
    const VykTest::LogCapture log;
    std::filesystem::create_directory(folder.File("gone"));
    // The directory must exist when the scope enters it and be gone before the call, so that
    // looking up the current directory fails.
    const ScopedCurrentDirectory scope(folder.Path().wstring() + L"/gone");
    std::filesystem::remove(folder.File("gone"));
    EXPECT_EQ(GetPathCanonicalName(L"a/../b"), L"a/../b");
    EXPECT_TRUE(log.Contains(
        "Vyk::GetPathCanonicalName: error while getting the fully qualified name for the file (2: "));
}

TEST(PathResolution, FindsTheWayFromABase)
{
    struct Case
    {
        const wchar_t* path;
        const wchar_t* base;
        const wchar_t* relative;
    };
    // The base is a directory: one step up from /a/d reaches /a, then b/c.txt follows. Between
    // drives no relative path exists.
    const Case cases[] = {
        {L"/a/b/c.txt", L"/a/d", L"../b/c.txt"},
        {L"/x", L"/a", L"../x"},
        {L"/a/b", L"/a/b/", L""},
        {L"/a/./b", L"/a", L"b"},
        {L"C:\\a\\b\\c.txt", L"C:\\a\\d", L"../b/c.txt"},
        {L"D:\\x", L"C:\\a", L"D:\\x"},
        {L"a/b", L"/a", L"a/b"},
        {L"", L"/a", L""},
    };
    for (const Case& c : cases)
        EXPECT_EQ(GetRelativePath(c.path, c.base), c.relative) << c.path;
}

TEST(PathResolution, ResolvesAgainstAFileOrADirectory)
{
    struct Case
    {
        const wchar_t* path;
        const wchar_t* base;
        bool baseIsDirectory;
        const wchar_t* resolved;
    };
    // For a file base the last part goes first: /a/b/file.bin gives /a/b, .. leads to /a, and
    // x.txt is appended.
    const Case cases[] = {
        {L"..\\x.txt", L"/a/b/file.bin", false, L"/a/x.txt"},
        {L"../x.txt", L"/a/b", true, L"/a/x.txt"},
        {L"../x.txt", L"/a/b/", true, L"/a/x.txt"},
        {L"..\\..\\..\\x", L"C:\\a\\f.bin", false, L"C:/x"},
        {L"../..", L"/a/b", true, L"/"},
        {L".\\img\\\\a.raw", L"/d/f.bin", false, L"/d/img//a.raw"},
        {L"E:\\y", L"/a", true, L"E:\\y"},
    };
    for (const Case& c : cases)
        EXPECT_EQ(ResolveRelativePath(c.path, c.base, c.baseIsDirectory), c.resolved) << c.path;
    EXPECT_EQ(ResolveRelativePath(L"x", L"f.bin", false), GetCurrentWorkingDirW() + L"/x");
}

TEST(PathResolution, ALeadingSlashMeansTheRootOfTheBase)
{
    const auto resolve = [](const wchar_t* path, const wchar_t* base) {
        return ResolveRelativePathWithInternalConvention(path, base, false);
    };
    // The drive or server is the root here, not the folder of the base file.
    EXPECT_EQ(resolve(L"/img/a.raw", L"D:\\data\\set.bin"), L"D:/img/a.raw");
    EXPECT_EQ(resolve(L"/img/a.raw", L"\\\\server\\data\\set.bin"), L"//server/img/a.raw");
    EXPECT_EQ(resolve(L"/img/a.raw", L"/data/set.bin"), L"/img/a.raw");
    EXPECT_EQ(resolve(L"img/a.raw", L"/data/set.bin"), L"/data/img/a.raw");
}
